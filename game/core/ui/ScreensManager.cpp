#include "game/core/ui/ScreensManager.h"

#include "engine/content/Content.h"
#include "engine/data/Log.h"
#include "engine/device/Ads.h"
#include "engine/input/Input.h"
#include "engine/render/Camera.h"
#include "engine/ui/DropDown.h"
#include "engine/ui/InputField.h"
#include "engine/ui/Ui.h"
#include "engine/ui/UiRect.h"
#include "game/core/GameDataManager.h"
#include "game/core/GameManager.h"
#include "game/core/ManageScenes.h"
#include "game/core/audio/MenuSounds.h"
#include "game/core/content/AddressableManager.h"
#include "game/core/ui/PopupManager.h"
#include "game/garage/Garage_CarSelection.h"
#include "game/menus/MainScreen.h"
#include "game/online/OnlineServices.h"
#include "game/social/FriendsConnectFloatingScript.h"

#include <algorithm>

namespace zento {

static bool IsOverlay(ScreenName name) { return name == ScreenName::LoadingScreen || name == ScreenName::MiniLoadingScreen; }
static bool IsBoxOpen() { return PopupManager::instance && PopupManager::instance->isActive(); }
static bool IsInRace() { return ManageScenes::CurrentScene == Scenes::Game_Play; }

// ---- start ----

void ScreensManager::FirstFrame() {
    instance = this;
    screensInScene.clear();
    activeScreens.clear();
    isLoadingOpened = false;
    if (!screensHolder) {
        LogError(object.Path(), ": ScreensManager has no screensHolder.");
        return;
    }
    Ui::LayOutNow(*screensHolder);
    if (const UiRect* rect = UiRect::On(*screensHolder)) ScreenDimensions = rect->Size();
    screensHolder->SetActive(true);
    ShowLoading(false);

    if (IsInRace()) {
        if (SceneObject* first = object.Child(0)) vignette_Single = first->GetInChildren<Camera>();
        return;
    }
    if (ManageScenes::CurrentScene != Scenes::Skydashrs_X) return;
    GameManager::_gameStatus = GameStatus::None;
    if (StartupOverride::startAction) StartupOverride::startAction();
    else if (NetworkManager::instance) StartLandingScene();
}

// ---- which screens there are ----

void ScreensManager::RegisterScreen(ScreenName name, Screen_Base* screen) {
    Ref<Screen_Base>& place = screensInScene[name];
    if (!place) place = screen;
}

void ScreensManager::LoadScreen(ScreenName name, Action onComplete) {
    const std::string key = ContentKeyOf(name);
    if (GetScreen(name) || key.empty() || !AddressableManager::instance) {
        CallOnce(onComplete);
        return;
    }
    // It registers itself when it is created.
    const auto onDone = [this, onComplete](bool, SceneObject*) {
        RaiseOverlays();
        if (onComplete) onComplete();
    };
    AddressableManager::instance->InstantiateAsyncGO(this, key, onDone, screensHolder);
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
    ShowLoading(false);
    LoadScreen(name, [this, _onScreenLoaded]() mutable {
        HideLoading();
        CallOnce(_onScreenLoaded);
    });
}

void ScreensManager::SendMessageToScreen(ScreenName name, const Parameters& message) {
    if (Screen_Base* screen = GetScreen(name)) screen->OnReceiveMessage(message);
}

// ---- the stack ----

bool ScreensManager::IsOpen(ScreenName name) const { return std::ranges::find(activeScreens, name) != activeScreens.end(); }
void ScreensManager::Pop(ScreenName name) { std::erase(activeScreens, name); }

bool ScreensManager::isCurrentScreenIsPopup() const {
    const Screen_Base* current = Current();
    return current && current->showAsPopup;
}

void ScreensManager::HideThen(Screen_Base& screen, Action step) {
    hidingScreen = &screen;
    afterHide = std::move(step);
    screen.Hide(WhileAlive(this, [this, hide = ++hideCount] {
        if (hideCount == hide) FinishHiding();
    }));
}
bool ScreensManager::IsHiding() const { return afterHide && hidingScreen && hidingScreen->object.IsActive(); }
void ScreensManager::FinishHiding() { CallOnce(afterHide); }

// ---- opening ----

void ScreensManager::ShowScreen(ScreenName name) {
    if (IsOverlay(name)) return;
    if (GetScreen(name)) {
        OpenScreen(name);
        return;
    }
    ShowLoading(false);
    LoadScreen(name, [this, name] {
        HideLoading();
        if (GetScreen(name)) OpenScreen(name);
    });
}

void ScreensManager::ShowScreen(ScreenName name, const Parameters& message) {
    CheckAndLoadScreen(name, WhileAlive(this, [this, name, message] {
                           SendMessageToScreen(name, message);
                           ShowScreen(name);
                       }));
}

void ScreensManager::OpenScreen(ScreenName target) {
    FinishHiding();
    const Screen_Base* current = Current();
    const bool isOver = !current || target == ScreenName::CoinAnimationScreen || (GetScreen(target)->showAsPopup && !current->overLapPopup);
    if (!isOver) {
        ReplaceCurrent(target);
        return;
    }
    ShowScreenOnTop(target);
    _OnHideAnimComplete = nullptr;
}

void ScreensManager::ReplaceCurrent(ScreenName target) {
    GetScreen(target)->OnInitiateShow();
    Screen_Base& old = *Current();
    const ScreenName oldName = currentScreen;
    old.NextScreen(target);
    CancelRequest();
    HideThen(old, [this, target, oldName] {
        const Screen_Base* next = GetScreen(target);
        bool leaves = false;
        if (Screen_Base* hidden = GetScreen(oldName)) {
            hidden->isActive = false;
            leaves = hidden->overLapPopup && (hidden->showAsPopup || (next && !next->showAsPopup && IsOpen(target)));
        }
        if (leaves) Pop(oldName);
        else previousScreen = oldName;
        if (next && !next->showAsPopup) CoverScreensBelow(target);
        CallOnce(_OnHideAnimComplete);
        currentScreen = target;
        Present(target);
    });
}

// What a popup had left visible would otherwise show through a full screen that takes the popup's place.
void ScreensManager::CoverScreensBelow(ScreenName target) {
    for (const ScreenName name : activeScreens) {
        Screen_Base* screen = GetScreen(name);
        if (name == target || !screen || !screen->isActive || !screen->object.IsActiveSelf()) continue;
        screen->object.SetActive(false);
        coveredScreens.push_back(screen);
    }
}

void ScreensManager::UncoverScreens() {
    for (const Ref<Screen_Base>& screen : std::exchange(coveredScreens, {}))
        if (screen && screen->isActive) screen->object.SetActive(true); // else it was closed meanwhile
}

void ScreensManager::ShowScreenOnTop(ScreenName target) {
    FinishHiding();
    Screen_Base* screen = GetScreen(target);
    if (!screen) return;
    screen->OnInitiateShow();
    if (target != ScreenName::LoadingScreen) {
        Screen_Base* current = Current();
        if (current && target != ScreenName::MiniLoadingScreen) current->GoToBackground(target);
        previousScreen = currentScreen;
    }
    currentScreen = target;
    Present(target);
}

void ScreensManager::Present(ScreenName target) {
    UpdateFloater();
    PlayScreenSounds(currentScreen);
    Screen_Base* screen = GetScreen(target);
    if (!screen) return;
    screen->isActive = true;
    screen->object.MoveToFront(); // others may have been loaded after it
    RaiseOverlays();
    const bool wasOpen = IsOpen(target);
    Pop(target); // what closes above it leads back to it
    activeScreens.push_back(target);
    if (wasOpen) {
        screen->object.SetActive(false); // it is asked for, and begins anew even if it was only covered
        screen->ShowAgain(previousScreen);
    } else {
        screen->Show();
    }
    if (GameManager::instance) GameManager::instance->OnScreenChange.Raise(target);
}

// ---- closing ----

void ScreensManager::ShowTopAgain(bool tellsChange) {
    UncoverScreens();
    UpdateFloater();
    PlayScreenSounds(currentScreen);
    Screen_Base* screen = Current();
    if (!screen) return;
    if (!std::exchange(screen->isActive, true)) screen->object.SetActive(false); // it may be sliding away yet
    if (tellsChange && GameManager::instance) GameManager::instance->OnScreenChange.Raise(currentScreen);
    screen->ShowAgain(previousScreen);
}

void ScreensManager::ShowPreviousScreen() {
    if (IsHiding()) return;
    FinishHiding();
    Screen_Base* previous = GetScreen(previousScreen);
    if (currentScreen == ScreenName::None || IsOverlay(currentScreen) || !previous) return;
    Screen_Base* current = Current();
    if (!current) {
        _OnHideAnimComplete = nullptr;
        return;
    }
    previous->OnInitiateShow();
    current->NextScreen(previousScreen);
    CancelRequest();
    HideThen(*current, [this, hidden = Ref<Screen_Base>(current)] {
        if (hidden) hidden->isActive = false;
        if (!activeScreens.empty()) activeScreens.pop_back();
        previousScreen = currentScreen;
        currentScreen = TopScreen();
        const ScreenName next = currentScreen;
        CallOnce(_OnHideAnimComplete);
        if (next == ScreenName::None || currentScreen != next) return; // the action has gone on to another one
        ShowTopAgain(true);
    });
}

void ScreensManager::HideTopScreen(bool isNeedShowAgain) {
    if (IsHiding()) return;
    FinishHiding();
    const ScreenName top = TopScreen();
    Screen_Base* screen = GetScreen(top);
    if (top == ScreenName::None || !screen) return;
    HideThen(*screen, [this, top, isNeedShowAgain] {
        if (Screen_Base* hidden = GetScreen(top)) hidden->isActive = false;
        Pop(top);
        const ScreenName before = std::exchange(currentScreen, TopScreen());
        if (!IsOverlay(currentScreen)) {
            previousScreen = before;
            if (isNeedShowAgain) ShowTopAgain();
        }
        CallOnce(_OnHideAnimComplete);
    });
}

void ScreensManager::CloseScreensTill(ScreenName name, bool removeThisAlso) {
    FinishHiding();
    CancelRequest();
    while (!activeScreens.empty() && (removeThisAlso || TopScreen() != name)) {
        previousScreen = currentScreen;
        currentScreen = TopScreen();
        activeScreens.pop_back();
        if (Screen_Base* screen = Current()) {
            screen->Hide();
            screen->isActive = false;
        }
        if (currentScreen == name) break;
    }
    previousScreen = currentScreen;
    currentScreen = TopScreen();
    if (currentScreen != ScreenName::None && !removeThisAlso) ShowTopAgain();
}

// ---- the back key ----

void ScreensManager::Frame() {
    if (Input::WasKeyReleased("escape")) BackKeyReleased();
}

void ScreensManager::BackKeyReleased() {
    if (Ads::IsShowing() || (isLoadingOpened && !CanLeaveWhileLoading())) return;
    if (GameManager::instance && !GameManager::instance->globalCoolDown.IsCoolDownComplete()) return;
    if (GameDataManager::instance && !GameDataManager::instance->playerData->_isOnBoardingComplete) return;
    if (DropDown::CloseCurrent() || InputField::UnfocusCurrent()) return;
    if (IsBoxOpen()) {
        if (!PopupManager::instance->disableBack) PopupManager::instance->HidePopup();
        return;
    }
    auto* menu = GetScreen<MainScreen>(ScreenName::MainMenu);
    if (!menu || !menu->CloseQpInfo()) ManualDeviceBack(); // that lies over any screen
}

void ScreensManager::ManualDeviceBack() {
    if (Screen_Base* current = Current()) current->DeviceBack();
}

// ---- the loading overlays ----

void ScreensManager::ShowLoading(bool isMiniLoading, const std::string& customTxt) {
    Screen_Base* overlay = GetScreen(isMiniLoading ? ScreenName::MiniLoadingScreen : ScreenName::LoadingScreen);
    if (!overlay) return;
    if (overlay->isActive) return overlay->Show(); // its bar has stopped when all tweens were
    isLoadingOpened = true;
    if (!isMiniLoading) SendMessageToScreen(ScreenName::LoadingScreen, {customTxt});
    Toggle_FloaterIcon_ClickableState(false);
    overlay->isActive = true;
    overlay->Show();
    RaiseOverlays();
}

void ScreensManager::RaiseOverlays() {
    if (friendsConnectFloaterIconScript) friendsConnectFloaterIconScript->object.MoveToFront();
    for (const ScreenName name : {ScreenName::MiniLoadingScreen, ScreenName::LoadingScreen})
        if (Screen_Base* overlay = GetScreen(name)) overlay->object.MoveToFront();
}

bool ScreensManager::CanLeaveWhileLoading() const {
    const Screen_Base* current = Current();
    return cancellableRequest || (current && current->CanLeaveWhileLoading());
}

void ScreensManager::CancelRequest() {
    if (!cancellableRequest) return;
    cancellableRequest.Stop();
    HideLoading();
}

void ScreensManager::HideLoading() {
    Toggle_FloaterIcon_ClickableState(true);
    for (const ScreenName name : {ScreenName::MiniLoadingScreen, ScreenName::LoadingScreen}) {
        Screen_Base* overlay = GetScreen(name);
        if (!overlay || !overlay->isActive) continue;
        isLoadingOpened = false;
        overlay->Hide();
        overlay->isActive = false;
    }
}

int ScreensManager::GetMiniOrFullLoadingShowing() const {
    const auto isShown = [this](ScreenName name) {
        const Screen_Base* overlay = GetScreen(name);
        return overlay && overlay->isActive;
    };
    return isShown(ScreenName::MiniLoadingScreen) ? 1 : isShown(ScreenName::LoadingScreen) ? 2 : 0;
}

// ---- the friends button that floats over the menus ----

bool ScreensManager::canShowFriendsIcon() const {
    if (IsInRace() || IsBoxOpen()) return false;
    return currentScreen != ScreenName::MatchMakingScreen && currentScreen != ScreenName::SpinWheelPopup && currentScreen != ScreenName::ShopScreen &&
           currentScreen != ScreenName::CustomizableScreen;
}

void ScreensManager::SetFloater(FloaterIconState state) {
    if (friendsConnectFloaterIconScript && currentScreen != ScreenName::None && !IsInRace()) friendsConnectFloaterIconScript->SetToggleIconState(state);
}

void ScreensManager::UpdateFloater() {
    const auto* garage = GetScreen<Garage_CarSelection>(ScreenName::Garage_CarSelection);
    const bool isFitting = currentScreen == ScreenName::MainMenu || currentScreen == ScreenName::GameModesSelectionScreen ||
                           (currentScreen == ScreenName::Garage_CarSelection && garage && garage->m_GarageModeEnum == GarageModeEnum::DefaultView);
    SetFloater(isFitting && !IsBoxOpen() ? FloaterIconState::Show : FloaterIconState::Hide);
}

void ScreensManager::Toggle_FloaterIcon_ShowHide(bool enable) {
    if (!enable) {
        SetFloater(FloaterIconState::Hide);
        return;
    }
    const bool isFitting =
        currentScreen == ScreenName::MainMenu || currentScreen == ScreenName::Garage_CarSelection || currentScreen == ScreenName::GameModesSelectionScreen;
    if (isFitting && !IsBoxOpen()) SetFloater(FloaterIconState::Show);
}

void ScreensManager::Toggle_FloaterIcon_ClickableState(bool enable) {
    if (!enable) SetFloater(FloaterIconState::Disable);
    else if (!IsBoxOpen() && !isCurrentScreenIsPopup()) SetFloater(FloaterIconState::Enable);
}

void ScreensManager::InitialShowToggle_FloaterIcon(bool status) {
    if (friendsConnectFloaterIconScript && !IsInRace()) friendsConnectFloaterIconScript->Show(status);
}

void ScreensManager::SetSocialFloaterBasedOnScreenResolution(float resFactor) {
    if (friendsConnectFloaterIconScript && !IsInRace()) friendsConnectFloaterIconScript->OnScreenResolutionChanged(resFactor);
}

// ---- description ----

void ScreensManager::Describe(Fields& fields) {
    Component::Describe(fields);
    fields("screensHolder", screensHolder)("friendsConnectFloaterIconScript", friendsConnectFloaterIconScript);
    fields.Operation("ShowScreen", static_cast<void (ScreensManager::*)(ScreenName)>(&ScreensManager::ShowScreen), this);
    fields.Operation("ShowPreviousScreen", &ScreensManager::ShowPreviousScreen, this);
    fields.Operation("ManualDeviceBack", &ScreensManager::ManualDeviceBack, this);
    fields.Operation("RotateLandingScreenSkyBox", &ScreensManager::RotateLandingScreenSkyBox, this);
}

static const RegisterComponent<ScreensManager> screensManager("ScreensManager");

} // namespace zento
