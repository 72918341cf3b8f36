#include "game/online/rest/NetworkManager.h"

#include "engine/data/Files.h"
#include "engine/data/Log.h"
#include "engine/device/Device.h"
#include "engine/time/Time.h"
#include "game/core/GameDataManager.h"
#include "game/core/GameManager.h"
#include "game/core/LoggerUtils.h"
#include "game/core/ui/PopupManager.h"
#include "game/core/ui/ScreensManager.h"
#include "game/online/config/GameConfigSO.h"
#include "game/online/records/CoinsBalance.h"
#include "game/online/records/EnvelopeRecords.h"
#include "game/shop/AdsManager.h"
#include "game/vehicle/appearance/CarMaker.h"

#include <algorithm>
#include <random>
#include <sstream>

namespace zento {

static const std::string remoteConfigEndpoint = "get_remoteconfig";
static const std::string cancelledRequestsFile = "Cancelled.json";
static constexpr int64_t maxReplySize = 4 << 20;     // bytes; far more than any normal reply
static constexpr size_t maxCancelledRequests = 20;   // the backend remembers this many request ids of each player
static constexpr float secondsBeforeCallerRetry = 3; // see Options::callerRetries

static const std::string serverDownMessage = "Unable to connect server";
static const std::string noConnectionMessage = "Check your Internet connection and try again.";

void NetworkManager::Created() {
    if (!RegisterSingleton(*this, instance)) return;
    cancelledRequests = LoadRecord(cancelledRequestsFile, cancelledRequests);
}

// ---- loading overlays and message boxes ----

namespace {

enum class Overlay { None = 0, Mini = 1, Full = 2 }; // values of ScreensManager::GetMiniOrFullLoadingShowing()

// Hides the loading overlay and returns the one that was visible.
Overlay HideOverlay() {
    if (!ScreensManager::instance) return Overlay::None;
    const Overlay visibleOverlay = Overlay(ScreensManager::instance->GetMiniOrFullLoadingShowing());
    ScreensManager::instance->HideLoading();
    return visibleOverlay;
}
void ShowOverlay(Overlay overlay) {
    if (overlay != Overlay::None && ScreensManager::instance) ScreensManager::instance->ShowLoading(overlay == Overlay::Mini);
}

void Quit() {
    if (GameManager::instance) GameManager::instance->QuitApplication();
}

// Shows a message after which the game can't go on. All other message boxes are closed.
void ShowFinalMessageBox(const std::string& text, const std::string& title, const std::string& yes, Action onYes) {
    if (PopupManager::instance) PopupManager::instance->DismissAll();
    ShowMessageBox(text, title, yes, std::move(onYes));
}

} // namespace

// ---- sending requests ----

void NetworkManager::RegisterTimeOutErrorCallbacks(Action onRetry, Action onCancel) {
    retryAction = std::move(onRetry);
    cancelAction = std::move(onCancel);
}

void NetworkManager::Frame() {
    // If no request was sent after the actions were registered, an unrelated later request must not get them.
    retryAction = nullptr;
    cancelAction = nullptr;
}

static std::string EmailId() { return GameDataManager::instance ? GameDataManager::instance->EmailId() : std::string(); }
static std::string Token() { return GameDataManager::instance ? GameDataManager::instance->Token() : std::string(); }
static std::string Gid() { return GameDataManager::instance ? GameDataManager::instance->Gid() : std::string(); }
static std::string ConfigProperty(const char* key) { return GameConfigSO::Instance().GetConfigProperty(key).value_or(""); }

// Returns the value of a form field or header, or null if it is missing.
static const std::string* FindValue(const HttpFields& fields, const std::string& name) {
    const auto field = std::ranges::find(fields, name, &HttpFields::value_type::first);
    return field == fields.end() ? nullptr : &field->second;
}

static void AppendFields(FormFields& fields, const FormFields& newFields) { fields.insert(fields.end(), newFields.begin(), newFields.end()); }

// Returns the fields that every request contains.
FormFields NetworkManager::CommonFields() const {
    const GameManager* game = GameManager::instance;
    return {{"app_ver", std::to_string(GameConfigSO::Instance().appVersionCode)},
            {"device_id", game ? game->Device_Id : Device::Info().id},
            {"platform", std::to_string(int(game ? game->PlatFormCode : PlatformTypeEnum::Android))}};
}

static void LogRequest(const SceneObject& object, const char* operation, const FormFields& fields, const std::string& endpoint) {
    Value fieldsByName = Value::MakeObject();
    for (const auto& [name, value] : fields) fieldsByName.Set(name, value);
    LoggerUtils::Log(&object, {operation, fieldsByName, " URL :: ", endpoint});
}

std::string NetworkManager::NewRequestId() {
    std::random_device random; // The game's own random numbers could repeat, because they can be seeded.
    std::ostringstream id;
    for (int i = 0; i < 4; ++i) id << std::hex << random();
    return id.str();
}

RoutineHandle NetworkManager::GetApiData(const std::string& appendURL, FormFields fields, Response response, Options options) {
    Request request{.http = {}, .response = std::move(response), .options = options};
    const std::string* requestId = FindValue(fields, "request_id");
    if (requestId && !options.isResentLater) request.cancellableId = *requestId;

    request.reportedCancellations = CancelledRequestIds();
    if (!request.reportedCancellations.empty()) fields.emplace_back("given_up", request.reportedCancellations);

    const bool hasEmailAddress = FindValue(fields, "email_id") != nullptr;
    AppendFields(fields, CommonFields());
    if (!hasEmailAddress && !EmailId().empty()) fields.emplace_back("email_id", EmailId());

    LogRequest(object, "-------GetApiData -------", fields, appendURL);
    request.http.url = api_base_url + appendURL;
    request.http.headers = {{"x-api-key", ConfigProperty("XAPIKEY")}, {"Authorization", Token()}};
    request.http.form = std::move(fields);
    request.http.isPost = true;
    return Send(std::move(request));
}

void NetworkManager::GetApiData_BeforeLogin(const std::string& appendURL, FormFields fields, Response response, int timeOut, bool showLoadingOnError) {
    AppendFields(fields, CommonFields());
    LogRequest(object, "-------GetApiData_BeforeLogin ------- ", fields, appendURL);
    HttpRequest http{.url = api_base_url + appendURL, .headers = {{"x-api-key", ConfigProperty("XAPIKEY")}}, .form = std::move(fields), .isPost = true};
    const Options options{.timeOut = timeOut, .showQuitOnError = true, .showLoadingOnError = showLoadingOnError};
    Send({.http = std::move(http), .response = std::move(response), .options = options});
}

void NetworkManager::GetRemoteConfigData(Response response) {
    FormFields fields = CommonFields();
    const GameDataManager* data = GameDataManager::instance;
    fields.emplace_back("ads_ver", std::to_string(data ? data->dynamicAdsData.adsVersion : 0));
    fields.emplace_back("flying_obj_ads_ver", std::to_string(data ? data->flying_obj_Ad_Data.flying_obj_adsVersion : 0));
    if (!EmailId().empty()) fields.emplace_back("email_id", EmailId());

    const std::string url = GameConfigSO::Instance().baseApiUrl + "api/" + remoteConfigEndpoint;
    HttpRequest http{.url = url, .headers = {{"x-api-key", ConfigProperty("XAPIKEY")}}, .form = std::move(fields), .isPost = true};
    Send({.http = std::move(http), .response = std::move(response), .options = {.showQuitOnError = true}});
}

void NetworkManager::UpdateConfigValues(const std::string& baseUrl, const std::string& mpBaseUrl, const std::string& manage_friends_namespace) {
    api_base_url = baseUrl + "/";
    mp_base_url = mpBaseUrl;
    ManageFriends_NameSpace = manage_friends_namespace;
}

void NetworkManager::IgnorePendingReplies() { ++requestGeneration; }

// Sends a request for the first time, or once more after RETRY.
RoutineHandle NetworkManager::Send(Request request) {
    request.http.timeout = float(request.options.timeOut);
    request.http.maxReplyBytes = maxReplySize;
    request.generation = requestGeneration;
    request.newestReplyTimeWhenSent = newestReplyTime;
    const bool isFirstAttempt = request.playerId.empty();
    if (isFirstAttempt) request.playerId = Gid(); // After RETRY, keep the first player: another one may have logged in since.

    request.retryAction = std::exchange(retryAction, nullptr);
    request.cancelAction = std::exchange(cancelAction, nullptr);
    const bool canShowRetryButton = !request.options.ignoreError;
    if (canShowRetryButton && !request.retryAction) request.retryAction = MakeResendAction(request);
    return StartRoutine(SendWebRequest(std::move(request)));
}

// Returns an action that sends the same request again.
Action NetworkManager::MakeResendAction(Request request) {
    return [request = std::move(request)] {
        if (!instance) return;
        instance->RegisterTimeOutErrorCallbacks({}, request.cancelAction);
        instance->Send(request);
    };
}

Routine NetworkManager::SendWebRequest(Request request) {
    const std::string url = request.http.url;
    LoggerUtils::Log(&object, {"-------API_Request-------", url, "::Start Time::", float(Time::RealNow())});
    const HttpCall transfer = Http::Send(request.http);
    co_await transfer;
    const HttpReply& reply = transfer.Reply();
    LoggerUtils::Log(&object, {"-------API_Request-------", url, "::End Time::", float(Time::RealNow())});
    LoggerUtils::Log(&object, {"URL == " + url + " == " + reply.body + ":: Error == " + reply.error});

    const bool isIgnored = request.generation != requestGeneration; // see IgnorePendingReplies()
    if (isIgnored) {
        ReportEndedLogin(request);
        co_return;
    }
    if (!reply.IsSuccess()) {
        if (reply.statusCode == 404) LogError("NetworkManager: there is no ", url);
        const bool isServerDown = reply.statusCode >= 500 || reply.outcome != HttpOutcome::ConnectionError;
        OnRequestFailed(request, isServerDown ? serverDownMessage : noConnectionMessage);
        co_return;
    }

    ParsedJson body = ParseJson(reply.body);
    const std::string status = body.value["status"].ToText();
    const std::string message = body.value["msg"].ToText();
    if (status.empty()) { // The backend always sends a status. This reply comes from something in between, such as a proxy.
        OnRequestFailed(request, serverDownMessage);
    } else if (status == "UA") {
        OnLoginRefused(request, message);
    } else if (status == "E") {
        OnRequestFailed(request, message);
    } else {
        ResponseData data{.statusCode = reply.statusCode, .jObject = std::move(body.value)};
        data.responseHeaders.insert(reply.headers.begin(), reply.headers.end());
        OnReply(request, std::move(data));
    }
}

// ---- failed requests ----

void NetworkManager::OnRequestFailed(const Request& request, const std::string& message) {
    if (request.options.ignoreError) CallBackWithoutReply(request);
    else OfferRetry(request, message);
}

// Calls the callback with null, as promised by Options::ignoreError.
void NetworkManager::CallBackWithoutReply(const Request& request) {
    if (!request.response) return;
    if (!request.options.callerRetries) {
        request.response(nullptr);
        return;
    }
    const auto callBack = [this, response = request.response, generation = request.generation] {
        const bool isIgnored = generation != requestGeneration;
        if (!isIgnored) response(nullptr);
    };
    CallAfterRealTime(secondsBeforeCallerRetry, WhileAlive(this, callBack));
}

void NetworkManager::OfferRetry(const Request& request, const std::string& message) {
    const Overlay visibleOverlay = HideOverlay();
    const Overlay overlayAfterRetry = request.options.showLoadingOnError ? visibleOverlay : Overlay::None;
    const auto retry = [overlayAfterRetry, retryAction = request.retryAction] {
        ShowOverlay(overlayAfterRetry);
        retryAction();
    };

    const bool canOnlyQuit = request.options.showQuitOnError && !request.cancelAction;
    if (canOnlyQuit) {
        ShowMessageBox(message, "ALERT", "RETRY", retry, "QUIT", Quit);
        return;
    }

    // The backend may have carried out the request although the reply got lost. Then CANCEL also has to update the balances.
    const bool mayHaveChangedBalances = request.options.byPassUTBalance || !request.cancellableId.empty();
    const auto cancel = [mayHaveChangedBalances, requestId = request.cancellableId, cancelAction = request.cancelAction] {
        if (mayHaveChangedBalances && instance) instance->CancelRequest(requestId);
        if (cancelAction) cancelAction();
    };
    ShowMessageBox(message, "ALERT", "RETRY", retry, "CANCEL", cancel);
}

// ---- cancelled requests ----

void NetworkManager::CancelRequest(const std::string& requestId) {
    if (!requestId.empty()) cancelledRequests.push_back({Gid(), requestId});
    if (cancelledRequests.size() > maxCancelledRequests) cancelledRequests.erase(cancelledRequests.begin());
    SaveRecord(cancelledRequestsFile, cancelledRequests);
    RefreshBalancesInBackground(); // This request already reports the cancelled one.
}

// Returns the ids of the player's cancelled requests, separated by commas.
std::string NetworkManager::CancelledRequestIds() const {
    std::string ids;
    for (const CancelledRequest& cancelled : cancelledRequests) {
        if (cancelled.player != Gid()) continue;
        if (!ids.empty()) ids += ",";
        ids += cancelled.requestId;
    }
    return ids;
}

// Removes the cancelled requests that the backend now knows about. Tells the player if one of them had already been carried out.
void NetworkManager::RemoveReportedCancellations(const Request& request, const Value& reply) {
    const auto wasReported = [&request](const CancelledRequest& cancelled) {
        return request.reportedCancellations.find(cancelled.requestId) != std::string::npos;
    };
    const size_t removedCount = std::erase_if(cancelledRequests, wasReported);
    if (removedCount == 0) return; // Another request has reported them, too, and was answered first.
    SaveRecord(cancelledRequestsFile, cancelledRequests);
    const bool wasCarriedOut = reply["was_done"].ToInt() == 1;
    if (wasCarriedOut && GameManager::instance) GameManager::instance->ShowToastMessage("Your last request went through before you cancelled.");
}

// ---- ended logins ----

// Tells the caller that no reply will come. Only uploads need this.
void NetworkManager::ReportEndedLogin(const Request& request) {
    if (request.reportsEndedLogin && request.response) request.response(nullptr);
}

// Waits for the login screen before it shows the message. A message box of the current scene would be destroyed with the scene.
static Routine ShowMessageOnLoginScreen(std::string message) {
    const std::function<bool()> isOnLoginScreen = [] {
        return !ScreensManager::instance || ScreensManager::instance->currentScreen == ScreenName::LoginScreen;
    };
    co_await Until(isOnLoginScreen);
    ShowMessageBox(message, "ALERT", "OK");
}

static bool IsRemoteConfigUrl(std::string url) {
    std::transform(url.begin(), url.end(), url.begin(), [](unsigned char character) { return char(std::tolower(character)); });
    return url.ends_with(remoteConfigEndpoint);
}

void NetworkManager::OnLoginRefused(const Request& request, const std::string& message) {
    // The player may have got a new login since the request was sent, for example by verifying an e-mail address.
    const std::string* sentToken = FindValue(request.http.headers, "Authorization");
    if (sentToken && *sentToken != Token()) {
        ResendWithCurrentLogin(request);
        return;
    }

    HideOverlay();
    if (IsRemoteConfigUrl(request.http.url)) {
        ShowFinalMessageBox(message, "ALERT", "QUIT", Quit);
        return;
    }
    IgnorePendingReplies(); // The backend refuses all requests that are still under way, but the game must restart only once.
    if (ScreensManager::instance) ScreensManager::instance->RelaunchAPI(true, false);
    StartRoutine(ShowMessageOnLoginScreen(message));
    ReportEndedLogin(request);
}

// Sends a request again with the new token, unless it belongs to another player.
void NetworkManager::ResendWithCurrentLogin(Request request) {
    const bool isSamePlayer = !Token().empty() && request.playerId == Gid();
    if (!isSamePlayer) {
        ReportEndedLogin(request);
        return;
    }
    const auto token = std::ranges::find(request.http.headers, "Authorization", &HttpFields::value_type::first);
    token->second = Token();
    RegisterTimeOutErrorCallbacks(request.retryAction, request.cancelAction);
    Send(std::move(request));
}

// ---- normal replies ----

static void ShowUpdateBox(const AppConfig& config, const std::string& message) {
    const auto openStore = [address = config.UpdateAppURL] {
        Device::OpenUrl(address);
        Quit();
    };
    ShowFinalMessageBox(message, "UPDATE", "OK", openStore);
}

static void ShowMaintenanceBox(const AppConfig& config, const std::string& message) {
    ShowFinalMessageBox(message, "MAINTENANCE", "QUIT", Quit);
    const bool isInDays = config.IsTimerRunInDays == "Y";
    if (PopupManager::instance) PopupManager::instance->UpdateTimerMessage_Maintenance(isInDays, config.MaintenanceTime);
}

static void ApplyBalances(const Value& reply) {
    const auto profile = GameDataManager::instance ? GameDataManager::instance->profileDetails : nullptr;
    const NetworkManager* network = NetworkManager::instance;
    const bool hasBalances = reply["coin_bal"].IsObject();
    const bool isOutdated = network && network->IsOutdated(reply);
    if (!hasBalances || isOutdated) return;
    CoinsBalance balance;
    ReadRecord(reply["coin_bal"], balance, "coin_bal");
    if (network) LoggerUtils::Log(&network->object, {"NetworkManager current UT <<<<< ", balance.zc_balance});
    if (profile) profile->UpdateBalances(balance);
}

static void ApplyEntitlements(const Value& reply) {
    AppUserSettings entitlements;
    ReadRecord(reply["user_settings"], entitlements, "user_settings");
    GameDataManager* data = GameDataManager::instance;
    if (data && data->playerData->isPremiumUser != entitlements.is_premium) {
        data->playerData->SetAsPremiumUser(entitlements.is_premium);
        if (data->selectedCarMaker) data->selectedCarMaker->SetPremiumUser(entitlements.is_premium);
    }
    if (AdsManager::instance) AdsManager::instance->canShowAdsToThisUser = !entitlements.no_ads;
}

void NetworkManager::OnReply(const Request& request, ResponseData reply) {
    const Value& body = reply.jObject;
    AppConfig config;
    ReadRecord(body["app_config"], config, "app_config");
    const bool needsUpdate = config.ForceUpdate == "Y";
    const bool isInMaintenance = config.Maintenance == "Y";
    if (needsUpdate || isInMaintenance) {
        if (request.options.ignoreError) {
            CallBackWithoutReply(request);
            return;
        }
        HideOverlay();
        const std::string message = body["msg"].ToText();
        if (needsUpdate) ShowUpdateBox(config, message);
        else ShowMaintenanceBox(config, message);
        return;
    }

    LoggerUtils::Log(&object, {"responseData.statusCode == ", reply.statusCode});
    RemoveReportedCancellations(request, body);
    UpdateNewestReplyTime(request, body);
    if (!request.options.byPassUTBalance) ApplyBalances(body);
    if (body["user_settings"].IsObject() && !IsOutdated(body)) ApplyEntitlements(body);
    if (request.response) request.response(&reply);
}

void NetworkManager::UpdateNewestReplyTime(const Request& request, const Value& reply) {
    const int64_t replyTime = reply["told_at"].ToInt64(newestReplyTime);
    // The request was sent after the newest reply had arrived. So if the time is earlier, the backend's clock was set back.
    const bool wasClockSetBack = replyTime < request.newestReplyTimeWhenSent;
    newestReplyTime = wasClockSetBack ? replyTime : std::max(newestReplyTime, replyTime);
}

// ---- balances and rewards ----

bool NetworkManager::IsOutdated(const Value& reply) const { return reply["told_at"].ToInt64(newestReplyTime) < newestReplyTime; }

void NetworkManager::RefreshBalancesInBackground() {
    ++latestBalanceRefresh;
    const auto retryIfFailed = [this, number = latestBalanceRefresh](const ResponseData* reply) {
        const bool isLatest = number == latestBalanceRefresh; // A later refresh makes this one unnecessary.
        if (!reply && isLatest) RefreshBalancesInBackground();
    };
    GetApiData("get_currentut", {}, retryIfFailed, {.ignoreError = true, .callerRetries = true});
}

void NetworkManager::RefreshPlayerUT(Done onComplete) {
    const auto retry = [onComplete] {
        if (instance) instance->RefreshPlayerUT(onComplete);
    };
    const auto cancel = [onComplete] {
        if (onComplete) onComplete(false);
    };
    RegisterTimeOutErrorCallbacks(retry, cancel);
    const auto onReply = [onComplete](const ResponseData*) {
        if (onComplete) onComplete(true);
    };
    // RETRY must not show the loading overlay again: it belongs to another request, which may be finished by then.
    GetApiData("get_currentut", {}, onReply, {.showLoadingOnError = false});
}

void NetworkManager::GetClaimableUTAction(const std::string& transactionId, ClaimUTTypeEnum rewardType, Done OnCompleteAction) {
    // If the reply got lost, RETRY claims the same transaction again. The backend pays each transaction only once.
    const auto retry = [transactionId, rewardType, OnCompleteAction] {
        if (instance) instance->GetClaimableUTAction(transactionId, rewardType, OnCompleteAction);
    };
    const auto cancel = [OnCompleteAction] {
        if (OnCompleteAction) OnCompleteAction(false);
    };
    RegisterTimeOutErrorCallbacks(retry, cancel);
    ShowOverlay(Overlay::Mini);
    const auto onReply = [OnCompleteAction](const ResponseData* reply) {
        HideOverlay();
        ApplyBalances(reply->jObject);
        const bool isClaimed = reply->jObject["response_code"].ToInt() == 1;
        if (OnCompleteAction) OnCompleteAction(isClaimed);
        if (!isClaimed) ShowMessageBox(reply->jObject["msg"].ToText(), "ALERT", "OK");
    };
    const FormFields fields{{"transaction_id", transactionId}, {"claim_s", std::to_string(int(rewardType))}};
    GetApiData("claim_ut", fields, onReply, {.byPassUTBalance = true});
}

static const RegisterComponent<NetworkManager> networkManager("NetworkManager");

} // namespace zento
