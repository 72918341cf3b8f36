#include "engine/math/Random.h"
#include "game/core/ui/ScreensManager.h"
#include "game/world/PropsRotation.h"
#include "tests/support/TestWorld.h"

#include <set>

namespace zento {
namespace {

// Tests the plane, the birds and the balloons in the background of the main menu.
class LandingSetTest : public TestWorld {
public:
    ScreensManager& screens = World::CreateObject("Screens").Add<ScreensManager>();
    PropsRotation* props = nullptr;

    LandingSetTest() {
        AssetFiles::SetBuiltInFolder("build/content/files");
        ScreensManager::instance = &screens;
        screens.currentScreen = ScreenName::MainMenu;
        if (const auto set = LoadAsset<Template>("sets/landing/set.json")) props = set->Instantiate()->Get<PropsRotation>();
    }
};

TEST_F(LandingSetTest, PropsAppearAtRandomAndAreRemovedCompletely) {
    ASSERT_TRUE(props);
    const int initialChildCount = props->object.ChildCount();
    std::set<int> planeRoutes;
    std::set<size_t> balloonCounts;
    for (uint64_t seed = 0; seed < 200; ++seed) {
        Random::Seed(seed);
        props->InstantiateProps();
        EXPECT_EQ(bool(props->_planes), props->spawnPlane == 0);
        EXPECT_EQ(bool(props->_birds), props->spawnBirds == 0);

        // The last two planes only fly the third route, and no other planes do.
        const bool isThirdRoute = props->planePositionIndex == 2;
        const bool isOneOfLastTwoPlanes = size_t(props->planeIndex) + 2 >= props->planes.size();
        EXPECT_EQ(isThirdRoute, isOneOfLastTwoPlanes);
        planeRoutes.insert(props->planePositionIndex);

        // No two balloons have the same position.
        std::set<float> balloonPositions;
        for (const auto& balloon : props->_hotAirBalloons) balloonPositions.insert(balloon->transform.Position().x);
        EXPECT_EQ(balloonPositions.size(), props->_hotAirBalloons.size());
        EXPECT_EQ(balloonPositions.size(), props->spawnBalloons == 0 ? size_t(props->airBalloonCount) : 0);
        balloonCounts.insert(balloonPositions.size());

        // If the props aren't destroyed here, the next call of InstantiateProps removes them.
        if (seed % 2 == 1) {
            props->DestroyProps();
            EXPECT_FALSE(props->_planes || props->_birds || !props->_hotAirBalloons.empty());
        }
        Step();
    }
    EXPECT_EQ(planeRoutes.size(), 3u);
    EXPECT_EQ(balloonCounts, (std::set<size_t>{0, 2, 3, 4}));

    props->DestroyProps();
    Step(2);
    EXPECT_EQ(props->object.ChildCount(), initialChildCount);
}

TEST_F(LandingSetTest, PlaneStopsBehindOtherScreensAndDisappearsAtTheEndOfItsRoute) {
    ASSERT_TRUE(props);
    props->planeSpeed = 1000;
    do props->InstantiateProps(); // until there is a plane, which is random
    while (props->spawnPlane != 0);
    const Ref<SceneObject> plane = props->_planes;
    const Vector3 startPosition = plane->transform.Position();

    screens.currentScreen = ScreenName::Settings;
    Step(5);
    EXPECT_EQ(plane->transform.Position(), startPosition);

    screens.currentScreen = ScreenName::MainMenu;
    Step(5);
    EXPECT_NEAR(Distance(plane->transform.Position(), startPosition), 100, 25);
    Step(60);
    EXPECT_FALSE(plane);
    EXPECT_EQ(props->spawnPlane, -1);
    props->DestroyProps();
}

} // namespace
} // namespace zento
