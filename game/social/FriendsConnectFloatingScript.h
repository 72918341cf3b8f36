#pragma once
#include "game/core/ui/ScreensManager.h"

namespace zento {

// The friends button that floats over the menus: how much news there is, and the way to the friends screen.
class FriendsConnectFloatingScript : public Component {
public:
    Vector3 targetPos; // of the icon, in pixels, when the friends screen last opened beside it

    FloaterIconState ToggleIconState() const { return m_iconState; }
    void SetToggleIconState(FloaterIconState state);
    void Show(bool status);
    void OnReceiveNotificationsCountCallback(int count);
    void OnSocialConnectionChange(bool isConnected);
    void OnClick_FriendsScreenButton(int tab);
    void OpenFriendsScreen(int tab); // beside the icon
    void OnClick_SocialOffline();
    void OnScreenResolutionChanged(float /*resFactor*/) {} // the interface keeps its own resolution

    void ApplicationPaused(bool paused) override;
    void Describe(Fields& fields) override;

private:
    Ref<UiRect> buttonIconRect;
    Ref<SceneObject> socialOffline, notificationsBGObj;
    Ref<Label> notificationsCountText;
    FloaterIconState m_iconState = FloaterIconState::None;
};

} // namespace zento
