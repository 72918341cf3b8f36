/*
 * Runs the shop against the test backend and checks both what the player sees and how many
 * requests are sent. The shop tests script backend faults or advertisements, open the screen and
 * step frames until the result appears. The wallet test needs no shop screen: it loads the panel
 * on its own and passes a callback that records the submitted amount.
 */
#include "engine/ui/Label.h"
#include "engine/ui/Selectable.h"
#include "game/core/ui/CustomButton.h"
#include "game/economy/AdsManager.h"
#include "game/economy/ShopItemsParent.h"
#include "tests/game/economy/EconomyWorld.h"

namespace zento {

class ShopTest : public EconomyWorld {
public:
    ShopTest() : EconomyWorld({"ShopScreen"}) {}

    SceneObject* FindInShop(const std::string& path) const { return Find("ShopScreen/" + path); }
    // Returns "-" if there is no such label.
    std::string TextOf(const std::string& path) const {
        const SceneObject* label = FindInShop(path);
        return label ? label->Get<Label>()->Text() : "-";
    }
    bool OpenShop() {
        ScreensManager::instance->ShowScreen(ScreenName::ShopScreen);
        // The row may be filled some frames after the screen opens. Tests must assert the result,
        // because they then use objects in the row without a null check.
        return StepUntil([&] { return FindInShop("Sections/Viewport/Row/emptyGO"); }, 20);
    }
};

TEST_F(ShopTest, PurchaseIsPaidOnlyOnceIfTheReplyIsLost) {
    ASSERT_TRUE(OpenShop());
    EXPECT_EQ(TextOf("Balances/ZC/Amount"), "1000 ZC");

    backend.AddFault({{"path", "/api/validate_inapp_purchase"}, {"cutAfter", "10"}}); // the backend sells the crate, but its reply is lost
    FindInShop("Sections/Viewport/Row/Crates/crate_0/Price")->Get<CustomButton>()->OnClick();
    // The retry sends the purchase a second time, although the first one has already been paid:
    // 1000 - 900 = 100 ZC. The checks below allow for one payment only.
    ASSERT_TRUE(RetryAfterError());
    ASSERT_TRUE(StepUntilScreenIs(ScreenName::CrateRewardScreen));

    // The crate costs 900 ZC. It contains either ZC or LI.
    constexpr int balanceAfterPayment = 100;
    const ProfileDetails& profile = *data->profileDetails;
    const bool hasWonZc = profile.li_balance == 10; // the LI balance is unchanged
    // Both sides must agree. A prize of 50 ZC gives 150 ZC and leaves LI at 10, so both are true;
    // a prize of 5 LI leaves 100 ZC and makes LI 15, so both are false.
    EXPECT_EQ(profile.ut_balance > balanceAfterPayment, hasWonZc);
    EXPECT_GE(profile.ut_balance, balanceAfterPayment);
    EXPECT_EQ(backend.RequestCount("/api/validate_inapp_purchase"), 2);
}

TEST_F(ShopTest, NextFreeRewardOpensWhenItsAdvertisementHasLoaded) {
    // The reset at the end is skipped if an ASSERT fails, so this one makes sure that the test
    // doesn't start with an old script.
    Ads::Reset();
    Ads::ScriptFor(AdKind::Rewarded).load = {{AdEvent::Loaded, 30}};
    data->adsSettings = {.enable_ads = true, .max_rewarded_ads = 1};
    AdsManager& ads = World::CreateObject("Ads").Add<AdsManager>();
    Step();
    ads.InitializeAdSdk();
    ASSERT_TRUE(OpenShop());
    const auto findReward = [&](const std::string& path) { return FindInShop("Sections/Viewport/Row/FreeCoins/" + path); };
    const auto isOpen = [&](const std::string& reward) { return !findReward(reward + "/Blocker")->IsActiveSelf(); };
    const auto pressButtonOf = [&](const std::string& reward) {
        Step(40);
        findReward(reward + "/Free")->Get<CustomButton>()->OnClick();
    };

    ASSERT_TRUE(StepUntil([&] { return isOpen("free_1"); }, 20, fastFrameLength));
    pressButtonOf("free_1");
    ASSERT_TRUE(StepUntilMessageBoxOpens()); // the message about the reward
    // The claimed reward is locked again, and the next one must not open while the message is
    // still shown.
    EXPECT_FALSE(isOpen("free_1") || isOpen("free_2"));
    EXPECT_FALSE(findReward("free_1/Free")->Get<CustomButton>()->isInteractable);
    Step(40);
    PopupManager::instance->OnClick_Yes();

    ASSERT_TRUE(StepUntil([&] { return isOpen("free_2"); }, 20, fastFrameLength));
    pressButtonOf("free_2"); // max_rewarded_ads only allows one advertisement, so a message says that there is none
    EXPECT_TRUE(StepUntilMessageBoxOpens());
    // This request belongs to free_1. Pressing free_2 without an advertisement must not claim
    // anything.
    EXPECT_EQ(backend.RequestCount("/api/validate_inapp_purchase"), 1);
    Ads::Reset();
}

TEST_F(ShopTest, ShopIsNotRequestedAgainAndAgainWhenASectionHasNoTimeLeft) {
    const std::string shopData = R"({"shop": [
        {"id": 4, "card_title": "A", "layout_type": "BANNER", "c_s_time": "Y", "time": {"i_d": "N", "r_time": "0"}, "data": []},
        {"id": 5, "card_title": "B", "layout_type": "GRID", "c_s_time": "Y", "time": {"i_d": "Y", "r_time": "3 days"}, "data": []},
        {"id": 6, "layout_type": "UNKNOWN"}]})";
    backend.AddFault({{"path", "/api/get_store_data"}, {"times", "0"}, {"reply", shopData}});
    ASSERT_TRUE(OpenShop());
    // 50 frames of 0.1 s are 5 s of game time, so repeated requests would show up in the count if
    // the section with "0" left kept asking for new data.
    Step(50, 0.1f);
    EXPECT_EQ(backend.RequestCount("/api/get_store_data"), 1);
    EXPECT_EQ(TextOf("Sections/Viewport/Row/Products/TitleBg/Timer/Text"), "[Resets in 3 days]");
    EXPECT_EQ(FindInShop("Tabs")->ChildCount(), 0);
}

TEST_F(ShopTest, WalletButtonsDependOnTheEarnedQp) {
    SceneObject* panel = Template::Load("ui/shop/QpBalance.json")->Instantiate(screens);
    ShopItemsParent& wallet = *panel->Get<ShopItemsParent>();
    // Returns the first letter of each enabled button, and "-" for the others: "LMS" if "Less", "More" and "Submit" are all enabled.
    const auto enabledButtons = [&] {
        std::string letters;
        for (const std::string name : {"Less", "More", "Submit"}) {
            const bool isEnabled = panel->Find("Body/" + name)->Get<Button>()->IsInteractable();
            letters += isEnabled ? name.front() : '-';
        }
        return letters;
    };
    std::string submittedAmount;
    const auto submit = [&](int, int, const ShopData&, const std::string& amount) { submittedAmount = amount; };

    // Submit becomes available at exactly 10000, and 9999.5 checks that the balance is not rounded
    // up to it. One press of "More" leads to 10100, as the submitted text shows: with 10050 earned
    // this is the last step, and with 10300 another one is possible.
    const struct {
        float earnedQp;
        std::string buttonsAtFirst;
        std::string buttonsAfterMore; // after pressing "More"; empty if the button is disabled
    } cases[] = {
        {9999.5f, "---", ""},
        {10000, "--S", ""},
        {10050, "-MS", "L-S"},
        {10300, "-MS", "LMS"},
    };
    for (const auto& test : cases) {
        data->profileDetails->earnedQp_balance = test.earnedQp;
        wallet.WalletTransferInit("", "", "", "", {}, 0, 6, submit);
        EXPECT_EQ(enabledButtons(), test.buttonsAtFirst) << test.earnedQp;
        if (test.buttonsAfterMore.empty()) continue;

        wallet.OnClickQPAmount(true);
        EXPECT_EQ(enabledButtons(), test.buttonsAfterMore) << test.earnedQp;
        panel->Find("Body/Submit")->Get<CustomButton>()->onClick.Raise();
        EXPECT_EQ(submittedAmount, "10100");
        // Submitting puts the amount back to its first value, so "Less" is disabled again although
        // the earned balance was not changed here.
        EXPECT_EQ(enabledButtons(), "-MS");
    }
}

} // namespace zento
