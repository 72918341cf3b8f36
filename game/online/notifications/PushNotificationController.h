#pragma once
#include "engine/device/PushMessages.h"
#include "game/Game.h"
#include "game/core/RaceState.h"

#include <optional>

namespace zento {

// The content of a push message.
struct PushNotifyDpData {
    std::string type;   // "PN" opens a screen of the game; "WEB" opens a web page
    int navigation = 0; // number of the screen; see `destinations` in the source file
    std::string data;   // address of the web page, or a code that the screen gets
    void Describe(Fields& fields) { fields("type", type)("navigation", navigation)("data", data); }
};

// The content of PushNotifyDpData::data if the message invites the player to a private room.
struct PushnotifyNavigationData {
    std::string sec;   // not used
    std::string value; // id of the room
    void Describe(Fields& fields) { fields("sec", sec)("value", value); }
};

struct FCMTokenResponse {
    std::string status; // "S" if the backend has stored the token
    void Describe(Fields& fields) { fields("status", status); }
};

// Receives push messages and opens the screens or web pages that they name. The backend needs a token to reach this device, so this class
// also sends the token to the backend.
class PushNotificationController : public Component {
public:
    static inline Ref<PushNotificationController> instance;
    // Game mode that a message has chosen for GameModesSelectionScreen. It is applied when the main menu opens.
    static inline std::optional<GameMode> gameModeFromMessage;

    void UpdateFCMTokenToServer(const std::string& token); // sends the token if the backend doesn't have it yet
    static std::string UploadedToken();                    // returns the last token that the backend has stored
    void PushNotificationDeepLinkNavigation(const PushNotifyDpData& message);
    void OnTokenReceived(const std::string& token);
    void OnMessageReceived(const PushMessages::Data& data);

    void Created() override;
};

} // namespace zento
