/*
 * Plays three coin animations in a row, one for each currency, and checks what the player sees and
 * what the profile holds at fixed moments. Each animation opens its own screen over the main menu,
 * brings the balance to its new value and then leads back to the menu, where the next one starts.
 */
#include "engine/ui/Label.h"
#include "game/core/GameDataManager.h"
#include "game/core/GameManager.h"
#include "game/core/ui/ScreensManager.h"
#include "game/economy/CoinAnimationb.h"
#include "tests/support/Screens.h"

namespace zento {

class CoinAnimationTest : public TestWorld {};

TEST_F(CoinAnimationTest, CoinAnimationUpdatesTheBalanceAndReturnsToTheMenu) {
    AssetFiles::SetBuiltInFolder("build/content/files");
    World::CreateObject("Game").Add<GameManager>();
    GameDataManager& data = World::CreateObject("Data").Add<GameDataManager>();
    data.profileDetails = std::make_shared<ProfileDetails>();
    ProfileDetails& profile = *data.profileDetails;
    SceneObject* screens = MakeScreens({emptyMenu, "CoinAnimationScreen"});
    Step();
    ScreensManager::instance->ShowScreen(ScreenName::MainMenu);
    const SceneObject* coins = screens->Find("CoinAnimationScreen/Coins");
    const Label& balanceLabel = *screens->Find("CoinAnimationScreen/Counter/Balance/Amount")->Get<Label>();

    // The cases cover a gain, a loss that leaves a fraction, and a start from zero. The label
    // shows decimals only where there are some: 1050, but 12.5.
    const struct {
        CoinTypes type;
        float oldBalance, newBalance;
        const char* balanceText;
    } cases[] = {
        {CoinTypes::ZC, 1000, 1050, "1050 ZC"},
        {CoinTypes::LI, 20, 12.5f, "12.5 LI"},
        {CoinTypes::QP, 0, 3, "3 QP"},
    };
    const Vector3 start{100, 100, 0}, target{900, 500, 0};
    int callbackCount = 0;
    for (const auto& test : cases) {
        Action onDone; // only set for the first animation; the later ones must not call it again
        if (callbackCount == 0) onDone = [&callbackCount] { ++callbackCount; };
        ShowCoinAnimation(test.oldBalance, test.newBalance, start, target, test.type, onDone);
        // The screen is still open after 1 s, the balance is final after 2.05 s, and the menu is
        // back after 2.55 s.
        Step(20, 0.05f);
        EXPECT_EQ(ScreensManager::instance->currentScreen, ScreenName::CoinAnimationScreen);
        Step(21, 0.05f);
        EXPECT_EQ(balanceLabel.Text(), test.balanceText);
        EXPECT_EQ(BalanceOf(profile, test.type), test.newBalance);
        Step(10, 0.05f);
        EXPECT_EQ(ScreensManager::instance->currentScreen, ScreenName::MainMenu);
        EXPECT_EQ(coins->ChildCount(), 11); // each animation uses the same coins
    }
    // The animations for the other two currencies have left this balance alone.
    EXPECT_EQ(profile.ut_balance, 1050);
    EXPECT_EQ(callbackCount, 1);
    EXPECT_EQ(complaints, std::vector<std::string>());
}

} // namespace zento
