#include "game/core/FileUtils.h"
#include "game/core/LoggerUtils.h"
#include "tests/support/TestWorld.h"

namespace zento {

class LoggerTest : public TestWorld {
public:
    LoggerTest() { LoggerUtils::Messages.clear(); }
    ~LoggerTest() override {
        LoggerUtils::ToogleLogOnDevice(false);
        LoggerUtils::Messages.clear();
    }
};

TEST_F(LoggerTest, KeepsLinesOnlyWhileSwitchedOn) {
    LoggerUtils::LogError({"lost"});
    EXPECT_TRUE(LoggerUtils::Messages.empty());

    LoggerUtils::ToogleLogOnDevice(true);
    LoggerUtils::LogWarning(&World::CreateObject("Car"), {"a", 1, "b"});
    const std::string& line = LoggerUtils::Messages.back();
    const std::string end = " \xE2\x9A\xA0\xEF\xB8\x8F</color>[<color=lightblue>Car</color>]: a; 1; b\n ";
    EXPECT_TRUE(line.ends_with(end.substr(1))) << line;
    EXPECT_NE(line.find("M: <color=yellow>"), std::string::npos) << line;
    for (int i = 0; i < 6000; ++i) LoggerUtils::Log({i});
    EXPECT_EQ(LoggerUtils::Messages.size(), LoggerUtils::maxMessages);
}

TEST_F(LoggerTest, MasksSecrets) {
    const struct {
        const char *text, *shown;
    } cases[] = {
        {R"({"email_id":"ann.b@mail.example","otp":"123456","device_id":"5B72","app_ver":"10"})",
         R"({"email_id":"***","otp":"***","device_id":"***","app_ver":"10"})"},
        {R"({"token": "a,b c", "lap_count": 3})", R"({"token": "***", "lap_count": 3})"},
        {R"({"form":"{\"fcm\":\"abc\",\"x\":1}"})", R"({"form":"{\"fcm\":\"***\",\"x\":1}"})"},
        {"http://host/a?otp=4711&b=2; Authorization: abc", "http://host/a?otp=***&b=2; Authorization: ***"},
        {"sent to ann@mail.example.", "sent to ***"},
        {"the token is missing @ 3", "the token is missing @ 3"},
    };
    for (const auto& [text, shown] : cases) EXPECT_EQ(MaskSecrets(text), shown);
}

TEST_F(LoggerTest, KeepsEightFiles) {
    LoggerUtils::ToogleLogOnDevice(true);
    LoggerUtils::LogSuccess({"Größe"});
    for (int i = 0; i < 8; ++i) FileUtils::SaveFile("AppLogs", "AppLogFile2020-01-0" + std::to_string(i + 1) + "-00-00-00.txt", "old");
    LoggerUtils::SaveLogFile();
    const std::vector<std::string> names = Files::List("AppLogs");
    ASSERT_EQ(names.size(), 8u);
    EXPECT_EQ(names.front(), "AppLogFile2020-01-02-00-00-00.txt");
    EXPECT_NE(Files::Read("AppLogs/" + names.back())->find("Gr??e\n "), std::string::npos);
    EXPECT_FALSE(FileUtils::SaveFile("AppLogs", names.back(), "again"));
    EXPECT_FALSE(FileUtils::DeleteFileAtIndex("AppLogs", 8));
}

} // namespace zento
