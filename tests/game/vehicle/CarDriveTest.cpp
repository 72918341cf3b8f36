#include "engine/content/Assets.h"
#include "engine/input/Input.h"
#include "engine/math/Random.h"
#include "game/core/GameDataManager.h"
#include "game/vehicle/CarNitrous.h"
#include "game/vehicle/InputController.h"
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
        Step(25);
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

TEST_F(CarDriveTest, EveryModelAcceleratesAndBrakesAsTheGarageSays) {
    constexpr float shownAs100 = 60; // km/h; the game shows higher speeds than the physics uses
    const struct {
        int model;
        float secondsTo100, brakingDistance; // as shown in the garage, see garage.test.mjs; the distance is in metres
    } models[] = {{1, 2.45f, 34}, {2, 2.28f, 35}, {3, 1.99f, 37}, {4, 2.12f, 35}};
    for (const auto& [model, secondsTo100, brakingDistance] : models) {
        SCOPED_TRACE(model);
        CreateCar(model);
        const double startTime = Time::Now();
        AccelerateTo(shownAs100);
        EXPECT_NEAR(Time::Now() - startTime, secondsTo100, 0.12);
        Step(600);
        EXPECT_NEAR(Speed(), car->carSetting.LimitForwardSpeed, 3);
        EXPECT_LT(std::abs(body->Position().x), 0.2f); // it has driven in a straight line

        struct Brakes {
            float power, improvement; // the braking distance is divided by the improvement
        };
        const Brakes standardBrakes{car->carSetting.brakePower, 1}, bestBrakes{25'942, 1.183f};
        for (const Brakes& brakes : {standardBrakes, bestBrakes}) {
            CreateCar(model);
            car->carSetting.brakePower = brakes.power;
            AccelerateTo(110);
            const float brakingStartZ = body->Position().z;
            HoldKeys({.throttle = -1});
            for (int i = 0; i < 200 && Speed() > 1; ++i) Step();
            EXPECT_NEAR(body->Position().z - brakingStartZ, brakingDistance / brakes.improvement, 1);
        }

        HoldKeys({});
        Step(150);
        const Vector3 restPosition = body->Position();
        Step(500);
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
            Step(15);
            EXPECT_LT(SidewaysSlip(), 0.15f);

            float maxSlideAngle = 0;
            const auto driveAndMeasure = [&](int frames) {
                for (int i = 0; i < frames; ++i) {
                    Step();
                    maxSlideAngle = std::max(maxSlideAngle, SlideAngle());
                }
            };
            HoldKeys({.throttle = 1, .steering = 1, .handBrake = true});
            driveAndMeasure(50);
            EXPECT_TRUE(game->isDrifting);

            // The car ends the drift by itself.
            HoldKeys({.throttle = 1});
            driveAndMeasure(100);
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

            HoldKeys({.throttle = 1, .steering = steering});
            int frames = 0;
            while (frames < 300 && (frames < 50 || Speed() < 50)) {
                Step();
                ++frames;
            }
            EXPECT_LT(frames, 260);
            EXPECT_GE(-car->transform.Forward().z * float(steering), 0); // it has turned in the direction of the steering
        }
}

TEST_F(CarDriveTest, WallCostsMoreSpeedTheMoreDirectlyItIsHit) {
    const struct {
        float angle;                      // degrees between the wall and the car's direction
        float minSpeedLeft, maxSpeedLeft; // km/h, from an initial speed of 130 km/h
    } cases[] = {{4, 124, 135}, {20, 90, 115}, {45, 15, 60}, {80, 0, 15}};
    for (const auto& [angle, minSpeedLeft, maxSpeedLeft] : cases) {
        SCOPED_TRACE(angle);
        DriveIntoWall(angle, 130);
        float lowestSpeed = 130;
        for (int i = 0; i < 75; ++i) {
            Step();
            lowestSpeed = std::min(lowestSpeed, Speed());
            EXPECT_FALSE(game->isDrifting); // sliding along the wall doesn't count as a drift
        }
        EXPECT_GE(lowestSpeed, minSpeedLeft);
        EXPECT_LE(lowestSpeed, maxSpeedLeft);
    }
}

TEST_F(CarDriveTest, IsRespawnedWhenItTriesToDriveButIsStuck) {
    CreateCar();
    for (const float side : {-1.0f, 1.0f}) MakeBox("Walls", {side * 1.9f, 1, 6}, {1, 3, 8}, {0, side * -12, 0});
    Step(300);
    EXPECT_FALSE(car->isRecovering); // the player hasn't tried to drive yet

    HoldKeys({.throttle = 1});
    int frames = 0;
    while (frames < 500 && !car->isRecovering) {
        const int steering = frames / 20 % 3 - 1; // left, straight, right, and so on: the car moves a little between the walls
        HoldKeys({.throttle = 1, .steering = steering});
        Step();
        ++frames;
    }
    EXPECT_GT(frames, 150);
    EXPECT_LT(frames, 350);
}

TEST_F(CarDriveTest, TurnsSmoothlyAlongWallsAndSurvivesRandomInput) {
    // The view must not turn so fast that the player loses orientation.
    DriveIntoWall(45, 150);
    constexpr size_t interval = 8; // frames
    std::vector<float> headings;   // degrees, one for each frame
    for (size_t frame = 0; frame < 75; ++frame) {
        headings.push_back(car->transform.Euler().y);
        Step();
        if (frame < interval) continue;
        ASSERT_LT(std::abs(DeltaAngle(headings[frame - interval], headings[frame])), 40) << frame;
    }
    EXPECT_LT(std::abs(DeltaAngle(headings.back(), 0)), 10); // parallel to the wall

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
    const bool& isAirborne = car->carWheels.setting.isAirborne;
    float airTime = 0; // seconds
    for (int i = 0; i < 500; ++i) {
        const bool hasLanded = airTime > 0 && !isAirborne;
        if (hasLanded) break;
        Step();
        if (isAirborne) airTime += Time::Delta();
    }
    EXPECT_GT(airTime, 0.5f);
    EXPECT_NEAR(car->prevAirBorneTime, airTime, 0.03f);
    Step(25);
    EXPECT_LT(TiltAngle(), 5);
    EXPECT_GT(Speed(), 120);
}

// Where the car is in the last physics step before the ramp must not matter. So the ramp is a little farther away each time.
TEST_F(CarDriveTest, RampNeverSlowsAFastCarDown) {
    AssetFiles::SetBuiltInFolder("build/content/files");
    for (const int model : {1, 2, 3, 4})
        for (const float speed : {34.0f, 45.0f}) // m/s
            for (int attempt = 0; attempt < 30; ++attempt) {
                CreateCar(model);
                MeshCollider& carCollider = *car->object.Find("BaseCar_Collider")->Get<MeshCollider>();
                carCollider.mesh = Asset<MeshData>(Join("cars/meshes/", model, "/Collider.mesh"));
                carCollider.NotifyShapeChanged();
                SceneObject& ramp = World::CreateObject("Ramp");
                ramp.transform.SetPose({0.3f, 0, 40 + float(attempt) * 0.06f}, Quaternion::FromEuler(0, 180, 0));
                MeshCollider& rampCollider = ramp.Add<MeshCollider>();
                rampCollider.mesh = Asset<MeshData>("resources/PowerUps/rampTouched.mesh");
                rampCollider.NotifyShapeChanged();

                body->SetVelocity({0, 0, speed});
                HoldKeys({.throttle = 1});
                for (int i = 0; i < 100; ++i) {
                    const float previousSpeed = body->Velocity().z;
                    Step();
                    ASSERT_GT(body->Velocity().z, previousSpeed - 2) << "model " << model << " at " << speed << " m/s, attempt " << attempt;
                }
                World::DestroyNow(&ramp);
            }
}

TEST_F(CarDriveTest, IsRespawnedWhenOnItsRoofButKeepsTheRaceResult) {
    CreateCar();
    body->Teleport({0, 1.5f, 0}, Quaternion::FromEuler(0, 0, 180));
    Step(140); // 2.8 s; the car is respawned after 3 s
    EXPECT_FALSE(car->isRecovering);
    Step(15);
    ASSERT_TRUE(car->isRecovering);
    EXPECT_EQ(GameManager::_gameStatus, GameStatus::Recovery);
    car->StartRecovery(); // has no effect while the car is being respawned
    Step(30);
    EXPECT_FALSE(car->isRecovering);
    EXPECT_EQ(GameManager::_gameStatus, GameStatus::Race);
    EXPECT_LT(TiltAngle(), 5);

    // If the race ends while the car is being respawned, the race must not continue afterwards.
    car->StartRecovery();
    GameManager::_gameStatus = GameStatus::Result;
    Step(30);
    EXPECT_FALSE(car->isRecovering);
    EXPECT_EQ(GameManager::_gameStatus, GameStatus::Result);
}

TEST_F(CarDriveTest, UsesOnlyValidAttributesFromTheBackend) {
    World::CreateObject("Data").Add<GameDataManager>();
    Attr attributes;
    attributes.t_s.phy.cur_t_s = 300; // top speed as players see it
    attributes.a.phy.cur_accl = std::numeric_limits<double>::quiet_NaN();
    attributes.b.phy.cur_b_p = 7000;
    GameDataManager::instance->carGameplayData = attributes;

    CreateCar();

    EXPECT_FLOAT_EQ(car->carSetting.LimitForwardSpeed, 180);
    EXPECT_FLOAT_EQ(car->carSetting.LimitBackwardSpeed, 36);
    EXPECT_FLOAT_EQ(car->carSetting.brakePower, 7000);
    // These values are still those of the car's template.
    EXPECT_GT(car->carSetting.gears[1], 1);
    EXPECT_GT(car->carSetting.maxRPM, 0);
}

TEST_F(CarDriveTest, TyreDamageIsTheDistanceDrifted) {
    // The distance to the end of the previous drift must not count. Before the first drift, that position is the origin.
    CreateCar(1, {500, 0.02f, 500});
    game->Enable_TyreDamage = true;
    AccelerateTo(90);

    HoldKeys({.throttle = 1, .steering = 1, .handBrake = true});
    Vector3 previousPosition = body->Position();
    float driftedDistance = 0; // m
    for (int i = 0; i < 200; ++i) {
        if (i == 50) HoldKeys({.throttle = 1});
        Step();
        if (game->isDrifting) driftedDistance += Distance(body->Position(), previousPosition);
        previousPosition = body->Position();
    }

    EXPECT_FALSE(game->isDrifting);
    EXPECT_NEAR(game->tyreDamage, driftedDistance, 3);
    EXPECT_EQ(game->tyreDamage, std::floor(game->tyreDamage));
}

TEST_F(CarDriveTest, TapsAndTankContentDecideHowLongNitrousLasts) {
    CreateCar();
    std::vector<int> reportedTypes;
    CarNitrous::nitrousUsage.Add([&](int type) { reportedTypes.push_back(type); });
    CarNitrous& nitrous = *car->carNitrous;
    nitrous.NitrousActionCallback(1);
    EXPECT_TRUE(reportedTypes.empty()); // nitrous can't be used while the car stands

    AccelerateTo(50);
    constexpr int notInUse = CarNitrous::notInUse, singleUse = CarNitrous::singleUse, doubleUse = CarNitrous::doubleUse;
    const struct {
        float tankContent;
        int taps, expectedType;
        float expectedSeconds;
    } cases[] = {{29, 1, notInUse, 0}, {30, 1, singleUse, 1.5f}, {89.9f, 2, singleUse, 1.5f}, {90, 2, doubleUse, 4.5f}};
    for (const auto& [tankContent, taps, expectedType, expectedSeconds] : cases) {
        reportedTypes.clear();
        nitrous.nitrousValue = tankContent;
        const float speedBefore = Speed();
        nitrous.NitrousActionCallback(taps);
        int frames = 0;
        while (nitrous.NitrousActive() && frames < 500) {
            Step();
            ++frames;
        }

        EXPECT_NEAR(float(frames) * 0.02f, expectedSeconds, 0.05f) << tankContent;
        if (expectedType == notInUse) {
            EXPECT_EQ(reportedTypes, std::vector<int>{notInUse}) << tankContent;
        } else {
            EXPECT_EQ(reportedTypes, (std::vector<int>{expectedType, notInUse})) << tankContent;
            EXPECT_GT(Speed(), speedBefore) << tankContent;
        }
    }
}

} // namespace zento
