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

    // Returns a way point of the track. After the last one, the track begins again.
    static const Transform& WayPointAt(const std::vector<SceneObject*>& wayPoints, size_t index) { return wayPoints[index % wayPoints.size()]->transform; }

    // Returns how fast a car at this way point may drive, in m/s, so that it can brake for the next bends.
    static float AllowedSpeed(const std::vector<SceneObject*>& wayPoints, size_t nearestWayPoint) {
        constexpr float wayPointSpacing = 12;     // m
        constexpr float sidewaysAcceleration = 8; // m/s²; maximum in a bend
        constexpr float deceleration = 6;         // m/s²; while braking before a bend
        constexpr float minCurvature = 0.002f;    // 1/m
        float allowedSpeed = 60;                  // m/s
        for (size_t i = 0; i < 14; ++i) {
            const Transform& bendStart = WayPointAt(wayPoints, nearestWayPoint + i);
            const Transform& bendEnd = WayPointAt(wayPoints, nearestWayPoint + i + 2);
            const float bendLength = (bendEnd.Position() - bendStart.Position()).Length();
            const float bendAngle = std::acos(Clamp(Dot(bendStart.Forward(), bendEnd.Forward()), -1.0f, 1.0f)); // radians
            const float curvature = bendAngle / bendLength;                                                     // 1/m
            const float distance = wayPointSpacing * float(i);                                                  // metres to the bend
            const float squaredBendSpeed = sidewaysAcceleration / std::max(curvature, minCurvature);
            allowedSpeed = std::min(allowedSpeed, std::sqrt(squaredBendSpeed + 2 * deceleration * distance));
        }
        return allowedSpeed;
    }

    // Sets the car's inputs: steers towards a way point ahead, and drives as fast as the next bends allow.
    static void Drive(SampleCar& car, const std::vector<SceneObject*>& wayPoints, size_t nearestWayPoint) {
        const float speed = std::abs(car.Speed()) / 3.6f;        // m/s
        const size_t wayPointsAhead = 1 + size_t(speed * 0.05f); // looks further ahead at a higher speed
        const Vector3 target = car.transform.ToLocalPoint(WayPointAt(wayPoints, nearestWayPoint + wayPointsAhead).Position());
        car.steering = Clamp(2 * std::atan2(target.x, target.z), -1.0f, 1.0f);

        const float allowedSpeed = AllowedSpeed(wayPoints, nearestWayPoint);
        car.throttle = speed < allowedSpeed ? 1.0f : 0.0f;
        car.brake = speed > allowedSpeed + 1 ? 0.8f : 0.0f;
    }

    static int CountWheelsOffRoad(const SampleCar& car) {
        int count = 0;
        for (const auto& wheel : car.wheels)
            if (wheel->IsGrounded() && wheel->GroundContact()->collider->object.tag != "Road") ++count;
        return count;
    }
};

TEST_F(TrackTest, SampleCarDrivesALapWithoutLeavingTheRoad) {
    Scene* scene = SceneLoading::LoadNow("test_drive");
    ASSERT_TRUE(scene);
    SampleCar& car = *scene->Find("Car")->Get<SampleCar>();
    const std::vector<SceneObject*> wayPoints = scene->Find("Track/WayPoints")->Children();
    const auto squaredDistanceTo = [&](size_t wayPoint) {
        const Vector3 position = wayPoints[wayPoint % wayPoints.size()]->transform.Position();
        return (position - car.transform.Position()).LengthSquared();
    };

    // The car has passed a way point when it is nearer to the next one. The lap is complete when it has passed all of them in their order.
    constexpr int framesPerSecond = 50;
    constexpr int maxFrames = 150 * framesPerSecond;
    size_t passedWayPoints = 0;
    int frames = 0;
    int wheelsOffRoad = 0; // each wheel is counted again in each frame
    const auto isLapComplete = [&] { return passedWayPoints == wayPoints.size(); };
    const auto isNearerToNextWayPoint = [&] { return squaredDistanceTo(passedWayPoints + 1) < squaredDistanceTo(passedWayPoints); };
    while (!isLapComplete() && frames < maxFrames) {
        while (!isLapComplete() && isNearerToNextWayPoint()) ++passedWayPoints;
        Drive(car, wayPoints, passedWayPoints);
        Step();
        ++frames;
        wheelsOffRoad += CountWheelsOffRoad(car);
    }

    EXPECT_TRUE(isLapComplete()) << "passed " << passedWayPoints << " of " << wayPoints.size() << " way points";
    EXPECT_EQ(wheelsOffRoad, 0);
    EXPECT_GT(frames, 40 * framesPerSecond); // the track is too long for a faster lap
    EXPECT_EQ(complaints, std::vector<std::string>());
}

} // namespace zento::testdrive
