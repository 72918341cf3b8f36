/*
 * Starts the analytics service, and once that succeeds, connects push messages and dynamic links
 * to their handlers. FirstFrame begins the start, and OnServiceStarted does the rest, so a failed
 * start leaves all three unconnected. Outgoing links carry a type and a code in their query.
 * OnDynamicLink reads the same two names back from an incoming link, so both sides must change
 * together.
 */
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

static constexpr int sessionTimeout = 30; // minutes without activity after which analytics count a new visit

void FireBaseInit::Created() { RegisterSingleton(*this, instance); }

void FireBaseInit::FirstFrame() {
    // A failed start leaves the flag false, so this stops a second start only after a success.
    if (firebaseInitialized) return;
    // The result arrives through the callback, so code after this call must not assume that the
    // service runs.
    Analytics::Start(WhileAlive(this, [this](bool isAvailable, const std::string& problem) { OnServiceStarted(isAvailable, problem); }));
}

void FireBaseInit::OnServiceStarted(bool isAvailable, const std::string& problem) {
    firebaseInitialized = isAvailable;
    if (!isAvailable) {
        LogError("FireBaseInit: no analytics, push messages and links in this run: ", problem);
        LoggerUtils::LogError(&object, {"Could not resolve all dependencies: ", problem});
        return;
    }
    // The handlers are added before PushMessages::Start, so a token or message that arrives during
    // the start finds them in place.
    if (PushNotificationController* push = PushNotificationController::instance) {
        PushMessages::tokenReceived.Add(push, &PushNotificationController::OnTokenReceived);
        PushMessages::received.Add(push, &PushNotificationController::OnMessageReceived);
    }
    Analytics::SetSessionTimeout(sessionTimeout);
    Analytics::SetUserId(Device::Info().id);
    DynamicLinks::received.Add(this, &FireBaseInit::OnDynamicLink);
    PushMessages::Start();
    PushMessages::AskPermission();
}

void FireBaseInit::CreateDynamicLink(const std::string& type, const std::string& code, const std::string& description,
                                     std::function<void(bool, const std::string&)> OnComplete) {
    // Type "pr" and code "42" append "?type=pr&code=42". Both are inserted unchanged, so they must
    // not contain '&' or '#', where QueryParameter ends a value.
    DynamicLink link{.target = partnerSite + "?type=" + type + "&code=" + code, .domain = linkDomain};
    link.androidPackage = androidPackage;
    link.iosBundle = iosBundle;
    link.title = GameManager::instance ? GameManager::instance->GAME_TITLE : "";
    link.description = description;
    link.picture = previewPicture;
    const auto onDone = [OnComplete = std::move(OnComplete)](DynamicLinks::Outcome outcome, const std::string& address) {
        // The callback is optional, and calling an empty std::function would throw.
        if (!OnComplete) return;
        switch (outcome) {
        case DynamicLinks::Outcome::Made: OnComplete(true, address); break;
        case DynamicLinks::Outcome::Canceled: OnComplete(false, "GETTING LINK WAS CANCELED"); break;
        case DynamicLinks::Outcome::Failed: OnComplete(false, "Encountered an error"); break;
        }
    };
    DynamicLinks::Create(link, onDone);
}

// Returns the value of a parameter from the query part of an address, or an empty text. If the parameter occurs twice, the last one counts.
static std::string QueryParameter(const std::string& link, const std::string& name) {
    const size_t queryStart = link.find('?');
    if (queryStart == std::string::npos) return "";
    // Without a '#', queryEnd is npos. The length below is then far too large, and substr cuts it
    // off at the end of the link.
    const size_t queryEnd = link.find('#', queryStart);
    std::istringstream query(link.substr(queryStart + 1, queryEnd - queryStart - 1));
    std::string value, part;
    while (std::getline(query, part, '&')) {
        // The "=" belongs to the comparison, so "code" doesn't match a parameter such as
        // "codec=1".
        const bool isWanted = part.starts_with(name + "=");
        if (isWanted) value = part.substr(name.size() + 1);
    }
    return value;
}

void FireBaseInit::OnDynamicLink(const std::string& link) {
    const bool hasQuery = link.find('?') != std::string::npos;
    // A link without a query isn't cleared, unlike one whose type or code is missing.
    if (!hasQuery) return;
    const std::string type = QueryParameter(link, "type");
    const std::string code = QueryParameter(link, "code");
    if (!type.empty() && !code.empty() && GameManager::instance) GameManager::instance->AddReferralsToTheList(type, code);
    DynamicLinks::ClearReceived(); // so that the link isn't handled again
}

void FireBaseInit::Destroyed() {
    // A component that isn't the registered instance must leave the service running for the one
    // that is.
    if (instance == this) Analytics::Stop();
}

void FireBaseInit::Describe(Fields& fields) {
    Component::Describe(fields);
    fields("partnerSite", partnerSite)("linkDomain", linkDomain)("androidPackage", androidPackage)("iosBundle", iosBundle);
    fields("previewPicture", previewPicture);
}

static const RegisterComponent<FireBaseInit> fireBaseInit("FireBaseInit");

} // namespace zento
