/*
 * Handles two separate flows. A token goes from the push service into the player data, and
 * UpdateFCMTokenToServer later sends it to the backend and records the success in two preferences.
 * A message is parsed from JSON and then opens a web page, passes on a room invitation, or leaves
 * a screen request in ScreensManager for the landing scene.
 */
#include "game/online/notifications/PushNotificationController.h"

#include "engine/data/Log.h"
#include "engine/data/Preferences.h"
#include "engine/data/Secrets.h"
#include "engine/device/Device.h"
#include "game/core/GameDataManager.h"
#include "game/core/GameManager.h"
#include "game/core/ui/ScreensManager.h"
#include "game/online/rest/NetworkManager.h"

namespace zento {

// Keys of saved preferences.
static constexpr const char* isUploadedKey = "fcmUpdated";  // exists if the backend has the current token
static constexpr const char* uploadedTokenKey = "fcmToken"; // the last token that the backend has stored, encrypted

// The screens that a message can open, by the number in PushNotifyDpData::navigation.
struct Destination {
    int navigation;
    ScreenName screen;
    std::optional<GameMode> mode = {};
};
// Number 9 has no row because PushNotificationDeepLinkNavigation handles private rooms before it
// searches this table.
static const Destination destinations[] = {
    {0, ScreenName::ShopScreen},
    {1, ScreenName::Missions},
    {2, ScreenName::GameModesSelectionScreen, GameMode::QUICKRACE},
    {3, ScreenName::GameModesSelectionScreen, GameMode::TOURNAMENTS},
    {4, ScreenName::Garage_CarSelection},
    {5, ScreenName::ReferralPopup},
    {6, ScreenName::SpinWheelPopup},
    {7, ScreenName::Inbox},
    {8, ScreenName::CommunityPopup},
    {10, ScreenName::FriendsScreen},
};
static constexpr int privateRoomNavigation = 9; // The message invites the player to a private room.

void PushNotificationController::Created() { RegisterSingleton(*this, instance); }

// ---- token ----

void PushNotificationController::OnTokenReceived(const std::string& token) {
    if (GameDataManager::instance) GameDataManager::instance->playerData->UpdateFCMToken(token);
}

void PushNotificationController::UpdateFCMTokenToServer(const std::string& token) {
    // The existence of the key counts, not its value. A new token is therefore sent only once the
    // key is gone.
    const bool isUploaded = Preferences::Has(isUploadedKey);
    if (token.empty() || isUploaded || !NetworkManager::instance) return;
    // The token is captured by value because the reply can arrive after this function has
    // returned.
    const auto onReply = [token](const ResponseData* reply) {
        FCMTokenResponse response;
        if (reply) ReadRecord(reply->jObject, response, "update_fcm");
        // A missing reply leaves the status empty, which counts as not stored.
        const bool isStored = response.status == "S";
        if (!isStored) return; // The token is sent again when the main menu is loaded the next time.

        // The token can change while the request runs. If A was sent and B has arrived since, A is
        // saved as the uploaded token, but the flag stays unset so that B is still sent.
        const bool isCurrentToken = !GameDataManager::instance || GameDataManager::instance->playerData->_fcmToken == token;
        if (isCurrentToken) Preferences::SetText(isUploadedKey, "Y");
        Preferences::SetText(uploadedTokenKey, Secrets::Encrypt(token));
    };
    NetworkManager::instance->GetApiData("update_fcm", {{"fcm", token}}, onReply, {.ignoreError = true});
}

// The result is empty if the saved text can't be decrypted.
std::string PushNotificationController::UploadedToken() { return Secrets::Decrypt(Preferences::GetText(uploadedTokenKey)).value_or(""); }

// ---- messages ----

void PushNotificationController::OnMessageReceived(const PushMessages::Data& data) {
    const auto content = data.find("dataString");
    if (content == data.end()) return;
    const ParsedJson json = ParseJson(content->second);
    PushNotifyDpData message;
    if (json && ReadRecord(json.value, message, "push message")) PushNotificationDeepLinkNavigation(message);
}

static void OpenWebPage(const std::string& address) {
    // Other schemes, which could start another app, are logged and not opened.
    const bool isWebPage = address.starts_with("http://") || address.starts_with("https://");
    if (isWebPage) Device::OpenUrl(address);
    else LogWarning("A push message names no web page");
}

static void OpenPrivateRoom(const PushNotifyDpData& message) {
    PushnotifyNavigationData room;
    // The data field is itself a JSON text inside the message, such as {"value":"42"}. Without a
    // value, nothing is opened.
    ReadRecord(ParseJson(message.data).value, room, "push message");
    if (GameManager::instance && !room.value.empty()) GameManager::instance->AddReferralsToTheList("pr", room.value);
}

void PushNotificationController::PushNotificationDeepLinkNavigation(const PushNotifyDpData& message) {
    GameManager* game = GameManager::instance;
    // This runs before the type is checked, so messages that open nothing are counted too.
    // Navigation 7 is logged as "deeplinkdata_7".
    if (game) game->FirebaseLogEvent("zen_deeplink", "push_notifications", "deeplinkdata_" + std::to_string(message.navigation));
    if (message.type == "WEB") {
        OpenWebPage(message.data);
        return;
    }
    if (message.type != "PN") return;
    if (message.navigation == privateRoomNavigation) {
        OpenPrivateRoom(message);
        return;
    }
    // An unknown number matches no row and leaves an earlier screen request untouched.
    for (const Destination& destination : destinations) {
        if (destination.navigation != message.navigation) continue;
        // Rows without a mode assign an empty one, which clears the choice of an earlier message.
        gameModeFromMessage = destination.mode;
        ScreensManager::deepLinkScreen = {destination.screen, message.data}; // The landing scene opens the screen once it is ready.
    }
}

static const RegisterComponent<PushNotificationController> pushNotificationController("PushNotificationController");

} // namespace zento
