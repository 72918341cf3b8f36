/*
 * Sends requests to a test backend and checks how the REST client deals with failures, retries,
 * balances, cancelled purchases, refused logins and cached pictures. SetUp connects the client and
 * logs in as a guest. A test then usually queues faults with Backend::AddFault, sends the request
 * that is to meet them, and lets frames pass until a callback runs or the message box opens.
 * Faults must be queued before their request and are used up by it. Two derived fixtures add what
 * the tests of purchases and of the picture cache need.
 */
#include "engine/data/Log.h"
#include "engine/data/Preferences.h"
#include "engine/render/Texture.h"
#include "engine/ui/Label.h"
#include "engine/ui/Sprite.h"
#include "game/core/GameDataManager.h"
#include "game/core/LoggerUtils.h"
#include "game/core/ui/PopupManager.h"
#include "game/core/ui/ScreensManager.h"
#include "game/online/OnlineServices.h"
#include "tests/support/Backend.h"
#include "tests/support/Screens.h"
#include "tests/support/TestWorld.h"

namespace zento {

// The REST client with its message box and loading overlays. It is logged in to the real backend as a guest.
class RestClientTest : public TestWorld {
public:
    // The initializer runs MakePictureFolder, so the pictures exist before the backend starts. The
    // function stores the path in pictureFolder, which must be static: an ordinary member declared
    // below the backend wouldn't be constructed yet.
    Backend backend{MakePictureFolder()};
    GameDataManager* data = nullptr;
    NetworkManager* network = nullptr;

    // The login comes last because it needs the address of the backend. If its ASSERT fails,
    // GoogleTest doesn't run the test body, so the tests can rely on a valid token.
    void SetUp() override {
        AssetFiles::SetBuiltInFolder("build/content/files");
        StartupOverride::startAction = [] {};
        data = &World::CreateObject("Data").Add<GameDataManager>();
        network = &World::CreateObject("Network").Add<NetworkManager>();
        MakeScreens({});
        Step();
        ScreensManager::instance->HideLoading();
        network->UpdateConfigValues(backend.Url() + "/api", backend.Url(), "/friends");
        LogInAsGuest();
    }
    // Both the override and the folder on the disk would outlast the test.
    void TearDown() override {
        StartupOverride::startAction = nullptr;
        std::filesystem::remove_all(pictureFolder);
    }

    // Creates the folder that the backend uses as its content. Sets pictureFolder.
    static inline std::string pictureFolder;
    static std::string MakePictureFolder() {
        // mkdtemp replaces the six X in place to get a unique name, so it needs a writable buffer
        // and not a constant string.
        std::string folder = (std::filesystem::temp_directory_path() / "zento-pictures-XXXXXX").string();
        pictureFolder = ::mkdtemp(folder.data());
        // The picture is two pixels wide and one high. PictureCacheTest recognises it by the width
        // of 2.
        const auto texture = Texture::FromPixels({2, 1, {0xff0000ff, 0xff00ff00}});
        Files::WriteAtomically(pictureFolder + "/car.png", texture->ToPng());
        // This file can be downloaded like a picture, but it can't be decoded.
        Files::WriteAtomically(pictureFolder + "/broken.png", "this is no picture");
        return pictureFolder;
    }

    // Waits for the reply, because the callback refers to the local isDone and because later
    // requests need the token. A second call replaces the current login by a new one.
    void LogInAsGuest() {
        bool isDone = false;
        network->GetApiData_BeforeLogin("play_as_guest", {}, [&](const ResponseData* reply) {
            data->playerData->UpdatePlayerDetails("", reply->jObject["token"].ToText(), reply->jObject["gid"].ToText());
            isDone = true;
        });
        ASSERT_TRUE(StepUntil([&] { return isDone; }));
    }
    // Takes a copy, since the entries of failedRequests are shared by two tests. The path is added
    // so that requests to other addresses don't use up the fault.
    void AddFaultToNextBalanceRequest(HttpFields fault) {
        fault.emplace_back("path", "/api/get_currentut");
        backend.AddFault(fault);
    }
    // The condition is never true, so StepUntil runs until its time is up. Unlike a plain sleep,
    // this keeps frames running, and the client can handle replies meanwhile.
    static void WaitInRealTime(float seconds) {
        StepUntil([] { return false; }, seconds);
    }

    // ---- the message box ----
    static bool StepUntilMessageBoxOpens() {
        return StepUntil([] { return PopupManager::instance->isActive(); });
    }
    // Returns "TITLE: message [YES] [NO]" with the captions of the buttons, or an empty text if the message box is closed.
    static std::string DescribeMessageBox() {
        if (!PopupManager::instance->isActive()) return "";
        const auto find = [](const std::string& path) { return PopupManager::instance->object.Find("Panel/" + path); };
        const auto textOf = [&](const std::string& path) { return find(path)->Get<Label>()->Text(); };
        std::string description = textOf("Title/Text") + ": " + textOf("Message") + " [" + textOf("Buttons/Yes/Caption") + "]";
        // Only the second button can be hidden. A message box with one button, such as "UPDATE:
        // New! [OK]", shows it in the place of YES.
        if (find("Buttons/No")->IsActiveSelf()) description += " [" + textOf("Buttons/No/Caption") + "]";
        return description;
    }
    // Presses a button, for example &PopupManager::OnClick_Yes.
    void PressButton(void (PopupManager::*button)()) {
        (PopupManager::instance->*button)();
        Step(30); // the message box slides out
    }

    // ---- the loading overlays ----
    static constexpr int noOverlay = 0, miniOverlay = 1;
    static int VisibleOverlay() { return ScreensManager::instance->GetMiniOrFullLoadingShowing(); }
    static void ShowMiniOverlay() { ScreensManager::instance->ShowLoading(true); }
};

// ---- failed requests ----

// What the button RETRY does.
enum class Retry {
    CallsAction,      // the caller of the request has registered an action for RETRY
    SendsSameRequest, // the caller hasn't registered an action
    NotOffered        // the message box doesn't have this button
};

// Two tests run through this table, once with messages and once with ignored errors. Entries that
// omit options or retry use the defaults. The time-out is in seconds and the delay in
// milliseconds, so a limit of 1 expires well before a delay of 3000. With showQuitOnError, the
// second button is QUIT instead of CANCEL. A reply without a usable status or message gets the
// general text about the server. The remaining time of a maintenance is only shown if the reply
// contains it: "m_t" 2 with "i_d" "Y" gives "ENDS IN 2 DAYS".
static const struct {
    HttpFields fault;                     // what goes wrong with the request; see Backend::AddFault
    NetworkManager::Options options = {}; // of the request
    Retry retry = Retry::CallsAction;
    const char* messageBox; // see DescribeMessageBox
} failedRequests[] = {
    {
        .fault = {{"status", "404"}},
        .messageBox = "ALERT: Unable to connect server [RETRY] [CANCEL]",
    },
    {
        .fault = {{"status", "503"}},
        .options = {.showQuitOnError = true},
        .retry = Retry::SendsSameRequest,
        .messageBox = "ALERT: Unable to connect server [RETRY] [QUIT]",
    },
    {
        .fault = {{"delay", "3000"}},
        .options = {.timeOut = 1},
        .messageBox = "ALERT: Check your Internet connection and try again. [RETRY] [CANCEL]",
    },
    {
        .fault = {{"reply", R"({"status": "E", "msg": "No luck"})"}},
        .messageBox = "ALERT: No luck [RETRY] [CANCEL]",
    },
    {
        .fault = {{"reply", R"({"status": "E", "msg": "No luck"})"}},
        .options = {.showQuitOnError = true},
        .retry = Retry::SendsSameRequest,
        .messageBox = "ALERT: No luck [RETRY] [QUIT]",
    },
    {
        .fault = {{"reply", R"({"status": null})"}},
        .retry = Retry::SendsSameRequest,
        .messageBox = "ALERT: Unable to connect server [RETRY] [CANCEL]",
    },
    {
        .fault = {{"reply", R"({"msg": "New!", "app_config": {"f_u": "Y", "url": "https://zento.example"}})"}},
        .retry = Retry::NotOffered,
        .messageBox = "UPDATE: New! [OK]",
    },
    {
        .fault = {{"reply", R"({"msg": "Soon", "app_config": {"m": "Y", "i_d": "Y", "m_t": 2}})"}},
        .retry = Retry::NotOffered,
        .messageBox = "MAINTENANCE: Soon\nENDS IN 2 DAYS [QUIT]",
    },
    {
        .fault = {{"reply", R"({"msg": "Soon", "app_config": {"m": "Y"}})"}},
        .retry = Retry::NotOffered,
        .messageBox = "MAINTENANCE: Soon [QUIT]",
    },
};

TEST_F(RestClientTest, FailedRequestShowsAMessage) {
    for (const auto& test : failedRequests) {
        SCOPED_TRACE(test.messageBox);
        AddFaultToNextBalanceRequest(test.fault);
        int retryCount = 0, replyCount = 0;
        Action retryAction;
        // An empty action makes RETRY send the same request again. For Retry::NotOffered, an
        // action is registered nevertheless, so that the test can show that it isn't called.
        if (test.retry != Retry::SendsSameRequest) retryAction = [&] { ++retryCount; };
        // Without ignoreError, the callback must only run for a successful reply, never with null.
        const auto onReply = [&](const ResponseData* reply) {
            EXPECT_TRUE(reply);
            ++replyCount;
        };
        // This must happen in the same frame as the request. Otherwise the action is forgotten, as
        // RetryActionIsForgottenIfNoRequestFollowsInTheSameFrame shows.
        network->RegisterTimeOutErrorCallbacks(retryAction, nullptr);
        // The overlay is visible before the failure, so the test can tell that the message box
        // hides it and that RETRY brings it back.
        ShowMiniOverlay();
        network->GetApiData("get_currentut", {}, onReply, test.options);
        ASSERT_TRUE(StepUntilMessageBoxOpens());
        EXPECT_EQ(DescribeMessageBox(), test.messageBox);
        EXPECT_EQ(VisibleOverlay(), noOverlay);
        EXPECT_EQ(replyCount, 0);

        switch (test.retry) {
        case Retry::CallsAction:
            PressButton(&PopupManager::OnClick_Yes);
            EXPECT_EQ(VisibleOverlay(), miniOverlay) << "RETRY must show the loading overlay again";
            EXPECT_EQ(retryCount, 1);
            break;
        case Retry::SendsSameRequest:
            PressButton(&PopupManager::OnClick_Yes);
            EXPECT_EQ(VisibleOverlay(), miniOverlay) << "RETRY must show the loading overlay again";
            // The fault only affected the first attempt, so the second one gets a proper reply.
            EXPECT_TRUE(StepUntil([&] { return replyCount == 1; }));
            break;
        case Retry::NotOffered:
            // Closes the message box without pressing its only button, OK or QUIT.
            PressButton(&PopupManager::HidePopup);
            EXPECT_EQ(VisibleOverlay(), noOverlay);
            EXPECT_EQ(retryCount, 0);
            break;
        }
        // RETRY has left the overlay visible. The next entry must begin without one.
        ScreensManager::instance->HideLoading();
    }
}

TEST_F(RestClientTest, FailedRequestShowsNoMessageIfErrorsAreIgnored) {
    for (const auto& test : failedRequests) {
        SCOPED_TRACE(test.messageBox);
        AddFaultToNextBalanceRequest(test.fault);
        NetworkManager::Options options = test.options;
        // The other options stay as in the table, so showQuitOnError and the short time-out are
        // also tested together with ignoreError.
        options.ignoreError = true;
        int replyCount = 0, failureCount = 0;
        const auto countReply = [&](const ResponseData* reply) {
            if (reply) ++replyCount;
            else ++failureCount;
        };
        network->RegisterTimeOutErrorCallbacks([] {}, nullptr);
        ShowMiniOverlay();
        network->GetApiData("get_currentut", {}, countReply, options);
        // Waiting for the message box, too, ends the wait early if one opens by mistake. The
        // checks below then report it.
        ASSERT_TRUE(StepUntil([&] { return failureCount > 0 || PopupManager::instance->isActive(); }));
        EXPECT_EQ(replyCount, 0);
        // A failure is reported exactly once, by a callback with null.
        EXPECT_EQ(failureCount, 1);
        EXPECT_EQ(DescribeMessageBox(), "");
        EXPECT_EQ(VisibleOverlay(), miniOverlay) << "the caller must decide when to hide the loading overlay";
        ScreensManager::instance->HideLoading();
    }
}

// The overlay was shown for another request, which doesn't need it any more.
TEST_F(RestClientTest, LoadingOverlayDisappearsAfterARetry) {
    for (const HttpFields& fault : {HttpFields{{"status", "503"}}, HttpFields{{"reply", R"({"status": "E", "msg": "No luck"})"}}}) {
        // This fault has no path, so it hits whichever request comes next. Here, that is the one
        // from RefreshPlayerUT.
        backend.AddFault(fault);
        ShowMiniOverlay();
        bool isRefreshed = false;
        network->RefreshPlayerUT([&](bool isSuccess) { isRefreshed = isSuccess; });
        ASSERT_TRUE(StepUntilMessageBoxOpens());
        PressButton(&PopupManager::OnClick_Yes);
        EXPECT_TRUE(StepUntil([&] { return isRefreshed; }));
        // Here RETRY has sent the request itself, and its success must also remove the overlay
        // that was shown before.
        EXPECT_EQ(VisibleOverlay(), noOverlay);
    }
}

TEST_F(RestClientTest, SuccessOfAnotherRequestDoesNotRemoveTheRetryAction) {
    int retryCount = 0, replyCount = 0;
    backend.AddFault({{"path", "/api/get_currentut"}, {"delay", "3000"}});
    network->RegisterTimeOutErrorCallbacks([&] { ++retryCount; }, nullptr);
    // This request fails after one second, whereas the next one has no fault and succeeds before
    // that. Both belong to the frame in which the action was registered, so a success that cleared
    // the action would leave RETRY with nothing to call.
    network->GetApiData("get_currentut", {}, {}, {.timeOut = 1});
    network->GetApiData("get_gamesettings", {}, [&](const ResponseData*) { ++replyCount; });
    ASSERT_TRUE(StepUntil([&] { return PopupManager::instance->isActive() && replyCount == 1; }));
    PressButton(&PopupManager::OnClick_Yes);
    EXPECT_EQ(retryCount, 1);
}

TEST_F(RestClientTest, RetryActionIsForgottenIfNoRequestFollowsInTheSameFrame) {
    int retryCount = 0, replyCount = 0;
    network->RegisterTimeOutErrorCallbacks([&] { ++retryCount; }, nullptr);
    // Ends the frame in which the action was registered. The request below therefore counts as one
    // without an action.
    Step();
    backend.AddFault({{"path", "/api/get_gamesettings"}, {"status", "503"}});
    network->GetApiData("get_gamesettings", {}, [&](const ResponseData*) { ++replyCount; });
    ASSERT_TRUE(StepUntilMessageBoxOpens());
    PressButton(&PopupManager::OnClick_Yes);
    EXPECT_TRUE(StepUntil([&] { return replyCount == 1; })) << "the same request must be sent again";
    EXPECT_EQ(retryCount, 0);
}

// ---- balances, rewards and purchases ----

TEST_F(RestClientTest, BalancesAreUpdatedBeforeTheCallback) {
    data->profileDetails = std::make_shared<ProfileDetails>();
    // Returns the balance of ZC at the time of the callback.
    const auto balanceAtCallback = [&](const char* reply, NetworkManager::Options options) {
        // The fault replaces the reply of the backend, so the balance is known exactly.
        backend.AddFault({{"path", "/api/get_currentut"}, {"reply", reply}});
        // Stays empty until the callback runs, which distinguishes a balance of 0 from a missing
        // callback. The latter is returned as -1.
        std::optional<float> balance;
        // The balance is read inside the callback. Reading it after the wait wouldn't show whether
        // it was updated in time.
        const auto onReply = [&](const ResponseData*) { balance = data->profileDetails->ut_balance; };
        network->GetApiData("get_currentut", {}, onReply, options);
        StepUntil([&] { return balance.has_value(); });
        return balance.value_or(-1);
    };
    const char* reply = R"({
        "coin_bal": {"zc_balance": 12.5, "li_balance": "3", "qp_balance": null, "m_qp": [1]},
        "user_settings": {"is_premium": true}
    })";
    // Must come first: the profile is new and has a balance of 0, which byPassUTBalance leaves
    // alone. After the next call, the balance is 12.5.
    EXPECT_EQ(balanceAtCallback(reply, {.byPassUTBalance = true}), 0);
    EXPECT_EQ(balanceAtCallback(reply, {}), 12.5f);
    // The balance "3" was sent as text, and the null and the list beside it don't prevent it from
    // being read.
    EXPECT_EQ(data->profileDetails->li_balance_display, "3 LI");
    EXPECT_TRUE(data->playerData->isPremiumUser);

    const char* invalidReply = R"({"coin_bal": "none", "user_settings": {}})";
    // A malformed "coin_bal" keeps the last known balance instead of setting it to 0.
    EXPECT_EQ(balanceAtCallback(invalidReply, {}), 12.5f);
}

TEST_F(RestClientTest, RewardThatIsClaimedTwiceIsPaidOnce) {
    data->profileDetails = std::make_shared<ProfileDetails>();
    std::vector<bool> claimResults;
    const auto recordResult = [&](bool isClaimed) { claimResults.push_back(isClaimed); };
    // Both claims are for the same reward and are on their way at the same time, although they
    // come from different places in the game. Either of them may win, so only the number of
    // successes is checked.
    network->GetClaimableUTAction("welcome", ClaimUTTypeEnum::Missions, recordResult);
    network->GetClaimableUTAction("welcome", ClaimUTTypeEnum::Inbox, recordResult);
    ASSERT_TRUE(StepUntil([&] { return claimResults.size() == 2; }));
    EXPECT_EQ(std::ranges::count(claimResults, true), 1);

    bool isRefreshed = false;
    // The balance is fetched from the backend to see what was really paid: 1000 + 500 = 1500.
    // Paying twice would give 2000.
    network->RefreshPlayerUT([&](bool) { isRefreshed = true; });
    ASSERT_TRUE(StepUntil([&] { return isRefreshed; }));
    constexpr float initialBalance = 1000, welcomeReward = 500; // ZC
    EXPECT_EQ(data->profileDetails->ut_balance, initialBalance + welcomeReward);
}

// "told_at" is the time at which the backend wrote a reply. The reply to the first request arrives last. It only counts if it was written after the
// other reply.
TEST_F(RestClientTest, OutdatedReplyDoesNotChangeTheAccount) {
    data->profileDetails = std::make_shared<ProfileDetails>();
    struct Account {
        int balance;
        bool isPremium;
    };
    // The two accounts differ in both members, so a mixture of the two replies would be noticed.
    constexpr Account accountInLateReply{.balance = 100, .isPremium = false}, accountInOtherReply{.balance = 200, .isPremium = true};
    const auto makeReply = [](const Account& account, int time) {
        return WriteJson(Value::Members{
            {"coin_bal", Value::Members{{"zc_balance", account.balance}}},
            {"user_settings", Value::Members{{"is_premium", account.isPremium}}},
            {"told_at", time},
        });
    };
    constexpr int timeOfOtherReply = 2;
    const struct {
        int timeOfLateReply;
        Account expectedAccount;
    } cases[] = {
        {.timeOfLateReply = timeOfOtherReply - 1, .expectedAccount = accountInOtherReply},
        {.timeOfLateReply = timeOfOtherReply + 1, .expectedAccount = accountInLateReply},
    };
    // In the first case, the late reply was written at 1, before the other one at 2, so the
    // balance stays at 200. In the second case, it was written at 3 and changes the balance to
    // 100. The cases must stay in this order: after a reply from 3, the other reply from 2 would
    // be outdated itself.
    for (const auto& test : cases) {
        SCOPED_TRACE(test.timeOfLateReply);
        // The faults are used in the order in which they were added. The first request gets the
        // delayed reply, the second one gets its reply at once.
        backend.AddFault({{"path", "/api/"}, {"delay", "300"}, {"reply", makeReply(accountInLateReply, test.timeOfLateReply)}});
        backend.AddFault({{"path", "/api/"}, {"reply", makeReply(accountInOtherReply, timeOfOtherReply)}});
        int replyCount = 0;
        for (int i = 0; i < 2; ++i) network->GetApiData("get_currentut", {}, [&](const ResponseData*) { ++replyCount; });
        ASSERT_TRUE(StepUntil([&] { return replyCount == 2; }));
        EXPECT_EQ(data->profileDetails->ut_balance, float(test.expectedAccount.balance));
        EXPECT_EQ(data->playerData->isPremiumUser, test.expectedAccount.isPremium);
    }
}

TEST_F(RestClientTest, ClaimingARewardCanBeRetriedUntilItSucceeds) {
    // The replies to the first two attempts are lost, but the backend has handled the requests, as
    // in LoseReplyAndCancelPurchase. The retries thus ask for a reward that may be claimed
    // already, and the caller must still be told that it succeeded.
    backend.AddFault({{"path", "/api/claim_ut"}, {"times", "2"}, {"cutAfter", "0"}});
    std::vector<bool> claimResults;
    network->GetClaimableUTAction("welcome", ClaimUTTypeEnum::Inbox, [&](bool isClaimed) { claimResults.push_back(isClaimed); });
    ASSERT_TRUE(StepUntilMessageBoxOpens());
    PressButton(&PopupManager::OnClick_Yes);
    ASSERT_TRUE(StepUntilMessageBoxOpens());
    // As long as the player can retry, the caller hears nothing, not even about a failure.
    EXPECT_EQ(claimResults, std::vector<bool>{});
    PressButton(&PopupManager::OnClick_Yes);
    ASSERT_TRUE(StepUntil([&] { return !claimResults.empty(); }));
    EXPECT_EQ(claimResults, std::vector<bool>{true});
}

// The player cancels purchases that seem to have failed, although the backend may have carried them out. Each purchase costs 5 LI.
class CancelledPurchaseTest : public RestClientTest {
public:
    static constexpr float initialBalance = 100, price = 5; // LI
    static constexpr int normalTimeOut = 20;                // s
    // Messages from the backend.
    static inline const std::string purchased = "You got 400 ZC.";
    static inline const std::string purchasedBefore = "Your last purchase went through before you cancelled.";
    std::string message; // from the reply to the last purchase; empty if there is no reply

    void SetUp() override {
        RestClientTest::SetUp();
        data->profileDetails = std::make_shared<ProfileDetails>();
        // The conversion to int avoids decimals: std::to_string(100.0f) would give "100.000000".
        const std::string li = std::to_string(int(initialBalance));
        // This call bypasses the client, which therefore doesn't learn the new balance until a
        // later reply contains it.
        const HttpCall setBalance = Http::Send({.url = backend.Url() + "/admin/account", .form = {{"li", li}}, .isPost = true});
        ASSERT_TRUE(StepUntil([&] { return setBalance.IsDone(); }));
    }
    // This is the balance that the client knows. It differs from the one in the backend while a
    // reply is lost.
    float Balance() const { return data->profileDetails->li_balance; }

    void SendPurchase(const std::string& requestId, int timeOut) {
        // Purchase waits for a text that isn't empty, so the message of the previous purchase must
        // be removed first.
        message.clear();
        const auto onReply = [this](const ResponseData* reply) { message = reply->jObject["msg"].ToText(); };
        // The backend recognises a purchase by its request ID. A purchase that is sent again with
        // the ID of a cancelled one is refused.
        network->GetApiData("validate_inapp_purchase", {{"product_id", "zc_1"}, {"request_id", requestId}}, onReply, {.timeOut = timeOut});
    }
    // Returns the message from the backend.
    std::string Purchase(const std::string& requestId = NetworkManager::NewRequestId()) {
        // The default argument is evaluated anew for each call, so each purchase without an
        // explicit ID gets its own. If no reply arrives, the result is empty.
        SendPurchase(requestId, normalTimeOut);
        StepUntil([&] { return !message.empty(); });
        return message;
    }
    // The message box opens because the reply was lost or because the time-out expired. OnClick_No
    // stands for CANCEL.
    void CancelPurchase(const std::string& requestId, int timeOut) {
        SendPurchase(requestId, timeOut);
        EXPECT_TRUE(StepUntilMessageBoxOpens());
        PressButton(&PopupManager::OnClick_No);
    }
    // The backend carries out the purchase, but its reply is lost.
    void LoseReplyAndCancelPurchase() {
        backend.AddFault({{"path", "/api/validate_inapp_purchase"}, {"cutAfter", "0"}});
        CancelPurchase(NetworkManager::NewRequestId(), normalTimeOut);
    }
    // After a cancellation, the client refreshes the balance. Here, this reply is lost, too.
    void LoseReplyAndBalance() {
        // The count of requests must start from zero. Otherwise the second call of this function
        // would wait for a count of 1 when it is already 2.
        backend.Reset();
        backend.AddFault({{"path", "/api/get_currentut"}, {"cutAfter", "0"}});
        LoseReplyAndCancelPurchase();
        ASSERT_TRUE(StepUntil([&] { return backend.RequestCount("/api/get_currentut") == 1; }));
        // The count only shows that the request has reached the backend. The client needs a little
        // longer to notice that the reply is lost.
        WaitInRealTime(0.3f);
    }
};

TEST_F(CancelledPurchaseTest, NewBalanceShowsThatThePurchaseWentThrough) {
    LoseReplyAndCancelPurchase();
    // The refresh after the cancellation brings the balance from 100 to 95, although the purchase
    // seemed to fail. Since the player can see this, the next purchase is carried out normally and
    // leaves 90.
    ASSERT_TRUE(StepUntil([&] { return Balance() == initialBalance - price; }));
    EXPECT_EQ(Purchase(), purchased);
    EXPECT_EQ(Balance(), initialBalance - 2 * price);
}

TEST_F(CancelledPurchaseTest, NoOtherPurchaseIsCarriedOutBeforeThePlayerKnowsAboutTheFirst) {
    EXPECT_EQ(Purchase(), purchased);
    const float knownBalance = initialBalance - price;
    // The backend now has 90 LI, but the client still shows 95. The next call leaves both numbers
    // as they are, because the backend refuses a purchase while the result of the last one is
    // unknown to the player.
    LoseReplyAndBalance(); // the backend carries out this purchase
    LoseReplyAndBalance(); // the backend doesn't carry out this one
    EXPECT_EQ(Balance(), knownBalance);

    // Another player on the same device isn't affected.
    const std::string playerId = data->playerData->_patronId;
    // Only the ID in the client changes; the token and thus the account in the backend stay the
    // same. That is why the balance below includes the lost purchase: 95 - 2 * 5 = 85.
    data->playerData->_patronId = "somebody else";
    EXPECT_EQ(Purchase(), purchased);
    EXPECT_EQ(Balance(), knownBalance - 2 * price); // for the first purchase whose reply was lost, and for this one

    // The next purchase of the first player only tells them about the lost one. After that, they can buy again.
    data->playerData->_patronId = playerId;
    // This reply costs nothing. Only the purchase after it is paid, which brings the balance from
    // 85 to 80.
    EXPECT_EQ(Purchase(), purchasedBefore);
    EXPECT_EQ(Purchase(), purchased);
    EXPECT_EQ(Balance(), knownBalance - 3 * price);
}

TEST_F(CancelledPurchaseTest, PurchaseThatArrivesAfterItsCancellationIsNotCarriedOut) {
    EXPECT_EQ(Purchase(), purchased);
    backend.AddFault({{"path", "/api/validate_inapp_purchase"}, {"delay", "3000"}});
    // The client gives up after one second, while the backend holds the purchase back for three.
    // The cancellation therefore overtakes the purchase.
    CancelPurchase("late", 1);
    WaitInRealTime(2.5f); // until the purchase has reached the backend
    // Uses the same ID again, because the backend remembers the cancellation under it. The balance
    // of 95 shows that neither attempt with this ID was paid.
    EXPECT_EQ(Purchase("late"), "Your request was cancelled. Please try again.");
    EXPECT_EQ(Balance(), initialBalance - price);
}

// ---- logins ----

TEST_F(RestClientTest, RefusedLoginEndsAllRequestsAndIsReportedOnce) {
    // The backend refuses four requests. The last one, which is the upload, gets its reply later than the others.
    const std::string refusal = R"({"status": "UA", "msg": "Who are you?"})";
    // The first fault covers the three plain requests and the second one the upload, so the order
    // of the calls below matters.
    backend.AddFault({{"path", "/api/"}, {"times", "3"}, {"reply", refusal}});
    backend.AddFault({{"path", "/api/"}, {"delay", "300"}, {"reply", refusal}});
    StartupOverride::startAction = nullptr; // the game must really restart
    const std::string file = Files::DataFolder() + "/drive.zip";
    // The file must exist, as the upload of a missing file fails without a request and would never
    // be refused.
    Files::WriteAtomically(file, "driving");

    int replyCount = 0;
    std::vector<bool> uploadResults;
    const auto countReply = [&](const ResponseData*) { ++replyCount; };
    // Even a request with ignoreError gets no callback when the login is refused. It isn't told
    // about a failure with null, either.
    network->GetApiData("get_currentut", {}, countReply, {.ignoreError = true});
    network->GetApiData("get_currentut", {}, countReply);
    network->GetApiData("get_currentut", {}, countReply);
    network->UploadAFile("upload_trackpoints", file, "gamedata", "drive.zip", [&](bool isSuccess) { uploadResults.push_back(isSuccess); });
    ASSERT_TRUE(StepUntilMessageBoxOpens());
    EXPECT_EQ(DescribeMessageBox(), "ALERT: Who are you? [OK]");
    EXPECT_EQ(data->Token(), "");

    // The upload is refused after the player has logged in again. This must not end the new login.
    data->playerData->_token = "new token";
    ASSERT_TRUE(StepUntil([&] { return !uploadResults.empty(); }));
    // Gives the late refusal time to clear the new token or to report the upload twice, if the
    // client did so by mistake.
    WaitInRealTime(0.5f);
    EXPECT_EQ(data->Token(), "new token");
    // Unlike the other requests, the upload reports its end, and it does so once.
    EXPECT_EQ(uploadResults, std::vector<bool>{false});
    EXPECT_EQ(replyCount, 0);
}

TEST_F(RestClientTest, RequestIsSentAgainIfTheLoginWasReplacedMeanwhile) {
    backend.AddFault({{"path", "/api/get_currentut"}, {"delay", "1000"}});
    int replyCount = 0;
    // Counts only successful replies. With ignoreError, a failure would arrive here as null and
    // must not pass for a success.
    const auto countReply = [&](const ResponseData* reply) {
        if (reply) ++replyCount;
    };
    network->GetApiData("get_currentut", {}, countReply, {.ignoreError = true});
    // The request must have left with the old token before the login is replaced.
    ASSERT_TRUE(StepUntil([&] { return backend.RequestCount("/api/get_currentut") == 1; }));
    LogInAsGuest();
    network->GetApiData("get_communitypage", {}, countReply); // the first request with the new login ends the old login
    ASSERT_TRUE(StepUntil([&] { return replyCount == 1; }));
    // The delayed request carries a token that is no longer valid. The client sends it again with
    // the new token, so its callback gets a reply and the player sees no message.
    EXPECT_TRUE(StepUntil([&] { return replyCount == 2; }));
    EXPECT_EQ(DescribeMessageBox(), "");
}

TEST_F(RestClientTest, SecretsAreNotLogged) {
    LoggerUtils::EnableLogginOnDevice = true;
    // The messages are shared by all tests in the process, so older lines must not take part in
    // the search.
    LoggerUtils::Messages.clear();
    bool isRegistered = false;
    network->GetApiData_BeforeLogin("register_user", {{"email_id", "ann@zento.example"}}, [&](const ResponseData*) { isRegistered = true; });
    ASSERT_TRUE(StepUntil([&] { return isRegistered; }));
    const std::string password = backend.MailedPassword("ann@zento.example");
    std::string token;
    const FormFields login{{"email_id", "ann@zento.example"}, {"otp", password}};
    network->GetApiData_BeforeLogin("validate_otp", login, [&](const ResponseData* reply) { token = reply->jObject["token"].ToText(); });
    ASSERT_TRUE(StepUntil([&] { return !token.empty(); }));
    LoggerUtils::EnableLogginOnDevice = false;

    std::string log;
    for (const std::string& line : LoggerUtils::Messages) log += line;
    // An empty log would contain no secrets either, so this makes sure that there was something to
    // search.
    EXPECT_NE(log.find("-------GetApiData_BeforeLogin -------"), std::string::npos) << "the requests must be logged";
    // Searching for "ann@" also finds the address if only its domain is hidden.
    for (const std::string& secret : {token, password, std::string("ann@")}) EXPECT_EQ(log.find(secret), std::string::npos) << secret;
}

// ---- files and pictures ----

TEST_F(RestClientTest, MissingFileFailsAtOnceAndDoesNotStopAnotherUpload) {
    const std::string file = Files::DataFolder() + "/drive.zip";
    const std::string missingFile = file + ".none";
    Files::WriteAtomically(file, "driving");
    std::vector<std::string> results;
    // The returned callback outlives this call, so it keeps its own copy of the name. It refers to
    // the list of results, which stays alive until the end of the test.
    const auto recordResultOf = [&](const std::string& name) {
        return [&results, name](bool isSuccess) { results.push_back(name + (isSuccess ? ": uploaded" : ": failed")); };
    };
    network->UploadAFile("upload_trackpoints", file, "gamedata", "drive.zip", recordResultOf("file"));
    network->UploadAFile("upload_trackpoints", missingFile, "gamedata", "drive.zip", recordResultOf("missing file"));
    ASSERT_TRUE(StepUntil([&] { return results.size() == 2; }));
    // The upload of the missing file began later, but it fails without a request to the backend.
    EXPECT_EQ(results, (std::vector<std::string>{"missing file: failed", "file: uploaded"}));
}

class PictureCacheTest : public RestClientTest {
public:
    // The base class is constructed first, so the backend already has an address here. The next
    // member uses this one and must stay below it.
    const std::string carUrl = backend.Url() + "/content/car.png";
    const std::string cachedCar = "downloadCache/" + NetworkManager::CreateMD5(carUrl);

    // Returns the width of the picture in pixels, or 0 if it can't be loaded.
    int LoadPicture(const std::string& name) {
        std::optional<int> width;
        // The picture is only accessed after a success, and a failure counts as a width of 0.
        // Until the callback runs, there is no width at all.
        const auto onLoaded = [&](bool isSuccess, const SpriteAsset& picture) { width = isSuccess ? int(picture->area.width) : 0; };
        network->GetTexture(backend.Url() + "/content/" + name, onLoaded);
        EXPECT_TRUE(StepUntil([&] { return width.has_value(); }));
        return width.value_or(0);
    }
    int RequestsFor(const std::string& name) const { return backend.RequestCount("/content/" + name); }
};

TEST_F(PictureCacheTest, PictureIsOnlyDownloadedOnce) {
    EXPECT_EQ(LoadPicture("car.png"), 2);
    EXPECT_EQ(LoadPicture("car.png"), 2);
    // The second load is served from the cache without asking the backend.
    EXPECT_EQ(RequestsFor("car.png"), 1);
}

TEST_F(PictureCacheTest, InvalidPicturesAreNotCached) {
    EXPECT_EQ(LoadPicture("missing.png"), 0);
    EXPECT_EQ(RequestsFor("missing.png"), 2); // the client tries twice
    EXPECT_EQ(LoadPicture("broken.png"), 0);
    // A download that succeeds but can't be decoded isn't tried again, unlike a missing file.
    EXPECT_EQ(RequestsFor("broken.png"), 1);
    EXPECT_FALSE(NetworkManager::CheckIsFileExists(backend.Url() + "/content/broken.png"));
}

TEST_F(PictureCacheTest, DamagedOrMissingFilesAreDownloadedAgain) {
    EXPECT_EQ(LoadPicture("car.png"), 2);
    // Overwrites the file in the cache under the name that the client derives from the URL. The
    // client must notice that it isn't a picture and make a second request.
    Files::Write(cachedCar, "damaged");
    EXPECT_EQ(LoadPicture("car.png"), 2);
    EXPECT_EQ(RequestsFor("car.png"), 2);

    backend.AddFault({{"path", "/content/"}, {"status", "500"}}); // only affects one request, so the second attempt succeeds
    NetworkManager::ClearImageCache();
    EXPECT_EQ(LoadPicture("car.png"), 2);
    // The two earlier requests are followed by one that fails with status 500 and one that
    // succeeds.
    EXPECT_EQ(RequestsFor("car.png"), 4);
}

TEST_F(PictureCacheTest, OldestFilesAreDeletedWhenTheCacheIsFull) {
    const std::string oldFile = Files::FullPath("downloadCache") + "/old";
    // The file must exist before resize_file can change its size.
    Files::Write("downloadCache/old", "");
    std::filesystem::resize_file(oldFile, size_t(NetworkManager::maxImageCacheSize)); // leaves no room for another picture
    // Makes this file an hour older than the new picture, so it is clear which of the two must be
    // deleted.
    std::filesystem::last_write_time(oldFile, std::filesystem::file_time_type::clock::now() - std::chrono::hours(1));
    EXPECT_EQ(LoadPicture("car.png"), 2);
    EXPECT_FALSE(std::filesystem::exists(oldFile));
    EXPECT_TRUE(NetworkManager::CheckIsFileExists(carUrl));
}

} // namespace zento
