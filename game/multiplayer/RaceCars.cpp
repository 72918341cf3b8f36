#include "engine/data/Log.h"
#include "engine/physics/Physics.h"
#include "game/combat/PowerupManager.h"
#include "game/core/GameManager.h"
#include "game/core/content/BuiltIn.h"
#include "game/core/ui/LoadingScreen.h"
#include "game/core/ui/ScreensManager.h"
#include "game/multiplayer/MultiplayerPlayersController.h"
#include "game/multiplayer/MySocketManager.h"
#include "game/multiplayer/NetworkIdentity.h"
#include "game/race/GameHUD_Multiplayer.h"
#include "game/race/IntroShowcaseName.h"
#include "game/race/NearMissCheck.h"
#include "game/race/TrackpointsManager.h"
#include "game/race/WaitingForResultScreen.h"
#include "game/vehicle/CarControl.h"
#include "game/vehicle/CarMaker.h"
#include "game/vehicle/CarSettings.h"
#include "game/vehicle/Skidmarks.h"
#include "game/world/GamePlayVFX.h"

#include <charconv>

// The cars of a multiplayer race: builds them from the racers' records and puts them on the grid or into a running race.
namespace zento {

MultiplayerPlayersController::MultiplayerPlayersController() = default;
MultiplayerPlayersController::~MultiplayerPlayersController() = default;

NetworkIdentity* MultiplayerPlayersController::Racer(int jo) const {
    const auto found = _playersNetwork.find(jo);
    return found == _playersNetwork.end() ? nullptr : found->second.get();
}

// ---- building ----

void MultiplayerPlayersController::SpawnAllPlayers(const std::map<int, PlayersData>& playersData) {
    MySocketManager& server = *MySocketManager::instance;
    playerJoinOrder = server.player_JoinOrder;
    server.UpdateScreenStatus(MultiplayerScreenStatus::WaitingToLoadCars);
    GetSpawnDivisionsCount(server.maxPlayers);
    LoadTrackProps([this, playersData] {
        const std::map<int, PlayersData>& known = MySocketManager::instance->_playersData; // some racers may have left in the meantime
        for (const auto& [jo, player] : playersData)
            if (const auto now = known.find(jo); now != known.end() && now->second.isActive) LoadCar(player.car, jo);
    });
}

void MultiplayerPlayersController::OnOpponentReconnectedAtCarsLoading(int jo, const PlayersData& player) { LoadCar(player.car, jo); }

void MultiplayerPlayersController::LoadCar(const Car_Details& car, int jo) {
    if (NetworkIdentity* racer = Racer(jo)) {
        if (jo != playerJoinOrder && GameManager::IsRaceUnderWay() && racer->_car) RebindToHud(*racer, jo);
        return;
    }
    if (carDownloadingInProgressPlayerIndices.contains(jo)) return;
    carsNotBuilt.erase(jo);
    const auto maker = std::make_shared<CarMaker>();
    carDownloadingInProgressPlayerIndices[jo] = maker;
    maker->SetCarDetails(WriteJson(WriteRecord(car))).SetPremiumUser(MySocketManager::instance->UpdatePlayerPremiumStaus(jo)).SetRetry(2, 2);
    maker->SetActioOnComplete(WhileAlive(this, [this, jo](SceneObject& built) { OnRacerCarBuilt(jo, built); }));
    maker->SetActioOnError(WhileAlive(this, [this, jo](const std::string&, const std::string&) { OnRacerCarFailed(jo); }));
    maker->BuildCar();
}

void MultiplayerPlayersController::OnRacerCarFailed(int jo) {
    carDownloadingInProgressPlayerIndices.erase(jo);
    MySocketManager::instance->ChangeStatusToInActive(jo);
    if (jo == playerJoinOrder) return TellThatTheRaceCannotStart();
    carsNotBuilt.insert(jo); // the race starts without this car
    CheckAndContinueFromCarsLoaded();
}

void MultiplayerPlayersController::OnRacerCarBuilt(int jo, SceneObject& car) {
    const auto download = carDownloadingInProgressPlayerIndices.extract(jo);
    CarSettings* settings = car.Get<CarSettings>();
    if (download.empty() || !settings) return;
    const bool isLocal = jo == playerJoinOrder;
    auto made = std::make_unique<NetworkIdentity>();
    NetworkIdentity& racer = *made;
    racer._carMaker = download.mapped();
    racer._car = &car;
    racer.pid = car.name = MySocketManager::instance->Pid(jo);
    racer.shieldGO = settings->shieldGO;
    const Vector3 placeOfIntroName = settings->introShowCaseName;
    if (isLocal) SetUpLocalCar(racer);
    else SetUpOpponentCar(racer, jo, *settings);
    for (const auto& [other, its] : _playersNetwork) LetPass(car, *its);

    racer.baseWeaponHandler = car.GetInChildren<BaseWeaponHandler>();
    racer.healthBarHandler = car.GetInChildren<HealthBarHandler>();
    if (racer.baseWeaponHandler) {
        racer.baseWeaponHandler->playerJoinOrder = jo;
        if (racer.healthBarHandler) racer.healthBarHandler->playerJoinOrder = jo;
        if (jo >= 0 && size_t(jo) < healthLeft.c_h.size()) racer.baseWeaponHandler->InitHealth(healthLeft.c_h[size_t(jo)], healthLeft.m_h);
        racer.canEnableWeaponHandler = true;
    }
    SwitchLightsOn(*racer._carMaker);
    racer.startTime = Time::RealNow();
    _playersNetwork[jo] = std::move(made);

    if (GameManager::IsRaceUnderWay()) {
        Park(racer);
        if (isLocal) racer._carMaker->ToggleCharacVisiblity(true);
        else JoinRunningRace(racer, jo);
    } else {
        UpdateSpawnPosition(jo, car);
        ShowIntroName(car, placeOfIntroName, MySocketManager::instance->nameOfPlayer(jo));
        racer._carMaker->ToggleCharacVisiblity(true);
        CheckAndContinueFromCarsLoaded();
    }
    racer.SetPlace(car.transform.Position(), car.transform.Euler());
}

void MultiplayerPlayersController::SetUpLocalCar(NetworkIdentity& racer) {
    SceneObject& car = *racer._car;
    if (trackManager) trackManager->AssignTrackpoints(car);
    _car = &car.Add<CarControl>();
    _car->carMaker = racer._carMaker;
    _car->Initialize(rabbitCameraPrefab, skidmarks);
    onPlayerCarLoaded.Raise(car);
    onPlayerCarLoaded.Clear();
    MySocketManager::instance->unit_id = racer._carMaker->carDetails->unit_id;
}

// ---- opponents ----

void MultiplayerPlayersController::SetUpOpponentCar(NetworkIdentity& racer, int jo, CarSettings& settings) {
    SceneObject& car = *racer._car;
    AddNamePlate(racer, jo, settings.playerNameOnCar);
    racer._wheelReferences = settings.carWheels.wheelReferences;
    racer._wheelComponents = settings.wheels;
    racer.wheelCircumference = 2 * pi * settings.carWheels.setting.radiusFront;
    racer.isInvisible = racer._carMaker->carDetails->invisibility == 1;

    CarControlBase& base = car.Add<CarControlBase>();
    racer._carControlBase = &base;
    base.myRigidbody = car.Get<RigidBody>();
    base.myRigidbody->Stop();
    base.myRigidbody->movableAxes = base.myRigidbody->turnableAxes = {1, 1, 1};
    GamePlayVFX& effects = car.Add<GamePlayVFX>();
    base.gVfx = &effects;
    effects.InitializeOpponentCar(*base.myRigidbody, base, settings.carWheels.wheels, racer._carMaker->carDetails->baseCarID, racer._carMaker->CarTrails);
    if (racer.isInvisible) effects.ToggleSpecialEffectsOpponent(0, *racer._carMaker); // starts invisible, as on the racer's own device
    if (skidmarks) {
        Skidmarks& marks = *World::Copy(skidmarks->object).Get<Skidmarks>();
        marks.object.SetActive(true);
        marks.Initialize(settings.wheels);
        racer.skidMarks = &marks;
        base._floorTypeUpdate = [its = racer.skidMarks](FloorType floor) {
            if (its) its->UpdateFloorType(floor);
        };
    }
    if (settings.nearMissCheck) World::Destroy(&settings.nearMissCheck->object); // near misses only count for the local car
    World::Destroy(&settings);

    car.tag = "Opponent";
    for (Collider* collider : car.GetAllInChildren<Collider>()) {
        if (collider->isTrigger) continue;
        collider->object.tag = "Opponent";
        collider->object.name = std::to_string(jo); // shots identify the racer by this name
        base._collider.push_back(collider);
    }
}

void MultiplayerPlayersController::AddNamePlate(NetworkIdentity& racer, int jo, Vector3 place) {
    if (!_playerNameOnCar) return;
    SceneObject& plate = World::Copy(*_playerNameOnCar, racer._car);
    plate.transform.SetLocalPosition(place);
    plate.SetActive(false);
    racer._nameTransform = &plate;
    const auto textOf = [&](int child) { return plate.Child(child) ? plate.Child(child)->Get<WorldText>() : nullptr; };
    const MySocketManager& server = *MySocketManager::instance;
    if (WorldText* name = textOf(0)) name->SetText(server.nameOfPlayer(jo));
    racer._rank3DText = textOf(1);
    if (racer._rank3DText) racer._rank3DText->SetText(Join(jo + 1, "/", server.maxPlayers));
}

// Switches off collisions between two cars, since racers can drive through each other.
void MultiplayerPlayersController::LetPass(SceneObject& car, const NetworkIdentity& other) const {
    CarControlBase* control = car.Get<CarControlBase>();
    if (!control || !other._car) return;
    std::vector<Ref<Collider>> bodies;
    for (Collider* body : other._car->GetAllInChildren<Collider>())
        if (!body->isTrigger) bodies.push_back(body);
    const bool isLocal = _car && &_car->object == other._car.Get();
    control->IgnoreCollisions(bodies, isLocal ? std::vector<WheelComponent>(_car->wheels.begin(), _car->wheels.end()) : other._wheelComponents);
}

// Keeps the car of a racer who has come back out of sight until the first record gives its position.
void MultiplayerPlayersController::Park(NetworkIdentity& racer) {
    racer.startTime = 0;
    constexpr Vector3 outOfSight{0, 0, 5000};
    racer._car->transform.SetPosition(outOfSight);
}

void MultiplayerPlayersController::JoinRunningRace(NetworkIdentity& racer, int jo) {
    LetRecordsMove(racer);
    RebindToHud(racer, jo);
    if (jo >= 0 && size_t(jo) < healthLeft.c_h.size()) EnableHealthHandlerOnReconnect(jo, healthLeft.c_h[size_t(jo)], healthLeft.m_h);
    racer._carMaker->RemoveCharac();
}

void MultiplayerPlayersController::RebindToHud(NetworkIdentity& racer, int jo) {
    if (gameHud_Multiplayer)
        gameHud_Multiplayer->OnOpponentReconnected(racer.pid, MySocketManager::instance->nameOfPlayer(jo), jo, racer._car, racer._rank3DText);
    if (racer._nameTransform) racer._nameTransform->SetActive(true);
}

void MultiplayerPlayersController::ShowIntroName(SceneObject& car, Vector3 place, const std::string& name) {
    const auto built = LoadBuiltIn<Template>("Countdown/IntroNameShowcase");
    SceneObject* label = built ? built->Instantiate(&car) : nullptr;
    if (!label) return;
    label->transform.SetLocalPosition(place);
    if (const IntroShowcaseName* showcase = label->Get<IntroShowcaseName>(); showcase && showcase->nameText) showcase->nameText->SetText(name);
}

// ---- when all cars are loaded ----

static void TellWhileLoading(const std::string& text) {
    if (LoadingScreen* overlay = FindScreen<LoadingScreen>(ScreenName::LoadingScreen)) overlay->updateCustomTxt(text);
}

void MultiplayerPlayersController::CheckAndContinueFromCarsLoaded() {
    const MySocketManager* server = MySocketManager::instance;
    if (!server || !server->IsAssetsDownloading()) return;
    const int awaited = server->activePlayers - int(carsNotBuilt.size()), built = int(_playersNetwork.size());
    if (!_car || built < awaited) return TellWhileLoading(Join("Opponents Ready: (", built, "/", server->maxPlayers, ")"));
    ScreensManager::instance->LoadScreen(ScreenName::GameHudMultiplayer, WhileAlive(this, [this] {
                                             MySocketManager* server = MySocketManager::instance;
                                             if (!server || !server->IsAssetsDownloading()) return; // the server already knows
                                             gameHud_Multiplayer = FindScreen<GameHUD_Multiplayer>(ScreenName::GameHudMultiplayer);
                                             if (!gameHud_Multiplayer) return TellThatTheRaceCannotStart();
                                             TellWhileLoading("Validating");
                                             server->EmitAfterAllPlayersCarsLoaded();
                                         }));
}

void MultiplayerPlayersController::EnablePowerUps(const PowerUps& powerUps) {
    if (PowerupManager* manager = PowerupManager::FindOrCreate()) manager->EnablePowerupsMultiplayer(powerUps);
}

void MultiplayerPlayersController::InitWeaponData(const WeaponProperties& weapon) {
    if (const NetworkIdentity* local = Racer(playerJoinOrder); local && local->baseWeaponHandler) local->baseWeaponHandler->InitWeapon(weapon.GetWeaponData());
}

void MultiplayerPlayersController::InitHealthData(const CarHealth& health) {
    healthLeft = health;
    for (const auto& [jo, racer] : _playersNetwork)
        if (racer->baseWeaponHandler && jo >= 0 && size_t(jo) < health.c_h.size()) racer->baseWeaponHandler->InitHealth(health.c_h[size_t(jo)], health.m_h);
}

// ---- queries ----

int MultiplayerPlayersController::PlayerJoinOrder() const { return playerJoinOrder; }

CarControlBase* MultiplayerPlayersController::thisCarControl(int jo) const {
    const NetworkIdentity* racer = Racer(jo);
    return racer ? racer->_carControlBase.Get() : nullptr;
}

SceneObject* MultiplayerPlayersController::GetOpponentTransform(int jo) const {
    const NetworkIdentity* racer = Racer(jo);
    return racer ? racer->_car.Get() : nullptr;
}

std::vector<Ref<SceneObject>> MultiplayerPlayersController::CarsStillRacingExcept(int jo) const {
    std::set<int> left{jo};
    if (gameHud_Multiplayer)
        for (const auto& racer : gameHud_Multiplayer->playerPositions)
            if (racer->raceCompleted) left.insert(racer->playerJoinOrder); // finished or eliminated
    std::vector<Ref<SceneObject>> cars;
    for (const auto& [other, racer] : _playersNetwork)
        if (!left.contains(other)) cars.push_back(racer->_car);
    return cars;
}

float MultiplayerPlayersController::OpponentCarSpeed(int jo) const {
    const CarControlBase* car = thisCarControl(jo);
    return car ? car->speed : 0;
}

float MultiplayerPlayersController::OpponentCarSpeed(const Collider& car) {
    const std::string& name = car.object.name;
    int jo = -1;
    std::from_chars(name.data(), name.data() + name.size(), jo);
    return instance ? instance->OpponentCarSpeed(jo) : 0;
}

float MultiplayerPlayersController::spectatingPlayersCarSpeed() const { return OpponentCarSpeed(spectatingPlayersJoinOrder); }

void MultiplayerPlayersController::GetOpponentCarsBodyAndTireMats(int jo, std::shared_ptr<const Material>& body, std::shared_ptr<const Material>& tyres) const {
    const NetworkIdentity* racer = Racer(jo);
    body = racer ? racer->_carMaker->bodyMat : nullptr;
    tyres = racer ? racer->_carMaker->wheelTireMat : nullptr;
}

void MultiplayerPlayersController::DisableNameOnCar(int jo) {
    if (const NetworkIdentity* racer = Racer(jo); racer && racer->_nameTransform) racer->_nameTransform->SetActive(false);
}

// ---- leaving ----

void MultiplayerPlayersController::OpponentDisconnected(int jo) {
    if (const auto download = carDownloadingInProgressPlayerIndices.extract(jo)) download.mapped()->RemoveCar();
    carsNotBuilt.erase(jo);
    if (const auto found = _playersNetwork.extract(jo)) {
        NetworkIdentity& racer = *found.mapped();
        if (_waitingForResultScreen) _waitingForResultScreen->OnOpponentDisconnected(jo);
        racer._carMaker->RemoveCar();
        if (racer.skidMarks) World::Destroy(&racer.skidMarks->object);
        World::Destroy(racer._car);
    }
    if (gameHud_Multiplayer && GameManager::IsRaceUnderWay()) gameHud_Multiplayer->OpponentDisconnected(jo, MySocketManager::instance->Pid(jo));
    if (jo == spectatingPlayersJoinOrder) spectatingPlayersJoinOrder = -1;
}

} // namespace zento
