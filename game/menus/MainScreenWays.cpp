/*
 * Handles the buttons, tabs and links of the main menu, and slides its options and info panels in
 * and out. Tabs go through OpenFromTab and plain buttons mostly through OpenWith; both rely on
 * Open, which asks ScreensManager whether the screen may be shown. Some handlers first stop guests
 * or players without a supported car, and some clear an alert flag in the shared GameDataManager.
 * The options panel counts as open by the alpha of its group, which the home button, the back key
 * and CloseOptions all consult.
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
#include "game/economy/AdsManager.h"
#include "game/garage/NewerCar.h"
#include "game/menus/GuestGate.h"
#include "game/menus/MainScreen.h"
#include "game/online/config/GameConfigSO.h"
#include "game/online/config/SupportMail.h"

// The buttons of the main menu and where they lead.
namespace zento {

static void LogClick(const char* what, const char* event = "zen_landing_screen") {
    if (GameManager::instance) GameManager::instance->FirebaseLogEvent(event, what, "clicked");
}
// Returns a reference, so the handlers that write "N" change the shared alerts and not a copy.
static AlertsData& Alerts() { return GameDataManager::instance->_alertsData; }

// Returns false, with nothing shown, if the screen cannot be opened now. OpenFromTab uses the
// result to put the tab selection right.
bool MainScreen::Open(ScreenName screen) {
    if (!ScreensManager::instance->CanOpen(screen)) return false;
    ScreensManager::instance->ShowScreen(screen);
    return true;
}

// Ignores a tab that is being switched off and a tab whose screen is already showing. If the
// screen cannot be opened, the logo is selected again, so that the tab does not stay lit without
// its screen. The click is logged in either case, unless logged is null.
void MainScreen::OpenFromTab(bool isOn, ScreenName screen, SoundType sound, const char* logged) {
    if (!isOn || ScreensManager::instance->currentScreen == screen) return;
    PlaySfx(sound);
    if (!Open(screen)) SelectLogo();
    if (logged) LogClick(logged);
}

// ---- the top bar ----

void MainScreen::OnClick_ZentoIcon(bool isOn) {
    ScreensManager& screens = *ScreensManager::instance;
    if (!isOn || screens.currentScreen == ScreenName::MainMenu) return;
    PlaySfx(SoundType::PopupOpen);
    const Screen_Base* garage = screens.GetScreen(ScreenName::Garage_CarSelection);
    // An active garage is left through its own method; the other screens are simply closed down to
    // the main menu.
    if (garage && garage->isActive) return LeaveGarage();
    screens.CloseScreensTill(ScreenName::MainMenu, false);
}

// One button with three meanings: it goes back on any other screen, and on the main menu it opens
// or closes the options.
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

void MainScreen::OnClick_Profile(bool isOn) { OpenFromTab(isOn, ScreenName::Profile, SoundType::ButtonClick_Light, "player_profile"); }
void MainScreen::OnClick_Settings(bool isOn) { OpenFromTab(isOn, ScreenName::Settings, SoundType::BottomButtonClick, "settings"); }
void MainScreen::OnClick_Shop(bool isOn) { OpenFromTab(isOn, ScreenName::ShopScreen, SoundType::PopupOpen, nullptr); }
void MainScreen::OnClick_Inbox(bool isOn) {
    // OpenFromTab makes the same test, but it is needed here too: without it, switching the tab
    // off would also clear the alert.
    if (!isOn || ScreensManager::instance->currentScreen == ScreenName::Inbox) return;
    OpenFromTab(isOn, ScreenName::Inbox, SoundType::None, "inbox");
    Alerts().inbox = "N";
}
void MainScreen::OnClick_Missions(bool isOn) {
    // As for the inbox, this keeps the alert from being cleared when the tab is switched off.
    if (!isOn || ScreensManager::instance->currentScreen == ScreenName::Missions) return;
    OpenFromTab(isOn, ScreenName::Missions, SoundType::ButtonClick_Light, "missions");
    Alerts().missions = "N";
}

void MainScreen::OnClick_ShopZC(bool isOn) {
    // Tested first, so that a tab being switched off neither closes the options nor sends the shop
    // a message.
    if (!isOn || ScreensManager::instance->currentScreen == ScreenName::ShopScreen) return;
    CloseOptions();
    constexpr int sectionOfZC = 6;
    ScreensManager::instance->SendMessageToScreen(ScreenName::ShopScreen, {sectionOfZC});
    OpenFromTab(isOn, ScreenName::ShopScreen, SoundType::ButtonClick_Light, "store");
}

static constexpr float qpInfoSlide = 0.2f, qpInfoOutside = 300;

void MainScreen::OnClick_QpInfo() {
    SetActive(qpInfoPanel, true);
    if (!qpInfoContent_Rect) return;
    Tweens::StopTweensOf(*qpInfoContent_Rect); // it may just be closing
    TweenAnchoredPosition(*qpInfoContent_Rect, Axis::Y, 0, qpInfoSlide).InRealTime();
}
// The panel is deactivated only when the slide has ended; otherwise the content would vanish at
// once instead of moving out.
void MainScreen::OnClick_QpInfoCloseAction() {
    if (!qpInfoContent_Rect) return;
    TweenAnchoredPosition(*qpInfoContent_Rect, Axis::Y, qpInfoOutside, qpInfoSlide).InRealTime().Then(WhileAlive(this, [this] {
        SetActive(qpInfoPanel, false);
    }));
}

// Returns true if there was a panel to close, which tells DeviceBack that the key press has been
// used.
bool MainScreen::CloseQpInfo() {
    if (!IsQpInfoOpen()) return false;
    OnClick_QpInfoCloseAction();
    return true;
}

// ---- screens ----

void MainScreen::OpenMainScreen() {
    // Switches the toggle on instead of calling Open, so the tab is lit as if the player had
    // chosen it. OpenProfile and OpenMissions work the same way.
    if (homeLogoToggle) homeLogoToggle->SetIsOn(true);
}
void MainScreen::OpenProfile() {
    if (profileCustomToggle) profileCustomToggle->SetIsOn(true);
}
void MainScreen::OpenMissions() {
    if (missionsCustomToggle) missionsCustomToggle->SetIsOn(true);
}
void MainScreen::OpenShop() { Open(ScreenName::ShopScreen); }
void MainScreen::Test() { Open(ScreenName::PlayerLevelUpgradeScreen); } // for a look at it, without the level

// Logs the click even if the screen could not be opened. Unlike OpenFromTab, it does not touch the
// tab selection and does not test whether the screen is already showing.
void MainScreen::OpenWith(SoundType sound, ScreenName screen, const char* logged) {
    PlaySfx(sound);
    Open(screen);
    LogClick(logged);
}
void MainScreen::OpenHelp() { OpenWith(SoundType::ButtonClick_Light, ScreenName::Help, "help"); }
void MainScreen::OpenSettings() { OpenWith(SoundType::BottomButtonClick, ScreenName::Settings, "settings"); }
void MainScreen::OpenFeedBack() { OpenWith(SoundType::BottomButtonClick, ScreenName::FeedBackPopUp, "feedback"); }
void MainScreen::OpenMyWinnings() { OpenWith(SoundType::BottomButtonClick, ScreenName::MyWinningScreen, "race_history"); }
void MainScreen::OnClick_DailyLoginRewardsBtn() { OpenWith(SoundType::ButtonClick_Light, ScreenName::DailyLoginRewards, "daily_login_rewards"); }
void MainScreen::OnClick_PremiumPassBtn() { OpenWith(SoundType::PremiumPackBtnClick, ScreenName::PremiumPassPopUp, "premium_pass"); }
void MainScreen::OpenInbox() {
    OpenWith(SoundType::ButtonClick_Light, ScreenName::Inbox, "inbox");
    Alerts().inbox = "N";
}
void MainScreen::OpenReferral() {
    OpenWith(SoundType::ButtonClick_Light, ScreenName::ReferralPopup, "refer_earned");
    Alerts().referral = "N";
}
void MainScreen::OpenCommunity() { OpenWith(SoundType::ButtonClick_Light, ScreenName::CommunityPopup, "community"); }
void MainScreen::OpenSpinWheel() {
    OpenWith(SoundType::ButtonClick_Light, ScreenName::SpinWheelPopup, "spinwheel");
    Alerts().spinWheel = "N";
}
void MainScreen::ShowPremiumPassRewardScreen() { Open(ScreenName::PremiumPassRewardScreen); }

void MainScreen::OpenLeaderboard() {
    if (IsGuest()) {
        CloseOptions();
        ActivateGlow(-1); // no screen opens
        return ShowGuestGate(this, {.subject = "Leaderboard are",
                                    .onOk = {"leaderboard", "mainscreen_clicked"},
                                    .onSignIn = {"leaderboard", "mainscreen_verify_account"},
                                    .okAction = [this] { OpenMainScreen(); },
                                    .afterRegistration = [] {}});
    }
    // Set before the screen opens, so that the mode is already in place when the leaderboard
    // appears.
    GameManager::instance->leaderBoardModeType = 1;
    OpenWith(SoundType::ButtonClick_Light, ScreenName::LeaderBoard, "leaderboard");
}

void MainScreen::OpenTournaments() {
    if (IsGuest()) {
        LogClick("tournaments", "zen_guest");
        return ShowTournamentGate();
    }
    // The game mode changes only after the guest and car checks have passed, so a refused click
    // leaves the previous mode as it was.
    if (!RequireSupportedCar()) return;
    GameManager::_gameMode = GameMode::TOURNAMENTS;
    OpenWith(SoundType::RaceButtonClick, ScreenName::GameModesSelectionScreen, "tournaments");
}

// After registration the player continues in OpenUpComingTournaments, not in OpenTournaments. That
// method checks for a guest and a supported car again, and it starts a race directly if the player
// is registered for a running tournament.
void MainScreen::ShowTournamentGate() {
    ShowGuestGate(this, {.subject = "Tournaments are", .onSignIn = {"mainscreen_tournament", "verify_account"}, .afterRegistration = [this] {
                             OpenUpComingTournaments();
                         }});
}

void MainScreen::OnClick_TradableCarSelection() {
    // For a signed-in player the click is only logged; the gate is for guests.
    if (!IsGuest()) return LogClick("tradable", "zen_garage");
    ShowGuestGate(this, {.subject = "Tradable car selection", .onOk = {"tradable_cars", "clicked"}, .onSignIn = {"tradable_cars", "verify_account"}});
}

void MainScreen::OnClick_RaceButton() {
    if (!RequireSupportedCar()) return;
    ShowInterstitialAd();
    if (ScreensManager::instance->currentScreen == ScreenName::GameModesSelectionScreen) return;
    // A reference, so the assignment below changes the mode of the whole game. SINGLERACE and
    // PRIVATERACE are kept, while TOURNAMENTS, for example, becomes QUICKRACE.
    GameMode& mode = GameManager::_gameMode;
    if (mode != GameMode::SINGLERACE && mode != GameMode::PRIVATERACE) mode = GameMode::QUICKRACE; // MULTIPLAYER is lit, whatever was raced last
    OpenWith(SoundType::RaceButtonClick, ScreenName::GameModesSelectionScreen, "race");
}

// The exact comparison works because OpenOptions and CloseOptions set the alpha to exactly 1 or 0.
// It stays 1 during the closing slide, so the panel counts as open until that slide has ended.
bool MainScreen::AreOptionsOpen() const { return optionsGroup && optionsGroup->GetAlpha() == 1; }
bool MainScreen::IsQpInfoOpen() const { return qpInfoPanel && qpInfoPanel->IsActive(); }

// Each press undoes one layer: first the options, then the info panel. Only when neither is open
// is the player asked about quitting.
void MainScreen::DeviceBack() {
    if (AreOptionsOpen()) return CloseOptions();
    if (CloseQpInfo()) return;
    PopupManager::instance->ShowPopup("Are you sure you want to quit the game?", "QUIT GAME", "YES", "NO", false,
                                      [] { GameManager::instance->QuitApplication(); });
}

// ---- the options panel ----

static constexpr Vector2 optionsOutside{-600, 0};

void MainScreen::SlideLeftPanel(Vector2 place, float seconds) {
    if (!leftPanel_Rect) return;
    Tweens::StopTweensOf(*leftPanel_Rect); // it may still slide the other way
    TweenAnchoredPosition(*leftPanel_Rect, place, seconds).InRealTime();
}

// The left panel moves out while the options move in. The group's alpha is set at once, so
// AreOptionsOpen is true from the start of the slide, but the back button appears only at its end.
void MainScreen::OpenOptions() {
    constexpr float seconds = 0.5f;
    if (!optionsPanel || !optionsContent_Rect || !optionsGroup) return;
    ShowOptionsIcon(false);
    SlideLeftPanel(optionsOutside, seconds);
    optionsPanel->SetActive(true);
    optionsGroup->SetAlpha(1);
    ScreensManager::instance->Toggle_FloaterIcon_ShowHide(false);
    // A closing slide may still be running, and its last step would hide the panel that has just
    // been opened.
    Tweens::StopTweensOf(*optionsContent_Rect);
    TweenAnchoredPosition(*optionsContent_Rect, {}, seconds).InRealTime().Then(WhileAlive(this, [this] { SetActive(optionPanelBackCustomBtn, true); }));
}

void MainScreen::CloseOptions() {
    constexpr float seconds = 0.25f;
    if (!AreOptionsOpen()) return;
    SetActive(optionPanelBackCustomBtn, false);
    // In the other views of the top bar the options icon stays hidden.
    if (topBarView == MainTopBarEnum::DefaultView) ShowOptionsIcon(true);
    Tweens::StopTweensOf(*optionsContent_Rect);
    // Hiding waits for the end of the slide, so that the panel remains visible while it moves out.
    // The floater icon, hidden by OpenOptions, also returns only then.
    TweenAnchoredPosition(*optionsContent_Rect, optionsOutside, seconds).InRealTime().Then(WhileAlive(this, [this] {
        optionsGroup->SetAlpha(0);
        SetActive(optionsPanel, false);
        ScreensManager::instance->Toggle_FloaterIcon_ShowHide(true);
    }));
    SlideLeftPanel({}, seconds);
}

// ---- links ----

void MainScreen::OpenLink(const std::string& address, const char* event, const char* logged) {
    // Does nothing if the options are closed, so links can also be opened from elsewhere.
    CloseOptions();
    Device::OpenUrl(address);
    LogClick(logged, event);
}
static const CommunityApiContent& Community() { return GameDataManager::instance->gameData->communityApiContent; }
void MainScreen::DiscordBtnOnClick() { OpenLink(Community().d_url, "zen_community", "discord"); }
void MainScreen::FaceBookBtnOnClick() { OpenLink(Community().f_url, "zen_community", "facebook"); }
void MainScreen::TelegramBtnOnClick() { OpenLink(Community().in_url, "zen_community", "instagram"); }
void MainScreen::TwitterBtnOnClick() { OpenLink(Community().t_url, "zen_community", "twitter"); }
void MainScreen::OnCreditButtonClick() {
    PlaySfx(SoundType::ButtonClick_Settings);
    OpenLink(GameDataManager::instance->gameData->settingApiContent.credits_url, "zen_settings", "credits");
}
void MainScreen::OnContactButtonClick() {
    PlaySfx(SoundType::ButtonClick_Settings);
    // The player's id becomes part of a URL, so characters with a special meaning there have to be
    // encoded.
    OpenLink(SupportMailUrl("ZENTO version", UrlEncode(GameDataManager::instance->Gid())), "zen_settings", "contact_us");
}
// Does not use OpenLink, so the options panel stays as it is and the click is logged under the
// default event.
void MainScreen::OpenRateUs() {
    PlaySfx(SoundType::BottomButtonClick);
    Device::OpenUrl(GameConfigSO::Instance().StorePageUrl());
    LogClick("rate_us");
}

} // namespace zento
