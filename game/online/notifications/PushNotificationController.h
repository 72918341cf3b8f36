#pragma once
#include "engine/device/PushMessages.h"
#include "game/Game.h"
#include "game/core/RaceState.h"

#include <optional>

namespace zento {

// What a push message wants.
struct PushNotifyDpData {
    std::string type;   // "PN": a screen of the game, "WEB": a web page
    int navigation = 0; // which screen
    std::string data;   // the page's address, or a code for the screen
    void Describe(Fields& fields) { fields("type", type)("navigation", navigation)("data", data); }
};

// The `data` of a message that leads to a private room.
struct PushnotifyNavigationData {
    std::string sec, value; // `value`: the room's code
    void Describe(Fields& fields) { fields("sec", sec)("value", value); }
};

struct FCMTokenResponse {
    std::string status; // "S": stored
    void Describe(Fields& fields) { fields("status", status); }
};

// Tells the backend where this device is reached, and follows the messages that come.
class PushNotificationController : public Component {
public:
    static inline Ref<PushNotificationController> instance;
    static inline std::optional<GameMode> gameModeFromMessage; // of the races that a message leads to, chosen when the menu opens them

    void UpdateFCMTokenToServer(const std::string& token); // once for each token
    static std::string UploadedToken();                    // the last that reached it
    void PushNotificationDeepLinkNavigation(const PushNotifyDpData& message);
    void OnTokenReceived(const std::string& token);
    void OnMessageReceived(const PushMessages::Data& data);

    void Created() override;
};

} // namespace zento
