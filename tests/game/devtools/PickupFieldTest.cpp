/*
 * Checks that crowns and ammo crates react to the tag of the car that touches them. Each test
 * builds its handler from JSON and steps the world twice so that the pickups are there. It then
 * sends a temporary car through one of them or simulates a key press, and looks at what the
 * handler holds afterwards. One step lasts 0.02 s, and the durations here are counted in such
 * steps.
 */
#include "engine/input/Input.h"
#include "engine/physics/RigidBody.h"
#include "game/devtools/pickupfield/AmmoHandler.h"
#include "game/devtools/pickupfield/AmmoPickUp.h"
#include "game/devtools/pickupfield/CrownHandler.h"
#include "game/devtools/pickupfield/CrownPickUp.h"
#include "tests/support/TestWorld.h"

namespace zento {
namespace {

class PickupFieldTest : public TestWorld {
public:
    PickupFieldTest() { AssetFiles::SetBuiltInFolder("build/content/files"); }

    // Creates a car with this tag, drives it through a position and removes it.
    void DriveThrough(Vector3 position, const char* tag) {
        SceneObject& car = World::CreateObject("Car");
        car.tag = tag;
        // The car starts 4 m before the position and covers 20 m/s * 0.4 s = 8 m, so it ends 4 m
        // behind it. Any change of speed, distance or step count has to keep the position inside
        // this path.
        car.transform.SetPosition(position + Vector3{0, 0.5f, -4});
        car.Add<BoxCollider>();
        RigidBody& body = car.Add<RigidBody>();
        body.mass = 1500;
        // Free fall would take the car down about 0.8 m in 0.4 s, more than the 0.5 m by which it
        // is raised.
        body.usesGravity = false;
        body.SetVelocity({0, 0, 20});
        Step(20); // 0.4 s; the car has passed the position
        World::DestroyNow(&car);
    }

    // Returns a component that has placed 15 crowns: 6 with the first priority, 5 with the second, and 4 with the third.
    CrownHandler& PlaceCrowns() {
        constexpr const char* handlerJson = R"({
            "name": "Crowns",
            "components": [{"type": "CrownHandler", "crown": "Crown"}],
            "children": [{
                "name": "Crown",
                "active": false,
                "components": [{"type": "RigidBody", "usesGravity": false}, {"type": "BoxCollider"}, {"type": "CrownPickUp"}]
            }]
        })";
        const auto handlerTemplate = Template::FromJson(handlerJson, "test");
        CrownHandler& handler = *handlerTemplate->Instantiate()->Get<CrownHandler>();
        Step(2);
        return handler;
    }
    static std::vector<CrownPickUp*> FindCrowns(const CrownHandler& handler, CrownPriority priority) {
        std::vector<CrownPickUp*> crowns;
        for (CrownPickUp* crown : handler.object.GetAllInChildren<CrownPickUp>(false))
            if (crown->crownPriority == priority) crowns.push_back(crown);
        return crowns;
    }
};

TEST_F(PickupFieldTest, OnlyThePlayerCollectsCrownsAndFreesTheirPositions) {
    const CrownHandler& handler = PlaceCrowns();
    const std::vector<CrownPickUp*> crowns = FindCrowns(handler, CrownPriority::Second);
    // Taken before the first car drives, because the last check compares with it. The list above
    // also stays as it was, so its size still says 5 after a crown is gone.
    const size_t freePositionCount = handler.crownSet2.size();
    ASSERT_EQ(crowns.size(), 5u);

    DriveThrough(crowns.front()->transform.Position(), "Bot");
    EXPECT_EQ(FindCrowns(handler, CrownPriority::Second).size(), crowns.size());

    DriveThrough(crowns.back()->transform.Position(), "Player");
    EXPECT_EQ(FindCrowns(handler, CrownPriority::Second).size(), crowns.size() - 1);
    EXPECT_EQ(handler.crownSet2.size(), freePositionCount + 1);
}

TEST_F(PickupFieldTest, PressingCPlacesMoreCrownsUntilNoPositionIsFree) {
    const CrownHandler& handler = PlaceCrowns();
    EXPECT_EQ(FindCrowns(handler, CrownPriority::First).size(), 6u);
    EXPECT_EQ(FindCrowns(handler, CrownPriority::Third).size(), 4u);

    Input::SimulateKey("c", true);
    Step();
    Input::SimulateKey("c", false);

    // 6 of the 8 positions are taken at first, so the key press has just 2 left to fill.
    constexpr size_t firstPriorityPositions = 8; // in the asset "CrownPosition"
    EXPECT_EQ(FindCrowns(handler, CrownPriority::First).size(), firstPriorityPositions);
}

TEST_F(PickupFieldTest, CollectedAmmoCrateReappears) {
    constexpr const char* handlerJson = R"({
        "name": "Ammo",
        "components": [{"type": "AmmoHandler", "ammoLootBox": "sets/field/crate.json"}]
    })";
    const auto handlerTemplate = Template::FromJson(handlerJson, "test");
    const AmmoHandler& handler = *handlerTemplate->Instantiate()->Get<AmmoHandler>();
    Step(2);
    ASSERT_EQ(handler.ammoList.size(), 45u);
    const SceneObject& crate = *handler.ammoList[7]; // any crate
    // A crate counts as there only while it can be both touched and seen. Hiding it doesn't
    // destroy the object, so the reference remains usable through the whole test.
    const auto isCrateThere = [&] { return crate.Get<BoxCollider>()->IsEnabled() && crate.Get<MeshView>()->IsEnabled(); };

    DriveThrough(crate.transform.Position(), "Opponent");
    EXPECT_TRUE(isCrateThere());
    DriveThrough(crate.transform.Position(), "Player");
    EXPECT_FALSE(isCrateThere());
    // The 2.5 s start at the touch, about 0.2 s into the drive, so the check above comes well
    // before their end and the next one after it.
    Step(130); // 2.6 s; a collected crate is hidden for 2.5 s
    EXPECT_TRUE(isCrateThere());
}

} // namespace
} // namespace zento
