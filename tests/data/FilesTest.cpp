#include "engine/data/Digest.h"
#include "engine/data/Secrets.h"
#include "engine/data/Zip.h"
#include "tests/support/TestWorld.h"

#include <csignal>
#include <sys/resource.h>
#include <thread>

namespace engine {

namespace {
struct Settings {
    bool isMusicOn = true;
    int quality = 2;
    void Describe(Fields& fields) { fields("Music", isMusicOn)("graphicsQuality", quality); }
};
} // namespace

class FilesTest : public TestWorld {};

TEST_F(FilesTest, OnlyNamesInsideTheDataFolderAreAccepted) {
    EXPECT_TRUE(Files::Write("PLOT DATA/Data/b.dat", "b"));
    EXPECT_TRUE(Files::Write(Files::DataFolder() + "/PLOT DATA/Data/a.dat", ""));
    EXPECT_EQ(Files::List("PLOT DATA/Data/"), (std::vector<std::string>{"a.dat", "b.dat"}));
    EXPECT_EQ(Files::Read("PLOT DATA/Data/a.dat"), "");

    for (const char* name : {"../x", "a/../../x", "/etc/passwd", "", "."}) {
        EXPECT_FALSE(Files::Write(name, "x")) << name;
        EXPECT_FALSE(Files::Delete(name)) << name;
    }

    EXPECT_TRUE(Files::DeleteContents("PLOT DATA"));
    EXPECT_TRUE(Files::Exists("PLOT DATA"));
    EXPECT_FALSE(Files::Exists("PLOT DATA/Data"));
}

// Lets writing fail when a file gets larger than `maxFileSize`, as if the disk were full.
class FullDisk {
public:
    explicit FullDisk(rlim_t maxFileSize) {
        std::signal(SIGXFSZ, SIG_IGN); // without this, the system would end the process
        getrlimit(RLIMIT_FSIZE, &previousLimit);
        const rlimit limit{maxFileSize, previousLimit.rlim_max};
        setrlimit(RLIMIT_FSIZE, &limit);
    }
    ~FullDisk() { setrlimit(RLIMIT_FSIZE, &previousLimit); }

private:
    rlimit previousLimit;
};

TEST_F(FilesTest, FailedWriteLeavesTheOldFileUnchanged) {
    ASSERT_TRUE(SaveRecord("saves/settings.dat", Settings{false, 1}));
    {
        const FullDisk fullDisk(100);
        EXPECT_FALSE(Files::Write("saves/settings.dat", std::string(5000, 'x')));
    }
    EXPECT_EQ(LoadRecord<Settings>("saves/settings.dat").quality, 1);
    EXPECT_EQ(Files::List("saves"), std::vector<std::string>{"settings.dat"});
}

TEST_F(FilesTest, DamagedRecordIsRenamedAndDefaultsAreUsed) {
    EXPECT_EQ(LoadRecord<Settings>("missing.dat").quality, 2);
    EXPECT_TRUE(complaints.empty());

    for (const char* damagedContent : {"{\"graphicsQuality\": 1", "", "[1]", "\x01\x02"}) {
        Files::Write("settings.dat", damagedContent);
        EXPECT_EQ(LoadRecord("settings.dat", Settings{true, 7}).quality, 7);
        EXPECT_EQ(Files::Read("settings.dat.broken"), damagedContent);
        EXPECT_FALSE(Files::Exists("settings.dat"));
    }
    EXPECT_EQ(complaints.size(), 4u);
}

TEST_F(FilesTest, PreferencesAreSavedAfterAShortDelay) {
    Preferences::SetInt("WinCount", 3);
    Preferences::SetFloat("volume", 0.1f);
    Preferences::SetText("fcmUpdated", "Y");
    Preferences::SetText("deleted", "x");
    Preferences::Delete("deleted");
    Step();
    EXPECT_FALSE(Files::Exists("preferences.json"));
    for (int i = 0; i < 300 && !Files::Exists("preferences.json"); ++i) {
        std::this_thread::sleep_for(std::chrono::milliseconds(10));
        Step();
    }

    // Changing to another folder and back reads the preferences from the disk again.
    const std::string folder = Files::DataFolder();
    Files::SetDataFolder(folder + "/other");
    EXPECT_FALSE(Preferences::Has("WinCount"));
    Files::SetDataFolder(folder);
    EXPECT_EQ(Preferences::GetInt("WinCount"), 3);
    EXPECT_EQ(Preferences::GetFloat("volume"), 0.1f);
    EXPECT_EQ(Preferences::GetText("fcmUpdated"), "Y");
    EXPECT_EQ(Preferences::GetInt("deleted", 5), 5);

    Preferences::DeleteAll();
    EXPECT_FALSE(Preferences::Has("volume"));
}

TEST_F(FilesTest, SecretsCanOnlyBeDecryptedOnTheSameDevice) {
    const std::string token = "ey.token-é\n1";
    const std::string encrypted = Secrets::Encrypt(token);
    EXPECT_EQ(encrypted.find("token"), std::string::npos);
    EXPECT_NE(encrypted, Secrets::Encrypt(token)); // the same text gives a different result each time
    EXPECT_EQ(Secrets::Decrypt(encrypted), token);

    std::string changed = encrypted;
    changed[20] = changed[20] == 'A' ? 'B' : 'A';
    for (const std::string& invalid : {changed, encrypted.substr(0, 24), token, std::string("====")}) EXPECT_FALSE(Secrets::Decrypt(invalid)) << invalid;

    const auto permissions = std::filesystem::status(Files::FullPath("device.key")).permissions();
    EXPECT_EQ(permissions, std::filesystem::perms::owner_read | std::filesystem::perms::owner_write);
    Files::Delete("device.key"); // another device doesn't have this file
    EXPECT_FALSE(Secrets::Decrypt(encrypted));
}

TEST_F(FilesTest, CalculatesMd5AndSha256) {
    EXPECT_EQ(Md5("abc"), "900150983CD24FB0D6963F7D28E17F72");
    EXPECT_EQ(Sha256("abc"), "ba7816bf8f01cfea414140de5dae2223b00361a396177a9cb410ff61f20015ad");
}

TEST_F(FilesTest, ZipKeepsAllFilesAndRejectsUnsafeOrDamagedArchives) {
    Files::Write("top/Data/plotData.dat", std::string(100000, 'p'));
    Files::Write("top/Data/sub/é.txt", "");
    const std::string folder = Files::FullPath("top/Data");
    const std::string archive = Files::FullPath("top/room.zip");
    Files::Write("top/room.zip", "an older file, which is replaced");
    ASSERT_TRUE(Zip::PackFolder(folder, archive));
    const auto zip = Zip::Open(archive);
    ASSERT_TRUE(zip);
    EXPECT_EQ(zip->Names(), (std::vector<std::string>{"plotData.dat", "sub/é.txt"}));
    EXPECT_EQ(zip->Read("plotData.dat"), std::string(100000, 'p'));
    EXPECT_EQ(zip->Read("sub/é.txt"), "");
    EXPECT_FALSE(zip->Read("missing.txt"));
    EXPECT_TRUE(complaints.empty());

    // Change the name "sub/é.txt" to "../xé.txt", which is outside the folder.
    std::string unsafeBytes = *Files::Read("top/room.zip");
    size_t position = unsafeBytes.find("sub/");
    while (position != std::string::npos) {
        unsafeBytes.replace(position, 4, "../x");
        position = unsafeBytes.find("sub/");
    }
    Files::Write("top/unsafe.zip", unsafeBytes);
    Files::Write("top/incomplete.zip", unsafeBytes.substr(0, 100));
    EXPECT_FALSE(Zip::Open(Files::FullPath("top/unsafe.zip")));
    EXPECT_FALSE(Zip::Open(Files::FullPath("top/incomplete.zip")));
    EXPECT_FALSE(Zip::PackFolder(Files::FullPath("missing"), archive));
}

} // namespace engine
