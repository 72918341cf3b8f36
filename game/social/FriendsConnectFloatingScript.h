#pragma once
#include "game/core/ui/ScreensManager.h"

namespace zento {

// The friends button that floats above the menus. It shows the number of new notifications and opens the friends screen.
class FriendsConnectFloatingScript : public Component {
public:
    Vector3 targetPos; // position of the button in pixels when the friends screen was last opened

    FloaterIconState ToggleIconState() const { return m_iconState; }
    // Show and Hide change whether the button is visible. Enable and Disable are only stored. Enable doesn't replace the state Show, and
    // Disable doesn't replace the state Hide.
    void SetToggleIconState(FloaterIconState state);
    void Show(bool status); // shows or hides the button and starts listening for changes
    void OnReceiveNotificationsCountCallback(int count);
    void OnSocialConnectionChange(bool isConnected);
    void OnClick_FriendsScreenButton(int tab);
    void OpenFriendsScreen(int tab);
    void OnClick_SocialOffline();
    void OnScreenResolutionChanged(float /*resFactor*/) {} // does nothing: the size of the interface doesn't depend on the render resolution

    void ApplicationPaused(bool paused) override;
    void Describe(Fields& fields) override;

private:
    Ref<UiRect> buttonIconRect;
    Ref<SceneObject> socialOffline, notificationsBGObj;
    Ref<Label> notificationsCountText;
    FloaterIconState m_iconState = FloaterIconState::None;
};

} // namespace zento
