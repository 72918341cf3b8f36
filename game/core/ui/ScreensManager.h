#pragma once
#include "game/Game.h"
#include "game/core/ui/Screen_Base.h"

#include <map>

namespace zento {

class FriendsConnectFloatingScript;
struct OwnedUnits;

enum class FloaterIconState : int { None = 0, Show = 1, Hide = 2, Enable = 3, Disable = 4 };

// The screens of one scene: which there are, which are open one over the other, and the way back. Each scene has its
// own. The holder of the screens is inactive until the first frame, so that they register with the new manager.
class ScreensManager : public Component {
public:
    static inline Ref<ScreensManager> instance;                        // of the current scene
    static inline std::pair<ScreenName, std::string> deepLinkScreen{}; // opened when the landing scene is ready

    std::map<ScreenName, Ref<Screen_Base>> screensInScene;
    Ref<SceneObject> screensHolder;
    std::vector<ScreenName> activeScreens; // open ones, the top one last; each at most once
    ScreenName currentScreen = ScreenName::None, previousScreen = ScreenName::None;
    bool isLoadingOpened = false;
    Ref<Camera> vignette_Single; // whose vignette the race changes
    Ref<FriendsConnectFloatingScript> friendsConnectFloaterIconScript;
    Vector2 ScreenDimensions;

    void RegisterScreen(ScreenName name, Screen_Base* screen);             // the first one stays
    template <class T = Screen_Base> T* GetScreen(ScreenName name) const { // none when absent, or of another class
        const auto found = screensInScene.find(name);
        return found == screensInScene.end() ? nullptr : dynamic_cast<T*>(found->second.Get());
    }
    template <class T = Screen_Base> T* CheckAndGetScreen(ScreenName name) const { return GetScreen<T>(name); }

    void ShowScreen(ScreenName name);                                 // loads it first when needed
    void ShowScreen(ScreenName name, const Parameters& message);      // which it gets before it is shown
    void LoadScreen(ScreenName name, Action onComplete);              // makes sure that it exists, if it can
    bool CanOpen(ScreenName name) const;                              // it is there, or there is content for it
    void CheckAndLoadScreen(ScreenName name, Action _onScreenLoaded); // under the loading overlay
    void ShowScreenOnTop(ScreenName name);                            // the current one stays visible
    void ShowPreviousScreen();
    void HideTopScreen(bool isNeedShowAgain = false);
    void CloseScreensTill(ScreenName name, bool removeThisAlso);                                   // None and true: all
    void RegisterHideAnimCompleteEvent(Action action) { _OnHideAnimComplete = std::move(action); } // once, after the next hide
    void SendMessageToScreen(ScreenName name, const Parameters& message);                          // it has to be registered
    void ManualDeviceBack();                                                                       // as the back key does it
    bool isCurrentScreenIsPopup() const;

    void ShowLoading(bool isMiniLoading, const std::string& customTxt = {});
    // The player need not wait for a request that only fills the current screen: whoever leaves meanwhile drops it.
    void SetCancellableRequest(RoutineHandle request) { cancellableRequest = std::move(request); }
    void CancelRequest();
    bool CanLeaveWhileLoading() const;
    void HideLoading();                      // both overlays
    int GetMiniOrFullLoadingShowing() const; // 1 mini, 2 full, 0 none

    void Toggle_FloaterIcon_ShowHide(bool enable);
    void Toggle_FloaterIcon_ClickableState(bool enable);
    void InitialShowToggle_FloaterIcon(bool status);
    void SetSocialFloaterBasedOnScreenResolution(float resFactor);
    bool canShowFriendsIcon() const;

    // ---- from the first frame to the main menu, see game/online/startup ----
    void FetchRemoteConfig();
    void AutoLogin(); // with the stored token
    void OnAfterLoginSuccess(const Value& reply);
    void ProceedAfterLogin();
    void GetDashBoardAPIDataAndProceed(Action customAction = {}); // none: to the main menu
    void GetUserGameSettings();                                   // and other texts, if they changed
    void LoadCarInLandingScreen(Action onCarLoaded);
    void OnCarLoaded(const Value& lastSession = {});
    void RelaunchAPI(bool clearData = true, bool triggerRemoteConfig = false); // soft restart
    void DeepLinkToScreen(ScreenName screen, const std::string& code);
    void DeepLinkWhenAppIsOpen(ScreenName screen);
    void ShowLastSessionContinuePopup(const Value& last_session, Action backAction = {}); // of a race that still runs
    void RotateLandingScreenSkyBox();                                                     // somewhere else
    Routine ShowDunemarrClaimPopup(bool toCallAPI, Action OnComplete);                    // for players of the earlier game

    void Describe(Fields& fields) override;
    void FirstFrame() override;
    void Frame() override;

private:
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

    Screen_Base* Current() const { return GetScreen(currentScreen); }
    bool IsOpen(ScreenName name) const; // on the stack
    ScreenName TopScreen() const { return activeScreens.empty() ? ScreenName::None : activeScreens.back(); }
    void Pop(ScreenName name);
    void OpenScreen(ScreenName target); // over the current screen, or in its place
    void Present(ScreenName target);
    void ShowTopAgain(bool tellsChange = false);
    void ReplaceCurrent(ScreenName target);
    void CoverScreensBelow(ScreenName target);
    void UncoverScreens();
    void RaiseOverlays(); // above all other screens

    // Screens may take a while to slide away. The step that follows belongs to the navigation: it runs at the end of
    // the slide, or earlier when another screen is to be shown meanwhile.
    void HideThen(Screen_Base& screen, Action step);
    bool IsHiding() const;
    void FinishHiding();
    RoutineHandle cancellableRequest;             // the request that the player need not wait for
    std::vector<Ref<Screen_Base>> coveredScreens; // still open, but not to be seen
    Ref<Screen_Base> hidingScreen;
    Action afterHide;
    int hideCount = 0;
    Action _OnHideAnimComplete;

    void BackKeyReleased();
    void UpdateFloater();
    void SetFloater(FloaterIconState state);
};

// A screen of the current scene; none when it, or the whole manager, is missing.
template <class T> T* FindScreen(ScreenName name) { return ScreensManager::instance ? ScreensManager::instance->GetScreen<T>(name) : nullptr; }

} // namespace zento
