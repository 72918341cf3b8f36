#include "engine/ui/UiRect.h"
#include "game/rewards/DailyLoginRewards.h"
#include "game/rewards/PlayerLevelUpgrade.h"
#include "game/rewards/SpinWheelScreen.h"
#include "tests/support/EconomyWorld.h"

namespace zento {

class RewardsTest : public EconomyWorld {
public:
    RewardsTest() : EconomyWorld({"SpinWheelPopup", "DailyLoginRewards", "PlayerLevelUpgrade", "CoinAnimationScreen"}) {}

    static constexpr float initialBalance = 1000;                   // ZC of a new player
    static constexpr float prizeOfSlot0 = 250, prizeOfSlot3 = 1000; // ZC; see content/source/rewards/wheel.json

    // ---- the spin wheel ----
    static inline const std::string wheelPath = "SpinWheelPopup/Body/Content/Wheel";

    // Opens the wheel. The next spin stops at this slot.
    SpinWheelScreen* OpenWheel(int winningSlot) {
        Post("/admin/account", {{"slot", std::to_string(winningSlot)}});
        ScreensManager::instance->ShowScreen(ScreenName::SpinWheelPopup);
        return StepUntilWheelAppears() ? FindScreen<SpinWheelScreen>(ScreenName::SpinWheelPopup) : nullptr;
    }
    bool IsWheelShown() const { return Find(wheelPath)->IsActiveSelf(); }
    bool StepUntilWheelAppears() const {
        return StepUntil([this] { return IsWheelShown(); }, 20);
    }
    bool StepUntilWheelDisappears() const {
        return StepUntil([this] { return !IsWheelShown(); }, 20);
    }
    // The backend pays the next prize, but its reply is lost.
    void LoseReplyToNextSpin() { backend.AddFault({{"path", "/api/update_wheel_result"}, {"cutAfter", "10"}}); }

    // ---- the daily gifts ----
    // Opens the daily gifts and claims today's gift, which has these fields.
    bool OpenAndClaimGift(const Value::Members& gift) {
        Value dailyRewards = gift;
        dailyRewards.Set("claim", "Y");
        dailyRewards.Set("show_ad", "N");
        dailyRewards.Set("data", ParseJson(R"([{"r_status": 2}])").value); // today
        const std::string reply = WriteJson(Value::Members{{"daily_rewards", dailyRewards}});
        backend.AddFault({{"path", "/api/get_dailyrewards"}, {"reply", reply}});
        ScreensManager::instance->ShowScreen(ScreenName::DailyLoginRewards);
        if (!StepUntil([&] { return !HasCloseButton(); }, 20)) return false;
        FindScreen<DailyLoginRewards>(ScreenName::DailyLoginRewards)->OnClick_ClaimBtnAction();
        return true;
    }
    // While there is a gift to claim, the screen has no close button.
    bool HasCloseButton() const { return Find("DailyLoginRewards/Body/Close")->IsActiveSelf(); }
};

TEST_F(RewardsTest, WheelStopsAtTheDrawnSlotAndPaysOnceIfTheReplyIsLost) {
    constexpr int winningSlot = 3;
    SpinWheelScreen* screen = OpenWheel(winningSlot);
    ASSERT_TRUE(screen);
    LoseReplyToNextSpin();
    screen->Spin();
    screen->Spin(); // a second press must do nothing
    ASSERT_TRUE(StepUntilMessageBoxOpens(fastFrameLength));
    constexpr float degreesPerSlot = 45;
    constexpr float maxDistanceFromCentre = 17; // degrees; the wheel stops at a random position within the slot
    EXPECT_NEAR(Find(wheelPath + "/Turning")->transform.LocalEuler().z, winningSlot * degreesPerSlot, maxDistanceFromCentre);
    ScreensManager::instance->ManualDeviceBack();
    EXPECT_TRUE(screen->isSpinning()) << "the player must not leave before the prize is paid";

    ASSERT_TRUE(RetryAfterError());
    ASSERT_TRUE(StepUntil([&] { return !screen->isSpinning(); }, 20, fastFrameLength));
    EXPECT_EQ(data->profileDetails->ut_balance, initialBalance + prizeOfSlot3);
    EXPECT_EQ(backend.RequestCount("/api/update_wheel_result"), 2);

    // The backend must have paid once, too.
    bool isRefreshed = false;
    NetworkManager::instance->RefreshPlayerUT([&](bool) { isRefreshed = true; });
    ASSERT_TRUE(StepUntil([&] { return isRefreshed; }));
    EXPECT_EQ(data->profileDetails->ut_balance, initialBalance + prizeOfSlot3);

    // When the player returns from opening a crate, the wheel must reload, but stay visible.
    const int requestCount = backend.RequestCount("/api/get_wheel_data");
    screen->ShowAgain(ScreenName::CrateRewardScreen);
    EXPECT_TRUE(IsWheelShown());
    EXPECT_TRUE(StepUntil([&] { return backend.RequestCount("/api/get_wheel_data") > requestCount; }));
}

TEST_F(RewardsTest, WheelPrizeIsAddedEvenIfTheReplyIsLostAndThePlayerDoesNotRetry) {
    SpinWheelScreen* screen = OpenWheel(0);
    ASSERT_TRUE(screen);
    LoseReplyToNextSpin();
    screen->Spin();
    ASSERT_TRUE(StepUntilMessageBoxOpens(fastFrameLength));
    Step(40); // the message box slides in
    PopupManager::instance->OnClick_No();
    EXPECT_TRUE(StepUntil([&] { return data->profileDetails->ut_balance == initialBalance + prizeOfSlot0; }, 20));
}

TEST_F(RewardsTest, RefusedSpinPaysNothingAndReloadsTheWheel) {
    SpinWheelScreen* screen = OpenWheel(0);
    ASSERT_TRUE(screen);
    backend.AddFault({{"path", "/api/update_wheel_result"}, {"reply", R"({"response_code": 0, "msg": "Too late"})"}});
    data->profileDetails->UpdatePlayerUt(initialBalance);
    screen->Spin();
    ASSERT_TRUE(StepUntilMessageBoxOpens(fastFrameLength));
    EXPECT_FALSE(screen->isSpinning());
    EXPECT_NE(ScreensManager::instance->currentScreen, ScreenName::CoinAnimationScreen);
    EXPECT_TRUE(StepUntil([&] { return backend.RequestCount("/api/get_wheel_data") == 2; })) << "the wheel wasn't reloaded";
    EXPECT_EQ(data->profileDetails->ut_balance, initialBalance);
}

TEST_F(RewardsTest, WheelIsHiddenWhileItIsNotAvailable) {
    SpinWheelScreen* screen = OpenWheel(0);
    ASSERT_TRUE(screen);
    backend.AddFault({{"path", "/api/get_wheel_data"}, {"reply", R"({"free": {"c_s_iap": "N"}, "info": "Closed"})"}}); // only affects one request
    screen->OnClick_RefreshBtn();
    ASSERT_TRUE(StepUntilWheelDisappears());
    screen->OnClick_RefreshBtn();
    ASSERT_TRUE(StepUntilWheelAppears());
}

TEST_F(RewardsTest, DailyGiftScreenCanBeClosedAfterEachKindOfCelebration) {
    constexpr int party = 1, stars = 3, unknownKind = 9;
    for (const int celebration : {party, stars, unknownKind}) {
        SCOPED_TRACE(celebration);
        backend.AddFault({{"path", "/api/claim_daily_rewards"}, {"reply", "{}"}});
        ASSERT_TRUE(OpenAndClaimGift({{"next_reward", 0}, {"animation_id", celebration}}));
        ASSERT_TRUE(StepUntil([&] { return HasCloseButton(); }, 20, fastFrameLength));

        ScreensManager::instance->ManualDeviceBack();
        ASSERT_TRUE(StepUntilScreenIs(ScreenName::MainMenu));
    }
}

// The game requests the balance while the backend is still answering the claim. The reply with the balance arrives first. "told_at" is the time at
// which the backend wrote a reply.
TEST_F(RewardsTest, DailyGiftIsAddedOnceEvenIfRepliesArriveInTheWrongOrder) {
    constexpr int gift = 500;                              // ZC
    constexpr int64_t balanceTime = 9'000'000'000'000'002; // later than any real reply
    const auto makeReply = [](int balance, int64_t time) {
        return WriteJson(Value::Members{{"coin_bal", Value::Members{{"zc_balance", balance}}}, {"told_at", time}});
    };
    for (const int64_t claimTime : {balanceTime - 1, balanceTime + 1}) {
        const std::string claimReply = makeReply(int(initialBalance), claimTime); // doesn't include the gift yet
        const std::string balanceReply = makeReply(int(initialBalance) + gift, balanceTime);
        backend.AddFault({{"path", "/api/claim_daily_rewards"}, {"delay", "500"}, {"reply", claimReply}});
        backend.AddFault({{"path", "/api/get_currentut"}, {"reply", balanceReply}});
        constexpr int zc = 1; // value of "r_type"
        ASSERT_TRUE(OpenAndClaimGift({{"animation_id", 0}, {"r_type", zc}, {"r_value", gift}}));
        NetworkManager::instance->RefreshBalancesInBackground();
        ASSERT_TRUE(StepUntil([&] { return HasCloseButton(); }, 20));
        EXPECT_EQ(data->profileDetails->ut_balance, initialBalance + gift) << claimTime;

        ASSERT_TRUE(StepUntilScreenIs(ScreenName::DailyLoginRewards, fastFrameLength)); // wait for the end of the coin animation
        ScreensManager::instance->ManualDeviceBack();
        ASSERT_TRUE(StepUntilScreenIs(ScreenName::MainMenu));
    }
}

TEST_F(RewardsTest, LevelIsShownDigitByDigit) {
    EXPECT_EQ(PlayerLevelUpgrade::SplitNumbers(0), std::vector<int>({0}));
    EXPECT_EQ(PlayerLevelUpgrade::SplitNumbers(1050), std::vector<int>({1, 0, 5, 0}));
}

TEST_F(RewardsTest, BackKeyClosesTheLevelCelebrationAndKeepsTheNewLevel) {
    data->current_level = 999;
    data->prev_maxXP = 500;
    data->current_maxXP = 1000;
    ScreensManager::instance->ShowScreen(ScreenName::PlayerLevelUpgradeScreen);
    Step(10); // the celebration has begun
    ScreensManager::instance->ManualDeviceBack();
    ScreensManager::instance->ManualDeviceBack(); // a second press must not raise the level again
    ASSERT_TRUE(StepUntilScreenIs(ScreenName::MainMenu, fastFrameLength));
    EXPECT_EQ(data->current_level, 1000);
    EXPECT_EQ(data->prev_maxXP, data->current_maxXP);
}

} // namespace zento
