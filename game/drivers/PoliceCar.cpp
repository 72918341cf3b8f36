/*
 * Lets a police car look for a fast vehicle, overtake it and block its way, and marks the chased
 * vehicle with a component that can show an arrow. Frame() scans while there is no chase.
 * FixTarget() starts one, either after a scan or after a message from another client, and
 * CheckTargetVehicle() then moves it forward. A chase ends in two steps: DropTarget() clears the
 * target and its marker but leaves targetFixed set, and the next CheckTargetVehicle() finds no
 * target and calls EndChase(), which resets the driving state and allows new scans.
 */
#include "game/drivers/PoliceCar.h"

#include "engine/physics/Physics.h"
#include "engine/render/MeshView.h"
#include "game/combat/pickups/PowerupManager.h"
#include "game/core/content/BuiltIn.h"
#include "game/core/GameDataManager.h"
#include "game/core/GameManager.h"
#include "game/drivers/AiCarContrtoller.h"
#include "game/drivers/SpawnVehicles.h"
#include "game/drivers/TrackSet.h"
#include "game/drivers/TrafficCarManager.h"
#include "game/drivers/VehicleStatsAI.h"
#include "game/drivers/WaypointProgressTracker.h"
#include "game/multiplayer/MultiplayerPlayersController.h"
#include "game/multiplayer/MySocketManager.h"
#include "game/vehicle/CarControl.h"
#include "game/vehicle/CarNitrous.h"
#include "game/vehicle/effects/GamePlayVFX.h"

namespace zento {

static const RegisterComponent<PoliceCar> policeCarComponent("PoliceCar");

namespace {

constexpr float minChaseSpeed = 90;      // km/h; slower vehicles aren't chased
constexpr double secondsToGainSpeed = 5; // after the start of a chase; the police car is still slow and can be in the target's way

bool IsRaceOver() { return GameManager::_gameStatus == GameStatus::Result || GameManager::_gameStatus == GameStatus::WaitingForResult; }
// A displayed speed of 150 counts as 90 here, so the player's speedometer has to show more than
// about 150 before a chase can start.
float PlayerSpeed() { return 0.6f * float(GameManager::instance->currentSpeed); } // the speedometer shows a higher speed
// Gives 0 at session 0, 0.5 at session 30 and 1 from session 60 on. Without the cast, the integer
// division would give 0 up to session 59.
float LevelProgress() { return Clamp01(float(GameManager::instance->currentSessionNumber) / 60); }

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

// The marker is a component of the target, not of this object, so it has to be removed here or it
// would stay on the target.
void PoliceCar::Destroyed() { DropTarget(); }

void PoliceCar::Frame() {
    if (GameManager::instance->isFreeRoamRace || !waypointTracker || !waypointTracker->circuit) return;
    if (IsRaceOver()) {
        DropTarget();
        return;
    }
    if (GameManager::_gameStatus != GameStatus::Race) return;
    constexpr double scanInterval = 0.1; // s
    // Scans are at least 0.1 s apart. During a chase, targetFixed blocks them, so each frame
    // checks instead whether the target is lost. dontAssignTarget blocks them during the pause
    // after a chase was given up.
    const bool isScanDue = Time::Now() - lastScannedTime > scanInterval && !targetFixed && !dontAssignTarget;
    if (isScanDue) LookForTarget();
    else DropTargetIfLost();
    SlowDownForBoosterAndNitrous();
}

WaypointCircuit* PoliceCar::RacingLine() const {
    const SpawnVehicles* spawner = SpawnVehicles::instance;
    return spawner && spawner->trackSet ? spawner->trackSet->botCircuit.Get() : nullptr;
}

// Compares positions along the shorter way around the track. Somebody who has just started a lap is ahead of somebody who is ending one.
bool PoliceCar::IsBehindPlayer(Vector3 position) const {
    const SceneObject* playerCar = GameManager::instance->carTransform;
    const WaypointCircuit* racingLine = RacingLine();
    // Without a player's car or a racing line, nobody counts as behind. Bots can then still be
    // chased, and no target is dropped for this reason.
    if (!playerCar || !racingLine) return false;
    const int count = racingLine->wayPointLength;
    const int waypointsAhead = racingLine->GetNearestPointIndex(position) - racingLine->GetNearestPointIndex(playerCar->transform.Position());
    // With 100 waypoints, the player at 10 and the position at 95, the difference is 85, which is
    // more than 50, so the position is behind. With the player at 95 and the position at 3, it is
    // -92 + 100 = 8, so the position is ahead. Adding count first matters because % keeps the sign
    // of a negative number.
    return (waypointsAhead + count) % count > count / 2;
}

// ---- choosing a target ----

// Returns false if the player's car is invisible.
bool PoliceCar::CanSeePlayer() const {
    const CarControl* car = GameManager::instance->carControl;
    const GameDataManager* data = GameDataManager::instance;
    const bool hasInvisibility = data && data->selectedCarDetails && data->selectedCarDetails->invisibility == 1;
    // The result is also false if there is no car. CandidateFrom() relies on that when it reads
    // the car's body afterwards.
    return car && !(hasInvisibility && car->gVfx && car->gVfx->invStatus());
}

// Turns each collider in range into a Candidate and keeps the fastest. A candidate without a
// vehicle is skipped, so if nothing can be chased, the state of the previous chase stays as it
// was.
void PoliceCar::LookForTarget() {
    lastScannedTime = Time::Now();
    const int count = Physics::CopyToBuffer<Collider*>(nearColliders, Physics::OverlapSphere(transform.Position(), scanRadius, layerToScan));
    Candidate fastest;
    for (int i = 0; i < count; ++i) {
        const Candidate candidate = CandidateFrom(*nearColliders[size_t(i)]);
        if (candidate.vehicle && candidate.speed > fastest.speed) fastest = candidate;
    }
    // These are plain pointers that would dangle once a vehicle is destroyed, so none are kept
    // after the scan.
    nearColliders = {};
    if (!fastest.vehicle) return;

    // The type has to be set before FixTarget(), which measures the target's speed according to
    // it.
    targetVehicleType = fastest.type;
    targetRB = fastest.body;
    if (fastest.bot) {
        followingVehicle = fastest.bot;
        // The advantage over a bot shrinks as the player progresses: 1.7 times its top speed at
        // session 0, 1.45 times at session 30 and 1.2 times from session 60 on.
        FixTarget(fastest.vehicle, fastest.bot->maxSpeed * (1.2f + 0.5f * (1 - LevelProgress())), -1);
        return;
    }
    const GameManager& game = *GameManager::instance;
    const MySocketManager* socket = MySocketManager::instance;
    // Against the player the advantage grows instead: 20 km/h at session 0, 30 at session 30 and
    // 40 from session 60 on. In multiplayer it is a fixed 60.
    playerLevelBasedSpeed = game.carControl->carSetting.LimitForwardSpeed + (game.Is_Multiplayer ? 60 : 20 + 20 * LevelProgress());
    FixTarget(fastest.vehicle, playerLevelBasedSpeed, game.Is_Multiplayer && socket ? socket->player_JoinOrder : -1);
}

PoliceCar::Candidate PoliceCar::CandidateFrom(const Collider& collider) const {
    const std::string& tag = collider.object.tag;
    if (tag == "Player") {
        if (PlayerSpeed() <= minChaseSpeed || !CanSeePlayer()) return {};
        const GameManager& game = *GameManager::instance;
        return {.vehicle = game.carTransform, .type = PoliceTargetVehicleType::Player, .speed = PlayerSpeed(), .body = game.carControl->myRigidbody};
    }
    if (tag == "Bot") {
        // SpawnVehicles::Register() names the collider object after the vehicle's id, which is why
        // the bot can be found by that name.
        AiCarContrtoller* bot = TrafficCarManager::Find(collider.object.name);
        if (!bot || bot->currentSpeed <= minChaseSpeed || IsBehindPlayer(bot->transform.Position())) return {};
        return {.vehicle = &bot->object, .type = PoliceTargetVehicleType::Bot, .speed = bot->currentSpeed, .body = bot->vehicleRigidBody, .bot = bot};
    }
    return {};
}

// Takes over the target from any other police car that is farther away, marks it, and gives this
// car its chase speed. The caller must already have set targetVehicleType and targetRB.
void PoliceCar::FixTarget(SceneObject* target, float maxSpeed, int joinOrder) {
    if (!target || !vehicleController || !vehicleStats) return;
    // Scans don't run during a chase, so this case comes from GotPoliceChaseTarget(). Both steps
    // of ending the old chase are done at once, because the new one starts in the same call.
    if (targetFixed) {
        DropTarget();
        EndChase();
    }
    if (FollowableTarget* marker = target->Get<FollowableTarget>()) {
        // If another police car already chases the target, only the nearer one continues.
        PoliceCar* otherPoliceCar = marker->policeCar;
        if (otherPoliceCar && otherPoliceCar != this) {
            const Vector3 targetPosition = target->transform.Position();
            const float otherDistance = Distance(otherPoliceCar->transform.Position(), targetPosition);
            if (otherDistance <= Distance(transform.Position(), targetPosition)) return;
            // The other car keeps its targetFixed. Its next CheckTargetVehicle() sees that the
            // target is gone and ends its chase.
            otherPoliceCar->targetVehicle = nullptr;
            otherPoliceCar->followable = nullptr;
        }
        // The old marker is removed before the new one is added, so that the vehicle carries one
        // marker, which belongs to this police car.
        World::DestroyNow(marker);
    }
    targetVehicle = target;
    followable = &target->Add<FollowableTarget>();
    followable->policeCar = this;
    targetFixed = true;
    chaseStartTime = Time::Now();
    vehicleStats->maxSpeed = currentMaxSpeed = maxSpeed;
    vehicleController->AssignPoliceVehicle(*vehicleStats);
    targetVehicleSpeed = MeasureTargetSpeed();
    secondsTargetSlow = 0;
    CreateTargetPoint(*target);
    // The collider's name is the id from SpawnVehicles::Register(), here turned back into a
    // number. It tells the other clients which police car is meant.
    if (joinOrder != -1 && vehicleController->carCollider) EmitSignal(Value(vehicleController->carCollider->name).ToInt(), joinOrder, maxSpeed);
}

void PoliceCar::CreateTargetPoint(SceneObject& target) {
    constexpr int longCarID = 9;
    const GameDataManager* data = GameDataManager::instance;
    const bool isPlayer = &target == GameManager::instance->carTransform.Get();
    const bool isLongCar = isPlayer && data && data->selectedCarDetails && data->selectedCarDetails->baseCarID == longCarID;
    const float distanceAhead = isLongCar ? 22 : 15; // m
    World::Destroy(targetPoint);
    // As a child of the target, the point moves and turns with it and stays the same distance
    // ahead.
    targetPoint = &World::CreateObject("PoliceTarget", &target);
    targetPoint->transform.SetLocalPosition(Vector3::Forward() * distanceAhead);
}

void PoliceCar::EmitSignal(int policeCarId, int joinOrder, float maxSpeed) {
    if (MySocketManager* socket = MySocketManager::instance) socket->EmitPoliceTarget(policeCarId, joinOrder, maxSpeed);
}

void PoliceCar::GotPoliceChaseTarget(int joinOrder, float maxSpeed) {
    const MySocketManager* socket = MySocketManager::instance;
    const MultiplayerPlayersController* players = MultiplayerPlayersController::instance;
    // The local player's own chase was started by the scan on this client, so a message about it
    // is ignored.
    if (!socket || !players || joinOrder == socket->player_JoinOrder) return;
    SceneObject* opponent = players->GetOpponentTransform(joinOrder);
    if (!opponent) return; // the player has left the race, or their car isn't loaded yet

    // If two players drive side by side, the police car may chase a different one on each client. Within the first second, all clients
    // change to the player with the lower join order.
    constexpr double secondsToAgree = 1;
    const bool hasJustStarted = targetVehicle && Time::Now() - chaseStartTime < secondsToAgree;
    const int currentJoinOrder = targetVehicleType == PoliceTargetVehicleType::Opponent ? opponentJoinOrder : socket->player_JoinOrder;
    // Suppose the current target has join order 2 and the chase is half a second old. A message
    // for player 3 is ignored, while one for player 1 replaces the target. After the first second,
    // either message replaces it.
    if (hasJustStarted && currentJoinOrder < joinOrder) return;

    opponentJoinOrder = joinOrder;
    targetVehicleType = PoliceTargetVehicleType::Opponent;
    targetRB = opponent->Get<RigidBody>();
    // Passing -1 keeps this client from reporting the chase again, which would send messages back
    // and forth.
    FixTarget(opponent, maxSpeed, -1);
}

// ---- chase ----

float PoliceCar::MeasureTargetSpeed() const {
    switch (targetVehicleType) {
    case PoliceTargetVehicleType::Player: return PlayerSpeed();
    case PoliceTargetVehicleType::Bot: return followingVehicle ? followingVehicle->currentSpeed : 0;
    case PoliceTargetVehicleType::Opponent: break;
    }
    const MultiplayerPlayersController* players = MultiplayerPlayersController::instance;
    return players ? players->OpponentCarSpeed(opponentJoinOrder) : 0;
}

// Order matters here: first the reasons to end the chase, then the waypoints, then overtaking and
// stopping, which use the values computed before them.
void PoliceCar::CheckTargetVehicle() {
    WaypointCircuit* racingLine = RacingLine();
    if (!targetVehicle || !racingLine) {
        EndChase();
        return;
    }
    // The velocity is in m/s, so 25 m/s is exactly 90 km/h and still counts as slow. A single
    // faster frame sets the timer back to 0.
    const bool isTargetSlow = targetRB && targetRB->Velocity().Length() * 3.6f <= minChaseSpeed;
    secondsTargetSlow = isTargetSlow ? secondsTargetSlow + Time::Delta() : 0;
    if (!targetRB || HasTargetSlowedDown()) {
        GiveUpChase();
        return;
    }

    // At first, the police car stays in its lane until the target has passed it.
    const Transform& target = targetVehicle->transform;
    const bool isAheadOfTarget = target.ToLocalPoint(transform.Position()).z > 0;
    if (isAheadOfTarget && Time::Now() - chaseStartTime < secondsToGainSpeed) return;

    CountWaypointsToTarget(*racingLine);
    // A police car starts on the lane where it was spawned. It changes to the racing line once per
    // chase, at policePoint, so CountWaypointsToTarget() must run before this.
    if (waypointTracker->circuit != racingLine) {
        waypointTracker->circuit = racingLine;
        waypointTracker->ResetProgress(*vehicleController, policePoint);
    }
    if (waypointIndexDifference < thresholdPoint && !isTargetBehindThisCar) TryToOvertake();
    StopInFrontOfTarget();
}

// Updates waypointIndexDifference.
void PoliceCar::CountWaypointsToTarget(const WaypointCircuit& racingLine) {
    playerPoint = racingLine.GetNearestPointIndex(targetVehicle->transform.Position());
    policePoint = racingLine.GetNearestPointIndex(transform.Position());
    const int difference = std::abs(playerPoint - policePoint);
    const bool isShorterAcrossLine = difference > racingLine.wayPointLength / 2;
    // With 100 waypoints and indices 95 and 3, the difference is 92. This is more than half the
    // track, so the cars are 8 waypoints apart across the line.
    waypointIndexDifference = isShorterAcrossLine ? racingLine.wayPointLength - difference : difference;
}

// Stops the police car when it is right in front of the target. If the target gets past it, the police car drives on.
void PoliceCar::StopInFrontOfTarget() {
    // The position is stored in a member because ContactEntered() also needs it.
    policeLocalPositionFromcar = targetVehicle->transform.ToLocalPoint(transform.Position());
    // The police car has to be more than 5 m ahead and less than 1 m to the side. If the target
    // swerves so that the offset becomes 1.2 m, it is no longer blocked and the police car drives
    // on.
    const bool isBlockingTarget = policeLocalPositionFromcar.z > 5 && std::abs(policeLocalPositionFromcar.x) < 1;
    if (vehicleNotMoving) {
        if (!isBlockingTarget) DriveOn();
    } else if (isTargetBehindThisCar && isBlockingTarget && vehicleController->isGrounded) {
        vehicleNotMoving = true;
        stopVehicleRoutine = vehicleController->StartRoutine(vehicleController->StopVehicle());
    }
}

void PoliceCar::TryToOvertake() {
    targetVehicleSpeed = MeasureTargetSpeed();
    const float policeSpeed = vehicleController->currentSpeed;
    if (policeSpeed <= targetVehicleSpeed) return;
    const float distanceToTarget = transform.ToLocalPoint(targetVehicle->transform.Position()).z; // m; negative if the target is behind
    // The extra metre makes sure that the police car is clearly past before it steers to the point
    // ahead of the target.
    if (distanceToTarget < -1) {
        isTargetBehindThisCar = true;
        waypointTracker->FollowTarget(targetPoint);
    } else if (distanceToTarget < 3 && targetVehicleSpeed < policeSpeed / 2 && !tempSpeed) {
        // The flag keeps the routine from being started again in the following frames. At 120 km/h
        // behind a target at 50, for example, the police car may reach 140.
        tempSpeed = true;
        vehicleController->StartRoutine(vehicleController->TemporaryMaxSpeed(policeSpeed + 20, 2));
    }
}

void PoliceCar::DriveOn() {
    // The stop has to be cancelled before the restart, or the routine would go on stopping the
    // car. Clearing isTargetBehindThisCar lets CheckTargetVehicle() try to overtake again.
    stopVehicleRoutine.Stop();
    vehicleNotMoving = isTargetBehindThisCar = false;
    waypointTracker->FollowTarget(nullptr);
    vehicleController->RestartVehicle();
}

// Makes the police car slower while the player uses nitrous or a boost.
void PoliceCar::SlowDownForBoosterAndNitrous() {
    const CarControl* car = GameManager::instance->carControl;
    const bool isChasingPlayer = targetFixed && car && targetVehicle.Get() == GameManager::instance->carTransform.Get();
    if (!isChasingPlayer) return;
    const PowerupManager* powerups = PowerupManager::instance;
    const bool hasNitrous = car->carNitrous && car->carNitrous->NitrousAdditionalForce() != 0;
    const bool hasBoost = powerups && (powerups->rampBoostStarted || powerups->boostOrDragStarted);
    // This runs in each frame of the race, so the usual top speed is passed again as soon as the
    // boost ends. With a player limit of 200 and a chase speed of 230, the value is 200 during a
    // boost and 230 otherwise.
    vehicleController->PoliceSlowDownForBoosterAndNitrous(hasNitrous || hasBoost ? car->carSetting.LimitForwardSpeed : currentMaxSpeed);
}

// The police car gives up if the target hits it from behind.
void PoliceCar::ContactEntered(const Contact& contact) {
    const RigidBody* otherBody = contact.other.Body();
    const bool isTarget = targetFixed && otherBody && targetVehicle && &otherBody->object == targetVehicle.Get();
    if (!isTarget || Time::Now() - chaseStartTime < secondsToGainSpeed) return;
    // The bounds are wider than those in StopInFrontOfTarget(), so a hit also counts when the
    // police car isn't fully in the blocking position.
    const bool isInFrontOfTarget = policeLocalPositionFromcar.z > 2.5f && std::abs(policeLocalPositionFromcar.x) < 1.5f;
    if (!isInFrontOfTarget) return;
    if (stopVehicleRoutine) {
        stopVehicleRoutine.Stop();
        vehicleController->RestartVehicle();
    }
    GiveUpChase();
}

// ---- end of a chase ----

// Returns true if the target has been slow for a while. Braking for a bend doesn't take that long.
bool PoliceCar::HasTargetSlowedDown() const {
    constexpr float maxSeconds = 3;
    return secondsTargetSlow > maxSeconds;
}

void PoliceCar::DropTargetIfLost() {
    if (!targetVehicle) return;
    constexpr float maxDistance = 200; // m
    const Vector3 targetPosition = targetVehicle->transform.Position();
    const bool isFarAway = Distance(targetPosition, transform.Position()) > maxDistance;
    // Unlike GiveUpChase(), this starts no pause, so the police car can scan again once EndChase()
    // has run.
    if (isFarAway || IsBehindPlayer(targetPosition) || HasTargetSlowedDown()) DropTarget();
}

void PoliceCar::DropTarget() {
    targetVehicle = nullptr;
    World::Destroy(followable);
    followable = nullptr;
}

void PoliceCar::GiveUpChase() {
    if (!stoptargetting) stoptargetting = StartRoutine(StopTargetting());
}

Routine PoliceCar::StopTargetting() {
    // Set before the target is dropped, so that no scan can start a new chase during the five
    // seconds, even though EndChase() clears targetFixed in the meantime.
    dontAssignTarget = true;
    DropTarget();
    co_await Seconds(5);
    dontAssignTarget = false;
}

// Undoes what FixTarget() and the chase have changed: the point ahead, the flags, a running stop
// and the chase speed. The marker isn't touched, because DropTarget() has already dealt with it.
void PoliceCar::EndChase() {
    World::Destroy(targetPoint);
    targetPoint = nullptr;
    targetFixed = vehicleNotMoving = isTargetBehindThisCar = false;
    stopVehicleRoutine.Stop();
    waypointTracker->FollowTarget(nullptr);
    vehicleController->RestartVehicle();
    vehicleController->ReassignPoliceVehicleNormalSpeed();
}

// ---- the marked vehicle ----

void FollowableTarget::Created() {
    // Each early return below leaves `indicator` null, and Frame() then does nothing. Bots and
    // opponents are marked this way without an arrow.
    const CarControl* car = GameManager::instance->carControl;
    const bool isPlayer = car && &car->object == &object;
    if (!isPlayer) return;
    const auto indicatorTemplate = LoadBuiltIn<Template>("PoliceIndicator/PoliceCarIndicator");
    if (!indicatorTemplate) return;
    policeCarIndicator = indicatorTemplate->Instantiate(&object);
    if (!policeCarIndicator) return;
    policeCarIndicator->transform.SetLocalPosition(car->policeCarIndicatorPosition);
    policeCarIndicator->transform.SetLocalRotation({});
    indicator = policeCarIndicator->Find("Indicator");
    if (!indicator) return;
    indicatorMaterial = indicator->GetInChildren<MeshView>();
    indicator->SetActive(false); // Frame() shows it if the police car is behind the player
}

static Colour IndicatorColour(float distance) {
    // The limits belong to the nearer colour: exactly 150 m is orange and exactly 50 m is red.
    if (distance > 150) return {1, 235 / 255.0f, 4 / 255.0f, 1}; // yellow
    if (distance > 50) return {1, 0.5f, 0, 0.55f};               // orange
    return {1, 0, 0, 1};                                         // red
}

void FollowableTarget::Frame() {
    // FixTarget() assigns policeCar only after the component has been added, so it can be null at
    // first.
    if (!indicator || !policeCar) return;
    if (IsRaceOver()) {
        indicator->SetActive(false);
        return;
    }
    const Vector3 toPoliceCar = policeCar->transform.Position() - transform.Position();
    const Vector3 backwards = -transform.Forward();
    // Measured from straight behind the car: 0 means directly behind and 90 means level with it.
    // The heights are set to 0 so that slopes don't change the angle.
    const float angle = SignedAngle({backwards.x, 0, backwards.z}, {toPoliceCar.x, 0, toPoliceCar.z}, Vector3::Up());
    const bool isPoliceCarBehind = std::abs(angle) < 90;
    indicator->SetActive(isPoliceCarBehind);
    indicator->transform.SetLocalRotation(Quaternion::FromEuler(0, angle, 0));
    if (indicator->IsActiveSelf() && indicatorMaterial) indicatorMaterial->OwnMaterial().SetColour("_BaseColor", IndicatorColour(toPoliceCar.Length()));
}

// The arrow is a child of the car, not of this component, so it would stay on the car after the
// chase.
void FollowableTarget::Destroyed() { World::Destroy(policeCarIndicator); }

} // namespace zento
