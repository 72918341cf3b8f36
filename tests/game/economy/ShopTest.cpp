#include "engine/ui/Label.h"
#include "engine/ui/Selectable.h"
#include "game/core/ui/CustomButton.h"
#include "game/economy/AdsManager.h"
#include "game/economy/ShopItemsParent.h"
#include "tests/game/economy/EconomyTest.h"

namespace zento {

class ShopTest : public EconomyTest {
public:
    ShopTest() : EconomyTest({"ShopScreen"}) {}

    SceneObject* Find(const std::string& path) { return screens->Find("ShopScreen/" + path); }
    std::string TextOf(const std::string& path) { return Find(path) ? Find(path)->Get<Label>()->Text() : "-"; }
    bool OpenShop() {
        ScreensManager::instance->ShowScreen(ScreenName::ShopScreen);
        return StepUntil([&] { return Find("Sections/Viewport/Row/emptyGO"); }, 20);
    }
};

TEST_F(ShopTest, WhatIsBoughtOverABrokenLineIsPaidOnce) {
    ASSERT_TRUE(OpenShop());
    EXPECT_EQ(TextOf("Balances/ZC/Amount"), "1000 ZC");
    backend.Fault({{"path", "/api/validate_inapp_purchase"}, {"cutAfter", "10"}}); // it is bought, and the answer gets lost
    Find("Sections/Viewport/Row/Crates/crate_0/Price")->Get<CustomButton>()->OnClick();
    ASSERT_TRUE(PressRetry());
    ASSERT_TRUE(StepUntil([&] { return ScreensManager::instance->currentScreen == ScreenName::CrateRewardScreen; }, 20));
    const ProfileDetails& profile = *data->profileDetails;
    const bool hasZc = profile.li_balance == 10; // else the crate held LI
    EXPECT_EQ(profile.ut_balance > 100, hasZc);
    EXPECT_GE(profile.ut_balance, 100); // of 1000, 900 were taken
    EXPECT_EQ(backend.RequestCount("/api/validate_inapp_purchase"), 2);
}

TEST_F(ShopTest, TheNextRewardOpensWhenItsAdvertisementIsThere) {
    Ads::Reset();
    Ads::ScriptFor(AdKind::Rewarded).load = {{AdEvent::Loaded, 30}};
    data->adsSettings = {.enable_ads = true, .max_rewarded_ads = 1};
    AdsManager& ads = World::CreateObject("Ads").Add<AdsManager>();
    Step();
    ads.InitializeAdSdk();
    ASSERT_TRUE(OpenShop());
    PopupManager& box = *PopupManager::instance;
    const auto row = [&](const std::string& path) { return Find("Sections/Viewport/Row/FreeCoins/" + path); };
    const auto isOpen = [&](const std::string& name) { return !row(name + "/Blocker")->IsActiveSelf(); };
    const auto press = [&](const std::string& name) {
        Step(40);
        row(name + "/Free")->Get<CustomButton>()->OnClick();
    };
    ASSERT_TRUE(StepUntil([&] { return isOpen("free_1"); }, 20, 0.05f));
    press("free_1");
    ASSERT_TRUE(StepUntil([&] { return box.isActive(); }, 20)) << "You got ...";
    EXPECT_FALSE(isOpen("free_1") || isOpen("free_2"));
    EXPECT_FALSE(row("free_1/Free")->Get<CustomButton>()->isInteractable);
    Step(40);
    box.OnClick_Yes();
    ASSERT_TRUE(StepUntil([&] { return isOpen("free_2"); }, 20, 0.05f));
    press("free_2"); // there are no more in this run
    EXPECT_TRUE(StepUntil([&] { return box.isActive(); }, 20));
    EXPECT_EQ(backend.RequestCount("/api/validate_inapp_purchase"), 1);
    Ads::Reset();
}

TEST_F(ShopTest, AStoreWithoutTimeLeftIsNotAskedForAgainAndAgain) {
    backend.Fault({{"path", "/api/get_store_data"}, {"times", "0"}, {"reply", R"({"shop": [
        {"id": 4, "card_title": "A", "layout_type": "BANNER", "c_s_time": "Y", "time": {"i_d": "N", "r_time": "0"}, "data": []},
        {"id": 5, "card_title": "B", "layout_type": "GRID", "c_s_time": "Y", "time": {"i_d": "Y", "r_time": "3 days"}, "data": []},
        {"id": 6, "layout_type": "UNKNOWN"}]})"}});
    ASSERT_TRUE(OpenShop());
    Step(50, 0.1f);
    EXPECT_EQ(backend.RequestCount("/api/get_store_data"), 1);
    EXPECT_EQ(TextOf("Sections/Viewport/Row/Products/TitleBg/Timer/Text"), "[Resets in 3 days]");
    EXPECT_EQ(Find("Tabs")->ChildCount(), 0);
}

TEST_F(ShopTest, TheWalletOffersWhatWasEarned) {
    SceneObject* panel = Template::Load("ui/shop/QpBalance.json")->Instantiate(screens);
    ShopItemsParent& wallet = *panel->Get<ShopItemsParent>();
    const auto usable = [&] {
        std::string text;
        for (const char* name : {"Less", "More", "Submit"}) text += panel->Find(std::string("Body/") + name)->Get<Button>()->IsInteractable() ? name[0] : '-';
        return text;
    };
    std::string sent;
    const struct {
        float earned;
        const char *first, *afterMore;
    } cases[] = {{9999.5f, "---", ""}, {10000, "--S", ""}, {10050, "-MS", "L-S"}, {10300, "-MS", "LMS"}};
    for (const auto& [earned, first, afterMore] : cases) {
        data->profileDetails->earnedQp_balance = earned;
        wallet.WalletTransferInit("", "", "", "", {}, 0, 6, [&](int, int, const ShopData&, const std::string& amount) { sent = amount; });
        EXPECT_EQ(usable(), first) << earned;
        if (!*afterMore) continue;
        wallet.OnClickQPAmount(true);
        EXPECT_EQ(usable(), afterMore) << earned;
        panel->Find("Body/Submit")->Get<CustomButton>()->onClick.Raise();
        EXPECT_EQ(sent, "10100");
        EXPECT_EQ(usable(), "-MS");
    }
}

} // namespace zento
