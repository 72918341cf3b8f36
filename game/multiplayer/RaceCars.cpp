/*
 * Turns the racers' records into cars that are ready to drive, with the join order `jo` as the key
 * throughout. LoadCar keeps a CarMaker in carDownloadingInProgressPlayerIndices while it works. On
 * success, OnRacerCarBuilt takes it from there and creates the racer's entry in _playersNetwork.
 * When an opponent's car fails, the join order goes to racersWithoutCar instead.
 * CheckAndContinueFromCarsLoaded compares these collections with the number of active players, and
 * then OnHudLoaded reports to the server. OpponentDisconnected removes a racer from all three
 * collections.
 */
#include "engine/data/Log.h"
#include "engine/physics/Physics.h"
#include "game/combat/pickups/PowerupManager.h"
#include "game/core/GameManager.h"
#include "game/core/content/BuiltIn.h"
#include "game/core/ui/LoadingScreen.h"
#include "game/core/ui/ScreensManager.h"
#include "game/multiplayer/MultiplayerPlayersController.h"
#include "game/multiplayer/MySocketManager.h"
#include "game/multiplayer/NetworkIdentity.h"
#include "game/race/NearMissCheck.h"
#include "game/race/TrackpointsManager.h"
#include "game/race/hud/GameHUD_Multiplayer.h"
#include "game/race/result/WaitingForResultScreen.h"
#include "game/race/start/IntroShowcaseName.h"
#include "game/vehicle/CarControl.h"
#include "game/vehicle/CarSettings.h"
#include "game/vehicle/appearance/CarMaker.h"
#include "game/vehicle/effects/GamePlayVFX.h"
#include "game/vehicle/effects/Skidmarks.h"

#include <charconv>

// The cars of a multiplayer race. Builds them from the racers' records and puts them on the starting grid or into a running race.
namespace zento {

MultiplayerPlayersController::MultiplayerPlayersController() = default;
MultiplayerPlayersController::~MultiplayerPlayersController() = default;

// Returns null until the racer's car has been built, and again after the racer has left. The map
// owns the result, so don't keep the pointer beyond the removal of the entry.
NetworkIdentity* MultiplayerPlayersController::FindRacer(int jo) const {
    const auto found = _playersNetwork.find(jo);
    return found == _playersNetwork.end() ? nullptr : found->second.get();
}

// ---- building the cars ----

void MultiplayerPlayersController::SpawnAllPlayers(const std::map<int, PlayersData>& playersData) {
    MySocketManager& server = *MySocketManager::instance;
    // Set this before any car is loaded. LoadCar and the functions for built and failed cars
    // compare with it to tell the local car from the opponents' cars.
    playerJoinOrder = server.player_JoinOrder;
    server.UpdateScreenStatus(MultiplayerScreenStatus::WaitingToLoadCars);
    GetSpawnDivisionsCount(server.maxPlayers);
    // The lambda holds its own copy of the records, because the reference may no longer be valid
    // when the track props are ready.
    LoadTrackProps([this, playersData] { LoadCarsOf(playersData); });
}

// Loads the cars of these racers, except those who have left in the meantime.
void MultiplayerPlayersController::LoadCarsOf(const std::map<int, PlayersData>& racers) {
    // `racers` is the copy from the start of loading, while this is the present state. A racer
    // counts as gone if the record is missing or no longer active.
    const std::map<int, PlayersData>& currentRacers = MySocketManager::instance->_playersData;
    for (const auto& [jo, player] : racers) {
        const auto current = currentRacers.find(jo);
        const bool isStillActive = current != currentRacers.end() && current->second.isActive;
        if (isStillActive) LoadCar(player.car, jo);
    }
}

// If this racer already has a car or a build in progress, LoadCar notices that and doesn't start a
// second build.
void MultiplayerPlayersController::OnOpponentReconnectedAtCarsLoading(int jo, const PlayersData& player) { LoadCar(player.car, jo); }

// Starts at most one build at a time for each racer. For a racer who already has a car, it only
// updates the HUD, and only if this is an opponent in a running race.
void MultiplayerPlayersController::LoadCar(const Car_Details& car, int jo) {
    if (NetworkIdentity* racer = FindRacer(jo)) {
        const bool hasReturnedToRace = jo != playerJoinOrder && GameManager::IsRaceUnderWay() && racer->_car;
        if (hasReturnedToRace) ShowInHudAgain(*racer, jo);
        return;
    }
    // The build in progress will finish for this racer anyway. A second maker would replace the
    // first one in the map.
    if (carDownloadingInProgressPlayerIndices.contains(jo)) return;
    // After a failed build the racer gets another chance, so CheckAndContinueFromCarsLoaded has to
    // expect their car again.
    racersWithoutCar.erase(jo);
    const auto maker = std::make_shared<CarMaker>();
    // Store the maker before BuildCar is called. OnRacerCarBuilt discards a car whose join order
    // has no entry here.
    carDownloadingInProgressPlayerIndices[jo] = maker;
    maker->SetCarDetails(WriteJson(WriteRecord(car))).SetPremiumUser(MySocketManager::instance->UpdatePlayerPremiumStaus(jo)).SetRetry(2, 2);
    maker->SetActioOnComplete(WhileAlive(this, [this, jo](SceneObject& builtCar) { OnRacerCarBuilt(jo, builtCar); }));
    maker->SetActioOnError(WhileAlive(this, [this, jo](const std::string&, const std::string&) { OnRacerCarFailed(jo); }));
    maker->BuildCar();
}

// A failed car of an opponent doesn't stop the others: the race can begin without it. Without the
// local car there is no race to show, so loading ends with an error.
void MultiplayerPlayersController::OnRacerCarFailed(int jo) {
    // As long as the entry exists, LoadCar ignores further requests for this racer.
    carDownloadingInProgressPlayerIndices.erase(jo);
    MySocketManager::instance->ChangeStatusToInActive(jo);
    if (jo == playerJoinOrder) return ShowLoadingError();
    // Insert the racer before the check, which subtracts the size of this set from the number of
    // cars it waits for. This may have been the last car that was missing.
    racersWithoutCar.insert(jo);
    CheckAndContinueFromCarsLoaded();
}

void MultiplayerPlayersController::OnRacerCarBuilt(int jo, SceneObject& car) {
    // Taking the entry out ends the download and hands over the maker. The result is empty if
    // OpponentDisconnected was faster, and then the car must not be registered.
    const auto download = carDownloadingInProgressPlayerIndices.extract(jo);
    CarSettings* settings = car.Get<CarSettings>();
    if (download.empty() || !settings) return;
    auto newRacer = std::make_unique<NetworkIdentity>();
    // The reference stays valid when the unique_ptr is moved into the map below, because the
    // object itself stays where it is.
    NetworkIdentity& racer = *newRacer;
    racer._carMaker = download.mapped();
    racer._car = &car;
    racer.pid = MySocketManager::instance->Pid(jo);
    car.name = racer.pid;
    racer.shieldGO = settings->shieldGO;
    const Vector3 introNamePosition = settings->introShowCaseName; // SetUpOpponentCar removes the settings
    if (jo == playerJoinOrder) SetUpLocalCar(racer);
    else SetUpOpponentCar(racer, jo, *settings);
    // The new racer isn't in the map yet, so the car isn't paired with itself. Each pair is
    // handled once, when the later of the two cars is built.
    for (const auto& [otherJo, otherRacer] : _playersNetwork) IgnoreCollisionsBetween(car, *otherRacer);
    SetUpWeaponAndHealth(racer, jo);
    SwitchLightsOnAtNight(*racer._carMaker);
    racer.startTime = Time::RealNow();
    // Register the racer before the car is placed, because CheckAndContinueFromCarsLoaded counts
    // the entries of this map and has to include the new one.
    _playersNetwork[jo] = std::move(newRacer);

    if (GameManager::IsRaceUnderWay()) AddToRunningRace(racer, jo);
    else AddToStartingGrid(racer, jo, introNamePosition);
    // This comes last because it takes over the pose that the car received in one of the two
    // branches above.
    racer.ResetToStandstill(car.transform.Position(), car.transform.Euler());
}

void MultiplayerPlayersController::SetUpLocalCar(NetworkIdentity& racer) {
    SceneObject& car = *racer._car;
    if (trackManager) trackManager->AssignTrackpoints(car);
    // From here on, `_car` is set. CheckAndContinueFromCarsLoaded waits for that, however many
    // opponents are ready.
    _car = &car.Add<CarControl>();
    _car->carMaker = racer._carMaker;
    _car->Initialize(rabbitCameraPrefab, skidmarks);
    onPlayerCarLoaded.Raise(car);
    onPlayerCarLoaded.Clear();
    MySocketManager::instance->unit_id = racer._carMaker->carDetails->unit_id;
}

// A car without a weapon handler gets no health either, and canEnableWeaponHandler isn't set for
// it.
void MultiplayerPlayersController::SetUpWeaponAndHealth(NetworkIdentity& racer, int jo) {
    racer.baseWeaponHandler = racer._car->GetInChildren<BaseWeaponHandler>();
    racer.healthBarHandler = racer._car->GetInChildren<HealthBarHandler>();
    if (!racer.baseWeaponHandler) return;
    racer.baseWeaponHandler->playerJoinOrder = jo;
    if (racer.healthBarHandler) racer.healthBarHandler->playerJoinOrder = jo;
    // If the health isn't known yet, InitHealthData sets it later for the cars that exist by then.
    if (const std::optional<float> health = StoredHealth(jo)) racer.baseWeaponHandler->InitHealth(*health, carHealth.m_h);
    racer.canEnableWeaponHandler = true;
}

// ---- building an opponent's car ----

void MultiplayerPlayersController::SetUpOpponentCar(NetworkIdentity& racer, int jo, CarSettings& settings) {
    // Everything that is needed from `settings` has to be read before the component is destroyed
    // near the end of this function. The caller saves the position of the intro name for the same
    // reason.
    SceneObject& car = *racer._car;
    AddNamePlate(racer, jo, settings.playerNameOnCar);
    racer._wheelReferences = settings.carWheels.wheelReferences;
    racer._wheelComponents = settings.wheels;
    // Distance per turn of a wheel, in the unit of the radius: a radius of 0.35 gives about 2.2.
    racer.wheelCircumference = 2 * pi * settings.carWheels.setting.radiusFront;
    racer.isInvisible = racer._carMaker->carDetails->invisibility == 1;

    CarControlBase& control = car.Add<CarControlBase>();
    racer._carControlBase = &control;
    // The car has to come with a RigidBody. The following lines and the effects use it directly.
    control.myRigidbody = car.Get<RigidBody>();
    control.myRigidbody->Stop();
    control.myRigidbody->movableAxes = {1, 1, 1};
    control.myRigidbody->turnableAxes = {1, 1, 1};
    GamePlayVFX& effects = car.Add<GamePlayVFX>();
    control.gVfx = &effects;
    effects.InitializeOpponentCar(*control.myRigidbody, control, settings.carWheels.wheels, racer._carMaker->carDetails->baseCarID, racer._carMaker->CarTrails);
    if (racer.isInvisible) effects.ToggleSpecialEffectsOpponent(0, *racer._carMaker); // hide the car here, too, as on the racer's own device
    // Call this after _carControlBase has been set, because the skidmarks attach their floor
    // callback to it, and while `settings` still exists, because they need its wheels.
    AddSkidmarks(racer, settings);
    if (settings.nearMissCheck) World::Destroy(&settings.nearMissCheck->object); // near misses only count for the local car
    World::Destroy(&settings);

    car.tag = "Opponent";
    for (Collider* collider : car.GetAllInChildren<Collider>()) {
        if (collider->isTrigger) continue;
        collider->object.tag = "Opponent";
        collider->object.name = std::to_string(jo); // a shot that hits the collider identifies the racer by this name
        control._collider.push_back(collider);
    }
}

// The plate is a child of the car and moves with it. It starts hidden, and ShowInHudAgain makes it
// visible. Without a template, _nameTransform and _rank3DText aren't set, so their users check
// them.
void MultiplayerPlayersController::AddNamePlate(NetworkIdentity& racer, int jo, Vector3 position) {
    if (!_playerNameOnCar) return;
    SceneObject& plate = World::Copy(*_playerNameOnCar, racer._car);
    plate.transform.SetLocalPosition(position);
    plate.SetActive(false);
    racer._nameTransform = &plate;
    // The template's first child shows the name and its second child the rank. A missing child
    // gives null and its text is skipped.
    const auto textOfChild = [&](int child) { return plate.Child(child) ? plate.Child(child)->Get<WorldText>() : nullptr; };
    const MySocketManager& server = *MySocketManager::instance;
    if (WorldText* nameText = textOfChild(0)) nameText->SetText(server.nameOfPlayer(jo));
    racer._rank3DText = textOfChild(1);
    // Until there is a real ranking, the join order serves as the rank. It counts from zero, so
    // join order 0 of 4 players shows "1/4".
    if (racer._rank3DText) racer._rank3DText->SetText(Join(jo + 1, "/", server.maxPlayers));
}

void MultiplayerPlayersController::AddSkidmarks(NetworkIdentity& racer, const CarSettings& settings) {
    if (!skidmarks) return;
    // Each opponent gets a separate copy, because the marks are tied to the wheels of one car. The
    // copy isn't a child of the car, so OpponentDisconnected has to destroy it separately.
    Skidmarks& ownSkidmarks = *World::Copy(skidmarks->object).Get<Skidmarks>();
    ownSkidmarks.object.SetActive(true);
    ownSkidmarks.Initialize(settings.wheels);
    racer.skidMarks = &ownSkidmarks;
    // The callback captures a copy of `skidMarks` rather than the racer, so it doesn't depend on
    // how long the NetworkIdentity exists.
    racer._carControlBase->_floorTypeUpdate = [skidMarks = racer.skidMarks](FloorType floor) {
        if (skidMarks) skidMarks->UpdateFloorType(floor);
    };
}

// Racers can drive through each other.
void MultiplayerPlayersController::IgnoreCollisionsBetween(SceneObject& car, const NetworkIdentity& otherRacer) const {
    CarControlBase* control = car.Get<CarControlBase>();
    if (!control || !otherRacer._car) return;
    // Triggers are left out, so they aren't affected by this.
    std::vector<Ref<Collider>> otherColliders;
    for (Collider* collider : otherRacer._car->GetAllInChildren<Collider>())
        if (!collider->isTrigger) otherColliders.push_back(collider);
    // SetUpLocalCar doesn't fill _wheelComponents as SetUpOpponentCar does. The wheels of the
    // local car therefore come from its CarControl.
    const bool isOtherLocal = _car && &_car->object == otherRacer._car.Get();
    const std::vector<WheelComponent> otherWheels =
        isOtherLocal ? std::vector<WheelComponent>(_car->wheels.begin(), _car->wheels.end()) : otherRacer._wheelComponents;
    control->IgnoreCollisions(otherColliders, otherWheels);
}

// ---- putting a new car into the race ----

void MultiplayerPlayersController::AddToStartingGrid(NetworkIdentity& racer, int jo, Vector3 introNamePosition) {
    UpdateSpawnPosition(jo, *racer._car);
    ShowIntroName(*racer._car, introNamePosition, MySocketManager::instance->nameOfPlayer(jo));
    racer._carMaker->ToggleCharacVisiblity(true);
    // Check last: if this was the final car, the HUD starts to load, and by then the car should
    // stand in its place with its name.
    CheckAndContinueFromCarsLoaded();
}

// The label is a child of the car, so `position` is relative to the car. If the template is
// missing, the car simply has no label.
void MultiplayerPlayersController::ShowIntroName(SceneObject& car, Vector3 position, const std::string& name) {
    const auto nameTemplate = LoadBuiltIn<Template>("Countdown/IntroNameShowcase");
    SceneObject* label = nameTemplate ? nameTemplate->Instantiate(&car) : nullptr;
    if (!label) return;
    label->transform.SetLocalPosition(position);
    const IntroShowcaseName* showcase = label->Get<IntroShowcaseName>();
    if (showcase && showcase->nameText) showcase->nameText->SetText(name);
}

void MultiplayerPlayersController::AddToRunningRace(NetworkIdentity& racer, int jo) {
    // Keep the car out of sight until the first position record arrives.
    constexpr Vector3 outOfSight{0, 0, 5000};
    racer._car->transform.SetPosition(outOfSight);
    // Replaces the time set in OnRacerCarBuilt. With zero, the first position record places the
    // car at once instead of moving it smoothly from far away.
    racer.startTime = 0;
    if (jo == playerJoinOrder) {
        racer._carMaker->ToggleCharacVisiblity(true);
        return;
    }
    // Only opponents get this far. The local player drives their own car, so it needs no movement
    // from records.
    PrepareRemoteMovement(racer);
    ShowInHudAgain(racer, jo);
    if (const std::optional<float> health = StoredHealth(jo)) EnableHealthHandlerOnReconnect(jo, *health, carHealth.m_h);
    racer._carMaker->RemoveCharac();
}

// Call this when an opponent has returned to the race. Also shows the name plate on the car.
void MultiplayerPlayersController::ShowInHudAgain(NetworkIdentity& racer, int jo) {
    // The HUD and the name plate are independent of each other: either can be missing without
    // affecting the other.
    if (gameHud_Multiplayer)
        gameHud_Multiplayer->OnOpponentReconnected(racer.pid, MySocketManager::instance->nameOfPlayer(jo), jo, racer._car, racer._rank3DText);
    if (racer._nameTransform) racer._nameTransform->SetActive(true);
}

// ---- when all cars are loaded ----

static void ShowLoadingText(const std::string& text) {
    if (LoadingScreen* overlay = FindScreen<LoadingScreen>(ScreenName::LoadingScreen)) overlay->updateCustomTxt(text);
}

// Runs after each car that reaches the starting grid and after each opponent's car that failed.
// Once the loading stage is over, it does nothing.
void MultiplayerPlayersController::CheckAndContinueFromCarsLoaded() {
    const MySocketManager* server = MySocketManager::instance;
    if (!server || !server->IsAssetsDownloading()) return;
    // With 4 active players and 1 racer in racersWithoutCar, 3 cars are enough, provided that the
    // local car is one of them.
    const int expectedCars = server->activePlayers - int(racersWithoutCar.size());
    const int loadedCars = int(_playersNetwork.size());
    // The comparison is >= because the number of active players can fall while a car is still
    // registered. A test for equality would then miss the moment.
    const bool areAllLoaded = _car && loadedCars >= expectedCars;
    if (areAllLoaded) ScreensManager::instance->LoadScreen(ScreenName::GameHudMultiplayer, WhileAlive(this, [this] { OnHudLoaded(); }));
    else ShowLoadingText(Join("Opponents Ready: (", loadedCars, "/", server->maxPlayers, ")"));
}

void MultiplayerPlayersController::OnHudLoaded() {
    MySocketManager* server = MySocketManager::instance;
    if (!server || !server->IsAssetsDownloading()) return; // an earlier call has already reported to the server
    gameHud_Multiplayer = FindScreen<GameHUD_Multiplayer>(ScreenName::GameHudMultiplayer);
    if (!gameHud_Multiplayer) return ShowLoadingError();
    ShowLoadingText("Validating");
    server->EmitAfterAllPlayersCarsLoaded();
}

void MultiplayerPlayersController::EnablePowerUps(const PowerUps& powerUps) {
    if (PowerupManager* manager = PowerupManager::FindOrCreate()) manager->EnablePowerupsMultiplayer(powerUps);
}

// Only the local racer's handler receives the weapon. Nothing is stored, so the call has no effect
// before the local car is built.
void MultiplayerPlayersController::InitWeaponData(const WeaponProperties& weapon) {
    const NetworkIdentity* localRacer = FindRacer(playerJoinOrder);
    if (localRacer && localRacer->baseWeaponHandler) localRacer->baseWeaponHandler->InitWeapon(weapon.GetWeaponData());
}

void MultiplayerPlayersController::InitHealthData(const CarHealth& health) {
    // Keep the values for cars that are built later, which read them in SetUpWeaponAndHealth. The
    // loop serves the cars that exist already.
    carHealth = health;
    for (const auto& [jo, racer] : _playersNetwork) {
        const std::optional<float> currentHealth = StoredHealth(jo);
        if (racer->baseWeaponHandler && currentHealth) racer->baseWeaponHandler->InitHealth(*currentHealth, carHealth.m_h);
    }
}

// Returns nothing if the health of this racer's car is unknown.
std::optional<float> MultiplayerPlayersController::StoredHealth(int jo) const {
    // The join order is the index into the list: with 4 entries, 0 to 3 are known, while -1 and 4
    // give nothing.
    const bool isKnown = jo >= 0 && size_t(jo) < carHealth.c_h.size();
    return isKnown ? std::optional(carHealth.c_h[size_t(jo)]) : std::nullopt;
}

// ---- queries ----

int MultiplayerPlayersController::PlayerJoinOrder() const { return playerJoinOrder; }

// SetUpOpponentCar sets _carControlBase and SetUpLocalCar doesn't, so expect null for the local
// racer as well as for an unknown join order.
CarControlBase* MultiplayerPlayersController::thisCarControl(int jo) const {
    const NetworkIdentity* racer = FindRacer(jo);
    return racer ? racer->_carControlBase.Get() : nullptr;
}

SceneObject* MultiplayerPlayersController::GetOpponentTransform(int jo) const {
    const NetworkIdentity* racer = FindRacer(jo);
    return racer ? racer->_car.Get() : nullptr;
}

// With racers 0 to 3, `jo` 1 and racer 3 at the finish, this returns the cars of 0 and 2. Without
// a HUD nobody is known to have finished, so only `jo` is left out.
std::vector<Ref<SceneObject>> MultiplayerPlayersController::CarsStillRacingExcept(int jo) const {
    std::set<int> excludedRacers{jo};
    if (gameHud_Multiplayer)
        for (const auto& racer : gameHud_Multiplayer->playerPositions)
            if (racer->raceCompleted) excludedRacers.insert(racer->playerJoinOrder);
    std::vector<Ref<SceneObject>> cars;
    for (const auto& [otherJo, racer] : _playersNetwork)
        if (!excludedRacers.contains(otherJo)) cars.push_back(racer->_car);
    return cars;
}

float MultiplayerPlayersController::OpponentCarSpeed(int jo) const {
    const CarControlBase* car = thisCarControl(jo);
    return car ? car->speed : 0;
}

// Reverses the naming in SetUpOpponentCar: a collider named "3" belongs to join order 3. If the
// name doesn't start with a number, from_chars leaves `jo` at -1, no racer is found and the speed
// is 0.
float MultiplayerPlayersController::OpponentCarSpeed(const Collider& car) {
    const std::string& joinOrderText = car.object.name;
    int jo = -1;
    std::from_chars(joinOrderText.data(), joinOrderText.data() + joinOrderText.size(), jo);
    return instance ? instance->OpponentCarSpeed(jo) : 0;
}

// Gives 0 when nobody is being watched, because join order -1 matches no racer.
float MultiplayerPlayersController::spectatingPlayersCarSpeed() const { return OpponentCarSpeed(spectatingPlayersJoinOrder); }

void MultiplayerPlayersController::GetOpponentCarsBodyAndTireMats(int jo, std::shared_ptr<const Material>& body, std::shared_ptr<const Material>& tyres) const {
    const NetworkIdentity* racer = FindRacer(jo);
    // Both results are always assigned, so the caller never keeps the materials of an earlier
    // racer. They are null for an unknown join order.
    body = racer ? racer->_carMaker->bodyMat : nullptr;
    tyres = racer ? racer->_carMaker->wheelTireMat : nullptr;
}

void MultiplayerPlayersController::DisableNameOnCar(int jo) {
    const NetworkIdentity* racer = FindRacer(jo);
    if (racer && racer->_nameTransform) racer->_nameTransform->SetActive(false);
}

// ---- opponents who leave ----

void MultiplayerPlayersController::OpponentDisconnected(int jo) {
    // Without the entry, OnRacerCarBuilt ignores a car that is completed after its racer has left.
    if (const auto download = carDownloadingInProgressPlayerIndices.extract(jo)) download.mapped()->RemoveCar();
    // A failed build of someone who has left must not reduce the number of expected cars any
    // longer.
    racersWithoutCar.erase(jo);
    // The racer is out of the map at once, but `found` keeps the object alive until the end of
    // this block, so the reference can still be used for cleaning up.
    if (const auto found = _playersNetwork.extract(jo)) {
        NetworkIdentity& racer = *found.mapped();
        if (_waitingForResultScreen) _waitingForResultScreen->OnOpponentDisconnected(jo);
        racer._carMaker->RemoveCar();
        if (racer.skidMarks) World::Destroy(&racer.skidMarks->object);
        World::Destroy(racer._car);
    }
    // This is outside the block above because the HUD has to hear about the racer even if their
    // car was never completed.
    if (gameHud_Multiplayer && GameManager::IsRaceUnderWay()) gameHud_Multiplayer->OpponentDisconnected(jo, MySocketManager::instance->Pid(jo));
    // Resets the watched racer to "nobody", so that spectatingPlayersCarSpeed doesn't look for a
    // racer who has gone.
    if (jo == spectatingPlayersJoinOrder) spectatingPlayersJoinOrder = -1;
}

} // namespace zento
