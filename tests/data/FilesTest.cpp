/*
 * Checks file storage and what is built on it: records, preferences, encrypted secrets, digests
 * and zip archives. The tests write through Files with names relative to the data folder, then
 * check both the returned values and the files left on disk. Later lines of a test often depend on
 * files made by earlier ones, so their order matters. The inherited list `complaints` tells a
 * silent fallback from a reported one.
 */
#include "engine/data/Digest.h"
#include "engine/data/Secrets.h"
#include "engine/data/Zip.h"
#include "tests/support/Backend.h"
#include "tests/support/TestWorld.h"

#include <csignal>
#include <sys/resource.h>

namespace engine {

namespace {
struct Settings {
    bool isMusicOn = true;
    int quality = 2;
    // These names are the keys in the saved JSON, so `quality` is stored as "graphicsQuality". The
    // damaged text in the record test below has to use the same key.
    void Describe(Fields& fields) { fields("Music", isMusicOn)("graphicsQuality", quality); }
};
} // namespace

class FilesTest : public TestWorld {};

TEST_F(FilesTest, OnlyNamesInsideTheDataFolderAreAccepted) {
    // A name can be relative to the data folder or a full path.
    EXPECT_TRUE(Files::Write("PLOT DATA/Data/b.dat", "b"));
    EXPECT_TRUE(Files::Write(Files::DataFolder() + "/PLOT DATA/Data/a.dat", ""));
    // The names come back sorted, although b.dat was written first.
    EXPECT_EQ(Files::List("PLOT DATA/Data/"), (std::vector<std::string>{"a.dat", "b.dat"}));
    EXPECT_EQ(Files::Read("PLOT DATA/Data/a.dat"), "");

    // "a/../../x" enters a, leaves it and then leaves the data folder too, so looking at the start
    // of a name is not enough. The empty name and "." stand for the data folder itself, which must
    // not be deleted through this call.
    for (const char* name : {"../x", "a/../../x", "/etc/passwd", "", "."}) {
        EXPECT_FALSE(Files::Write(name, "x")) << name;
        EXPECT_FALSE(Files::Delete(name)) << name;
    }
}

TEST_F(FilesTest, DeleteContentsLeavesAnEmptyFolder) {
    Files::Write("PLOT DATA/Data/b.dat", "b");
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
        // Only the soft limit is lowered. The hard limit stays as it was, because a process
        // without special rights could not raise it again in the destructor.
        const rlimit limit{maxFileSize, previousLimit.rlim_max};
        setrlimit(RLIMIT_FSIZE, &limit);
    }
    // The limit counts for the whole process, so an object of this class should live just as long
    // as the write under test. The signal stays ignored afterwards.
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
    // The saved quality of 1 differs from the default of 2, so this proves that the old file was
    // read and not replaced by defaults.
    EXPECT_EQ(LoadRecord<Settings>("saves/settings.dat").quality, 1);
    // Nothing else may remain in the folder, such as a partly written temporary file.
    EXPECT_EQ(Files::List("saves"), std::vector<std::string>{"settings.dat"});
}

TEST_F(FilesTest, DamagedRecordIsRenamedAndDefaultsAreUsed) {
    EXPECT_EQ(LoadRecord<Settings>("missing.dat").quality, 2);
    EXPECT_TRUE(complaints.empty());

    // An object that is cut off, an empty file, valid JSON that is not an object, and bytes that
    // are not JSON.
    for (const char* damagedContent : {"{\"graphicsQuality\": 1", "", "[1]", "\x01\x02"}) {
        Files::Write("settings.dat", damagedContent);
        // The caller's own defaults are returned: 7, not the 2 of a new Settings.
        EXPECT_EQ(LoadRecord("settings.dat", Settings{true, 7}).quality, 7);
        // The damaged content is kept for inspection. A later damaged file replaces the earlier
        // .broken file, as this loop does.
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
    // One frame is too short for the delay, so several changes in a row can share one write.
    EXPECT_FALSE(Files::Exists("preferences.json"));
    ASSERT_TRUE(StepUntil([] { return Files::Exists("preferences.json"); }));

    // Read the saved file, as if the game had been started again. Changing the data folder reloads the preferences.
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
    // The new character must differ from the present one. A fixed 'A' would leave the text valid
    // whenever an 'A' was already there.
    const char differentCharacter = changed[20] == 'A' ? 'B' : 'A';
    changed[20] = differentCharacter;
    const std::string incomplete = encrypted.substr(0, 24);
    for (const std::string& invalid : {changed, incomplete, token, std::string("====")}) EXPECT_FALSE(Secrets::Decrypt(invalid)) << invalid;

    // The key is in a file that only its owner can read. Another device doesn't have this file.
    const auto permissions = std::filesystem::status(Files::FullPath("device.key")).permissions();
    EXPECT_EQ(permissions, std::filesystem::perms::owner_read | std::filesystem::perms::owner_write);
    // A key that was merely remembered from the calls above would still decrypt the text, so the
    // missing file has to be noticed.
    Files::Delete("device.key");
    EXPECT_FALSE(Secrets::Decrypt(encrypted));
}

TEST_F(FilesTest, CalculatesMd5AndSha256) {
    // The MD5 text has upper-case digits and the SHA-256 text lower-case ones. Code that compares
    // digests as text depends on this.
    EXPECT_EQ(Md5("abc"), "900150983CD24FB0D6963F7D28E17F72");
    EXPECT_EQ(Sha256("abc"), "ba7816bf8f01cfea414140de5dae2223b00361a396177a9cb410ff61f20015ad");
}

TEST_F(FilesTest, ZipKeepsAllFiles) {
    const std::string largeContent(100000, 'p');
    Files::Write("top/Data/plotData.dat", largeContent);
    Files::Write("top/Data/sub/é.txt", "");
    Files::Write("top/room.zip", "an older file, which is replaced");
    const std::string archive = Files::FullPath("top/room.zip");
    ASSERT_TRUE(Zip::PackFolder(Files::FullPath("top/Data"), archive));

    const auto zip = Zip::Open(archive);
    ASSERT_TRUE(zip);
    // Names are relative to the packed folder, so "top/Data/" is not part of them.
    EXPECT_EQ(zip->Names(), (std::vector<std::string>{"plotData.dat", "sub/é.txt"}));
    EXPECT_EQ(zip->Read("plotData.dat"), largeContent);
    EXPECT_EQ(zip->Read("sub/é.txt"), "");
    EXPECT_FALSE(zip->Read("missing.txt"));
    EXPECT_TRUE(complaints.empty());

    EXPECT_FALSE(Zip::PackFolder(Files::FullPath("missing"), archive));
}

// The search goes on behind the inserted text, so `to` may contain `from` without causing an
// endless loop. `from` must not be empty, because empty text is found at every position.
static std::string ReplaceAll(std::string text, const std::string& from, const std::string& to) {
    for (size_t position = text.find(from); position != std::string::npos; position = text.find(from, position + to.size()))
        text.replace(position, from.size(), to);
    return text;
}

TEST_F(FilesTest, UnsafeAndDamagedZipFilesAreRejected) {
    Files::Write("top/Data/sub/a.txt", "");
    ASSERT_TRUE(Zip::PackFolder(Files::FullPath("top/Data"), Files::FullPath("top/room.zip")));
    const std::string validBytes = *Files::Read("top/room.zip");

    // The new name "../xa.txt" is outside the folder. It is as long as the old one, so the rest of the archive stays valid.
    Files::Write("top/unsafe.zip", ReplaceAll(validBytes, "sub/", "../x"));
    EXPECT_FALSE(Zip::Open(Files::FullPath("top/unsafe.zip")));

    // A zip archive has its directory at the end, so the first half lacks it.
    const std::string incompleteBytes = validBytes.substr(0, validBytes.size() / 2);
    Files::Write("top/incomplete.zip", incompleteBytes);
    EXPECT_FALSE(Zip::Open(Files::FullPath("top/incomplete.zip")));
}

} // namespace engine
