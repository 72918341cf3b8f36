#include "engine/math/Random.h"
#include "game/core/ui/ScreensManager.h"
#include "game/world/PropsRotation.h"
#include "tests/support/TestWorld.h"

#include <set>

namespace zento {
namespace {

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
    size_t Shown() const { return size_t(bool(props->_planes)) + size_t(bool(props->_birds)) + props->_hotAirBalloons.size(); }
};

TEST_F(LandingSetTest, WhatFliesComesByChanceAndGoes) {
    ASSERT_TRUE(props);
    const int authored = props->object.ChildCount();
    std::set<int> ways;
    std::set<size_t> balloonCounts;
    for (uint64_t seed = 0; seed < 200; ++seed) {
        Random::Seed(seed);
        props->InstantiateProps();
        EXPECT_EQ(bool(props->_planes), props->spawnPlane == 0);
        EXPECT_EQ(bool(props->_birds), props->spawnBirds == 0);
        EXPECT_EQ(props->planePositionIndex == 2, size_t(props->planeIndex) + 2 >= props->planes.size());
        std::set<float> places;
        for (const auto& balloon : props->_hotAirBalloons) places.insert(balloon->transform.Position().x);
        EXPECT_EQ(places.size(), props->_hotAirBalloons.size());
        EXPECT_EQ(places.size(), props->spawnBalloons == 0 ? size_t(props->airBalloonCount) : 0);
        ways.insert(props->planePositionIndex);
        balloonCounts.insert(places.size());
        if (seed % 2) props->DestroyProps(); // else the next set-up clears up
        EXPECT_EQ(seed % 2 == 1 ? Shown() : 0, 0u);
        Step();
    }
    EXPECT_EQ(ways.size(), 3u);
    EXPECT_EQ(balloonCounts, (std::set<size_t>{0, 2, 3, 4}));
    props->DestroyProps();
    Step(2);
    EXPECT_EQ(props->object.ChildCount(), authored);
}

TEST_F(LandingSetTest, StandsStillBehindOtherScreensAndLosesThePlaneAtItsEnd) {
    ASSERT_TRUE(props);
    props->planeSpeed = 1000;
    do props->InstantiateProps();
    while (props->spawnPlane != 0);
    const Ref<SceneObject> plane = props->_planes;
    const Vector3 start = plane->transform.Position();
    screens.currentScreen = ScreenName::Settings;
    Step(5);
    EXPECT_EQ(plane->transform.Position(), start);
    screens.currentScreen = ScreenName::MainMenu;
    Step(5);
    EXPECT_NEAR(Distance(plane->transform.Position(), start), 100, 25);
    Step(60);
    EXPECT_FALSE(plane);
    EXPECT_EQ(props->spawnPlane, -1);
    props->DestroyProps();
}

} // namespace
} // namespace zento
