#include "game/drivers/PoliceCar.h"

#include "engine/physics/Physics.h"
#include "engine/render/MeshView.h"
#include "game/combat/PowerupManager.h"
#include "game/core/GameDataManager.h"
#include "game/core/GameManager.h"
#include "game/core/content/BuiltIn.h"
#include "game/drivers/AiCarContrtoller.h"
#include "game/drivers/SpawnVehicles.h"
#include "game/drivers/TrafficCarManager.h"
#include "game/drivers/TrackSet.h"
#include "game/drivers/VehicleStatsAI.h"
#include "game/drivers/WaypointProgressTracker.h"
#include "game/multiplayer/MultiplayerPlayersController.h"
#include "game/multiplayer/MySocketManager.h"
#include "game/vehicle/CarControl.h"
#include "game/vehicle/CarNitrous.h"
#include "game/world/GamePlayVFX.h"

namespace zento {

static const RegisterComponent<PoliceCar> policeCarComponent("PoliceCar");

namespace {

constexpr float chasedFrom = 90; // km/h
constexpr float farthest = 200;  // m
constexpr double setsOff = 5;    // s: it comes from the slow lane

bool IsRaceOver() { return GameManager::_gameStatus == GameStatus::Result || GameManager::_gameStatus == GameStatus::WaitingForResult; }
float PlayerSpeed() { return 0.6f * float(GameManager::instance->currentSpeed); }
float RaceProgress() { return Clamp01(float(GameManager::instance->currentSessionNumber) / 60); }

} // namespace

void PoliceCar::Describe(Fields& fields) {
    Component::Describe(fields);
    fields("vehicleStats", vehicleStats)("scanRadius", scanRadius)("thresholdPoint", thresholdPoint);
    fields.Property(
        "layerToScan", [this] { return LayerNames(layerToScan); }, [this](const std::vector<std::string>& names) { layerToScan = LayerMaskOf(names); });
}

void PoliceCar::Created() {
    waypointTracker = object.Get<WaypointProgressTracker>();
    vehicleController = object.Get<AiCarContrtoller>();
}

void PoliceCar::Destroyed() { DropTarget(); }

void PoliceCar::Frame() {
    const GameManager& game = *GameManager::instance;
    if (game.isFreeRoamRace || !waypointTracker || !waypointTracker->circuit) return;
    if (IsRaceOver()) return DropTarget();
    if (GameManager::_gameStatus != GameStatus::Race) return;
    constexpr double interval = 0.1; // s
    if (Time::Now() - lastScannedTime > interval && !targetFixed && !dontAssignTarget) Scan();
    else CheckDrop();
    SlowDownForBoosterAndNitrous();
}

WaypointCircuit* PoliceCar::RacingLine() const {
    const SpawnVehicles* spawner = SpawnVehicles::instance;
    return spawner && spawner->trackSet ? spawner->trackSet->botCircuit.Get() : nullptr;
}

// The shorter way round the track: who begins a lap is not behind who ends one.
bool PoliceCar::IsBehindPlayer(Vector3 place) const {
    const SceneObject* player = GameManager::instance->carTransform;
    const WaypointCircuit* line = RacingLine();
    if (!player || !line) return false;
    const int count = line->wayPointLength;
    const int lead = line->GetNearestPoint(place) - line->GetNearestPoint(player->transform.Position());
    return (lead + count) % count > count / 2;
}

// ---- whom to chase ----

bool PoliceCar::MayChasePlayer() const {
    const CarControl* car = GameManager::instance->carControl;
    const GameDataManager* data = GameDataManager::instance;
    const bool canHide = data && data->selectedCarDetails && data->selectedCarDetails->invisibility == 1;
    return car && !(canHide && car->gVfx && car->gVfx->invStatus());
}

void PoliceCar::Scan() {
    lastScannedTime = Time::Now();
    const GameManager& game = *GameManager::instance;
    const int count = Physics::CopyToBuffer<Collider*>(nearColliders, Physics::OverlapSphere(transform.Position(), scanRadius, layerToScan));
    SceneObject* candidate = nullptr;
    float best = chasedFrom;
    for (int i = 0; i < count; ++i) {
        const SceneObject& found = nearColliders[size_t(i)]->object;
        if (found.tag == "Player") {
            if (PlayerSpeed() <= best || !MayChasePlayer()) continue;
            best = PlayerSpeed();
            candidate = game.carTransform;
            targetVehicleType = PoliceTargetVehicleType::Player;
            targetRB = game.carControl->myRigidbody;
        } else if (found.tag == "Bot") {
            AiCarContrtoller* bot = TrafficCarManager::Find(found.name);
            if (!bot || bot->currentSpeed <= best) continue;
            if (IsBehindPlayer(bot->transform.Position())) continue;
            best = bot->currentSpeed;
            candidate = &bot->object;
            targetVehicleType = PoliceTargetVehicleType::Bot;
            followingVehicle = bot;
            targetRB = bot->vehicleRigidBody;
        }
    }
    nearColliders = {};
    if (!candidate) return;

    if (targetVehicleType == PoliceTargetVehicleType::Bot) {
        const float limit = followingVehicle->maxSpeed;
        return FixTarget(candidate, limit * (1.2f + 0.5f * (1 - RaceProgress())), -1);
    }
    const float limit = game.carControl->carSetting.LimitForwardSpeed;
    playerLevelBasedSpeed = limit + (game.Is_Multiplayer ? 60 : 20 + 20 * RaceProgress());
    const MySocketManager* socket = MySocketManager::instance;
    FixTarget(candidate, playerLevelBasedSpeed, game.Is_Multiplayer && socket ? socket->player_JoinOrder : -1);
}

void PoliceCar::FixTarget(SceneObject* target, float maxSpeed, int joinOrder) {
    if (!target || !vehicleController || !vehicleStats) return;
    if (targetFixed) {
        DropTarget();
        EndChase();
    }
    if (FollowableTarget* mark = target->Get<FollowableTarget>()) {
        // The nearer police car has it.
        if (PoliceCar* other = mark->policeCar; other && other != this) {
            const Vector3 place = target->transform.Position();
            if (Distance(other->transform.Position(), place) <= Distance(transform.Position(), place)) return;
            other->targetVehicle = nullptr;
            other->followable = nullptr;
        }
        World::DestroyNow(mark);
    }
    targetVehicle = target;
    followable = &target->Add<FollowableTarget>();
    followable->policeCar = this;
    targetFixed = true;
    chaseBegan = Time::Now();
    vehicleStats->maxSpeed = currentMaxSpeed = maxSpeed;
    vehicleController->AssignPoliceVehicle(*vehicleStats);
    targetVehicleSpeed = MeasureTarget();
    targetSlowFor = 0;

    constexpr int longCar = 9;
    const GameDataManager* data = GameDataManager::instance;
    const bool isLong =
        target == GameManager::instance->carTransform.Get() && data && data->selectedCarDetails && data->selectedCarDetails->baseCarID == longCar;
    World::Destroy(targetPoint);
    targetPoint = &World::CreateObject("PoliceTarget", target);
    targetPoint->transform.SetLocalPosition(Vector3::Forward() * (isLong ? 22.0f : 15.0f));

    if (joinOrder != -1 && vehicleController->carCollider) EmitSignal(Value(vehicleController->carCollider->name).ToInt(), joinOrder, maxSpeed);
}

void PoliceCar::EmitSignal(int policeCarId, int joinOrder, float maxSpeed) {
    if (MySocketManager* socket = MySocketManager::instance) socket->EmitPoliceTarget(policeCarId, joinOrder, maxSpeed);
}

void PoliceCar::GotPoliceChaseTarget(int joinOrder, float maxSpeed) {
    const MySocketManager* socket = MySocketManager::instance;
    const MultiplayerPlayersController* players = MultiplayerPlayersController::instance;
    if (!socket || !players || joinOrder == socket->player_JoinOrder) return;
    SceneObject* opponent = players->GetOpponentTransform(joinOrder);
    if (!opponent) return; // has left, or isn't loaded yet after a return
    // Two players side by side are each told by their own client that it chases them. It takes the same one everywhere.
    constexpr double sameMoment = 1; // s
    const int chased = targetVehicleType == PoliceTargetVehicleType::Opponent ? opponentJoinOrder : socket->player_JoinOrder;
    if (targetVehicle && Time::Now() - chaseBegan < sameMoment && chased < joinOrder) return;
    opponentJoinOrder = joinOrder;
    targetVehicleType = PoliceTargetVehicleType::Opponent;
    targetRB = opponent->Get<RigidBody>();
    FixTarget(opponent, maxSpeed, -1);
}

// ---- the chase ----

float PoliceCar::MeasureTarget() const {
    switch (targetVehicleType) {
    case PoliceTargetVehicleType::Player: return PlayerSpeed();
    case PoliceTargetVehicleType::Bot: return followingVehicle ? followingVehicle->currentSpeed : 0;
    case PoliceTargetVehicleType::Opponent: break;
    }
    const MultiplayerPlayersController* players = MultiplayerPlayersController::instance;
    return players ? players->OpponentCarSpeed(opponentJoinOrder) : 0;
}

// Whoever brakes for a bend has not.
bool PoliceCar::HasTargetGivenIn() const {
    constexpr float patience = 3; // s
    return targetSlowFor > patience;
}

void PoliceCar::CheckDrop() {
    if (!targetVehicle) return;
    const Vector3 place = targetVehicle->transform.Position();
    if (Distance(place, transform.Position()) > farthest || IsBehindPlayer(place) || HasTargetGivenIn()) DropTarget();
}

void PoliceCar::DropTarget() {
    targetVehicle = nullptr;
    World::Destroy(std::exchange(followable, nullptr).Get());
}

void PoliceCar::BeginStopTargetting() {
    if (!stoptargetting) stoptargetting = StartRoutine(StopTargetting());
}

Routine PoliceCar::StopTargetting() {
    dontAssignTarget = true;
    DropTarget();
    co_await Seconds(5);
    dontAssignTarget = false;
}

void PoliceCar::EndChase() {
    World::Destroy(std::exchange(targetPoint, nullptr).Get());
    targetFixed = vehicleNotMoving = isTargetBehindThisCar = false;
    stopVehicleRoutine.Stop();
    waypointTracker->FollowTarget(nullptr);
    vehicleController->RestartVehicle();
    vehicleController->ReassignPoliceVehicleNormalSpeed();
}

void PoliceCar::CheckTargetVehicle() {
    WaypointCircuit* line = RacingLine();
    if (!targetVehicle || !line) return EndChase();
    const bool isSlow = targetRB && targetRB->Velocity().Length() * 3.6f <= chasedFrom;
    targetSlowFor = isSlow ? targetSlowFor + Time::Delta() : 0;
    if (!targetRB || HasTargetGivenIn()) return BeginStopTargetting();

    const Transform& target = targetVehicle->transform;
    const bool isInTheWay = target.ToLocalPoint(transform.Position()).z > 0;
    if (isInTheWay && Time::Now() - chaseBegan < setsOff) return; // it keeps to its lane until the target is past
    playerPoint = line->GetNearestPoint(target.Position());
    policePoint = line->GetNearestPoint(transform.Position());
    waypointIndexDifference = std::abs(playerPoint - policePoint);
    if (waypointIndexDifference > line->wayPointLength / 2) waypointIndexDifference = line->wayPointLength - waypointIndexDifference;
    if (waypointTracker->circuit != line) {
        waypointTracker->circuit = line;
        waypointTracker->ResetProgress(*vehicleController, policePoint);
    }
    if (waypointIndexDifference < thresholdPoint && !isTargetBehindThisCar) Overtake();

    policeLocalPositionFromcar = target.ToLocalPoint(transform.Position());
    const bool isBefore = policeLocalPositionFromcar.z > 5 && std::abs(policeLocalPositionFromcar.x) < 1;
    if (vehicleNotMoving) {
        if (!isBefore) Release();
    } else if (isTargetBehindThisCar && isBefore && vehicleController->isGrounded) {
        vehicleNotMoving = true;
        stopVehicleRoutine = vehicleController->StartRoutine(vehicleController->StopVehicle());
    }
}

void PoliceCar::Overtake() {
    targetVehicleSpeed = MeasureTarget();
    const float speed = vehicleController->currentSpeed;
    if (speed <= targetVehicleSpeed) return;
    const float ahead = transform.ToLocalPoint(targetVehicle->transform.Position()).z;
    if (ahead < -1) {
        isTargetBehindThisCar = true;
        waypointTracker->FollowTarget(targetPoint);
    } else if (ahead < 3 && targetVehicleSpeed < speed / 2 && !tempSpeed) {
        tempSpeed = true;
        vehicleController->StartRoutine(vehicleController->TemporaryMaxSpeed(speed + 20, 2));
    }
}

void PoliceCar::Release() {
    stopVehicleRoutine.Stop();
    vehicleNotMoving = isTargetBehindThisCar = false;
    waypointTracker->FollowTarget(nullptr);
    vehicleController->RestartVehicle();
}

void PoliceCar::SlowDownForBoosterAndNitrous() {
    const CarControl* car = GameManager::instance->carControl;
    if (!targetFixed || !car || targetVehicle.Get() != GameManager::instance->carTransform.Get()) return;
    const PowerupManager* powerups = PowerupManager::instance;
    const bool isBoosted =
        (car->carNitrous && car->carNitrous->NitrousAdditionalForce() != 0) || (powerups && (powerups->rampBoostStarted || powerups->boostOrDragStarted));
    vehicleController->PoliceSlowDownForBoosterAndNitrous(isBoosted ? car->carSetting.LimitForwardSpeed : currentMaxSpeed);
}

void PoliceCar::ContactEntered(const Contact& contact) {
    const RigidBody* other = contact.other.Body();
    if (!targetFixed || !other || !targetVehicle || &other->object != targetVehicle.Get()) return;
    if (Time::Now() - chaseBegan < setsOff) return;
    if (policeLocalPositionFromcar.z <= 2.5f || std::abs(policeLocalPositionFromcar.x) >= 1.5f) return;
    if (stopVehicleRoutine) {
        stopVehicleRoutine.Stop();
        vehicleController->RestartVehicle();
    }
    BeginStopTargetting();
}

// ---- the mark on the target ----

static SceneObject* MakeIndicator(SceneObject& car) {
    const auto made = LoadBuiltIn<Template>("PoliceIndicator/PoliceCarIndicator");
    return made ? made->Instantiate(&car) : nullptr;
}

void FollowableTarget::Created() {
    const CarControl* car = GameManager::instance->carControl;
    if (!car || &car->object != &object) return;
    policeCarIndicator = MakeIndicator(object);
    if (!policeCarIndicator) return;
    policeCarIndicator->transform.SetLocalPosition(car->policeCarIndicatorPosition);
    policeCarIndicator->transform.SetLocalRotation({});
    indicator = policeCarIndicator->Find("Indicator");
    if (indicator) indicatorMaterial = indicator->GetInChildren<MeshView>();
}

void FollowableTarget::Frame() {
    if (!indicator || !policeCar) return;
    if (IsRaceOver()) return indicator->SetActive(false);
    const Vector3 way = policeCar->transform.Position() - transform.Position(), behind = -transform.Forward();
    const float angle = SignedAngle({behind.x, 0, behind.z}, {way.x, 0, way.z}, Vector3::Up());
    indicator->SetActive(std::abs(angle) < 90);
    indicator->transform.SetLocalRotation(Quaternion::FromEuler(0, angle, 0));
    if (!indicator->IsActiveSelf() || !indicatorMaterial) return;
    const float distance = way.Length();
    const Colour colour = distance > 150 ? Colour{1, 235 / 255.0f, 4 / 255.0f, 1} : distance > 50 ? Colour{1, 0.5f, 0, 0.55f} : Colour{1, 0, 0, 1};
    indicatorMaterial->OwnMaterial().SetColour("_BaseColor", colour);
}

void FollowableTarget::Destroyed() { World::Destroy(policeCarIndicator); }

} // namespace zento
