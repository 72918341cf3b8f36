/*
 * Keeps the floating friends button in step with the notification count and the connection to the
 * friends server. Show() reads the connection state and then registers for both events, whose
 * callbacks update the count and the offline sign. A click stores the button's position in
 * targetPos and hands it, together with the tab, to the friends screen. When the application
 * pauses, the stored position is saved as a preference.
 */
#include "game/social/FriendsConnectFloatingScript.h"

#include "engine/data/Preferences.h"
#include "engine/ui/UiRect.h"
#include "game/core/GameManager.h"
#include "game/core/audio/AudioManager.h"
#include "game/core/ui/PopupManager.h"
#include "game/multiplayer/MySocketManager.h"
#include "game/social/NotificationsCount.h"

namespace zento {

static const RegisterComponent<FriendsConnectFloatingScript> friendsConnectFloatingScript("FriendsConnectFloatingScript");

void FriendsConnectFloatingScript::Describe(Fields& fields) {
    Component::Describe(fields);
    fields("buttonIconRect", buttonIconRect)("socialOffline", socialOffline)("notificationsBGObj", notificationsBGObj);
    fields("notificationsCountText", notificationsCountText);
    fields.Operation("OnClick_FriendsScreenButton", &FriendsConnectFloatingScript::OnClick_FriendsScreenButton, this);
    fields.Operation("OnClick_SocialOffline", &FriendsConnectFloatingScript::OnClick_SocialOffline, this);
}

void FriendsConnectFloatingScript::SetToggleIconState(FloaterIconState state) {
    switch (state) {
    case FloaterIconState::None: break;
    case FloaterIconState::Show:
        m_iconState = state;
        // The count is read directly here, so it is right even if Show() hasn't registered the
        // callback yet.
        OnReceiveNotificationsCountCallback(GameManager::instance->FriendNotiCount());
        object.SetActive(true);
        break;
    case FloaterIconState::Hide:
        m_iconState = state;
        object.SetActive(false);
        break;
    case FloaterIconState::Enable:
        // Example: Enable is stored if the state was None, but after Show it is dropped and the
        // state stays Show. The visibility of the object is the same in both cases.
        if (m_iconState != FloaterIconState::Show) m_iconState = state;
        break;
    case FloaterIconState::Disable:
        if (m_iconState != FloaterIconState::Hide) m_iconState = state;
        break;
    }
}

// The listeners are also registered when `status` is false, so a hidden button keeps its count and
// its offline sign up to date.
void FriendsConnectFloatingScript::Show(bool status) {
    object.SetActive(status);
    MySocketManager& sockets = *MySocketManager::instance;
    OnSocialConnectionChange(sockets.isFriendsSocketActive);
    targetPos = buttonIconRect->transform.Position();

    // Remove the listeners first, because this function can be called several times.
    GameManager::instance->OnFriendNotificationCountChange.Remove(this);
    GameManager::instance->OnFriendNotificationCountChange.Add(this, &FriendsConnectFloatingScript::OnReceiveNotificationsCountCallback);
    sockets.socialRegister.Remove(this);
    sockets.socialRegister.Add(this, &FriendsConnectFloatingScript::OnSocialConnectionChange);
}

void FriendsConnectFloatingScript::OnReceiveNotificationsCountCallback(int count) {
    ShowNotificationsCount(count, *notificationsBGObj, *notificationsCountText);
}

void FriendsConnectFloatingScript::OnSocialConnectionChange(bool isConnected) { socialOffline->SetActive(!isConnected); }

void FriendsConnectFloatingScript::OnClick_FriendsScreenButton(int tab) {
    PlaySfx(SoundType::FriendsBtnClick);
    OpenFriendsScreen(tab);
}

void FriendsConnectFloatingScript::OpenFriendsScreen(int tab) {
    targetPos = buttonIconRect->transform.Position(); // the button moves when the window changes its size
    ScreensManager::instance->ShowScreen(ScreenName::FriendsScreen, {targetPos, tab});
}

void FriendsConnectFloatingScript::OnClick_SocialOffline() {
    PopupManager::instance->ShowPopup("Social seems to be offline. Please try again later.", "ALERT", "OK");
}

void FriendsConnectFloatingScript::ApplicationPaused(bool paused) {
    // The end of a pause also arrives here, but only the start of one saves the position.
    if (!paused) return;
    const std::string resolutionFactor = "1"; // the button's position doesn't depend on the render resolution
    // The casts drop the fractions: the position (812.9, 340.2) is saved as "812|340|1".
    const std::string position = std::to_string(int(targetPos.x)) + "|" + std::to_string(int(targetPos.y));
    Preferences::SetText("floater_pos", position + "|" + resolutionFactor);
}

} // namespace zento
