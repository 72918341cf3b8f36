#include "engine/ui/Label.h"
#include "game/core/GameDataManager.h"
#include "game/core/GameManager.h"
#include "game/core/ui/ScreensManager.h"
#include "game/economy/CoinAnimationb.h"
#include "tests/support/Screens.h"

namespace zento {

TEST_F(TestWorld, CoinsFlyToTheirBalance) {
    AssetFiles::SetBuiltInFolder("build/content/files");
    World::CreateObject("Game").Add<GameManager>();
    GameDataManager& data = World::CreateObject("Data").Add<GameDataManager>();
    data.profileDetails = std::make_shared<ProfileDetails>();
    ProfileDetails& profile = *data.profileDetails;
    SceneObject* screens = MakeScreens({emptyMenu, "CoinAnimationScreen"});
    Step();
    ScreensManager::instance->ShowScreen(ScreenName::MainMenu);
    const SceneObject* coins = screens->Find("CoinAnimationScreen/Coins");
    const Label& counter = *screens->Find("CoinAnimationScreen/Counter/Balance/Amount")->Get<Label>();

    const struct {
        CoinTypes kind;
        float from, to;
        const char* shown;
    } flights[] = {{CoinTypes::ZC, 1000, 1050, "1050 ZC"}, {CoinTypes::LI, 20, 12.5f, "12.5 LI"}, {CoinTypes::QP, 0, 3, "3 QP"}};
    int ended = 0;
    for (const auto& flight : flights) {
        ShowCoinAnimation(flight.from, flight.to, {100, 100, 0}, {900, 500, 0}, flight.kind, ended == 0 ? Action([&ended] { ++ended; }) : nullptr);
        Step(20, 0.05f);
        EXPECT_EQ(ScreensManager::instance->currentScreen, ScreenName::CoinAnimationScreen);
        Step(21, 0.05f);
        EXPECT_EQ(counter.Text(), flight.shown);
        EXPECT_EQ(BalanceOf(profile, flight.kind), flight.to);
        Step(10, 0.05f);
        EXPECT_EQ(ScreensManager::instance->currentScreen, ScreenName::MainMenu);
        EXPECT_EQ(coins->ChildCount(), 11); // the same ones fly again
    }
    EXPECT_EQ(profile.ut_balance, 1050);
    EXPECT_EQ(ended, 1);
    EXPECT_EQ(complaints, std::vector<std::string>());
}

} // namespace zento
