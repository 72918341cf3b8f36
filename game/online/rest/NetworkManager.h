#pragma once
#include "engine/net/Http.h"
#include "game/Game.h"
#include "game/online/records/ResponseData.h"

namespace zento {

using FormFields = HttpFields;

// What the player gets a reward for. The backend knows these numbers.
enum class ClaimUTTypeEnum : int { Refferal = 1, Missions = 2, Inbox = 3, RaceEnd = 4, Achievements = 5 };

// The client of the REST backend. Requests are forms, and replies are JSON objects.
//
// To send a request, first register what the buttons RETRY and CANCEL do if it fails. Then call GetApiData() in the same frame:
//
//     network->RegisterTimeOutErrorCallbacks(this, [this] { Refresh(); }, nullptr);
//     network->GetApiData(this, "get_missions", {{"mission_type", "0"}}, [this](const ResponseData* reply) { ... });
//
// The first argument is the owner of the callbacks. They aren't called any more once the owner is destroyed.
//
// SendWebRequest() waits for the reply and decides what happens next:
//   - A normal reply updates the player's balances and entitlements. Then the callback gets the reply.
//   - If the backend can't be reached or reports an error, a message box offers RETRY and CANCEL. The callback isn't called.
//   - If the player's login is no longer valid, the game returns to the login screen.
//   - If the game needs an update, or the backend is in maintenance, the player can only quit.
// With Options::ignoreError, failed requests show no message box. The callback gets null instead.
//
// Some requests pay or grant something. They must not happen twice, even if a reply gets lost:
//   - The caller adds a field "request_id" with the result of NewRequestId().
//   - RETRY sends the same id again. The backend carries out a request with the same id only once.
//   - CANCEL adds the id to `cancelledRequests`. All later requests send these ids in the field "given_up", until one of them is answered.
//   - The backend never carries out a cancelled request that arrives late. If it had already carried out the request, its reply says so in
//     the field "was_done", and the player sees a message.
//
// Some operations are virtual so that tests can replace them.
class NetworkManager : public Component {
public:
    static inline Ref<NetworkManager> instance;
    std::string mp_base_url;             // address of the race server
    std::string ManageFriends_NameSpace; // Socket.IO namespace of the friends list on the race server

    struct Options {
        bool ignoreError = false;       // true: if the request fails, no message box appears, and the callback gets null
        bool callerRetries = false;     // true: the callback sends the request again when it gets null, so it is only called after a pause
        bool byPassUTBalance = false;   // true: the balances in the reply aren't applied to the player's profile
        int timeOut = 20;               // seconds
        bool showQuitOnError = false;   // true: the message box offers QUIT instead of CANCEL, unless a cancel action is registered
        bool showLoadingOnError = true; // true: RETRY shows the loading overlay again if it was visible when the request failed
        bool isResentLater = false;     // true: the caller stores the request and sends it until it is answered, so CANCEL only postpones it
    };
    using Response = std::function<void(const ResponseData* reply)>; // `reply` is null if the request failed and errors are ignored
    using TextureDone = std::function<void(bool isSuccess, SpriteAsset picture)>;
    using Done = std::function<void(bool isSuccess)>;

    // ---- requests ----

    // Registers the actions of the RETRY and CANCEL buttons for the next request. It has to be sent in the same frame. Without a retry
    // action, RETRY sends the same request again.
    virtual void RegisterTimeOutErrorCallbacks(Action retryAction, Action cancelAction);
    void RegisterTimeOutErrorCallbacks(const Object* owner, Action retryAction, Action cancelAction) {
        RegisterTimeOutErrorCallbacks(WhileAlive(owner, std::move(retryAction)), WhileAlive(owner, std::move(cancelAction)));
    }

    // Sends a request of the player who is logged in. `appendURL` is the name of the endpoint. Stopping the returned routine drops the reply.
    virtual RoutineHandle GetApiData(const std::string& appendURL, FormFields fields, Response response, Options options);
    RoutineHandle GetApiData(const std::string& appendURL, FormFields fields, Response response) {
        return GetApiData(appendURL, std::move(fields), std::move(response), Options());
    }
    RoutineHandle GetApiData(const Object* owner, const std::string& appendURL, FormFields fields, Response response, Options options) {
        return GetApiData(appendURL, std::move(fields), WhileAlive(owner, std::move(response)), options);
    }
    RoutineHandle GetApiData(const Object* owner, const std::string& appendURL, FormFields fields, Response response) {
        return GetApiData(owner, appendURL, std::move(fields), std::move(response), Options());
    }
    // Sends a request without a login, for example to register a player.
    void GetApiData_BeforeLogin(const std::string& appendURL, FormFields fields, Response response, int timeOut = 20, bool showLoadingOnError = true);
    void GetRemoteConfigData(Response response); // the first request of the game; the reply contains the addresses for all others
    void UpdateConfigValues(const std::string& baseUrl, const std::string& mpBaseUrl, const std::string& manage_friends_namespace);

    // Returns a new id for the "request_id" field of a request that pays or grants something. Use one id for each press of a button.
    static std::string NewRequestId();
    // Makes sure that the backend won't carry out the request with this id any more, even if it arrives late. CANCEL in the message box does
    // this by itself.
    void CancelRequest(const std::string& requestId);
    // Ignores the replies to all requests that were sent before. Their callbacks aren't called, except for uploads, which report a failure.
    void IgnorePendingReplies();

    // ---- balances and rewards ----

    // Returns true if a newer reply has already arrived. The balances and other account data in an outdated reply must not be used.
    bool IsOutdated(const Value& reply) const;
    void RefreshBalancesInBackground(); // tries until it succeeds, without a message box
    void RefreshPlayerUT(Done onComplete);
    void RefreshPlayerUT(const Object* owner, Done onComplete) { RefreshPlayerUT(WhileAlive(owner, std::move(onComplete))); }
    // Claims a reward. The backend has sent the transaction id together with the offer of the reward.
    void GetClaimableUTAction(const std::string& transactionId, ClaimUTTypeEnum rewardType, Done OnCompleteAction);
    void GetClaimableUTAction(const Object* owner, const std::string& transactionId, ClaimUTTypeEnum rewardType, Done OnCompleteAction) {
        GetClaimableUTAction(transactionId, rewardType, WhileAlive(owner, std::move(OnCompleteAction)));
    }

    // ---- files and pictures ----

    // Uploads a file as a part of a form. `type` is the name of that part, and `fileName` is the name that the backend sees.
    virtual void UploadAFile(const std::string& urlAppend, const std::string& filePath, const std::string& type, const std::string& fileName, Done onComplete);

    // Downloads a picture. If `cache` is true, the picture is stored on the device and not downloaded again.
    virtual void GetTexture(const std::string& url, TextureDone callback, bool cache = true);
    void GetTexture(const Object* owner, const std::string& url, TextureDone callback, bool cache = true) {
        GetTexture(url, WhileAlive(owner, std::move(callback)), cache);
    }
    SpriteAsset ConvertFileToImage(const std::string& url); // returns the cached picture, or null if there is none
    static SpriteAsset ConvertTextureToImage(std::shared_ptr<const Texture> texture);
    static bool CheckIsFileExists(const std::string& url); // returns true if the picture is in the cache
    static std::string CreateMD5(const std::string& input);
    static void ClearImageCache();
    static constexpr int64_t maxImageCacheSize = 256 << 20; // bytes; the oldest pictures are deleted when the cache is larger

    void Created() override;
    void Frame() override;

private:
    struct Request {
        HttpRequest http;
        Response response;
        Options options;
        bool reportsEndedLogin = false;      // true: if the login ends before the reply arrives, the callback gets null; otherwise it isn't called
        std::string cancellableId{};         // the request's "request_id"; empty if it has none, or with Options::isResentLater
        std::string reportedCancellations{}; // the content of the field "given_up": ids separated by commas
        std::string playerId{};              // the player who was logged in when the request was first sent
        int generation = 0;                  // value of `requestGeneration` when the request was sent
        int64_t newestReplyTimeWhenSent = 0; // value of `newestReplyTime` when the request was sent
        Action retryAction{}, cancelAction{};
    };
    RoutineHandle Send(Request request);
    Routine SendWebRequest(Request request);
    static Action MakeResendAction(Request request);

    void OnRequestFailed(const Request& request, const std::string& message);
    void CallBackWithoutReply(const Request& request);
    void OfferRetry(const Request& request, const std::string& message);
    void OnLoginRefused(const Request& request, const std::string& message);
    void ResendWithCurrentLogin(Request request);
    static void ReportEndedLogin(const Request& request);
    void OnReply(const Request& request, ResponseData reply);
    void UpdateNewestReplyTime(const Request& request, const Value& reply);

    FormFields CommonFields() const;
    std::string CancelledRequestIds() const;
    void RemoveReportedCancellations(const Request& request, const Value& reply);
    Routine GetTextureRequest(std::string url, TextureDone callback, bool cache);

    std::string api_base_url;         // ends with "/"
    Action retryAction, cancelAction; // registered for the next request
    int requestGeneration = 0;        // IgnorePendingReplies() increments this; replies to requests of earlier generations are ignored
    int64_t newestReplyTime = 0;      // time of the newest reply in ms, by the backend's clock
    int latestBalanceRefresh = 0;     // how often RefreshBalancesInBackground() was called

    struct CancelledRequest {
        std::string player, requestId;
        void Describe(Fields& fields) { fields("player", player)("requestId", requestId); }
    };
    std::vector<CancelledRequest> cancelledRequests; // saved on the device until the backend has received the ids
};

} // namespace zento
