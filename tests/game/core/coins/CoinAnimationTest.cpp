/*
 * Plays coin animations in a small world with an empty menu and the animation screen, and compares
 * what the player sees with what the profile stores. Each test starts an animation through
 * ShowCoins and then moves time forward with Wait, so nothing happens between these calls. The
 * profile is shared with the GameDataManager, which lets the tests read the new balance directly.
 */
#include "engine/ui/Label.h"
#include "game/core/GameDataManager.h"
#include "game/core/GameManager.h"
#include "game/core/coins/CoinAnimationb.h"
#include "game/core/ui/ScreensManager.h"
#include "tests/support/Screens.h"

#include <cmath>

namespace zento {

class CoinAnimationTest : public TestWorld {
public:
    SceneObject* screens = nullptr; // parent of all screens
    std::shared_ptr<ProfileDetails> profile = std::make_shared<ProfileDetails>();

    void SetUp() override {
        AssetFiles::SetBuiltInFolder("build/content/files");
        World::CreateObject("Game").Add<GameManager>();
        GameDataManager& data = World::CreateObject("Data").Add<GameDataManager>();
        data.profileDetails = profile;
        screens = MakeScreens({emptyMenu, "CoinAnimationScreen"});
        Step();
        ScreensManager::instance->ShowScreen(ScreenName::MainMenu);
    }
    void TearDown() override { EXPECT_EQ(complaints, std::vector<std::string>()); }

    static void ShowCoins(float oldBalance, float newBalance, CoinTypes type, Action onDone = {}) {
        const Vector3 start{100, 100, 0}, target{900, 500, 0};
        ShowCoinAnimation(oldBalance, newBalance, start, target, type, std::move(onDone));
    }
    void Wait(float seconds) {
        constexpr float frameLength = 0.05f; // s
        // Rounding matters because 0.05 has no exact binary form: 1.05 / 0.05 may come out just
        // below 21, and truncation would then lose a frame.
        Step(int(std::round(seconds / frameLength)), frameLength);
    }
};

TEST_F(CoinAnimationTest, CoinAnimationUpdatesTheBalanceAndReturnsToTheMenu) {
    const SceneObject* coins = screens->Find("CoinAnimationScreen/Coins");
    const Label& balanceLabel = *screens->Find("CoinAnimationScreen/Counter/Balance/Amount")->Get<Label>();
    const struct {
        CoinTypes type;
        float oldBalance, newBalance;
        const char* balanceText;
    } cases[] = {
        {.type = CoinTypes::ZC, .oldBalance = 1000, .newBalance = 1050, .balanceText = "1050 ZC"},
        {.type = CoinTypes::LI, .oldBalance = 20, .newBalance = 12.5f, .balanceText = "12.5 LI"},
        {.type = CoinTypes::QP, .oldBalance = 0, .newBalance = 3, .balanceText = "3 QP"},
    };
    for (const auto& test : cases) {
        SCOPED_TRACE(test.balanceText);
        ShowCoins(test.oldBalance, test.newBalance, test.type);
        // After 20 frames the count is only half done, so the animation screen must still be open.
        Wait(1);
        EXPECT_EQ(ScreensManager::instance->currentScreen, ScreenName::CoinAnimationScreen);

        // This makes 41 frames or 2.05 s in total, one frame past the end of the count.
        Wait(1.05f); // counting takes 2 s
        EXPECT_EQ(balanceLabel.Text(), test.balanceText);
        EXPECT_EQ(BalanceOf(*profile, test.type), test.newBalance);

        Wait(0.5f);
        EXPECT_EQ(ScreensManager::instance->currentScreen, ScreenName::MainMenu);
        // Ten new copies per animation would give 21 children in the second case.
        EXPECT_EQ(coins->ChildCount(), 11) << "each animation must use the same ten coins, which are copies of the first child";
    }
    // The ZC case ran first and left 1050 here.
    EXPECT_EQ(profile->ut_balance, 1050) << "the other currencies must not change the balance of ZC";
}

TEST_F(CoinAnimationTest, CallbackIsOnlyCalledForItsOwnAnimation) {
    int callbackCount = 0;
    ShowCoins(1000, 1050, CoinTypes::ZC, [&callbackCount] { ++callbackCount; });
    Wait(2.55f); // until the animation is over
    // No callback is passed this time, so one kept from the first animation would raise the count
    // to 2.
    ShowCoins(20, 12.5f, CoinTypes::LI);
    Wait(2.55f);
    EXPECT_EQ(callbackCount, 1);
}

} // namespace zento
