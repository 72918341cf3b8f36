/*
 * Checks the logger, its masking of secrets and the file helpers. The list of messages and the
 * switch for logging are static and outlive a test, so the fixture empties the list before and
 * after each test and turns the switch off at the end. A test that expects messages turns logging
 * on first.
 */
#include "game/core/FileUtils.h"
#include "game/core/LoggerUtils.h"
#include "tests/support/TestWorld.h"

namespace zento {

class LoggerTest : public TestWorld {
public:
    LoggerTest() { LoggerUtils::Messages.clear(); }
    ~LoggerTest() override {
        // Without this, a test that turned logging on would make
        // MessagesAreIgnoredWhileTheLogIsOff fail if that ran later in the same process.
        LoggerUtils::ToogleLogOnDevice(false);
        LoggerUtils::Messages.clear();
    }
};

TEST_F(LoggerTest, MessagesAreIgnoredWhileTheLogIsOff) {
    LoggerUtils::LogError({"lost"});
    EXPECT_TRUE(LoggerUtils::Messages.empty());
}

TEST_F(LoggerTest, MessageShowsItsKindAndTheObjectThatItIsAbout) {
    LoggerUtils::ToogleLogOnDevice(true);
    LoggerUtils::LogWarning(&World::CreateObject("Car"), {"a", 1, "b"});
    const std::string& message = LoggerUtils::Messages.back();
    const std::string warningSign = "\xE2\x9A\xA0\xEF\xB8\x8F";
    EXPECT_TRUE(message.ends_with(warningSign + "</color>[<color=lightblue>Car</color>]: a; 1; b\n ")) << message;
    EXPECT_NE(message.find("M: <color=yellow>"), std::string::npos) << message;
}

TEST_F(LoggerTest, OnlyTheLatestMessagesAreKept) {
    LoggerUtils::ToogleLogOnDevice(true);
    for (size_t i = 0; i < LoggerUtils::maxMessages + 1000; ++i) LoggerUtils::Log({i});
    EXPECT_EQ(LoggerUtils::Messages.size(), LoggerUtils::maxMessages);
}

TEST_F(LoggerTest, PasswordsTokensAndAddressesAreMasked) {
    // A quoted value is masked up to its closing quote, so the comma in "a,b c" doesn't end it,
    // while the value in the URL ends at the &. Other values, such as lap_count, must stay
    // readable.
    const struct {
        const char* text;
        const char* maskedText;
    } cases[] = {
        {R"({"email_id":"ann.b@mail.example","otp":"123456","device_id":"5B72","app_ver":"10"})",
         R"({"email_id":"***","otp":"***","device_id":"***","app_ver":"10"})"},
        {R"({"token": "a,b c", "lap_count": 3})", R"({"token": "***", "lap_count": 3})"},
        {R"({"form":"{\"fcm\":\"abc\",\"x\":1}"})", R"({"form":"{\"fcm\":\"***\",\"x\":1}"})"},
        {"http://host/a?otp=4711&b=2; Authorization: abc", "http://host/a?otp=***&b=2; Authorization: ***"},
        {"sent to ann@mail.example.", "sent to ***"},
        {"the token is missing @ 3", "the token is missing @ 3"},
    };
    for (const auto& test : cases) EXPECT_EQ(MaskSecrets(test.text), test.maskedText);
}

TEST_F(LoggerTest, OnlyTheNewestEightLogFilesAreKept) {
    // Saving the log adds a ninth file to these eight, so the one of 1 January has to go and the
    // one of 2 January comes first.
    for (int day = 1; day <= 8; ++day) {
        const std::string fileName = "AppLogFile2020-01-0" + std::to_string(day) + "-00-00-00.txt";
        FileUtils::SaveFile("AppLogs", fileName, "old");
    }
    LoggerUtils::ToogleLogOnDevice(true);
    LoggerUtils::LogSuccess({"Größe"});

    LoggerUtils::SaveLogFile();

    const std::vector<std::string> fileNames = Files::List("AppLogs");
    ASSERT_EQ(fileNames.size(), 8u);
    EXPECT_EQ(fileNames.front(), "AppLogFile2020-01-02-00-00-00.txt");
    const std::string newestLog = *Files::Read("AppLogs/" + fileNames.back());
    // Both letters outside ASCII take two bytes in UTF-8, but each must become a single question
    // mark.
    EXPECT_NE(newestLog.find("Gr??e\n "), std::string::npos); // log files are in ASCII
}

TEST_F(LoggerTest, FilesAreOnlyOverwrittenOnRequestAndDeletedByAValidIndex) {
    EXPECT_TRUE(FileUtils::SaveFile("AppLogs", "log.txt", "old"));
    EXPECT_FALSE(FileUtils::SaveFile("AppLogs", "log.txt", "new"));
    EXPECT_FALSE(FileUtils::DeleteFileAtIndex("AppLogs", 1)); // there is only one file
}

} // namespace zento
