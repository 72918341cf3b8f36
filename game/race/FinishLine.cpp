#include "game/race/FinishLine.h"

#include "engine/physics/Collider.h"
#include "game/core/content/BuiltIn.h"
#include "game/core/GameManager.h"
#include "game/core/ui/ScreensManager.h"
#include "game/multiplayer/MultiplayerPlayersController.h"
#include "game/multiplayer/MySocketManager.h"
#include "game/race/hud/GameHUD_Multiplayer.h"
#include "game/race/hud/GameHud_Training.h"
#include "game/race/ScoreManager.h"
#include "game/race/story/StoryObjectiveTracking.h"
#include "game/race/TrackpointsManager.h"
#include "game/vehicle/camera/CameraControls.h"
#include "game/vehicle/CarControl.h"

#include <numeric>

namespace zento {

static const RegisterComponent<FinishLine> finishLine("FinishLine");

void FinishLine::Describe(Fields& fields) {
    Component::Describe(fields);
    fields("placeText", placeText)("placement", placement)("finishedTextObj", finishedTextObj);
    fields("showcase0Placement", showcase0Placement)("showcase2Placement", showcase2Placement);
}

void FinishLine::AssignObjects() {
    trackpointManager = World::FindComponent<TrackpointsManager>();
    SetLapsMesh();
}

void FinishLine::GetHUDRef() {}

// ---- the banners ----

// In the template, child 1 is the banner for the end of lap 1, and child 2 is the banner for the end of lap 2. Child 3 is the banner for the finish.
void FinishLine::SetLapsMesh() {
    constexpr int finishBanner = 3;
    laps.clear();
    for (int lap = 0; lap < GameManager::instance->totalLap; ++lap) laps.push_back(object.Child(lap));
    laps.push_back(object.Child(finishBanner));
}

SceneObject* FinishLine::BannerOfLap(int lapIndex) const {
    const bool exists = lapIndex >= 0 && lapIndex < int(laps.size());
    return exists ? laps[size_t(lapIndex)].Get() : nullptr;
}

void FinishLine::SetActiveFinishLine() { ShowLapObject(GameManager::instance->currentLap); }

void FinishLine::ShowLapObject(int lapIndex) {
    const GameManager& game = *GameManager::instance;
    const bool hasLaps = GameManager::_gameMode != GameMode::ELIMINATION && !game.isFreeRoamRace;
    if (!hasLaps || lapIndex == prevLapEnabledIndex) return;

    if (SceneObject* previousBanner = BannerOfLap(prevLapEnabledIndex)) previousBanner->SetActive(false);
    prevLapEnabledIndex = lapIndex;
    if (finishedTextObj) finishedTextObj->SetActive(false); // the local player has finished, but now watches a racer who hasn't
    if (SceneObject* banner = BannerOfLap(lapIndex)) banner->SetActive(true);

    const bool isLastLap = lapIndex == game.totalLap;
    if (!game.Is_Multiplayer && isLastLap && ScreensManager::instance)
        ScreensManager::instance->LoadScreen(ScreenName::TrainingModeResultScreen, nullptr); // so that the result can be shown at the finish without delay
}

// ---- crossing the line ----

bool FinishLine::IsValidCrossing(const Collider& other) const {
    const GameManager& game = *GameManager::instance;
    const GameStatus status = GameManager::_gameStatus;
    const bool isRacing = status == GameStatus::Race || status == GameStatus::MultiplayerInGameReconnecting;
    const bool isLocalCar = other.object.tag == "Player";
    const bool hasLaps = GameManager::_gameMode != GameMode::ELIMINATION && !game.isFreeRoamRace;
    if (!isRacing || !isLocalCar || !hasLaps) return false;

    const PerfectRacerScript* racer = ScoreManager::instance ? ScoreManager::instance->racerScript.Get() : nullptr;
    const bool hasDrivenWholeLap = racer && racer->currentTrackpointIndex >= int(racer->trackpoints.size()) - 2;
    return hasDrivenWholeLap && game.carControl && !game.carControl->isRecovering;
}

void FinishLine::TriggerEntered(Collider& other) {
    if (!IsValidCrossing(other)) return;
    UpdatePlayerRank();
    if (MultiplayerPlayersController* players = MultiplayerPlayersController::instance) players->singlePlayerRankOnFinish = playerRank;
    if (GameManager::instance->currentLap < GameManager::instance->totalLap) CompleteLap();
    else CompleteRace();
    if (trackpointManager) trackpointManager->ResetCurrentTrackpointIndex();
}

void FinishLine::UpdatePlayerRank() {
    if (GameManager::instance->Is_Multiplayer) {
        if (const auto* hud = FindScreen<GameHUD_Multiplayer>(ScreenName::GameHudMultiplayer)) playerRank = hud->playerRank;
    } else if (auto* hud = FindScreen<GameHud_Training>(ScreenName::GameHudTraining)) {
        hud->CalculatePlayerRanking(); // the rank may have changed since the HUD's last update
        playerRank = hud->playerRank;
    }
}

void FinishLine::CompleteLap() {
    GameManager& game = *GameManager::instance;
    game.carControl->OnLapOrRaceComplete(false, playerRank);
    ++game.currentLap;
    if (game.Is_Multiplayer && MySocketManager::instance) MySocketManager::instance->EmitAfterLapCompletion(game.currentLap);
}

void FinishLine::CompleteRace() {
    GameManager& game = *GameManager::instance;
    game.carControl->OnLapOrRaceComplete(true, playerRank);
    const auto story = StoryObjectiveTracking::instance;
    const bool isStoryLevel = GameManager::_gameMode == GameMode::SINGLERACE && game.singlePlayerMode == int(SinglePlayerMode::Story);
    if (isStoryLevel && story) {
        const int raceSeconds = std::accumulate(game.lapsCompletedTime.begin(), game.lapsCompletedTime.end(), 0);
        story->FinishPositionAndTime(playerRank, float(raceSeconds));
        story->CalculateResult();
    }
    game.carControl->raceCompleted = true;
    --playerRank; // after the finish, the best rank is 0 instead of 1
    ShowFinishCaption();
    if (MultiplayerPlayersController* players = MultiplayerPlayersController::instance) players->OnRaceComplete();
    StartRandomCameraShot();
}

// Replaces the lap banner with the player's rank, or with "FINISHED" in a multiplayer race.
void FinishLine::ShowFinishCaption() {
    const bool isMultiplayer = GameManager::instance->Is_Multiplayer;
    const bool hasRankCaption = playerRank >= 0 && playerRank < int(placement.size());
    SceneObject* rankCaption = hasRankCaption ? placement[size_t(playerRank)].Get() : nullptr;
    if (!isMultiplayer && !rankCaption) return;

    for (const Ref<SceneObject>& banner : laps)
        if (banner) banner->SetActive(false);
    prevLapEnabledIndex = -1; // the banner must appear again if the player then watches a racer who is still in this lap
    if (isMultiplayer) {
        if (finishedTextObj) finishedTextObj->SetActive(true);
    } else {
        if (placeText) placeText->SetActive(true);
        rankCaption->SetActive(true);
    }
}

void FinishLine::EliminationRaceComplete() {
    CarControl* car = GameManager::instance->carControl;
    if (!car) return;
    if (const auto* hud = FindScreen<GameHUD_Multiplayer>(ScreenName::GameHudMultiplayer)) playerRank = hud->playerRank;
    car->OnLapOrRaceComplete(true, playerRank);
    car->raceCompleted = true;
    --playerRank; // after the finish, the best rank is 0 instead of 1
    if (MultiplayerPlayersController* players = MultiplayerPlayersController::instance) players->OnRaceComplete();
}

// ---- the camera at the finish ----

static void AttachCameraTo(CameraControls& camera, SceneObject* parent) {
    camera.object.SetParent(parent, SceneObject::KeepPose::Local);
    camera.transform.SetLocalPosition({});
    camera.transform.SetLocalRotation({});
}

// Creates an object with camera positions around the local car. Returns its children "NAME (0)" to "NAME (4)", which are the positions.
static std::vector<Ref<SceneObject>> CreateCameraPositions(const std::string& resource, const std::string& name) {
    std::vector<Ref<SceneObject>> positions;
    const auto source = LoadBuiltIn<Template>(resource);
    SceneObject* rig = source ? source->Instantiate(GameManager::instance->carTransform) : nullptr;
    if (!rig) return positions;
    constexpr int count = 5;
    for (int i = 0; i < count; ++i)
        if (SceneObject* position = rig->Find(name + " (" + std::to_string(i) + ")")) positions.push_back(position);
    return positions;
}

// Starts one of four camera shots at random, or none. CameraControls then plays the shot.
void FinishLine::StartRandomCameraShot() {
    CameraControls* camera = CameraControls::instance;
    if (!camera) return;
    enum { Cuts, Drone, Glide, LookAndZoom, None, Count }; // CameraControls uses the same numbers
    camera->RearCam(0);
    const bool isAirborne = GameManager::instance->carControl->isAirborne;
    const int shot = isAirborne ? int(None) : Random::Range(0, int(Count));
    camera->finishLineCinematics = shot != None;
    camera->finishLineCinematicCount = shot;
    camera->finishDirection = -transform.Forward(); // the finish line faces the cars that arrive
    switch (shot) {
    case Cuts: camera->cutShots = CreateCameraPositions("Countdown/CamEndCutShots", "Cut"); break;
    case Drone: StartDroneShot(*camera); break;
    case Glide: StartGlideShot(*camera); break;
    case LookAndZoom: StartLookAndZoomShot(*camera); break;
    default: break;
    }
}

// The camera flies around the car.
void FinishLine::StartDroneShot(CameraControls& camera) {
    camera.angleShots = CreateCameraPositions("Countdown/FinishLineDroneAngles", "Angle");
    if (!camera.angleShots.empty()) AttachCameraTo(camera, camera.angleShots.front());
}

// The camera waits beside the line and moves a little while it watches the car.
void FinishLine::StartGlideShot(CameraControls& camera) {
    if (showcase0Placement.size() < 2) return;
    const Transform& start = showcase0Placement[0]->transform;
    camera.showcase2Target = showcase0Placement[1];
    camera.transform.SetPose(start.Position(), start.Rotation());
    if (camera.cam) camera.cam->fieldOfView = camera.finishFovScale;
    showcase0Placement.clear();
}

// The camera waits beside the line, watches the car and zooms in.
void FinishLine::StartLookAndZoomShot(CameraControls& camera) {
    if (!showcase2Placement) return;
    camera.transform.SetPosition(showcase2Placement->transform.Position());
    showcase2Placement = nullptr;
}

} // namespace zento
