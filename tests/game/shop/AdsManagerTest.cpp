/*
 * Runs AdsManager against a scripted ad service and checks when its callbacks arrive. A script
 * lists the events that follow a load or show request, each with an optional delay. A test changes
 * the scripts, calls the manager, lets simulated time pass with Wait() and then compares the
 * callback results or counters. The scripts and the state of the service are static, so they are
 * reset before and after each test.
 */
#include "game/core/GameDataManager.h"
#include "game/shop/AdsManager.h"
#include "tests/support/TestWorld.h"

namespace zento {

class AdsManagerTest : public TestWorld {
public:
    AdsManager* ads = nullptr;
    GameDataManager* data = nullptr;
    int rewardedAdRequests = 0; // how often a rewarded ad was requested from the service
    int logListener = 0;
    int continuedCount = 0; // how often the game has continued after ShowInterstitialAd()

    void SetUp() override {
        Ads::Reset();
        // Scripts must be in place before InitializeAdSdk(), because the first ads are loaded soon
        // after it.
        for (const AdKind kind : {AdKind::Rewarded, AdKind::Interstitial}) Ads::ScriptFor(kind).load = {{AdEvent::Loaded, 0.1f}};
        data = &World::CreateObject("Data").Add<GameDataManager>();
        data->adsSettings = {.enable_ads = true, .ads_duration = 120, .max_ads = 2, .max_rewarded_ads = 2};
        ads = &World::CreateObject("Ads").Add<AdsManager>();
        ads->canShowAdsToThisUser = true;
        Step();
        ads->InitializeAdSdk();
        // Longer than the loading time of 0.1 s, so the tests begin with loaded ads.
        Wait(1);
        // Added after the first ads have loaded, so rewardedAdRequests is still 0 when a test
        // begins.
        logListener = AddLogListener([this](LogLevel, const std::string& line) {
            if (line.ends_with("Load rewarded ad")) ++rewardedAdRequests;
        });
    }
    void TearDown() override {
        // The listener uses this fixture, so it must be gone before the fixture is destroyed.
        RemoveLogListener(logListener);
        Ads::Reset();
    }

    // Uses frames of 0.1 s, so 2.5 s are 25 frames. Fractions of a frame are cut off.
    void Wait(float seconds) { Step(int(seconds * 10), 0.1f); }

    // Shows a rewarded ad. Returns the result of each call of the callback. There must be exactly one call.
    std::vector<bool> WatchRewardedAd() {
        // Collects every call instead of the last result. A second call would give two entries and
        // fail the comparison with rewarded or notRewarded.
        std::vector<bool> results;
        ads->ShowRewardedAd([&results](bool isRewarded) { results.push_back(isRewarded); });
        Wait(4); // until the ad has ended
        return results;
    }
    void ShowInterstitialAd() {
        // Doesn't wait, so a test can tell whether the game continues at once or only after the
        // ad.
        ads->ShowInterstitialAd([this] { ++continuedCount; });
    }
};

// Possible results of WatchRewardedAd().
static const std::vector<bool> rewarded{true}, notRewarded{false};

// ---- rewarded ads ----

TEST_F(AdsManagerTest, PlayerIsRewardedOnceForWatchingAnAd) {
    EXPECT_TRUE(ads->CanShowRewardedAds());
    EXPECT_EQ(WatchRewardedAd(), rewarded);
}

TEST_F(AdsManagerTest, PlayerIsNotRewardedIfTheAdCannotBeDisplayed) {
    Ads::ScriptFor(AdKind::Rewarded).show = {{AdEvent::DisplayFailed}};
    EXPECT_EQ(WatchRewardedAd(), notRewarded);
    // Only the show script was changed. The load script from SetUp() still delivers an ad during
    // the 4 s of waiting.
    EXPECT_TRUE(ads->CanShowRewardedAds()) << "the next ad must have loaded";
}

TEST_F(AdsManagerTest, RewardedAdsAreLimited) {
    EXPECT_EQ(WatchRewardedAd(), rewarded);

    // The player leaves the second ad early.
    Ads::ScriptFor(AdKind::Rewarded).show = {{AdEvent::Displayed}, {.event = AdEvent::Hidden, .delay = 1}};
    EXPECT_EQ(WatchRewardedAd(), notRewarded);

    // The ad that the player left early counts as well: one rewarded and one abandoned ad make 2.
    EXPECT_FALSE(ads->CanShowRewardedAds()) << "max_rewarded_ads is reached";
    EXPECT_EQ(WatchRewardedAd(), notRewarded);
}

TEST_F(AdsManagerTest, RewardedAdStartsTheServiceIfItIsNotRunning) {
    Ads::Reset();
    // Reset() also drops the scripts from SetUp(), so loading must be scripted again.
    Ads::ScriptFor(AdKind::Rewarded).load = {{.event = AdEvent::Loaded, .delay = 0.1f}};
    EXPECT_EQ(WatchRewardedAd(), rewarded);

    Ads::Reset();
    Ads::ScriptFor(AdKind::Rewarded).load = {{.event = AdEvent::LoadFailed, .delay = 0.1f}};
    EXPECT_EQ(WatchRewardedAd(), notRewarded);
}

TEST_F(AdsManagerTest, FailedAdLoadsAreRetriedAfterLongerAndLongerDelays) {
    Ads::ScriptFor(AdKind::Rewarded).load = {{.event = AdEvent::LoadFailed, .delay = 0}};
    // This is request number 1 in the table below.
    ads->LoadRewardedAd();
    EXPECT_FALSE(ads->CanShowRewardedAds());

    // The first retry follows after 2 s. The delay doubles each time.
    const struct {
        float secondsToWait;
        int requestCount; // since the start of the test
    } cases[] = {
        {.secondsToWait = 2.5f, .requestCount = 2},
        {.secondsToWait = 4, .requestCount = 3},
        {.secondsToWait = 8, .requestCount = 4},
        {.secondsToWait = 16, .requestCount = 5},
    };
    // The waits add up. Retries are due 2, 6, 14 and 30 s after the first failure, and the checks
    // take place after 2.5, 6.5, 14.5 and 30.5 s, so each check sees exactly one more request.
    for (const auto& test : cases) {
        Wait(test.secondsToWait);
        EXPECT_EQ(rewardedAdRequests, test.requestCount) << test.secondsToWait;
    }

    // The next retry follows after 32 s, and succeeds.
    Ads::ScriptFor(AdKind::Rewarded).load = {{.event = AdEvent::Loaded, .delay = 0}};
    // Ends 64.5 s after the first failure. The retry is due after 62 s.
    Wait(34);
    EXPECT_EQ(rewardedAdRequests, 6);
    EXPECT_TRUE(ads->CanShowRewardedAds());
}

// ---- interstitial ads ----

TEST_F(AdsManagerTest, InterstitialAdsAppearAtMostEveryTwoMinutes) {
    ShowInterstitialAd();
    EXPECT_EQ(continuedCount, 1) << "no ad may appear in the first 120 s";

    Wait(121);
    ShowInterstitialAd();
    EXPECT_EQ(continuedCount, 1) << "an ad is shown now";
    Wait(4);
    EXPECT_EQ(continuedCount, 2) << "the ad has ended";

    Wait(100);
    ShowInterstitialAd();
    // Only 104 s have passed since the ad was requested.
    EXPECT_EQ(continuedCount, 3) << "no ad may appear within 120 s of the previous one";
}

TEST_F(AdsManagerTest, GameContinuesAtOnceIfThePlayerSeesNoAds) {
    ads->canShowAdsToThisUser = false;
    // Long enough for an ad to be due, so the interval can't be the reason why none appears.
    Wait(121);
    ShowInterstitialAd();
    EXPECT_EQ(continuedCount, 1);
}

TEST_F(AdsManagerTest, GameContinuesIfAnInterstitialAdCannotBeDisplayed) {
    Ads::ScriptFor(AdKind::Interstitial).show = {{AdEvent::DisplayFailed}};
    Wait(121);
    ShowInterstitialAd();
    // The failure is reported in a later frame, not during the call.
    EXPECT_EQ(continuedCount, 0);
    Wait(1);
    EXPECT_EQ(continuedCount, 1);
}

TEST_F(AdsManagerTest, InterstitialAdsAreLimited) {
    Wait(121);
    ShowInterstitialAd();
    Wait(4);

    // The second ad can't be displayed, but counts, too.
    Ads::ScriptFor(AdKind::Interstitial).show = {{AdEvent::DisplayFailed}};
    Wait(121);
    ShowInterstitialAd();
    Wait(1);
    EXPECT_EQ(continuedCount, 2);

    // More than the interval of 120 s, so only the limit can prevent the ad.
    Wait(130);
    ShowInterstitialAd();
    EXPECT_EQ(continuedCount, 3) << "max_ads is reached, so the game must continue at once";
}

} // namespace zento
