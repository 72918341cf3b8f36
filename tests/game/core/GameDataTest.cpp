#include "engine/data/Zip.h"
#include "engine/device/Device.h"
#include "game/core/GameData.h"
#include "game/core/GameManager.h"
#include "game/online/OnlineServices.h"
#include "tests/support/TestWorld.h"

namespace zento {

class GameDataTest : public TestWorld {
public:
    GameData data;
    static void HaveMemory(int megabytes) {
        DeviceInfo facts;
        facts.memoryMegabytes = megabytes;
        Device::OverrideInfo(facts);
    }
    ~GameDataTest() override { Device::OverrideInfo({}); }
};

TEST_F(GameDataTest, FirstStartChoosesTheQualityAndLaterOnesKeepIt) {
    HaveMemory(2048);
    data.LoadData();
    EXPECT_EQ(data.userSettings->graphicsQuality, 0);
    EXPECT_EQ(data.userSettings->graphics, DeviceQualitySettings::Low);
    EXPECT_EQ(data.userSettings->touchControls, TouchControls::BUTTON);
    data.userSettings->Music = false;
    data.userSettings->MusicLevel = 0.4f;
    data.SaveUserSettingsData(data.userSettings);
    HaveMemory(8000);
    GameData next;
    next.LoadData();
    EXPECT_EQ(next.userSettings->graphicsQuality, 0);
    EXPECT_FALSE(next.userSettings->Music);
    EXPECT_EQ(next.userSettings->MusicLevel, 0.4f);
    EXPECT_TRUE(next.playerDetails->_isOnBoardingComplete);
    EXPECT_TRUE(complaints.empty());
}

TEST_F(GameDataTest, BringsTheUsualDrivingOfEveryKindOfTurn) {
    AssetFiles::SetBuiltInFolder("build/content/files"); // it is generated
    const auto loaded = GameData::Load();
    ASSERT_EQ(loaded->playerPlaystyleAIData.size(), 11u);
    for (const PlayerPlaystyleAIData& turn : loaded->playerPlaystyleAIData)
        for (const size_t count : {turn.segmentIndex.size(), turn.drift.size(), turn.accel.size(), turn.brake.size(), turn.offset.size()})
            EXPECT_EQ(count, 100u);
    EXPECT_TRUE(complaints.empty());
}

TEST_F(GameDataTest, KeepsThePlayerWithoutReadableSecrets) {
    data.LoadData();
    data.playerDetails->UpdatePlayerDetails("ann@mail.example", "login-token", "4711");
    Preferences::SetText("fcmUpdated", "Y");
    data.playerDetails->UpdateFCMToken("push-token");
    EXPECT_FALSE(Preferences::Has("fcmUpdated"));
    const std::string bytes = *Files::Read("mydata.dat");
    for (const char* secret : {"ann", "login-token", "push-token"}) EXPECT_EQ(bytes.find(secret), std::string::npos);
    const PlayerDetails read = data.RetrivePlayerData();
    EXPECT_EQ(read._token, "login-token");
    EXPECT_EQ(read._emailId, "ann@mail.example");
    EXPECT_EQ(read._fcmToken, "push-token");
    EXPECT_EQ(read._patronId, "4711");

    // A damaged file: defaults, and it is kept.
    Files::Write("mydata.dat", bytes.substr(0, 20));
    EXPECT_EQ(data.RetrivePlayerData()._token, "");
    EXPECT_TRUE(Files::Exists("mydata.dat.broken"));
}

TEST_F(GameDataTest, LogoutLeavesOnlyAdvertisements) {
    data.LoadData();
    data.playerDetails->UpdatePlayerDetails("a@b.example", "token", "1");
    data.SaveStaticVersion({3, 4, 5});
    data.SaveAdsData({7, {}});
    data.SavePlottingDataLocal({"1,2"});
    data.SavePlaystyleDataLocal({{5, {{"0200", {{}}}}}});
    data.SaveCommentryData(std::make_shared<CommentryTexts>());
    data.SaveCommentryData(nullptr);
    EXPECT_FALSE(Files::Exists("comdats.dat"));
    data.clearAllData();
    EXPECT_EQ(data.playerDetails->_token, "");
    EXPECT_EQ(data.staticApiData.settingsVersion, 0);
    for (const char* file : {"mydata.dat", "static.dat", "PLOT DATA/Data/plotData.dat", "PlayerPlaystyleDatas/Data/PlayerPlaystyleAIData.txt"})
        EXPECT_FALSE(Files::Exists(file)) << file;
    EXPECT_TRUE(Files::Exists("adsData.dat"));
    EXPECT_TRUE(Files::Exists("usersets.dat")); // new defaults
}

// Takes uploads as the backend would.
class Uploads : public NetworkManager {
public:
    bool succeeds = false;
    std::string endpoint, name;
    std::vector<std::string> files;
    void RegisterTimeOutErrorCallbacks(Action, Action) override {}
    RoutineHandle GetApiData(const std::string&, FormFields, Response, Options) override { return {}; }
    void GetTexture(const std::string&, TextureDone, bool) override {}
    void UploadAFile(const std::string& urlAppend, const std::string& path, const std::string&, const std::string& fileName,
                     std::function<void(bool)> onComplete) override {
        endpoint = urlAppend;
        name = fileName;
        files = Zip::Open(path)->Names();
        onComplete(succeeds);
    }
};

TEST_F(GameDataTest, UploadsRecordedDrivingUntilItSucceeds) {
    Uploads& uploads = World::CreateObject("Network").Add<Uploads>();
    NetworkManager::instance = &uploads;
    int successes = 0;
    data.CheckAndUploadPlottingData("nothing recorded", [&] { ++successes; });
    EXPECT_EQ(uploads.name, "");

    data.SavePlottingDataLocal({"1,2", "3,4"});
    data.CheckAndUploadPlottingData("room-1", [&] { ++successes; });
    EXPECT_EQ(uploads.name, "room-1.zip");
    EXPECT_EQ(uploads.endpoint, "upload_trackpoints");
    EXPECT_EQ(uploads.files, (std::vector<std::string>{"plotData.dat"}));
    std::vector<std::string> samples;
    data.CheckAndRetrievePlottingDataFromLocal(samples);
    EXPECT_EQ(samples.size(), 2u); // kept after the failure

    uploads.succeeds = true;
    data.CheckAndUploadPlottingData("../../evil", [&] {
        ++successes;
        EXPECT_TRUE(Files::List("PLOT DATA").empty());
    });
    EXPECT_EQ(uploads.name, "_.._.._evil.zip");
    EXPECT_EQ(successes, 1);
    data.CheckAndRetrievePlottingDataFromLocal(samples);
    EXPECT_EQ(samples.size(), 2u); // no file: as they were
}

} // namespace zento
