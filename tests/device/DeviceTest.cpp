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

TEST_F(DeviceTest, InfoDescribesTheRealDeviceUnlessAFileReplacesValues) {
    const DeviceInfo realDevice = Device::Info();
    EXPECT_EQ(realDevice.id.size(), 32u);
    EXPECT_EQ(Device::Info().id, realDevice.id);
    EXPECT_GT(realDevice.memoryMegabytes, 100);
    EXPECT_GT(realDevice.processorCores, 0);
    EXPECT_EQ(realDevice.platform, 1); // Android: a desktop reports this, too
    EXPECT_FALSE(realDevice.operatingSystem.empty() || realDevice.model.empty() || realDevice.reachability.empty());

    Files::Write("phone/device.json", R"({"memoryMegabytes": 2028, "reachability": "NotReachable", "utcOffset": 0})");
    Files::SetDataFolder(Files::DataFolder() + "/phone");
    EXPECT_EQ(Device::Info().memoryMegabytes, 2028);
    EXPECT_EQ(Device::Info().reachability, "NotReachable");
    EXPECT_EQ(Device::Info().utcOffset, 0);
    EXPECT_NE(Device::Info().id, realDevice.id);
    Files::SetDataFolder(std::filesystem::path(Files::DataFolder()).parent_path());
}

TEST_F(DeviceTest, OpenUrlOnlyAcceptsWebMailAndStoreAddresses) {
    for (const char* allowedUrl : {"https://a.b/c?d=1", "HTTP://a", "mailto:a@b.c?subject=x%20y", "market://details?id=x"})
        EXPECT_TRUE(Device::OpenUrl(allowedUrl)) << allowedUrl;
    for (const char* refusedUrl : {"file:///etc/passwd", "javascript:1", "--help", "", "https://a b", "https://a\n", "/bin/sh", "smb://a"})
        EXPECT_FALSE(Device::OpenUrl(refusedUrl)) << refusedUrl;
    EXPECT_EQ(complaints.size(), 8u);
}

TEST_F(DeviceTest, SharedFileCanBeDeletedInTheCallback) {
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
    ShareSheet::Open({"Zento", "look", "SharedImage_1.png"}, onDone); // fails, because the file is deleted by now
    Step();

    EXPECT_EQ(results, (std::vector<bool>{true, false}));
    EXPECT_EQ(Files::Read("Shared/SharedImage_1.png"), "picture");
    EXPECT_EQ(Device::ClipboardText(), "look");
    RemoveLogListener(logListener);
    EXPECT_EQ(log.find("look"), std::string::npos) << "The log must not contain the copied text: it can be private.";
}

TEST_F(DeviceTest, RemindersAreDeliveredWhenTheirTimeHasPassed) {
    const int64_t now = std::time(nullptr);
    Reminder reminder{"Hi Racer!", "Race"};
    reminder.time = now + 1000;
    const int futureId = Reminders::Schedule(reminder);
    reminder.time = now - 1;
    const int pastId = Reminders::Schedule(reminder);
    EXPECT_EQ(Reminders::StatusOf(futureId), Reminders::Status::Scheduled);
    EXPECT_EQ(Reminders::StatusOf(pastId), Reminders::Status::Delivered);

    Reminders::Cancel(pastId);
    EXPECT_EQ(Reminders::StatusOf(pastId), Reminders::Status::Unknown);

    // Replaces the future reminder with one whose time has passed.
    Reminders::Schedule(reminder, futureId);
    EXPECT_EQ(Reminders::StatusOf(futureId), Reminders::Status::Delivered);
}

TEST_F(DeviceTest, AdsReportWhenTheyAreLoadedAndShownAndWhenThatFails) {
    Ads::Reset();
    const std::string unit = "u"; // the ID of the place in the game where the ad is shown
    std::vector<AdEvent> events;
    std::vector<std::pair<AdEvent, int>> listeners;
    for (const AdEvent event : {AdEvent::Loaded, AdEvent::LoadFailed, AdEvent::Displayed, AdEvent::DisplayFailed, AdEvent::RewardReceived, AdEvent::Hidden}) {
        const int listener = Ads::EventFor(AdKind::Rewarded, event).Add([&events, event](const AdReport&) { events.push_back(event); });
        listeners.push_back({event, listener});
    }

    Ads::Start();
    EXPECT_FALSE(Ads::IsStarted());
    Ads::Load(AdKind::Rewarded, unit);
    Step(40);
    EXPECT_TRUE(Ads::IsStarted() && Ads::IsReady(AdKind::Rewarded, unit) && !Ads::IsReady(AdKind::Interstitial, unit));
    Ads::Show(AdKind::Rewarded, unit);
    EXPECT_FALSE(Ads::IsReady(AdKind::Rewarded, unit));
    Step(120);

    Ads::Show(AdKind::Rewarded, unit); // fails, because the only ad has been shown
    // The next ad fails to load after one second.
    Ads::ScriptFor(AdKind::Rewarded).load = {{AdEvent::LoadFailed, 1}};
    Ads::Load(AdKind::Rewarded, unit);
    Step(45);
    EXPECT_EQ(events, (std::vector<AdEvent>{AdEvent::Loaded, AdEvent::Displayed, AdEvent::RewardReceived, AdEvent::Hidden, AdEvent::DisplayFailed}));
    Step(10);
    EXPECT_EQ(events.back(), AdEvent::LoadFailed);

    for (const auto& [event, listener] : listeners) Ads::EventFor(AdKind::Rewarded, event).Remove(listener);
    Ads::Reset();
}

TEST_F(DeviceTest, ServicesReplyInLaterFramesAndLogNoSecrets) {
    std::vector<std::string> replies, logLines;
    const auto addReply = [&](const std::string& text) { replies.push_back(text); };
    const int logListener = AddLogListener([&](LogLevel, const std::string& line) { logLines.push_back(line); });

    Analytics::Record("recorded_before_start");
    Analytics::Start([&](bool isAvailable, const std::string&) { addReply(isAvailable ? "analytics" : "no analytics"); });

    std::string pushToken;
    const int tokenListener = PushMessages::tokenReceived.Add([&](const std::string& token) { pushToken = token; });
    PushMessages::Start();

    DynamicLinks::Create({"https://a.b/?type=pr&code=7"}, [&](DynamicLinks::Outcome, const std::string& address) { addReply(address); });

    // A review can only be launched once. The second attempt reports an error.
    std::shared_ptr<AppReview::Info> reviewInfo;
    const auto onSecondReview = [&](int error) { addReply("second review " + std::to_string(error)); };
    const auto onFirstReview = [&](int error) {
        addReply("first review " + std::to_string(error));
        AppReview::Launch(reviewInfo, onSecondReview);
    };
    AppReview::Request([&](std::shared_ptr<AppReview::Info> info, int) {
        reviewInfo = info;
        AppReview::Launch(reviewInfo, onFirstReview);
    });

    using Packs = AssetPacks;
    Packs::packs["Scenes"] = {Packs::Status::NotInstalled, 0, 100};
    Packs::downloads["Scenes"] = {{Packs::Status::Downloading, 0, 100, 50}, {Packs::Status::Completed, 0, 100, 100, "packs/Scenes"}};
    std::vector<Packs::Status> packStatuses;
    Packs::Download({"Scenes", "BotCars"}, [&](const std::string&, const Packs::Pack& pack) { packStatuses.push_back(pack.status); });

    EXPECT_TRUE(replies.empty() && packStatuses.empty());
    Step(10);
    EXPECT_EQ(replies, (std::vector<std::string>{"analytics", "https://a.b/?type=pr&code=7", "first review 0", "second review -2"}));
    // There is no pack with the name "BotCars": its status is None.
    EXPECT_EQ(packStatuses, (std::vector<Packs::Status>{Packs::Status::Downloading, Packs::Status::None, Packs::Status::Completed}));
    EXPECT_EQ(Packs::Folder("Scenes"), "packs/Scenes");

    Analytics::Record("zen_ads", {{"initialize", "started"}});
    EXPECT_EQ(logLines.back(), R"(Analytics zen_ads {"initialize":"started"})");
    for (const std::string& line : logLines) {
        EXPECT_EQ(line.find(pushToken), std::string::npos) << line;
        EXPECT_EQ(line.find("recorded_before_start"), std::string::npos) << line;
    }

    Packs::packs.clear();
    Packs::downloads.clear();
    PushMessages::tokenReceived.Remove(tokenListener);
    Analytics::Stop();
    RemoveLogListener(logListener);
}

} // namespace engine
