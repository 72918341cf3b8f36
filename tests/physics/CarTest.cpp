#include "tests/physics/TestCar.h"
#include "tests/support/TestWorld.h"

#include <cstring>
#include <limits>

namespace zento::testdrive {

class CarTest : public TestWorld {
public:
    SampleCar* car = nullptr;
    RigidBody* body = nullptr;

    // Creates the ground and a car that stands on it. The slope is in degrees; if it is positive, the car faces downhill.
    void CreateCar(float slope = 0) {
        World::Clear();
        const Quaternion tilt = Quaternion::FromEuler(slope, 0, 0);
        MakeGround(tilt);
        car = MakeCar(tilt * Vector3{0, 0.02f, 0}, tilt).Get<SampleCar>();
        body = car->object.Get<RigidBody>();
        Step(25); // until the springs are at rest
    }
    void AccelerateTo(float speed) { // km/h
        car->throttle = 1;
        for (int i = 0; i < 3000 && car->Speed() < speed; ++i) Step();
    }
    // Returns the largest sideways slip of all tyres, in radians.
    float SidewaysSlip() const {
        float largestSlip = 0;
        for (const auto& wheel : car->wheels)
            if (wheel->GroundContact()) largestSlip = std::max(largestSlip, std::abs(wheel->GroundContact()->sidewaysSlip));
        return largestSlip;
    }
    // Returns how far the car is tilted to any side, in degrees.
    float LeanAngle() const { return Angle(body->Rotation() * Vector3::Up(), Vector3::Up()); }
};

static constexpr float slidingSlip = 0.2f; // radians; a car slides if the slip of a tyre is larger

// Some cars of the game have tyres with almost unlimited grip. These are their sideways friction curves while they drive normally and while
// they drift.
struct TyreCurves {
    FrictionCurve front, rear;
};
static constexpr TyreCurves normalCurves = {
    .front = {.extremumSlip = 1, .extremumValue = 0, .asymptoteSlip = 0.2f, .asymptoteValue = 20000, .stiffness = 10},
    .rear = {.extremumSlip = 0.85f, .extremumValue = 2, .asymptoteSlip = 1.8f, .asymptoteValue = 15000, .stiffness = 10},
};
static constexpr TyreCurves driftCurves = {
    .front = {.extremumSlip = 0.9f, .extremumValue = 1.39f, .asymptoteSlip = 1, .asymptoteValue = 20000, .stiffness = 5},
    .rear = {.extremumSlip = 1, .extremumValue = 2, .asymptoteSlip = 1, .asymptoteValue = 20000, .stiffness = 5},
};

TEST_F(CarTest, AcceleratesAndBrakesInAStraightLineAndThenStandsStill) {
    CreateCar();
    const double startTime = Time::Now();
    AccelerateTo(100);
    const double secondsTo100 = Time::Now() - startTime;
    EXPECT_NEAR(secondsTo100, 5.4, 0.6);
    EXPECT_GT(car->Rpm(), 3000);

    // After 30 more seconds, the car has reached its top speed. It has driven 1.6 km without steering.
    Step(1500);
    EXPECT_NEAR(car->Speed(), 205, 10);
    EXPECT_LT(std::abs(body->Position().x), 0.1f);

    car->throttle = 0;
    car->brake = 0.8f;
    const float brakingStartZ = body->Position().z;
    while (car->Speed() > 1 && Time::Now() < 200) Step();
    const float brakingDistance = body->Position().z - brakingStartZ;
    EXPECT_LT(brakingDistance, 300);

    // Without the brake, the car stays where it is for 10 seconds.
    car->brake = 0;
    Step(50); // until the car stands
    const Vector3 restPosition = body->Position();
    Step(500); // 10 s
    EXPECT_LT(Distance(body->Position(), restPosition), 0.002f);
}

TEST_F(CarTest, OnlySlidesInBendsWithTheHandBrake) {
    const struct {
        float speed;    // km/h
        float steering; // -1 (left) to 1 (right)
        bool usesHandBrake = false;
    } cases[] = {
        {.speed = 50, .steering = 0.4f},
        {.speed = 90, .steering = 0.5f},
        {.speed = 140, .steering = -0.6f},
        {.speed = 90, .steering = 1},
        {.speed = 80, .steering = 0.7f, .usesHandBrake = true},
        {.speed = 120, .steering = -0.5f, .usesHandBrake = true},
    };
    for (const auto& [speed, steering, usesHandBrake] : cases) {
        CreateCar();
        AccelerateTo(speed);
        car->steering = steering;
        float maxSlip = 0, maxLeanAngle = 0;
        for (int i = 0; i < 100; ++i) { // 2 seconds
            const bool isInBend = i > 20;
            car->handBrake = usesHandBrake && isInBend;
            car->throttle = car->Speed() < speed ? 0.6f : 0;
            Step();
            maxSlip = std::max(maxSlip, SidewaysSlip());
            maxLeanAngle = std::max(maxLeanAngle, LeanAngle());
        }

        const std::string description = Join(speed, " km/h, steering ", steering, usesHandBrake ? ", hand brake" : "");
        if (usesHandBrake) EXPECT_GT(maxSlip, slidingSlip) << description;
        else EXPECT_LE(maxSlip, slidingSlip) << description;
        EXPECT_LT(maxLeanAngle, 8) << description;
        const float turnedAngle = DeltaAngle(0, body->transform.Euler().y); // degrees, positive to the right
        // Both have the same sign if the car has followed the steering.
        EXPECT_GT(turnedAngle * steering, 5) << description;
    }
}

TEST_F(CarTest, SlidesWhenHitFromTheSideAndRecovers) {
    CreateCar();
    AccelerateTo(80);
    body->AddForce({9000, 0, 0}, ForceMode::Impulse); // adds 6 m/s to the right
    Step(3);
    EXPECT_GT(SidewaysSlip(), slidingSlip);
    Step(150); // 3 seconds
    EXPECT_LT(SidewaysSlip(), 0.05f);
}

TEST_F(CarTest, BrakesHoldTheCarOnASlopeUnlessTheTyresHaveNoGrip) {
    constexpr float slope = 15; // degrees
    CreateCar(slope);
    car->SetEnabled(false); // the test sets the brakes itself
    for (const auto& wheel : car->wheels) wheel->brakeTorque = 3000;
    Step(50); // until the car stands
    const Vector3 restPosition = body->Position();
    Step(1000); // 20 seconds
    EXPECT_LT(Distance(body->Position(), restPosition), 0.005f);

    // Without grip, the car slides down like on ice.
    for (const auto& wheel : car->wheels) wheel->forwardFriction.stiffness = 0;
    Step(50);                                                                     // 1 s
    const float speedAfterOneSecond = 9.81f * std::sin(slope * degreesToRadians); // m/s
    EXPECT_NEAR(body->Velocity().Length(), speedAfterOneSecond, 0.3f);
}

TEST_F(CarTest, SlowCarRollsToAStopWithoutBrakes) {
    CreateCar();
    car->SetEnabled(false);
    body->SetVelocity({0, 0, 0.5f});
    Step(1000); // 20 s
    EXPECT_LT(body->Velocity().Length(), 0.001f);
}

TEST_F(CarTest, SpinningTyresOnlyLoseSidewaysGripIfTheirSettingsSaySo) {
    for (const bool losesGrip : {false, true}) {
        CreateCar();
        car->SetEnabled(false);
        for (const auto& wheel : car->wheels) {
            wheel->motorTorque = 5000;
            wheel->sidewaysGripLoss = losesGrip ? 1 : 0;
        }
        Step(10); // until the wheels spin
        for (int i = 0; i < 50; ++i) {
            body->AddForce({12000, 0, 0}); // 80 % of the car's weight
            Step();
        }
        constexpr float slidingSpeed = 1; // m/s to the side
        if (losesGrip) EXPECT_GT(body->Velocity().x, slidingSpeed);
        else EXPECT_LE(body->Velocity().x, slidingSpeed);
    }
}

TEST_F(CarTest, WheelsOfAKinematicBodyRollOnTheGround) {
    CreateCar();
    car->SetEnabled(false);
    body->isKinematic = true;
    constexpr float metresPerStep = 0.2f;
    constexpr float speed = metresPerStep * 50; // m/s
    for (int i = 0; i < 50; ++i) {
        body->MovePosition(body->Position() + Vector3{0, 0, metresPerStep});
        Step();
    }

    WheelCollider& wheel = *car->wheels[0];
    ASSERT_TRUE(wheel.IsGrounded());
    EXPECT_EQ(wheel.GroundContact()->collider->object.name, "Ground");
    const float turnsPerSecond = speed / (2 * pi * wheel.radius);
    EXPECT_NEAR(wheel.Rpm(), turnsPerSecond * 60, 5);
    Vector3 hubPosition;
    Quaternion hubRotation;
    wheel.WorldPose(hubPosition, hubRotation);
    EXPECT_NEAR(hubPosition.y, wheel.radius, 0.01f);

    Physics::IgnoreCollision(*World::Find("Ground")->Get<Collider>(), wheel);
    Step();
    EXPECT_FALSE(wheel.IsGrounded());
}

// Steers to the right with the front wheels, and drives the rear wheels.
static void DriveThroughBend(SampleCar& car, const TyreCurves& curves) {
    WheelCollider &frontLeft = *car.wheels[0], &frontRight = *car.wheels[1];
    for (WheelCollider* wheel : {&frontLeft, &frontRight}) {
        wheel->sidewaysFriction = curves.front;
        wheel->steerAngle = 4; // degrees
        wheel->motorTorque = 0;
    }
    WheelCollider &rearLeft = *car.wheels[2], &rearRight = *car.wheels[3];
    for (WheelCollider* wheel : {&rearLeft, &rearRight}) {
        wheel->sidewaysFriction = curves.rear;
        wheel->steerAngle = 0;
        wheel->motorTorque = 700;
    }
}

TEST_F(CarTest, ExtremeFrictionCurvesHoldInABendAndDriftCurvesSlide) {
    for (const bool isDrifting : {false, true}) {
        CreateCar();
        AccelerateTo(100);
        car->SetEnabled(false);
        float maxSlip = 0;
        for (int i = 0; i < 75; ++i) {
            const float speed = body->Velocity().Length() * 3.6f;             // km/h
            body->SetCentreOfMass({std::min(speed / 100, 0.3f), 0.5f, 0.7f}); // leans into the bend
            body->angularDrag = isDrifting ? 0 : 10 - 5 * speed / 220;
            body->AddRelativeTorque({0, 10000, 0}); // helps the car to turn
            DriveThroughBend(*car, isDrifting ? driftCurves : normalCurves);
            Step();
            maxSlip = std::max(maxSlip, SidewaysSlip());
            ASSERT_LT(LeanAngle(), 12);
        }
        if (isDrifting) EXPECT_GT(maxSlip, slidingSlip);
        else EXPECT_LE(maxSlip, slidingSlip);
        EXPECT_GT(body->transform.Euler().y, 30);
    }
}

TEST_F(CarTest, StaysOnTheGroundWithExtremeOrInvalidSettings) {
    constexpr float largestNumber = std::numeric_limits<float>::max();
    constexpr float notANumber = std::numeric_limits<float>::quiet_NaN();
    const FrictionCurve forwardCurve{.extremumSlip = 1, .extremumValue = 1, .asymptoteSlip = 2, .asymptoteValue = 20000};
    const struct {
        const char* name;
        std::function<void(WheelCollider& wheel, int step)> changeSettings; // called for each wheel in each step
    } cases[] = {
        {"torque that becomes 15 times larger in each step",
         [](WheelCollider& wheel, int step) { wheel.motorTorque = step < 40 ? 100 * std::pow(15.0f, float(step)) : 0; }},
        {"the strongest possible brake",
         [](WheelCollider& wheel, int step) {
             wheel.motorTorque = 500;
             wheel.brakeTorque = step > 50 ? largestNumber : 0;
         }},
        {"friction curves and steering that change all the time",
         [&](WheelCollider& wheel, int step) {
             const bool isFront = wheel.transform.LocalPosition().z > 0;
             const bool isDrifting = step % 7 == 0;
             if (isDrifting) wheel.sidewaysFriction = driftCurves.rear;
             else wheel.sidewaysFriction = isFront ? normalCurves.front : normalCurves.rear;
             wheel.forwardFriction = forwardCurve;
             wheel.forwardFriction.stiffness = float(step % 11);
             wheel.motorTorque = 2000;
             wheel.steerAngle = step % 50 < 25 ? 30 : -30;
         }},
        {"values that are not numbers",
         [](WheelCollider& wheel, int) {
             wheel.motorTorque = notANumber;
             wheel.steerAngle = notANumber;
             wheel.brakeTorque = notANumber;
             wheel.sidewaysFriction.extremumSlip = notANumber;
             wheel.suspension.spring = notANumber;
         }},
        {"extremely hard springs",
         [](WheelCollider& wheel, int) {
             wheel.suspension = {.spring = 1e9f, .damper = 1e9f};
             wheel.motorTorque = 300;
         }},
        {"springs without damping",
         [](WheelCollider& wheel, int) {
             wheel.suspension = {.spring = 200000, .damper = 0};
             wheel.motorTorque = 300;
         }},
    };
    for (const auto& [name, changeSettings] : cases) {
        CreateCar();
        car->SetEnabled(false);
        float maxSpeed = 0;           // m/s
        float maxHeight = 0;          // m
        float maxAngularVelocity = 0; // radians per second
        for (int step = 0; step < 500; ++step) {
            for (const auto& wheel : car->wheels) changeSettings(*wheel, step);
            Step();
            ASSERT_TRUE(body->Position().IsFinite() && body->Velocity().IsFinite() && std::isfinite(car->wheels[0]->Rpm())) << name;
            maxSpeed = std::max(maxSpeed, body->Velocity().Length());
            maxHeight = std::max(maxHeight, body->Position().y);
            maxAngularVelocity = std::max(maxAngularVelocity, body->AngularVelocity().Length());
        }
        EXPECT_LT(maxSpeed, 155) << name;
        EXPECT_LT(maxHeight, 0.3f) << name;
        EXPECT_LT(maxAngularVelocity, 8) << name;
        EXPECT_LT(LeanAngle(), 20) << name;
    }
}

TEST_F(CarTest, SameInputsAlwaysGiveExactlyTheSameResult) {
    Vector3 endPositions[2];
    for (Vector3& endPosition : endPositions) {
        CreateCar();
        // Four other cars stand in the way, and the car crashes into them.
        for (int i = 0; i < 4; ++i) MakeCar({float(i % 2) * 0.3f, 0.05f, 15.0f + 6 * float(i)});
        car->throttle = 1;
        for (int step = 0; step < 400; ++step) {
            car->steering = std::sin(float(step) * 0.05f) * 0.2f;
            Step();
        }
        endPosition = body->Position();
    }
    const bool areIdentical = std::memcmp(&endPositions[0], &endPositions[1], sizeof(Vector3)) == 0;
    EXPECT_TRUE(areIdentical) << Distance(endPositions[0], endPositions[1]);
}

} // namespace zento::testdrive
