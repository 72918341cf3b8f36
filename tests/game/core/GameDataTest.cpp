/*
 * Checks what GameData writes to local files and what it reads back: settings, the encrypted
 * player record, version numbers and recordings of positions and driving styles. A restart is
 * imitated by reading the files again, either through a second GameData or through the method that
 * retrieves the record. The tests also cover how damaged files, logout and failed uploads affect
 * these files. Device information and the NetworkManager instance are global, so the tests replace
 * them to control memory size and upload results.
 */
#include "engine/data/Zip.h"
#include "engine/device/Device.h"
#include "game/core/GameData.h"
#include "game/core/GameManager.h"
#include "game/online/OnlineServices.h"
#include "tests/support/TestWorld.h"

namespace zento {

class GameDataTest : public TestWorld {
public:
    // Used directly, without a GameDataManager, so that nothing else loads or saves the files.
    GameData data;

    // The override is global and would otherwise carry over to the next test.
    ~GameDataTest() override { Device::OverrideInfo({}); }
    // The other properties keep the defaults of DeviceInfo.
    static void SetDeviceMemory(int megabytes) {
        DeviceInfo device;
        device.memoryMegabytes = megabytes;
        Device::OverrideInfo(device);
    }
};

TEST_F(GameDataTest, SettingsAreChosenForTheDeviceAtTheFirstStartOnly) {
    constexpr int lowMemory = 2048, highMemory = 8000; // MB
    SetDeviceMemory(lowMemory);
    data.LoadData();
    EXPECT_EQ(data.userSettings->graphicsQuality, 0);
    EXPECT_EQ(data.userSettings->graphics, DeviceQualitySettings::Low);
    EXPECT_EQ(data.userSettings->touchControls, TouchControls::BUTTON);

    // The player changes some settings.
    data.userSettings->Music = false;
    data.userSettings->MusicLevel = 0.4f;
    // Changes to the settings aren't written until this call, and the restarted game below reads
    // the file.
    data.SaveUserSettingsData(data.userSettings);

    // The saved settings stay the same, although high graphics quality would suit the device now.
    SetDeviceMemory(highMemory);
    // A second instance has no memory of the first one, so what it knows must come from the files.
    GameData dataAfterRestart;
    dataAfterRestart.LoadData();
    EXPECT_EQ(dataAfterRestart.userSettings->graphicsQuality, 0);
    EXPECT_FALSE(dataAfterRestart.userSettings->Music);
    EXPECT_EQ(dataAfterRestart.userSettings->MusicLevel, 0.4f);
    EXPECT_TRUE(dataAfterRestart.playerDetails->_isOnBoardingComplete);
    // Files that don't exist yet are normal at the first start and must not be reported as an
    // error.
    EXPECT_TRUE(complaints.empty());
}

TEST_F(GameDataTest, BuiltInDrivingStylesAreComplete) {
    AssetFiles::SetBuiltInFolder("build/content/files");
    const auto builtInData = GameData::Load();
    ASSERT_EQ(builtInData->playerPlaystyleAIData.size(), 11u); // one for each kind of turn
    constexpr size_t samplesPerTurn = 100;
    // The five lists belong together: the same index in each of them describes the same sample. A
    // shorter list would leave some samples incomplete.
    for (const PlayerPlaystyleAIData& turn : builtInData->playerPlaystyleAIData) {
        EXPECT_EQ(turn.segmentIndex.size(), samplesPerTurn);
        EXPECT_EQ(turn.drift.size(), samplesPerTurn);
        EXPECT_EQ(turn.accel.size(), samplesPerTurn);
        EXPECT_EQ(turn.brake.size(), samplesPerTurn);
        EXPECT_EQ(turn.offset.size(), samplesPerTurn);
    }
    EXPECT_TRUE(complaints.empty());
}

TEST_F(GameDataTest, PlayerIsSavedEncrypted) {
    data.LoadData();
    // Both update methods save the player themselves, as the test never asks for it.
    data.playerDetails->UpdatePlayerDetails("ann@mail.example", "login-token", "4711");
    data.playerDetails->UpdateFCMToken("push-token");

    const std::string fileContent = *Files::Read("mydata.dat");
    // "ann" is just the beginning of the mail address, so this also finds an address that is
    // partly readable.
    for (const char* secret : {"ann", "login-token", "push-token"}) EXPECT_EQ(fileContent.find(secret), std::string::npos) << secret;

    // Reads the file again instead of returning the record in memory. The second update must not
    // have lost the values of the first.
    const PlayerDetails savedPlayer = data.RetrivePlayerData();
    EXPECT_EQ(savedPlayer._emailId, "ann@mail.example");
    EXPECT_EQ(savedPlayer._token, "login-token");
    EXPECT_EQ(savedPlayer._patronId, "4711");
    EXPECT_EQ(savedPlayer._fcmToken, "push-token");
}

TEST_F(GameDataTest, NewPushTokenIsMarkedAsNotSentToTheBackend) {
    data.LoadData();
    Preferences::SetText("fcmUpdated", "Y"); // the backend knows the current token
    data.playerDetails->UpdateFCMToken("push-token");
    // The mark is removed rather than set to another value, so its absence means that the token
    // still has to be sent.
    EXPECT_FALSE(Preferences::Has("fcmUpdated"));
}

TEST_F(GameDataTest, DamagedPlayerFileIsReplacedByDefaults) {
    data.LoadData();
    data.playerDetails->UpdatePlayerDetails("ann@mail.example", "login-token", "4711");
    const std::string fileContent = *Files::Read("mydata.dat");
    // The first 20 characters are not enough to restore the record.
    Files::Write("mydata.dat", fileContent.substr(0, 20)); // the end is missing

    EXPECT_EQ(data.RetrivePlayerData()._token, "");
    EXPECT_TRUE(Files::Exists("mydata.dat.broken")) << "the damaged file must be kept under another name";
}

TEST_F(GameDataTest, LogoutDeletesEverythingExceptAdvertisements) {
    data.LoadData();
    data.playerDetails->UpdatePlayerDetails("a@b.example", "token", "1");
    data.SaveStaticVersion({.settingsVersion = 3, .helpVersion = 4, .communityVersion = 5});
    data.SaveAdsData({.adsVersion = 7});
    data.SavePlottingDataLocal({"1,2"});
    PlaystyleRecording drivingStyle;
    drivingStyle[5]["0200"].emplace_back(); // a recording of one turn
    data.SavePlaystyleDataLocal(drivingStyle);

    data.clearAllData();

    EXPECT_EQ(data.playerDetails->_token, "");
    // The values in memory must be reset too, or they would contradict the deleted files.
    EXPECT_EQ(data.staticApiData.settingsVersion, 0);
    for (const char* file : {"mydata.dat", "static.dat", "PLOT DATA/Data/plotData.dat", "PlayerPlaystyleDatas/Data/PlayerPlaystyleAIData.txt"})
        EXPECT_FALSE(Files::Exists(file)) << file;
    EXPECT_TRUE(Files::Exists("adsData.dat"));
    // The settings are reset but still have a file after the logout.
    EXPECT_TRUE(Files::Exists("usersets.dat")); // contains the default settings
}

TEST_F(GameDataTest, CommentaryFileIsDeletedWhenThereAreNoTextsAnyMore) {
    // Creates the file first. Without it, the check below would pass even if the null pointer did
    // nothing.
    data.SaveCommentryData(std::make_shared<CommentryTexts>());
    data.SaveCommentryData(nullptr);
    EXPECT_FALSE(Files::Exists("comdats.dat"));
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
        // The archive is read during the call, because the caller may delete it once the result
        // has been reported.
        filesInZip = Zip::Open(path)->Names();
        onComplete(isSuccessful);
    }
    void RegisterTimeOutErrorCallbacks(Action, Action) override {}
    RoutineHandle GetApiData(const std::string&, FormFields, Response, Options) override { return {}; }
    void GetTexture(const std::string&, TextureDone, bool) override {}
};

TEST_F(GameDataTest, RecordedPositionsAreKeptUntilTheirUploadSucceeds) {
    TestUploads& uploads = World::CreateObject("Network").Add<TestUploads>();
    // TestUploads doesn't register itself when it is created, so the test has to do it.
    NetworkManager::instance = &uploads;
    int successCount = 0;
    data.CheckAndUploadPlottingData("nothing recorded", [&] { ++successCount; });
    // Without a recording, no upload is started and the name stays empty.
    EXPECT_EQ(uploads.zipName, "");

    // This upload fails.
    data.SavePlottingDataLocal({"1,2", "3,4"});
    data.CheckAndUploadPlottingData("room-1", [&] { ++successCount; });
    EXPECT_EQ(uploads.zipName, "room-1.zip");
    EXPECT_EQ(uploads.endpoint, "upload_trackpoints");
    // The archive contains the file without its folders.
    EXPECT_EQ(uploads.filesInZip, (std::vector<std::string>{"plotData.dat"}));
    std::vector<std::string> samples;
    data.CheckAndRetrievePlottingDataFromLocal(samples);
    EXPECT_EQ(samples.size(), 2u);
    EXPECT_EQ(successCount, 0);

    // This upload succeeds. The name of the file must not lead to another folder.
    uploads.isSuccessful = true;
    const auto onSuccess = [&] {
        ++successCount;
        // The recording must already be deleted when the caller is told about the success.
        EXPECT_TRUE(Files::List("PLOT DATA").empty());
    };
    data.CheckAndUploadPlottingData("../../evil", onSuccess);
    // Both slashes become underscores, and another one is put in front: "../../evil" turns into
    // "_.._.._evil".
    EXPECT_EQ(uploads.zipName, "_.._.._evil.zip");
    EXPECT_EQ(successCount, 1);
    data.CheckAndRetrievePlottingDataFromLocal(samples);
    EXPECT_EQ(samples.size(), 2u) << "the list must not change when there is no file";
}

} // namespace zento
