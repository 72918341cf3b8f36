#pragma once
#include "engine/net/Http.h"
#include "game/Game.h"
#include "game/online/records/ResponseData.h"

namespace zento {

using FormFields = HttpFields;

// What a reward that is claimed came from.
enum class ClaimUTTypeEnum : int { Refferal = 1, Missions = 2, Inbox = 3, RaceEnd = 4, Achievements = 5 };

// The client of the REST backend. Every reply first tells of refused logins, errors, updates, maintenance, balances and
// entitlements; what is then left to the caller goes to its callback. Operations are virtual for tests that answer themselves.
//
// Whoever may be gone when the answer comes passes itself first, and is then not called any more:
//     network->RegisterTimeOutErrorCallbacks(this, [this] { Refresh(); }, nullptr);
//     network->GetApiData(this, "get_missions", {{"mission_type", "0"}}, [this](const ResponseData* reply) { ... });
class NetworkManager : public Component {
public:
    static inline Ref<NetworkManager> instance;
    std::string mp_base_url;             // of the race server
    std::string ManageFriends_NameSpace; // there

    struct Options {
        bool ignoreError = false;     // the callback gets no reply, and the player no box
        bool callerRetries = false;   // the callback does, when it gets no reply: after a pause
        bool byPassUTBalance = false; // the reply's balances are not applied
        int timeOut = 20;             // seconds
        bool showQuitOnError = false;
        bool showLoadingOnError = true; // again after RETRY
        bool isResentLater = false;     // until it is answered: CANCEL only puts it off
    };
    using Response = std::function<void(const ResponseData* reply)>; // none: it failed, and errors are ignored
    using TextureDone = std::function<void(bool isSuccess, SpriteAsset picture)>;
    using Done = std::function<void(bool isSuccess)>;

    // What the error box of the call offers that follows at once.
    virtual void RegisterTimeOutErrorCallbacks(Action retryAction, Action cancelAction);
    virtual RoutineHandle GetApiData(const std::string& appendURL, FormFields fields, Response response, Options options);
    RoutineHandle GetApiData(const std::string& appendURL, FormFields fields, Response response) {
        return GetApiData(appendURL, std::move(fields), std::move(response), Options());
    }
    void RegisterTimeOutErrorCallbacks(const Object* owner, Action retryAction, Action cancelAction) {
        RegisterTimeOutErrorCallbacks(WhileAlive(owner, std::move(retryAction)), WhileAlive(owner, std::move(cancelAction)));
    }
    RoutineHandle GetApiData(const Object* owner, const std::string& appendURL, FormFields fields, Response response, Options options) {
        return GetApiData(appendURL, std::move(fields), WhileAlive(owner, std::move(response)), options);
    }
    RoutineHandle GetApiData(const Object* owner, const std::string& appendURL, FormFields fields, Response response) {
        return GetApiData(owner, appendURL, std::move(fields), std::move(response), Options());
    }
    // Of one press that pays or grants something: sent along as "request_id", and again with each RETRY, so that it happens once.
    static std::string NewRequestId();
    // CANCEL ends it: it was done, or it never will be, even if it arrives only now. The error box does so by itself.
    void CancelRequest(const std::string& requestId);
    void GetApiData_BeforeLogin(const std::string& appendURL, FormFields fields, Response response, int timeOut = 20, bool showLoadingOnError = true);
    void GetRemoteConfigData(Response response);
    void IgnorePendingReplies(); // whoever still waits for an answer to it hears nothing any more
    void UpdateConfigValues(const std::string& baseUrl, const std::string& mpBaseUrl, const std::string& manage_friends_namespace);

    // Replies can overtake each other on their way. What such a one tells of the account is older than what is known.
    bool IsOutdated(const Value& reply) const;
    void RefreshBalancesInBackground(); // unseen, however long the line is bad
    void RefreshPlayerUT(Done OnCompeletedAction);
    void RefreshPlayerUT(const Object* owner, Done OnCompeletedAction) { RefreshPlayerUT(WhileAlive(owner, std::move(OnCompeletedAction))); }
    void GetClaimableUTAction(const std::string& transactionId, ClaimUTTypeEnum claimStatus, Done OnCompleteAction);
    void GetClaimableUTAction(const Object* owner, const std::string& transactionId, ClaimUTTypeEnum claimStatus, Done OnCompleteAction) {
        GetClaimableUTAction(transactionId, claimStatus, WhileAlive(owner, std::move(OnCompleteAction)));
    }

    // `type` names the part of the form.
    virtual void UploadAFile(const std::string& urlAppend, const std::string& filePath, const std::string& type, const std::string& fileName, Done onComplete);

    // Pictures. They are kept in files, the newest of them, until the configuration says otherwise.
    virtual void GetTexture(const std::string& url, TextureDone callback, bool cache = true);
    void GetTexture(const Object* owner, const std::string& url, TextureDone callback, bool cache = true) {
        GetTexture(url, WhileAlive(owner, std::move(callback)), cache);
    }
    SpriteAsset ConvertFileToImage(const std::string& url); // none when there is no file
    static SpriteAsset ConvertTextureToImage(std::shared_ptr<const Texture> texture);
    static bool CheckIsFileExists(const std::string& url);
    static std::string CreateMD5(const std::string& input);
    static void ClearImageCache();
    static constexpr int64_t maxImageCacheSize = 256 << 20; // bytes

    void Created() override;
    void Frame() override;

private:
    struct Call {
        HttpRequest http;
        Response response;
        Options options;
        bool isToldRefusal = false; // of its login: it then gets no reply, instead of nothing
        std::string url{};
        std::string requestId{}; // that CANCEL gives up
        std::string givenUp{};   // what it tells of others
        int login = 0;           // which one it was sent with
        std::string player{};    // whose
        int64_t known = 0;       // the newest reply by then
        Action retryAction{}, cancelAction{};
    };
    RoutineHandle Send(Call call);
    Routine SendWebRequest(Call call);
    void OfferRetry(const Call& call, const std::string& text, bool showsLoading);
    void OnTransferFailed(const Call& call, bool isServerDown);
    void OnLoginRefused(const Call& call, const std::string& message);
    bool AskWithNewLogin(Call call);
    static void TellRefusal(const Call& call);
    void OnError(const Call& call, const std::string& message);
    void OnReply(const Call& call, ResponseData reply);
    void IgnoreError(const Call& call);
    FormFields CommonFields() const;
    std::string CancelledRequestIds() const;
    void TellIfDone(const Call& call, const Value& reply);
    Routine GetTextureRequest(std::string url, TextureDone callback, bool cache);

    std::string api_base_url;         // ends with "/"
    Action retryAction, cancelAction; // of the next call
    int endedLogins = 0;
    int64_t newestReply = 0; // ms, by the backend's clock
    int balanceCatchUps = 0;
    struct Cancelled {
        std::string player, requestId;
        void Describe(Fields& fields) { fields("player", player)("requestId", requestId); }
    };
    std::vector<Cancelled> cancelled; // until a request has told the backend of it, and was answered; on the device, too
};

} // namespace zento
