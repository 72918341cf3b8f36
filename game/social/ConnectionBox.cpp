#include "game/social/ConnectionBox.h"

#include "engine/ui/Label.h"
#include "game/multiplayer/MySocketManager.h"
#include "game/online/rest/NetworkManager.h"

namespace zento {

void OfferToRetry(const Object* owner, const Screen_Base* screen, Action retry, bool goesBack) {
    if (!screen || !screen->isActive) return;
    const auto offer = [owner = Ref(owner), retry, goesBack](const ResponseData*) {
        const Action leave = [] { ScreensManager::instance->ManualDeviceBack(); };
        PopupManager::instance->ShowPopup(owner.Get(), "Check your Internet connection and try again.", "ALERT", "RETRY", "CANCEL", false, retry,
                                          goesBack ? leave : Action());
    };
    if (!MySocketManager::instance->hasFriendsLoginEnded) return offer(nullptr);
    // The backend says why, and the game leaves for the login.
    NetworkManager::instance->GetApiData(owner, "get_currentut", {}, offer, {.ignoreError = true});
}

void TellRefusal(const std::string& event, const std::string& playerName) {
    const std::string what = event == "invite" || event == "block" ? event : event == "request" || event == "accept" ? "add" : "remove";
    ShowMessageBox("You can't " + what + " " + LiteralText(playerName) + " at the moment.", "ALERT", "OK");
}

} // namespace zento
