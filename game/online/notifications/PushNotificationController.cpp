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

static constexpr const char* isUploadedKey = "fcmUpdated";
static constexpr const char* uploadedTokenKey = "fcmToken"; // encrypted
static constexpr int privateRoomNavigation = 9;

struct Destination {
    int navigation;
    ScreenName screen;
    std::optional<GameMode> mode = {};
};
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

void PushNotificationController::Created() { RegisterSingleton(*this, instance); }

void PushNotificationController::OnTokenReceived(const std::string& token) {
    if (GameDataManager::instance) GameDataManager::instance->playerData->UpdateFCMToken(token);
}

void PushNotificationController::UpdateFCMTokenToServer(const std::string& token) {
    if (token.empty() || Preferences::Has(isUploadedKey) || !NetworkManager::instance) return;
    const auto onReply = [token](const ResponseData* reply) {
        FCMTokenResponse answer;
        if (reply) ReadRecord(reply->jObject, answer, "update_fcm");
        if (answer.status != "S") return; // the next dashboard tries again
        const bool isLatest = !GameDataManager::instance || GameDataManager::instance->playerData->_fcmToken == token;
        if (isLatest) Preferences::SetText(isUploadedKey, "Y");
        Preferences::SetText(uploadedTokenKey, Secrets::Encrypt(token));
    };
    NetworkManager::instance->GetApiData("update_fcm", {{"fcm", token}}, onReply, {.ignoreError = true});
}

std::string PushNotificationController::UploadedToken() { return Secrets::Decrypt(Preferences::GetText(uploadedTokenKey)).value_or(""); }

void PushNotificationController::OnMessageReceived(const PushMessages::Data& data) {
    const auto text = data.find("dataString");
    if (text == data.end()) return;
    const ParsedJson json = ParseJson(text->second);
    PushNotifyDpData message;
    if (json && ReadRecord(json.value, message, "push message")) PushNotificationDeepLinkNavigation(message);
}

static void OpenWebPage(const std::string& address) {
    if (address.starts_with("http://") || address.starts_with("https://")) Device::OpenUrl(address);
    else LogWarning("A push message names no web page");
}

void PushNotificationController::PushNotificationDeepLinkNavigation(const PushNotifyDpData& message) {
    GameManager* game = GameManager::instance;
    if (game) game->FirebaseLogEvent("zen_deeplink", "push_notifications", "deeplinkdata_" + std::to_string(message.navigation));
    if (message.type == "WEB") return OpenWebPage(message.data);
    if (message.type != "PN") return;
    if (message.navigation == privateRoomNavigation) {
        PushnotifyNavigationData room;
        ReadRecord(ParseJson(message.data).value, room, "push message");
        if (game && !room.value.empty()) game->AddReferralsToTheList("pr", room.value);
        return;
    }
    for (const Destination& destination : destinations) {
        if (destination.navigation != message.navigation) continue;
        gameModeFromMessage = destination.mode;
        ScreensManager::deepLinkScreen = {destination.screen, message.data};
    }
}

static const RegisterComponent<PushNotificationController> pushNotificationController("PushNotificationController");

} // namespace zento
