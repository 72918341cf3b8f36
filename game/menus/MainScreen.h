#pragma once
#include "engine/time/Tween.h"
#include "engine/ui/Sprite.h"
#include "game/core/audio/SoundType.h"
#include "game/core/ManageScenes.h"
#include "game/core/audio/BGMGroupMixer.h"
#include "game/core/ui/Screen_Base.h"
#include "game/online/records/AssetType.h"
#include "game/online/records/DashboardRecords.h"

// This folder contains the main menu, the screens from which races start, and the tutorial:
//
//   MainScreen              The main menu. Its buttons open the other screens.
//   GameModesSelections     Opens with the main menu's RACE button. The player chooses a kind of race here.
//                           TournamentItem and QuickRaceItem are the cells of its tournament lists.
//   PowerupSelectionScreen  Opens after the choice of most multiplayer races. Its RACE button connects to the race server.
//   TournamentsInfoPanel    Shows the details of one tournament.
//   TournamentInfo          Shows the leaderboard of one tournament.
//   OnBoardingController    The tutorial for new players. It explains the menus, the first race and the garage.
//   WelcomeScreen           The pages that a new player sees before the login.
//   Help, LeagueInfoPanel   Help texts and videos; the leagues of the season.
//
// To see how a race starts, follow MainScreen::OnClick_RaceButton into GameModesSelections.
namespace zento {

enum class GameMode : int;
class CustomButton;
class CustomMenuButton;
class CustomMenuToggle;
class CustomToggle;
class LandingScreenRotation;
class PropsRotation;

// Layouts of the top bar. The open screen determines the layout.
enum class MainTopBarEnum : int { DefaultView = 0, GarageView = 1, ShopView = 2, GameModeView = 3, PopupView = 4 };

// The main menu. It consists of the top bar and of buttons that open other screens. The player's car is visible behind the buttons. The top bar
// stays visible while certain other screens are open.
//
// Each area has its own source file:
//   MainScreen.cpp            showing and hiding the menu; the top bar
//   MainScreenButtons.cpp     the buttons that open screens and links
//   MainScreenOffers.cpp      offers, rewards and animations
//   MainScreenGarage.cpp      the change between the landing scene and the garage scene
//   MainScreenTournament.cpp  the banner of the next tournament
class MainScreen : public Screen_Base {
public:
    bool showAgain = false;       // true while Show() runs after the player has returned to the menu
    bool showPremiumPass = false; // true if the menu offers the premium pass
    FreeCoinsReward free_coin;    // the offer to watch an advertisement for coins

    void Created() override;
    void FirstFrame() override;
    void Activated() override;
    void Deactivated() override;
    void Destroyed() override;
    void Show() override;
    void ShowAgain(ScreenName prevScreen) override;
    void Hide(Action OnAnimComplete = {}) override;
    void GoToBackground(ScreenName topScreen) override;
    void DeviceBack() override;
    // Takes a ScreenName as the first parameter. If it is Garage_CarSelection, the garage opens the next time the menu is shown.
    void OnReceiveMessage(const Parameters& _params) override;
    void Describe(Fields& fields) override;

    MainTopBarEnum GetMainTopBarEnum() const { return topBarView; }
    void SetMainTopBarEnum(MainTopBarEnum view);
    bool HasOpenPanel() const { return AreOptionsOpen() || IsQpInfoOpen(); } // returns true while a panel covers part of the menu
    void ChooseGameMode(GameMode mode);                                      // also updates the toggles above the RACE button
    void ShowCarBlocker(bool isShown);                                       // an invisible layer that keeps the player from touching the car

    // ---- controls that the tutorial highlights; null if the template doesn't contain them ----
    SceneObject* GarageButton() const;
    SceneObject* RaceButton() const;
    SceneObject* OptionsButton() const;
    SceneObject* ShopButton() const { return shopButtonRect; }
    SceneObject* MultiplayerTab() const;

    // ---- buttons and toggles ----
    // Functions with a parameter isOn belong to a toggle. They do nothing when the toggle is switched off.
    void OnClick_ZentoIcon(bool isOn); // returns to the main menu, also from the garage
    void OnClick_HomeIcon();           // opens or closes the options; on other screens, this button goes back
    void OnClick_Profile(bool isOn);
    void OnClick_Inbox(bool isOn);
    void OnClick_Shop(bool isOn);
    void OnClick_ShopZC(bool isOn); // opens the section of the shop that sells ZC
    void OnClick_Settings(bool isOn);
    void OnClick_Missions(bool isOn);
    void OnClick_QpInfo(); // explains what QP are
    void OnClick_QpInfoCloseAction();
    bool CloseQpInfo();                  // returns false if the panel isn't open
    void OnClick_TradableCarSelection(); // asks guests to sign in; for other players, only reports the click to analytics
    void OnClick_PremiumPassBtn();
    void OnClick_DailyLoginRewardsBtn();
    void OnClick_RaceButton();
    void OpenMainScreen();
    void OpenHelp();
    void OpenInbox();
    void OpenReferral();
    void OpenCommunity();
    void OpenProfile();
    void OpenMissions();
    void OpenSpinWheel();
    void OpenSettings();
    void OpenLeaderboard();
    void OpenShop();
    void OpenRateUs();
    void OpenFeedBack();
    void OpenMyWinnings(); // opens the list of past races
    void Test();           // for developers: opens the screen that celebrates a new player level
    void OpenTournaments();
    void DiscordBtnOnClick();
    void FaceBookBtnOnClick();
    void TelegramBtnOnClick(); // opens Instagram
    void TwitterBtnOnClick();
    void OnContactButtonClick();
    void OnCreditButtonClick();
    void ActivateGlow(int index); // highlights an icon on the left and no others; -1 highlights none
    void CloseOptions();

    // ---- offers and rewards ----
    void OnClick_ShowRewardedAdsZc();
    void CoinAnimation(); // plays the coin animation as if the player had won 2000 ZC
    void ShowPremiumPassRewardScreen();

    // ---- the garage ----
    void OpenGarage();
    void LoadGarageSceneAndShow(AssetType requiresType); // requiresType is the kind of car that the garage shows first
    void OnChangeScene(Scenes sceneIndex);               // activates a loaded scene, and shows or hides the scenery of the main menu
    void LeaveGarage();                                  // returns to the main menu

    // ---- the banner of the next tournament ----
    static void StoreUpcomingTournament(const Value& tournament); // stores the "u_tour" record of a reply from the backend
    void TournamentDataUpdate();                                  // updates the banner
    void DoDelayTournamentEventsTimer();                          // updates the banner after half a second
    void OpenUpComingTournaments();                               // called when the player presses the banner

private:
    enum class OptionsButtonRole { OpensOptions, GoesBack };

    // ---- showing the menu ----
    void PrepareLandingScene();
    void ClearProfileDisplay();
    void ReadOffers();
    void RequestProfileIfExperienceChanged();
    void ShowAfterReturn();
    void StartTutorial();
    void OpenGarageIfRequested();
    static PropsRotation* LandingProps(); // may return null

    // ---- the top bar ----
    void OnProfileDetailsChange();
    void OnScreenChangedCallback(ScreenName topScreen);
    void UpdateTopBarFor(ScreenName topScreen);
    void SwitchLogoToggleOn(); // marks the main menu as the open screen
    void UpdateNotificationDots();
    void SetOptionsButtonRole(OptionsButtonRole role);
    void SetIconGlow(int icon, bool isGlowing);
    static constexpr int noIcon = -1; // parameter value for ActivateGlow

    // ---- the game mode ----
    void ListenToGameModeToggle(const Ref<CustomToggle>& toggle, GameMode mode);
    void UpdateGameModeToggles();
    void ToggleGameModesIndex(int index); // index is a GameMode

    // ---- buttons ----
    bool OpenIfAvailable(ScreenName screen); // returns false if there is no such screen
    // Plays a sound, opens the screen, and reports the click to analytics as loggedName.
    void OpenFromButton(SoundType sound, ScreenName screen, const char* loggedName);
    // Does the same for a toggle that has been switched on. Nothing is reported if loggedName is null.
    void OpenFromToggle(bool isOn, ScreenName screen, SoundType sound, const char* loggedName);
    void AskGuestToSignInForTournaments();
    void CloseOptionsAndOpenLink(const std::string& address, const char* loggedEvent, const char* loggedName);

    // ---- panels ----
    void OpenOptions();
    void OnOptionsClosed();
    void SlideLeftPanel(Vector2 position, float seconds);
    bool AreOptionsOpen() const;
    bool IsQpInfoOpen() const;

    // ---- offers and rewards ----
    void ShowOffers();
    void SlideOffers(float x);
    void CelebrateNewPremiumPass(); // shows the reward if the player has got the pass since the menu was last shown
    void OfferDailyReward();        // opens the daily reward, at most once a day

    // ---- animations ----
    void CreateAnimations();
    Sequence CreateCoinShine();
    Sequence CreateLiGlow();
    Sequence CreatePremiumPassPulse();
    Sequence CreateFreeCoinShine();
    Sequence CreateTournamentShine();
    void RestartAnimations(); // restarts all animations except the pulse of the premium pass

    // ---- the garage ----
    void LoadBuiltInGarage(AssetType requiresType);
    void LoadDownloadedGarage(int sceneNumber, AssetType requiresType);
    void OnDownloadedGarageLoaded(Scene& garageScene, AssetType requiresType);
    void OnGarageSetLoaded(AssetType requiresType);
    void OnGarageSceneFailed(AssetType requiresType, const std::string& message);
    void OnGarageLeft();

    // ---- the banner of the next tournament ----
    void ShowTournamentDays(const UTour& tournament);
    void StartTournamentCountdown(int seconds);
    void OnTournamentCountdownEnded();
    void FetchNextTournament(int endedEventId);
    void LoadTournamentPicture(const std::string& address);

    MainTopBarEnum topBarView = MainTopBarEnum::DefaultView;
    ScreenName deeplinkScreenName = ScreenName::None; // see OnReceiveMessage()
    int selectedIndex = 0;                            // index of the highlighted icon
    int endedTournamentId = 0;                        // event id of the last tournament for which FetchNextTournament() has requested a successor
    Ref<LandingScreenRotation> modelRotationHandler;  // turns the camera in the landing scene

    struct PremiumStatus {
        int userId = 0;
        bool hasPass = false;
    };
    // The player's status when the menu was last shown. This member is static because a race destroys the screen.
    static inline std::optional<PremiumStatus> lastPremiumStatus;

    // ---- endless animations ----
    Sequence coinShine;        // stars at the ZC balance
    Sequence liShine_Sq;       // glow around the LI balance
    Sequence pp_Sq;            // pulse of the premium pass offer
    Sequence freeCoinShine_Sq; // shine on the free coins offer
    Sequence swipe_Sq;         // shine on the tournament banner

    // ---- set in the template ----
    Ref<Label> nickNameTxt, currentLevelTxt, currentDisplayXPTxt;
    Ref<Label> currentUTTxt; // the ZC balance
    Ref<Label> currentLITxt, currentQPTxt;
    std::vector<Ref<Slider>> levelSliders; // progress to the next level
    Ref<CustomToggle> singlePlayerToggle, multiplayerToggle, privateRaceToggle;
    Ref<CustomToggle> homeLogoToggle;
    Ref<Toggle> dummyToggle; // invisible; switching it on switches off all other toggles of the top bar
    Ref<CustomMenuToggle> profileCustomToggle, missionsCustomToggle;
    Ref<CustomMenuButton> referralCustomBtn, spinWheelBtn, inboxCustomBtn, dailyRewardsBtn;
    Ref<CustomButton> garageCustomBtn, raceBtn;

    // The first button of the top bar. It opens the options on the main menu, and goes back on all other screens.
    Ref<CustomButton> optionBackCustomBtn;
    Ref<Picture> optionBackIcon;
    Asset<Sprite> back_option_override_img; // shown instead of the normal icon while the button goes back
    Ref<SceneObject> optionsNews;           // notification dot

    Ref<CustomButton> optionPanelBackCustomBtn; // closes the options panel
    Ref<SceneObject> shopButtonRect;            // invisible button on the ZC balance that opens the shop
    Ref<SceneObject> carUnlockBlockerImgGO;     // see ShowCarBlocker()
    Ref<SceneObject> optionsPanel;
    Ref<UiRect> optionsContent_Rect; // the part of the options panel that slides in
    Ref<UiGroup> optionsGroup;       // the alpha of this group is 1 while the options are open
    Ref<UiRect> leftPanel_Rect;      // the icons on the left
    Ref<SceneObject> hideablePanel;  // the whole menu without the top bar
    Ref<UiGroup> hideableGroup;
    Ref<UiRect> premiumPassContent_Rect; // contains both offers
    Ref<SceneObject> premiumPass_Obj, freeCoins_Obj;
    Ref<UiRect> premiumPass_Rect;
    Ref<Label> freeCoinReward_Text;
    Ref<UiRect> freeCoinShine_Rect;
    Ref<SceneObject> qpInfoPanel;
    Ref<UiRect> qpInfoContent_Rect;
    std::vector<Ref<UiRect>> coinStars;
    Ref<Picture> liGlow_Img;
    // The icons on the left. Each icon has an entry in all three lists.
    std::vector<Ref<SceneObject>> glowObjects, normalObjects; // shown while the icon is highlighted, and while it isn't
    std::vector<Ref<Picture>> glowImages;                     // pictures of glowObjects; they fade in

    Ref<SceneObject> upComingTournament_GO; // the whole banner
    Ref<SceneObject> tournamentDays_GO, tournamentTimer_GO;
    Ref<Label> tournamentDays_Text, upComingTournamentTimer_Text, tournamentTitle_Text, tournamentTimerTitle_Text;
    Ref<Picture> tournamentIcon_Img, swipeShine_Img, swipeFlash_Img;
};

} // namespace zento
