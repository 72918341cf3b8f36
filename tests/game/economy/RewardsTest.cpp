/*
 * Tests the spin wheel, the daily gifts and the level celebration, mostly when something goes
 * wrong: answers get lost, refused, delayed or overtaken by newer ones. Each test prepares the
 * account or the next answers, opens the screen and steps the world until it settles. The checks
 * then are that a prize counts exactly once, that the shown balance agrees with the backend, and
 * that the player can always get back to the menu.
 */
#include "engine/ui/UiRect.h"
#include "game/economy/DailyLoginRewards.h"
#include "game/economy/PlayerLevelUpgrade.h"
#include "game/economy/SpinWheelScreen.h"
#include "tests/game/economy/EconomyTest.h"

namespace zento {

class RewardsTest : public EconomyTest {
public:
    // The coin animation is included because prizes in coins are celebrated on that screen.
    RewardsTest() : EconomyTest({"SpinWheelPopup", "DailyLoginRewards", "PlayerLevelUpgrade", "CoinAnimationScreen"}) {}

    SceneObject* Find(const std::string& path) { return screens->Find(path); }
};

TEST_F(RewardsTest, TheWheelStopsAtTheDrawnSlotAndPaysOnceOverABrokenLine) {
    Post("/admin/account", {{"slot", "3"}});
    ScreensManager::instance->ShowScreen(ScreenName::SpinWheelPopup);
    const std::string wheel = "SpinWheelPopup/Body/Content/Wheel";
    ASSERT_TRUE(StepUntil([&] { return Find(wheel)->IsActiveSelf(); }, 20));
    backend.Fault({{"path", "/api/update_wheel_result"}, {"cutAfter", "10"}}); // it is paid, and the answer gets lost
    auto* screen = FindScreen<SpinWheelScreen>(ScreenName::SpinWheelPopup);
    screen->Spin();
    // The second call must do nothing while the wheel is turning. The request count below would
    // show another spin.
    screen->Spin();
    ASSERT_TRUE(StepUntil([&] { return PopupManager::instance->isActive(); }, 30, 0.05f));
    // Slot 3 at 135 degrees means 45 degrees for each slot, counted from 0. A deviation of 17 is
    // less than half a slot, so the neighbours at 90 and 180 degrees would fail.
    EXPECT_NEAR(Find(wheel + "/Turning")->transform.LocalEuler().z, 135, 17);
    // The back key must not end a spin whose result is still open.
    ScreensManager::instance->ManualDeviceBack();
    EXPECT_TRUE(screen->isSpinning());
    ASSERT_TRUE(PressRetry());
    ASSERT_TRUE(StepUntil([&] { return !screen->isSpinning(); }, 20, 0.05f));
    EXPECT_EQ(data->profileDetails->ut_balance, 2000);
    // The lost answer and the retry make two requests. The backend must recognise the second as
    // the same spin, or it would pay twice.
    EXPECT_EQ(backend.RequestCount("/api/update_wheel_result"), 2);
    bool isAnswered = false;
    // Asks the backend for its own balance, because the local value alone wouldn't reveal a second
    // payment.
    NetworkManager::instance->RefreshPlayerUT([&](bool) { isAnswered = true; });
    ASSERT_TRUE(StepUntil([&] { return isAnswered; }));
    EXPECT_EQ(data->profileDetails->ut_balance, 2000) << "as the backend has it";

    screen->ShowAgain(ScreenName::CrateRewardScreen);
    EXPECT_FALSE(Find(wheel)->IsActiveSelf());
    EXPECT_TRUE(StepUntil([&] { return Find(wheel)->IsActiveSelf(); }, 20)) << "it comes again after a crate";
}

TEST_F(RewardsTest, APrizeIsSeenThoughItsAnswerWasGivenUp) {
    Post("/admin/account", {{"slot", "0"}});
    ScreensManager::instance->ShowScreen(ScreenName::SpinWheelPopup);
    auto* screen = FindScreen<SpinWheelScreen>(ScreenName::SpinWheelPopup);
    ASSERT_TRUE(StepUntil([&] { return Find("SpinWheelPopup/Body/Content/Wheel")->IsActiveSelf(); }, 20));
    backend.Fault({{"path", "/api/update_wheel_result"}, {"cutAfter", "10"}});
    screen->Spin();
    ASSERT_TRUE(StepUntil([&] { return PopupManager::instance->isActive(); }, 30, 0.05f));
    Step(40);
    // The player declines the retry, but the backend has already paid. The new balance must
    // therefore arrive by another way than the lost answer.
    PopupManager::instance->OnClick_No();
    EXPECT_TRUE(StepUntil([&] { return data->profileDetails->ut_balance == 1250; }, 20));
}

TEST_F(RewardsTest, ARefusedSpinIsNoWin) {
    const std::string wheel = "SpinWheelPopup/Body/Content/Wheel";
    Post("/admin/account", {{"slot", "0"}});
    ScreensManager::instance->ShowScreen(ScreenName::SpinWheelPopup);
    auto* screen = FindScreen<SpinWheelScreen>(ScreenName::SpinWheelPopup);
    ASSERT_TRUE(StepUntil([&] { return Find(wheel)->IsActiveSelf(); }, 20));
    // A reply without wheel data hides the wheel. It applies to one request, so the next refresh
    // brings the wheel back.
    backend.Fault({{"path", "/api/get_wheel_data"}, {"reply", R"({"free": {"c_s_iap": "N"}, "info": "Closed"})"}});
    screen->OnClick_RefreshBtn();
    ASSERT_TRUE(StepUntil([&] { return !Find(wheel)->IsActiveSelf(); }, 20));
    screen->OnClick_RefreshBtn();
    ASSERT_TRUE(StepUntil([&] { return Find(wheel)->IsActiveSelf(); }, 20)) << "it is there again";
    backend.Fault({{"path", "/api/update_wheel_result"}, {"reply", R"({"response_code": 0, "msg": "Too late"})"}});
    // Sets a known balance, so that any win credited by mistake would show.
    data->profileDetails->UpdatePlayerUt(1000);
    screen->Spin();
    ASSERT_TRUE(StepUntil([&] { return PopupManager::instance->isActive(); }, 30, 0.05f));
    EXPECT_FALSE(screen->isSpinning());
    EXPECT_NE(ScreensManager::instance->currentScreen, ScreenName::CoinAnimationScreen);
    // The four requests are the opening of the screen, the two refreshes and one more after the
    // refusal, which fetches the current state.
    EXPECT_TRUE(StepUntil([&] { return backend.RequestCount("/api/get_wheel_data") == 4; })) << "what there is now";
    EXPECT_EQ(data->profileDetails->ut_balance, 1000);
}

TEST_F(RewardsTest, AGiftIsNoTrapWhateverItsCelebration) {
    // The rounds differ only in the animation_id of the reply. Whichever celebration is chosen,
    // the close button must come back after the claim, even though the reply to the claim is
    // empty.
    for (const char* look : {"1", "3", "9"}) {
        backend.Fault({{"path", "/api/get_dailyrewards"},
                       {"reply", R"({"daily_rewards": {"claim": "Y", "show_ad": "N", "next_reward": 0, "animation_id": )" + std::string(look) +
                                     R"(, "data": [{"r_status": 2}]}})"}});
        backend.Fault({{"path", "/api/claim_daily_rewards"}, {"reply", "{}"}});
        ScreensManager::instance->ShowScreen(ScreenName::DailyLoginRewards);
        SceneObject* close = Find("DailyLoginRewards/Body/Close");
        // The close button is hidden as long as a gift is waiting, so claiming is the way out.
        ASSERT_TRUE(StepUntil([&] { return !close->IsActiveSelf(); }, 20)) << look;
        FindScreen<DailyLoginRewards>(ScreenName::DailyLoginRewards)->OnClick_ClaimBtnAction();
        ASSERT_TRUE(StepUntil([&] { return close->IsActiveSelf(); }, 20, 0.05f)) << look;
        ScreensManager::instance->ManualDeviceBack();
        ASSERT_TRUE(StepUntil([&] { return ScreensManager::instance->currentScreen == ScreenName::MainMenu; }, 20)) << look;
    }
}

TEST_F(RewardsTest, AGiftCountsOnceAlsoWhenNewerWordCameFirst) {
    // The claim's answer is older than the refresh in the first round (1 before 2 in the last
    // digit) and newer in the second (3 after 2). All three numbers are below 2^53, so they stay
    // distinct even as doubles.
    for (const char* toldAt : {"9000000000000001", "9000000000000003"}) {
        backend.Fault(
            {{"path", "/api/get_dailyrewards"},
             {"reply", R"({"daily_rewards": {"claim": "Y", "show_ad": "N", "animation_id": 0, "r_type": 1, "r_value": 500, "data": [{"r_status": 2}]}})"}});
        const std::string before = R"({"coin_bal": {"zc_balance": 1000}, "told_at": )" + std::string(toldAt) + "}";
        // This answer still has the balance without the gift, and its delay lets the refresh below
        // overtake it.
        backend.Fault({{"path", "/api/claim_daily_rewards"}, {"delay", "500"}, {"reply", before}});
        backend.Fault({{"path", "/api/get_currentut"}, {"reply", R"({"coin_bal": {"zc_balance": 1500}, "told_at": 9000000000000002})"}});
        ScreensManager::instance->ShowScreen(ScreenName::DailyLoginRewards);
        SceneObject* close = Find("DailyLoginRewards/Body/Close");
        ASSERT_TRUE(StepUntil([&] { return !close->IsActiveSelf(); }, 20));
        FindScreen<DailyLoginRewards>(ScreenName::DailyLoginRewards)->OnClick_ClaimBtnAction();
        NetworkManager::instance->RefreshBalancesInBackground();
        ASSERT_TRUE(StepUntil([&] { return close->IsActiveSelf(); }, 20));
        // In the first round, the newer 1500 already contains the gift, and adding 500 again would
        // give 2000. In the second, the claim's 1000 is the latest word, and the gift makes it
        // 1500.
        EXPECT_EQ(data->profileDetails->ut_balance, 1500) << toldAt;
        // The coin animation has to lead back to this screen before the back key can close it.
        ASSERT_TRUE(StepUntil([&] { return ScreensManager::instance->currentScreen == ScreenName::DailyLoginRewards; }, 20, 0.05f));
        ScreensManager::instance->ManualDeviceBack();
        ASSERT_TRUE(StepUntil([&] { return ScreensManager::instance->currentScreen == ScreenName::MainMenu; }, 20));
    }
}

TEST_F(RewardsTest, TheBackKeyEndsACelebrationForGood) {
    // Digits come with the highest first. Zero still gives one digit, and zeros inside or at the
    // end of a number are kept.
    EXPECT_EQ(PlayerLevelUpgrade::SplitNumbers(0), std::vector<int>({0}));
    EXPECT_EQ(PlayerLevelUpgrade::SplitNumbers(1050), std::vector<int>({1, 0, 5, 0}));
    // The step from 999 to 1000 also adds a digit to the level.
    data->current_level = 999;
    data->prev_maxXP = 500;
    data->current_maxXP = 1000;
    ScreensManager::instance->ShowScreen(ScreenName::PlayerLevelUpgradeScreen);
    Step(10);
    ScreensManager::instance->ManualDeviceBack();
    // The second press comes while the first is still taking effect. The level must rise by one
    // all the same, not by two.
    ScreensManager::instance->ManualDeviceBack();
    ASSERT_TRUE(StepUntil([&] { return ScreensManager::instance->currentScreen == ScreenName::MainMenu; }, 20, 0.05f));
    EXPECT_EQ(data->current_level, 1000);
    // Equal values mean that the progress has been taken over, although the celebration was cut
    // short.
    EXPECT_EQ(data->prev_maxXP, data->current_maxXP);
}

} // namespace zento
