#pragma once
#include "game/Game.h"
#include "game/core/ui/Screen_Base.h"

#include <map>

namespace zento {

class FriendsConnectFloatingScript;
struct OwnedUnits;

// Commands for the friends button that floats above the menus. Enable and Disable control whether it can be clicked.
enum class FloaterIconState : int { None = 0, Show = 1, Hide = 2, Enable = 3, Disable = 4 };

// Opens and closes the screens and popups of a scene. Each scene has its own manager. All screens derive from Screen_Base and are
// identified by a ScreenName. The open screens form a stack, `activeScreens`.
//
// Opening: Call ShowScreen(name). If the scene doesn't contain the screen yet, the manager shows the loading overlay and loads the
// screen's template. A popup opens on top of the current screen, which stays visible. Any other screen replaces the current screen,
// which is hidden but stays on the stack. Then the manager calls the new screen's Show, or ShowAgain if it was already on the stack.
//
// Going back: ShowPreviousScreen closes the current screen and calls ShowAgain on the screen below it. The back key does the same,
// unless the current screen overrides DeviceBack.
//
// Closing: HideTopScreen closes only the top screen. CloseScreensTill closes several screens at once, for example to return to the
// main menu.
//
// Hide animations: The next step, such as showing the new screen, runs when the old screen has been hidden. During the animation,
// ShowPreviousScreen and HideTopScreen do nothing. If another screen is opened, the next step runs at once.
//
// Loading: ShowLoading and HideLoading control the two loading overlays. Overlays are never on the stack.
//
// The startup, from the first frame to the main menu, is implemented in game/online/startup/ScreensManagerStart.cpp.
class ScreensManager : public Component {
public:
    static inline Ref<ScreensManager> instance;                        // the manager of the current scene
    static inline std::pair<ScreenName, std::string> deepLinkScreen{}; // screen and code of a link that is opened after the startup

    std::map<ScreenName, Ref<Screen_Base>> screensInScene; // all loaded screens, also those that are hidden
    Ref<SceneObject> screensHolder;                        // parent of all screens
    std::vector<ScreenName> activeScreens;                 // the stack of open screens; the last one is on top
    ScreenName currentScreen = ScreenName::None;           // None if no screen is open
    ScreenName previousScreen = ScreenName::None;          // the screen that was current before
    bool isLoadingOpened = false;                          // true while a loading overlay is visible
    Ref<Camera> vignette_Single;                           // race scene: the camera whose vignette gets stronger with the car's speed
    Ref<FriendsConnectFloatingScript> friendsConnectFloaterIconScript;
    Vector2 ScreenDimensions; // size of screensHolder in canvas units

    // ---- screens of this scene ----
    void RegisterScreen(ScreenName name, Screen_Base* screen); // does nothing if there is already a screen with this name
    // Returns null if the screen isn't loaded or isn't a T.
    template <class T = Screen_Base> T* GetScreen(ScreenName name) const {
        const auto entry = screensInScene.find(name);
        return entry == screensInScene.end() ? nullptr : dynamic_cast<T*>(entry->second.Get());
    }
    template <class T = Screen_Base> T* CheckAndGetScreen(ScreenName name) const { return GetScreen<T>(name); }
    bool CanOpen(ScreenName name)
        const; // true if the screen is loaded, or if there is a template to load it from. CanOpenScreenNow() tells whether this is a good moment
    // Loads the screen if necessary, but doesn't show it. `onComplete` also runs if loading fails.
    void LoadScreen(ScreenName name, Action onComplete);
    void CheckAndLoadScreen(ScreenName name, Action _onScreenLoaded);     // like LoadScreen, but shows the loading overlay
    void SendMessageToScreen(ScreenName name, const Parameters& message); // does nothing if the screen isn't loaded

    // ---- opening, going back and closing ----
    void ShowScreen(ScreenName name);                            // loads the screen first, if necessary
    void ShowScreen(ScreenName name, const Parameters& message); // sends the message to the screen before showing it
    void ShowScreenOnTop(ScreenName name);                       // opens a loaded screen like a popup: the current screen stays visible
    void ShowPreviousScreen();
    // Closes the top screen. Calls ShowAgain on the screen below it if `isNeedShowAgain` is true.
    void HideTopScreen(bool isNeedShowAgain = false);
    // Closes all screens above `name` and calls ShowAgain on that screen. If `removeThisAlso` is true, closes `name` too and doesn't call
    // ShowAgain. CloseScreensTill(ScreenName::None, true) closes all screens.
    void CloseScreensTill(ScreenName name, bool removeThisAlso);
    // Sets an action that runs once, when the next screen has been hidden. The action is dropped if a popup opens before that.
    void RegisterHideAnimCompleteEvent(Action action) { _OnHideAnimComplete = std::move(action); }
    void ManualDeviceBack(); // for back buttons: calls DeviceBack of the current screen
    bool isCurrentScreenIsPopup() const;

    // ---- loading overlays ----
    void ShowLoading(bool isMiniLoading, const std::string& customTxt = {}); // customTxt: text of the full overlay; "Loading" if empty
    void HideLoading();                                                      // hides both overlays
    int GetMiniOrFullLoadingShowing() const;                                 // 1: mini overlay, 2: full overlay, 0: none
    // Call this for a request that only loads data for the current screen. The player can then leave the screen while the loading
    // overlay is visible, which cancels the request.
    void SetCancellableRequest(RoutineHandle request) { cancellableRequest = std::move(request); }
    void CancelRequest(); // cancels the request from SetCancellableRequest and hides the loading overlay
    bool CanLeaveWhileLoading() const;

    // ---- the friends button that floats above the menus ----
    void Toggle_FloaterIcon_ShowHide(bool enable); // shows the button only if it belongs on the current screen
    void Toggle_FloaterIcon_ClickableState(bool enable);
    void InitialShowToggle_FloaterIcon(bool status); // initializes the button, and shows or hides it
    void SetSocialFloaterBasedOnScreenResolution(float resFactor);
    bool canShowFriendsIcon() const; // true if the current screen allows the button

    // ---- startup (see game/online/startup/ScreensManagerStart.cpp) ----
    void FetchRemoteConfig(); // the first step; continues with the login
    void AutoLogin();         // logs in with the stored token
    void OnAfterLoginSuccess(const Value& reply);
    void ProceedAfterLogin();
    // Fetches the player's data and builds the selected car. Then runs `customAction`, or opens the main menu if it is empty.
    void GetDashBoardAPIDataAndProceed(Action customAction = {});
    void GetUserGameSettings();                                                // fetches the settings and the community page if they have changed
    void LoadCarInLandingScreen(Action onCarLoaded);                           // builds the selected car on the podium
    void OnCarLoaded(const Value& lastSession = {});                           // opens the main menu; `lastSession`: a race that is still running, or null
    void RelaunchAPI(bool clearData = true, bool triggerRemoteConfig = false); // restarts from the login; `clearData` logs the player out
    void DeepLinkToScreen(ScreenName screen, const std::string& code);         // opens the screen that a link or message leads to
    void DeepLinkWhenAppIsOpen(ScreenName screen);
    void ShowLastSessionContinuePopup(const Value& last_session, Action backAction = {}); // asks the player to continue a running race
    void RotateLandingScreenSkyBox();                                                     // to a random angle
    Routine ShowDunemarrClaimPopup(bool toCallAPI, Action OnComplete);                    // a reward for players of the earlier game

    void Describe(Fields& fields) override;
    void FirstFrame() override;
    void Frame() override;

private:
    // ---- startup ----
    void StartLandingScene();
    void ContinueWithLogin();
    void OnLoginChecked(const Value& reply);
    void TakeOverLoginFromOtherDevice(const Value& loginReply);
    void LogOutAndRestart();
    void OnDashboardReceived(const Value& reply, const Action& customAction);
    void Relaunch(bool clearData, bool triggerRemoteConfig);
    void OfferCarLoadRetry(const Action& onCarLoaded);
    void SelectSupportedCar(const Action& onCarLoaded);
    void SelectFirstSupportedCar(std::vector<OwnedUnits> cars, const Action& onCarLoaded);

    // ---- the stack ----
    Screen_Base* FindCurrentScreen() const { return GetScreen(currentScreen); } // returns null if no screen is open
    ScreenName TopOfStack() const { return activeScreens.empty() ? ScreenName::None : activeScreens.back(); }
    bool IsOnStack(ScreenName name) const;
    void RemoveFromStack(ScreenName name);

    // ---- opening ----
    void OpenLoadedScreen(ScreenName target); // on top of the current screen or instead of it
    void ReplaceCurrentScreen(ScreenName target);
    void OnReplacedScreenHidden(ScreenName replaced, ScreenName target);
    void PutOnTopAndShow(ScreenName target);
    void HideScreensBehind(ScreenName target);
    void RestoreScreensBehind(); // undoes HideScreensBehind

    // ---- going back ----
    enum class ScreenChangeEvent { Skip, Raise };
    void OnCurrentScreenClosed(Screen_Base* closed); // `closed` is null if the screen has been destroyed
    void OnTopScreenClosed(ScreenName closed, bool isNeedShowAgain);
    void ShowCurrentScreenAgain(ScreenChangeEvent event);
    void OnBackKeyReleased();

    // ---- hide animations ----
    void HideThen(Screen_Base& screen, Action nextStep); // `nextStep` runs when the screen has been hidden
    bool IsHideAnimationRunning() const;
    void RunStepAfterHide(); // runs the step that is still waiting for a hide animation, if any

    void MoveOverlaysToFront(); // draws the friends button and the loading overlays above all screens
    void UpdateFriendsButton(); // shows or hides it, depending on the current screen
    void SetFriendsButtonState(FloaterIconState state);

    RoutineHandle cancellableRequest;
    std::vector<Ref<Screen_Base>> screensHiddenBehind; // open screens that HideScreensBehind has hidden
    Ref<Screen_Base> hidingScreen;                     // the screen that was hidden last
    Action stepAfterHide;                              // runs when hidingScreen has been hidden; empty afterwards
    int hideCount = 0;                                 // number of HideThen calls; identifies the latest one
    Action _OnHideAnimComplete;                        // see RegisterHideAnimCompleteEvent
};

// Returns a screen of the current scene. Returns null if the screen isn't loaded, isn't a T, or if the scene has no manager.
template <class T> T* FindScreen(ScreenName name) { return ScreensManager::instance ? ScreensManager::instance->GetScreen<T>(name) : nullptr; }

} // namespace zento
