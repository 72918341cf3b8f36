#include "tests/physics/TestCar.h"
#include "tests/support/TestWorld.h"

#include <cstring>
#include <limits>

namespace zento::testdrive {

class CarTest : public TestWorld {
public:
    SampleCar* car = nullptr;
    RigidBody* body = nullptr;

    void Start(float slope = 0) {
        World::Clear();
        const Quaternion tilt = Quaternion::FromEuler(slope, 0, 0); // positive: downhill ahead
        MakeGround(tilt);
        car = MakeCar(tilt * Vector3{0, 0.02f, 0}, tilt).Get<SampleCar>();
        body = car->object.Get<RigidBody>();
        Step(25);
    }
    void ReachSpeed(float kilometresPerHour) {
        car->throttle = 1;
        for (int i = 0; i < 3000 && car->Speed() < kilometresPerHour; ++i) Step();
    }
    float LargestSlip() const {
        float largest = 0;
        for (const auto& wheel : car->wheels)
            if (wheel->GroundContact()) largest = std::max(largest, std::abs(wheel->GroundContact()->sidewaysSlip));
        return largest;
    }
    float Lean() const { return Angle(body->Rotation() * Vector3::Up(), Vector3::Up()); }
};

TEST_F(CarTest, AcceleratesStraightAheadBrakesAndStands) {
    Start();
    const double start = Time::Now();
    ReachSpeed(100);
    EXPECT_NEAR(Time::Now() - start, 5.4, 0.6);
    EXPECT_GT(car->Rpm(), 3000);
    Step(1500);
    EXPECT_NEAR(car->Speed(), 205, 10);
    EXPECT_LT(std::abs(body->Position().x), 0.1f); // no hands on the wheel for 1.7 km
    car->throttle = 0;
    car->brake = 0.8f;
    const float braking = body->Position().z;
    while (car->Speed() > 1 && Time::Now() < 200) Step();
    EXPECT_LT(body->Position().z - braking, 300);
    car->brake = 0;
    Step(50);
    const Vector3 rest = body->Position();
    Step(500);
    EXPECT_LT(Distance(body->Position(), rest), 0.002f);
}

TEST_F(CarTest, TakesBendsWithLittleSlipAndSlidesWhenForced) {
    const struct {
        float speed, steering;
        bool handBrake;
        bool slides;
    } cases[] = {{50, 0.4f, false, false}, {90, 0.5f, false, false}, {140, -0.6f, false, false},
                 {90, 1, false, false},    {80, 0.7f, true, true},   {120, -0.5f, true, true}};
    for (const auto& one : cases) {
        Start();
        ReachSpeed(one.speed);
        car->steering = one.steering;
        float slip = 0, lean = 0;
        for (int i = 0; i < 100; ++i) {
            car->handBrake = one.handBrake && i > 20;
            car->throttle = car->Speed() < one.speed ? 0.6f : 0;
            Step();
            slip = std::max(slip, LargestSlip());
            lean = std::max(lean, Lean());
        }
        const std::string place = Join(one.speed, " km/h, steering ", one.steering, one.handBrake ? ", hand brake" : "");
        EXPECT_EQ(slip > 0.2f, one.slides) << place << ": slip " << slip;
        EXPECT_LT(lean, 8) << place;
        const float yaw = DeltaAngle(0, body->transform.Euler().y);
        EXPECT_GT(yaw * one.steering, 5) << place; // into the bend, positive to the right
    }
}

TEST_F(CarTest, SlidesWhenPushedAndRecovers) {
    Start();
    ReachSpeed(80);
    body->AddForce({9000, 0, 0}, ForceMode::Impulse); // another car, into the side: 6 m/s
    Step(3);
    EXPECT_GT(LargestSlip(), 0.2f);
    Step(150);
    EXPECT_LT(LargestSlip(), 0.05f);
}

TEST_F(CarTest, StandsOnSlopesWithBrakesAndRollsWithoutFriction) {
    Start(15);
    car->SetEnabled(false);
    for (const auto& wheel : car->wheels) wheel->brakeTorque = 3000;
    Step(50);
    const Vector3 rest = body->Position();
    Step(1000);
    EXPECT_LT(Distance(body->Position(), rest), 0.005f);
    for (const auto& wheel : car->wheels) wheel->forwardFriction.stiffness = 0; // the brakes are still on
    Step(50);
    EXPECT_NEAR(body->Velocity().Length(), 9.81f * std::sin(15 * degreesToRadians), 0.3f);
}

TEST_F(CarTest, RollsOutUntilItStands) {
    Start();
    car->SetEnabled(false); // no brake
    body->SetVelocity({0, 0, 0.5f});
    Step(1000);
    EXPECT_LT(body->Velocity().Length(), 0.001f);
}

TEST_F(CarTest, SpinningTyresHoldSidewaysAsTheyAreTuned) {
    for (const float loss : {0.0f, 1.0f}) {
        Start();
        car->SetEnabled(false);
        for (const auto& wheel : car->wheels) {
            wheel->motorTorque = 5000;
            wheel->sidewaysGripLoss = loss;
        }
        Step(10);
        for (int i = 0; i < 50; ++i) {
            body->AddForce({12000, 0, 0}); // 0.8 of its weight
            Step();
        }
        EXPECT_EQ(body->Velocity().x > 1, loss > 0) << body->Velocity().x;
    }
}

TEST_F(CarTest, WheelsOfKinematicBodiesRollAndFeelTheGround) {
    Start();
    car->SetEnabled(false);
    body->isKinematic = true;
    for (int i = 0; i < 50; ++i) {
        body->MovePosition(body->Position() + Vector3{0, 0, 0.2f});
        Step();
    }
    const WheelCollider& wheel = *car->wheels[0];
    ASSERT_TRUE(wheel.IsGrounded());
    EXPECT_EQ(wheel.GroundContact()->collider->object.name, "Ground");
    EXPECT_NEAR(wheel.Rpm(), 10 / wheel.radius * 60 / (2 * pi), 5);
    Vector3 hub;
    Quaternion rotation;
    wheel.WorldPose(hub, rotation);
    EXPECT_NEAR(hub.y, wheel.radius, 0.01f);
    Physics::IgnoreCollision(*World::Find("Ground")->Get<Collider>(), *car->wheels[0]);
    Step();
    EXPECT_FALSE(wheel.IsGrounded());
}

// Some tunings steer by a torque on the body and give tyres all but endless grip. They hold the road in a bend, and
// still slide when softer curves are set.
TEST_F(CarTest, CurvesWithoutLimitsHoldTheRoadAndCanStillSlide) {
    const FrictionCurve front{1, 0, 0.2f, 20000, 10}, rear{0.85f, 2, 1.8f, 15000, 10};
    const FrictionCurve frontDrift{0.9f, 1.39f, 1, 20000, 5}, rearDrift{1, 2, 1, 20000, 5};
    for (const bool drifts : {false, true}) {
        Start();
        ReachSpeed(100);
        car->SetEnabled(false);
        float slip = 0;
        for (int i = 0; i < 75; ++i) {
            const float speed = body->Velocity().Length() * 3.6f;
            body->SetCentreOfMass({std::min(speed / 100, 0.3f), 0.5f, 0.7f}); // leans into the bend
            body->angularDrag = drifts ? 0 : 10 - 5 * speed / 220;
            body->AddRelativeTorque({0, 10000, 0});
            for (size_t wheel = 0; wheel < 4; ++wheel) {
                const bool isFront = wheel < 2;
                car->wheels[wheel]->sidewaysFriction = drifts ? isFront ? frontDrift : rearDrift : isFront ? front : rear;
                car->wheels[wheel]->steerAngle = isFront ? 4 : 0;
                car->wheels[wheel]->motorTorque = isFront ? 0 : 700;
            }
            Step();
            slip = std::max(slip, LargestSlip());
            ASSERT_LT(Lean(), 12);
        }
        EXPECT_EQ(slip > 0.2f, drifts) << slip;
        EXPECT_GT(body->transform.Euler().y, 30);
    }
}

// Numbers that some tuning or some fault may set, in every step.
TEST_F(CarTest, StaysSaneWithAnyNumbers) {
    constexpr float huge = std::numeric_limits<float>::max(), none = std::numeric_limits<float>::quiet_NaN();
    const FrictionCurve front{1, 0, 0.2f, 20000, 10}, rear{0.85f, 2, 1.8f, 15000, 10}, drift{1, 2, 1, 20000, 5}, forward{1, 1, 2, 20000, 5};
    const struct {
        const char* name;
        std::function<void(WheelCollider&, int)> set;
    } cases[] = {
        {"torque that grows fifteenfold a step", [](WheelCollider& w, int i) { w.motorTorque = i < 40 ? 100 * std::pow(15.0f, float(i)) : 0; }},
        {"the largest brake",
         [](WheelCollider& w, int i) {
             w.motorTorque = 500;
             w.brakeTorque = i > 50 ? huge : 0;
         }},
        {"changing curves",
         [&](WheelCollider& w, int i) {
             w.sidewaysFriction = i % 7 ? w.transform.LocalPosition().z > 0 ? front : rear : drift;
             w.forwardFriction = forward;
             w.forwardFriction.stiffness = float(i % 11);
             w.motorTorque = 2000;
             w.steerAngle = i % 50 < 25 ? 30 : -30;
         }},
        {"no numbers",
         [](WheelCollider& w, int) { w.motorTorque = w.steerAngle = w.brakeTorque = w.sidewaysFriction.extremumSlip = w.suspension.spring = none; }},
        {"rock-hard springs",
         [](WheelCollider& w, int) {
             w.suspension = {1e9f, 1e9f, 0.5f};
             w.motorTorque = 300;
         }},
        {"no damping",
         [](WheelCollider& w, int) {
             w.suspension = {200000, 0, 0.5f};
             w.motorTorque = 300;
         }},
    };
    for (const auto& one : cases) {
        Start();
        car->SetEnabled(false);
        ReachSpeed(0);
        float fastest = 0, highest = 0, spin = 0;
        for (int i = 0; i < 500; ++i) {
            for (const auto& wheel : car->wheels) one.set(*wheel, i);
            Step();
            ASSERT_TRUE(body->Position().IsFinite() && body->Velocity().IsFinite() && std::isfinite(car->wheels[0]->Rpm())) << one.name;
            fastest = std::max(fastest, body->Velocity().Length());
            highest = std::max(highest, body->Position().y);
            spin = std::max(spin, body->AngularVelocity().Length());
        }
        EXPECT_LT(fastest, 155) << one.name;
        EXPECT_LT(highest, 0.3f) << one.name;
        EXPECT_LT(spin, 8) << one.name;
        EXPECT_LT(Lean(), 20) << one.name;
    }
}

TEST_F(CarTest, TheSameDriveEndsAtTheSameBit) {
    Vector3 ends[2];
    for (Vector3& end : ends) {
        Start();
        for (int i = 0; i < 4; ++i) MakeCar({float(i % 2) * 0.3f, 0.05f, 15.0f + 6 * float(i)}); // to crash into
        car->throttle = 1;
        for (int i = 0; i < 400; ++i) {
            car->steering = std::sin(float(i) * 0.05f) * 0.2f;
            Step();
        }
        end = body->Position();
    }
    EXPECT_EQ(std::memcmp(&ends[0], &ends[1], sizeof ends[0]), 0) << Distance(ends[0], ends[1]);
}

} // namespace zento::testdrive
