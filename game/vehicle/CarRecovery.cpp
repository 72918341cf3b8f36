#include "engine/data/Log.h"
#include "engine/math/Scalar.h"
#include "engine/physics/Physics.h"
#include "engine/physics/RigidBody.h"
#include "engine/time/Time.h"
#include "game/core/GameManager.h"
#include "game/core/ui/ScreensManager.h"
#include "game/drivers/AiCarContrtoller.h"
#include "game/drivers/TrafficCarManager.h"
#include "game/multiplayer/MultiplayerPlayersController.h"
#include "game/multiplayer/MySocketManager.h"
#include "game/race/FinishLine.h"
#include "game/race/hud/GameHUD_Multiplayer.h"
#include "game/race/hud/GameHud_Training.h"
#include "game/race/ScoreManager.h"
#include "game/race/start/CinematicScreening.h"
#include "game/vehicle/camera/CameraControls.h"
#include "game/vehicle/CarControl.h"
#include "game/vehicle/CarNitrous.h"
#include "game/vehicle/controls/InputController.h"
#include "game/vehicle/effects/GamePlayVFX.h"

// Respawns the local player's car on the track when it is stuck, lost or on its roof.
namespace zento {

// Returns null if the scene has no track.
static const PerfectRacerScript* RacerWithTrack() {
    const ScoreManager* scores = ScoreManager::instance;
    const PerfectRacerScript* racer = scores ? scores->racerScript.Get() : nullptr;
    return racer && !racer->trackpoints.empty() ? racer : nullptr;
}

// ---- when the car is respawned ----

void CarControl::CarRecovery() {
    if (isRecovering || raceCompleted) return;
    const InputController* input = InputController::instance;
    const CameraControls* camera = CameraControls::instance;
    const bool wantsReset = input && input->isReset;
    const bool hasShownExplosion = camera && camera->lookAtRestart;
    const bool mustRespawn = wantsReset || hasShownExplosion || CheckAutoRecover() || checkWrongWay();
    if (mustRespawn && EliminationModeRecoveryStop()) StartRecovery();
}

Vector3 CarControl::WantedDirection() const {
    constexpr float distanceAhead = 20; // m
    const PerfectRacerScript* racer = RacerWithTrack();
    const bool mustFollowTrack = racer && !GameManager::instance->isFreeRoamRace;
    return mustFollowTrack ? racer->MovementAlongTrack(transform.Position(), distanceAhead).trackOffset : transform.Forward();
}

bool CarControl::CheckAutoRecover() {
    constexpr float maxSecondsTilted = 3, maxSecondsOnObstacle = 2;
    const Vector3 euler = transform.Euler();
    const bool isTilted = (euler.x >= 30 && euler.x <= 330) || (euler.z >= 25 && euler.z <= 335);
    angleErrorTimer = isTilted ? angleErrorTimer + Time::Delta() : 0;
    if (angleErrorTimer >= maxSecondsTilted) return true;

    constexpr float minHeight = -50; // m; all tracks are higher
    if (transform.Position().y <= minHeight) return true;
    if (hit.collider && hit.collider->object.tag == "Water") return true;

    // A player who turns round, or manoeuvres out of a corner, isn't stuck.
    constexpr float maxStuckSpeed = 10; // km/h
    const bool failsToMove = accel != 0 && speed < maxStuckSpeed;
    const Vector3 anyDirection;
    if (stuckDetector.HasBecomeStuck(transform.Position(), anyDirection, failsToMove)) return true;

    if (_collider.empty() || !_collider.front()) return false;
    const Bounds body = _collider.front()->WorldBounds();
    const bool isOnObstacle = Physics::RayCast(body.centre, transform.Up() * -1, body.extents.y * 1.3f, obstacleBelowLayerMask).has_value();
    onTopOfAnObstacleTimer = isOnObstacle ? onTopOfAnObstacleTimer + Time::Delta() : 0;
    return onTopOfAnObstacleTimer >= maxSecondsOnObstacle;
}

bool CarControl::checkWrongWay() {
    constexpr int pointsBack = 3;
    constexpr float maxSecondsInWrongWay = 3;
    GameManager& game = *GameManager::instance;
    game.IsGoingInWrongWay = !game.isFreeRoamRace && IsGoingWrongWay(pointsBack);
    wrongWayTimer = game.IsGoingInWrongWay ? wrongWayTimer + Time::Delta() : 0;
    return wrongWayTimer >= maxSecondsInWrongWay;
}

bool CarControl::IsGoingWrongWay(int negativeIndex) const {
    const PerfectRacerScript* racer = RacerWithTrack();
    if (!racer) return false;
    const int count = int(racer->trackpoints.size());
    const int index = ((racer->currentTrackpointIndex - negativeIndex) % count + count) % count; // never negative
    const SceneObject* point = racer->trackpoints[size_t(index)];
    const SceneObject* nextPoint = racer->trackpoints[size_t((index + 1) % count)];
    if (!point || !nextPoint) return false;
    const float backwardBearing = ScoreManager::AngleCalculator(*point, *nextPoint);
    const float bearingToCar = ScoreManager::AngleCalculator(object, *point);
    return ScoreManager::TrackpointCrossedCheck(backwardBearing, bearingToCar);
}

// In an elimination race, the last racer on the track isn't respawned.
bool CarControl::EliminationModeRecoveryStop() {
    const MySocketManager* server = MySocketManager::instance;
    if (GameManager::_gameMode != GameMode::ELIMINATION || !server) return true;
    return server->activePlayers != server->raceCompletedPlayersCount + 1;
}

// ---- how the car is respawned ----
//
// StartRecovery closes the letterbox bars. Behind them, RespawnCar moves the car. ReturnToRace continues the race when the bars are open again.

static float SecondsToMoveLetterbox() {
    const CinematicScreening* letterbox = GameManager::instance->cinematicScreening;
    constexpr float spareSeconds = 0.1f;
    return (letterbox ? letterbox->moveDuration : 0) + spareSeconds;
}

static void HideRaceScreens() {
    ScreensManager* screens = ScreensManager::instance;
    if (!screens) return;
    if (GameManager::instance->Is_Multiplayer) {
        if (auto* hud = screens->GetScreen<GameHUD_Multiplayer>(ScreenName::GameHudMultiplayer)) hud->ResetToNormalSize();
        const Screen_Base* reconnection = screens->GetScreen(ScreenName::ReconnectionPopup);
        if (reconnection && reconnection->isActive) screens->HideTopScreen();
    } else if (auto* hud = screens->GetScreen<GameHud_Training>(ScreenName::GameHudTraining)) {
        hud->ResetToNormalSize();
    }
    screens->HideTopScreen();
}

static void ShowRaceScreens() {
    const bool isMultiplayer = GameManager::instance->Is_Multiplayer;
    if (ScreensManager* screens = ScreensManager::instance) screens->ShowScreen(isMultiplayer ? ScreenName::GameHudMultiplayer : ScreenName::GameHudTraining);
    if (MultiplayerPlayersController* race = MultiplayerPlayersController::instance; race && isMultiplayer) race->checkAndShowReconnectionPopup();
}

void CarControl::StartRecovery() {
    if (isRecovering || raceCompleted) return; // after the finish, a respawn must not set the game status back to Race
    Log("Recover");
    HideRaceScreens();
    if (carNitrous) carNitrous->NitrousStopped();
    if (CinematicScreening* letterbox = GameManager::instance->cinematicScreening) letterbox->ChangeScreenPos(ScreenPos::CLOSE);
    isRecovering = true;
    UpdateHornAndLaunchSmoke(); // stops both, because isRecovering is set
    GameManager::_gameStatus = GameStatus::Recovery;
    StartRoutine(RespawnCar());
}

// Returns the respawn position of a car between the finish line, which is the last track point, and the first track point. The distance between
// these points is so long that the car isn't moved back to the line, but only by about 10 m.
static Vector3 RespawnPositionAfterLine(const PerfectRacerScript& racer, Vector3 carPosition) {
    constexpr float distanceBack = 10, minDistanceFromLine = 2; // m
    const Vector3 line = racer.trackpoints.back()->transform.Position();
    const Vector3 lineToFirstPoint = racer.trackpoints.front()->transform.Position() - line;
    const Vector3 direction = lineToFirstPoint.Normalized();
    const float carDistanceFromLine = Dot(carPosition - line, direction);
    const float maxDistanceFromLine = std::max(lineToFirstPoint.Length(), minDistanceFromLine);
    return line + direction * Clamp(carDistanceFromLine - distanceBack, minDistanceFromLine, maxDistanceFromLine);
}

CarControl::RespawnPose CarControl::FindRespawnPose(const PerfectRacerScript* racer) const {
    const Vector3 carPosition = transform.Position();
    if (!racer) return {carPosition, Quaternion::FromEuler(0, transform.Euler().y, 0)}; // without a track, set the car upright where it is
    if (GameManager::instance->isFreeRoamRace) { // the player may have driven anywhere, also against the direction of the track
        const Transform& nearestPoint = racer->trackpoints[racer->NearestPointIndex(carPosition)]->transform;
        return {nearestPoint.Position(), nearestPoint.Rotation()};
    }
    const size_t count = racer->trackpoints.size();
    const size_t nextIndex = size_t(racer->currentTrackpointIndex);
    const Transform& lastPassedPoint = racer->trackpoints[(nextIndex + count - 1) % count]->transform;
    const bool isAfterLine = nextIndex == 0;
    return {isAfterLine ? RespawnPositionAfterLine(*racer, carPosition) : lastPassedPoint.Position(), lastPassedPoint.Rotation()};
}

// Returns true if a vehicle that the computer drives is at this position, or will be there in a moment.
static bool IsVehicleArriving(Vector3 position) {
    constexpr float minDistance = 5;     // metres
    constexpr float secondsAhead = 0.4f; // drivers need this time to avoid a car that appears in front of them
    const TrafficCarManager* traffic = TrafficCarManager::instance;
    if (!traffic) return false;
    for (const auto& [id, driver] : traffic->trafficVehicles) {
        if (!driver || !driver->object.IsActive() || !driver->vehicleRigidBody) continue;
        const Vector3 toPosition = position - driver->transform.Position();
        const Vector3 path = driver->vehicleRigidBody->Velocity() * secondsAhead;
        const float shareOfPath = Clamp01(Dot(toPosition, path) / std::max(Dot(path, path), 0.01f));
        if (Distance(path * shareOfPath, toPosition) < minDistance) return true;
    }
    return false;
}

Routine CarControl::RespawnCar() {
    co_await Seconds(SecondsToMoveLetterbox());
    // If the car appeared in front of another vehicle, the crash would throw it off the road before the race continues.
    constexpr float maxSecondsToWait = 1;
    const double latestTime = Time::Now() + maxSecondsToWait;
    while (Time::Now() < latestTime && IsVehicleArriving(FindRespawnPose(RacerWithTrack()).position)) co_await NextFrame();

    const PerfectRacerScript* racer = RacerWithTrack();
    const RespawnPose pose = FindRespawnPose(racer);
    myRigidbody->Stop();
    myRigidbody->Teleport(pose.position, pose.rotation);
    stuckDetector.Restart(pose.position);
    if (MultiplayerPlayersController* race = MultiplayerPlayersController::instance) race->UpdateOwnCheckPoint();

    if (CameraControls* camera = CameraControls::instance) {
        camera->startLookAt = false;
        if (racer) camera->RecoveryCameraPlacement(object);
        camera->StopRearCam();
    }
    if (gVfx) gVfx->TyreSmoke(floor, 0, TyreSmokeKind::drift, currentSpeedFactor);
    ResetDriving();
    UpdateGameManagerData();
    OpenCinematicScreen();
    StartRoutine(ReturnToRace());
}

void CarControl::ResetDriving() {
    currentDirection = noDirection;
    speed = accel = steer = brakeTime = 0;
    brake = carWheels.setting.handBrake = false;
    carWheels.setting.isDrifting = carWheels.setting.isAirborne = false; // a drift or jump ends now, not when the race continues
}

Routine CarControl::ReturnToRace() {
    co_await Seconds(SecondsToMoveLetterbox());
    GameManager& game = *GameManager::instance;
    game.carExploded = false;
    game.IsGoingInWrongWay = false;
    isRecovering = false;
    if (CameraControls* camera = CameraControls::instance) camera->lookAtRestart = false;
    if (InputController* input = InputController::instance) input->isReset = false;  // a button that is still held must not respawn the car again
    const bool isStillRecovering = GameManager::_gameStatus == GameStatus::Recovery; // the race may have ended in the meantime
    if (isStillRecovering) {
        ShowRaceScreens();
        const bool isDisconnected = game.Is_Multiplayer && MySocketManager::instance && MySocketManager::instance->isUserDisconnected();
        GameManager::_gameStatus = isDisconnected ? GameStatus::MultiplayerInGameReconnecting : GameStatus::Race;
    }
    if (!raceCompletedWhileRecovery) co_return;
    MultiplayerPlayersController* race = MultiplayerPlayersController::instance;
    if (race && race->finishLineScript) race->finishLineScript->EliminationRaceComplete();
}

} // namespace zento
