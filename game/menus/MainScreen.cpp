/*
 * Runs the main menu and the top bar, which also changes with the other screens. Show() fills the
 * menu from GameDataManager and then starts the tutorial, animations and offers; ShowAgain() leads
 * to the same path when the player returns, but loads the car first if there is none. While the
 * menu is active, profile changes arrive through OnProfileDetailsChange(). Screen changes arrive
 * through OnScreenChangedCallback(), which selects a view of the top bar. The chosen game mode is
 * kept in GameManager::_gameMode, and the three mode toggles only mirror it.
 */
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
#include "game/menus/MainMenu_Togglecontroller.h"
#include "game/menus/OnBoardingController.h"
#include "game/menus/PropsRotation.h"
#include "game/profile/ProfileController.h"
#include "game/shop/AdsManager.h"
#include "game/vehicle/appearance/CarMaker.h"
#include "game/vehicle/camera/LandingScreenRotation.h"

#include <algorithm>

namespace zento {

static const RegisterComponent<MainScreen> mainScreen("MainScreen");

// ---- creation and destruction ----

void MainScreen::Created() {
    Screen_Base::Created();
    CreateAnimations();
    // Added once when the screen is created, unlike the listener for the profile, which comes and
    // goes with each activation.
    if (GameManager::instance) GameManager::instance->OnScreenChange.Add(this, &MainScreen::OnScreenChangedCallback);
    ListenToGameModeToggle(singlePlayerToggle, GameMode::SINGLERACE);
    ListenToGameModeToggle(multiplayerToggle, GameMode::QUICKRACE);
    ListenToGameModeToggle(privateRaceToggle, GameMode::PRIVATERACE);
}

void MainScreen::FirstFrame() {
    // The pivot may not be available yet. Then modelRotationHandler stays null, and
    // PrepareLandingScene() asks for it again at the next Show().
    modelRotationHandler = GameManager::instance ? GameManager::instance->camPivot() : nullptr;
    UpdateGameModeToggles();
}

void MainScreen::Activated() {
    if (GameManager::instance) GameManager::instance->OnProfileDetailsChange.Add(this, &MainScreen::OnProfileDetailsChange);
}

void MainScreen::Deactivated() {
    if (!GameManager::instance) return;
    // Undoes the Add in Activated(). Without it, each new activation would register the listener
    // once more.
    GameManager::instance->OnProfileDetailsChange.Remove(this, &MainScreen::OnProfileDetailsChange);
    GameManager::instance->globalCoolDown.OnCompleteGlobalAction.Raise(true); // unlocks all buttons
}

void MainScreen::Destroyed() {
    // The timer is registered with EventTimer and not with this screen, so it has to be removed
    // explicitly.
    if (EventTimer::instance) EventTimer::instance->RemoveEvent(TimerKey(TimerEventType::UpComingTournamentTimer));
    // Hide() and GoToBackground() only pause animations; here they are stopped, because the
    // objects they animate go away with the screen.
    for (Sequence* animation : {&coinShine, &liShine_Sq, &pp_Sq, &freeCoinShine_Sq, &swipe_Sq}) animation->Stop();
}

// ---- showing and hiding the menu ----

void MainScreen::Show() {
    // The steps before Screen_Base::Show() put the menu into a clean state while it isn't shown
    // yet: old profile values are blanked, no icon glows, and ReadOffers() updates the data about
    // offers before ShowOffers() runs.
    const GameDataManager* data = GameDataManager::instance;
    UpdateGameModeToggles();
    PrepareLandingScene();
    ClearProfileDisplay();
    ShowCarBlocker(false);
    ActivateGlow(noIcon);
    ReadOffers();
    Screen_Base::Show();

    SwitchLogoToggleOn(); // after Screen_Base::Show(), because only an active toggle switches off the others in its group
    // Called directly, because the profile may have changed while the menu was inactive and not
    // listening.
    OnProfileDetailsChange();
    RequestProfileIfExperienceChanged();
    if (data && data->upComingTournamentScreen) TournamentDataUpdate();
    else SetActive(upComingTournament_GO, false);
    StartTutorial();
    RestartAnimations();
    ShowOffers();
    OpenGarageIfRequested();
    if (GameManager* game = GameManager::instance) {
        game->ShowReviewPopUpForAppLaunch();
        game->ShowReviewPopUp();
    }
    CelebrateNewPremiumPass();
    // Reset last, because PrepareLandingScene() and RequestProfileIfExperienceChanged() read it
    // during this call. The next Show() counts as a fresh opening, unless ShowAfterReturn() sets
    // the flag again.
    showAgain = false;
}

// Returns null if there is no GameManager, no landing set, or no PropsRotation on it, so callers
// have to check the result.
PropsRotation* MainScreen::LandingProps() {
    SceneObject* landingSet = GameManager::instance ? GameManager::instance->landingSetGO() : nullptr;
    return landingSet ? landingSet->Get<PropsRotation>() : nullptr;
}

void MainScreen::PrepareLandingScene() {
    if (!modelRotationHandler && GameManager::instance) modelRotationHandler = GameManager::instance->camPivot();
    constexpr float fieldOfView = 60; // degrees
    constexpr bool isAnimated = false;
    if (modelRotationHandler) modelRotationHandler->SetCameraFOV(fieldOfView, isAnimated, 0);

    PropsRotation* props = LandingProps();
    if (!props) return;
    // Props are kept only if the player returns to the menu and they are already set up. A fresh
    // opening calls InstantiateProps() even if isSetUp is true.
    const bool keepsProps = showAgain && props->isSetUp;
    if (!keepsProps) props->InstantiateProps();
}

// If no profile has been loaded, OnProfileDetailsChange() returns early and the texts stay blank
// instead of showing old values. The sliders are set without notification, so that the reset
// doesn't count as a change of value.
void MainScreen::ClearProfileDisplay() {
    for (const Ref<Label>& text : {nickNameTxt, currentLevelTxt, currentDisplayXPTxt, currentUTTxt, currentLITxt, currentQPTxt}) SetText(text, "");
    for (const Ref<Slider>& slider : levelSliders) slider->SetValueWithoutNotify(0);
}

void MainScreen::ReadOffers() {
    const GameDataManager* data = GameDataManager::instance;
    // Without game data, showPremiumPass and free_coin keep the values from the previous call.
    if (!data) return;
    const bool hasPremiumPass = data->playerData->isPremiumUser; // the player may have bought the pass after the offer was received
    showPremiumPass = data->mainMenuRewardsData.showPP && !hasPremiumPass;
    free_coin = data->mainMenuRewardsData.free_coinData;
}

// Requests the profile in two cases: the player comes from a race and this isn't a return from
// another screen, or the stored level differs from the one in the profile. For example,
// current_level 5 and xp_level 4 lead to a request even if showAgain is true.
void MainScreen::RequestProfileIfExperienceChanged() {
    const GameDataManager* data = GameDataManager::instance;
    if (!data || !data->profileDetails) return;
    const bool hasJustRaced = ManageScenes::PreviousScene == Scenes::Game_Play && !showAgain;
    const bool hasNewLevel = data->current_level != data->profileDetails->xp_level;
    if (!hasJustRaced && !hasNewLevel) return;
    if (auto* profile = FindScreen<ProfileController>(ScreenName::Profile)) profile->RefreshInBackground();
}

void MainScreen::ShowAgain(ScreenName) {
    SetMainTopBarEnum(MainTopBarEnum::DefaultView);
    const GameDataManager* data = GameDataManager::instance;
    // Without game data the car doesn't count as missing, so the menu is shown at once instead of
    // waiting for a request.
    const bool isCarMissing = data && !data->selectedCarMaker;
    if (!isCarMissing) {
        ShowAfterReturn();
        return;
    }

    // These two also run here so that the menu is already animated while the car loads. Show()
    // runs them again when the data has arrived.
    RestartAnimations();
    ShowOffers();
    ScreensManager::instance->ShowLoading(false);
    // WhileAlive ties the callback to this screen, because the reply can arrive after the menu has
    // been destroyed.
    const Action onCarLoaded = WhileAlive(this, [this] {
        ScreensManager::instance->HideLoading();
        ShowAfterReturn();
    });
    ScreensManager::instance->GetDashBoardAPIDataAndProceed(onCarLoaded);
}

void MainScreen::ShowAfterReturn() {
    // Has to be set before Show(), which reads the flag and clears it at its end.
    showAgain = true;
    Show();
    if (auto* profile = FindScreen<ProfileController>(ScreenName::Profile)) profile->RefreshIfOutdated();
}

void MainScreen::Hide(Action OnAnimComplete) {
    ActivateGlow(noIcon);
    for (Sequence* animation : {&coinShine, &liShine_Sq, &swipe_Sq, &pp_Sq}) animation->Pause();
    Screen_Base::Hide(std::move(OnAnimComplete));
    // This doesn't wait for OnAnimComplete; the props go as soon as Screen_Base::Hide() has
    // returned.
    if (PropsRotation* props = LandingProps()) props->DestroyProps();
}

// Moves the offers out at the left edge while another screen is on top. Unlike Hide(), this keeps
// the props of the landing scene.
void MainScreen::GoToBackground(ScreenName) {
    constexpr float xOutsideScreen = -200;
    SlideOffers(xOutsideScreen);
    for (Sequence* animation : {&pp_Sq, &freeCoinShine_Sq, &swipe_Sq}) animation->Pause();
}

// The first parameter names the screen to open, with ScreenName::None as the fallback. It is only
// stored here; OpenGarageIfRequested() acts on it during the next Show().
void MainScreen::OnReceiveMessage(const Parameters& _params) { deeplinkScreenName = ParameterAt(_params, 0, ScreenName::None); }

void MainScreen::OpenGarageIfRequested() {
    if (deeplinkScreenName != ScreenName::Garage_CarSelection) return;
    // Cleared before the garage opens, so that one message opens it only once and later calls of
    // Show() stay in the menu.
    deeplinkScreenName = ScreenName::None;
    OpenGarage();
}

// Starts the part of the tutorial that explains the menus, unless the player has finished it.
void MainScreen::StartTutorial() {
    const GameDataManager* data = GameDataManager::instance;
    const GameManager* game = GameManager::instance;
    // The tutorial needs the game data, the controller and the setting "Y", and it doesn't run in
    // the editor. If one of these is missing, the tutorial object is left as it is.
    const bool hasTutorial = data && game && game->onBoardingController && data->showOnBoarding == "Y" && game->PlatFormCode != PlatformTypeEnum::Editor;
    if (!hasTutorial) return;

    OnBoardingController& tutorial = *game->onBoardingController;
    const bool isComplete = data->playerData->_isOnBoardingComplete;
    // A finished tutorial is switched off here, so its object can't stay visible over the menu.
    tutorial.object.SetActive(!isComplete);
    if (isComplete) return;
    // Despite the name of the method, it receives the position of the garage button. This happens
    // before the flow starts, so that the flow can use the position.
    if (garageCustomBtn) tutorial.UpdateToRaceModeScreenRaceButtonPosition(garageCustomBtn->transform);
    tutorial.SetOnBoardingCore(OnBoardingCoreFlow::LandingScreenFlow);
}

// ---- the player's profile ----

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
    // The dots depend on the alerts in GameDataManager and not on the profile, but they are
    // updated at the same time.
    UpdateNotificationDots();
    OfferDailyReward();
}

// Accepts both cases of the letter; other values mean that there is no news.
static bool HasNews(const std::string& alert) { return alert == "Y" || alert == "y"; }

void MainScreen::UpdateNotificationDots() {
    if (!GameDataManager::instance) return;
    const AlertsData& alerts = GameDataManager::instance->_alertsData;
    if (missionsCustomToggle) missionsCustomToggle->ToggleNotificationIcon(HasNews(alerts.missions));
    if (referralCustomBtn) referralCustomBtn->ToggleNotificationIcon(HasNews(alerts.referral));
    if (spinWheelBtn) spinWheelBtn->ToggleNotificationIcon(HasNews(alerts.spinWheel));
    if (inboxCustomBtn) inboxCustomBtn->ToggleNotificationIcon(HasNews(alerts.inbox));

    // The role is worked out again from the current view. For example, in DefaultView with the
    // options open, the button goes back and shows no dot.
    const bool opensOptions = topBarView == MainTopBarEnum::DefaultView && !AreOptionsOpen();
    SetOptionsButtonRole(opensOptions ? OptionsButtonRole::OpensOptions : OptionsButtonRole::GoesBack); // this also updates the dot on the button
}

// ---- the game mode ----

void MainScreen::ListenToGameModeToggle(const Ref<CustomToggle>& toggle, GameMode mode) {
    if (!toggle) return;
    // A toggle also reports when it is switched off. Reacting to that would let the mode being
    // left replace the one just chosen.
    toggle->onValueChanged.Add(this, [this, mode](bool isOn) {
        if (isOn) ToggleGameModesIndex(int(mode));
    });
}

void MainScreen::UpdateGameModeToggles() {
    const CustomToggle* selectedToggle = nullptr;
    switch (GameManager::_gameMode) {
    case GameMode::SINGLERACE: selectedToggle = singlePlayerToggle; break;
    case GameMode::PRIVATERACE: selectedToggle = privateRaceToggle; break;
    // Quick race, tournaments and elimination share the multiplayer toggle.
    default: selectedToggle = multiplayerToggle; break;
    }
    // Setting the toggles without notification keeps ListenToGameModeToggle()'s callback from
    // running, which would log a click that the player didn't make.
    for (const Ref<CustomToggle>& toggle : {singlePlayerToggle, multiplayerToggle, privateRaceToggle})
        if (toggle) toggle->SetOnWithoutNotify(toggle.Get() == selectedToggle);
}

// For choices made in code: it accepts every mode, including tournaments and elimination, updates
// the toggles and logs nothing.
void MainScreen::ChooseGameMode(GameMode mode) {
    GameManager::_gameMode = mode;
    UpdateGameModeToggles();
}

// The index is the numeric value of a GameMode. Modes without a toggle of their own end in the
// default case, which neither changes the mode nor logs anything.
void MainScreen::ToggleGameModesIndex(int index) {
    // This is a reference, so the assignments below change GameManager::_gameMode itself.
    GameMode& currentMode = GameManager::_gameMode;
    const char* loggedName = nullptr;
    switch (GameMode(index)) {
    case GameMode::SINGLERACE:
        currentMode = GameMode::SINGLERACE;
        loggedName = "single_player";
        break;
    case GameMode::PRIVATERACE:
        currentMode = GameMode::PRIVATERACE;
        loggedName = "private_match";
        break;
    case GameMode::QUICKRACE: {
        // Tournaments and elimination belong to the multiplayer toggle as well, so switching it on
        // must not replace them. TOURNAMENTS stays TOURNAMENTS, while SINGLERACE becomes
        // QUICKRACE.
        const bool isOtherMultiplayerMode = currentMode == GameMode::TOURNAMENTS || currentMode == GameMode::ELIMINATION;
        if (!isOtherMultiplayerMode) currentMode = GameMode::QUICKRACE;
        loggedName = "global_match";
        break;
    }
    default: return;
    }
    if (GameManager::instance) GameManager::instance->FirebaseLogEvent("zen_landing_screen", loggedName, "clicked");
}

// ---- the top bar ----

// Uses SetOnWithoutNotify, because SetIsOn would lock all buttons for half a second.
void MainScreen::SwitchLogoToggleOn() {
    if (!homeLogoToggle) return;
    if (dummyToggle) dummyToggle->SetOnWithoutNotify(false); // if the logo is already on, the next line doesn't switch off dummyToggle
    homeLogoToggle->SetOnWithoutNotify(true);
    // Listeners aren't notified by the call above, so the look has to be updated by hand.
    if (auto* look = homeLogoToggle->object.Get<MainMenu_Togglecontroller>()) look->ToggleController(true);
}

void MainScreen::OnScreenChangedCallback(ScreenName topScreen) {
    // Happens at once for every screen, before the delay below.
    CloseQpInfo();
    if (topScreen == ScreenName::Garage_CarSelection) {
        SetMainTopBarEnum(MainTopBarEnum::GarageView); // without delay, because the menu's buttons would cover the garage
        return;
    }
    constexpr float delay = 0.05f; // seconds; gives the screen time to appear
    CallAfterRealTime(delay, WhileAlive(this, [this, topScreen] { UpdateTopBarFor(topScreen); }));
}

void MainScreen::UpdateTopBarFor(ScreenName topScreen) {
    // Another screen may have opened during the delay. If the shop opens and the garage follows
    // within 0.05 seconds, the garage view is set at once, and the late call for the shop ends
    // here instead of replacing it.
    const bool hasChangedAgain = ScreensManager::instance->currentScreen != topScreen;
    if (hasChangedAgain) return;
    switch (topScreen) {
    case ScreenName::MainMenu: SetMainTopBarEnum(MainTopBarEnum::DefaultView); break;
    case ScreenName::GameModesSelectionScreen: SetMainTopBarEnum(MainTopBarEnum::GameModeView); break;
    case ScreenName::ShopScreen: SetMainTopBarEnum(MainTopBarEnum::ShopView); break;
    default:
        // Takes the selection away from the logo and the other toggles in the group.
        // SetMainTopBarEnum() does this for the shop, game mode and garage views, but not for
        // popups.
        if (dummyToggle) dummyToggle->SetOn(true);
        SetMainTopBarEnum(MainTopBarEnum::PopupView);
        break;
    }
}

void MainScreen::SetMainTopBarEnum(MainTopBarEnum view) {
    // Stored because UpdateNotificationDots() needs the view later to work out the role of the
    // options button.
    topBarView = view;
    const bool isMainMenu = view == MainTopBarEnum::DefaultView;
    const bool isGarage = view == MainTopBarEnum::GarageView;
    const bool isPopup = view == MainTopBarEnum::PopupView;
    const bool isFullPage = view == MainTopBarEnum::ShopView || view == MainTopBarEnum::GameModeView;

    if (dummyToggle && (isFullPage || isGarage)) dummyToggle->SetOn(true);
    // A popup leaves these toggles as they were on the screen below: hidden over the shop, visible
    // over the main menu.
    if (!isPopup) {
        SetActive(profileCustomToggle, !isFullPage);
        SetActive(missionsCustomToggle, !isFullPage);
    }
    SetActive(hideablePanel, isMainMenu);
    if (hideableGroup) hideableGroup->SetAlpha(isMainMenu ? 1 : 0);
    SetOptionsButtonRole(isMainMenu ? OptionsButtonRole::OpensOptions : OptionsButtonRole::GoesBack);
    // Every tap counts on the way back through several screens, but a double click in the main menu opens its options only once.
    Button* button = optionBackCustomBtn ? optionBackCustomBtn->object.Get<Button>() : nullptr;
    if (button) button->takesQuickTaps = !isMainMenu;
    if (isPopup) CloseOptions();
}

void MainScreen::SetOptionsButtonRole(OptionsButtonRole role) {
    const bool opensOptions = role == OptionsButtonRole::OpensOptions;
    // Without an override sprite, the picture shows its own icon again.
    if (optionBackIcon) optionBackIcon->SetOverrideSprite(opensOptions ? nullptr : back_option_override_img.value);
    const bool hasInboxNews = GameDataManager::instance && HasNews(GameDataManager::instance->_alertsData.inbox); // the inbox is in the options
    // The dot appears only while the button leads to the options, because going back doesn't lead
    // to the inbox.
    SetActive(optionsNews, opensOptions && hasInboxNews);
}

// ---- controls that other classes use ----

SceneObject* MainScreen::GarageButton() const { return garageCustomBtn ? &garageCustomBtn->object : nullptr; }
// Like the other getters here, this returns null if the template has no such control.
SceneObject* MainScreen::RaceButton() const { return raceBtn ? &raceBtn->object : nullptr; }
SceneObject* MainScreen::OptionsButton() const { return optionBackCustomBtn ? &optionBackCustomBtn->object : nullptr; }
SceneObject* MainScreen::MultiplayerTab() const { return multiplayerToggle ? &multiplayerToggle->object : nullptr; }
void MainScreen::ShowCarBlocker(bool isShown) { SetActive(carUnlockBlockerImgGO, isShown); }

// ---- the icons on the left ----

void MainScreen::SetIconGlow(int icon, bool isGlowing) {
    // One index is used for all three lists, so the shortest one sets the limit. With 5, 5 and 4
    // entries, icon 4 is ignored. A negative index also changes nothing, which lets callers switch
    // all glows off.
    const size_t iconCount = std::min({glowObjects.size(), normalObjects.size(), glowImages.size()});
    if (icon < 0 || size_t(icon) >= iconCount) return;
    SetActive(glowObjects[size_t(icon)], isGlowing);
    SetActive(normalObjects[size_t(icon)], !isGlowing);
    Picture& glow = *glowImages[size_t(icon)];
    // The glow fades in but disappears at once. Setting alpha to 0 also makes the next fade start
    // from an invisible picture.
    if (isGlowing) TweenAlpha(glow, 1, 0.2f).InRealTime();
    else glow.SetAlpha(0);
}

void MainScreen::ActivateGlow(int index) {
    // The old icon is switched off first, so that choosing the same icon again leaves it glowing.
    SetIconGlow(selectedIndex, false);
    SetIconGlow(index, true);
    // A negative index is stored as 0. The next call then switches off icon 0, which isn't
    // glowing, so nothing visible changes.
    selectedIndex = std::max(index, 0);
}

// ---- fields and operations for templates ----

void MainScreen::Describe(Fields& fields) {
    // Templates refer to the fields and operations by the strings below, so a renamed string no
    // longer matches the templates that use it.
    Screen_Base::Describe(fields);
    fields("nickNameTxt", nickNameTxt)("currentLevelTxt", currentLevelTxt)("currentDisplayXPTxt", currentDisplayXPTxt);
    fields("currentUTTxt", currentUTTxt)("currentLITxt", currentLITxt)("currentQPTxt", currentQPTxt)("levelSliders", levelSliders);
    fields("singlePlayerToggle", singlePlayerToggle)("multiplayerToggle", multiplayerToggle)("privateRaceToggle", privateRaceToggle);
    fields("homeLogoToggle", homeLogoToggle)("dummyToggle", dummyToggle)("profileCustomToggle", profileCustomToggle);
    fields("missionsCustomToggle", missionsCustomToggle)("referralCustomBtn", referralCustomBtn)("spinWheelBtn", spinWheelBtn);
    fields("dailyRewardsBtn", dailyRewardsBtn)("inboxCustomBtn", inboxCustomBtn)("garageCustomBtn", garageCustomBtn)("raceBtn", raceBtn);
    fields("optionBackCustomBtn", optionBackCustomBtn)("optionPanelBackCustomBtn", optionPanelBackCustomBtn);
    fields("optionBackIcon", optionBackIcon)("optionsNews", optionsNews)("back_option_override_img", back_option_override_img);
    fields("shopButtonRect", shopButtonRect)("carUnlockBlockerImgGO", carUnlockBlockerImgGO);
    fields("optionsPanel", optionsPanel)("optionsContent_Rect", optionsContent_Rect)("optionsGroup", optionsGroup)("leftPanel_Rect", leftPanel_Rect);
    fields("hideablePanel", hideablePanel)("hideableGroup", hideableGroup)("premiumPassContent_Rect", premiumPassContent_Rect);
    fields("premiumPass_Rect", premiumPass_Rect)("premiumPass_Obj", premiumPass_Obj)("freeCoins_Obj", freeCoins_Obj);
    fields("freeCoinReward_Text", freeCoinReward_Text)("freeCoinShine_Rect", freeCoinShine_Rect)("qpInfoPanel", qpInfoPanel);
    fields("qpInfoContent_Rect", qpInfoContent_Rect)("coinStars", coinStars)("liGlow_Img", liGlow_Img);
    // These lists need the same order, because SetIconGlow() reads the same position in each.
    fields("glowObjects", glowObjects)("normalObjects", normalObjects)("glowImages", glowImages);
    fields("upComingTournament_GO", upComingTournament_GO)("tournamentDays_GO", tournamentDays_GO)("tournamentTimer_GO", tournamentTimer_GO);
    fields("tournamentDays_Text", tournamentDays_Text)("upComingTournamentTimer_Text", upComingTournamentTimer_Text);
    fields("tournamentTitle_Text", tournamentTitle_Text)("tournamentTimerTitle_Text", tournamentTimerTitle_Text);
    fields("tournamentIcon_Img", tournamentIcon_Img)("swipeShine_Img", swipeShine_Img)("swipeFlash_Img", swipeFlash_Img);

    // Binds an operation to this screen. The parameter is generic because the methods have
    // different signatures; ActivateGlow, for example, takes an index.
    const auto operation = [&](const char* name, auto function) { fields.Operation(name, function, this); };
    operation("OnClick_ZentoIcon", &MainScreen::OnClick_ZentoIcon);
    operation("OnClick_Profile", &MainScreen::OnClick_Profile);
    operation("OnClick_Inbox", &MainScreen::OnClick_Inbox);
    operation("OnClick_Shop", &MainScreen::OnClick_Shop);
    operation("OnClick_ShopZC", &MainScreen::OnClick_ShopZC);
    operation("OnClick_Settings", &MainScreen::OnClick_Settings);
    operation("OnClick_Missions", &MainScreen::OnClick_Missions);
    operation("OnClick_HomeIcon", &MainScreen::OnClick_HomeIcon);
    operation("OnClick_QpInfo", &MainScreen::OnClick_QpInfo);
    operation("OnClick_QpInfoCloseAction", &MainScreen::OnClick_QpInfoCloseAction);
    operation("OnClick_PremiumPassBtn", &MainScreen::OnClick_PremiumPassBtn);
    operation("OnClick_TradableCarSelection", &MainScreen::OnClick_TradableCarSelection);
    operation("OnClick_DailyLoginRewardsBtn", &MainScreen::OnClick_DailyLoginRewardsBtn);
    operation("OnClick_RaceButton", &MainScreen::OnClick_RaceButton);
    operation("OnClick_ShowRewardedAdsZc", &MainScreen::OnClick_ShowRewardedAdsZc);
    operation("OpenMainScreen", &MainScreen::OpenMainScreen);
    operation("OpenHelp", &MainScreen::OpenHelp);
    operation("OpenInbox", &MainScreen::OpenInbox);
    operation("OpenReferral", &MainScreen::OpenReferral);
    operation("OpenCommunity", &MainScreen::OpenCommunity);
    operation("OpenProfile", &MainScreen::OpenProfile);
    operation("OpenMissions", &MainScreen::OpenMissions);
    operation("OpenSpinWheel", &MainScreen::OpenSpinWheel);
    operation("OpenSettings", &MainScreen::OpenSettings);
    operation("OpenLeaderboard", &MainScreen::OpenLeaderboard);
    operation("OpenShop", &MainScreen::OpenShop);
    operation("OpenRateUs", &MainScreen::OpenRateUs);
    operation("OpenFeedBack", &MainScreen::OpenFeedBack);
    operation("OpenMyWinnings", &MainScreen::OpenMyWinnings);
    operation("OpenTournaments", &MainScreen::OpenTournaments);
    operation("OpenGarage", &MainScreen::OpenGarage);
    operation("OpenUpComingTournaments", &MainScreen::OpenUpComingTournaments);
    operation("DiscordBtnOnClick", &MainScreen::DiscordBtnOnClick);
    operation("FaceBookBtnOnClick", &MainScreen::FaceBookBtnOnClick);
    operation("TelegramBtnOnClick", &MainScreen::TelegramBtnOnClick);
    operation("TwitterBtnOnClick", &MainScreen::TwitterBtnOnClick);
    operation("OnContactButtonClick", &MainScreen::OnContactButtonClick);
    operation("OnCreditButtonClick", &MainScreen::OnCreditButtonClick);
    operation("CloseOptions", &MainScreen::CloseOptions);
    operation("CoinAnimation", &MainScreen::CoinAnimation);
    operation("Test", &MainScreen::Test);
    operation("ActivateGlow", &MainScreen::ActivateGlow);
}

} // namespace zento
