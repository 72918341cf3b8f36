/*
 * Turns presses on the main menu into open screens, web links and analytics events. Top bar
 * toggles go through OpenFromToggle() and plain buttons through OpenFromButton(); both ask
 * OpenIfAvailable() to show the screen and then log the click. Handlers that need more do it
 * around that call: they clear an alert, send guests to a sign-in prompt, or set the shared game
 * mode before the next screen opens. The options and QP panels aren't separate screens but parts
 * of this one that slide in and out, so the back key has to close them here.
 */
#include "engine/device/Device.h"
#include "engine/net/Http.h"
#include "engine/ui/UiTweens.h"
#include "game/core/GameDataManager.h"
#include "game/core/GameManager.h"
#include "game/core/audio/AudioManager.h"
#include "game/core/ui/CustomButton.h"
#include "game/core/ui/CustomMenuToggle.h"
#include "game/core/ui/LayoutParts.h"
#include "game/core/ui/PopupManager.h"
#include "game/core/ui/ScreensManager.h"
#include "game/garage/NewerCar.h"
#include "game/menus/GuestGate.h"
#include "game/menus/MainScreen.h"
#include "game/online/config/GameConfigSO.h"
#include "game/online/config/SupportMail.h"
#include "game/shop/AdsManager.h"

// The buttons of the main menu, and the screens and links that they open.
namespace zento {

// The button comes first and the event second, because the event is usually the default one.
// Nothing is logged while there is no GameManager.
static void LogClick(const char* button, const char* event = "zen_landing_screen") {
    if (GameManager::instance) GameManager::instance->FirebaseLogEvent(event, button, "clicked");
}
// Returns a reference on purpose: the handlers below write "N" through it into the data that
// GameDataManager holds. With a copy, those writes would be lost.
static AlertsData& Alerts() { return GameDataManager::instance->_alertsData; }

bool MainScreen::OpenIfAvailable(ScreenName screen) {
    if (!ScreensManager::instance->CanOpen(screen)) return false;
    ScreensManager::instance->ShowScreen(screen);
    return true;
}

// ---- the top bar ----

void MainScreen::OpenFromToggle(bool isOn, ScreenName screen, SoundType sound, const char* loggedName) {
    // A toggle can be switched on while its screen is already in front. Such a call must not play
    // the sound, open the screen or log a click again.
    const bool isOpen = ScreensManager::instance->currentScreen == screen;
    if (!isOn || isOpen) return;
    PlaySfx(sound);
    const bool hasOpened = OpenIfAvailable(screen);
    // The pressed toggle is on by now, although no screen has opened. Switching the logo toggle on
    // makes the top bar show the main menu as open again.
    if (!hasOpened) SwitchLogoToggleOn();
    if (loggedName) LogClick(loggedName);
}

void MainScreen::OnClick_ZentoIcon(bool isOn) {
    ScreensManager& screens = *ScreensManager::instance;
    if (!isOn || screens.currentScreen == ScreenName::MainMenu) return;
    PlaySfx(SoundType::PopupOpen);
    // The garage can still be active while another screen is in front of it, so comparing
    // currentScreen with Garage_CarSelection wouldn't be enough. If it is active, LeaveGarage()
    // must run, because the garage scene has to be left as well; closing the screens alone would
    // keep the camera and the scenery as the garage needs them.
    const Screen_Base* garage = screens.GetScreen(ScreenName::Garage_CarSelection);
    const bool isInGarage = garage && garage->isActive;
    if (isInGarage) LeaveGarage();
    else screens.CloseScreensTill(ScreenName::MainMenu, false);
}

void MainScreen::OnClick_HomeIcon() {
    if (ScreensManager::instance->currentScreen != ScreenName::MainMenu) {
        PlaySfx(SoundType::PopupOpen);
        ScreensManager::instance->ManualDeviceBack();
    } else if (AreOptionsOpen()) {
        CloseOptions();
    } else {
        OpenOptions();
    }
}

void MainScreen::OnClick_Profile(bool isOn) { OpenFromToggle(isOn, ScreenName::Profile, SoundType::ButtonClick_Light, "player_profile"); }
void MainScreen::OnClick_Settings(bool isOn) { OpenFromToggle(isOn, ScreenName::Settings, SoundType::BottomButtonClick, "settings"); }
void MainScreen::OnClick_Shop(bool isOn) { OpenFromToggle(isOn, ScreenName::ShopScreen, SoundType::PopupOpen, nullptr); }

void MainScreen::OnClick_Inbox(bool isOn) {
    // OpenFromToggle() makes the same check, but its early return isn't visible here. Without this
    // line, switching the toggle off would also clear the alert. OnClick_Missions() follows the
    // same pattern.
    if (!isOn || ScreensManager::instance->currentScreen == ScreenName::Inbox) return;
    OpenFromToggle(isOn, ScreenName::Inbox, SoundType::None, "inbox");
    Alerts().inbox = "N";
}

void MainScreen::OnClick_Missions(bool isOn) {
    if (!isOn || ScreensManager::instance->currentScreen == ScreenName::Missions) return;
    OpenFromToggle(isOn, ScreenName::Missions, SoundType::ButtonClick_Light, "missions");
    Alerts().missions = "N";
}

void MainScreen::OnClick_ShopZC(bool isOn) {
    // Checked before anything else, so that a toggle being switched off neither closes the options
    // nor sends a section to the shop.
    if (!isOn || ScreensManager::instance->currentScreen == ScreenName::ShopScreen) return;
    CloseOptions();
    constexpr int zcSection = 6;
    // The section goes to the shop before the shop is shown, so that it is known when the screen
    // opens.
    ScreensManager::instance->SendMessageToScreen(ScreenName::ShopScreen, {zcSection});
    OpenFromToggle(isOn, ScreenName::ShopScreen, SoundType::ButtonClick_Light, "store");
}

// ---- the explanation of QP ----

static constexpr float qpInfoSlideSeconds = 0.2f;

void MainScreen::OnClick_QpInfo() {
    SetActive(qpInfoPanel, true);
    // Without the sliding part, the panel simply appears, with no animation.
    if (!qpInfoContent_Rect) return;
    Tweens::StopTweensOf(*qpInfoContent_Rect); // the panel may be closing
    TweenAnchoredPosition(*qpInfoContent_Rect, Axis::Y, 0, qpInfoSlideSeconds).InRealTime();
}

void MainScreen::OnClick_QpInfoCloseAction() {
    if (!qpInfoContent_Rect) return;
    constexpr float yAboveScreen = 300;
    // The panel is deactivated only after the slide, as it would otherwise vanish at once.
    // IsQpInfoOpen() therefore stays true for the 0.2 seconds of the slide. The callback uses this
    // screen, which a race can destroy in the meantime, hence WhileAlive.
    const auto hidePanel = WhileAlive(this, [this] { SetActive(qpInfoPanel, false); });
    TweenAnchoredPosition(*qpInfoContent_Rect, Axis::Y, yAboveScreen, qpInfoSlideSeconds).InRealTime().Then(hidePanel);
}

bool MainScreen::IsQpInfoOpen() const { return qpInfoPanel && qpInfoPanel->IsActive(); }

bool MainScreen::CloseQpInfo() {
    if (!IsQpInfoOpen()) return false;
    OnClick_QpInfoCloseAction();
    return true;
}

// ---- buttons that open a screen ----

void MainScreen::OpenFromButton(SoundType sound, ScreenName screen, const char* loggedName) {
    PlaySfx(sound);
    // The result is ignored: the click is logged even if the screen can't be opened.
    OpenIfAvailable(screen);
    LogClick(loggedName);
}

// The next three functions switch on a toggle of the top bar. The toggle then opens the screen.
void MainScreen::OpenMainScreen() {
    if (homeLogoToggle) homeLogoToggle->SetIsOn(true);
}
void MainScreen::OpenProfile() {
    if (profileCustomToggle) profileCustomToggle->SetIsOn(true);
}
void MainScreen::OpenMissions() {
    if (missionsCustomToggle) missionsCustomToggle->SetIsOn(true);
}

void MainScreen::OpenShop() { OpenIfAvailable(ScreenName::ShopScreen); }
void MainScreen::ShowPremiumPassRewardScreen() { OpenIfAvailable(ScreenName::PremiumPassRewardScreen); }
void MainScreen::Test() { OpenIfAvailable(ScreenName::PlayerLevelUpgradeScreen); }

void MainScreen::OpenHelp() { OpenFromButton(SoundType::ButtonClick_Light, ScreenName::Help, "help"); }
void MainScreen::OpenSettings() { OpenFromButton(SoundType::BottomButtonClick, ScreenName::Settings, "settings"); }
void MainScreen::OpenFeedBack() { OpenFromButton(SoundType::BottomButtonClick, ScreenName::FeedBackPopUp, "feedback"); }
void MainScreen::OpenMyWinnings() { OpenFromButton(SoundType::BottomButtonClick, ScreenName::MyWinningScreen, "race_history"); }
void MainScreen::OpenCommunity() { OpenFromButton(SoundType::ButtonClick_Light, ScreenName::CommunityPopup, "community"); }
void MainScreen::OnClick_DailyLoginRewardsBtn() { OpenFromButton(SoundType::ButtonClick_Light, ScreenName::DailyLoginRewards, "daily_login_rewards"); }
void MainScreen::OnClick_PremiumPassBtn() { OpenFromButton(SoundType::PremiumPackBtnClick, ScreenName::PremiumPassPopUp, "premium_pass"); }

void MainScreen::OpenInbox() {
    OpenFromButton(SoundType::ButtonClick_Light, ScreenName::Inbox, "inbox");
    Alerts().inbox = "N";
}
void MainScreen::OpenReferral() {
    OpenFromButton(SoundType::ButtonClick_Light, ScreenName::ReferralPopup, "refer_earned");
    Alerts().referral = "N";
}
void MainScreen::OpenSpinWheel() {
    OpenFromButton(SoundType::ButtonClick_Light, ScreenName::SpinWheelPopup, "spinwheel");
    Alerts().spinWheel = "N";
}

void MainScreen::OpenLeaderboard() {
    if (IsGuest()) {
        CloseOptions();
        ActivateGlow(noIcon); // the leaderboard doesn't open, so its icon must not stay highlighted
        // After OK, the player is taken to the main menu. The empty onRegistered means that
        // registering doesn't open the leaderboard; the player has to press the button again.
        AskGuestToSignIn(this, {.subject = "Leaderboard are",
                                .loggedOnOk = {"leaderboard", "mainscreen_clicked"},
                                .loggedOnSignIn = {"leaderboard", "mainscreen_verify_account"},
                                .okAction = [this] { OpenMainScreen(); },
                                .onRegistered = [] {}});
        return;
    }
    // Set before the screen opens, so that the leaderboard finds this mode when it is shown.
    GameManager::instance->leaderBoardModeType = 1;
    OpenFromButton(SoundType::ButtonClick_Light, ScreenName::LeaderBoard, "leaderboard");
}

void MainScreen::OnClick_TradableCarSelection() {
    if (!IsGuest()) {
        LogClick("tradable", "zen_garage");
        return;
    }
    AskGuestToSignIn(this,
                     {.subject = "Tradable car selection", .loggedOnOk = {"tradable_cars", "clicked"}, .loggedOnSignIn = {"tradable_cars", "verify_account"}});
}

// ---- races ----

void MainScreen::OpenTournaments() {
    // Guests are dealt with before the car check, so they get the sign-in prompt whatever car they
    // have selected.
    if (IsGuest()) {
        LogClick("tournaments", "zen_guest");
        AskGuestToSignInForTournaments();
        return;
    }
    if (!RequireSupportedCar()) return;
    // The mode is shared with the next screen and must be set before that screen opens.
    GameManager::_gameMode = GameMode::TOURNAMENTS;
    OpenFromButton(SoundType::RaceButtonClick, ScreenName::GameModesSelectionScreen, "tournaments");
}

void MainScreen::AskGuestToSignInForTournaments() {
    // Once registered, the player goes on to the tournaments by the same route as a press on the
    // banner.
    const Action openTournaments = [this] { OpenUpComingTournaments(); };
    AskGuestToSignIn(this, {.subject = "Tournaments are", .loggedOnSignIn = {"mainscreen_tournament", "verify_account"}, .onRegistered = openTournaments});
}

void MainScreen::OnClick_RaceButton() {
    if (!RequireSupportedCar()) return;
    ShowInterstitialAd();
    // This check comes after the advertisement, so a press while the selection screen is open can
    // still request one, but doesn't change the game mode.
    if (ScreensManager::instance->currentScreen == ScreenName::GameModesSelectionScreen) return;
    // In all other modes, the MULTIPLAYER toggle is on, so GameModesSelections must open with the quick race.
    GameMode& mode = GameManager::_gameMode;
    const bool isOnOwnToggle = mode == GameMode::SINGLERACE || mode == GameMode::PRIVATERACE;
    // The variable mode is a reference, so this changes GameManager::_gameMode itself. For
    // example, TOURNAMENTS, left over from OpenTournaments(), becomes QUICKRACE here, while
    // PRIVATERACE stays as it is.
    if (!isOnOwnToggle) mode = GameMode::QUICKRACE;
    OpenFromButton(SoundType::RaceButtonClick, ScreenName::GameModesSelectionScreen, "race");
}

// ---- the back key ----

void MainScreen::DeviceBack() {
    // One press closes one thing: first the options, then the QP panel, and only with both closed
    // does the game ask about quitting. A panel that is still sliding out counts as open, so a
    // quick second press doesn't bring up the quit question.
    if (AreOptionsOpen()) {
        CloseOptions();
        return;
    }
    if (IsQpInfoOpen()) {
        CloseQpInfo();
        return;
    }
    const auto quit = [] { GameManager::instance->QuitApplication(); };
    PopupManager::instance->ShowPopup("Are you sure you want to quit the game?", "QUIT GAME", "YES", "NO", false, quit);
}

// ---- the options panel ----

static constexpr Vector2 leftOfScreen{-600, 0}; // position of the options or of the icons on the left while they are hidden

// The exact comparison works because the code here sets the alpha straight to 0 or 1 and doesn't
// fade it.
bool MainScreen::AreOptionsOpen() const { return optionsGroup && optionsGroup->GetAlpha() == 1; }

void MainScreen::SlideLeftPanel(Vector2 position, float seconds) {
    if (!leftPanel_Rect) return;
    Tweens::StopTweensOf(*leftPanel_Rect); // the icons may still be sliding in the other direction
    TweenAnchoredPosition(*leftPanel_Rect, position, seconds).InRealTime();
}

void MainScreen::OpenOptions() {
    // All three parts are checked before anything changes. CloseOptions() and OnOptionsClosed()
    // rely on this, as they use the content and the group without checking them again.
    if (!optionsPanel || !optionsContent_Rect || !optionsGroup) return;
    constexpr float slideSeconds = 0.5f;
    SetOptionsButtonRole(OptionsButtonRole::GoesBack);
    // The icons and the options trade places: the icons move to x = -600 while the options come in
    // from there.
    SlideLeftPanel(leftOfScreen, slideSeconds);
    optionsPanel->SetActive(true);
    // Set at the start of the slide, so that the options count as open at once and can be closed
    // while they are still moving.
    optionsGroup->SetAlpha(1);
    ScreensManager::instance->Toggle_FloaterIcon_ShowHide(false);
    Tweens::StopTweensOf(*optionsContent_Rect);
    // The close button appears only when the panel has arrived.
    const auto showCloseButton = WhileAlive(this, [this] { SetActive(optionPanelBackCustomBtn, true); });
    TweenAnchoredPosition(*optionsContent_Rect, {}, slideSeconds).InRealTime().Then(showCloseButton);
}

void MainScreen::CloseOptions() {
    if (!AreOptionsOpen()) return;
    constexpr float slideSeconds = 0.25f;
    SetActive(optionPanelBackCustomBtn, false);
    // In the other layouts, the first button of the top bar must keep going back. CloseOptions()
    // can run there too, for example through OnClick_ShopZC().
    if (topBarView == MainTopBarEnum::DefaultView) SetOptionsButtonRole(OptionsButtonRole::OpensOptions);
    Tweens::StopTweensOf(*optionsContent_Rect);
    const auto onClosed = WhileAlive(this, [this] { OnOptionsClosed(); });
    TweenAnchoredPosition(*optionsContent_Rect, leftOfScreen, slideSeconds).InRealTime().Then(onClosed);
    SlideLeftPanel({}, slideSeconds);
}

void MainScreen::OnOptionsClosed() {
    // From here on, AreOptionsOpen() returns false. During the 0.25 seconds of the slide it was
    // still true, so another call of CloseOptions() in that time just starts the slide anew.
    optionsGroup->SetAlpha(0);
    SetActive(optionsPanel, false);
    ScreensManager::instance->Toggle_FloaterIcon_ShowHide(true);
}

// ---- links ----

void MainScreen::CloseOptionsAndOpenLink(const std::string& address, const char* loggedEvent, const char* loggedName) {
    CloseOptions();
    Device::OpenUrl(address);
    // LogClick() takes the button before the event, the reverse of this function's own order.
    LogClick(loggedName, loggedEvent);
}

static const CommunityApiContent& Community() { return GameDataManager::instance->gameData->communityApiContent; }
void MainScreen::DiscordBtnOnClick() { CloseOptionsAndOpenLink(Community().d_url, "zen_community", "discord"); }
void MainScreen::FaceBookBtnOnClick() { CloseOptionsAndOpenLink(Community().f_url, "zen_community", "facebook"); }
void MainScreen::TelegramBtnOnClick() { CloseOptionsAndOpenLink(Community().in_url, "zen_community", "instagram"); }
void MainScreen::TwitterBtnOnClick() { CloseOptionsAndOpenLink(Community().t_url, "zen_community", "twitter"); }

void MainScreen::OnCreditButtonClick() {
    PlaySfx(SoundType::ButtonClick_Settings);
    CloseOptionsAndOpenLink(GameDataManager::instance->gameData->settingApiContent.credits_url, "zen_settings", "credits");
}

void MainScreen::OnContactButtonClick() {
    PlaySfx(SoundType::ButtonClick_Settings);
    // The id becomes part of an address, where characters such as & or a space would have a
    // meaning of their own, so it must be escaped first.
    const std::string escapedPlayerId = UrlEncode(GameDataManager::instance->Gid());
    CloseOptionsAndOpenLink(SupportMailUrl("ZENTO version", escapedPlayerId), "zen_settings", "contact_us");
}

void MainScreen::OpenRateUs() {
    PlaySfx(SoundType::BottomButtonClick);
    Device::OpenUrl(GameConfigSO::Instance().StorePageUrl());
    // Logged under the default event of the landing screen, unlike the links above, which name
    // their own event.
    LogClick("rate_us");
}

} // namespace zento
