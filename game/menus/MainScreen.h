#pragma once
#include "engine/time/Tween.h"
#include "engine/ui/Sprite.h"
#include "game/core/audio/SoundType.h"
#include "game/core/ManageScenes.h"
#include "game/core/audio/BGMGroupMixer.h"
#include "game/core/ui/Screen_Base.h"
#include "game/online/records/AssetType.h"
#include "game/online/records/DashboardRecords.h"

namespace zento {

enum class GameMode : int;
class CustomButton;
class CustomMenuButton;
class CustomMenuToggle;
class CustomToggle;
class LandingScreenRotation;
class PropsRotation;

// What the menu's top bar shows, by the screen that is on top.
enum class MainTopBarEnum : int { DefaultView = 0, GarageView = 1, ShopView = 2, GameModeView = 3, PopupView = 4 };

// The menu that a player comes home to: the car on the quay, and the ways to everything else. Its source is split by
// areas: MainScreen.cpp, and beside it Ways (buttons and links), Offers, Garage and Tournament.
class MainScreen : public Screen_Base {
public:
    bool showAgain = false; // this show is a return; the landing set is as it was
    bool showPremiumPass = false;
    FreeCoinsReward free_coin;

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
    void OnReceiveMessage(const Parameters& _params) override; // [ScreenName]: where to go on to when it is shown next
    void Describe(Fields& fields) override;

    MainTopBarEnum GetMainTopBarEnum() const { return topBarView; }
    bool HasOpenPanel() const { return AreOptionsOpen() || IsQpInfoOpen(); } // over the menu
    void SetMainTopBarEnum(MainTopBarEnum view);
    SceneObject* GarageButton() const; // the tour points at them
    SceneObject* RaceButton() const;
    SceneObject* OptionsButton() const;
    SceneObject* ShopButton() const { return shopButtonRect; }
    SceneObject* MultiplayerTab() const;
    void ChooseGameMode(GameMode mode);
    void ShowCarBlocker(bool isShown); // over the car, while it must not be touched

    // ---- the ways on ----
    void OnClick_ZentoIcon(bool isOn);
    void OnClick_HomeIcon();
    void OnClick_Profile(bool isOn);
    void OnClick_Inbox(bool isOn);
    void OnClick_Shop(bool isOn);
    void OnClick_ShopZC(bool isOn);
    void OnClick_Settings(bool isOn);
    void OnClick_Missions(bool isOn);
    void OnClick_QpInfo();
    void OnClick_QpInfoCloseAction();
    bool CloseQpInfo(); // false: it is not open
    void OnClick_TradableCarSelection();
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
    void OpenMyWinnings();
    void Test();
    void OpenTournaments();
    void DiscordBtnOnClick();
    void FaceBookBtnOnClick();
    void TelegramBtnOnClick();
    void TwitterBtnOnClick();
    void OnContactButtonClick();
    void OnCreditButtonClick();
    void ActivateGlow(int index);
    void CloseOptions();

    // ---- offers ----
    void OnClick_ShowRewardedAdsZc();
    void CoinAnimation();
    void ShowPremiumPassRewardScreen();
    void CelebratePremiumPass(); // when it was got since the last show
    void OfferDailyReward();     // once a day

    // ---- the garage, see MainScreenGarage.cpp ----
    void OpenGarage();
    void LoadGarageSceneAndShow(AssetType requiresType);
    void OnChangeScene(Scenes sceneIndex);
    void LeaveGarage(); // back to the menu, also from one that could not be shown

    // ---- the tournament that is announced ----
    static void StoreUpcomingTournament(const Value& tournament); // of the dashboard
    void TournamentDataUpdate();
    void DoDelayTournamentEventsTimer();
    void OpenUpComingTournaments();

private:
    void SelectLogo();
    void SelectGameMode();
    void ToggleGameModesIndex(int index);
    void OnProfileDetailsChange();
    void OnScreenChangedCallback(ScreenName topScreen);
    void ShowAlerts();
    void ShowOptionsIcon(bool opensOptions);
    void ShowTour();
    void GoOnToGarage();
    static PropsRotation* LandingProps();

    bool Open(ScreenName screen); // false: there is no such screen
    void OpenWith(SoundType sound, ScreenName screen, const char* logged);
    void OpenFromTab(bool isOn, ScreenName screen, SoundType sound, const char* logged);
    void ShowTournamentGate();
    void OpenOptions();
    void SlideLeftPanel(Vector2 place, float seconds);
    bool AreOptionsOpen() const;
    bool IsQpInfoOpen() const;
    void OpenLink(const std::string& address, const char* event, const char* logged);

    void MakeLoops();
    void RestartLoops();
    void ShowOffers();
    void SlideOffers(float x);

    void OnGarageSetLoaded(AssetType requiresType);
    void OnGarageSceneFailed(AssetType requiresType, const std::string& message);
    void OnBackFromGarage();

    void ShowTournamentDays(const UTour& tournament);
    void CountDownToTournament(int duration);
    void OnTournamentTimeOver();
    void FetchNextTournament(int eventOver);
    void ShowTournamentPicture(const std::string& address);

    MainTopBarEnum topBarView = MainTopBarEnum::DefaultView;
    ScreenName deeplinkScreenName = ScreenName::None;
    int selectedIndex = 0;                                          // of the icon that glows
    int tournamentOver = 0;                                         // after which the next one was asked for
    static inline std::optional<std::pair<int, bool>> knownPremium; // the account that was shown last, also before a race, and whether it had the pass
    Ref<LandingScreenRotation> modelRotationHandler;
    Sequence coinShine, liShine_Sq, pp_Sq, freeCoinShine_Sq, swipe_Sq; // endless

    // ---- authored ----
    Ref<Label> nickNameTxt, currentLevelTxt, currentDisplayXPTxt, currentUTTxt, currentLITxt, currentQPTxt;
    std::vector<Ref<Slider>> levelSliders;
    Ref<CustomToggle> singlePlayerToggle, multiplayerToggle, privateRaceToggle;
    Ref<CustomToggle> homeLogoToggle;
    Ref<Toggle> dummyToggle; // on while none of the top bar's own is
    Ref<CustomMenuToggle> profileCustomToggle, missionsCustomToggle;
    Ref<CustomMenuButton> referralCustomBtn, spinWheelBtn, inboxCustomBtn, dailyRewardsBtn;
    Ref<CustomButton> garageCustomBtn, raceBtn, optionBackCustomBtn, optionPanelBackCustomBtn;
    Ref<Picture> optionBackIcon;
    Ref<SceneObject> optionsNews; // the dot on that button
    Asset<Sprite> back_option_override_img;
    Ref<SceneObject> shopButtonRect, carUnlockBlockerImgGO;
    Ref<SceneObject> optionsPanel;
    Ref<UiRect> optionsContent_Rect;
    Ref<UiGroup> optionsGroup;
    Ref<UiRect> leftPanel_Rect;
    Ref<SceneObject> hideablePanel; // all but the top bar
    Ref<UiGroup> hideableGroup;
    Ref<UiRect> premiumPassContent_Rect, premiumPass_Rect;
    Ref<SceneObject> premiumPass_Obj, freeCoins_Obj;
    Ref<Label> freeCoinReward_Text;
    Ref<UiRect> freeCoinShine_Rect;
    Ref<SceneObject> qpInfoPanel;
    Ref<UiRect> qpInfoContent_Rect;
    std::vector<Ref<UiRect>> coinStars;
    Ref<Picture> liGlow_Img;
    std::vector<Ref<SceneObject>> glowObjects, normalObjects;
    std::vector<Ref<Picture>> glowImages;

    Ref<SceneObject> upComingTournament_GO, tournamentDays_GO, tournamentTimer_GO;
    Ref<Label> tournamentDays_Text, upComingTournamentTimer_Text, tournamentTitle_Text, tournamentTimerTitle_Text;
    Ref<Picture> tournamentIcon_Img, swipeShine_Img, swipeFlash_Img;
};

} // namespace zento
