#include "game/social/ConnectionBox.h"

#include "engine/ui/Label.h"
#include "game/multiplayer/MySocketManager.h"
#include "game/online/rest/NetworkManager.h"

namespace zento {

void OfferToRetry(const Object* owner, const Screen_Base* screen, Action retry, CancelAction cancelAction) {
    if (!screen || !screen->isActive) return;
    const auto showMessageBox = [owner = Ref(owner), retry, cancelAction](const ResponseData*) {
        Action onCancel;
        if (cancelAction == CancelAction::GoBack) onCancel = [] { ScreensManager::instance->ManualDeviceBack(); };
        PopupManager::instance->ShowPopup(owner.Get(), "Check your Internet connection and try again.", "ALERT", "RETRY", "CANCEL", false, retry, onCancel);
    };
    if (!MySocketManager::instance->hasFriendsLoginEnded) {
        showMessageBox(nullptr);
        return;
    }
    // The player is no longer logged in. Any request to the backend now returns the reason, and the game goes back to the login screen.
    NetworkManager::instance->GetApiData(owner, "get_currentut", {}, showMessageBox, {.ignoreError = true});
}

static std::string RefusedAction(const std::string& event) {
    if (event == "invite" || event == "block") return event;
    if (event == "request" || event == "accept") return "add";
    return "remove";
}

void ShowRefusal(const std::string& event, const std::string& playerName) {
    ShowMessageBox("You can't " + RefusedAction(event) + " " + LiteralText(playerName) + " at the moment.", "ALERT", "OK");
}

} // namespace zento
