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

    // Something that drives through a place.
    void DriveThrough(Vector3 place, const char* tag) {
        SceneObject& car = World::CreateObject("Car");
        car.tag = tag;
        car.transform.SetPosition(place + Vector3{0, 0.5f, -4});
        car.Add<BoxCollider>();
        RigidBody& body = car.Add<RigidBody>();
        body.mass = 1500;
        body.usesGravity = false;
        body.SetVelocity({0, 0, 20});
        Step(20);
        World::DestroyNow(&car);
    }
};

TEST_F(PickupFieldTest, CrownsFreeTheirPlaceWhenCollected) {
    const auto made = Template::FromJson(R"({"name": "Crowns", "components": [{"type": "CrownHandler", "crown": "Crown"}], "children": [
        {"name": "Crown", "active": false, "components": [{"type": "RigidBody", "usesGravity": false}, {"type": "BoxCollider"}, {"type": "CrownPickUp"}]}]})",
                                         "test");
    CrownHandler& handler = *made->Instantiate()->Get<CrownHandler>();
    Step(2);
    const auto lying = [&](CrownPriority tier) {
        std::vector<CrownPickUp*> found;
        for (CrownPickUp* crown : handler.object.GetAllInChildren<CrownPickUp>(false))
            if (crown->crownPriority == tier) found.push_back(crown);
        return found;
    };
    EXPECT_EQ(lying(CrownPriority::First).size(), 6u);
    EXPECT_EQ(lying(CrownPriority::Second).size(), 5u);
    EXPECT_EQ(lying(CrownPriority::Third).size(), 4u);

    const size_t free = handler.crownSet2.size();
    const Vector3 place = lying(CrownPriority::Second).front()->transform.Position();
    DriveThrough(place, "Bot");
    EXPECT_EQ(lying(CrownPriority::Second).size(), 5u);
    DriveThrough(lying(CrownPriority::Second).back()->transform.Position(), "Player");
    EXPECT_EQ(lying(CrownPriority::Second).size(), 4u);
    EXPECT_EQ(handler.crownSet2.size(), free + 1);
    Input::SimulateKey("c", true);
    Step();
    Input::SimulateKey("c", false);
    EXPECT_EQ(lying(CrownPriority::First).size(), 8u); // all that there are
}

TEST_F(PickupFieldTest, CratesComeBack) {
    const auto made = Template::FromJson(R"({"name": "Ammo", "components": [{"type": "AmmoHandler", "ammoLootBox": "sets/field/crate.json"}]})", "test");
    AmmoHandler& handler = *made->Instantiate()->Get<AmmoHandler>();
    Step(2);
    ASSERT_EQ(handler.ammoList.size(), 45u);
    const SceneObject& crate = *handler.ammoList[7];
    const auto isThere = [&] { return crate.Get<BoxCollider>()->IsEnabled() && crate.Get<MeshView>()->IsEnabled(); };
    DriveThrough(crate.transform.Position(), "Opponent");
    EXPECT_TRUE(isThere());
    DriveThrough(crate.transform.Position(), "Player");
    EXPECT_FALSE(isThere());
    Step(130);
    EXPECT_TRUE(isThere());
}

} // namespace
} // namespace zento
