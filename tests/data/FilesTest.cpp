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

TEST_F(FilesTest, NamesStayBelowTheDataFolder) {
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

TEST_F(FilesTest, AnInterruptedSaveKeepsWhatWasThere) {
    ASSERT_TRUE(SaveRecord("saves/sets.dat", Settings{false, 1}));
    // The disk is full after 100 bytes.
    std::signal(SIGXFSZ, SIG_IGN);
    rlimit before;
    getrlimit(RLIMIT_FSIZE, &before);
    const rlimit full{100, before.rlim_max};
    setrlimit(RLIMIT_FSIZE, &full);
    EXPECT_FALSE(Files::Write("saves/sets.dat", std::string(5000, 'x')));
    setrlimit(RLIMIT_FSIZE, &before);

    EXPECT_EQ(LoadRecord<Settings>("saves/sets.dat").quality, 1);
    EXPECT_EQ(Files::List("saves"), std::vector<std::string>{"sets.dat"});
}

TEST_F(FilesTest, ABrokenSaveGivesDefaultsAndIsKeptAside) {
    EXPECT_EQ(LoadRecord<Settings>("none.dat").quality, 2);
    EXPECT_TRUE(complaints.empty());
    for (const char* broken : {"{\"graphicsQuality\": 1", "", "[1]", "\x01\x02"}) {
        Files::Write("sets.dat", broken);
        EXPECT_EQ(LoadRecord("sets.dat", Settings{true, 7}).quality, 7);
        EXPECT_EQ(Files::Read("sets.dat.broken"), broken);
        EXPECT_FALSE(Files::Exists("sets.dat"));
    }
    EXPECT_EQ(complaints.size(), 4u);
}

TEST_F(FilesTest, PreferencesAreSavedSoonAndAlwaysWhole) {
    Preferences::SetInt("WinCount", 3);
    Preferences::SetFloat("volume", 0.1f);
    Preferences::SetText("fcmUpdated", "Y");
    Preferences::SetText("gone", "x");
    Preferences::Delete("gone");
    Step();
    EXPECT_FALSE(Files::Exists("preferences.json"));
    for (int i = 0; i < 300 && !Files::Exists("preferences.json"); ++i) {
        std::this_thread::sleep_for(std::chrono::milliseconds(10));
        Step();
    }
    // Another folder and back: read from the disk.
    const std::string folder = Files::DataFolder();
    Files::SetDataFolder(folder + "/other");
    EXPECT_FALSE(Preferences::Has("WinCount"));
    Files::SetDataFolder(folder);
    EXPECT_EQ(Preferences::GetInt("WinCount"), 3);
    EXPECT_EQ(Preferences::GetFloat("volume"), 0.1f);
    EXPECT_EQ(Preferences::GetText("fcmUpdated"), "Y");
    EXPECT_EQ(Preferences::GetInt("gone", 5), 5);
    Preferences::DeleteAll();
    EXPECT_FALSE(Preferences::Has("volume"));
}

TEST_F(FilesTest, SecretsAreReadOnlyOnTheirDevice) {
    const std::string token = "ey.token-é\n1", encrypted = Secrets::Encrypt(token);
    EXPECT_EQ(encrypted.find("token"), std::string::npos);
    EXPECT_NE(encrypted, Secrets::Encrypt(token));
    EXPECT_EQ(Secrets::Decrypt(encrypted), token);
    std::string changed = encrypted;
    changed[20] = changed[20] == 'A' ? 'B' : 'A';
    for (const std::string& wrong : {changed, encrypted.substr(0, 24), token, std::string("====")}) EXPECT_FALSE(Secrets::Decrypt(wrong)) << wrong;
    const auto rights = std::filesystem::status(Files::FullPath("device.key")).permissions();
    EXPECT_EQ(rights, std::filesystem::perms::owner_read | std::filesystem::perms::owner_write);
    Files::Delete("device.key");
    EXPECT_FALSE(Secrets::Decrypt(encrypted));
}

TEST_F(FilesTest, DigestsNameFiles) {
    EXPECT_EQ(Md5("abc"), "900150983CD24FB0D6963F7D28E17F72");
    EXPECT_EQ(Sha256("abc"), "ba7816bf8f01cfea414140de5dae2223b00361a396177a9cb410ff61f20015ad");
}

TEST_F(FilesTest, ArchivesGoThereAndBack) {
    Files::Write("top/Data/plotData.dat", std::string(100000, 'p'));
    Files::Write("top/Data/sub/é.txt", "");
    const std::string folder = Files::FullPath("top/Data"), archive = Files::FullPath("top/room.zip");
    Files::Write("top/room.zip", "left over");
    ASSERT_TRUE(Zip::PackFolder(folder, archive));
    const auto zip = Zip::Open(archive);
    ASSERT_TRUE(zip);
    EXPECT_EQ(zip->Names(), (std::vector<std::string>{"plotData.dat", "sub/é.txt"}));
    EXPECT_EQ(zip->Read("plotData.dat"), std::string(100000, 'p'));
    EXPECT_EQ(zip->Read("sub/é.txt"), "");
    EXPECT_FALSE(zip->Read("other"));
    EXPECT_TRUE(complaints.empty());

    // A name that leads out of the folder, and a cut file.
    std::string bytes = *Files::Read("top/room.zip");
    for (size_t at = 0; (at = bytes.find("sub/", at)) != std::string::npos;) bytes.replace(at, 4, "../x");
    Files::Write("top/evil.zip", bytes);
    Files::Write("top/cut.zip", bytes.substr(0, 100));
    EXPECT_FALSE(Zip::Open(Files::FullPath("top/evil.zip")));
    EXPECT_FALSE(Zip::Open(Files::FullPath("top/cut.zip")));
    EXPECT_FALSE(Zip::PackFolder(Files::FullPath("nothing"), archive));
}

} // namespace engine
