#include "game/combat/PowerupManager.h"
#include "game/combat/SlotReferenceContainer.h"
#include "game/core/GameDataManager.h"
#include "game/race/CountdownCamera_Multiplayer.h"
#include "game/vehicle/CameraControls.h"
#include "tests/game/drivers/DriversRace.h"
#include "tests/game/vehicle/RaceCar.h"

namespace zento {
namespace {

// On each track: its map, and its number there.
class RampsTest : public RaceCarWorld, public testing::WithParamInterface<std::pair<const char*, int>> {
public:
    RampsTest() {
        AssetFiles::SetBuiltInFolder("build/content/all");
        AssetFiles::Mount(catalog);
        Content::Reset();
        Content::Start("");
        World::CreateObject("Content").Add<AddressableManager>();
        camera.SetEnabled(false);
        data.SetEnabled(false);
        GameDataManager::instance = &data;
    }
    ~RampsTest() override {
        World::Clear();
        Content::Reset();
        AssetFiles::Unmount(catalog.get());
        AssetFiles::SetBuiltInFolder({});
    }

    std::shared_ptr<const WholeCatalog> catalog = std::make_shared<WholeCatalog>();
    CameraControls& camera = World::CreateObject("Camera").Add<CameraControls>();
    GameDataManager& data = World::CreateObject("Data").Add<GameDataManager>();
};

// Straight and aslant, in the best supercar with nitrous.
TEST_P(RampsTest, NobodyFliesOffTheTrack) {
    const auto& [map, number] = GetParam();
    const InstanceHandle track = AddressableManager::instance->InstantiateAsyncHandler(Join("Track_0", number, "_Props_", map));
    for (int i = 0; i < 20000 && !track.IsDone(); ++i) Step(1, 0);
    ASSERT_TRUE(track.Result());
    std::vector<Vector3> places;
    std::vector<float> headings;
    for (const Ref<SceneObject>& ramp : World::FindComponent<SlotReferenceContainer>()->ramps) {
        places.push_back(ramp->transform.Position());
        headings.push_back(ramp->transform.Euler().y + 180); // it looks at who comes
    }
    PowerupManager* manager = PowerupManager::FindOrCreate();
    MakeCar(4);
    if (car->cinema.countdown) World::DestroyNow(&car->cinema.countdown->object); // it leads the camera
    game->carTransform = &car->object;
    manager->EnablePowerups();
    car->carSetting.LimitForwardSpeed *= 1.116f;
    driver->accelAI = 1;

    const auto groundBelow = [](Vector3 place) { return Physics::RayCast(place + Vector3{0, 10, 0}, {0, -1, 0}, 40, LayerMaskOf({"Default"})); };
    for (size_t i = 0; i < places.size(); ++i)
        for (const float slant : {-10.0f, 0.0f, 10.0f}) {
            const Quaternion heading = Quaternion::FromEuler(0, headings[i] + slant, 0);
            camera.transform.SetPosition(places[i]);
            const auto start = groundBelow(places[i] - heading * Vector3{0, 0, 15});
            ASSERT_TRUE(start);
            body->Teleport(start->point + Vector3{0, 0.15f, 0}, heading);
            body->SetAngularVelocity({});
            body->SetVelocity(heading * Vector3{0, 0, (car->carSetting.LimitForwardSpeed + 9) / 3.6f});
            Step(200);
            const auto ground = groundBelow(car->transform.Position());
            EXPECT_TRUE(ground && ground->collider->object.tag != "Water") << "ramp " << i << ", " << slant << " degrees aslant";
        }
}

INSTANTIATE_TEST_SUITE_P(Tracks, RampsTest,
                         testing::Values(std::pair("CITY", 1), std::pair("CITY", 2), std::pair("CITY", 3), std::pair("CITY", 4), std::pair("DESERT", 1),
                                         std::pair("DESERT", 2), std::pair("DESERT", 3)));

} // namespace
} // namespace zento
