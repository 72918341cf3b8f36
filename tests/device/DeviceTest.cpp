#include "engine/device/Ads.h"
#include "engine/device/Analytics.h"
#include "engine/device/AppReview.h"
#include "engine/device/AssetPacks.h"
#include "engine/device/Device.h"
#include "engine/device/DynamicLinks.h"
#include "engine/device/PushMessages.h"
#include "engine/device/Reminders.h"
#include "engine/device/ShareSheet.h"
#include "tests/support/TestWorld.h"

#include <ctime>

namespace engine {

class DeviceTest : public TestWorld {};

TEST_F(DeviceTest, FactsAreRealUnlessGiven) {
    DeviceInfo facts = Device::Info();
    EXPECT_EQ(facts.id.size(), 32u);
    EXPECT_EQ(Device::Info().id, facts.id);
    EXPECT_GT(facts.memoryMegabytes, 100);
    EXPECT_GT(facts.processorCores, 0);
    EXPECT_EQ(facts.platform, 1);
    EXPECT_FALSE(facts.operatingSystem.empty() || facts.model.empty() || facts.reachability.empty());

    Files::Write("phone/device.json", R"({"memoryMegabytes": 2028, "reachability": "NotReachable", "utcOffset": 0})");
    Files::SetDataFolder(Files::DataFolder() + "/phone");
    EXPECT_EQ(Device::Info().memoryMegabytes, 2028);
    EXPECT_EQ(Device::Info().reachability, "NotReachable");
    EXPECT_EQ(Device::Info().utcOffset, 0);
    EXPECT_NE(Device::Info().id, facts.id);
    Files::SetDataFolder(std::filesystem::path(Files::DataFolder()).parent_path());
}

TEST_F(DeviceTest, OnlyWebMailAndStoreAddressesAreOpened) {
    for (const char* good : {"https://a.b/c?d=1", "HTTP://a", "mailto:a@b.c?subject=x%20y", "market://details?id=x"})
        EXPECT_TRUE(Device::OpenUrl(good)) << good;
    for (const char* bad : {"file:///etc/passwd", "javascript:1", "--help", "", "https://a b", "https://a\n", "/bin/sh", "smb://a"})
        EXPECT_FALSE(Device::OpenUrl(bad)) << bad;
    EXPECT_EQ(complaints.size(), 8u);
}

TEST_F(DeviceTest, SharingTakesTheFileFirst) {
    Files::Write("SharedImage_1.png", "picture");
    std::string log;
    const int logListener = AddLogListener([&](LogLevel, const std::string& line) { log += line + "\n"; });
    std::vector<bool> results;
    const auto onDone = [&](bool isShared) {
        results.push_back(isShared);
        Files::Delete("SharedImage_1.png");
    };
    ShareSheet::Open({"Zento", "look", "SharedImage_1.png"}, onDone);
    EXPECT_TRUE(results.empty());
    Step();
    ShareSheet::Open({"Zento", "look", "SharedImage_1.png"}, onDone);
    Step();
    EXPECT_EQ(results, (std::vector<bool>{true, false}));
    EXPECT_EQ(Files::Read("Shared/SharedImage_1.png"), "picture");
    EXPECT_EQ(Device::ClipboardText(), "look");
    RemoveLogListener(logListener);
    EXPECT_EQ(log.find("look"), std::string::npos) << "copied text can be private";
}

TEST_F(DeviceTest, RemindersOutliveTheProgram) {
    const int64_t now = std::time(nullptr);
    Reminder reminder{"Hi Racer!", "Race"};
    reminder.time = now + 1000;
    const int later = Reminders::Schedule(reminder);
    reminder.time = now - 1;
    const int past = Reminders::Schedule(reminder);
    EXPECT_EQ(Reminders::StatusOf(later), Reminders::Status::Scheduled);
    EXPECT_EQ(Reminders::StatusOf(past), Reminders::Status::Delivered);
    Reminders::Cancel(past);
    EXPECT_EQ(Reminders::StatusOf(past), Reminders::Status::Unknown);
    Reminders::Schedule(reminder, later);
    EXPECT_EQ(Reminders::StatusOf(later), Reminders::Status::Delivered);
}

TEST_F(DeviceTest, AdsFollowTheirCourse) {
    Ads::Reset();
    std::vector<AdEvent> events;
    std::vector<std::pair<AdEvent, int>> added;
    for (const AdEvent event : {AdEvent::Loaded, AdEvent::LoadFailed, AdEvent::Displayed, AdEvent::DisplayFailed, AdEvent::RewardReceived, AdEvent::Hidden})
        added.push_back({event, Ads::EventFor(AdKind::Rewarded, event).Add([&events, event](const AdReport&) { events.push_back(event); })});
    Ads::Start();
    EXPECT_FALSE(Ads::IsStarted());
    Ads::Load(AdKind::Rewarded, "u");
    Step(40);
    EXPECT_TRUE(Ads::IsStarted() && Ads::IsReady(AdKind::Rewarded, "u") && !Ads::IsReady(AdKind::Interstitial, "u"));
    Ads::Show(AdKind::Rewarded, "u");
    EXPECT_FALSE(Ads::IsReady(AdKind::Rewarded, "u"));
    Step(120);
    Ads::Show(AdKind::Rewarded, "u"); // none is there
    Ads::ScriptFor(AdKind::Rewarded).load = {{AdEvent::LoadFailed, 1}};
    Ads::Load(AdKind::Rewarded, "u");
    Step(45);
    EXPECT_EQ(events, (std::vector<AdEvent>{AdEvent::Loaded, AdEvent::Displayed, AdEvent::RewardReceived, AdEvent::Hidden, AdEvent::DisplayFailed}));
    Step(10);
    EXPECT_EQ(events.back(), AdEvent::LoadFailed);
    for (const auto& [event, id] : added) Ads::EventFor(AdKind::Rewarded, event).Remove(id);
    Ads::Reset();
}

TEST_F(DeviceTest, ServicesAnswerInLaterFrames) {
    std::vector<std::string> answers, lines;
    const auto answer = [&](const std::string& text) { answers.push_back(text); };
    const int listener = AddLogListener([&](LogLevel, const std::string& line) { lines.push_back(line); });

    Analytics::Record("dropped");
    Analytics::Start([&](bool isAvailable, const std::string&) { answer(isAvailable ? "analytics" : "none"); });
    std::string token;
    const int push = PushMessages::tokenReceived.Add([&](const std::string& received) { token = received; });
    PushMessages::Start();
    DynamicLinks::Create({"https://a.b/?type=pr&code=7"}, [&](DynamicLinks::Outcome, const std::string& address) { answer(address); });
    AppReview::Request([&](std::shared_ptr<AppReview::Info> info, int) {
        AppReview::Launch(info, [&, info](int error) {
            answer(std::to_string(error));
            AppReview::Launch(info, [&](int again) { answer(std::to_string(again)); });
        });
    });
    using Packs = AssetPacks;
    Packs::packs["Scenes"] = {Packs::Status::NotInstalled, 0, 100};
    Packs::downloads["Scenes"] = {{Packs::Status::Downloading, 0, 100, 50}, {Packs::Status::Completed, 0, 100, 100, "packs/Scenes"}};
    std::vector<Packs::Status> statuses;
    Packs::Download({"Scenes", "BotCars"}, [&](const std::string&, const Packs::Pack& pack) { statuses.push_back(pack.status); });
    EXPECT_TRUE(answers.empty() && statuses.empty());
    Step(10);
    EXPECT_EQ(answers, (std::vector<std::string>{"analytics", "https://a.b/?type=pr&code=7", "0", "-2"}));
    EXPECT_EQ(statuses, (std::vector<Packs::Status>{Packs::Status::Downloading, Packs::Status::None, Packs::Status::Completed}));
    EXPECT_EQ(Packs::Folder("Scenes"), "packs/Scenes");
    Analytics::Record("zen_ads", {{"initialize", "started"}});
    EXPECT_EQ(lines.back(), R"(Analytics zen_ads {"initialize":"started"})");
    for (const std::string& line : lines) EXPECT_TRUE(line.find(token) == std::string::npos && line.find("dropped") == std::string::npos) << line;

    Packs::packs.clear();
    Packs::downloads.clear();
    PushMessages::tokenReceived.Remove(push);
    Analytics::Stop();
    RemoveLogListener(listener);
}

} // namespace engine
