#include "game/race/FinishLine.h"

#include "engine/physics/Collider.h"
#include "game/core/GameManager.h"
#include "game/core/content/BuiltIn.h"
#include "game/core/ui/ScreensManager.h"
#include "game/multiplayer/MultiplayerPlayersController.h"
#include "game/multiplayer/MySocketManager.h"
#include "game/race/GameHud_Training.h"
#include "game/race/GameHUD_Multiplayer.h"
#include "game/race/ScoreManager.h"
#include "game/race/StoryObjectiveTracking.h"
#include "game/race/TrackpointsManager.h"
#include "game/vehicle/CameraControls.h"
#include "game/vehicle/CarControl.h"

#include <numeric>

namespace zento {

static const RegisterComponent<FinishLine> finishLine("FinishLine");

namespace {

// A rig of the built-in content on the local car, and its poses "NAME (0)" to "NAME (4)".
SceneObject* AttachRig(const std::string& resource, const char* name, std::vector<Ref<SceneObject>>& poses) {
    const auto rig = LoadBuiltIn<Template>(resource);
    SceneObject* made = rig ? rig->Instantiate(GameManager::instance->carTransform) : nullptr;
    for (int i = 0; made && i < 5; ++i)
        if (SceneObject* pose = made->Find(std::string(name) + " (" + std::to_string(i) + ")")) poses.push_back(pose);
    return made;
}

} // namespace

void FinishLine::Describe(Fields& fields) {
    Component::Describe(fields);
    fields("placeText", placeText)("placement", placement)("finishedTextObj", finishedTextObj);
    fields("showcase0Placement", showcase0Placement)("showcase2Placement", showcase2Placement);
}

void FinishLine::AssignObjects() {
    trackpointManager = World::FindComponent<TrackpointsManager>();
    SetLapsMesh();
}

// The first child, one for each lap, and the fourth for the last lap.
void FinishLine::SetLapsMesh() {
    constexpr int finalLap = 3;
    laps.clear();
    for (int i = 0; i < GameManager::instance->totalLap; ++i) laps.push_back(object.Child(i));
    laps.push_back(object.Child(finalLap));
}

void FinishLine::GetHUDRef() {} // the screens are asked when their places are needed

// ---- the banners ----

void FinishLine::SetActiveFinishLine() { ShowLapObject(GameManager::instance->currentLap); }

void FinishLine::ShowLapObject(int lapIndex) {
    const GameManager& game = *GameManager::instance;
    if (GameManager::_gameMode == GameMode::ELIMINATION || game.isFreeRoamRace || lapIndex == prevLapEnabledIndex) return;
    const auto banner = [this](int lap) { return lap >= 0 && lap < int(laps.size()) ? laps[size_t(lap)].Get() : nullptr; };
    if (SceneObject* before = banner(prevLapEnabledIndex)) before->SetActive(false);
    prevLapEnabledIndex = lapIndex;
    if (finishedTextObj) finishedTextObj->SetActive(false); // somebody else is watched, who has not
    if (SceneObject* shown = banner(lapIndex)) shown->SetActive(true);
    if (!game.Is_Multiplayer && lapIndex == game.totalLap && ScreensManager::instance)
        ScreensManager::instance->LoadScreen(ScreenName::TrainingModeResultScreen, nullptr); // to be there at the finish
}

// ---- the crossing ----

bool FinishLine::MayCross(const Collider& other) const {
    const GameManager& game = *GameManager::instance;
    const PerfectRacerScript* racer = ScoreManager::instance ? ScoreManager::instance->racerScript.Get() : nullptr;
    if (GameManager::_gameStatus != GameStatus::Race && GameManager::_gameStatus != GameStatus::MultiplayerInGameReconnecting) return false;
    if (!racer || racer->currentTrackpointIndex < int(racer->trackpoints.size()) - 2) return false; // the way round is not done
    if (other.object.tag != "Player" || game.isFreeRoamRace || GameManager::_gameMode == GameMode::ELIMINATION) return false;
    return game.carControl && !game.carControl->isRecovering;
}

void FinishLine::TriggerEntered(Collider& other) {
    if (!MayCross(other)) return;
    GameManager& game = *GameManager::instance;
    if (game.Is_Multiplayer) {
        if (const auto* hud = FindScreen<GameHUD_Multiplayer>(ScreenName::GameHudMultiplayer)) playerRank = hud->playerRank;
    } else if (auto* hud = FindScreen<GameHud_Training>(ScreenName::GameHudTraining)) {
        hud->CalculatePlayerRanking(); // somebody may have been passed in the last metres
        playerRank = hud->playerRank;
    }
    if (MultiplayerPlayersController* players = MultiplayerPlayersController::instance) players->singlePlayerRankOnFinish = playerRank;
    if (game.currentLap < game.totalLap) CompleteLap();
    else CompleteRace();
    if (trackpointManager) trackpointManager->ResetCurrentTrackpointIndex();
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
    if (GameManager::_gameMode == GameMode::SINGLERACE && game.singlePlayerMode == int(SinglePlayerMode::Story) && story) {
        story->FinishPositionAndTime(playerRank, float(std::accumulate(game.lapsCompletedTime.begin(), game.lapsCompletedTime.end(), 0)));
        story->CalculateResult();
    }
    game.carControl->raceCompleted = true;
    --playerRank; // from 0 from now on
    ShowPlace();
    if (MultiplayerPlayersController* players = MultiplayerPlayersController::instance) players->OnRaceComplete();
    ChooseCameraShot();
}

// Where the lap was named.
void FinishLine::ShowPlace() {
    const bool isAlone = !GameManager::instance->Is_Multiplayer;
    SceneObject* place = playerRank >= 0 && playerRank < int(placement.size()) ? placement[size_t(playerRank)].Get() : nullptr;
    if (isAlone && !place) return;
    for (const Ref<SceneObject>& lap : laps)
        if (lap) lap->SetActive(false);
    prevLapEnabledIndex = -1; // somebody who is watched then may drive the same lap
    if (SceneObject* heading = isAlone ? placeText.Get() : finishedTextObj.Get()) heading->SetActive(true);
    if (isAlone) place->SetActive(true);
}

void FinishLine::EliminationRaceComplete() {
    CarControl* car = GameManager::instance->carControl;
    if (!car) return;
    if (const auto* hud = FindScreen<GameHUD_Multiplayer>(ScreenName::GameHudMultiplayer)) playerRank = hud->playerRank;
    car->OnLapOrRaceComplete(true, playerRank);
    car->raceCompleted = true;
    --playerRank;
    if (MultiplayerPlayersController* players = MultiplayerPlayersController::instance) players->OnRaceComplete();
}

// ---- how the finish is seen ----

void FinishLine::ChooseCameraShot() {
    CameraControls* camera = CameraControls::instance;
    if (!camera) return;
    enum { Cuts, Drone, Glide, LookAndZoom, None };
    camera->RearCam(0);
    const int shot = GameManager::instance->carControl->isAirborne ? int(None) : Random::Range(0, 5);
    camera->finishLineCinematics = shot != None;
    camera->finishLineCinematicCount = shot;
    if (shot == Cuts) {
        AttachRig("Countdown/CamEndCutShots", "Cut", camera->cutShots);
    } else if (shot == Drone) {
        AttachRig("Countdown/FinishLineDroneAngles", "Angle", camera->angleShots);
        if (camera->angleShots.empty()) return;
        camera->object.SetParent(camera->angleShots.front(), SceneObject::KeepPose::Local);
        camera->transform.SetLocalPosition({});
        camera->transform.SetLocalRotation({});
    } else if (shot == Glide && showcase0Placement.size() >= 2) {
        camera->showcase2Target = showcase0Placement[1];
        camera->transform.SetPose(showcase0Placement[0]->transform.Position(), showcase0Placement[0]->transform.Rotation());
        if (camera->cam) camera->cam->fieldOfView = camera->finishFovScale;
        showcase0Placement.clear();
    } else if (shot == LookAndZoom && showcase2Placement) {
        camera->transform.SetPosition(showcase2Placement->transform.Position());
        showcase2Placement = nullptr;
    }
}

} // namespace zento
