#include "engine/content/Assets.h"
#include "engine/math/Scalar.h"
#include "engine/object/SceneLoading.h"
#include "game/devtools/testdrive/SampleCar.h"
#include "tests/support/TestWorld.h"

#include <cmath>

namespace zento::testdrive {

class TrackTest : public TestWorld {
public:
    void SetUp() override { AssetFiles::SetBuiltInFolder("build/content/files"); }
    void TearDown() override { AssetFiles::SetBuiltInFolder({}); }

    // Towards a point ahead, as fast as the bends ahead allow.
    static void Drive(SampleCar& car, const std::vector<SceneObject*>& way, size_t nearest) {
        const auto at = [&](size_t ahead) -> Transform& { return way[(nearest + ahead) % way.size()]->transform; };
        const float speed = std::abs(car.Speed()) / 3.6f; // m/s
        const Vector3 target = car.transform.ToLocalPoint(at(1 + size_t(speed * 0.05f)).Position());
        car.steering = Clamp(2 * std::atan2(target.x, target.z), -1.0f, 1.0f);
        float allowed = 60;
        for (size_t i = 0; i < 14; ++i) {
            const float distance = (at(i + 2).Position() - at(i).Position()).Length();
            const float bend = std::acos(Clamp(Dot(at(i).Forward(), at(i + 2).Forward()), -1.0f, 1.0f)) / distance; // 1/m
            const float before = 12.0f * float(i);
            allowed = std::min(allowed, std::sqrt(8 / std::max(bend, 0.002f) + 2 * 6 * before));
        }
        car.throttle = speed < allowed ? 1.0f : 0.0f;
        car.brake = speed > allowed + 1 ? 0.8f : 0.0f;
    }
};

TEST_F(TrackTest, TheSampleCarDrivesALapOnTheRoad) {
    Scene* scene = SceneLoading::LoadNow("test_drive");
    ASSERT_TRUE(scene);
    SampleCar& car = *scene->Find("Car")->Get<SampleCar>();
    const std::vector<SceneObject*> way = scene->Find("Track/WayPoints")->Children();
    size_t reached = 0; // way points in a row, from the start line behind which the car stands
    int seconds = 0, offRoad = 0;
    for (; reached < way.size() && seconds < 150; ++seconds) {
        for (int step = 0; step < 50; ++step) {
            const Vector3 position = car.transform.Position();
            const auto distance = [&](size_t i) { return (way[i % way.size()]->transform.Position() - position).LengthSquared(); };
            while (reached < way.size() && distance(reached + 1) < distance(reached)) ++reached;
            Drive(car, way, reached);
            Step();
            for (const auto& wheel : car.wheels)
                if (wheel->IsGrounded() && wheel->GroundContact()->collider->object.tag != "Road") ++offRoad;
        }
    }
    EXPECT_EQ(reached, way.size());
    EXPECT_EQ(offRoad, 0);
    EXPECT_GT(seconds, 40);
    EXPECT_EQ(complaints, std::vector<std::string>());
}

} // namespace zento::testdrive
