#include "game/core/GameManager.h"

#include "engine/data/Log.h"
#include "engine/data/Preferences.h"
#include "engine/device/Device.h"
#include "engine/render/MeshView.h"
#include "engine/time/Time.h"
#include "engine/ui/Label.h"
#include "engine/ui/Picture.h"
#include "game/core/GameDataManager.h"
#include "game/core/ManageScenes.h"
#include "game/core/TrackList.h"
#include "game/core/audio/AudioManager.h"
#include "game/core/audio/SoundEffect.h"
#include "game/core/content/PreDownloadingScreen.h"
#include "game/core/ui/ScreensManager.h"
#include "game/menus/OnBoardingController.h"
#include "game/multiplayer/MySocketManager.h"
#include "game/online/config/GameConfigSO.h"
#include "game/race/AchievementsTrackingScript.h"
#include "game/race/MissionsTrackingScript.h"
#include "game/race/StoryObjectiveTracking.h"
#include "game/social/FriendDetails.h"
#include "game/vehicle/CarControl.h"
#include "game/vehicle/LandingScreenRotation.h"
#include "game/world/PropsRotation.h"

#include <cmath>

namespace zento {

static const RegisterComponent<GameManager> gameManager("GameManager");

static constexpr int leastMemory = 3000; // megabytes; with less, a device is a weak one

void GameManager::Describe(Fields& fields) {
    Component::Describe(fields);
    fields("_targetAspectRatio", _targetAspectRatio)("lowEndDevice", lowEndDevice)("emojiTauntIndex", emojiTauntIndex)("isAiControlled", isAiControlled);
    fields("globalCoolDown", globalCoolDown);
    fields("badgeIcon_Sprite", badgeIcon_Sprite)("coinIcon_Sprite", coinIcon_Sprite);
    fields("leagueArray", leagueArray)("bluePrintsCar_Sprite", bluePrintsCar_Sprite);
    fields("pearlescentShader", pearlescentShader)("invisibleShader", invisibleShader);
    fields("stopGarageAmbient", stopGarageAmbient)("FadeOutBgm", FadeOutBgm);
    fields("onBoardingController", onBoardingController)("preDownloadingScreen", preDownloadingScreen);
    fields("versionText", versionText)("pingBgObj", pingBgObj)("pingImage", pingImage)("pingValueText", pingValueText);
    fields("toastBGObj", toastBGObj)("toastMsgText", toastMsgText);
    fields("notify_FriendInfoTab", notify_FriendInfoTab)("notify_FriendInfoTabRect", notify_FriendInfoTabRect);
    fields.Operation("QuitApplication", &GameManager::QuitApplication, this);
}

// ---- start ----

void GameManager::Created() {
    if (!RegisterSingleton(*this, instance)) return;
    Device_IsTab = GetDeviceType();
    const DeviceInfo device = Device::Info();
    Device_Id = device.id;
    if (device.memoryMegabytes < leastMemory) lowEndDevice = true;
    globalCoolDown.GlobalContext = this;
    OnResolutionChange.Raise(Device_IsTab);
}

void GameManager::FirstFrame() {
    lastSelectedPotIdInMultiplayer = Preferences::GetInt("mullastid");
    showFreeCoins = true;
    const DeviceInfo device = Device::Info();
    screenWidth = device.width;
    screenHeight = device.height;
    if (screenHeight > 0 && _targetAspectRatio > 0) aspectScaleable = float(screenWidth) / float(screenHeight) / _targetAspectRatio;

    const GameConfigSO& config = GameConfigSO::Instance();
    versionTxt = "Build: v " + device.appVersion + ":" + std::to_string(config.GetAppVersionCode());
    if (versionText && config.GetAppServerCode() != AppServerCode::P) versionText->SetText(versionTxt);

    World::sceneLoaded.Add(this, &GameManager::OnSceneLoaded);
    OnGraphicsChange.Add(this, &GameManager::OnGraphicsQualityChange);
    OnGraphicsQualityChange(); // the first scene was loaded before anyone listened
}

void GameManager::OnSceneLoaded(Scene&) {
    const Scenes previous = ManageScenes::PreviousScene;
    if (ManageScenes::CurrentScene == Scenes::Skydashrs_X && (previous == Scenes::Skydashrs_X || previous == Scenes::Game_Play)) OnGraphicsQualityChange();
}

// ---- the device ----

float GameManager::DeviceDiagonalSizeInInches() const {
    const DeviceInfo device = Device::Info();
    return device.dotsPerInch > 0 ? std::hypot(float(device.width), float(device.height)) / device.dotsPerInch : 0;
}

bool GameManager::GetDeviceType() const {
    const DeviceInfo device = Device::Info();
    const auto [shorter, longer] = std::minmax({device.width, device.height});
    return shorter > 0 && DeviceDiagonalSizeInInches() > 6.5f && longer / shorter < 2;
}

// ---- the landing scene ----

SceneObject* GameManager::landingSetGO() {
    if (!landingSet)
        if (const PropsRotation* props = World::FindComponent<PropsRotation>(true)) landingSet = &props->object;
    return landingSet;
}

LandingScreenRotation* GameManager::camPivot() {
    if (!showroomCamera) showroomCamera = World::FindComponent<LandingScreenRotation>();
    return showroomCamera;
}

// ---- the race ----

void GameManager::SetFriendNotiCount(int count) {
    if (count < 0) return;
    friendNotificationCount = count;
    OnFriendNotificationCountChange.Raise(count);
}

void GameManager::SetGameModePresets() {
    const bool isOnline = _gameMode >= GameMode::QUICKRACE && _gameMode <= GameMode::ELIMINATION && _gameMode != GameMode::SINGLERACE;
    Is_Multiplayer = Enable_BodyDamage = Enable_TyreDamage = isOnline;
    isFreeRoamRace = _gameMode == GameMode::SINGLERACE && singlePlayerMode == int(SinglePlayerMode::FreeRoam);
}

bool GameManager::IsRaceUnderWay() {
    switch (_gameStatus) {
    case GameStatus::RaceCountDown:
    case GameStatus::Race:
    case GameStatus::Recovery:
    case GameStatus::WaitingForResult:
    case GameStatus::MultiplayerInGameReconnecting: return true;
    case GameStatus::Result: return !instance->Is_Multiplayer; // against others, they are taken away
    default: return false;
    }
}

int GameManager::FindTrackID() const { return map_name == "CITY" ? trackID : trackID + TrackList::Get().CountOf("CITY"); }

void GameManager::ResetGameplayDatas() {
    bodyDamage = tyreDamage = 0;
    currentSpeed = 0;
    currentLap = 1;
    isDrifting = false;
    overallTime = airborneTime = 0;
    currentScore = 0;
    currentPowerupType = PowerUpType::None;
    IsGoingInWrongWay = isTriggeredteleport = carExploded = isAttackedRemoveDownForce = false;
}

float GameManager::DistanceBetweenTwoVectorsXZ(Vector3 a, Vector3 b) { return std::hypot(a.x - b.x, a.z - b.z); }

SceneObject* GameManager::InstantiateThis(SceneObject* original, SceneObject* parent) { return original ? &World::Copy(*original, parent) : nullptr; }

void GameManager::CreatePremitiveShapes(PremitiveShape shape, SceneObject* parent, Vector3 position, Colour colour, Vector3 scale) {
    if (shape != PremitiveShape::Cube) return;
    static const std::shared_ptr<const MeshData> cube = MeshData::Box({1, 1, 1});
    SceneObject& made = World::CreateObject("Cube", parent);
    made.transform.SetPosition(position);
    made.transform.SetLocalScale(scale);
    MeshView& view = made.Add<MeshView>();
    view.SetMesh(cube);
    view.SetMaterial(Material::Make("flat", colour));
}

// All that is a race's and would outlive its scene.
static void EndRace(GameManager& game) {
    Time::SetScale(1);
    game.OnRaceStartedChange.Raise(false);
    if (game.Is_Multiplayer && MySocketManager::instance) MySocketManager::instance->CloseSocketConnection();
    StoryObjectiveTracking::instance = nullptr;
    MissionsTrackingScript::instance = nullptr;
    AchievementsTrackingScript::instance = nullptr;
    if (GameDataManager* data = GameDataManager::instance) {
        data->userSelectedPowerups = {};
        data->carGameplayData.reset();
    }
    Tweens::StopAll(); // except for those of objects that stay
}

void GameManager::ExitFromGameScene() {
    EndRace(*this);
    if (ScreensManager::instance) ScreensManager::instance->ShowLoading(false);
    if (AudioManager* audio = AudioManager::Instance()) audio->JustStopSounds();
    ManageScenes::LoadScene(Scenes::Skydashrs_X);
}

void GameManager::QuitApplication() { Device::Quit(); }

} // namespace zento
