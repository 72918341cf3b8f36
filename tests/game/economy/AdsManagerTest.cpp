#include "game/core/GameDataManager.h"
#include "game/economy/AdsManager.h"
#include "tests/support/TestWorld.h"

namespace zento {

class AdsManagerTest : public TestWorld {
public:
    AdsManager* ads = nullptr;
    GameDataManager* data = nullptr;
    int loads = 0; // asked for, of rewarded ones
    int listener = 0;

    void SetUp() override {
        Ads::Reset();
        for (const AdKind kind : {AdKind::Rewarded, AdKind::Interstitial}) Ads::ScriptFor(kind).load = {{AdEvent::Loaded, 0.1f}};
        data = &World::CreateObject("Data").Add<GameDataManager>();
        data->adsSettings = {.enable_ads = true, .ads_duration = 120, .max_ads = 2, .max_rewarded_ads = 2};
        ads = &World::CreateObject("Ads").Add<AdsManager>();
        ads->canShowAdsToThisUser = true;
        Step();
        ads->InitializeAdSdk();
        Pass(1);
        listener = AddLogListener([this](LogLevel, const std::string& line) { loads += line.ends_with("Load rewarded ad"); });
    }
    void TearDown() override {
        RemoveLogListener(listener);
        Ads::Reset();
    }
    void Pass(float seconds) { Step(int(seconds * 10), 0.1f); }
    std::string Watch() {
        std::string told;
        ads->ShowRewardedAd([&told](bool isRewarded) { told += isRewarded ? "rewarded " : "nothing "; });
        Pass(4);
        return told;
    }
};

TEST_F(AdsManagerTest, TellOnceWhetherTheRewardWasEarned) {
    EXPECT_TRUE(ads->CanShowRewardedAds());
    EXPECT_EQ(Watch(), "rewarded ");
    Ads::ScriptFor(AdKind::Rewarded).show = {{AdEvent::Displayed}, {AdEvent::Hidden, 1}};
    EXPECT_EQ(Watch(), "nothing ");
    EXPECT_FALSE(ads->CanShowRewardedAds()); // as many as are allowed in a run
    EXPECT_EQ(Watch(), "nothing ");
    data->adsSettings.max_rewarded_ads = 10;
    Ads::ScriptFor(AdKind::Rewarded).show = {{AdEvent::DisplayFailed}};
    EXPECT_EQ(Watch(), "nothing ");
    EXPECT_TRUE(ads->CanShowRewardedAds()); // the next one is there
}

TEST_F(AdsManagerTest, ANewcomerWhoAsksForOneNeedNotWaitForTheNextStart) {
    Ads::Reset();
    Ads::ScriptFor(AdKind::Rewarded).load = {{AdEvent::Loaded, 0.1f}};
    EXPECT_EQ(Watch(), "rewarded ");
    Ads::Reset();
    Ads::ScriptFor(AdKind::Rewarded).load = {{AdEvent::LoadFailed, 0.1f}};
    EXPECT_EQ(Watch(), "nothing ");
}

TEST_F(AdsManagerTest, BetweenScreensTheyKeepTheirDistanceAndNeverHoldUpTheGame) {
    int went = 0;
    const auto go = [&] {
        ads->ShowInterstitialAd([&went] { ++went; });
        return went;
    };
    EXPECT_EQ(go(), 1); // none so early in a run
    Pass(121);
    EXPECT_EQ(go(), 1);
    Pass(4);
    EXPECT_EQ(went, 2);
    Pass(100);
    EXPECT_EQ(go(), 3);
    Pass(20);
    ads->canShowAdsToThisUser = false;
    EXPECT_EQ(go(), 4);
    ads->canShowAdsToThisUser = true;
    Ads::ScriptFor(AdKind::Interstitial).show = {{AdEvent::DisplayFailed}};
    EXPECT_EQ(go(), 4);
    Pass(1);
    EXPECT_EQ(went, 5);
    Pass(130);
    EXPECT_EQ(go(), 6); // two were shown
}

TEST_F(AdsManagerTest, FailedLoadsAreTriedAgainLessAndLessOften) {
    Ads::ScriptFor(AdKind::Rewarded).load = {{AdEvent::LoadFailed, 0}};
    ads->LoadRewardedAd();
    EXPECT_FALSE(ads->CanShowRewardedAds());
    for (const auto& [seconds, count] : {std::pair{2.5f, 2}, {4.0f, 3}, {8.0f, 4}, {16.0f, 5}}) {
        Pass(seconds);
        EXPECT_EQ(loads, count) << seconds;
    }
    Ads::ScriptFor(AdKind::Rewarded).load = {{AdEvent::Loaded, 0}};
    Pass(34);
    EXPECT_EQ(loads, 6);
    EXPECT_TRUE(ads->CanShowRewardedAds());
}

} // namespace zento
