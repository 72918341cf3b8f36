#include "game/combat/pickups/PowerupManager.h"
#include "game/combat/pickups/SlotReferenceContainer.h"
#include "game/core/GameDataManager.h"
#include "game/race/start/CountdownCamera_Multiplayer.h"
#include "game/vehicle/camera/CameraControls.h"
#include "tests/game/drivers/DriversRace.h"
#include "tests/game/vehicle/RaceCarWorld.h"

namespace zento {
namespace {

struct TrackName {
    const char* map;
    int number; // number of the track on its map, starting with 1
};

class RampsTest : public RaceCarWorld, public testing::WithParamInterface<TrackName> {
public:
    RampsTest() {
        AssetFiles::SetBuiltInFolder("build/content/all");
        AssetFiles::Mount(catalog);
        Content::Reset();
        Content::Start("");
        World::CreateObject("Content").Add<AddressableManager>();
        camera.SetEnabled(false); // the test moves the camera itself
        data.SetEnabled(false);   // the test only needs its values
        GameDataManager::instance = &data;
    }
    ~RampsTest() override {
        World::Clear();
        Content::Reset();
        AssetFiles::Unmount(catalog.get());
        AssetFiles::SetBuiltInFolder({});
    }

    // Creates the fastest car that players can have, at full throttle.
    void MakeFastestCar() {
        constexpr int supercar = 4;
        constexpr float speedGainFromLevels = 1.116f; // top speed of a car at level 30, compared with level 1; see backend/carAttributes.mjs
        constexpr float speedGainFromTuning = 1.01f;  // see content/source/garage/cars.json
        MakeCar(supercar);
        car->carSetting.LimitForwardSpeed *= speedGainFromLevels * speedGainFromTuning;
        driver->accelAI = 1;
        // The race's intro must not move the camera. Ramps are only active near the camera, so the test places it.
        if (car->cinema.countdown) World::DestroyNow(&car->cinema.countdown->object);
        game->carTransform = &car->object;
    }

    struct Ramp {
        Vector3 position;
        float heading; // degrees; the direction in which cars drive onto the ramp
    };
    // Returns the ramps of the track that was loaded.
    static std::vector<Ramp> FindRamps() {
        std::vector<Ramp> ramps;
        for (const Ref<SceneObject>& slot : World::FindComponent<SlotReferenceContainer>()->ramps) {
            const float slotHeading = slot->transform.Euler().y; // the slot faces the approaching cars
            ramps.push_back({slot->transform.Position(), slotHeading + 180});
        }
        return ramps;
    }

    // Puts the car on the road 15 m before the ramp and lets it drive for 4 seconds. The angle is in degrees, the speed in m/s.
    void JumpOverRamp(const Ramp& ramp, float approachAngle, float speed) {
        const Quaternion heading = Quaternion::FromEuler(0, ramp.heading + approachAngle, 0);
        camera.transform.SetPosition(ramp.position);
        const auto start = FindGroundBelow(ramp.position - heading * Vector3{0, 0, 15});
        ASSERT_TRUE(start);
        body->Teleport(start->point + Vector3{0, 0.15f, 0}, heading);
        body->SetAngularVelocity({});
        body->SetVelocity(heading * Vector3{0, 0, speed});
        Step(200); // 4 s
    }

    static std::optional<CastHit> FindGroundBelow(Vector3 position) {
        return Physics::RayCast(position + Vector3{0, 10, 0}, {0, -1, 0}, 40, LayerMaskOf({"Default"}));
    }

    std::shared_ptr<const WholeCatalog> catalog = std::make_shared<WholeCatalog>();
    CameraControls& camera = World::CreateObject("Camera").Add<CameraControls>();
    GameDataManager& data = World::CreateObject("Data").Add<GameDataManager>();
};

TEST_P(RampsTest, FastestCarLandsOnSolidGroundAfterEachRamp) {
    const auto& [map, number] = GetParam();
    const InstanceHandle track = AddressableManager::instance->InstantiateAsyncHandler(Join("Track_0", number, "_Props_", map));
    for (int i = 0; i < 20000 && !track.IsDone(); ++i) Step(1, 0);
    ASSERT_TRUE(track.Result());
    const std::vector<Ramp> ramps = FindRamps();
    PowerupManager* manager = PowerupManager::FindOrCreate();
    MakeFastestCar();
    manager->EnablePowerups();

    constexpr float nitrousSpeed = 9; // km/h above the car's top speed
    const float approachSpeed = (car->carSetting.LimitForwardSpeed + nitrousSpeed) / 3.6f;
    for (size_t i = 0; i < ramps.size(); ++i)
        for (const float approachAngle : {-10.0f, 0.0f, 10.0f}) {
            JumpOverRamp(ramps[i], approachAngle, approachSpeed);

            const auto ground = FindGroundBelow(car->transform.Position());
            const bool isOnSolidGround = ground && ground->collider->object.tag != "Water";
            EXPECT_TRUE(isOnSolidGround) << "ramp " << i << ", approached at an angle of " << approachAngle << " degrees";
        }
}

constexpr TrackName allTracks[] = {{"CITY", 1}, {"CITY", 2}, {"CITY", 3}, {"CITY", 4}, {"DESERT", 1}, {"DESERT", 2}, {"DESERT", 3}};
// The name of a test ends with its track, for example "/CITY_1".
INSTANTIATE_TEST_SUITE_P(Tracks, RampsTest, testing::ValuesIn(allTracks),
                         [](const testing::TestParamInfo<TrackName>& info) { return Join(info.param.map, "_", info.param.number); });

} // namespace
} // namespace zento
