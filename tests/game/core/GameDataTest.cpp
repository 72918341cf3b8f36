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

    ~GameDataTest() override { Device::OverrideInfo({}); }
    static void SetDeviceMemory(int megabytes) {
        DeviceInfo device;
        device.memoryMegabytes = megabytes;
        Device::OverrideInfo(device);
    }
};

TEST_F(GameDataTest, SettingsAreChosenForTheDeviceAtTheFirstStartOnly) {
    SetDeviceMemory(2048);
    data.LoadData();
    EXPECT_EQ(data.userSettings->graphicsQuality, 0);
    EXPECT_EQ(data.userSettings->graphics, DeviceQualitySettings::Low);
    EXPECT_EQ(data.userSettings->touchControls, TouchControls::BUTTON);
    data.userSettings->Music = false;
    data.userSettings->MusicLevel = 0.4f;
    data.SaveUserSettingsData(data.userSettings);

    SetDeviceMemory(8000);
    GameData dataAfterRestart;
    dataAfterRestart.LoadData();
    EXPECT_EQ(dataAfterRestart.userSettings->graphicsQuality, 0);
    EXPECT_FALSE(dataAfterRestart.userSettings->Music);
    EXPECT_EQ(dataAfterRestart.userSettings->MusicLevel, 0.4f);
    EXPECT_TRUE(dataAfterRestart.playerDetails->_isOnBoardingComplete);
    EXPECT_TRUE(complaints.empty());
}

TEST_F(GameDataTest, BuiltInDrivingStylesAreComplete) {
    AssetFiles::SetBuiltInFolder("build/content/files");
    const auto builtInData = GameData::Load();
    ASSERT_EQ(builtInData->playerPlaystyleAIData.size(), 11u); // one for each kind of turn
    for (const PlayerPlaystyleAIData& turn : builtInData->playerPlaystyleAIData)
        for (const size_t sampleCount : {turn.segmentIndex.size(), turn.drift.size(), turn.accel.size(), turn.brake.size(), turn.offset.size()})
            EXPECT_EQ(sampleCount, 100u);
    EXPECT_TRUE(complaints.empty());
}

TEST_F(GameDataTest, PlayerIsSavedEncryptedAndDamagedFileIsReplacedByDefaults) {
    data.LoadData();
    data.playerDetails->UpdatePlayerDetails("ann@mail.example", "login-token", "4711");
    Preferences::SetText("fcmUpdated", "Y");
    data.playerDetails->UpdateFCMToken("push-token");
    EXPECT_FALSE(Preferences::Has("fcmUpdated"));
    const std::string fileContent = *Files::Read("mydata.dat");
    for (const char* secret : {"ann", "login-token", "push-token"}) EXPECT_EQ(fileContent.find(secret), std::string::npos);

    const PlayerDetails savedPlayer = data.RetrivePlayerData();
    EXPECT_EQ(savedPlayer._token, "login-token");
    EXPECT_EQ(savedPlayer._emailId, "ann@mail.example");
    EXPECT_EQ(savedPlayer._fcmToken, "push-token");
    EXPECT_EQ(savedPlayer._patronId, "4711");

    Files::Write("mydata.dat", fileContent.substr(0, 20));
    EXPECT_EQ(data.RetrivePlayerData()._token, "");
    EXPECT_TRUE(Files::Exists("mydata.dat.broken")) << "the damaged file must be kept under another name";
}

TEST_F(GameDataTest, LogoutDeletesEverythingExceptAdvertisements) {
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
    EXPECT_TRUE(Files::Exists("usersets.dat")); // contains the default settings
}

// Records the latest upload instead of sending it.
class TestUploads : public NetworkManager {
public:
    bool isSuccessful = false; // the result that is reported to the caller
    std::string endpoint, zipName;
    std::vector<std::string> filesInZip;

    void UploadAFile(const std::string& urlAppend, const std::string& path, const std::string&, const std::string& fileName,
                     std::function<void(bool)> onComplete) override {
        endpoint = urlAppend;
        zipName = fileName;
        filesInZip = Zip::Open(path)->Names();
        onComplete(isSuccessful);
    }
    void RegisterTimeOutErrorCallbacks(Action, Action) override {}
    RoutineHandle GetApiData(const std::string&, FormFields, Response, Options) override { return {}; }
    void GetTexture(const std::string&, TextureDone, bool) override {}
};

TEST_F(GameDataTest, RecordedPositionsAreKeptUntilTheirUploadSucceeds) {
    TestUploads& uploads = World::CreateObject("Network").Add<TestUploads>();
    NetworkManager::instance = &uploads;
    int successCount = 0;
    data.CheckAndUploadPlottingData("nothing recorded", [&] { ++successCount; });
    EXPECT_EQ(uploads.zipName, "");

    data.SavePlottingDataLocal({"1,2", "3,4"});
    data.CheckAndUploadPlottingData("room-1", [&] { ++successCount; });
    EXPECT_EQ(uploads.zipName, "room-1.zip");
    EXPECT_EQ(uploads.endpoint, "upload_trackpoints");
    EXPECT_EQ(uploads.filesInZip, (std::vector<std::string>{"plotData.dat"}));
    std::vector<std::string> samples;
    data.CheckAndRetrievePlottingDataFromLocal(samples);
    EXPECT_EQ(samples.size(), 2u);

    uploads.isSuccessful = true;
    data.CheckAndUploadPlottingData("../../evil", [&] {
        ++successCount;
        EXPECT_TRUE(Files::List("PLOT DATA").empty());
    });
    EXPECT_EQ(uploads.zipName, "_.._.._evil.zip");
    EXPECT_EQ(successCount, 1);
    data.CheckAndRetrievePlottingDataFromLocal(samples);
    EXPECT_EQ(samples.size(), 2u) << "the list must not change when there is no file";
}

} // namespace zento
