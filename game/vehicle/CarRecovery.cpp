#include "engine/data/Log.h"
#include "engine/physics/Physics.h"
#include "engine/time/Time.h"
#include "game/core/GameManager.h"
#include "game/core/ui/ScreensManager.h"
#include "game/multiplayer/MultiplayerPlayersController.h"
#include "game/multiplayer/MySocketManager.h"
#include "game/race/CinematicScreening.h"
#include "game/race/FinishLine.h"
#include "game/race/GameHud_Training.h"
#include "game/race/GameHUD_Multiplayer.h"
#include "game/race/ScoreManager.h"
#include "game/vehicle/CameraControls.h"
#include "game/vehicle/CarControl.h"
#include "game/vehicle/CarNitrous.h"
#include "game/vehicle/InputController.h"
#include "game/world/GamePlayVFX.h"

// Puts a car that is stuck, lost or on its roof back onto the track.
namespace zento {

static const PerfectRacerScript* RacerWithTrack() {
    const ScoreManager* scores = ScoreManager::instance;
    const PerfectRacerScript* racer = scores ? scores->racerScript.Get() : nullptr;
    return racer && !racer->trackpoints.empty() ? racer : nullptr;
}

// ---- when ----

void CarControl::CarRecovery() {
    if (isRecovering || raceCompleted) return;
    const InputController* input = InputController::instance;
    const CameraControls* camera = CameraControls::instance;
    const bool isDue = (input && input->isReset) || (camera && camera->lookAtRestart) || CheckAutoRecover() || checkWrongWay();
    if (isDue && EliminationModeRecoveryStop()) StartRecovery();
}

// Whether it has lasted long enough.
static bool Lasts(bool isSo, float& timer, float limit) {
    timer = isSo ? timer + Time::Delta() : 0;
    return timer >= limit;
}

// Beside the car; where it points when there is no track.
Vector3 CarControl::WayOfTrack() const {
    constexpr float ahead = 20; // m
    const PerfectRacerScript* racer = RacerWithTrack();
    return racer ? racer->MovementAlongTrack(transform.Position(), ahead).trackOffset : transform.Forward();
}

bool CarControl::CheckAutoRecover() {
    const Vector3 euler = transform.Euler();
    const bool isTilted = (euler.x >= 30 && euler.x <= 330) || (euler.z >= 25 && euler.z <= 335);
    if (Lasts(isTilted, angleErrorTimer, 3)) return true;

    constexpr float belowTheWorld = -50;
    if (transform.Position().y <= belowTheWorld) return true;
    if (hit.collider && hit.collider->object.tag == "Water") return true;

    if (headway.HasBecomeStuck(transform.Position(), RacerWithTrack() ? WayOfTrack() : Vector3{}, accel != 0)) return true;

    if (_collider.empty() || !_collider.front()) return false;
    const Bounds body = _collider.front()->WorldBounds();
    const bool isOnObstacle = Physics::RayCast(body.centre, transform.Up() * -1, body.extents.y * 1.3f, obstacleBelowLayerMask).has_value();
    return Lasts(isOnObstacle, onTopOfAnObstacleTimer, 2);
}

bool CarControl::checkWrongWay() {
    GameManager& game = *GameManager::instance;
    constexpr int pointsBehind = 3;
    game.IsGoingInWrongWay = !game.isFreeRoamRace && IsGoingWrongWay(pointsBehind);
    return Lasts(game.IsGoingInWrongWay, wrongWayTimer, 3);
}

bool CarControl::IsGoingWrongWay(int negativeIndex) const {
    const PerfectRacerScript* racer = RacerWithTrack();
    if (!racer) return false;
    const int count = int(racer->trackpoints.size());
    const int index = ((racer->currentTrackpointIndex - negativeIndex) % count + count) % count;
    const SceneObject* point = racer->trackpoints[size_t(index)];
    const SceneObject* next = racer->trackpoints[size_t((index + 1) % count)];
    return point && next && ScoreManager::TrackpointCrossedCheck(ScoreManager::AngleCalculator(*point, *next), ScoreManager::AngleCalculator(object, *point));
}

// In an elimination race the last one on the track gets no recovery.
bool CarControl::EliminationModeRecoveryStop() {
    const MySocketManager* server = MySocketManager::instance;
    if (GameManager::_gameMode != GameMode::ELIMINATION || !server) return true;
    return server->activePlayers != server->raceCompletedPlayersCount + 1;
}

// ---- how ----

static float LetterboxTime() {
    const CinematicScreening* letterbox = GameManager::instance->cinematicScreening;
    constexpr float spare = 0.1f;
    return (letterbox ? letterbox->moveDuration : 0) + spare;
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
    screens->HideTopScreen(false);
}

static void ShowRaceScreens() {
    const bool isMultiplayer = GameManager::instance->Is_Multiplayer;
    if (ScreensManager* screens = ScreensManager::instance) screens->ShowScreen(isMultiplayer ? ScreenName::GameHudMultiplayer : ScreenName::GameHudTraining);
    if (MultiplayerPlayersController* race = MultiplayerPlayersController::instance; race && isMultiplayer) race->checkAndShowReconnectionPopup();
}

void CarControl::StartRecovery() {
    if (isRecovering || raceCompleted) return; // a late hit must not begin the race again
    Log("Recover");
    HideRaceScreens();
    if (carNitrous) carNitrous->NitrousStopped();
    if (CinematicScreening* letterbox = GameManager::instance->cinematicScreening) letterbox->ChangeScreenPos(ScreenPos::CLOSE);
    isRecovering = true;
    HornAndLaunchSmoke(); // both end
    GameManager::_gameStatus = GameStatus::Recovery;
    StartRoutine(Recover());
}

// The way from the line, where the last point is, to the first one is long, and straight. There it is put back by about as much
// as between other points.
static Vector3 PlaceAfterLine(const PerfectRacerScript& racer, Vector3 place) {
    constexpr float back = 10, clear = 2; // m, of the line
    const Vector3 line = racer.trackpoints.back()->transform.Position(), way = racer.trackpoints.front()->transform.Position() - line;
    return line + way.Normalized() * Clamp(Dot(place - line, way.Normalized()) - back, clear, std::max(way.Length(), clear));
}

Routine CarControl::Recover() {
    co_await Seconds(LetterboxTime());
    Vector3 place = transform.Position();
    Quaternion heading = Quaternion::FromEuler(0, transform.Euler().y, 0); // without a track it is set upright where it is
    const PerfectRacerScript* racer = RacerWithTrack();
    if (racer) {
        const size_t count = racer->trackpoints.size(), next = size_t(racer->currentTrackpointIndex);
        const bool mayBeAnywhere = GameManager::instance->isFreeRoamRace; // it may have been driven there against the track's direction
        const Transform& point = racer->trackpoints[mayBeAnywhere ? racer->NearestPointIndex(place) : (next + count - 1) % count]->transform;
        place = next == 0 && !mayBeAnywhere ? PlaceAfterLine(*racer, place) : point.Position();
        heading = point.Rotation();
    }
    myRigidbody->Stop();
    myRigidbody->Teleport(place, heading);
    headway.Restart(place);
    if (MultiplayerPlayersController* race = MultiplayerPlayersController::instance) race->UpdateOwnCheckPoint();

    if (CameraControls* camera = CameraControls::instance) {
        camera->startLookAt = false;
        if (racer) camera->RecoveryCameraPlacement(object);
        camera->StopRearCam();
    }
    if (gVfx) gVfx->TyreSmoke(floor, 0, TyreSmokeKind::drift, currentSpeedFactor);
    currentDirection = 0;
    speed = accel = steer = brakeTime = 0;
    brake = carWheels.setting.handBrake = false;
    carWheels.setting.isDrifting = carWheels.setting.isAirborne = false; // a stunt ends here, not when the race goes on
    UpdateGameManagerData();
    OpenCinematicScreen();
    StartRoutine(ReturnToRace());
}

Routine CarControl::ReturnToRace() {
    co_await Seconds(LetterboxTime());
    GameManager& game = *GameManager::instance;
    game.carExploded = false;
    isRecovering = false;
    if (CameraControls* camera = CameraControls::instance) camera->lookAtRestart = false;
    if (InputController* input = InputController::instance) input->isReset = false; // one press, one recovery
    // A result or a lost connection may have come meanwhile.
    if (GameManager::_gameStatus == GameStatus::Recovery) {
        ShowRaceScreens();
        const bool isLost = game.Is_Multiplayer && MySocketManager::instance && MySocketManager::instance->isUserDisconnected();
        GameManager::_gameStatus = isLost ? GameStatus::MultiplayerInGameReconnecting : GameStatus::Race;
    }
    if (!raceCompletedWhileRecovery) co_return;
    MultiplayerPlayersController* race = MultiplayerPlayersController::instance;
    if (race && race->finishLineScript) race->finishLineScript->EliminationRaceComplete();
}

} // namespace zento
