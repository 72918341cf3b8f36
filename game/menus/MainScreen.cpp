#include "game/menus/MainScreen.h"

#include "engine/ui/Slider.h"
#include "engine/ui/Toggle.h"
#include "engine/ui/UiTweens.h"
#include "game/core/EventTimer.h"
#include "game/core/GameDataManager.h"
#include "game/core/GameManager.h"
#include "game/core/ManageScenes.h"
#include "game/core/ui/CustomMenuButton.h"
#include "game/core/ui/CustomMenuToggle.h"
#include "game/core/ui/LayoutParts.h"
#include "game/core/ui/ScreensManager.h"
#include "game/economy/AdsManager.h"
#include "game/economy/ProfileController.h"
#include "game/menus/MainMenu_Togglecontroller.h"
#include "game/menus/OnBoardingController.h"
#include "game/vehicle/CarMaker.h"
#include "game/vehicle/LandingScreenRotation.h"
#include "game/world/PropsRotation.h"

#include <algorithm>

namespace zento {

static const RegisterComponent<MainScreen> mainScreen("MainScreen");

static constexpr float landingFieldOfView = 60;

PropsRotation* MainScreen::LandingProps() {
    SceneObject* set = GameManager::instance ? GameManager::instance->landingSetGO() : nullptr;
    return set ? set->Get<PropsRotation>() : nullptr;
}

// ---- life ----

void MainScreen::Created() {
    Screen_Base::Created();
    MakeLoops();
    if (GameManager::instance) GameManager::instance->OnScreenChange.Add(this, &MainScreen::OnScreenChangedCallback);
    const auto chooses = [this](const Ref<CustomToggle>& toggle, GameMode mode) {
        if (!toggle) return;
        toggle->onValueChanged.Add(this, [this, mode](bool isOn) {
            if (isOn) ToggleGameModesIndex(int(mode));
        });
    };
    chooses(singlePlayerToggle, GameMode::SINGLERACE);
    chooses(multiplayerToggle, GameMode::QUICKRACE);
    chooses(privateRaceToggle, GameMode::PRIVATERACE);
}

void MainScreen::FirstFrame() {
    modelRotationHandler = GameManager::instance ? GameManager::instance->camPivot() : nullptr;
    SelectGameMode();
}

void MainScreen::Activated() {
    if (GameManager::instance) GameManager::instance->OnProfileDetailsChange.Add(this, &MainScreen::OnProfileDetailsChange);
}

void MainScreen::Deactivated() {
    if (!GameManager::instance) return;
    GameManager::instance->OnProfileDetailsChange.Remove(this, &MainScreen::OnProfileDetailsChange);
    GameManager::instance->globalCoolDown.OnCompleteGlobalAction.Raise(true);
}

void MainScreen::Destroyed() {
    if (EventTimer::instance) EventTimer::instance->RemoveEvent(TimerKey(TimerEventType::UpComingTournamentTimer));
    for (Sequence* loop : {&coinShine, &liShine_Sq, &pp_Sq, &freeCoinShine_Sq, &swipe_Sq}) loop->Stop();
}

// Silently: the cool-down that a touch starts would hold up the next button.
void MainScreen::SelectLogo() {
    if (!homeLogoToggle) return;
    if (dummyToggle) dummyToggle->SetOnWithoutNotify(false); // the logo may be on already, and would leave it
    homeLogoToggle->SetOnWithoutNotify(true);
    if (auto* look = homeLogoToggle->object.Get<MainMenu_Togglecontroller>()) look->ToggleController(true);
}

// ---- coming and going ----

void MainScreen::Show() {
    const GameDataManager* data = GameDataManager::instance;
    GameManager* game = GameManager::instance;
    SelectGameMode();
    if (!modelRotationHandler && game) modelRotationHandler = game->camPivot();
    if (modelRotationHandler) modelRotationHandler->SetCameraFOV(landingFieldOfView, false, 0);
    if (PropsRotation* props = LandingProps(); props && !(showAgain && props->isSetUp)) props->InstantiateProps();
    for (const Ref<Label>& text : {nickNameTxt, currentLevelTxt, currentDisplayXPTxt, currentUTTxt, currentLITxt, currentQPTxt}) SetText(text, "");
    for (const Ref<Slider>& slider : levelSliders) slider->SetValueWithoutNotify(0);
    ShowCarBlocker(false);
    ActivateGlow(-1);
    if (data) {
        showPremiumPass = data->mainMenuRewardsData.showPP && !data->playerData->isPremiumUser; // it may have been bought since
        free_coin = data->mainMenuRewardsData.free_coinData;
    }
    Screen_Base::Show();
    SelectLogo(); // only now does it switch the others off
    OnProfileDetailsChange();
    const bool hasRaced = ManageScenes::PreviousScene == Scenes::Game_Play && !showAgain; // and gained experience
    if (data && data->profileDetails && (hasRaced || data->current_level != data->profileDetails->xp_level))
        if (auto* profile = FindScreen<ProfileController>(ScreenName::Profile)) profile->FetchQuietly();
    if (data && data->upComingTournamentScreen) TournamentDataUpdate();
    else SetActive(upComingTournament_GO, false);
    ShowTour();
    RestartLoops();
    ShowOffers();
    GoOnToGarage();
    if (game) {
        game->ShowReviewPopUpForAppLaunch();
        game->ShowReviewPopUp();
    }
    CelebratePremiumPass();
    showAgain = false;
}

void MainScreen::ShowAgain(ScreenName) {
    SetMainTopBarEnum(MainTopBarEnum::DefaultView);
    const auto showAsItWas = [this] {
        showAgain = true;
        Show();
        if (auto* profile = FindScreen<ProfileController>(ScreenName::Profile)) profile->CatchUp();
    };
    const GameDataManager* data = GameDataManager::instance;
    if (!data || data->selectedCarMaker) return showAsItWas();
    RestartLoops();
    ShowOffers();
    ScreensManager::instance->ShowLoading(false);
    ScreensManager::instance->GetDashBoardAPIDataAndProceed(WhileThere(this, [showAsItWas] {
        ScreensManager::instance->HideLoading();
        showAsItWas();
    }));
}

void MainScreen::Hide(Action OnAnimComplete) {
    ActivateGlow(-1);
    for (Sequence* loop : {&coinShine, &liShine_Sq, &swipe_Sq, &pp_Sq}) loop->Pause();
    Screen_Base::Hide(std::move(OnAnimComplete));
    if (PropsRotation* props = LandingProps()) props->DestroyProps();
}

void MainScreen::GoToBackground(ScreenName) {
    constexpr float outside = -200;
    SlideOffers(outside);
    for (Sequence* loop : {&pp_Sq, &freeCoinShine_Sq, &swipe_Sq}) loop->Pause();
}

void MainScreen::OnReceiveMessage(const Parameters& _params) { deeplinkScreenName = ParameterAt(_params, 0, ScreenName::None); }

void MainScreen::GoOnToGarage() {
    if (deeplinkScreenName != ScreenName::Garage_CarSelection) return;
    deeplinkScreenName = ScreenName::None;
    OpenGarage();
}

void MainScreen::ShowTour() {
    const GameDataManager* data = GameDataManager::instance;
    const GameManager* game = GameManager::instance;
    if (!data || !game || !game->onBoardingController || data->showOnBoarding != "Y" || int(game->PlatFormCode) == 0) return;
    OnBoardingController& tour = *game->onBoardingController;
    const bool isComplete = data->playerData->_isOnBoardingComplete;
    tour.object.SetActive(!isComplete);
    if (isComplete) return;
    if (garageCustomBtn) tour.UpdateToRaceModeScreenRaceButtonPosition(garageCustomBtn->transform);
    tour.SetOnBoardingCore(OnBoardingCoreFlow::LandingScreenFlow);
}

// ---- the player ----

void MainScreen::OnProfileDetailsChange() {
    const auto profile = GameDataManager::instance ? GameDataManager::instance->profileDetails : nullptr;
    if (!profile) return;
    SetText(nickNameTxt, LiteralText(profile->nickname()));
    SetText(currentLevelTxt, std::to_string(profile->xp_level));
    SetText(currentDisplayXPTxt, profile->d_xp);
    SetText(currentUTTxt, profile->zc_balance_display);
    SetText(currentLITxt, profile->li_balance_display);
    SetText(currentQPTxt, profile->qp_balance_display);
    for (const Ref<Slider>& slider : levelSliders) slider->SetValueWithoutNotify(float(profile->p_p));
    if (dailyRewardsBtn) dailyRewardsBtn->ToggleNotificationIcon(profile->show_daily_reward == "Y");
    ShowAlerts();
    OfferDailyReward();
}

static bool IsNew(const std::string& alert) { return alert == "Y" || alert == "y"; }

void MainScreen::ShowAlerts() {
    if (!GameDataManager::instance) return;
    const AlertsData& alerts = GameDataManager::instance->_alertsData;
    if (missionsCustomToggle) missionsCustomToggle->ToggleNotificationIcon(IsNew(alerts.missions));
    if (referralCustomBtn) referralCustomBtn->ToggleNotificationIcon(IsNew(alerts.referral));
    if (spinWheelBtn) spinWheelBtn->ToggleNotificationIcon(IsNew(alerts.spinWheel));
    if (inboxCustomBtn) inboxCustomBtn->ToggleNotificationIcon(IsNew(alerts.inbox));
    ShowOptionsIcon(topBarView == MainTopBarEnum::DefaultView && !AreOptionsOpen());
}

// The button is the way back elsewhere, and while the options are open.
void MainScreen::ShowOptionsIcon(bool opensOptions) {
    if (optionBackIcon) optionBackIcon->SetOverrideSprite(opensOptions ? nullptr : back_option_override_img.value);
    SetActive(optionsNews, opensOptions && GameDataManager::instance && IsNew(GameDataManager::instance->_alertsData.inbox));
}

// ---- the kind of race ----

void MainScreen::SelectGameMode() {
    const GameMode mode = GameManager::_gameMode;
    const CustomToggle* chosen = mode == GameMode::SINGLERACE    ? singlePlayerToggle.Get()
                                 : mode == GameMode::PRIVATERACE ? privateRaceToggle.Get()
                                                                 : multiplayerToggle.Get();
    for (const Ref<CustomToggle>& toggle : {singlePlayerToggle, multiplayerToggle, privateRaceToggle})
        if (toggle) toggle->SetOnWithoutNotify(toggle.Get() == chosen);
}

void MainScreen::ChooseGameMode(GameMode mode) {
    GameManager::_gameMode = mode;
    SelectGameMode();
}

void MainScreen::ToggleGameModesIndex(int index) {
    GameMode& mode = GameManager::_gameMode;
    const char* logged = nullptr;
    if (index == int(GameMode::SINGLERACE)) {
        mode = GameMode::SINGLERACE;
        logged = "single_player";
    } else if (index == int(GameMode::PRIVATERACE)) {
        mode = GameMode::PRIVATERACE;
        logged = "private_match";
    } else if (index == int(GameMode::QUICKRACE)) {
        if (mode != GameMode::TOURNAMENTS && mode != GameMode::ELIMINATION) mode = GameMode::QUICKRACE;
        logged = "global_match";
    }
    if (logged && GameManager::instance) GameManager::instance->FirebaseLogEvent("zen_landing_screen", logged, "clicked");
}

// ---- the top bar ----

void MainScreen::OnScreenChangedCallback(ScreenName topScreen) {
    CloseQpInfo();
    constexpr float settle = 0.05f;                                                                         // seconds, until the screen is there
    if (topScreen == ScreenName::Garage_CarSelection) return SetMainTopBarEnum(MainTopBarEnum::GarageView); // which the menu would show through
    CallAfterReal(settle, WhileThere(this, [this, topScreen] {
                      if (ScreensManager::instance->currentScreen != topScreen) return; // the next one tells for itself
                      switch (topScreen) {
                      case ScreenName::MainMenu: return SetMainTopBarEnum(MainTopBarEnum::DefaultView);
                      case ScreenName::GameModesSelectionScreen: return SetMainTopBarEnum(MainTopBarEnum::GameModeView);
                      case ScreenName::ShopScreen: return SetMainTopBarEnum(MainTopBarEnum::ShopView);
                      default:
                          if (dummyToggle) dummyToggle->SetOn(true);
                          SetMainTopBarEnum(MainTopBarEnum::PopupView);
                      }
                  }));
}

void MainScreen::SetMainTopBarEnum(MainTopBarEnum view) {
    topBarView = view;
    const bool isBoard = view == MainTopBarEnum::ShopView || view == MainTopBarEnum::GameModeView;
    const bool isMenu = !isBoard && view != MainTopBarEnum::PopupView && view != MainTopBarEnum::GarageView;
    if (dummyToggle && (isBoard || view == MainTopBarEnum::GarageView)) dummyToggle->SetOn(true);
    if (view != MainTopBarEnum::PopupView) {
        SetActive(profileCustomToggle, !isBoard);
        SetActive(missionsCustomToggle, !isBoard);
    }
    SetActive(hideablePanel, isMenu);
    if (hideableGroup) hideableGroup->SetAlpha(isMenu ? 1 : 0);
    ShowOptionsIcon(isMenu);
    // Every tap on the way back through several screens counts, but a double click in the menu opens its options only once.
    if (Button* button = optionBackCustomBtn ? optionBackCustomBtn->object.Get<Button>() : nullptr) button->takesQuickTaps = !isMenu;
    if (view == MainTopBarEnum::PopupView) CloseOptions();
}

SceneObject* MainScreen::GarageButton() const { return garageCustomBtn ? &garageCustomBtn->object : nullptr; }
SceneObject* MainScreen::RaceButton() const { return raceBtn ? &raceBtn->object : nullptr; }
SceneObject* MainScreen::OptionsButton() const { return optionBackCustomBtn ? &optionBackCustomBtn->object : nullptr; }
SceneObject* MainScreen::MultiplayerTab() const { return multiplayerToggle ? &multiplayerToggle->object : nullptr; }
void MainScreen::ShowCarBlocker(bool isShown) { SetActive(carUnlockBlockerImgGO, isShown); }

void MainScreen::ActivateGlow(int index) {
    const auto light = [this](int icon, bool isGlowing) {
        if (icon < 0 || icon >= int(std::min({glowObjects.size(), normalObjects.size(), glowImages.size()}))) return;
        SetActive(glowObjects[size_t(icon)], isGlowing);
        SetActive(normalObjects[size_t(icon)], !isGlowing);
        if (isGlowing) TweenAlpha(*glowImages[size_t(icon)], 1, 0.2f).InRealTime();
        else glowImages[size_t(icon)]->SetAlpha(0);
    };
    light(selectedIndex, false);
    light(index, true);
    selectedIndex = std::max(index, 0);
}

// ---- authored ----

void MainScreen::Describe(Fields& fields) {
    Screen_Base::Describe(fields);
    fields("nickNameTxt", nickNameTxt)("currentLevelTxt", currentLevelTxt)("currentDisplayXPTxt", currentDisplayXPTxt);
    fields("currentUTTxt", currentUTTxt)("currentLITxt", currentLITxt)("currentQPTxt", currentQPTxt)("levelSliders", levelSliders);
    fields("singlePlayerToggle", singlePlayerToggle)("multiplayerToggle", multiplayerToggle)("privateRaceToggle", privateRaceToggle);
    fields("homeLogoToggle", homeLogoToggle)("dummyToggle", dummyToggle)("profileCustomToggle", profileCustomToggle);
    fields("missionsCustomToggle", missionsCustomToggle)("referralCustomBtn", referralCustomBtn)("spinWheelBtn", spinWheelBtn)("dailyRewardsBtn",
                                                                                                                               dailyRewardsBtn);
    fields("inboxCustomBtn", inboxCustomBtn)("garageCustomBtn", garageCustomBtn)("raceBtn", raceBtn)("optionBackCustomBtn", optionBackCustomBtn);
    fields("optionPanelBackCustomBtn", optionPanelBackCustomBtn)("optionBackIcon", optionBackIcon)("optionsNews", optionsNews);
    fields("back_option_override_img", back_option_override_img)("shopButtonRect", shopButtonRect)("carUnlockBlockerImgGO", carUnlockBlockerImgGO);
    fields("optionsPanel", optionsPanel)("optionsContent_Rect", optionsContent_Rect)("optionsGroup", optionsGroup)("leftPanel_Rect", leftPanel_Rect);
    fields("hideablePanel", hideablePanel)("hideableGroup", hideableGroup)("premiumPassContent_Rect", premiumPassContent_Rect);
    fields("premiumPass_Rect", premiumPass_Rect)("premiumPass_Obj", premiumPass_Obj)("freeCoins_Obj", freeCoins_Obj);
    fields("freeCoinReward_Text", freeCoinReward_Text)("freeCoinShine_Rect", freeCoinShine_Rect)("qpInfoPanel", qpInfoPanel);
    fields("qpInfoContent_Rect", qpInfoContent_Rect)("coinStars", coinStars)("liGlow_Img", liGlow_Img);
    fields("glowObjects", glowObjects)("normalObjects", normalObjects)("glowImages", glowImages);
    fields("upComingTournament_GO", upComingTournament_GO)("tournamentDays_GO", tournamentDays_GO)("tournamentTimer_GO", tournamentTimer_GO);
    fields("tournamentDays_Text", tournamentDays_Text)("upComingTournamentTimer_Text", upComingTournamentTimer_Text);
    fields("tournamentTitle_Text", tournamentTitle_Text)("tournamentTimerTitle_Text", tournamentTimerTitle_Text);
    fields("tournamentIcon_Img", tournamentIcon_Img)("swipeShine_Img", swipeShine_Img)("swipeFlash_Img", swipeFlash_Img);

    using Tab = std::pair<const char*, void (MainScreen::*)(bool)>;
    for (const auto& [name, operation] :
         {Tab{"OnClick_ZentoIcon", &MainScreen::OnClick_ZentoIcon}, Tab{"OnClick_Profile", &MainScreen::OnClick_Profile},
          Tab{"OnClick_Inbox", &MainScreen::OnClick_Inbox}, Tab{"OnClick_Shop", &MainScreen::OnClick_Shop}, Tab{"OnClick_ShopZC", &MainScreen::OnClick_ShopZC},
          Tab{"OnClick_Settings", &MainScreen::OnClick_Settings}, Tab{"OnClick_Missions", &MainScreen::OnClick_Missions}})
        fields.Operation(name, operation, this);
    using Way = std::pair<const char*, void (MainScreen::*)()>;
    for (const auto& [name, operation] : {Way{"OnClick_HomeIcon", &MainScreen::OnClick_HomeIcon},
                                          Way{"OnClick_QpInfo", &MainScreen::OnClick_QpInfo},
                                          Way{"OnClick_QpInfoCloseAction", &MainScreen::OnClick_QpInfoCloseAction},
                                          Way{"OnClick_PremiumPassBtn", &MainScreen::OnClick_PremiumPassBtn},
                                          Way{"OnClick_TradableCarSelection", &MainScreen::OnClick_TradableCarSelection},
                                          Way{"OnClick_DailyLoginRewardsBtn", &MainScreen::OnClick_DailyLoginRewardsBtn},
                                          Way{"OnClick_RaceButton", &MainScreen::OnClick_RaceButton},
                                          Way{"OnClick_ShowRewardedAdsZc", &MainScreen::OnClick_ShowRewardedAdsZc},
                                          Way{"OpenMainScreen", &MainScreen::OpenMainScreen},
                                          Way{"OpenHelp", &MainScreen::OpenHelp},
                                          Way{"OpenInbox", &MainScreen::OpenInbox},
                                          Way{"OpenReferral", &MainScreen::OpenReferral},
                                          Way{"OpenCommunity", &MainScreen::OpenCommunity},
                                          Way{"OpenProfile", &MainScreen::OpenProfile},
                                          Way{"OpenMissions", &MainScreen::OpenMissions},
                                          Way{"OpenSpinWheel", &MainScreen::OpenSpinWheel},
                                          Way{"OpenSettings", &MainScreen::OpenSettings},
                                          Way{"OpenLeaderboard", &MainScreen::OpenLeaderboard},
                                          Way{"OpenShop", &MainScreen::OpenShop},
                                          Way{"OpenRateUs", &MainScreen::OpenRateUs},
                                          Way{"OpenFeedBack", &MainScreen::OpenFeedBack},
                                          Way{"OpenMyWinnings", &MainScreen::OpenMyWinnings},
                                          Way{"OpenTournaments", &MainScreen::OpenTournaments},
                                          Way{"OpenGarage", &MainScreen::OpenGarage},
                                          Way{"OpenUpComingTournaments", &MainScreen::OpenUpComingTournaments},
                                          Way{"DiscordBtnOnClick", &MainScreen::DiscordBtnOnClick},
                                          Way{"FaceBookBtnOnClick", &MainScreen::FaceBookBtnOnClick},
                                          Way{"TelegramBtnOnClick", &MainScreen::TelegramBtnOnClick},
                                          Way{"TwitterBtnOnClick", &MainScreen::TwitterBtnOnClick},
                                          Way{"OnContactButtonClick", &MainScreen::OnContactButtonClick},
                                          Way{"OnCreditButtonClick", &MainScreen::OnCreditButtonClick},
                                          Way{"CloseOptions", &MainScreen::CloseOptions},
                                          Way{"CoinAnimation", &MainScreen::CoinAnimation},
                                          Way{"Test", &MainScreen::Test}})
        fields.Operation(name, operation, this);
    fields.Operation("ActivateGlow", &MainScreen::ActivateGlow, this);
}

} // namespace zento
