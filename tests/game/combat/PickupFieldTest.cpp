/*
 * Drives short-lived cars through crowns and ammo crates and checks who may collect them and what
 * happens to the places afterwards. The handlers come from small JSON templates and set out their
 * pickups in the first frames, so each test steps before it counts. DriveThrough supplies the
 * contact, and the tag of its car decides whether the pickup is taken.
 */
#include "engine/input/Input.h"
#include "engine/physics/RigidBody.h"
#include "game/combat/AmmoHandler.h"
#include "game/combat/AmmoPickUp.h"
#include "game/combat/CrownHandler.h"
#include "game/combat/CrownPickUp.h"
#include "tests/support/TestWorld.h"

namespace zento {
namespace {

class PickupFieldTest : public TestWorld {
public:
    PickupFieldTest() { AssetFiles::SetBuiltInFolder("build/content/files"); }

    // Creates a car with this tag, drives it through a position and removes it.
    void DriveThrough(Vector3 position, const char* tag) {
        // At 20 m/s the car reaches the position after 0.2 s. It needs no road because gravity is
        // off, and it is destroyed at once so that it can't touch anything later.
        SceneObject& car = World::CreateObject("Car");
        car.tag = tag;
        car.transform.SetPosition(position + Vector3{0, 0.5f, -4});
        car.Add<BoxCollider>();
        RigidBody& body = car.Add<RigidBody>();
        body.mass = 1500;
        body.usesGravity = false;
        body.SetVelocity({0, 0, 20});
        Step(20);
        World::DestroyNow(&car);
    }
};

TEST_F(PickupFieldTest, OnlyThePlayerCollectsCrownsAndFreesTheirPositions) {
    constexpr const char* handlerJson = R"({"name": "Crowns", "components": [{"type": "CrownHandler", "crown": "Crown"}], "children": [
        {"name": "Crown", "active": false, "components": [{"type": "RigidBody", "usesGravity": false}, {"type": "BoxCollider"}, {"type": "CrownPickUp"}]}]})";
    const auto handlerTemplate = Template::FromJson(handlerJson, "test");
    const CrownHandler& handler = *handlerTemplate->Instantiate()->Get<CrownHandler>();
    Step(2);
    const auto findCrowns = [&](CrownPriority priority) {
        // Searched anew at each call, because a collected crown is gone and an old pointer to it
        // would dangle.
        std::vector<CrownPickUp*> crowns;
        for (CrownPickUp* crown : handler.object.GetAllInChildren<CrownPickUp>(false))
            if (crown->crownPriority == priority) crowns.push_back(crown);
        return crowns;
    };
    EXPECT_EQ(findCrowns(CrownPriority::First).size(), 6u);
    EXPECT_EQ(findCrowns(CrownPriority::Second).size(), 5u);
    EXPECT_EQ(findCrowns(CrownPriority::Third).size(), 4u);

    // crownSet2 holds the free positions of the second priority. Collecting a crown must give its
    // position back, so the set grows by one.
    const size_t freePositionCount = handler.crownSet2.size();
    DriveThrough(findCrowns(CrownPriority::Second).front()->transform.Position(), "Bot");
    EXPECT_EQ(findCrowns(CrownPriority::Second).size(), 5u);
    DriveThrough(findCrowns(CrownPriority::Second).back()->transform.Position(), "Player");
    EXPECT_EQ(findCrowns(CrownPriority::Second).size(), 4u);
    EXPECT_EQ(handler.crownSet2.size(), freePositionCount + 1);

    // The key is down for a single frame. Six of the first positions are taken already, so two
    // crowns at most can be added there.
    Input::SimulateKey("c", true); // places more crowns
    Step();
    Input::SimulateKey("c", false);
    EXPECT_EQ(findCrowns(CrownPriority::First).size(), 8u); // there are only 8 positions with the first priority
}

TEST_F(PickupFieldTest, CollectedAmmoCrateReappears) {
    constexpr const char* handlerJson = R"({"name": "Ammo", "components": [{"type": "AmmoHandler", "ammoLootBox": "sets/field/crate.json"}]})";
    const auto handlerTemplate = Template::FromJson(handlerJson, "test");
    const AmmoHandler& handler = *handlerTemplate->Instantiate()->Get<AmmoHandler>();
    Step(2);
    ASSERT_EQ(handler.ammoList.size(), 45u);
    // The reference stays usable after the collection, since the crate is hidden by switching off
    // its collider and its mesh and is not destroyed.
    const SceneObject& crate = *handler.ammoList[7];
    const auto isCrateThere = [&] { return crate.Get<BoxCollider>()->IsEnabled() && crate.Get<MeshView>()->IsEnabled(); };

    DriveThrough(crate.transform.Position(), "Opponent");
    EXPECT_TRUE(isCrateThere());
    DriveThrough(crate.transform.Position(), "Player");
    EXPECT_FALSE(isCrateThere());
    Step(130);
    EXPECT_TRUE(isCrateThere());
}

} // namespace
} // namespace zento
