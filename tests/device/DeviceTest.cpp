/*
 * Checks the services around the game: device information, sharing, reminders, ads, analytics,
 * push messages, links, reviews and asset packs. Many of them reply through a callback in a later
 * frame, so a test makes a request, checks that nothing has arrived yet, runs frames with Step and
 * then looks at the collected results. Several services keep static state that outlives a test,
 * which is why some tests stop or clear them at the end. DeviceTest also collects log lines, to
 * prove that private text stays out of the log.
 */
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

class DeviceTest : public TestWorld {
public:
    std::vector<std::string> logLines;

    void SetUp() override {
        logListener = AddLogListener([this](LogLevel, const std::string& line) { logLines.push_back(line); });
    }
    // The listener holds a pointer to this fixture, so it must be removed before the fixture is
    // destroyed.
    void TearDown() override { RemoveLogListener(logListener); }
    // Looks for a part of a line. Empty text is found in any line, so callers must make sure that
    // `text` has content.
    bool HasLogged(const std::string& text) const {
        return std::any_of(logLines.begin(), logLines.end(), [&](const std::string& line) { return line.find(text) != std::string::npos; });
    }

private:
    int logListener = 0;
};

TEST_F(DeviceTest, InfoDescribesTheRealDevice) {
    const DeviceInfo info = Device::Info();
    EXPECT_EQ(info.id.size(), 32u);
    EXPECT_EQ(Device::Info().id, info.id); // stays the same
    EXPECT_GT(info.memoryMegabytes, 100);
    EXPECT_GT(info.processorCores, 0);
    EXPECT_EQ(info.platform, 1); // Android: a desktop reports this, too
    EXPECT_FALSE(info.operatingSystem.empty());
    EXPECT_FALSE(info.model.empty());
    EXPECT_FALSE(info.reachability.empty());
}

TEST_F(DeviceTest, FileInTheDataFolderReplacesValuesOfTheDevice) {
    // Values named in this file win over the real ones. The offset of 0 shows that a zero counts
    // as a given value, too.
    Files::Write("device.json", R"({"memoryMegabytes": 2028, "reachability": "NotReachable", "utcOffset": 0})");
    const DeviceInfo info = Device::Info();
    EXPECT_EQ(info.memoryMegabytes, 2028);
    EXPECT_EQ(info.reachability, "NotReachable");
    EXPECT_EQ(info.utcOffset, 0);
}

TEST_F(DeviceTest, EachDataFolderHasItsOwnDeviceId) {
    const std::string id = Device::Info().id;
    const std::string folder = Files::DataFolder();
    Files::SetDataFolder(folder + "/other");
    EXPECT_NE(Device::Info().id, id);
    // Goes back to the first folder, so that the changed one doesn't outlast the check.
    Files::SetDataFolder(folder);
}

TEST_F(DeviceTest, OpenUrlOnlyAcceptsWebMailAndStoreAddresses) {
    // The scheme may be in capitals. A space is accepted as %20, but a plain space or a line break
    // is refused below.
    for (const char* allowedUrl : {"https://a.b/c?d=1", "HTTP://a", "mailto:a@b.c?subject=x%20y", "market://details?id=x"})
        EXPECT_TRUE(Device::OpenUrl(allowedUrl)) << allowedUrl;

    const char* refusedUrls[] = {"file:///etc/passwd", "javascript:1", "--help", "", "https://a b", "https://a\n", "/bin/sh", "smb://a"};
    for (const char* refusedUrl : refusedUrls) EXPECT_FALSE(Device::OpenUrl(refusedUrl)) << refusedUrl;
    // Each refused address adds one complaint and the allowed ones add none.
    EXPECT_EQ(complaints.size(), std::size(refusedUrls));
}

TEST_F(DeviceTest, SharedFileCanBeDeletedInTheCallback) {
    Files::Write("SharedImage_1.png", "picture");
    std::vector<bool> results;
    // Deletes the original as soon as sharing is done, so the shared picture has to be a separate
    // copy by then.
    const auto onDone = [&](bool isShared) {
        results.push_back(isShared);
        Files::Delete("SharedImage_1.png");
    };

    ShareSheet::Open({"Zento", "look", "SharedImage_1.png"}, onDone);
    // The callback runs in a later frame, never inside Open.
    EXPECT_TRUE(results.empty());
    Step();
    ShareSheet::Open({"Zento", "look", "SharedImage_1.png"}, onDone); // fails, because the file is deleted by now
    Step();

    EXPECT_EQ(results, (std::vector<bool>{true, false}));
    EXPECT_EQ(Files::Read("Shared/SharedImage_1.png"), "picture");
    EXPECT_EQ(Device::ClipboardText(), "look");
    EXPECT_FALSE(HasLogged("look")) << "The log must not contain the copied text: it can be private.";
}

TEST_F(DeviceTest, RemindersAreDeliveredWhenTheirTimeHasPassed) {
    // Seconds, as for Reminder::time. The distance of 1000 s keeps the future reminder from
    // becoming due while the test runs.
    const int64_t now = std::time(nullptr);
    const Reminder futureReminder{.title = "Hi Racer!", .text = "Race", .time = now + 1000};
    const Reminder pastReminder{.title = "Hi Racer!", .text = "Race", .time = now - 1};
    const int futureId = Reminders::Schedule(futureReminder);
    const int pastId = Reminders::Schedule(pastReminder);
    EXPECT_EQ(Reminders::StatusOf(futureId), Reminders::Status::Scheduled);
    EXPECT_EQ(Reminders::StatusOf(pastId), Reminders::Status::Delivered);

    Reminders::Cancel(pastId);
    EXPECT_EQ(Reminders::StatusOf(pastId), Reminders::Status::Unknown);

    // Replaces the future reminder with one whose time has passed.
    Reminders::Schedule(pastReminder, futureId);
    EXPECT_EQ(Reminders::StatusOf(futureId), Reminders::Status::Delivered);
}

class AdsTest : public TestWorld {
public:
    const std::string unit = "u";  // the ID of the place in the game where the ad is shown
    std::vector<AdEvent> adEvents; // the events of rewarded ads

    void SetUp() override {
        using enum AdEvent;
        // The state of the ads is static, so it is reset before and after each test. Otherwise a
        // loaded ad or a script could reach the next test.
        Ads::Reset();
        SceneObject& owner = World::CreateObject("ListenerOwner"); // the listeners are removed together with this object
        // One listener per event keeps `adEvents` in the order of arrival. `event` is captured by
        // value, because the loop variable no longer exists when an ad reports something.
        for (const AdEvent event : {Loaded, LoadFailed, Displayed, DisplayFailed, RewardReceived, Hidden})
            Ads::EventFor(AdKind::Rewarded, event).Add(&owner, [this, event](const AdReport&) { adEvents.push_back(event); });
    }
    void TearDown() override { Ads::Reset(); }
};

TEST_F(AdsTest, RewardedAdIsLoadedAndShownOnce) {
    Ads::Start();
    EXPECT_FALSE(Ads::IsStarted());
    // The service hasn't finished starting here. The request must be kept and not dropped, as the
    // loaded ad below proves.
    Ads::Load(AdKind::Rewarded, unit);
    Step(40); // 0.8 s; it takes 0.5 s to load an ad
    EXPECT_TRUE(Ads::IsStarted());
    EXPECT_TRUE(Ads::IsReady(AdKind::Rewarded, unit));
    EXPECT_FALSE(Ads::IsReady(AdKind::Interstitial, unit));

    Ads::Show(AdKind::Rewarded, unit);
    // The ad counts as used as soon as it is shown, not when it is hidden.
    EXPECT_FALSE(Ads::IsReady(AdKind::Rewarded, unit));
    Step(120); // 2.4 s; the ad lasts for 2 s
    EXPECT_EQ(adEvents, (std::vector<AdEvent>{AdEvent::Loaded, AdEvent::Displayed, AdEvent::RewardReceived, AdEvent::Hidden}));

    // The only ad has been shown, so there is none left.
    adEvents.clear();
    // Without an ad the game still gets an event, so it doesn't wait forever for Hidden.
    Ads::Show(AdKind::Rewarded, unit);
    Step(45); // 0.9 s; enough for the reply
    EXPECT_EQ(adEvents, std::vector<AdEvent>{AdEvent::DisplayFailed});
}

TEST_F(AdsTest, ReportsThatAnAdCannotBeLoaded) {
    // Replaces the normal course of loading with a failure after 1 s. At 0.02 s per frame, 45
    // frames end just before it and 10 more go past it.
    Ads::ScriptFor(AdKind::Rewarded).load = {{.event = AdEvent::LoadFailed, .delay = 1}};
    Ads::Start();
    Ads::Load(AdKind::Rewarded, unit);
    Step(45); // 0.9 s
    EXPECT_EQ(adEvents, std::vector<AdEvent>{});
    Step(10); // up to 1.1 s
    EXPECT_EQ(adEvents, std::vector<AdEvent>{AdEvent::LoadFailed});
}

TEST_F(DeviceTest, AnalyticsOnlyRecordsEventsAfterItsStart) {
    bool isAvailable = false;
    // This event is dropped, not kept until the start. The check below looks for it in the log.
    Analytics::Record("recorded_before_start");
    Analytics::Start([&](bool isServiceAvailable, const std::string&) { isAvailable = isServiceAvailable; });
    EXPECT_FALSE(isAvailable); // the service replies in the next frame
    Step();
    EXPECT_TRUE(isAvailable);

    Analytics::Record("zen_ads", {{"initialize", "started"}});
    EXPECT_EQ(logLines.back(), R"(Analytics zen_ads {"initialize":"started"})");
    EXPECT_FALSE(HasLogged("recorded_before_start"));
    Analytics::Stop();
}

TEST_F(DeviceTest, TokenForPushMessagesIsNotLogged) {
    std::string pushToken;
    const int tokenListener = PushMessages::tokenReceived.Add([&](const std::string& token) { pushToken = token; });
    PushMessages::Start();
    Step();
    // The listener refers to a local variable, so it must not outlive this test.
    PushMessages::tokenReceived.Remove(tokenListener);

    // This must come first: searching the log for an empty token would always succeed and hide the
    // real result.
    ASSERT_FALSE(pushToken.empty());
    EXPECT_FALSE(HasLogged(pushToken));
}

TEST_F(DeviceTest, DynamicLinkIsTheFullAddress) {
    const std::string fullAddress = "https://a.b/?type=pr&code=7";
    std::string createdLink;
    DynamicLinks::Create({.target = fullAddress}, [&](DynamicLinks::Outcome, const std::string& address) { createdLink = address; });
    EXPECT_EQ(createdLink, ""); // the service replies in a later frame
    Step(2);
    EXPECT_EQ(createdLink, fullAddress);
}

TEST_F(DeviceTest, AppReviewCanOnlyBeLaunchedOnce) {
    std::shared_ptr<AppReview::Info> reviewInfo;
    AppReview::Request([&](std::shared_ptr<AppReview::Info> info, int) { reviewInfo = info; });
    EXPECT_FALSE(reviewInfo); // the store replies in a later frame
    Step(2);
    ASSERT_TRUE(reviewInfo);

    constexpr int noError = 0, invalidRequest = -2;
    std::vector<int> errors;
    const auto recordError = [&](int error) { errors.push_back(error); };
    AppReview::Launch(reviewInfo, recordError);
    // The same info is used again before the first launch has replied. The second call still gets
    // its own reply, with an error.
    AppReview::Launch(reviewInfo, recordError);
    Step(2);
    EXPECT_EQ(errors, (std::vector<int>{noError, invalidRequest}));
}

TEST_F(DeviceTest, AssetPackIsDownloadedIfTheStoreHasIt) {
    using Status = AssetPacks::Status;
    // `packs` holds the present state of a pack, and `downloads` the reports that a download will
    // give, in order. "Unknown" is in neither of them.
    AssetPacks::packs["Scenes"] = {.status = Status::NotInstalled, .size = 100};
    AssetPacks::downloads["Scenes"] = {
        {.status = Status::Downloading, .size = 100, .downloaded = 50},
        {.status = Status::Completed, .size = 100, .downloaded = 100, .folder = "packs/Scenes"},
    };
    using Reports = std::vector<std::pair<std::string, Status>>;
    Reports reports;
    AssetPacks::Download({"Scenes", "Unknown"}, [&](const std::string& name, const AssetPacks::Pack& pack) { reports.push_back({name, pack.status}); });
    EXPECT_TRUE(reports.empty()); // the store replies in later frames
    Step(10);                     // enough for all reports

    // The reports of the packs are mixed: the first one for each pack arrives before the second
    // one for Scenes. A pack that the store doesn't have ends with None.
    EXPECT_EQ(reports, (Reports{{"Scenes", Status::Downloading}, {"Unknown", Status::None}, {"Scenes", Status::Completed}}));
    EXPECT_EQ(AssetPacks::Folder("Scenes"), "packs/Scenes");
    // Both maps are static, so they are emptied for the tests that follow.
    AssetPacks::packs.clear();
    AssetPacks::downloads.clear();
}

} // namespace engine
