/*
 * Collects facts about the device at start-up, derives the flags of a race from its mode, and
 * takes the race down again when the player leaves. Created() runs the device checks first;
 * FirstFrame() then measures the display, subscribes to scene and graphics events and applies the
 * graphics quality. SetGameModePresets() reads the mode that was written beforehand, and the
 * clean-up in ExitFromGameScene() depends on the flags it sets. Leaving a race loads the main menu
 * scene, which brings control back to OnSceneLoaded().
 */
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
#include "game/menus/PropsRotation.h"
#include "game/multiplayer/MySocketManager.h"
#include "game/online/config/GameConfigSO.h"
#include "game/race/AchievementsTrackingScript.h"
#include "game/race/MissionsTrackingScript.h"
#include "game/race/story/StoryObjectiveTracking.h"
#include "game/social/FriendDetails.h"
#include "game/vehicle/CarControl.h"
#include "game/vehicle/camera/LandingScreenRotation.h"

#include <cmath>

namespace zento {

static const RegisterComponent<GameManager> gameManager("GameManager");

static constexpr int minMemory = 3000; // megabytes; a device with less memory gets lower graphics quality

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

void GameManager::Created() {
    // If registration fails, the rest is skipped, so this object raises no event and keeps its
    // default device values.
    if (!RegisterSingleton(*this, instance)) return;
    Device_IsTab = GetDeviceType();
    const DeviceInfo device = Device::Info();
    Device_Id = device.id;
    // The flag is only switched on here, so a true value that was set through Describe() stays
    // true on a device with plenty of memory. Exactly 3000 MB doesn't count as low.
    if (device.memoryMegabytes < minMemory) lowEndDevice = true;
    globalCoolDown.GlobalContext = this;
    OnResolutionChange.Raise(Device_IsTab);
}

void GameManager::FirstFrame() {
    lastSelectedPotIdInMultiplayer = Preferences::GetInt("mullastid");
    showFreeCoins = true;
    const DeviceInfo device = Device::Info();
    screenWidth = device.width;
    screenHeight = device.height;
    // With a zero height or target ratio, aspectScaleable stays 0 instead of dividing by zero.
    // Example: 2400 x 1080 gives 2.222, and divided by 1.778 (16:9) that is 1.25.
    if (screenHeight > 0 && _targetAspectRatio > 0) {
        const float aspectRatio = float(screenWidth) / float(screenHeight);
        aspectScaleable = aspectRatio / _targetAspectRatio;
    }

    const GameConfigSO& config = GameConfigSO::Instance();
    versionTxt = "Build: v " + device.appVersion + ":" + std::to_string(config.GetAppVersionCode());
    const bool isPublicVersion = config.GetAppServerCode() == AppServerCode::P;
    if (versionText && !isPublicVersion) versionText->SetText(versionTxt);

    World::sceneLoaded.Add(this, &GameManager::OnSceneLoaded);
    OnGraphicsChange.Add(this, &GameManager::OnGraphicsQualityChange);
    OnGraphicsQualityChange(); // OnSceneLoaded() wasn't called for the first scene
}

// Reaching the main menu from any scene other than these two leaves the graphics quality as it is.
void GameManager::OnSceneLoaded(Scene&) {
    const Scenes previousScene = ManageScenes::PreviousScene;
    const bool isMainMenu = ManageScenes::CurrentScene == Scenes::Skydashrs_X;
    const bool comesFromRaceOrStart = previousScene == Scenes::Skydashrs_X || previousScene == Scenes::Game_Play;
    if (isMainMenu && comesFromRaceOrStart) OnGraphicsQualityChange();
}

// ---- device ----

float GameManager::DeviceDiagonalSizeInInches() const {
    const DeviceInfo device = Device::Info();
    // Pixels on the diagonal divided by pixels per inch: 2560 x 1600 at 320 dpi is 3019 / 320,
    // about 9.4 inches. An unknown density gives 0, which GetDeviceType() treats as not a tablet.
    return device.dotsPerInch > 0 ? std::hypot(float(device.width), float(device.height)) / device.dotsPerInch : 0;
}

bool GameManager::GetDeviceType() const {
    constexpr float minTabletDiagonal = 6.5f; // inches
    const DeviceInfo device = Device::Info();
    // Sorting the sides makes the result the same in portrait and landscape.
    const auto [shorterSide, longerSide] = std::minmax({device.width, device.height});
    if (shorterSide <= 0) return false;
    // Integer division is exact enough for a whole-number limit: 2400 / 1080 gives 2 (narrow),
    // 2560 / 1600 gives 1 (not narrow). A fractional limit would need floats. The check above
    // keeps the divisor from being 0.
    const bool isNarrow = longerSide / shorterSide >= 2; // the shape of a phone
    return DeviceDiagonalSizeInInches() > minTabletDiagonal && !isNarrow;
}

void GameManager::QuitApplication() { Device::Quit(); }

// ---- main menu ----

SceneObject* GameManager::landingSetGO() {
    // The search runs only while nothing is cached. A failed search isn't remembered, so the next
    // call tries again.
    if (!landingSet) {
        const PropsRotation* rotatingScenery = World::FindComponent<PropsRotation>(true);
        if (rotatingScenery) landingSet = &rotatingScenery->object;
    }
    return landingSet;
}

LandingScreenRotation* GameManager::camPivot() {
    if (!showroomCamera) showroomCamera = World::FindComponent<LandingScreenRotation>();
    return showroomCamera;
}

void GameManager::SetFriendNotiCount(int count) {
    if (count < 0) return;
    // Stored before the event is raised, so listeners that call FriendNotiCount() already get the
    // new number.
    friendNotificationCount = count;
    OnFriendNotificationCountChange.Raise(count);
}

// ---- race ----

void GameManager::SetGameModePresets() {
    // Depends on the order of the GameMode values: a mode outside this range counts as neither
    // multiplayer nor single-player, and all four flags become false.
    const bool isKnownMode = _gameMode >= GameMode::QUICKRACE && _gameMode <= GameMode::ELIMINATION;
    const bool isSinglePlayer = _gameMode == GameMode::SINGLERACE;
    Is_Multiplayer = isKnownMode && !isSinglePlayer;
    Enable_BodyDamage = Is_Multiplayer;
    Enable_TyreDamage = Is_Multiplayer;
    isFreeRoamRace = isSinglePlayer && singlePlayerMode == int(SinglePlayerMode::FreeRoam);
}

bool GameManager::IsRaceUnderWay() {
    switch (_gameStatus) {
    case GameStatus::RaceCountDown:
    case GameStatus::Race:
    case GameStatus::Recovery:
    case GameStatus::WaitingForResult:
    case GameStatus::MultiplayerInGameReconnecting: return true;
    // This is the only case that needs a live instance; the others depend on the static status
    // alone.
    case GameStatus::Result: return !instance->Is_Multiplayer; // in a single-player race, the AI cars go on racing
    default: return false;
    }
}

int GameManager::FindTrackID() const {
    if (map_name == "CITY") return trackID;
    // Any map name other than "CITY" ends up here, even an empty one. With 5 city tracks, trackID
    // 2 becomes index 7.
    return TrackList::Get().CountOf("CITY") + trackID; // the tracks of the desert follow those of the city
}

// Lap times, the number of laps, isNitrousEnabled and isAiControlled keep their values.
void GameManager::ResetGameplayDatas() {
    bodyDamage = 0;
    tyreDamage = 0;
    currentSpeed = 0;
    currentLap = 1;
    isDrifting = false;
    overallTime = 0;
    airborneTime = 0;
    currentScore = 0;
    currentPowerupType = PowerUpType::None;
    IsGoingInWrongWay = false;
    isTriggeredteleport = false;
    carExploded = false;
    isAttackedRemoveDownForce = false;
}

// Ends everything that belongs to the race, but isn't destroyed together with the race scene.
static void CleanUpRace(GameManager& game) {
    Time::SetScale(1);
    game.OnRaceStartedChange.Raise(false);
    // Is_Multiplayer must still describe the race that is ending, otherwise the connection would
    // stay open.
    if (game.Is_Multiplayer && MySocketManager::instance) MySocketManager::instance->CloseSocketConnection();
    StoryObjectiveTracking::instance = nullptr;
    MissionsTrackingScript::instance = nullptr;
    AchievementsTrackingScript::instance = nullptr;
    if (GameDataManager* data = GameDataManager::instance) {
        data->userSelectedPowerups = {};
        data->carGameplayData.reset();
    }
    // Runs after the OnRaceStartedChange listeners, so tweens that they start are stopped too.
    Tweens::StopAll();
}

void GameManager::ExitFromGameScene() {
    CleanUpRace(*this);
    if (ScreensManager::instance) ScreensManager::instance->ShowLoading(false);
    if (AudioManager* audio = AudioManager::Instance()) audio->JustStopSounds();
    ManageScenes::LoadScene(Scenes::Skydashrs_X);
}

// ---- scene objects ----

float GameManager::DistanceBetweenTwoVectorsXZ(Vector3 a, Vector3 b) { return std::hypot(a.x - b.x, a.z - b.z); }

// Returns null only for a null original. The template overload relies on this when it uses the
// result without a check.
SceneObject* GameManager::InstantiateThis(SceneObject* original, SceneObject* parent) { return original ? &World::Copy(*original, parent) : nullptr; }

void GameManager::CreatePremitiveShapes(PremitiveShape shape, SceneObject* parent, Vector3 position, Colour colour, Vector3 scale) {
    if (shape != PremitiveShape::Cube) return;
    // Built when the first cube is requested and then shared by all cubes. It has unit size, so
    // the scale alone sets the dimensions.
    static const std::shared_ptr<const MeshData> cubeMesh = MeshData::Box({1, 1, 1});
    SceneObject& cube = World::CreateObject("Cube", parent);
    cube.transform.SetPosition(position);
    cube.transform.SetLocalScale(scale);
    MeshView& view = cube.Add<MeshView>();
    view.SetMesh(cubeMesh);
    view.SetMaterial(Material::Make("flat", colour));
}

} // namespace zento
