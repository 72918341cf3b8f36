#pragma once
#include "engine/time/Tween.h"
#include "game/Game.h"
#include "game/core/CoolDownTimer.h"
#include "game/core/RaceState.h"
#include "game/core/ui/ScreenName.h"
#include "game/online/records/RaceCarRecords.h"

#include <array>
#include <map>
#include <optional>

namespace zento {

class CarControl;
class CinematicScreening;
class FriendDetails;
class LandingScreenRotation;
class OnBoardingController;
class PreDownloadingScreen;
class SoundEffect;
struct FriendInfo;

// What every part of the game reads and writes: the race that is set up or under way, facts of the device, and a few
// services. It lives from the first landing scene to the end of the run.
class GameManager : public Component {
public:
    static inline Ref<GameManager> instance;
    static inline GameStatus _gameStatus = GameStatus::None;
    static inline GameMode _gameMode = GameMode::QUICKRACE;
    static bool IsRaceUnderWay(); // for everybody: also while the player is put back, has lost the line, waits, or has finished

    enum class PingState : uint8_t { Low = 0, Medium = 1, High = 2 };

    // ---- what others may listen to ----
    Event<> OnSoundChange;
    Event<> OnGraphicsChange;
    Event<> OnProfileDetailsChange;
    Event<bool> OnRaceStartedChange;
    Event<bool> OnResolutionChange; // is it a tablet?
    Event<int> OnFriendNotificationCountChange;
    Event<ScreenName> OnScreenChange;

    // ---- the device ----
    PlatformTypeEnum PlatFormCode = PlatformTypeEnum::Android;
    bool Device_IsTab = false;
    std::string Device_Id;
    int screenWidth = 0, screenHeight = 0; // of the display, as it was at the start
    float _targetAspectRatio = 16.0f / 9;
    float aspectScaleable = 0; // the display's ratio, as a multiple of the target
    bool lowEndDevice = false;
    std::string versionTxt;

    // ---- the track of the next or current race ----
    std::string base_map; // "CITY_NOON": the key of the race scene
    std::string map_name; // "CITY" or "DESERT"
    int trackID = 0;      // within the map, 0 to 3
    int trackSlot = 0;
    std::string mapName;        // from the race server
    std::string displayMapName; // for the player
    bool isNightMap = false;
    int trackIDOverride = 0, trackSlotOverride = 0; // chosen by the player; 0 none, otherwise a place in the TrackList
    int beachPropsSlotID = 0;

    // ---- its mode and set-up ----
    bool Is_Multiplayer = false;
    bool Enable_BodyDamage = false, Enable_TyreDamage = false;
    int singlePlayerMode = 0; // a SinglePlayerMode
    bool isFreeRoamRace = false;
    int trainingMode_LapCount = 0;
    std::vector<TrafficSpawnData> trafficSpawnData;
    std::vector<std::string> trainingMode_BotNames;
    int currentSessionNumber = 1, currentSessionAttempts = 0;
    int winText_index = 0, lossText_index = 0, winSprite_index = 0, lossSprite_index = 0;
    std::array<int, 4> aiBots{}, tempRan{}, decalIndex{}; // model, decal style, and decal texture or colour of each bot

    // ---- how it goes ----
    int currentSpeed = 0;
    int currentLap = 0;
    std::vector<int> lapsCompletedTime; // seconds
    int totalLap = 0;
    bool isDrifting = false;
    float overallTime = 0, airborneTime = 0; // seconds
    float currentScore = 0;
    bool isNitrousEnabled = true;
    bool isAiControlled = false;
    float bodyDamage = 0, tyreDamage = 0;
    PowerUpType currentPowerupType = PowerUpType::None;
    bool IsGoingInWrongWay = false;
    bool isTriggeredteleport = false;
    bool carExploded = false;
    bool isAttackedRemoveDownForce = false;
    int currentAveragePing = 0; // ms

    // ---- who else there is ----
    Ref<CarControl> carControl; // the local car
    Ref<SceneObject> carTransform;
    Ref<CinematicScreening> cinematicScreening;
    Ref<OnBoardingController> onBoardingController;
    Ref<PreDownloadingScreen> preDownloadingScreen;
    CoolDownTimer globalCoolDown; // shared by all buttons and toggles: none of them takes a click until it is over
    std::function<void(int bulletsInMagazine, int ammunition, bool setActive, float secondsToCoolDown)> UpdateBulletCounterUI;
    Action SetBulletButtonInteractable;
    std::function<void(float health)> UpdatePlayerHealthUI;
    SceneObject* landingSetGO(); // the podium set of the landing scene
    LandingScreenRotation* camPivot();

    // ---- values of the configuration ----
    std::string Privacy_Url;
    int Referral_Bonus = 0;
    std::string PROFILE_SPRITES_URL;
    bool plottingPosData_Multiplayer = false, shouldReadPlaystyleData = false;
    int AddressableCustomCacheDaysLimit = 30;
    int MaxRefreshUTLimit = 3;
    float sortingRefreshRate = 0.2f; // seconds
    bool camera360RotationEnabled = true;
    int leaderBoardModeType = 0;
    int emojiTauntIndex = 0;
    int lastSelectedPotIdInMultiplayer = 0;
    bool showFreeCoins = false;
    std::string GAME_TITLE = "Zento: Multiplayer Dream-Racing";
    std::string MultiplayerPoorNetworkMessage = "Poor Internet connection detected.";
    std::string tradableDecalName = "Decals_", nonTradableDecalName = "NT_Decals_";

    // ---- authored, for others ----
    std::vector<Asset<Sprite>> badgeIcon_Sprite, coinIcon_Sprite, leagueArray, bluePrintsCar_Sprite; // coins: QP, ZC
    std::string pearlescentShader, invisibleShader;
    Ref<SoundEffect> stopGarageAmbient, FadeOutBgm;

    // By graphics quality, 0 to 2.
    static constexpr std::array<int, 3> lowQualityPreset{1, 2, 3}, highQualityPreset{6, 7, 8};
    static constexpr std::array<float, 3> mkGlow_Weight{0.3f, 0.4f, 0.5f};
    static constexpr std::array<float, 4> fillValues{1, 0.722f, 0.5f, 0.28f}; // of the ping badge

    // ---- the race ----
    const std::string& picsUrl() const { return PROFILE_SPRITES_URL; }
    void UpdateProfilePicURL(const std::string& url) { PROFILE_SPRITES_URL = url; }
    int FriendNotiCount() const { return friendNotificationCount; }
    void SetFriendNotiCount(int count); // negative ones are ignored
    void SetGameModePresets();          // the flags that follow from the mode
    int FindTrackID() const;            // over both maps, those of the city first
    void ResetGameplayDatas();
    static float DistanceBetweenTwoVectorsXZ(Vector3 a, Vector3 b);
    bool GetDeviceType() const; // is it a tablet?
    float DeviceDiagonalSizeInInches() const;
    SceneObject* InstantiateThis(SceneObject* original, SceneObject* parent);
    template <class T> T* InstantiateThis(T* original, SceneObject* parent) { // with its object
        return original ? InstantiateThis(&original->object, parent)->template Get<T>() : nullptr;
    }
    enum class PremitiveShape { Cube, Sphere, Cylinder };
    void CreatePremitiveShapes(PremitiveShape shape, SceneObject* parent, Vector3 position, Colour colour, Vector3 scale); // cubes only

    // ---- services ----
    Routine SetDelayedQualitySettings();
    void OnGraphicsQualityChange();
    void DisableExtendedArea(); // nothing is drawn into the display's cut-out
    void ShowPing(bool isShown);
    void FillPingValue(float seconds);
    void ShowToastMessage(const std::string& message);
    void ShowAddressableException(const std::string& message); // once, until `isErrorShownOnAddressable` is cleared
    bool isErrorShownOnAddressable = false;

    void InitializeReviewInfo();
    void ShowReviewPopUpForAppLaunch();
    void ShowReviewPopUp();
    void AskForReview();
    int appLaunchCount = 0, winCount = 0, shouldAskForReview = 1;

    // Codes that links and push messages left for a screen.
    void AddReferralsToTheList(const std::string& key, const std::string& code);
    std::optional<std::string> CheckAndGetDeeplinkCode(ScreenName screen); // takes it
    std::vector<std::pair<ScreenName, std::string>> dynamicReferrals;

    void AddToNotificationsList(const FriendInfo& info);
    void ForgetNews(const std::function<bool(const FriendInfo&)>& isOver); // that wait for their card, or are on it
    void ForgetRequestOf(int userId);                                      // it is answered, or withdrawn
    void LookAtWaitingNewsAgain();                                         // the line was lost
    void ForgetNotifications();
    void CheckAndShowNotification();
    void NotifiCationCLoseAnimation();
    Routine DelayNotificationToShow();
    Routine DelayNotificationWhenSpinWheelRotating();

    using SpriteCallback = std::function<void(bool isSuccess, SpriteAsset picture)>;
    void GetSpriteFromServer(const std::string& key, SpriteCallback onDone, bool useCache = true); // no call on failure
    // Keeps the pictures. The owner names the callback, so that it can be taken back.
    void GetSpriteFromServer_Garage(const std::string& key, SpriteCallback onDone, const Object* owner);
    void UnSubscribeSpriteDownloadCompleteListener(const std::string& key, const Object* owner);
    void RemoveGarageSpritesKey(const std::string& key);

    void CheckAndPreDownloadAllMaps(Action onComplete, Action onRetry);
    static std::string EditWebRequestURL(const std::string& url);
    void FirebaseLogEvent(const std::string& event, const std::string& parameter, const std::string& value);
    void ExitFromGameScene();
    void QuitApplication();

    void Describe(Fields& fields) override;
    void Created() override;
    void FirstFrame() override;

private:
    void OnSceneLoaded(Scene& scene);
    Routine ShowToast(std::string message);
    Routine AskForReviewLater();
    bool isLaunchCounted = false; // this run

    int friendNotificationCount = 0;
    Ref<SceneObject> landingSet;
    Ref<LandingScreenRotation> showroomCamera;

    Ref<Label> versionText;
    Ref<SceneObject> pingBgObj;
    Ref<Picture> pingImage;
    Ref<Label> pingValueText;
    PingState prevState = PingState::Low;
    Colour tempColor;
    Ref<SceneObject> toastBGObj;
    Ref<Label> toastMsgText;
    RoutineHandle toast;

    Ref<FriendDetails> notify_FriendInfoTab;
    Ref<UiRect> notify_FriendInfoTabRect;
    std::vector<std::shared_ptr<const FriendInfo>> manageFriendsNotifications; // the latest of each user, in order
    Sequence notifySequence;
    RoutineHandle cardDelay, cardWatch; // until a card of news may come, and while it is there
    bool isNotificationShown = false;

    void FinishGarageSprite(const std::string& key, SpriteAsset picture);

    struct SpriteDownloadHandler {
        bool isDone = false;
        SpriteAsset Result; // none: it failed
        std::shared_ptr<Event<bool, SpriteAsset>> OnCompleted = std::make_shared<Event<bool, SpriteAsset>>();
    };
    std::map<std::string, SpriteDownloadHandler> garageCarSprites;
};

} // namespace zento
