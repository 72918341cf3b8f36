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
#include "game/economy/AdsManager.h"
#include "game/online/config/GameConfigSO.h"
#include "game/online/records/CoinsBalance.h"
#include "game/online/records/EnvelopeRecords.h"
#include "game/vehicle/CarMaker.h"

#include <algorithm>
#include <random>
#include <sstream>

namespace zento {

static const std::string remoteConfigEndpoint = "get_remoteconfig";
static constexpr int64_t largestReply = 4 << 20; // bytes; the longest lists take a tenth of it
static constexpr size_t mostCancelled = 20;      // as many answers the backend remembers

static const std::string cancelledFile = "Cancelled.json";

void NetworkManager::Created() {
    if (RegisterSingleton(*this, instance)) cancelled = LoadRecord(cancelledFile, cancelled);
}

// ---- the overlays and the box ----

namespace {

enum class Overlay { None = 0, Mini = 1, Full = 2 };

Overlay TakeOverlay() { // hides it
    if (!ScreensManager::instance) return Overlay::None;
    const Overlay shown = Overlay(ScreensManager::instance->GetMiniOrFullLoadingShowing());
    ScreensManager::instance->HideLoading();
    return shown;
}
void ShowOverlay(Overlay overlay) {
    if (overlay != Overlay::None && ScreensManager::instance) ScreensManager::instance->ShowLoading(overlay == Overlay::Mini);
}

void Quit() {
    if (GameManager::instance) GameManager::instance->QuitApplication();
}

// Nothing else can be answered any more.
void ShowLastBox(const std::string& text, const std::string& title, const std::string& yes, Action onYes) {
    if (PopupManager::instance) PopupManager::instance->DismissAll();
    ShowMessageBox(text, title, yes, std::move(onYes));
}

} // namespace

// ---- requests ----

void NetworkManager::RegisterTimeOutErrorCallbacks(Action onRetry, Action onCancel) {
    retryAction = std::move(onRetry);
    cancelAction = std::move(onCancel);
}

// Whoever has registered them and sent nothing leaves them to no other call.
void NetworkManager::Frame() { retryAction = cancelAction = nullptr; }

static std::string EmailId() { return GameDataManager::instance ? GameDataManager::instance->EmailId() : std::string(); }
static std::string Token() { return GameDataManager::instance ? GameDataManager::instance->Token() : std::string(); }
static std::string Gid() { return GameDataManager::instance ? GameDataManager::instance->Gid() : std::string(); }
static std::string ConfigProperty(const char* key) { return GameConfigSO::Instance().GetConfigProperty(key).value_or(""); }

FormFields NetworkManager::CommonFields() const {
    const GameManager* game = GameManager::instance;
    return {{"app_ver", std::to_string(GameConfigSO::Instance().appVersionCode)},
            {"device_id", game ? game->Device_Id : Device::Info().id},
            {"platform", std::to_string(int(game ? game->PlatFormCode : PlatformTypeEnum::Android))}};
}

static void Append(FormFields& fields, const FormFields& more) { fields.insert(fields.end(), more.begin(), more.end()); }

static void LogRequest(const SceneObject& object, const char* operation, const FormFields& fields, const std::string& endpoint) {
    Value map = Value::MakeObject();
    for (const auto& [name, value] : fields) map.Set(name, value);
    LoggerUtils::Log(&object, {operation, map, " URL :: ", endpoint});
}

std::string NetworkManager::NewRequestId() {
    std::random_device chance; // that of the game may be seeded
    std::ostringstream id;
    for (int i = 0; i < 4; ++i) id << std::hex << chance();
    return id.str();
}

RoutineHandle NetworkManager::GetApiData(const std::string& appendURL, FormFields fields, Response response, Options options) {
    const auto id = std::ranges::find(fields, "request_id", &FormFields::value_type::first);
    const std::string requestId = id == fields.end() || options.isResentLater ? "" : id->second;
    const std::string givenUp = CancelledRequestIds();
    if (!givenUp.empty()) fields.emplace_back("given_up", givenUp);
    const bool namesAddress = std::any_of(fields.begin(), fields.end(), [](const auto& field) { return field.first == "email_id"; });
    Append(fields, CommonFields());
    if (!EmailId().empty() && !namesAddress) fields.emplace_back("email_id", EmailId());
    LogRequest(object, "-------GetApiData -------", fields, appendURL);
    HttpRequest http{.url = api_base_url + appendURL, .form = std::move(fields), .isPost = true};
    http.headers = {{"x-api-key", ConfigProperty("XAPIKEY")}, {"Authorization", Token()}};
    return Send({.http = std::move(http), .response = std::move(response), .options = options, .requestId = requestId, .givenUp = givenUp});
}

void NetworkManager::GetApiData_BeforeLogin(const std::string& appendURL, FormFields fields, Response response, int timeOut, bool showLoadingOnError) {
    Append(fields, CommonFields());
    LogRequest(object, "-------GetApiData_BeforeLogin ------- ", fields, appendURL);
    HttpRequest http{.url = api_base_url + appendURL, .headers = {{"x-api-key", ConfigProperty("XAPIKEY")}}, .form = std::move(fields), .isPost = true};
    Send({std::move(http), std::move(response), {.timeOut = timeOut, .showQuitOnError = true, .showLoadingOnError = showLoadingOnError}});
}

void NetworkManager::GetRemoteConfigData(Response response) {
    FormFields fields = CommonFields();
    const GameDataManager* data = GameDataManager::instance;
    fields.emplace_back("ads_ver", std::to_string(data ? data->dynamicAdsData.adsVersion : 0));
    fields.emplace_back("flying_obj_ads_ver", std::to_string(data ? data->flying_obj_Ad_Data.flying_obj_adsVersion : 0));
    if (!EmailId().empty()) fields.emplace_back("email_id", EmailId());
    HttpRequest http{.url = GameConfigSO::Instance().baseApiUrl + "api/" + remoteConfigEndpoint, .headers = {{"x-api-key", ConfigProperty("XAPIKEY")}}};
    http.form = std::move(fields);
    http.isPost = true;
    Send({std::move(http), std::move(response), {.showQuitOnError = true}});
}

void NetworkManager::UpdateConfigValues(const std::string& baseUrl, const std::string& mpBaseUrl, const std::string& manage_friends_namespace) {
    api_base_url = baseUrl + "/";
    mp_base_url = mpBaseUrl;
    ManageFriends_NameSpace = manage_friends_namespace;
}

void NetworkManager::IgnorePendingReplies() { ++endedLogins; }

RoutineHandle NetworkManager::Send(Call call) {
    call.http.timeout = float(call.options.timeOut);
    call.http.maxReplyBytes = largestReply;
    call.url = call.http.url;
    call.login = endedLogins;
    if (call.player.empty()) call.player = Gid(); // who presses RETRY later may be another
    call.known = newestReply;
    call.retryAction = std::exchange(retryAction, nullptr);
    call.cancelAction = std::exchange(cancelAction, nullptr);
    if (!call.retryAction && !call.options.ignoreError) // nobody says how to repeat it: as it was
        call.retryAction = [again = call] {
            if (!instance) return;
            instance->RegisterTimeOutErrorCallbacks({}, again.cancelAction);
            instance->Send(again);
        };
    return StartRoutine(SendWebRequest(std::move(call)));
}

Routine NetworkManager::SendWebRequest(Call call) {
    LoggerUtils::Log(&object, {"-------API_Request-------", call.url, "::Start Time::", float(Time::RealNow())});
    const HttpCall transfer = Http::Send(call.http);
    co_await transfer;
    const HttpReply& reply = transfer.Reply();
    LoggerUtils::Log(&object, {"-------API_Request-------", call.url, "::End Time::", float(Time::RealNow())});
    LoggerUtils::Log(&object, {"URL == " + call.url + " == " + reply.body + ":: Error == " + reply.error});
    if (call.login != endedLogins) {
        TellRefusal(call);
        co_return;
    }
    if (!reply.IsSuccess()) {
        if (reply.statusCode == 404) LogError("NetworkManager: there is no ", call.url);
        OnTransferFailed(call, reply.statusCode >= 500 || reply.outcome != HttpOutcome::ConnectionError);
        co_return;
    }
    ParsedJson body = ParseJson(reply.body);
    const std::string status = body.value["status"].ToText();
    const std::string message = body.value["msg"].ToText();
    if (status.empty()) { // no reply of the backend, but of something between
        OnTransferFailed(call, true);
    } else if (status == "UA") {
        if (!AskWithNewLogin(call)) OnLoginRefused(call, message);
    } else if (status == "E") {
        OnError(call, message);
    } else {
        ResponseData data{.statusCode = reply.statusCode, .jObject = std::move(body.value)};
        data.responseHeaders.insert(reply.headers.begin(), reply.headers.end());
        OnReply(call, std::move(data));
    }
}

// ---- what a reply may say to every caller ----

void NetworkManager::IgnoreError(const Call& call) {
    if (!call.response) return;
    if (!call.options.callerRetries) return call.response(nullptr);
    constexpr float pause = 3; // seconds
    CallAfterRealTime(pause, WhileAlive(this, [this, response = call.response, login = call.login] {
                          if (login == endedLogins) response(nullptr);
                      }));
}

// The game ends only where it cannot go on without the answer, and the caller has no other way out.
void NetworkManager::OfferRetry(const Call& call, const std::string& text, bool showsLoading) {
    const Overlay shown = TakeOverlay(), overlay = showsLoading ? shown : Overlay::None;
    const bool isVital = call.options.showQuitOnError && !call.cancelAction;
    const auto retry = [overlay, action = call.retryAction] {
        ShowOverlay(overlay);
        action();
    };
    const bool mayHaveChanged = call.options.byPassUTBalance || !call.requestId.empty(); // what the player owns
    const Action leave = isVital ? Action(Quit) : [cancel = call.cancelAction, mayHaveChanged, id = call.requestId] {
        if (mayHaveChanged && instance) instance->CancelRequest(id);
        if (cancel) cancel();
    };
    ShowMessageBox(text, "ALERT", "RETRY", retry, isVital ? "QUIT" : "CANCEL", leave);
}

void NetworkManager::CancelRequest(const std::string& requestId) {
    if (!requestId.empty()) cancelled.push_back({Gid(), requestId});
    if (cancelled.size() > mostCancelled) cancelled.erase(cancelled.begin());
    SaveRecord(cancelledFile, cancelled);
    RefreshBalancesInBackground(); // with what it left
}

std::string NetworkManager::CancelledRequestIds() const {
    std::string ids;
    for (const Cancelled& one : cancelled)
        if (one.player == Gid()) ids.append(ids.empty() ? "" : ",").append(one.requestId);
    return ids;
}

void NetworkManager::TellIfDone(const Call& call, const Value& reply) {
    const auto isSettled = [&call](const Cancelled& one) { return call.givenUp.find(one.requestId) != std::string::npos; };
    const bool isNew = std::erase_if(cancelled, isSettled) > 0; // several may have told of it
    if (isNew) SaveRecord(cancelledFile, cancelled);
    if (isNew && reply["was_done"].ToInt() == 1 && GameManager::instance)
        GameManager::instance->ShowToastMessage("Your last request went through before you cancelled.");
}

void NetworkManager::OnTransferFailed(const Call& call, bool isServerDown) {
    if (call.options.ignoreError) return IgnoreError(call);
    OfferRetry(call, isServerDown ? "Unable to connect server" : "Check your Internet connection and try again.", call.options.showLoadingOnError);
}

void NetworkManager::TellRefusal(const Call& call) {
    if (call.isToldRefusal && call.response) call.response(nullptr);
}

// True when the player has got another login since the call was sent, as who verifies his address does: then only the old one has
// ended. What nobody can be asked any more, since the account is gone or changed, hears nothing.
bool NetworkManager::AskWithNewLogin(Call call) {
    const auto token = std::ranges::find(call.http.headers, "Authorization", &HttpFields::value_type::first);
    if (token == call.http.headers.end() || token->second == Token()) return false;
    if (Token().empty() || call.player != Gid()) {
        TellRefusal(call);
        return true;
    }
    token->second = Token();
    RegisterTimeOutErrorCallbacks(call.retryAction, call.cancelAction);
    Send(std::move(call));
    return true;
}

// A box in the scene that ends would go with it.
static Routine TellOverLogin(std::string message) {
    const std::function<bool()> isThere = [] { return !ScreensManager::instance || ScreensManager::instance->currentScreen == ScreenName::LoginScreen; };
    co_await Until(isThere);
    ShowMessageBox(message, "ALERT", "OK");
}

void NetworkManager::OnLoginRefused(const Call& call, const std::string& message) {
    TakeOverlay();
    std::string url = call.url;
    std::transform(url.begin(), url.end(), url.begin(), [](unsigned char character) { return char(std::tolower(character)); });
    if (url.ends_with(remoteConfigEndpoint)) return ShowLastBox(message, "ALERT", "QUIT", Quit);
    IgnorePendingReplies(); // calls that were under way together are refused together; the game starts anew once
    if (ScreensManager::instance) ScreensManager::instance->RelaunchAPI(true, false);
    StartRoutine(TellOverLogin(message));
    TellRefusal(call);
}

void NetworkManager::OnError(const Call& call, const std::string& message) {
    if (call.options.ignoreError) return IgnoreError(call);
    OfferRetry(call, message, call.options.showLoadingOnError);
}

static void TakeBalances(const Value& reply) {
    const auto profile = GameDataManager::instance ? GameDataManager::instance->profileDetails : nullptr;
    const NetworkManager* network = NetworkManager::instance;
    if (!reply["coin_bal"].IsObject() || (network && network->IsOutdated(reply))) return;
    CoinsBalance balance;
    ReadRecord(reply["coin_bal"], balance, "coin_bal");
    if (network) LoggerUtils::Log(&network->object, {"NetworkManager current UT <<<<< ", balance.zc_balance});
    if (profile) profile->UpdateBalances(balance);
}

static void ApplyEntitlements(const AppUserSettings& settings) {
    if (GameDataManager* data = GameDataManager::instance; data && data->playerData->isPremiumUser != settings.is_premium) {
        data->playerData->SetAsPremiumUser(settings.is_premium);
        if (data->selectedCarMaker) data->selectedCarMaker->SetPremiumUser(settings.is_premium);
    }
    if (AdsManager::instance) AdsManager::instance->canShowAdsToThisUser = !settings.no_ads;
}

void NetworkManager::OnReply(const Call& call, ResponseData reply) {
    const Value& body = reply.jObject;
    AppConfig config;
    ReadRecord(body["app_config"], config, "app_config");
    if (config.ForceUpdate == "Y" || config.Maintenance == "Y") {
        if (call.options.ignoreError) return IgnoreError(call);
        TakeOverlay();
        const std::string message = body["msg"].ToText();
        if (config.ForceUpdate == "Y") {
            const auto update = [address = config.UpdateAppURL] {
                Device::OpenUrl(address);
                Quit();
            };
            return ShowLastBox(message, "UPDATE", "OK", update);
        }
        ShowLastBox(message, "MAINTENANCE", "QUIT", Quit);
        if (PopupManager::instance) PopupManager::instance->UpdateTimerMessage_Maintenance(config.IsTimerRunInDays == "Y", config.MaintenanceTime);
        return;
    }

    LoggerUtils::Log(&object, {"responseData.statusCode == ", reply.statusCode});
    TellIfDone(call, body);
    const int64_t toldAt = body["told_at"].ToInt64(newestReply);
    const bool isSetBack = toldAt < call.known; // the backend's clock, since this was asked after that reply had come
    newestReply = isSetBack ? toldAt : std::max(newestReply, toldAt);
    if (!call.options.byPassUTBalance) TakeBalances(body);
    if (body["user_settings"].IsObject() && !IsOutdated(body)) {
        AppUserSettings settings;
        ReadRecord(body["user_settings"], settings, "user_settings");
        ApplyEntitlements(settings);
    }
    if (call.response) call.response(&reply);
}

// ---- balances and rewards ----

bool NetworkManager::IsOutdated(const Value& reply) const { return reply["told_at"].ToInt64(newestReply) < newestReply; }

void NetworkManager::RefreshBalancesInBackground() {
    const auto onReply = [this, number = ++balanceCatchUps](const ResponseData* reply) {
        if (!reply && number == balanceCatchUps) RefreshBalancesInBackground(); // else a later one goes on asking
    };
    GetApiData("get_currentut", {}, onReply, {.ignoreError = true, .callerRetries = true});
}

void NetworkManager::RefreshPlayerUT(Done OnCompeletedAction) {
    const auto again = [OnCompeletedAction] {
        if (instance) instance->RefreshPlayerUT(OnCompeletedAction);
    };
    const auto giveUp = [OnCompeletedAction] {
        if (OnCompeletedAction) OnCompeletedAction(false);
    };
    RegisterTimeOutErrorCallbacks(again, giveUp);
    const auto onReply = [OnCompeletedAction](const ResponseData*) {
        if (OnCompeletedAction) OnCompeletedAction(true);
    };
    GetApiData("get_currentut", {}, onReply, {.showLoadingOnError = false}); // an overlay is another call's, which may be over by RETRY
}

void NetworkManager::GetClaimableUTAction(const std::string& transactionId, ClaimUTTypeEnum claimStatus, Done OnCompleteAction) {
    // A lost answer must not end the game, nor take the reward away: asked again, the backend pays once.
    const auto again = [transactionId, claimStatus, OnCompleteAction] {
        if (instance) instance->GetClaimableUTAction(transactionId, claimStatus, OnCompleteAction);
    };
    const auto giveUp = [OnCompleteAction] {
        if (OnCompleteAction) OnCompleteAction(false);
    };
    RegisterTimeOutErrorCallbacks(again, giveUp);
    ShowOverlay(Overlay::Mini);
    const auto onReply = [OnCompleteAction](const ResponseData* reply) {
        TakeOverlay();
        TakeBalances(reply->jObject);
        const bool isClaimed = reply->jObject["response_code"].ToInt() == 1;
        if (OnCompleteAction) OnCompleteAction(isClaimed);
        if (!isClaimed) ShowMessageBox(reply->jObject["msg"].ToText(), "ALERT", "OK");
    };
    GetApiData("claim_ut", {{"transaction_id", transactionId}, {"claim_s", std::to_string(int(claimStatus))}}, onReply, {.byPassUTBalance = true});
}

static const RegisterComponent<NetworkManager> networkManager("NetworkManager");

} // namespace zento
