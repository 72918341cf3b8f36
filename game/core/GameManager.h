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

// Overview of game/core/
//
// The start scene, content/scenes/Skydashrs_X.json, creates the managers of the game. They keep running when the scene changes.
// All other code reaches them through their static member `instance`:
//
//   GameManager         state of the current race, facts about the device, and small services such as toasts and friend notifications
//   GameDataManager     the player's account, settings and cars; also prepares single-player races
//   ManageScenes        switches between the scenes for the menus, the garage and the race
//   AddressableManager  downloads and loads content (in content/)
//   AudioManager        plays music and sounds (in audio/)
//   ScreensManager      opens and closes the screens (in ui/)
//   EventTimer          countdowns that continue when the scene changes
//
// A race starts like this: A menu or MySocketManager writes the track and the mode into the GameManager. ManageScenes loads the race
// scene. The components of the race read these values and update them while the race is running. ExitFromGameScene() ends the race and
// returns to the menus.
namespace zento {

class CarControl;
class CinematicScreening;
class FriendDetails;
class LandingScreenRotation;
class OnBoardingController;
class PreDownloadingScreen;
class SoundEffect;
struct FriendInfo;

// Holds the state that all parts of the game share, above all the state of the current race. Each group of services has its own source
// file: GameManagerQuality.cpp, GameManagerMessages.cpp, GameManagerReview.cpp, GameManagerNotifications.cpp and GameManagerContent.cpp.
class GameManager : public Component {
public:
    static inline Ref<GameManager> instance;
    static inline GameStatus _gameStatus = GameStatus::None; // phase of the current race
    static inline GameMode _gameMode = GameMode::QUICKRACE;  // mode of the current or next race
    // Returns true while the cars are racing, and during the countdown before that. The local player may already have finished, or may be
    // reconnecting. Returns false while a single-player race is paused.
    static bool IsRaceUnderWay();

    enum class PingState : uint8_t { Low = 0, Medium = 1, High = 2 };

    // ---- events ----
    Event<> OnSoundChange;                      // the player has switched music or sounds on or off
    Event<> OnGraphicsChange;                   // the player has changed the graphics settings
    Event<> OnProfileDetailsChange;             // the profile or a balance has changed
    Event<bool> OnRaceStartedChange;            // true: a race starts; false: the race scene is closing
    Event<bool> OnResolutionChange;             // the size of the display has changed; true if the device is a tablet
    Event<int> OnFriendNotificationCountChange; // the new number of notifications
    Event<ScreenName> OnScreenChange;           // the screen that is now on top

    // ---- device ----
    PlatformTypeEnum PlatFormCode = PlatformTypeEnum::Android;
    bool Device_IsTab = false; // true if the device is a tablet
    std::string Device_Id;
    int screenWidth = 0, screenHeight = 0; // size of the display in pixels when the game started
    float _targetAspectRatio = 16.0f / 9;  // aspect ratio that the screens are designed for
    float aspectScaleable = 0;             // aspect ratio of the display, divided by _targetAspectRatio
    bool lowEndDevice = false;             // true if the device has little memory and needs lower graphics quality
    std::string versionTxt;                // version of the game, as shown to the player

    // ---- track of the current or next race ----
    std::string base_map;       // map and time of day, for example "CITY_NOON"; also the content key of the race scene
    std::string map_name;       // "CITY" or "DESERT"
    int trackID = 0;            // index of the track within its map
    int trackSlot = 0;          // layout of the barriers on the track: 1 to 3 in multiplayer races, 4 to 6 in single-player races
    std::string mapName;        // not used; see MySocketManager::mapName
    std::string displayMapName; // name of the track, as shown to the player; only set in single-player races
    bool isNightMap = false;
    int trackIDOverride = 0;   // track that the player has chosen for the next single-player race: index in TrackList + 1, or 0 for none
    int trackSlotOverride = 0; // layout that the player has chosen for the next single-player race: 1 to 3, or 0 for none
    int beachPropsSlotID = 0;  // which variant of the beach decoration is shown

    // ---- settings of the current or next race ----
    bool Is_Multiplayer = false;
    bool Enable_BodyDamage = false, Enable_TyreDamage = false;
    int singlePlayerMode = 0; // a SinglePlayerMode; only used if _gameMode is SINGLERACE
    bool isFreeRoamRace = false;
    int trainingMode_LapCount = 0;
    std::vector<TrafficSpawnData> trafficSpawnData; // traffic vehicles of a single-player race
    std::vector<std::string> trainingMode_BotNames; // names of the AI opponents in a single-player race
    int currentSessionNumber = 1;                   // number of the training race, counted by the backend
    int currentSessionAttempts = 0;                 // training races that the player has lost in a row
    // Indices of the texts and pictures that the training result screen shows next.
    int winText_index = 0, lossText_index = 0, winSprite_index = 0, lossSprite_index = 0;
    // Look of the four AI opponents in a single-player race.
    std::array<int, 4> aiBots{};     // car model
    std::array<int, 4> tempRan{};    // decal style; 0 if the car has a plain colour
    std::array<int, 4> decalIndex{}; // decal texture, or the colour if the decal style is 0

    // ---- progress of the current race ----
    int currentSpeed = 0;               // speed that the speedometer shows; higher than the real speed
    int currentLap = 0;                 // the first lap is 1
    std::vector<int> lapsCompletedTime; // duration of each completed lap in seconds
    int totalLap = 0;                   // number of laps in the race
    bool isDrifting = false;
    float overallTime = 0;  // seconds since the start of the race
    float airborneTime = 0; // total seconds that the car was in the air
    float currentScore = 0; // not used
    bool isNitrousEnabled = true;
    bool isAiControlled = false; // true if the AI drives the local player's car
    float bodyDamage = 0, tyreDamage = 0;
    PowerUpType currentPowerupType = PowerUpType::None; // power-up whose icon the HUD shows
    bool IsGoingInWrongWay = false;
    bool isTriggeredteleport = false;       // true while a car disappears into a teleport portal
    bool carExploded = false;               // true after the local player's car was blown up, until it is respawned
    bool isAttackedRemoveDownForce = false; // true for 3 seconds after a shot has hit a car; AI cars in the air then have no down force
    int currentAveragePing = 0;             // ms

    // ---- other objects that the whole game uses ----
    Ref<CarControl> carControl;                 // the local player's car
    Ref<SceneObject> carTransform;              // the object of carControl
    Ref<CinematicScreening> cinematicScreening; // the black bars during the intro and the finish
    Ref<OnBoardingController> onBoardingController;
    Ref<PreDownloadingScreen> preDownloadingScreen;
    CoolDownTimer globalCoolDown; // After a click, all buttons ignore further clicks until this timer ends.
    // The HUD of a multiplayer race sets these three callbacks. The weapons call them.
    std::function<void(int bulletsInMagazine, int ammunition, bool setActive, float secondsToCoolDown)> UpdateBulletCounterUI;
    Action SetBulletButtonInteractable;
    std::function<void(float health)> UpdatePlayerHealthUI;
    SceneObject* landingSetGO();       // returns the scenery around the car in the main menu, or null
    LandingScreenRotation* camPivot(); // returns the camera of the main menu, or null

    // ---- configuration; the backend sets some of these values ----
    std::string Privacy_Url;
    int Referral_Bonus = 0;
    std::string PROFILE_SPRITES_URL;          // base URL of the pictures of profiles and cars
    bool plottingPosData_Multiplayer = false; // true if the positions of the car are recorded for the backend
    bool shouldReadPlaystyleData = false;     // true if the player's driving style is recorded for the backend
    int AddressableCustomCacheDaysLimit = 30; // downloaded content is deleted if it wasn't used for this number of days
    int MaxRefreshUTLimit = 3;                // how often the player can press the buttons that refresh the balances
    float sortingRefreshRate = 0.2f;          // seconds between two updates of the ranking in a race
    bool camera360RotationEnabled = true;     // true if the player can turn the race camera
    int leaderBoardModeType = 0;              // 1 for the daily leaderboard; any other value for the mega leaderboard
    int emojiTauntIndex = 0;                  // emoji that the player chose last in a race
    int lastSelectedPotIdInMultiplayer = 0;   // index of the bet that the player chose last for a private race
    bool showFreeCoins = false;               // false after the player has taken the free coins of the main menu
    std::string GAME_TITLE = "Zento: Multiplayer Dream-Racing";
    std::string MultiplayerPoorNetworkMessage = "Poor Internet connection detected.";
    std::string tradableDecalName = "Decals_", nonTradableDecalName = "NT_Decals_"; // parts of the content keys of car decals

    // ---- assets that other classes use ----
    std::vector<Asset<Sprite>> badgeIcon_Sprite, leagueArray, bluePrintsCar_Sprite;
    std::vector<Asset<Sprite>> coinIcon_Sprite; // QP, then ZC
    std::string pearlescentShader, invisibleShader;
    Ref<SoundEffect> stopGarageAmbient; // the background noise of the garage; null outside the garage
    Ref<SoundEffect> FadeOutBgm;        // plays the music of the menus

    // These arrays are indexed by the graphics quality of the player's settings, 0 to 2.
    static constexpr std::array<int, 3> lowQualityPreset{1, 2, 3}, highQualityPreset{6, 7, 8}; // quality levels of the renderer
    static constexpr std::array<float, 3> mkGlow_Weight{0.3f, 0.4f, 0.5f};                     // strength of the bloom effect

    static constexpr std::array<float, 4> fillValues{1, 0.722f, 0.5f, 0.28f}; // how far the bar of the ping display is filled

    // ---- race ----
    void SetGameModePresets(); // sets Is_Multiplayer and similar flags to match _gameMode
    int FindTrackID() const;   // returns the index of the current track in TrackList
    void ResetGameplayDatas(); // resets the progress of the race
    void ExitFromGameScene();  // ends the race and returns to the main menu

    // ---- device and graphics ----
    bool GetDeviceType() const; // returns true if the device is a tablet
    float DeviceDiagonalSizeInInches() const;
    void OnGraphicsQualityChange(); // applies the player's graphics settings
    Routine SetDelayedQualitySettings();
    void DisableExtendedArea(); // keeps the game out of the display area around the camera cut-out
    void QuitApplication();

    // ---- scene objects ----
    static float DistanceBetweenTwoVectorsXZ(Vector3 a, Vector3 b); // returns the distance without the height difference
    SceneObject* InstantiateThis(SceneObject* original, SceneObject* parent);
    // Copies the component together with its object. Returns the copied component.
    template <class T> T* InstantiateThis(T* original, SceneObject* parent) {
        return original ? InstantiateThis(&original->object, parent)->template Get<T>() : nullptr;
    }
    enum class PremitiveShape { Cube, Sphere, Cylinder };
    void CreatePremitiveShapes(PremitiveShape shape, SceneObject* parent, Vector3 position, Colour colour, Vector3 scale); // only supports cubes

    // ---- ping display and toasts ----
    void ShowPing(bool isShown);
    void FillPingValue(float seconds); // updates the ping display
    void ShowToastMessage(const std::string& message);
    // Shows the message as a toast, unless isErrorShownOnAddressable says that an error was already shown. A screen that loads content
    // resets the flag first.
    void ShowAddressableException(const std::string& message);
    bool isErrorShownOnAddressable = false;

    // ---- asking the player to rate the game ----
    void InitializeReviewInfo();
    void ShowReviewPopUpForAppLaunch(); // asks after several launches with few wins
    void ShowReviewPopUp();             // asks after several wins
    void AskForReview();                // asks at the next suitable moment, unless the player was asked recently
    int appLaunchCount = 0, winCount = 0;
    int shouldAskForReview = 1; // 0 if the player doesn't want to be asked again

    // ---- links and push messages that open a screen ----
    void AddReferralsToTheList(const std::string& key, const std::string& code); // stores the code and opens its screen when possible
    std::optional<std::string> CheckAndGetDeeplinkCode(ScreenName screen);       // removes the code for this screen and returns it
    std::vector<std::pair<ScreenName, std::string>> dynamicReferrals;            // codes that no screen has used yet

    // ---- friend notifications ----
    int FriendNotiCount() const { return friendNotificationCount; }
    void SetFriendNotiCount(int count); // ignores negative numbers
    void AddToNotificationsList(const FriendInfo& info);
    // Removes the matching notifications from the queue. Closes the card if its notification matches.
    void DismissNotificationsIf(const std::function<bool(const FriendInfo&)>& shouldDismiss);
    void DismissFriendRequestFrom(int userId);
    void RemoveOutdatedNotifications(); // asks the server which notifications are still valid, and dismisses the others
    void DismissAllNotifications();
    void CheckAndShowNotification();   // shows the next notification as soon as the player can be interrupted
    void NotifiCationCLoseAnimation(); // closes the card and then shows the next notification
    Routine DelayNotificationToShow();
    Routine DelayNotificationWhenSpinWheelRotating();

    // ---- pictures from the backend ----
    using SpriteCallback = std::function<void(bool isSuccess, SpriteAsset picture)>;
    const std::string& picsUrl() const { return PROFILE_SPRITES_URL; }
    void UpdateProfilePicURL(const std::string& url) { PROFILE_SPRITES_URL = url; }
    void GetSpriteFromServer(const std::string& key, SpriteCallback onDone, bool useCache = true); // doesn't call onDone after a failure
    // Downloads each picture only once and keeps it in memory. `owner` identifies the callback for UnSubscribeSpriteDownloadCompleteListener.
    void GetSpriteFromServer_Garage(const std::string& key, SpriteCallback onDone, const Object* owner);
    void UnSubscribeSpriteDownloadCompleteListener(const std::string& key, const Object* owner);
    void RemoveGarageSpritesKey(const std::string& key); // removes the picture from memory

    // ---- other services ----
    // Downloads the content that all races need. Shows the progress on the PreDownloadingScreen.
    void CheckAndPreDownloadAllMaps(Action onComplete, Action onRetry);
    // Adds a fixed query to the URL of a content file. Returns all other URLs unchanged.
    static std::string EditWebRequestURL(const std::string& url);
    // Reports an event to the analytics service.
    void FirebaseLogEvent(const std::string& event, const std::string& parameter, const std::string& value);

    void Describe(Fields& fields) override;
    void Created() override;
    void FirstFrame() override;

private:
    void OnSceneLoaded(Scene& scene);

    Ref<SceneObject> landingSet;               // result of landingSetGO()
    Ref<LandingScreenRotation> showroomCamera; // result of camPivot()

    // ---- version, ping display and toasts ----
    Ref<Label> versionText;
    Ref<SceneObject> pingBgObj;
    Ref<Picture> pingImage;
    Ref<Label> pingValueText;
    PingState prevState = PingState::Low;
    Colour tempColor; // colour of the ping display
    Ref<SceneObject> toastBGObj;
    Ref<Label> toastMsgText;
    Routine ShowToast(std::string message);
    RoutineHandle toast;

    // ---- asking the player to rate the game ----
    Routine AskForReviewWhenPossible();
    bool isLaunchCounted = false; // true if appLaunchCount already includes this launch

    // ---- friend notifications ----
    void QueueNotification(const FriendInfo& info);
    void ShowNextNotification(); // takes the first notification from the queue and shows the card
    void OnCardClosed();
    int friendNotificationCount = 0;
    Ref<FriendDetails> notify_FriendInfoTab; // the card that shows a notification
    Ref<UiRect> notify_FriendInfoTabRect;
    std::vector<std::shared_ptr<const FriendInfo>> manageFriendsNotifications; // queue with at most one notification per friend
    Sequence notifySequence;                                                   // moves the card in and out
    RoutineHandle waitingToShowCard;                                           // runs until the player can be interrupted
    RoutineHandle cardPlacement;                                               // moves or closes the card when another screen opens
    bool isNotificationShown = false;

    // ---- pictures for the garage ----
    struct SpriteDownloadHandler {
        bool isDone = false;
        SpriteAsset Result; // null if the download has failed
        std::shared_ptr<Event<bool, SpriteAsset>> OnCompleted = std::make_shared<Event<bool, SpriteAsset>>();
    };
    void FinishGarageSprite(const std::string& key, SpriteAsset picture);
    std::map<std::string, SpriteDownloadHandler> garageCarSprites;
};

} // namespace zento
