#include "engine/math/Random.h"
#include "game/core/ui/ScreensManager.h"
#include "game/menus/PropsRotation.h"
#include "tests/support/TestWorld.h"

#include <set>

namespace zento {
namespace {

// Tests the plane, the birds and the balloons in the background of the main menu.
class LandingSetTest : public TestWorld {
public:
    ScreensManager& screens = World::CreateObject("Screens").Add<ScreensManager>();
    PropsRotation* props = nullptr;
    static constexpr int present = 0; // value of PropsRotation::spawnPlane, spawnBirds and spawnBalloons if these props exist

    LandingSetTest() {
        AssetFiles::SetBuiltInFolder("build/content/files");
        ScreensManager::instance = &screens;
        screens.currentScreen = ScreenName::MainMenu;
        if (const auto set = LoadAsset<Template>("sets/landing/set.json")) props = set->Instantiate()->Get<PropsRotation>();
    }
};

// Each kind of prop exists with a probability of 1/3, so the test tries many random numbers.
TEST_F(LandingSetTest, PropsAppearAtRandom) {
    ASSERT_TRUE(props);
    std::set<int> planeRoutes;
    std::set<size_t> balloonCounts;
    for (uint64_t seed = 0; seed < 200; ++seed) {
        Random::Seed(seed);
        props->InstantiateProps(); // also removes the previous props
        const bool shouldHavePlane = props->spawnPlane == present;
        const bool shouldHaveBirds = props->spawnBirds == present;
        EXPECT_EQ(bool(props->_planes), shouldHavePlane);
        EXPECT_EQ(bool(props->_birds), shouldHaveBirds);

        // The last two planes only fly the third route, and no other planes do.
        constexpr int thirdRoute = 2;
        const int firstPlaneOfThirdRoute = int(props->planes.size()) - 2;
        if (props->planeIndex >= firstPlaneOfThirdRoute) {
            EXPECT_EQ(props->planePositionIndex, thirdRoute);
        } else {
            EXPECT_NE(props->planePositionIndex, thirdRoute);
        }
        planeRoutes.insert(props->planePositionIndex);

        // No two balloons have the same position.
        std::set<float> balloonPositions;
        for (const auto& balloon : props->_hotAirBalloons) balloonPositions.insert(balloon->transform.Position().x);
        const int expectedBalloonCount = props->spawnBalloons == present ? props->airBalloonCount : 0;
        EXPECT_EQ(props->_hotAirBalloons.size(), size_t(expectedBalloonCount));
        EXPECT_EQ(balloonPositions.size(), size_t(expectedBalloonCount));
        balloonCounts.insert(balloonPositions.size());
        Step();
    }
    EXPECT_EQ(planeRoutes.size(), 3u);
    EXPECT_EQ(balloonCounts, (std::set<size_t>{0, 2, 3, 4}));
}

TEST_F(LandingSetTest, PropsAreRemovedCompletely) {
    ASSERT_TRUE(props);
    const int initialChildCount = props->object.ChildCount();
    for (uint64_t seed = 0; seed < 200; seed += 2) {
        // The next call of InstantiateProps removes the props of this one.
        Random::Seed(seed);
        props->InstantiateProps();
        Step();

        Random::Seed(seed + 1);
        props->InstantiateProps();
        props->DestroyProps();
        EXPECT_FALSE(props->_planes || props->_birds || !props->_hotAirBalloons.empty());
        Step();
    }
    Step(2);
    EXPECT_EQ(props->object.ChildCount(), initialChildCount);
}

TEST_F(LandingSetTest, PlaneStopsBehindOtherScreensAndDisappearsAtTheEndOfItsRoute) {
    ASSERT_TRUE(props);
    constexpr float planeSpeed = 1000; // m/s
    props->planeSpeed = planeSpeed;
    do props->InstantiateProps(); // until there is a plane, which is random
    while (props->spawnPlane != present);
    const Ref<SceneObject> plane = props->_planes;
    const Vector3 startPosition = plane->transform.Position();

    screens.currentScreen = ScreenName::Settings;
    Step(5);
    EXPECT_EQ(plane->transform.Position(), startPosition);

    screens.currentScreen = ScreenName::MainMenu;
    Step(5); // 0.1 s
    EXPECT_NEAR(Distance(plane->transform.Position(), startPosition), planeSpeed * 0.1f, 25);
    Step(60); // 1.2 s; the plane has reached the end
    EXPECT_FALSE(plane);
    EXPECT_EQ(props->spawnPlane, -1);
    props->DestroyProps();
}

} // namespace
} // namespace zento
