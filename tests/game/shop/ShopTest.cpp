/*
 * Tests the shop screen and the panel for exchanging QP, with a test backend that can lose or
 * replace its replies. ShopTest opens the real screen, presses its buttons by their paths in the
 * scene, and compares balances, labels and the number of requests. A fault must be added before
 * the action that sends the request. QpWalletTest builds on the same fixture but creates the panel
 * on its own, without opening the shop.
 */
#include "engine/ui/Label.h"
#include "engine/ui/Selectable.h"
#include "game/core/ui/CustomButton.h"
#include "game/shop/AdsManager.h"
#include "game/shop/ShopItemsParent.h"
#include "tests/support/EconomyWorld.h"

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
        // Showing the screen doesn't fill the row at once. The object emptyGO serves as the sign
        // that the row has been built.
        return StepUntil([&] { return FindInShop("Sections/Viewport/Row/emptyGO"); }, 20);
    }
};

TEST_F(ShopTest, PurchaseIsPaidOnlyOnceIfTheReplyIsLost) {
    ASSERT_TRUE(OpenShop());
    EXPECT_EQ(TextOf("Balances/ZC/Amount"), "1000 ZC");

    backend.AddFault({{"path", "/api/validate_inapp_purchase"}, {"cutAfter", "10"}}); // the backend sells the crate, but its reply is lost
    FindInShop("Sections/Viewport/Row/Crates/crate_0/Price")->Get<CustomButton>()->OnClick();
    // Sends the same purchase again. The backend has to recognise it instead of selling a second
    // crate.
    ASSERT_TRUE(RetryAfterError());
    ASSERT_TRUE(StepUntilScreenIs(ScreenName::CrateRewardScreen));

    constexpr float balanceAfterPayment = 1000 - 900; // ZC; the crate costs 900 ZC
    constexpr float initialLi = 10;
    const ProfileDetails& profile = *data->profileDetails;
    // The crate may add ZC, so the exact balance isn't known. Paying twice would leave 1000 - 1800
    // = -800 ZC before the prize.
    EXPECT_GE(profile.ut_balance, balanceAfterPayment);
    const bool hasWonZc = profile.ut_balance > balanceAfterPayment;
    const bool hasWonLi = profile.li_balance != initialLi;
    // For two bools, "not equal" means that exactly one is true. Winning both or nothing fails.
    EXPECT_NE(hasWonZc, hasWonLi) << "the crate contains either ZC or LI";
    EXPECT_EQ(backend.RequestCount("/api/validate_inapp_purchase"), 2);
}

TEST_F(ShopTest, NextFreeRewardOpensWhenItsAdvertisementHasLoaded) {
    Ads::Reset();
    // The long delay leaves time to check below that the rewards are blocked while the next
    // advertisement is loading.
    Ads::ScriptFor(AdKind::Rewarded).load = {{.event = AdEvent::Loaded, .delay = 30}};
    // With a limit of 1, the first reward uses up the only advertisement.
    data->adsSettings = {.enable_ads = true, .max_rewarded_ads = 1};
    AdsManager& ads = World::CreateObject("Ads").Add<AdsManager>();
    Step();
    ads.InitializeAdSdk();
    ASSERT_TRUE(OpenShop());
    const auto findReward = [&](const std::string& path) { return FindInShop("Sections/Viewport/Row/FreeCoins/" + path); };
    // A reward counts as open when the object that covers it is inactive.
    const auto isOpen = [&](const std::string& reward) { return !findReward(reward + "/Blocker")->IsActiveSelf(); };
    const auto pressButtonOf = [&](const std::string& reward) {
        Step(40); // until the animations are over
        findReward(reward + "/Free")->Get<CustomButton>()->OnClick();
    };

    // The player gets the first reward. Both rewards are blocked until the next advertisement has loaded.
    ASSERT_TRUE(StepUntil([&] { return isOpen("free_1"); }, 20, fastFrameLength));
    pressButtonOf("free_1");
    ASSERT_TRUE(StepUntilMessageBoxOpens()); // the message about the reward
    EXPECT_FALSE(isOpen("free_1"));
    EXPECT_FALSE(isOpen("free_2"));
    // The button itself must be disabled too, not just covered.
    EXPECT_FALSE(findReward("free_1/Free")->Get<CustomButton>()->isInteractable);
    Step(40); // the message box slides in
    PopupManager::instance->OnClick_Yes();

    // max_rewarded_ads only allows one advertisement, so a message says that there is none for the second reward.
    ASSERT_TRUE(StepUntil([&] { return isOpen("free_2"); }, 20, fastFrameLength));
    pressButtonOf("free_2");
    EXPECT_TRUE(StepUntilMessageBoxOpens());
    // Only the first reward reached the backend. The second press ended with the message.
    EXPECT_EQ(backend.RequestCount("/api/validate_inapp_purchase"), 1);
    // The state of the ad service is static and this fixture doesn't reset it, so it would
    // otherwise remain for later tests.
    Ads::Reset();
}

TEST_F(ShopTest, ShopIsNotRequestedAgainAndAgainWhenASectionHasNoTimeLeft) {
    // Section 4 has no time left, which could make the shop reload at once. Section 5 has a time
    // that is already text, and section 6 has an unknown layout.
    const std::string shopData = R"({
        "shop": [
            {"id": 4, "card_title": "A", "layout_type": "BANNER", "c_s_time": "Y", "time": {"i_d": "N", "r_time": "0"}, "data": []},
            {"id": 5, "card_title": "B", "layout_type": "GRID", "c_s_time": "Y", "time": {"i_d": "Y", "r_time": "3 days"}, "data": []},
            {"id": 6, "layout_type": "UNKNOWN"}
        ]
    })";
    const std::string always = "0"; // for "times"
    // The reply must be the same each time. If the shop did reload, it would find the expired
    // section again, and the request count would keep growing.
    backend.AddFault({{"path", "/api/get_store_data"}, {"times", always}, {"reply", shopData}});
    ASSERT_TRUE(OpenShop());
    Step(50, 0.1f); // 5 s, long enough for several requests
    EXPECT_EQ(backend.RequestCount("/api/get_store_data"), 1);
    // The text from the backend is inserted unchanged, without being parsed as a number.
    EXPECT_EQ(TextOf("Sections/Viewport/Row/Products/TitleBg/Timer/Text"), "[Resets in 3 days]");
    // None of the three sections has any items, and none of them gets a tab.
    EXPECT_EQ(FindInShop("Tabs")->ChildCount(), 0);
}

// The panel of the shop where players exchange the QP that they have earned. At least 10000 QP are necessary.
class QpWalletTest : public ShopTest {
public:
    using Buttons = std::vector<std::string>;
    SceneObject* panel = nullptr;
    ShopItemsParent* wallet = nullptr;
    // Set by the callback of ShowWallet(). It stays empty until the player submits an amount.
    std::string submittedAmount;

    void SetUp() override {
        ShopTest::SetUp();
        panel = Template::Load("ui/shop/QpBalance.json")->Instantiate(screens);
        wallet = panel->Get<ShopItemsParent>();
    }
    void ShowWallet(float earnedQp) {
        // The balance must be set before WalletTransferInit(), because the state of the buttons
        // depends on it. The same panel can be initialised again with another balance.
        data->profileDetails->earnedQp_balance = earnedQp;
        const auto submit = [this](int, int, const ShopData&, const std::string& amount) { submittedAmount = amount; };
        wallet->WalletTransferInit("", "", "", "", {}, 0, 6, submit);
    }
    // The names are in a fixed order, so expected lists must also use the order Less, More,
    // Submit.
    Buttons EnabledButtons() const {
        Buttons enabledButtons;
        for (const std::string name : {"Less", "More", "Submit"}) {
            const bool isEnabled = panel->Find("Body/" + name)->Get<Button>()->IsInteractable();
            if (isEnabled) enabledButtons.push_back(name);
        }
        return enabledButtons;
    }
};

TEST_F(QpWalletTest, ButtonsDependOnTheEarnedQp) {
    const struct {
        float earnedQp;
        Buttons enabledButtons;
    } cases[] = {
        {.earnedQp = 9999.5f, .enabledButtons = {}},
        {.earnedQp = 10000, .enabledButtons = {"Submit"}},
        {.earnedQp = 10099, .enabledButtons = {"Submit"}},
        {.earnedQp = 10100, .enabledButtons = {"More", "Submit"}},
    };
    // The amount starts at the minimum of 10000, so "Less" is disabled in all cases. "More" needs
    // enough QP for a whole step: 10099 is too little for 10100. A balance of 9999.5 must not be
    // rounded up to the minimum.
    for (const auto& test : cases) {
        ShowWallet(test.earnedQp);
        EXPECT_EQ(EnabledButtons(), test.enabledButtons) << test.earnedQp;
    }
}

TEST_F(QpWalletTest, AmountChangesInStepsOf100Qp) {
    const struct {
        float earnedQp;
        Buttons enabledButtons; // after the amount was increased
    } cases[] = {
        {.earnedQp = 10150, .enabledButtons = {"Less", "Submit"}},
        {.earnedQp = 10300, .enabledButtons = {"Less", "More", "Submit"}},
    };
    for (const auto& test : cases) {
        SCOPED_TRACE(test.earnedQp);
        ShowWallet(test.earnedQp);
        constexpr bool isIncrease = true;
        wallet->OnClickQPAmount(isIncrease);
        // The amount is now 10100. The next step would be 10200, which is more than 10150 but less
        // than 10300, so only the second case still allows "More".
        EXPECT_EQ(EnabledButtons(), test.enabledButtons);

        panel->Find("Body/Submit")->Get<CustomButton>()->onClick.Raise();
        EXPECT_EQ(submittedAmount, "10100");
        // Both balances cover 10100, so after the reset "More" is enabled again even in the first
        // case, and "Less" is disabled.
        EXPECT_EQ(EnabledButtons(), (Buttons{"More", "Submit"})) << "the amount must be 10000 again";
    }
}

} // namespace zento
