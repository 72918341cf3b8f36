#include "game/online/notifications/FireBaseInit.h"

#include "engine/data/Log.h"
#include "engine/device/Analytics.h"
#include "engine/device/Device.h"
#include "engine/device/DynamicLinks.h"
#include "engine/device/PushMessages.h"
#include "game/core/GameManager.h"
#include "game/core/LoggerUtils.h"
#include "game/online/notifications/PushNotificationController.h"

#include <sstream>

namespace zento {

void FireBaseInit::Created() { RegisterSingleton(*this, instance); }

void FireBaseInit::FirstFrame() {
    if (firebaseInitialized) return;
    Analytics::Start(WhileAlive(this, [this](bool isAvailable, const std::string& problem) { OnServiceChecked(isAvailable, problem); }));
}

void FireBaseInit::OnServiceChecked(bool isAvailable, const std::string& problem) {
    firebaseInitialized = isAvailable;
    if (!isAvailable) {
        LogError("FireBaseInit: no analytics, push messages and links in this run: ", problem);
        LoggerUtils::LogError(&object, {"Could not resolve all dependencies: ", problem});
        return;
    }
    constexpr int visitTimeout = 30; // minutes
    if (PushNotificationController* push = PushNotificationController::instance) {
        PushMessages::tokenReceived.Add(push, &PushNotificationController::OnTokenReceived);
        PushMessages::received.Add(push, &PushNotificationController::OnMessageReceived);
    }
    Analytics::SetSessionTimeout(visitTimeout);
    Analytics::SetUserId(Device::Info().id);
    DynamicLinks::received.Add(this, &FireBaseInit::OnDynamicLink);
    PushMessages::Start();
    PushMessages::AskPermission();
}

void FireBaseInit::CreateDynamicLink(const std::string& type, const std::string& code, const std::string& description,
                                     std::function<void(bool, const std::string&)> OnComplete) {
    DynamicLink link{.target = partnerSite + "?type=" + type + "&code=" + code, .domain = linkDomain};
    link.androidPackage = androidPackage;
    link.iosBundle = iosBundle;
    link.title = GameManager::instance ? GameManager::instance->GAME_TITLE : "";
    link.description = description;
    link.picture = previewPicture;
    DynamicLinks::Create(link, [OnComplete = std::move(OnComplete)](DynamicLinks::Outcome outcome, const std::string& address) {
        if (!OnComplete) return;
        if (outcome == DynamicLinks::Outcome::Made) OnComplete(true, address);
        else OnComplete(false, outcome == DynamicLinks::Outcome::Canceled ? "GETTING LINK WAS CANCELED" : "Encountered an error");
    });
}

void FireBaseInit::OnDynamicLink(const std::string& link) {
    const size_t query = link.find('?');
    if (query == std::string::npos) return;
    std::string type, code, part;
    std::istringstream parts(link.substr(query + 1, link.find('#', query) - query - 1));
    while (std::getline(parts, part, '&')) {
        const size_t equals = part.find('=');
        if (equals == std::string::npos) continue;
        const std::string name = part.substr(0, equals);
        if (name == "type") type = part.substr(equals + 1);
        if (name == "code") code = part.substr(equals + 1);
    }
    if (!type.empty() && !code.empty() && GameManager::instance) GameManager::instance->AddReferralsToTheList(type, code);
    DynamicLinks::ClearReceived();
}

void FireBaseInit::Destroyed() {
    if (instance == this) Analytics::Stop();
}

void FireBaseInit::Describe(Fields& fields) {
    Component::Describe(fields);
    fields("partnerSite", partnerSite)("linkDomain", linkDomain)("androidPackage", androidPackage)("iosBundle", iosBundle);
    fields("previewPicture", previewPicture);
}

static const RegisterComponent<FireBaseInit> fireBaseInit("FireBaseInit");

} // namespace zento
