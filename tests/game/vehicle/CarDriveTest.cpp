#include "engine/content/Assets.h"
#include "engine/input/Input.h"
#include "engine/math/Random.h"
#include "game/core/GameDataManager.h"
#include "game/vehicle/CarNitrous.h"
#include "game/vehicle/controls/InputController.h"
#include "tests/game/vehicle/RaceCarWorld.h"

#include <limits>

namespace zento {

// Drives the car with the keyboard, as a player does.
class CarDriveTest : public RaceCarWorld {
public:
    CarDriveTest() {
        game->isAiControlled = false;
        World::CreateObject("Input").Add<InputController>();
    }
    ~CarDriveTest() override { HoldKeys({}); }

    // Replaces the car, the road and the walls by a new car on an empty road.
    void CreateCar(int model = 1, Vector3 position = {0, 0.02f, 0}, float heading = 0) {
        HoldKeys({});
        for (const char* name : {"Car", "Road", "Walls"})
            while (SceneObject* object = World::Find(name)) World::DestroyNow(object);
        game->isDrifting = false;
        MakeBox("Road", {0, -5, 0}, {6000, 10, 6000});
        MakeCar(model, position, heading);
        Step(25); // the car settles on its wheels
    }
    // Replaces the simple collider of the car by the one that it has in the game.
    void UseRealCollider(int model) const {
        MeshCollider& collider = *car->object.Find("BaseCar_Collider")->Get<MeshCollider>();
        collider.mesh = Asset<MeshData>(Join("cars/meshes/", model, "/Collider.mesh"));
        collider.NotifyShapeChanged();
    }
    // Creates a ramp of the game. A car that drives along the z axis jumps over it.
    static SceneObject& CreateRamp(Vector3 position) {
        SceneObject& ramp = World::CreateObject("Ramp");
        ramp.transform.SetPose(position, Quaternion::FromEuler(0, 180, 0));
        MeshCollider& collider = ramp.Add<MeshCollider>();
        collider.mesh = Asset<MeshData>("resources/PowerUps/rampTouched.mesh");
        collider.NotifyShapeChanged();
        return ramp;
    }
    // Creates a car that drives towards a wall at full throttle. The angle between the wall and the car's direction is in degrees.
    void DriveIntoWall(float angle, float speed) {
        CreateCar(1, {0, 0.02f, 0}, angle);
        MakeBox("Walls", {6, 1, 0}, {2, 3, 900}).friction = 0.9f;
        body->SetVelocity(Quaternion::FromEuler(0, angle, 0) * Vector3{0, 0, speed / 3.6f});
        HoldKeys({.throttle = 1});
    }
    void AccelerateTo(float speed) { // km/h
        HoldKeys({.throttle = 1});
        for (int i = 0; i < 1000 && Speed() < speed; ++i) Step();
    }

    // Accelerates to 110 km/h and brakes until the car stands. Returns the braking distance in metres.
    float MeasureBrakingDistance() {
        AccelerateTo(110);
        const float brakingStartZ = body->Position().z;
        HoldKeys({.throttle = -1});
        for (int frame = 0; frame < 200 && Speed() > 1; ++frame) Step();
        return body->Position().z - brakingStartZ;
    }

    struct Keys {
        int throttle = 0; // 1: accelerate; -1: brake
        int steering = 0; // 1: right; -1: left
        bool handBrake = false;
    };
    // Holds these keys from the next frame on, and releases all others.
    static void HoldKeys(const Keys& keys) {
        Input::SimulateKey("w", keys.throttle > 0);
        Input::SimulateKey("s", keys.throttle < 0);
        Input::SimulateKey("d", keys.steering > 0);
        Input::SimulateKey("a", keys.steering < 0);
        Input::SimulateKey("space", keys.handBrake);
    }

    // Runs frames and returns the greatest SlideAngle() in this time.
    float StepAndFindMaxSlideAngle(int frames) {
        float maxSlideAngle = 0;
        for (int frame = 0; frame < frames; ++frame) {
            Step();
            maxSlideAngle = std::max(maxSlideAngle, SlideAngle());
        }
        return maxSlideAngle;
    }

    // Runs frames and returns how far the car drifts in this time, in metres.
    float StepAndMeasureDriftedDistance(int frames) {
        float distance = 0;
        for (int frame = 0; frame < frames; ++frame) {
            const Vector3 previousPosition = body->Position();
            Step();
            if (game->isDrifting) distance += Distance(body->Position(), previousPosition);
        }
        return distance;
    }

    // Returns the largest sideways slip of all tyres, in radians.
    float SidewaysSlip() const {
        float largestSlip = 0;
        for (const WheelComponent& wheel : car->wheels)
            if (const auto& contact = wheel.collider->GroundContact()) largestSlip = std::max(largestSlip, std::abs(contact->sidewaysSlip));
        return largestSlip;
    }
    // Returns how far the car is tilted to any side, in degrees.
    float TiltAngle() const { return Angle(body->Rotation() * Vector3::Up(), Vector3::Up()); }
};

// The performance of each model as the garage shows it. The backend calculates these values: see garage.test.mjs.
static constexpr struct {
    int model;
    float secondsTo100;    // until the speedometer shows 100 km/h
    float brakingDistance; // metres; from 110 km/h, with standard brakes
} garageValues[] = {
    {.model = 1, .secondsTo100 = 2.45f, .brakingDistance = 34},
    {.model = 2, .secondsTo100 = 2.28f, .brakingDistance = 35},
    {.model = 3, .secondsTo100 = 1.99f, .brakingDistance = 37},
    {.model = 4, .secondsTo100 = 2.12f, .brakingDistance = 35},
};

TEST_F(CarDriveTest, EveryModelAcceleratesAsTheGarageSays) {
    constexpr float shownAs100 = 60; // km/h; the game shows higher speeds than the physics uses
    for (const auto& expected : garageValues) {
        SCOPED_TRACE(expected.model);
        CreateCar(expected.model);

        const double startTime = Time::Now();
        AccelerateTo(shownAs100);
        EXPECT_NEAR(Time::Now() - startTime, expected.secondsTo100, 0.12);

        Step(600); // the car reaches its top speed
        EXPECT_NEAR(Speed(), car->carSetting.LimitForwardSpeed, 3);
        EXPECT_LT(std::abs(body->Position().x), 0.2f); // it has driven in a straight line
    }
}

TEST_F(CarDriveTest, EveryModelBrakesAsTheGarageSaysAndThenStandsStill) {
    constexpr float bestBrakePower = 25'942, bestImprovement = 1.183f; // the braking distance is divided by the improvement
    for (const auto& expected : garageValues) {
        SCOPED_TRACE(expected.model);
        CreateCar(expected.model);
        EXPECT_NEAR(MeasureBrakingDistance(), expected.brakingDistance, 1);

        CreateCar(expected.model);
        car->carSetting.brakePower = bestBrakePower;
        EXPECT_NEAR(MeasureBrakingDistance(), expected.brakingDistance / bestImprovement, 1);

        HoldKeys({});
        Step(150); // the car comes to rest
        const Vector3 restPosition = body->Position();
        Step(500); // 10 s
        EXPECT_LT(Distance(body->Position(), restPosition), 0.01f);
    }
}

TEST_F(CarDriveTest, GripsInBendsAndDriftsOnlyWithTheHandBrake) {
    for (const int model : {1, 2, 3, 4})
        for (const float speed : {60.0f, 90.0f, 130.0f}) {
            SCOPED_TRACE(Join("model ", model, " at ", speed, " km/h"));
            CreateCar(model);
            AccelerateTo(speed);
            HoldKeys({.throttle = 1, .steering = 1});
            Step(15); // 0.3 s
            EXPECT_LT(SidewaysSlip(), 0.15f);

            // The hand brake starts a drift.
            HoldKeys({.throttle = 1, .steering = 1, .handBrake = true});
            const float maxSlideAngleWithHandBrake = StepAndFindMaxSlideAngle(50);
            EXPECT_TRUE(game->isDrifting);

            // The car ends the drift by itself.
            HoldKeys({.throttle = 1});
            const float maxSlideAngle = std::max(maxSlideAngleWithHandBrake, StepAndFindMaxSlideAngle(100));
            EXPECT_GT(maxSlideAngle, 12);
            EXPECT_LT(maxSlideAngle, 45);
            EXPECT_LT(std::abs(SlideAngle()), 2);
            EXPECT_GT(Speed(), speed * 0.8f);
        }
}

TEST_F(CarDriveTest, DrivesAwayFromAWallWithoutReversing) {
    for (const float angle : {65.0f, 90.0f, 115.0f})
        for (const int steering : {0, -1, 1}) {
            SCOPED_TRACE(Join("angle ", angle, ", steering ", steering));
            DriveIntoWall(angle, 90);
            Step(25); // it has hit the wall

            // Drive for a second, and then until the car is fast again.
            HoldKeys({.throttle = 1, .steering = steering});
            Step(50);
            int frames = 50;
            while (frames < 300 && Speed() < 50) {
                Step();
                ++frames;
            }
            EXPECT_LT(frames, 260);

            // The car has turned in the direction of the steering. It faced the wall along the x axis, so the z axis was on its left.
            const float forwardZ = car->transform.Forward().z;
            if (steering > 0) {
                EXPECT_LE(forwardZ, 0);
            }
            if (steering < 0) {
                EXPECT_GE(forwardZ, 0);
            }
        }
}

TEST_F(CarDriveTest, WallCostsMoreSpeedTheMoreDirectlyItIsHit) {
    constexpr float initialSpeed = 130; // km/h
    const struct {
        float angle;                      // degrees between the wall and the car's direction
        float minSpeedLeft, maxSpeedLeft; // km/h
    } cases[] = {
        {.angle = 4, .minSpeedLeft = 124, .maxSpeedLeft = 135},
        {.angle = 20, .minSpeedLeft = 90, .maxSpeedLeft = 115},
        {.angle = 45, .minSpeedLeft = 15, .maxSpeedLeft = 60},
        {.angle = 80, .minSpeedLeft = 0, .maxSpeedLeft = 15},
    };
    for (const auto& test : cases) {
        SCOPED_TRACE(test.angle);
        DriveIntoWall(test.angle, initialSpeed);
        float lowestSpeed = initialSpeed;
        for (int frame = 0; frame < 75; ++frame) {
            Step();
            lowestSpeed = std::min(lowestSpeed, Speed());
            EXPECT_FALSE(game->isDrifting); // sliding along the wall doesn't count as a drift
        }
        EXPECT_GE(lowestSpeed, test.minSpeedLeft);
        EXPECT_LE(lowestSpeed, test.maxSpeedLeft);
    }
}

TEST_F(CarDriveTest, IsRespawnedWhenItTriesToDriveButIsStuck) {
    CreateCar();
    for (const float side : {-1.0f, 1.0f}) MakeBox("Walls", {side * 1.9f, 1, 6}, {1, 3, 8}, {0, side * -12, 0});

    // The player doesn't try to drive yet.
    Step(300); // 6 s
    EXPECT_FALSE(car->isRecovering);

    // The player steers to the left, straight ahead, to the right, and so on. So the car moves a little between the walls.
    int frames = 0;
    while (frames < 500 && !car->isRecovering) {
        const int steering = frames / 20 % 3 - 1;
        HoldKeys({.throttle = 1, .steering = steering});
        Step();
        ++frames;
    }
    EXPECT_GT(frames, 150); // 3 s
    EXPECT_LT(frames, 350); // 7 s
}

// The view must not turn so fast that the player loses orientation.
TEST_F(CarDriveTest, TurnsSmoothlyWhenItHitsAWall) {
    DriveIntoWall(45, 150);
    std::vector<float> headings; // degrees, one for each frame
    for (int frame = 0; frame < 75; ++frame) {
        headings.push_back(car->transform.Euler().y);
        Step();
    }

    constexpr size_t interval = 8; // frames
    for (size_t frame = interval; frame < headings.size(); ++frame) ASSERT_LT(std::abs(DeltaAngle(headings[frame - interval], headings[frame])), 40) << frame;
    EXPECT_LT(std::abs(DeltaAngle(headings.back(), 0)), 10); // parallel to the wall
}

TEST_F(CarDriveTest, SurvivesRandomInputAndImpacts) {
    CreateCar();
    Random::Seed(5);
    for (int frame = 0; frame < 3000; ++frame) {
        if (frame % 7 == 0) {
            Keys keys;
            keys.handBrake = Random::Fraction() > 0.5f;
            keys.steering = Random::Range(-1, 2);
            keys.throttle = Random::Range(-1, 2);
            HoldKeys(keys);
        }
        if (frame % 500 == 0) body->AddForce(Random::OnUnitSphere() * 15000, ForceMode::Impulse);
        Step();
        ASSERT_TRUE(body->Position().IsFinite() && body->Velocity().IsFinite()) << frame;
        ASSERT_LT(Speed(), 250) << frame;
    }
}

TEST_F(CarDriveTest, LandsOnItsWheelsAfterAJumpAndStoresTheAirTime) {
    CreateCar(4);
    MakeBox("Ramp", {0, 0.5f, 130}, {8, 1, 16}, {-15, 0, 0});
    HoldKeys({.throttle = 1});
    const auto isAirborne = [this] { return car->carWheels.setting.isAirborne; };
    constexpr int maxFrames = 500;

    int framesUntilJump = 0;
    while (!isAirborne() && framesUntilJump < maxFrames) {
        Step();
        ++framesUntilJump;
    }
    int framesInAir = 0;
    while (isAirborne() && framesInAir < maxFrames) {
        Step();
        ++framesInAir;
    }

    const float airTime = float(framesInAir) * Time::Delta(); // s
    EXPECT_GT(airTime, 0.5f);
    EXPECT_NEAR(car->prevAirBorneTime, airTime, 0.03f);
    Step(25); // 0.5 s
    EXPECT_LT(TiltAngle(), 5);
    EXPECT_GT(Speed(), 120);
}

// Where the car is in the last physics step before the ramp must not matter. So the ramp is a little farther away each time.
TEST_F(CarDriveTest, RampNeverSlowsAFastCarDown) {
    AssetFiles::SetBuiltInFolder("build/content/files");
    for (const int model : {1, 2, 3, 4})
        for (const float speed : {34.0f, 45.0f}) // m/s
            for (int attempt = 0; attempt < 30; ++attempt) {
                SCOPED_TRACE(Join("model ", model, " at ", speed, " m/s, attempt ", attempt));
                CreateCar(model);
                UseRealCollider(model);
                SceneObject& ramp = CreateRamp({0.3f, 0, 40 + float(attempt) * 0.06f});

                body->SetVelocity({0, 0, speed});
                HoldKeys({.throttle = 1});
                for (int frame = 0; frame < 100; ++frame) {
                    constexpr float maxSpeedLoss = 2; // m/s
                    const float previousSpeed = body->Velocity().z;
                    Step();
                    ASSERT_GT(body->Velocity().z, previousSpeed - maxSpeedLoss);
                }
                World::DestroyNow(&ramp);
            }
}

TEST_F(CarDriveTest, IsRespawnedWhenItLiesOnItsRoof) {
    CreateCar();
    const Quaternion upsideDown = Quaternion::FromEuler(0, 0, 180);
    body->Teleport({0, 1.5f, 0}, upsideDown);

    // The car is respawned after 3 s.
    Step(140); // 2.8 s
    EXPECT_FALSE(car->isRecovering);
    Step(15); // 3.1 s
    ASSERT_TRUE(car->isRecovering);
    EXPECT_EQ(GameManager::_gameStatus, GameStatus::Recovery);

    car->StartRecovery(); // has no effect while the car is being respawned
    Step(30);             // 0.6 s; the respawn has ended
    EXPECT_FALSE(car->isRecovering);
    EXPECT_EQ(GameManager::_gameStatus, GameStatus::Race);
    EXPECT_LT(TiltAngle(), 5);
}

TEST_F(CarDriveTest, RaceDoesNotContinueIfItEndsDuringARespawn) {
    CreateCar();
    car->StartRecovery();
    GameManager::_gameStatus = GameStatus::Result;
    Step(30); // 0.6 s; the respawn has ended
    EXPECT_FALSE(car->isRecovering);
    EXPECT_EQ(GameManager::_gameStatus, GameStatus::Result);
}

TEST_F(CarDriveTest, UsesOnlyValidAttributesFromTheBackend) {
    World::CreateObject("Data").Add<GameDataManager>();
    constexpr float shownTopSpeed = 300, realTopSpeed = 180; // km/h
    Attr attributes;
    attributes.t_s.phy.cur_t_s = shownTopSpeed;
    attributes.a.phy.cur_accl = std::numeric_limits<double>::quiet_NaN();
    attributes.b.phy.cur_b_p = 7000;
    GameDataManager::instance->carGameplayData = attributes;

    CreateCar();

    EXPECT_FLOAT_EQ(car->carSetting.LimitForwardSpeed, realTopSpeed);
    EXPECT_FLOAT_EQ(car->carSetting.LimitBackwardSpeed, realTopSpeed / 5);
    EXPECT_FLOAT_EQ(car->carSetting.brakePower, 7000);
    // The backend has sent no valid values for these settings, so they are unchanged.
    EXPECT_GT(car->carSetting.gears[1], 1);
    EXPECT_GT(car->carSetting.maxRPM, 0);
}

TEST_F(CarDriveTest, TyreDamageIsTheDistanceDrifted) {
    // The distance to the end of the previous drift must not count. Before the first drift, that position is the origin.
    CreateCar(1, {500, 0.02f, 500});
    game->Enable_TyreDamage = true;
    AccelerateTo(90);

    HoldKeys({.throttle = 1, .steering = 1, .handBrake = true});
    float driftedDistance = StepAndMeasureDriftedDistance(50);
    HoldKeys({.throttle = 1}); // ends the drift
    driftedDistance += StepAndMeasureDriftedDistance(150);

    EXPECT_FALSE(game->isDrifting);
    EXPECT_NEAR(game->tyreDamage, driftedDistance, 3);
    EXPECT_EQ(game->tyreDamage, std::floor(game->tyreDamage));
}

TEST_F(CarDriveTest, TapsAndTankContentDecideHowLongNitrousLasts) {
    CreateCar();
    std::vector<int> reportedTypes;
    CarNitrous::nitrousUsage.Add([&](int type) { reportedTypes.push_back(type); });
    CarNitrous& nitrous = *car->carNitrous;

    // Nitrous can't be used while the car stands.
    nitrous.NitrousActionCallback(1);
    EXPECT_TRUE(reportedTypes.empty());

    AccelerateTo(50);
    constexpr int notInUse = CarNitrous::notInUse, singleUse = CarNitrous::singleUse, doubleUse = CarNitrous::doubleUse;
    const struct {
        float tankContent;
        int taps;
        std::vector<int> expectedReports; // the type of use when the nitrous starts and when it ends
        float expectedSeconds;
    } cases[] = {
        {.tankContent = 29, .taps = 1, .expectedReports = {notInUse}, .expectedSeconds = 0},
        {.tankContent = 30, .taps = 1, .expectedReports = {singleUse, notInUse}, .expectedSeconds = 1.5f},
        {.tankContent = 89.9f, .taps = 2, .expectedReports = {singleUse, notInUse}, .expectedSeconds = 1.5f},
        {.tankContent = 90, .taps = 2, .expectedReports = {doubleUse, notInUse}, .expectedSeconds = 4.5f},
    };
    for (const auto& test : cases) {
        SCOPED_TRACE(test.tankContent);
        reportedTypes.clear();
        nitrous.nitrousValue = test.tankContent;
        const float speedBefore = Speed();

        nitrous.NitrousActionCallback(test.taps);
        int frames = 0;
        while (nitrous.NitrousActive() && frames < 500) {
            Step();
            ++frames;
        }

        constexpr float frameLength = 0.02f; // s
        EXPECT_NEAR(float(frames) * frameLength, test.expectedSeconds, 0.05f);
        EXPECT_EQ(reportedTypes, test.expectedReports);
        const bool wasUsed = test.expectedSeconds > 0;
        if (wasUsed) {
            EXPECT_GT(Speed(), speedBefore);
        }
    }
}

} // namespace zento
