/*
 * Drives AdsManager against a scripted ad service: a test sets the events that loading or showing
 * an ad produces, lets game time pass in small steps and checks the callbacks. The fixture allows
 * 2 ads of each kind with 120 s between interstitials, then starts the service and gives the first
 * ads one second to load. The scripts are shared static state, so they are reset before and after
 * each test.
 */
#include "game/core/GameDataManager.h"
#include "game/economy/AdsManager.h"
#include "tests/support/TestWorld.h"

namespace zento {

class AdsManagerTest : public TestWorld {
public:
    AdsManager* ads = nullptr;
    GameDataManager* data = nullptr;
    int rewardedAdRequests = 0; // how often a rewarded ad was requested from the service
    int logListener = 0;

    void SetUp() override {
        Ads::Reset();
        for (const AdKind kind : {AdKind::Rewarded, AdKind::Interstitial}) Ads::ScriptFor(kind).load = {{AdEvent::Loaded, 0.1f}};
        data = &World::CreateObject("Data").Add<GameDataManager>();
        data->adsSettings = {.enable_ads = true, .ads_duration = 120, .max_ads = 2, .max_rewarded_ads = 2};
        ads = &World::CreateObject("Ads").Add<AdsManager>();
        ads->canShowAdsToThisUser = true;
        Step();
        ads->InitializeAdSdk();
        Wait(1);
        // Added after the first ads have loaded, so requests from the set-up aren't counted.
        logListener = AddLogListener([this](LogLevel, const std::string& line) {
            if (line.ends_with("Load rewarded ad")) ++rewardedAdRequests;
        });
    }
    void TearDown() override {
        // The listener captures this, so it has to go before the fixture does.
        RemoveLogListener(logListener);
        Ads::Reset();
    }

    // Time passes in steps of 0.1 s, so 2.5 s are 25 steps. Smaller fractions are cut off.
    void Wait(float seconds) { Step(int(seconds * 10), 0.1f); }

    // Shows a rewarded ad. Returns "rewarded " or "not rewarded " for each call of the callback, so a single one if everything is right.
    std::string WatchRewardedAd() {
        std::string results;
        // The callback writes to a local string, so the wait below has to cover the whole ad and
        // its result.
        ads->ShowRewardedAd([&results](bool isRewarded) { results += isRewarded ? "rewarded " : "not rewarded "; });
        Wait(4);
        return results;
    }
};

TEST_F(AdsManagerTest, RewardedAdReportsItsResultOnce) {
    EXPECT_TRUE(ads->CanShowRewardedAds());
    EXPECT_EQ(WatchRewardedAd(), "rewarded ");

    // An ad that is left early counts towards the limit too: with the rewarded one above, that
    // makes 2.
    Ads::ScriptFor(AdKind::Rewarded).show = {{AdEvent::Displayed}, {AdEvent::Hidden, 1}}; // the player leaves early
    EXPECT_EQ(WatchRewardedAd(), "not rewarded ");
    EXPECT_FALSE(ads->CanShowRewardedAds()); // max_rewarded_ads is reached
    EXPECT_EQ(WatchRewardedAd(), "not rewarded ");

    data->adsSettings.max_rewarded_ads = 10;
    Ads::ScriptFor(AdKind::Rewarded).show = {{AdEvent::DisplayFailed}};
    EXPECT_EQ(WatchRewardedAd(), "not rewarded ");
    EXPECT_TRUE(ads->CanShowRewardedAds()); // the next ad has loaded
}

TEST_F(AdsManagerTest, RewardedAdStartsTheServiceIfItIsNotRunning) {
    Ads::Reset();
    Ads::ScriptFor(AdKind::Rewarded).load = {{AdEvent::Loaded, 0.1f}};
    EXPECT_EQ(WatchRewardedAd(), "rewarded ");

    Ads::Reset();
    // No ad can load now, but the caller must still get its answer.
    Ads::ScriptFor(AdKind::Rewarded).load = {{AdEvent::LoadFailed, 0.1f}};
    EXPECT_EQ(WatchRewardedAd(), "not rewarded ");
}

TEST_F(AdsManagerTest, InterstitialAdsAreLimitedAndTheGameAlwaysContinues) {
    int continuedCount = 0; // how often the game has continued after asking for an ad
    const auto showAd = [&] { ads->ShowInterstitialAd([&continuedCount] { ++continuedCount; }); };

    showAd();
    EXPECT_EQ(continuedCount, 1) << "no ad may appear in the first 120 s";

    Wait(121);
    showAd();
    EXPECT_EQ(continuedCount, 1) << "an ad is shown now";
    Wait(4);
    EXPECT_EQ(continuedCount, 2);

    // Only 4 + 100 = 104 s have passed since the ad was shown. The next wait makes it 124 s, so
    // from then on the interval no longer blocks an ad.
    Wait(100);
    showAd();
    EXPECT_EQ(continuedCount, 3) << "no ad may appear within 120 s of the previous one";

    Wait(20);
    ads->canShowAdsToThisUser = false;
    showAd();
    EXPECT_EQ(continuedCount, 4) << "the player sees no ads";

    ads->canShowAdsToThisUser = true;
    Ads::ScriptFor(AdKind::Interstitial).show = {{AdEvent::DisplayFailed}};
    showAd();
    EXPECT_EQ(continuedCount, 4);
    Wait(1);
    EXPECT_EQ(continuedCount, 5) << "the game must continue if the ad can't be displayed";

    // The interval is over again. The failed attempt has used up the second of the 2 ads, so the
    // game continues at once.
    Wait(130);
    showAd();
    EXPECT_EQ(continuedCount, 6) << "max_ads is reached";
}

TEST_F(AdsManagerTest, FailedAdLoadsAreRetriedAfterLongerAndLongerDelays) {
    Ads::ScriptFor(AdKind::Rewarded).load = {{AdEvent::LoadFailed, 0}};
    ads->LoadRewardedAd();
    EXPECT_FALSE(ads->CanShowRewardedAds());
    // The counts include the request above. They fit delays that double from 2 s: retries are due
    // after 2, 6, 14 and 30 s, and the waits end at 2.5, 6.5, 14.5 and 30.5 s. The next retry is
    // due at 62 s, before the last wait ends at 64.5 s.
    const struct {
        float secondsToWait;
        int requestCount;
    } cases[] = {{2.5f, 2}, {4, 3}, {8, 4}, {16, 5}};
    for (const auto& test : cases) {
        Wait(test.secondsToWait);
        EXPECT_EQ(rewardedAdRequests, test.requestCount) << test.secondsToWait;
    }

    Ads::ScriptFor(AdKind::Rewarded).load = {{AdEvent::Loaded, 0}};
    Wait(34);
    EXPECT_EQ(rewardedAdRequests, 6);
    EXPECT_TRUE(ads->CanShowRewardedAds());
}

} // namespace zento
