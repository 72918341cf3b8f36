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

// The client, its message box and its overlays, against the real backend.
class RestClientTest : public TestWorld {
public:
    Backend backend{FolderWithPicture()};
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
        std::filesystem::remove_all(pictures);
    }

    static inline std::string pictures;
    static std::string FolderWithPicture() {
        std::string folder = (std::filesystem::temp_directory_path() / "zento-pictures-XXXXXX").string();
        pictures = ::mkdtemp(folder.data());
        const auto texture = Texture::FromPixels({2, 1, {0xff0000ff, 0xff00ff00}});
        Files::WriteAtomically(pictures + "/car.png", texture->ToPng());
        Files::WriteAtomically(pictures + "/broken.png", "this is no picture");
        return pictures;
    }

    void LogInAsGuest() {
        bool isDone = false;
        network->GetApiData_BeforeLogin("play_as_guest", {}, [&](const ResponseData* reply) {
            data->playerData->UpdatePlayerDetails("", reply->jObject["token"].ToText(), reply->jObject["gid"].ToText());
            isDone = true;
        });
        ASSERT_TRUE(StepUntil([&] { return isDone; }));
    }
    static SceneObject& Part(const char* path) { return *PopupManager::instance->object.Find(std::string("Panel/") + path); }
    static std::string Text(const char* path) { return Part(path).Get<Label>()->Text(); }
    // "TITLE: message [yes] [no]"
    std::string Box() {
        if (!PopupManager::instance->isActive()) return "";
        std::string text = Text("Title/Text") + ": " + Text("Message") + " [" + Text("Buttons/Yes/Caption") + "]";
        if (Part("Buttons/No").IsActiveSelf()) text += " [" + Text("Buttons/No/Caption") + "]";
        return text;
    }
    void Press(void (PopupManager::*button)()) {
        (PopupManager::instance->*button)();
        Step(30);
    }
};

TEST_F(RestClientTest, ShowsWhatARequestEndsWith) {
    const struct {
        HttpFields fault;
        NetworkManager::Options options;
        bool hasRetry;
        const char* box;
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
    for (const auto& each : cases) {
        for (const bool ignoresErrors : {false, true}) {
            SCOPED_TRACE(std::string(each.box) + (ignoresErrors ? ", ignored" : ""));
            HttpFields fault = each.fault;
            fault.emplace_back("path", "/api/get_currentut");
            backend.Fault(fault);
            NetworkManager::Options options = each.options;
            options.ignoreError = ignoresErrors;
            int replies = 0, missingReplies = 0, retries = 0;
            network->RegisterTimeOutErrorCallbacks(each.hasRetry ? Action([&] { ++retries; }) : Action(), nullptr);
            ScreensManager::instance->ShowLoading(true);
            network->GetApiData(
                "get_currentut", {}, [&](const ResponseData* reply) { ++(reply ? replies : missingReplies); }, options);
            ASSERT_TRUE(StepUntil([&] { return missingReplies || PopupManager::instance->isActive(); }));
            EXPECT_EQ(replies, 0);
            EXPECT_EQ(missingReplies, ignoresErrors);
            EXPECT_EQ(Box(), ignoresErrors ? "" : each.box);
            EXPECT_EQ(ScreensManager::instance->GetMiniOrFullLoadingShowing(), ignoresErrors ? 1 : 0);
            ScreensManager::instance->HideLoading();
            if (ignoresErrors) continue;
            const bool offersRetry = std::string(each.box).find("[RETRY]") != std::string::npos;
            Press(offersRetry ? &PopupManager::OnClick_Yes : &PopupManager::HidePopup);
            EXPECT_EQ(retries, offersRetry && each.hasRetry);
            EXPECT_EQ(ScreensManager::instance->GetMiniOrFullLoadingShowing(), offersRetry); // as it was
            if (offersRetry && !each.hasRetry) {
                EXPECT_TRUE(StepUntil([&] { return replies == 1; })) << "sent again as it was";
            }
            ScreensManager::instance->HideLoading();
        }
    }

    // Under an overlay that another call showed, and has no more use for.
    for (const HttpFields& fault : {HttpFields{{"status", "503"}}, HttpFields{{"reply", R"({"status": "E", "msg": "No luck"})"}}}) {
        backend.Fault(fault);
        ScreensManager::instance->ShowLoading(true);
        bool isRefreshed = false;
        network->RefreshPlayerUT([&](bool isSuccess) { isRefreshed = isSuccess; });
        ASSERT_TRUE(StepUntil([&] { return PopupManager::instance->isActive(); }));
        Press(&PopupManager::OnClick_Yes);
        EXPECT_TRUE(StepUntil([&] { return isRefreshed; }));
        EXPECT_EQ(ScreensManager::instance->GetMiniOrFullLoadingShowing(), 0);
    }
}

TEST_F(RestClientTest, OffersARetryWhateverOtherCallsEndWith) {
    backend.Fault({{"path", "/api/get_currentut"}, {"delay", "3000"}});
    int retries = 0, replies = 0;
    network->RegisterTimeOutErrorCallbacks([&] { ++retries; }, nullptr);
    network->GetApiData("get_currentut", {}, {}, {.timeOut = 1});
    network->GetApiData("get_gamesettings", {}, [&](const ResponseData*) { ++replies; });
    ASSERT_TRUE(StepUntil([&] { return PopupManager::instance->isActive() && replies == 1; }));
    Press(&PopupManager::OnClick_Yes);
    EXPECT_EQ(retries, 1);

    network->RegisterTimeOutErrorCallbacks([&] { ++retries; }, nullptr); // and nothing is sent
    Step();
    backend.Fault({{"path", "/api/get_gamesettings"}, {"status", "503"}, {"times", "1"}});
    network->GetApiData("get_gamesettings", {}, [&](const ResponseData*) { ++replies; });
    ASSERT_TRUE(StepUntil([&] { return PopupManager::instance->isActive(); }));
    Press(&PopupManager::OnClick_Yes);
    EXPECT_TRUE(StepUntil([&] { return replies == 2; })) << "sent again as it was";
    EXPECT_EQ(retries, 1);
}

TEST_F(RestClientTest, AppliesBalancesAndEntitlementsBeforeTheCallback) {
    data->profileDetails = std::make_shared<ProfileDetails>();
    const auto ask = [&](const char* reply, NetworkManager::Options options) {
        backend.Fault({{"path", "/api/get_currentut"}, {"reply", reply}});
        float balance = -1;
        network->GetApiData(
            "get_currentut", {}, [&](const ResponseData*) { balance = data->profileDetails->ut_balance; }, options);
        StepUntil([&] { return balance >= 0; });
        return balance;
    };
    const char* rich = R"({"coin_bal": {"zc_balance": 12.5, "li_balance": "3", "qp_balance": null, "m_qp": [1]}, "user_settings": {"is_premium": true}})";
    EXPECT_EQ(ask(rich, {.byPassUTBalance = true}), 0);
    EXPECT_EQ(ask(rich, {}), 12.5f);
    EXPECT_EQ(data->profileDetails->li_balance_display, "3 LI");
    EXPECT_TRUE(data->playerData->isPremiumUser);
    EXPECT_EQ(ask(R"({"coin_bal": "none", "user_settings": {}})", {}), 12.5f);

    std::vector<bool> claims;
    for (const auto kind : {ClaimUTTypeEnum::Missions, ClaimUTTypeEnum::Inbox})
        network->GetClaimableUTAction("welcome", kind, [&](bool isClaimed) { claims.push_back(isClaimed); });
    ASSERT_TRUE(StepUntil([&] { return claims.size() == 2; }));
    EXPECT_NE(claims[0], claims[1]);
    bool isRefreshed = false;
    network->RefreshPlayerUT([&](bool) { isRefreshed = true; });
    ASSERT_TRUE(StepUntil([&] { return isRefreshed; }));
    EXPECT_EQ(data->profileDetails->ut_balance, 1500);
}

TEST_F(RestClientTest, WhatWasToldLastStaysWhateverComesLate) {
    data->profileDetails = std::make_shared<ProfileDetails>();
    const std::string late = R"({"coin_bal": {"zc_balance": 100}, "user_settings": {"is_premium": false}, "told_at": )";
    for (const auto& [toldAt, balance] : {std::pair{"1", 200}, std::pair{"3", 100}}) {
        backend.Fault({{"path", "/api/"}, {"delay", "300"}, {"reply", late + toldAt + "}"}});
        backend.Fault({{"path", "/api/"}, {"reply", R"({"coin_bal": {"zc_balance": 200}, "user_settings": {"is_premium": true}, "told_at": 2})"}});
        int replies = 0;
        for (int i = 0; i < 2; ++i) network->GetApiData("get_currentut", {}, [&](const ResponseData*) { ++replies; });
        ASSERT_TRUE(StepUntil([&] { return replies == 2; }));
        EXPECT_EQ(data->profileDetails->ut_balance, balance);
        EXPECT_EQ(data->playerData->isPremiumUser, balance == 200);
    }
}

TEST_F(RestClientTest, ClaimsAgainWhenTheLineBreaks) {
    backend.Fault({{"path", "/api/claim_ut"}, {"times", "2"}, {"cutAfter", "0"}});
    std::vector<bool> claims;
    const auto isAsked = [] { return PopupManager::instance->isActive(); };
    network->GetClaimableUTAction("welcome", ClaimUTTypeEnum::Inbox, [&](bool isClaimed) { claims.push_back(isClaimed); });
    ASSERT_TRUE(StepUntil(isAsked));
    Press(&PopupManager::OnClick_Yes);
    ASSERT_TRUE(StepUntil(isAsked));
    EXPECT_EQ(claims, std::vector<bool>{});
    Press(&PopupManager::OnClick_Yes);
    ASSERT_TRUE(StepUntil([&] { return !claims.empty(); }));
    EXPECT_EQ(claims, std::vector<bool>{true});
}

TEST_F(RestClientTest, WhatWasGivenUpIsDoneOnceOrNever) {
    data->profileDetails = std::make_shared<ProfileDetails>();
    const HttpCall given = Http::Send({.url = backend.Url() + "/admin/account", .form = {{"li", "100"}}, .isPost = true});
    ASSERT_TRUE(StepUntil([&] { return given.IsDone(); }));
    const float& li = data->profileDetails->li_balance;
    std::string answer;
    const auto ask = [&](const std::string& id, int timeOut = 20) { // 400 ZC for 5 LI
        answer.clear();
        network->GetApiData("validate_inapp_purchase", {{"product_id", "zc_1"}, {"request_id", id}},
                            [&](const ResponseData* reply) { answer = reply->jObject["msg"].ToText(); }, {.timeOut = timeOut});
    };
    const auto buy = [&](const std::string& id = NetworkManager::NewRequestId()) {
        ask(id);
        StepUntil([&] { return !answer.empty(); });
        return answer;
    };
    const auto giveUp = [&](const char* fault, const char* value, const std::string& id = NetworkManager::NewRequestId(), int timeOut = 20) {
        backend.Fault({{"path", "/api/validate_inapp_purchase"}, {fault, value}});
        ask(id, timeOut);
        EXPECT_TRUE(StepUntil([] { return PopupManager::instance->isActive(); }));
        Press(&PopupManager::OnClick_No);
    };
    const char* const bought = "You got 400 ZC.";
    const char* const boughtBefore = "Your last purchase went through before you cancelled.";

    giveUp("cutAfter", "0");
    ASSERT_TRUE(StepUntil([&] { return li == 95; }));
    EXPECT_EQ(buy(), bought);
    EXPECT_EQ(li, 90);

    // Nobody pays twice unseen, however many answers get lost, and whoever plays here meanwhile.
    const auto giveUpUnseen = [&] {
        backend.Reset();
        backend.Fault({{"path", "/api/get_currentut"}, {"cutAfter", "0"}});
        giveUp("cutAfter", "0");
        ASSERT_TRUE(StepUntil([&] { return backend.RequestCount("/api/get_currentut") == 1; }));
        StepUntil([] { return false; }, 0.3f);
    };
    giveUpUnseen();
    giveUpUnseen();
    EXPECT_EQ(li, 90);
    const std::string player = std::exchange(data->playerData->_patronId, "somebody else");
    EXPECT_EQ(buy(), bought);
    EXPECT_EQ(li, 80);
    data->playerData->_patronId = player;
    EXPECT_EQ(buy(), boughtBefore);
    EXPECT_EQ(buy(), bought);
    EXPECT_EQ(li, 75);

    // What arrives only after it was given up is not done.
    giveUp("delay", "3000", "late", 1);
    StepUntil([] { return false; }, 2.5f);
    EXPECT_EQ(buy("late"), "Your request was cancelled. Please try again.");
    EXPECT_EQ(li, 75);
}

TEST_F(RestClientTest, StartsAnewOnceWhenTheLoginIsRefused) {
    backend.Fault({{"path", "/api/"}, {"times", "3"}, {"reply", R"({"status": "UA", "msg": "Who are you?"})"}});
    backend.Fault({{"path", "/api/"}, {"delay", "300"}, {"reply", R"({"status": "UA", "msg": "Who are you?"})"}});
    StartupOverride::startAction = nullptr; // the real one follows
    int replies = 0;
    std::vector<bool> uploads;
    const std::string file = Files::DataFolder() + "/drive.zip";
    Files::WriteAtomically(file, "driving");
    for (int i = 0; i < 3; ++i) network->GetApiData("get_currentut", {}, [&](const ResponseData*) { ++replies; }, {.ignoreError = i == 0});
    network->UploadAFile("upload_trackpoints", file, "gamedata", "drive.zip", [&](bool isSuccess) { uploads.push_back(isSuccess); });
    ASSERT_TRUE(StepUntil([&] { return PopupManager::instance->isActive(); }));
    EXPECT_EQ(Box(), "ALERT: Who are you? [OK]");
    EXPECT_EQ(data->Token(), "");
    data->playerData->_token = "of the next login";
    ASSERT_TRUE(StepUntil([&] { return !uploads.empty(); }));
    StepUntil([] { return false; }, 0.5f);
    EXPECT_EQ(data->Token(), "of the next login");
    EXPECT_EQ(uploads, std::vector<bool>{false});
    EXPECT_EQ(replies, 0);
}

TEST_F(RestClientTest, AsksAgainWhenTheLoginWasReplacedMeanwhile) {
    backend.Fault({{"path", "/api/get_currentut"}, {"delay", "1000"}});
    int replies = 0;
    const auto count = [&](const ResponseData* reply) { replies += reply != nullptr; };
    network->GetApiData("get_currentut", {}, count, {.ignoreError = true});
    ASSERT_TRUE(StepUntil([&] { return backend.RequestCount("/api/get_currentut") == 1; }));
    LogInAsGuest();
    network->GetApiData("get_communitypage", {}, count); // ends the old login
    ASSERT_TRUE(StepUntil([&] { return replies == 1; }));
    EXPECT_TRUE(StepUntil([&] { return replies == 2; }));
    EXPECT_EQ(Box(), "");
}

TEST_F(RestClientTest, UploadsFilesAndTellsNoSecrets) {
    LoggerUtils::EnableLogginOnDevice = true;
    LoggerUtils::Messages.clear();
    const std::string file = Files::DataFolder() + "/drive.zip";
    Files::WriteAtomically(file, "driving");
    std::vector<bool> uploads;
    for (const std::string& path : {file, file + ".none"})
        network->UploadAFile("upload_trackpoints", path, "gamedata", "drive.zip", [&](bool isSuccess) { uploads.push_back(isSuccess); });
    ASSERT_TRUE(StepUntil([&] { return uploads.size() == 2; }));
    EXPECT_EQ(uploads, (std::vector<bool>{false, true})); // the missing one at once

    bool isSent = false;
    network->GetApiData_BeforeLogin("register_user", {{"email_id", "ann@zento.example"}}, [&](const ResponseData*) { isSent = true; });
    ASSERT_TRUE(StepUntil([&] { return isSent; }));
    const std::string password = backend.MailedPassword("ann@zento.example");
    std::string token;
    const FormFields answer{{"email_id", "ann@zento.example"}, {"otp", password}};
    network->GetApiData_BeforeLogin("validate_otp", answer, [&](const ResponseData* reply) { token = reply->jObject["token"].ToText(); });
    ASSERT_TRUE(StepUntil([&] { return !token.empty(); }));
    std::string log;
    for (const std::string& line : LoggerUtils::Messages) log += line;
    LoggerUtils::EnableLogginOnDevice = false;
    EXPECT_NE(log.find("-------GetApiData_BeforeLogin -------"), std::string::npos);
    for (const std::string& secret : {token, password, std::string("ann@")}) EXPECT_EQ(log.find(secret), std::string::npos) << secret;
}

TEST_F(RestClientTest, KeepsOnlyUsablePictures) {
    const auto fetch = [&](const std::string& name) {
        std::string result;
        network->GetTexture(backend.Url() + "/content/" + name,
                            [&](bool isSuccess, SpriteAsset picture) { result = isSuccess ? std::to_string(int(picture->area.width)) + " wide" : "none"; });
        StepUntil([&] { return !result.empty(); });
        return result + ", asked " + std::to_string(backend.RequestCount("/content/" + name));
    };
    const std::string url = backend.Url() + "/content/car.png";
    EXPECT_EQ(fetch("car.png"), "2 wide, asked 1");
    EXPECT_EQ(fetch("car.png"), "2 wide, asked 1");
    EXPECT_EQ(fetch("missing.png"), "none, asked 2");
    EXPECT_EQ(fetch("broken.png"), "none, asked 1");
    EXPECT_FALSE(NetworkManager::CheckIsFileExists(backend.Url() + "/content/broken.png"));
    Files::Write("downloadCache/" + NetworkManager::CreateMD5(url), "damaged");
    EXPECT_EQ(fetch("car.png"), "2 wide, asked 2");
    backend.Fault({{"path", "/content/"}, {"status", "500"}});
    NetworkManager::ClearImageCache();
    EXPECT_EQ(fetch("car.png"), "2 wide, asked 4"); // the second attempt succeeds

    // Beyond its limit the oldest go.
    const std::string old = Files::FullPath("downloadCache") + "/old";
    Files::Write("downloadCache/old", "");
    std::filesystem::resize_file(old, size_t(NetworkManager::maxImageCacheSize));
    std::filesystem::last_write_time(old, std::filesystem::file_time_type::clock::now() - std::chrono::hours(1));
    Files::Delete("downloadCache/" + NetworkManager::CreateMD5(url));
    fetch("car.png");
    EXPECT_FALSE(std::filesystem::exists(old));
    EXPECT_TRUE(NetworkManager::CheckIsFileExists(url));
}

} // namespace zento
