/*
 * Keeps the loaded screens of a scene in a map and the open ones on a stack, and moves between
 * them in steps that can wait for a hide animation. An opening request loads the screen if needed,
 * then either puts it on top or hides the current screen first, and both paths meet in
 * PutOnTopAndShow. Closing takes a screen off the stack and wakes the one below through
 * ShowCurrentScreenAgain. A single waiting step is kept in `stepAfterHide`. Opening another screen
 * runs it early, so that the stack, `currentScreen` and `previousScreen` are up to date before
 * they change again.
 */
#include "game/core/ui/ScreensManager.h"

#include "engine/content/Content.h"
#include "engine/data/Log.h"
#include "engine/device/Ads.h"
#include "engine/input/Input.h"
#include "engine/render/Camera.h"
#include "engine/render/Renderer.h"
#include "engine/ui/DropDown.h"
#include "engine/ui/InputField.h"
#include "engine/ui/Ui.h"
#include "engine/ui/UiRect.h"
#include "game/core/GameManager.h"
#include "game/core/ManageScenes.h"
#include "game/core/audio/MenuSounds.h"
#include "game/core/content/AddressableManager.h"
#include "game/core/ui/AtRest.h"
#include "game/core/ui/LateFadeIn.h"
#include "game/core/ui/PopupManager.h"
#include "game/garage/Garage_CarSelection.h"
#include "game/menus/MainScreen.h"
#include "game/online/OnlineServices.h"
#include "game/social/FriendsConnectFloatingScript.h"

#include <algorithm>

namespace zento {

static bool IsOverlay(ScreenName name) { return name == ScreenName::LoadingScreen || name == ScreenName::MiniLoadingScreen; }
static bool IsMessageBoxOpen() { return PopupManager::instance && PopupManager::instance->isActive(); }
static bool IsInRace() { return ManageScenes::CurrentScene == Scenes::Game_Play; }

// Shows the full loading overlay if a screen takes more than a moment to load.
static void ShowLoadingOfScreen(ScreensManager& screens) {
    // The old state has to be read before ShowLoading, which sets `isActive`. An overlay that was
    // already visible is left as it is, so that it doesn't fade in a second time.
    const auto* overlay = screens.GetScreen(ScreenName::LoadingScreen);
    const bool wasVisible = overlay && overlay->isActive;
    screens.ShowLoading(false);
    auto* fadeIn = overlay ? overlay->object.Get<LateFadeIn>() : nullptr;
    if (!fadeIn || wasVisible) return;
    // ShowLoading has just called ShowAtOnce, so Start has to come after it to get the delayed
    // appearance.
    fadeIn->Start();
    Renderer::SetSceneCovered(false); // the 3D scene stays visible until the overlay has appeared
}

// ---- start ----

void ScreensManager::FirstFrame() {
    instance = this;
    // The lists are cleared before the holder is activated below. Clearing them later would lose
    // the screens that register during the activation.
    screensInScene.clear();
    activeScreens.clear();
    isLoadingOpened = false;
    if (!screensHolder) {
        LogError(object.Path(), ": ScreensManager has no screensHolder.");
        return;
    }
    Ui::LayOutNow(*screensHolder);
    if (const UiRect* rect = UiRect::On(*screensHolder)) ScreenDimensions = rect->Size();
    // The holder is inactive in the template. Activating it creates the screens, which register with this manager.
    screensHolder->SetActive(true);
    // Has to follow the activation, because ShowLoading does nothing until the overlay has
    // registered itself.
    ShowLoading(false);

    // A race scene ends here, after it has looked up its camera. The startup below it is for the
    // landing scene.
    if (IsInRace()) {
        if (SceneObject* firstChild = object.Child(0)) vignette_Single = firstChild->GetInChildren<Camera>();
        return;
    }
    if (ManageScenes::CurrentScene != Scenes::Skydashrs_X) return;
    GameManager::_gameStatus = GameStatus::None;
    if (StartupOverride::startAction) StartupOverride::startAction(); // demo scenes and tests replace the startup
    else if (NetworkManager::instance) StartLandingScene();
}

// ---- screens of this scene ----

void ScreensManager::RegisterScreen(ScreenName name, Screen_Base* screen) {
    // The lookup adds an empty entry for a new name. An entry whose screen has been destroyed is
    // empty too, so a newly loaded screen can take its place.
    Ref<Screen_Base>& registered = screensInScene[name];
    if (!registered) registered = screen;
}

void ScreensManager::LoadScreen(ScreenName name, Action onComplete) {
    const std::string key = ContentKeyOf(name);
    // If the screen is already there or can't be loaded, the action runs at once, within this
    // call. Callers therefore have to look the screen up again instead of relying on success.
    if (GetScreen(name) || key.empty() || !AddressableManager::instance) {
        CallOnce(onComplete);
        return;
    }
    const auto onLoaded = [this, onComplete](bool, SceneObject*) { // the new screen has already registered itself
        // The new screen is added under the same parent as the overlays and could otherwise be
        // drawn above the loading overlay that is still visible.
        MoveOverlaysToFront();
        if (onComplete) onComplete();
    };
    AddressableManager::instance->InstantiateAsyncGO(this, key, onLoaded, screensHolder);
}

bool ScreensManager::CanOpen(ScreenName name) const {
    const std::string key = ContentKeyOf(name);
    return GetScreen(name) || (!key.empty() && !Content::KnownLocations(key).empty());
}

void ScreensManager::CheckAndLoadScreen(ScreenName name, Action _onScreenLoaded) {
    if (GetScreen(name)) {
        CallOnce(_onScreenLoaded);
        return;
    }
    ShowLoadingOfScreen(*this);
    LoadScreen(name, [this, _onScreenLoaded]() mutable {
        // The overlay is hidden before the action runs, so that an action which calls ShowLoading
        // itself keeps its overlay.
        HideLoading();
        CallOnce(_onScreenLoaded);
    });
}

void ScreensManager::SendMessageToScreen(ScreenName name, const Parameters& message) {
    if (Screen_Base* screen = GetScreen(name)) screen->OnReceiveMessage(message);
}

// ---- the stack ----

bool ScreensManager::IsOnStack(ScreenName name) const { return std::ranges::find(activeScreens, name) != activeScreens.end(); }
void ScreensManager::RemoveFromStack(ScreenName name) { std::erase(activeScreens, name); }

bool ScreensManager::isCurrentScreenIsPopup() const {
    const Screen_Base* current = FindCurrentScreen();
    return current && current->showAsPopup;
}

// ---- hide animations ----

void ScreensManager::HideThen(Screen_Base& screen, Action nextStep) {
    // The step and its number are stored before Hide is called, so they are in place even if the
    // screen is hidden at once. A step that is still waiting would be overwritten here, which is
    // why the callers call RunStepAfterHide first.
    hidingScreen = &screen;
    stepAfterHide = std::move(nextStep);
    ++hideCount;
    // If HideThen has been called again in the meantime, `stepAfterHide` belongs to the later call.
    const auto onHidden = [this, thisHide = hideCount] {
        // For example, the first call remembers 1 and a second call raises `hideCount` to 2. When
        // the first animation ends, 1 is not equal to 2 and nothing runs. The second callback
        // holds 2 and runs its step.
        if (thisHide == hideCount) RunStepAfterHide();
    };
    screen.Hide(WhileAlive(this, onHidden));
}

// A waiting step alone is not enough. If the hiding screen has been destroyed or deactivated, this
// returns false, so ShowPreviousScreen and HideTopScreen run the leftover step and go on instead
// of being blocked.
bool ScreensManager::IsHideAnimationRunning() const { return stepAfterHide && hidingScreen && hidingScreen->object.IsActive(); }
void ScreensManager::RunStepAfterHide() { CallOnce(stepAfterHide); }

// ---- opening ----

void ScreensManager::ShowScreen(ScreenName name) {
    if (IsOverlay(name)) return;
    if (GetScreen(name)) {
        OpenLoadedScreen(name);
        return;
    }
    ShowLoadingOfScreen(*this);
    LoadScreen(name, [this, name] {
        HideLoading();
        // LoadScreen also reports back after a failure. In that case no screen opens and the stack
        // stays unchanged.
        if (GetScreen(name)) OpenLoadedScreen(name);
    });
}

void ScreensManager::ShowScreen(ScreenName name, const Parameters& message) {
    // The message needs a loaded screen, so loading comes first. ShowScreen then finds the screen
    // in the map and opens it without loading it again.
    const auto showWithMessage = [this, name, message] {
        SendMessageToScreen(name, message);
        ShowScreen(name);
    };
    CheckAndLoadScreen(name, WhileAlive(this, showWithMessage));
}

void ScreensManager::OpenLoadedScreen(ScreenName target) {
    // The waiting step can change `currentScreen`, so it has to run before the current screen is
    // looked up.
    RunStepAfterHide();
    const Screen_Base* current = FindCurrentScreen();
    // A popup normally opens on top, but if the current screen has `overLapPopup`, the popup
    // replaces it. CoinAnimationScreen opens on top of any screen, and so does the first screen of
    // a scene, because there is nothing to hide.
    const bool opensOnTop = !current || target == ScreenName::CoinAnimationScreen || (GetScreen(target)->showAsPopup && !current->overLapPopup);
    if (opensOnTop) {
        ShowScreenOnTop(target);
        // Nothing is hidden when a screen opens on top. If the action were kept, it would run at
        // the end of some later, unrelated hide.
        _OnHideAnimComplete = nullptr;
    } else {
        ReplaceCurrentScreen(target);
    }
}

void ScreensManager::ReplaceCurrentScreen(ScreenName target) {
    GetScreen(target)->OnInitiateShow();
    // OpenLoadedScreen comes here only if there is a current screen, so the pointer can't be null.
    // A new caller has to ensure the same.
    Screen_Base& replacedScreen = *FindCurrentScreen();
    const ScreenName replaced = currentScreen;
    replacedScreen.NextScreen(target);
    // The request was loading data for the screen that is now being left.
    CancelRequest();
    // The step keeps names instead of pointers, because either screen could be destroyed during
    // the animation. `currentScreen` still names the old screen until the step runs.
    HideThen(replacedScreen, [this, replaced, target] { OnReplacedScreenHidden(replaced, target); });
}

void ScreensManager::OnReplacedScreenHidden(ScreenName replaced, ScreenName target) {
    const Screen_Base* targetScreen = GetScreen(target);
    const bool opensFullScreen = targetScreen && !targetScreen->showAsPopup;
    // The replaced screen usually stays on the stack, so that the player can go back to it. A screen with `overLapPopup` is removed if it is
    // a popup, or if the player returns to a full screen that was already open.
    bool leavesStack = false;
    // Example: the stack is A, P, where P is a popup with `overLapPopup`, and the full screen B
    // opens. P leaves the stack, A is hidden if it is still visible, and the stack becomes A, B.
    // Without `overLapPopup`, P would stay and the stack would be A, P, B.
    if (Screen_Base* replacedScreen = GetScreen(replaced)) {
        replacedScreen->isActive = false;
        const bool returnsToOpenScreen = opensFullScreen && IsOnStack(target);
        leavesStack = replacedScreen->overLapPopup && (replacedScreen->showAsPopup || returnsToOpenScreen);
    }
    // `previousScreen` changes only if the replaced screen stays on the stack, since a removed
    // screen is no place to go back to.
    if (leavesStack) RemoveFromStack(replaced);
    else previousScreen = replaced;

    if (opensFullScreen) HideScreensBehind(target);
    // The action runs while `currentScreen` still names the replaced screen.
    CallOnce(_OnHideAnimComplete);
    currentScreen = target;
    PutOnTopAndShow(target);
}

// Hides the open screens that are still visible behind the full screen `target`. This happens when `target` replaces a popup.
void ScreensManager::HideScreensBehind(ScreenName target) {
    for (const ScreenName name : activeScreens) {
        Screen_Base* screen = GetScreen(name);
        // Only the object is deactivated below, while `isActive` stays true. This difference marks
        // a screen as open but covered, and RestoreScreensBehind relies on it.
        const bool isVisible = screen && screen->isActive && screen->object.IsActiveSelf();
        if (name == target || !isVisible) continue;
        screen->object.SetActive(false);
        screensHiddenBehind.push_back(screen);
    }
}

void ScreensManager::RestoreScreensBehind() {
    // The list is emptied before the first screen is activated, so code that runs during the
    // activation can add new entries without disturbing this loop.
    const std::vector<Ref<Screen_Base>> hiddenScreens = std::exchange(screensHiddenBehind, {});
    for (const Ref<Screen_Base>& screen : hiddenScreens) {
        // A screen may have been closed or destroyed while it was covered. It must not reappear.
        const bool isStillOpen = screen && screen->isActive;
        if (isStillOpen) screen->object.SetActive(true);
    }
}

void ScreensManager::ShowScreenOnTop(ScreenName target) {
    RunStepAfterHide();
    Screen_Base* screen = GetScreen(target);
    if (!screen) return;
    screen->OnInitiateShow();
    // The full overlay leaves `previousScreen` alone, so the way back isn't lost. GoToBackground
    // is skipped for both overlays.
    if (target != ScreenName::LoadingScreen) {
        Screen_Base* current = FindCurrentScreen();
        if (current && target != ScreenName::MiniLoadingScreen) current->GoToBackground(target);
        previousScreen = currentScreen;
    }
    currentScreen = target;
    PutOnTopAndShow(target);
}

void ScreensManager::PutOnTopAndShow(ScreenName target) {
    // The friends button and the sounds depend on `currentScreen`, so callers have to set it
    // before they call this method.
    UpdateFriendsButton();
    PlayScreenSounds(currentScreen);
    Screen_Base* screen = GetScreen(target);
    if (!screen) return;
    screen->isActive = true;
    screen->object.MoveToFront();
    MoveOverlaysToFront();

    // Has to be read before the removal. If A is opened while the stack is A, B, the stack becomes
    // B, A, and A gets ShowAgain instead of Show.
    const bool wasOpen = IsOnStack(target);
    RemoveFromStack(target); // a screen is never on the stack twice
    activeScreens.push_back(target);
    if (wasOpen) {
        screen->object.SetActive(false); // ShowAgain only restarts a screen that is hidden
        screen->ShowAgain(previousScreen);
    } else {
        screen->Show();
    }
    if (GameManager::instance) GameManager::instance->OnScreenChange.Raise(target);
}

// ---- going back and closing ----

void ScreensManager::ShowCurrentScreenAgain(ScreenChangeEvent event) {
    RestoreScreensBehind();
    UpdateFriendsButton();
    PlayScreenSounds(currentScreen);
    Screen_Base* screen = FindCurrentScreen();
    if (!screen) return;
    // `isActive` is still true for a screen that stayed visible below a popup. Such a screen gets
    // ShowAgain without being switched off first.
    const bool wasHidden = !screen->isActive;
    screen->isActive = true;
    // The screen can still be visible if its hide animation is running. ShowAgain only restarts a screen that is hidden.
    if (wasHidden) screen->object.SetActive(false);
    if (event == ScreenChangeEvent::Raise && GameManager::instance) GameManager::instance->OnScreenChange.Raise(currentScreen);
    screen->ShowAgain(previousScreen);
}

void ScreensManager::ShowPreviousScreen() {
    // A second request during the animation is ignored, so a quick double press of the back key
    // doesn't close two screens.
    if (IsHideAnimationRunning()) return;
    RunStepAfterHide();
    Screen_Base* previous = GetScreen(previousScreen);
    // Without a loaded previous screen, nothing closes. `previousScreen` is only used here to
    // notify the screens. The screen that becomes current is taken from the stack once the
    // animation has ended.
    if (currentScreen == ScreenName::None || IsOverlay(currentScreen) || !previous) return;
    Screen_Base* current = FindCurrentScreen();
    if (!current) {
        // No screen will be hidden, so the registered action is dropped.
        _OnHideAnimComplete = nullptr;
        return;
    }
    previous->OnInitiateShow();
    current->NextScreen(previousScreen);
    CancelRequest();
    HideThen(*current, [this, closed = Ref<Screen_Base>(current)] { OnCurrentScreenClosed(closed); });
}

void ScreensManager::OnCurrentScreenClosed(Screen_Base* closed) {
    if (closed) closed->isActive = false;
    // The closed screen is still on top here, because opening another screen runs this step before
    // it changes the stack.
    if (!activeScreens.empty()) activeScreens.pop_back();
    previousScreen = currentScreen;
    currentScreen = TopOfStack();

    // The action below may open another screen. Example: B closes above A, so this is A. If the
    // action opens popup C on top, `currentScreen` is C, and the method returns without waking A
    // underneath it.
    const ScreenName screenBelow = currentScreen;
    CallOnce(_OnHideAnimComplete);
    const bool hasOpenedAnotherScreen = currentScreen != screenBelow;
    if (screenBelow == ScreenName::None || hasOpenedAnotherScreen) return;
    ShowCurrentScreenAgain(ScreenChangeEvent::Raise);
}

void ScreensManager::HideTopScreen(bool isNeedShowAgain) {
    if (IsHideAnimationRunning()) return;
    RunStepAfterHide();
    // Works from the stack instead of `currentScreen`, and needs no previous screen. It can
    // therefore also close the last open screen.
    const ScreenName top = TopOfStack();
    Screen_Base* screen = GetScreen(top);
    if (top == ScreenName::None || !screen) return;
    HideThen(*screen, [this, top, isNeedShowAgain] { OnTopScreenClosed(top, isNeedShowAgain); });
}

void ScreensManager::OnTopScreenClosed(ScreenName closed, bool isNeedShowAgain) {
    if (Screen_Base* screen = GetScreen(closed)) screen->isActive = false;
    RemoveFromStack(closed);
    const ScreenName lastCurrentScreen = currentScreen;
    currentScreen = TopOfStack();
    if (!IsOverlay(currentScreen)) {
        previousScreen = lastCurrentScreen;
        // Without ShowAgain, screens that HideScreensBehind has hidden also stay hidden, because
        // ShowCurrentScreenAgain is what restores them.
        if (isNeedShowAgain) ShowCurrentScreenAgain(ScreenChangeEvent::Skip);
    }
    // Here the action runs after the screen below has been shown again. In OnCurrentScreenClosed
    // it runs before that.
    CallOnce(_OnHideAnimComplete);
}

void ScreensManager::CloseScreensTill(ScreenName name, bool removeThisAlso) {
    RunStepAfterHide();
    CancelRequest();
    // Example: with the stack MainMenu, A, B, the name MainMenu and `removeThisAlso` false, B and
    // then A are closed and the loop stops. `currentScreen` becomes MainMenu and `previousScreen`
    // becomes A. If `name` isn't on the stack, all screens are closed.
    while (!activeScreens.empty() && (removeThisAlso || TopOfStack() != name)) {
        previousScreen = currentScreen;
        currentScreen = TopOfStack();
        activeScreens.pop_back();
        if (Screen_Base* screen = FindCurrentScreen()) {
            // The loop doesn't wait for the animation, so several screens can be hiding at the
            // same time.
            screen->Hide();
            screen->isActive = false;
        }
        // Needed if `removeThisAlso` is true, because the loop condition then no longer stops at
        // `name`.
        if (currentScreen == name) break;
    }
    previousScreen = currentScreen;
    currentScreen = TopOfStack();
    if (currentScreen != ScreenName::None && !removeThisAlso) ShowCurrentScreenAgain(ScreenChangeEvent::Skip);
}

// ---- the back key ----

void ScreensManager::Frame() {
    if (Input::WasKeyReleased("escape")) OnBackKeyReleased();
}

// Closes only one thing. Tries an open list first, then the active text field, the message box, the panel about QP and the current screen.
void ScreensManager::OnBackKeyReleased() {
    // While an overlay is visible, the key works only if the player may leave, which also cancels
    // a cancellable request once the screen closes.
    if (Ads::IsShowing() || (isLoadingOpened && !CanLeaveWhileLoading())) return;
    if (GameManager::instance && !GameManager::instance->globalCoolDown.IsCoolDownComplete()) return;
    if (IsOnboarding()) return;
    if (DropDown::CloseCurrent()) return; // true if a list was open
    if (InputField::UnfocusCurrent()) return;
    if (IsMessageBoxOpen()) {
        // A message box with `disableBack` still uses up the key, so that nothing behind it
        // closes.
        if (!PopupManager::instance->disableBack) PopupManager::instance->HidePopup();
        return;
    }
    // This panel belongs to the main menu, but it can be open above any screen.
    auto* menu = GetScreen<MainScreen>(ScreenName::MainMenu);
    if (menu && menu->CloseQpInfo()) return;
    ManualDeviceBack();
}

void ScreensManager::ManualDeviceBack() {
    if (Screen_Base* current = FindCurrentScreen()) current->DeviceBack();
}

// ---- loading overlays ----

void ScreensManager::ShowLoading(bool isMiniLoading, const std::string& customTxt) {
    Screen_Base* overlay = GetScreen(isMiniLoading ? ScreenName::MiniLoadingScreen : ScreenName::LoadingScreen);
    if (!overlay) return;
    auto* fadeIn = overlay->object.Get<LateFadeIn>();
    // An overlay that is already visible keeps its text, because `customTxt` is sent only when the
    // overlay opens.
    if (overlay->isActive) {
        overlay->Show(); // restarts the animation, because the start and the end of a race stop all animations
        if (fadeIn && !isMiniLoading) fadeIn->ShowAtOnce();
        return;
    }
    isLoadingOpened = true;
    // The text is sent before Show, and also if it is empty, so that a text from an earlier call
    // doesn't remain.
    if (!isMiniLoading) SendMessageToScreen(ScreenName::LoadingScreen, {customTxt});
    Toggle_FloaterIcon_ClickableState(false);
    overlay->isActive = true;
    overlay->Show();
    if (fadeIn && !isMiniLoading) fadeIn->ShowAtOnce(); // the full overlay has to hide a change of the scene
    MoveOverlaysToFront();
}

void ScreensManager::MoveOverlaysToFront() {
    if (friendsConnectFloaterIconScript) friendsConnectFloaterIconScript->object.MoveToFront();
    // The last one moved ends up in front. The full overlay therefore covers the mini overlay, and
    // both cover the friends button.
    for (const ScreenName name : {ScreenName::MiniLoadingScreen, ScreenName::LoadingScreen})
        if (Screen_Base* overlay = GetScreen(name)) overlay->object.MoveToFront();
}

bool ScreensManager::CanLeaveWhileLoading() const {
    const Screen_Base* current = FindCurrentScreen();
    return cancellableRequest || (current && current->CanLeaveWhileLoading());
}

void ScreensManager::CancelRequest() {
    // Without a request to cancel, the overlay is left alone, because it may belong to other work
    // such as loading a screen.
    if (!cancellableRequest) return;
    cancellableRequest.Stop();
    HideLoading();
}

void ScreensManager::HideLoading() {
    // This has no effect while a message box or a popup is open, so the button doesn't become
    // clickable behind it.
    Toggle_FloaterIcon_ClickableState(true);
    // Calls to ShowLoading are not counted. After two calls, a single HideLoading removes the
    // overlay, even if the other work is still going on.
    for (const ScreenName name : {ScreenName::MiniLoadingScreen, ScreenName::LoadingScreen}) {
        Screen_Base* overlay = GetScreen(name);
        if (!overlay || !overlay->isActive) continue;
        isLoadingOpened = false;
        overlay->Hide();
        overlay->isActive = false;
    }
}

int ScreensManager::GetMiniOrFullLoadingShowing() const {
    const Screen_Base* miniOverlay = GetScreen(ScreenName::MiniLoadingScreen);
    const Screen_Base* fullOverlay = GetScreen(ScreenName::LoadingScreen);
    // If both overlays are visible, the mini overlay is reported.
    if (miniOverlay && miniOverlay->isActive) return 1;
    if (fullOverlay && fullOverlay->isActive) return 2;
    return 0;
}

// ---- the friends button that floats above the menus ----

bool ScreensManager::canShowFriendsIcon() const {
    // This check excludes certain screens and allows the rest, while UpdateFriendsButton shows the
    // button only on the screens it lists.
    if (IsInRace() || IsMessageBoxOpen()) return false;
    return currentScreen != ScreenName::MatchMakingScreen && currentScreen != ScreenName::SpinWheelPopup && currentScreen != ScreenName::ShopScreen &&
           currentScreen != ScreenName::CustomizableScreen;
}

void ScreensManager::SetFriendsButtonState(FloaterIconState state) {
    // While no screen is open, commands are dropped. The overlay that FirstFrame shows therefore
    // doesn't disable the button if no screen is current yet.
    if (friendsConnectFloaterIconScript && currentScreen != ScreenName::None && !IsInRace()) friendsConnectFloaterIconScript->SetToggleIconState(state);
}

void ScreensManager::UpdateFriendsButton() {
    const auto* garage = GetScreen<Garage_CarSelection>(ScreenName::Garage_CarSelection);
    // In the garage, the button belongs only to the default view. It is hidden in the other views
    // and also while the garage isn't loaded.
    const bool isGarageOverview = currentScreen == ScreenName::Garage_CarSelection && garage && garage->m_GarageModeEnum == GarageModeEnum::DefaultView;
    const bool belongsOnScreen = currentScreen == ScreenName::MainMenu || currentScreen == ScreenName::GameModesSelectionScreen || isGarageOverview;
    SetFriendsButtonState(belongsOnScreen && !IsMessageBoxOpen() ? FloaterIconState::Show : FloaterIconState::Hide);
}

void ScreensManager::Toggle_FloaterIcon_ShowHide(bool enable) {
    if (!enable) {
        SetFriendsButtonState(FloaterIconState::Hide);
        return;
    }
    // Unlike UpdateFriendsButton, this accepts the garage in any view. On a screen that isn't
    // listed, `enable` sends no command, so a visible button isn't hidden.
    const bool belongsOnScreen =
        currentScreen == ScreenName::MainMenu || currentScreen == ScreenName::Garage_CarSelection || currentScreen == ScreenName::GameModesSelectionScreen;
    if (belongsOnScreen && !IsMessageBoxOpen()) SetFriendsButtonState(FloaterIconState::Show);
}

void ScreensManager::Toggle_FloaterIcon_ClickableState(bool enable) {
    // Disabling needs no check of popups or message boxes, but enabling does.
    if (!enable) SetFriendsButtonState(FloaterIconState::Disable);
    else if (!IsMessageBoxOpen() && !isCurrentScreenIsPopup()) SetFriendsButtonState(FloaterIconState::Enable);
}

void ScreensManager::InitialShowToggle_FloaterIcon(bool status) {
    // This doesn't go through SetFriendsButtonState, so it also works before the first screen has
    // opened.
    if (friendsConnectFloaterIconScript && !IsInRace()) friendsConnectFloaterIconScript->Show(status);
}

void ScreensManager::SetSocialFloaterBasedOnScreenResolution(float resFactor) {
    if (friendsConnectFloaterIconScript && !IsInRace()) friendsConnectFloaterIconScript->OnScreenResolutionChanged(resFactor);
}

// ---- description ----

void ScreensManager::Describe(Fields& fields) {
    Component::Describe(fields);
    fields("screensHolder", screensHolder)("friendsConnectFloaterIconScript", friendsConnectFloaterIconScript);
    // ShowScreen has two overloads. The cast selects the one that takes only a name.
    fields.Operation("ShowScreen", static_cast<void (ScreensManager::*)(ScreenName)>(&ScreensManager::ShowScreen), this);
    fields.Operation("ShowPreviousScreen", &ScreensManager::ShowPreviousScreen, this);
    fields.Operation("ManualDeviceBack", &ScreensManager::ManualDeviceBack, this);
    fields.Operation("RotateLandingScreenSkyBox", &ScreensManager::RotateLandingScreenSkyBox, this);
}

static const RegisterComponent<ScreensManager> screensManager("ScreensManager");

} // namespace zento
