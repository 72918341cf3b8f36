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
    Backend backend{MakePictureFolder()};
    GameDataManager* data = nullptr;
    NetworkManager* network = nullptr;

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
    void TearDown() override {
        StartupOverride::startAction = nullptr;
        std::filesystem::remove_all(pictureFolder);
    }

    // Creates the folder that the backend uses as its content. Sets pictureFolder.
    static inline std::string pictureFolder;
    static std::string MakePictureFolder() {
        std::string folder = (std::filesystem::temp_directory_path() / "zento-pictures-XXXXXX").string();
        pictureFolder = ::mkdtemp(folder.data());
        const auto texture = Texture::FromPixels({2, 1, {0xff0000ff, 0xff00ff00}});
        Files::WriteAtomically(pictureFolder + "/car.png", texture->ToPng());
        Files::WriteAtomically(pictureFolder + "/broken.png", "this is no picture");
        return pictureFolder;
    }

    void LogInAsGuest() {
        bool isDone = false;
        network->GetApiData_BeforeLogin("play_as_guest", {}, [&](const ResponseData* reply) {
            data->playerData->UpdatePlayerDetails("", reply->jObject["token"].ToText(), reply->jObject["gid"].ToText());
            isDone = true;
        });
        ASSERT_TRUE(StepUntil([&] { return isDone; }));
    }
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
        if (find("Buttons/No")->IsActiveSelf()) description += " [" + textOf("Buttons/No/Caption") + "]";
        return description;
    }
    // Presses a button, for example &PopupManager::OnClick_Yes.
    void PressButton(void (PopupManager::*button)()) {
        (PopupManager::instance->*button)();
        Step(30);
    }
};

TEST_F(RestClientTest, FailedRequestShowsAMessageUnlessErrorsAreIgnored) {
    const struct {
        HttpFields fault; // what goes wrong; see Backend::Fault
        NetworkManager::Options options;
        bool hasRetryAction; // true if the caller has registered an action for RETRY
        std::string messageBox;
    } cases[] = {
        {{{"status", "404"}}, {}, true, "ALERT: Unable to connect server [RETRY] [CANCEL]"},
        {{{"status", "503"}}, {.showQuitOnError = true}, false, "ALERT: Unable to connect server [RETRY] [QUIT]"},
        {{{"delay", "3000"}}, {.timeOut = 1}, true, "ALERT: Check your Internet connection and try again. [RETRY] [CANCEL]"},
        {{{"reply", R"({"status": "E", "msg": "No luck"})"}}, {}, true, "ALERT: No luck [RETRY] [CANCEL]"},
        {{{"reply", R"({"status": "E", "msg": "No luck"})"}}, {.showQuitOnError = true}, false, "ALERT: No luck [RETRY] [QUIT]"},
        {{{"reply", R"({"status": null})"}}, {}, false, "ALERT: Unable to connect server [RETRY] [CANCEL]"},
        {{{"reply", R"({"msg": "New!", "app_config": {"f_u": "Y", "url": "https://zento.example"}})"}}, {}, true, "UPDATE: New! [OK]"},
        {{{"reply", R"({"msg": "Soon", "app_config": {"m": "Y", "i_d": "Y", "m_t": 2}})"}}, {}, true, "MAINTENANCE: Soon\nENDS IN 2 DAYS [QUIT]"},
        {{{"reply", R"({"msg": "Soon", "app_config": {"m": "Y"}})"}}, {}, true, "MAINTENANCE: Soon [QUIT]"},
    };
    for (const auto& test : cases) {
        for (const bool ignoresErrors : {false, true}) {
            SCOPED_TRACE(test.messageBox + (ignoresErrors ? ", ignored" : ""));
            HttpFields fault = test.fault;
            fault.emplace_back("path", "/api/get_currentut");
            backend.AddFault(fault);
            NetworkManager::Options options = test.options;
            options.ignoreError = ignoresErrors;
            int replyCount = 0, failureCount = 0, retryCount = 0;
            const auto countReply = [&](const ResponseData* reply) {
                if (reply) ++replyCount;
                else ++failureCount;
            };
            const Action countRetry = test.hasRetryAction ? Action([&] { ++retryCount; }) : Action();

            network->RegisterTimeOutErrorCallbacks(countRetry, nullptr);
            ScreensManager::instance->ShowLoading(true);
            network->GetApiData("get_currentut", {}, countReply, options);
            ASSERT_TRUE(StepUntil([&] { return failureCount > 0 || PopupManager::instance->isActive(); }));
            EXPECT_EQ(replyCount, 0);
            EXPECT_EQ(failureCount, ignoresErrors ? 1 : 0);
            EXPECT_EQ(DescribeMessageBox(), ignoresErrors ? "" : test.messageBox);
            EXPECT_EQ(ScreensManager::instance->GetMiniOrFullLoadingShowing(), ignoresErrors ? 1 : 0);
            ScreensManager::instance->HideLoading();
            if (ignoresErrors) continue;

            const bool hasRetryButton = test.messageBox.find("[RETRY]") != std::string::npos;
            PressButton(hasRetryButton ? &PopupManager::OnClick_Yes : &PopupManager::HidePopup);
            EXPECT_EQ(retryCount, hasRetryButton && test.hasRetryAction ? 1 : 0);
            EXPECT_EQ(ScreensManager::instance->GetMiniOrFullLoadingShowing(), hasRetryButton ? 1 : 0) << "RETRY must show the loading overlay again";
            if (hasRetryButton && !test.hasRetryAction) {
                EXPECT_TRUE(StepUntil([&] { return replyCount == 1; })) << "the same request must be sent again";
            }
            ScreensManager::instance->HideLoading();
        }
    }

    // The overlay was shown for another request, which doesn't need it any more. It must disappear after the retry.
    for (const HttpFields& fault : {HttpFields{{"status", "503"}}, HttpFields{{"reply", R"({"status": "E", "msg": "No luck"})"}}}) {
        backend.AddFault(fault);
        ScreensManager::instance->ShowLoading(true);
        bool isRefreshed = false;
        network->RefreshPlayerUT([&](bool isSuccess) { isRefreshed = isSuccess; });
        ASSERT_TRUE(StepUntilMessageBoxOpens());
        PressButton(&PopupManager::OnClick_Yes);
        EXPECT_TRUE(StepUntil([&] { return isRefreshed; }));
        EXPECT_EQ(ScreensManager::instance->GetMiniOrFullLoadingShowing(), 0);
    }
}

TEST_F(RestClientTest, RetryActionRunsOnlyForTheRequestThatFollowsItsRegistration) {
    int retryCount = 0, replyCount = 0;
    const auto countRetry = [&] { ++retryCount; };
    const auto countReply = [&](const ResponseData*) { ++replyCount; };

    // The second request succeeds. This must not remove the retry action of the first one.
    backend.AddFault({{"path", "/api/get_currentut"}, {"delay", "3000"}});
    network->RegisterTimeOutErrorCallbacks(countRetry, nullptr);
    network->GetApiData("get_currentut", {}, {}, {.timeOut = 1});
    network->GetApiData("get_gamesettings", {}, countReply);
    ASSERT_TRUE(StepUntil([&] { return PopupManager::instance->isActive() && replyCount == 1; }));
    PressButton(&PopupManager::OnClick_Yes);
    EXPECT_EQ(retryCount, 1);

    // No request follows in the same frame, so the retry action must be forgotten.
    network->RegisterTimeOutErrorCallbacks(countRetry, nullptr);
    Step();
    backend.AddFault({{"path", "/api/get_gamesettings"}, {"status", "503"}, {"times", "1"}});
    network->GetApiData("get_gamesettings", {}, countReply);
    ASSERT_TRUE(StepUntilMessageBoxOpens());
    PressButton(&PopupManager::OnClick_Yes);
    EXPECT_TRUE(StepUntil([&] { return replyCount == 2; })) << "the same request must be sent again";
    EXPECT_EQ(retryCount, 1);
}

TEST_F(RestClientTest, BalancesAreUpdatedBeforeTheCallbackAndRewardsArePaidOnce) {
    data->profileDetails = std::make_shared<ProfileDetails>();
    // Returns the balance at the time of the callback.
    const auto balanceAfterReply = [&](const char* reply, NetworkManager::Options options) {
        backend.AddFault({{"path", "/api/get_currentut"}, {"reply", reply}});
        float balance = -1;
        network->GetApiData(
            "get_currentut", {}, [&](const ResponseData*) { balance = data->profileDetails->ut_balance; }, options);
        StepUntil([&] { return balance >= 0; });
        return balance;
    };
    const char* reply = R"({"coin_bal": {"zc_balance": 12.5, "li_balance": "3", "qp_balance": null, "m_qp": [1]}, "user_settings": {"is_premium": true}})";
    EXPECT_EQ(balanceAfterReply(reply, {.byPassUTBalance = true}), 0);
    EXPECT_EQ(balanceAfterReply(reply, {}), 12.5f);
    EXPECT_EQ(data->profileDetails->li_balance_display, "3 LI");
    EXPECT_TRUE(data->playerData->isPremiumUser);
    EXPECT_EQ(balanceAfterReply(R"({"coin_bal": "none", "user_settings": {}})", {}), 12.5f);

    std::vector<bool> claimResults;
    for (const auto rewardType : {ClaimUTTypeEnum::Missions, ClaimUTTypeEnum::Inbox})
        network->GetClaimableUTAction("welcome", rewardType, [&](bool isClaimed) { claimResults.push_back(isClaimed); });
    ASSERT_TRUE(StepUntil([&] { return claimResults.size() == 2; }));
    EXPECT_NE(claimResults[0], claimResults[1]);
    bool isRefreshed = false;
    network->RefreshPlayerUT([&](bool) { isRefreshed = true; });
    ASSERT_TRUE(StepUntil([&] { return isRefreshed; }));
    EXPECT_EQ(data->profileDetails->ut_balance, 1500);
}

// "told_at" is the time at which the backend wrote a reply. The reply to the first request arrives last. It only counts if it was written after the
// other reply.
TEST_F(RestClientTest, OutdatedReplyDoesNotChangeTheAccount) {
    data->profileDetails = std::make_shared<ProfileDetails>();
    const struct {
        std::string timeOfLateReply; // the other reply has the time 2
        float balance;
    } cases[] = {{"1", 200}, {"3", 100}};
    for (const auto& test : cases) {
        const std::string lateReply = R"({"coin_bal": {"zc_balance": 100}, "user_settings": {"is_premium": false}, "told_at": )" + test.timeOfLateReply + "}";
        backend.AddFault({{"path", "/api/"}, {"delay", "300"}, {"reply", lateReply}});
        backend.AddFault({{"path", "/api/"}, {"reply", R"({"coin_bal": {"zc_balance": 200}, "user_settings": {"is_premium": true}, "told_at": 2})"}});
        int replyCount = 0;
        for (int i = 0; i < 2; ++i) network->GetApiData("get_currentut", {}, [&](const ResponseData*) { ++replyCount; });
        ASSERT_TRUE(StepUntil([&] { return replyCount == 2; }));
        EXPECT_EQ(data->profileDetails->ut_balance, test.balance);
        EXPECT_EQ(data->playerData->isPremiumUser, test.balance == 200);
    }
}

TEST_F(RestClientTest, ClaimingARewardCanBeRetriedUntilItSucceeds) {
    backend.AddFault({{"path", "/api/claim_ut"}, {"times", "2"}, {"cutAfter", "0"}});
    std::vector<bool> claimResults;
    network->GetClaimableUTAction("welcome", ClaimUTTypeEnum::Inbox, [&](bool isClaimed) { claimResults.push_back(isClaimed); });
    ASSERT_TRUE(StepUntilMessageBoxOpens());
    PressButton(&PopupManager::OnClick_Yes);
    ASSERT_TRUE(StepUntilMessageBoxOpens());
    EXPECT_EQ(claimResults, std::vector<bool>{});
    PressButton(&PopupManager::OnClick_Yes);
    ASSERT_TRUE(StepUntil([&] { return !claimResults.empty(); }));
    EXPECT_EQ(claimResults, std::vector<bool>{true});
}

// Each purchase costs 5 LI. The player cancels purchases that seem to have failed, although the backend may have carried them out.
TEST_F(RestClientTest, CancelledPurchaseIsNeverPaidTwice) {
    data->profileDetails = std::make_shared<ProfileDetails>();
    const HttpCall setBalance = Http::Send({.url = backend.Url() + "/admin/account", .form = {{"li", "100"}}, .isPost = true});
    ASSERT_TRUE(StepUntil([&] { return setBalance.IsDone(); }));
    const float& balance = data->profileDetails->li_balance;
    const std::string purchased = "You got 400 ZC.";
    const std::string purchasedBefore = "Your last purchase went through before you cancelled.";

    constexpr int normalTimeOut = 20; // s
    std::string message;              // from the reply to the last purchase; empty if there is no reply
    const auto sendPurchase = [&](const std::string& requestId, int timeOut) {
        message.clear();
        const auto onReply = [&](const ResponseData* reply) { message = reply->jObject["msg"].ToText(); };
        network->GetApiData("validate_inapp_purchase", {{"product_id", "zc_1"}, {"request_id", requestId}}, onReply, {.timeOut = timeOut});
    };
    const auto purchase = [&](const std::string& requestId = NetworkManager::NewRequestId()) {
        sendPurchase(requestId, normalTimeOut);
        StepUntil([&] { return !message.empty(); });
        return message;
    };
    const auto cancelPurchase = [&](const std::string& requestId, int timeOut) {
        sendPurchase(requestId, timeOut);
        EXPECT_TRUE(StepUntilMessageBoxOpens());
        PressButton(&PopupManager::OnClick_No);
    };
    const auto loseReplyAndCancelPurchase = [&] {
        backend.AddFault({{"path", "/api/validate_inapp_purchase"}, {"cutAfter", "0"}});
        cancelPurchase(NetworkManager::NewRequestId(), normalTimeOut);
    };

    // After a cancellation, the client refreshes the balance. So the player can see that the purchase went through.
    loseReplyAndCancelPurchase();
    ASSERT_TRUE(StepUntil([&] { return balance == 95; }));
    EXPECT_EQ(purchase(), purchased);
    EXPECT_EQ(balance, 90);

    // Now the new balance doesn't arrive either. The backend must not carry out another purchase before the player knows about the first one.
    const auto losePurchaseAndBalance = [&] {
        backend.Reset();
        backend.AddFault({{"path", "/api/get_currentut"}, {"cutAfter", "0"}});
        loseReplyAndCancelPurchase();
        ASSERT_TRUE(StepUntil([&] { return backend.RequestCount("/api/get_currentut") == 1; }));
        WaitInRealTime(0.3f);
    };
    losePurchaseAndBalance();
    losePurchaseAndBalance();
    EXPECT_EQ(balance, 90);
    const std::string playerId = data->playerData->_patronId;
    data->playerData->_patronId = "somebody else"; // another player on the same device isn't affected
    EXPECT_EQ(purchase(), purchased);
    EXPECT_EQ(balance, 80);
    data->playerData->_patronId = playerId;
    EXPECT_EQ(purchase(), purchasedBefore);
    EXPECT_EQ(purchase(), purchased);
    EXPECT_EQ(balance, 75);

    // A purchase that reaches the backend after its cancellation isn't carried out.
    backend.AddFault({{"path", "/api/validate_inapp_purchase"}, {"delay", "3000"}});
    cancelPurchase("late", 1);
    WaitInRealTime(2.5f);
    EXPECT_EQ(purchase("late"), "Your request was cancelled. Please try again.");
    EXPECT_EQ(balance, 75);
}

TEST_F(RestClientTest, RefusedLoginEndsAllRequestsAndIsReportedOnce) {
    backend.AddFault({{"path", "/api/"}, {"times", "3"}, {"reply", R"({"status": "UA", "msg": "Who are you?"})"}});
    backend.AddFault({{"path", "/api/"}, {"delay", "300"}, {"reply", R"({"status": "UA", "msg": "Who are you?"})"}});
    StartupOverride::startAction = nullptr; // the game must really restart
    const std::string file = Files::DataFolder() + "/drive.zip";
    Files::WriteAtomically(file, "driving");

    int replyCount = 0;
    std::vector<bool> uploadResults;
    for (int i = 0; i < 3; ++i) {
        const bool ignoresErrors = i == 0;
        network->GetApiData("get_currentut", {}, [&](const ResponseData*) { ++replyCount; }, {.ignoreError = ignoresErrors});
    }
    network->UploadAFile("upload_trackpoints", file, "gamedata", "drive.zip", [&](bool isSuccess) { uploadResults.push_back(isSuccess); });
    ASSERT_TRUE(StepUntilMessageBoxOpens());
    EXPECT_EQ(DescribeMessageBox(), "ALERT: Who are you? [OK]");
    EXPECT_EQ(data->Token(), "");

    // The upload is refused after the player has logged in again. This must not end the new login.
    data->playerData->_token = "new token";
    ASSERT_TRUE(StepUntil([&] { return !uploadResults.empty(); }));
    WaitInRealTime(0.5f);
    EXPECT_EQ(data->Token(), "new token");
    EXPECT_EQ(uploadResults, std::vector<bool>{false});
    EXPECT_EQ(replyCount, 0);
}

TEST_F(RestClientTest, RequestIsSentAgainIfTheLoginWasReplacedMeanwhile) {
    backend.AddFault({{"path", "/api/get_currentut"}, {"delay", "1000"}});
    int replyCount = 0;
    const auto countReply = [&](const ResponseData* reply) {
        if (reply) ++replyCount;
    };
    network->GetApiData("get_currentut", {}, countReply, {.ignoreError = true});
    ASSERT_TRUE(StepUntil([&] { return backend.RequestCount("/api/get_currentut") == 1; }));
    LogInAsGuest();
    network->GetApiData("get_communitypage", {}, countReply); // the first request with the new login ends the old login
    ASSERT_TRUE(StepUntil([&] { return replyCount == 1; }));
    EXPECT_TRUE(StepUntil([&] { return replyCount == 2; }));
    EXPECT_EQ(DescribeMessageBox(), "");
}

TEST_F(RestClientTest, FilesAreUploadedAndSecretsAreNotLogged) {
    LoggerUtils::EnableLogginOnDevice = true;
    LoggerUtils::Messages.clear();
    const std::string file = Files::DataFolder() + "/drive.zip";
    const std::string missingFile = file + ".none";
    Files::WriteAtomically(file, "driving");
    std::vector<bool> uploadResults;
    for (const std::string& path : {file, missingFile})
        network->UploadAFile("upload_trackpoints", path, "gamedata", "drive.zip", [&](bool isSuccess) { uploadResults.push_back(isSuccess); });
    ASSERT_TRUE(StepUntil([&] { return uploadResults.size() == 2; }));
    EXPECT_EQ(uploadResults, (std::vector<bool>{false, true})); // the missing file fails at once, before the other upload has ended

    bool isRegistered = false;
    network->GetApiData_BeforeLogin("register_user", {{"email_id", "ann@zento.example"}}, [&](const ResponseData*) { isRegistered = true; });
    ASSERT_TRUE(StepUntil([&] { return isRegistered; }));
    const std::string password = backend.MailedPassword("ann@zento.example");
    std::string token;
    const FormFields login{{"email_id", "ann@zento.example"}, {"otp", password}};
    network->GetApiData_BeforeLogin("validate_otp", login, [&](const ResponseData* reply) { token = reply->jObject["token"].ToText(); });
    ASSERT_TRUE(StepUntil([&] { return !token.empty(); }));

    std::string log;
    for (const std::string& line : LoggerUtils::Messages) log += line;
    LoggerUtils::EnableLogginOnDevice = false;
    EXPECT_NE(log.find("-------GetApiData_BeforeLogin -------"), std::string::npos);
    for (const std::string& secret : {token, password, std::string("ann@")}) EXPECT_EQ(log.find(secret), std::string::npos) << secret;
}

TEST_F(RestClientTest, OnlyValidPicturesAreCachedAndTheOldestAreDeletedFirst) {
    // Returns the width of the picture, or "none", and how often it has been requested from the backend.
    const auto loadPicture = [&](const std::string& name) {
        std::string result;
        const auto onLoaded = [&](bool isSuccess, const SpriteAsset& picture) {
            result = isSuccess ? std::to_string(int(picture->area.width)) + " wide" : "none";
        };
        network->GetTexture(backend.Url() + "/content/" + name, onLoaded);
        StepUntil([&] { return !result.empty(); });
        return result + ", requests: " + std::to_string(backend.RequestCount("/content/" + name));
    };
    const std::string url = backend.Url() + "/content/car.png";
    const std::string cachedFile = "downloadCache/" + NetworkManager::CreateMD5(url);
    EXPECT_EQ(loadPicture("car.png"), "2 wide, requests: 1");
    EXPECT_EQ(loadPicture("car.png"), "2 wide, requests: 1");
    EXPECT_EQ(loadPicture("missing.png"), "none, requests: 2");
    EXPECT_EQ(loadPicture("broken.png"), "none, requests: 1");
    EXPECT_FALSE(NetworkManager::CheckIsFileExists(backend.Url() + "/content/broken.png"));

    Files::Write(cachedFile, "damaged");
    EXPECT_EQ(loadPicture("car.png"), "2 wide, requests: 2");
    backend.AddFault({{"path", "/content/"}, {"status", "500"}});
    NetworkManager::ClearImageCache();
    EXPECT_EQ(loadPicture("car.png"), "2 wide, requests: 4"); // the first request fails, the second succeeds

    // Fill the cache with an old file, so that there is no room for another picture.
    const std::string oldFile = Files::FullPath("downloadCache") + "/old";
    Files::Write("downloadCache/old", "");
    std::filesystem::resize_file(oldFile, size_t(NetworkManager::maxImageCacheSize));
    std::filesystem::last_write_time(oldFile, std::filesystem::file_time_type::clock::now() - std::chrono::hours(1));
    Files::Delete(cachedFile);
    loadPicture("car.png");
    EXPECT_FALSE(std::filesystem::exists(oldFile));
    EXPECT_TRUE(NetworkManager::CheckIsFileExists(url));
}

} // namespace zento
