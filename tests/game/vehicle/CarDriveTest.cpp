#include "engine/content/Assets.h"
#include "engine/input/Input.h"
#include "engine/math/Random.h"
#include "game/core/GameDataManager.h"
#include "game/vehicle/CarNitrous.h"
#include "game/vehicle/InputController.h"
#include "tests/game/vehicle/RaceCar.h"

#include <limits>

namespace zento {

// Drives with the keys, as a player does.
class CarDriveTest : public RaceCarWorld {
public:
    CarDriveTest() {
        game->isAiControlled = false;
        World::CreateObject("Input").Add<InputController>();
    }
    ~CarDriveTest() override { Keys(0, 0); }

    void Start(int model = 1, Vector3 position = {0, 0.02f, 0}, float heading = 0) {
        Keys(0, 0);
        for (const char* name : {"Car", "Road", "Walls"})
            while (SceneObject* old = World::Find(name)) World::DestroyNow(old);
        game->isDrifting = false;
        MakeBox("Road", {0, -5, 0}, {6000, 10, 6000});
        MakeCar(model, position, heading);
        Step(25);
    }
    void Keys(int accel, int steer, bool handBrake = false) {
        Input::SimulateKey("w", accel > 0);
        Input::SimulateKey("s", accel < 0);
        Input::SimulateKey("d", steer > 0);
        Input::SimulateKey("a", steer < 0);
        Input::SimulateKey("space", handBrake);
    }
    // With the throttle held.
    void RunIntoWall(float heading, float speed) {
        Start(1, {0, 0.02f, 0}, heading);
        MakeBox("Walls", {6, 1, 0}, {2, 3, 900}).friction = 0.9f;
        body->SetVelocity(Quaternion::FromEuler(0, heading, 0) * Vector3{0, 0, speed / 3.6f});
        Keys(1, 0);
    }
    void ReachSpeed(float speed) {
        Keys(1, 0);
        for (int i = 0; i < 1000 && Speed() < speed; ++i) Step();
    }
    float LargestSlip() const {
        float largest = 0;
        for (const WheelComponent& wheel : car->wheels)
            if (const auto& contact = wheel.collider->GroundContact()) largest = std::max(largest, std::abs(contact->sidewaysSlip));
        return largest;
    }
};

TEST_F(CarDriveTest, EveryModelAcceleratesBrakesAndStands) {
    constexpr float shownAs100 = 60;                          // km/h
    const float toldSeconds[] = {2.45f, 2.28f, 1.99f, 2.12f}; // by the garage, see garage.test.mjs
    const float toldMetres[] = {34, 35, 37, 35};
    for (const int model : {1, 2, 3, 4}) {
        SCOPED_TRACE(model);
        Start(model);
        const double start = Time::Now();
        ReachSpeed(shownAs100);
        EXPECT_NEAR(Time::Now() - start, toldSeconds[model - 1], 0.12);
        Step(600);
        EXPECT_NEAR(Speed(), car->carSetting.LimitForwardSpeed, 3);
        EXPECT_LT(std::abs(body->Position().x), 0.2f); // straight ahead

        const float ownPower = car->carSetting.brakePower;
        for (const auto& [power, gain] : {std::pair{ownPower, 1.0f}, {25'942, 1.183f}}) { // as it comes, and with the best brakes that it can get
            Start(model);
            car->carSetting.brakePower = power;
            ReachSpeed(110);
            const float brakesAt = body->Position().z;
            Keys(-1, 0);
            for (int i = 0; i < 200 && Speed() > 1; ++i) Step();
            EXPECT_NEAR(body->Position().z - brakesAt, toldMetres[model - 1] / gain, 1);
        }
        Keys(0, 0);
        Step(150);
        const Vector3 rest = body->Position();
        Step(500);
        EXPECT_LT(Distance(body->Position(), rest), 0.01f);
    }
}

TEST_F(CarDriveTest, GripsInBendsAndSlidesWithTheHandBrakeUntilItCatchesItself) {
    for (const int model : {1, 2, 3, 4})
        for (const float speed : {60.0f, 90.0f, 130.0f}) {
            SCOPED_TRACE(Join("model ", model, " at ", speed, " km/h"));
            Start(model);
            ReachSpeed(speed);
            Keys(1, 1);
            Step(15);
            EXPECT_LT(LargestSlip(), 0.15f);
            Keys(1, 1, true);
            float slide = 0;
            for (int i = 0; i < 50; ++i) {
                Step();
                slide = std::max(slide, SlideAngle());
            }
            EXPECT_TRUE(game->isDrifting);
            Keys(1, 0);
            for (int i = 0; i < 100; ++i) {
                Step();
                slide = std::max(slide, SlideAngle());
            }
            EXPECT_GT(slide, 12);
            EXPECT_LT(slide, 45);
            EXPECT_LT(std::abs(SlideAngle()), 2);
            EXPECT_GT(Speed(), speed * 0.8f);
        }
}

TEST_F(CarDriveTest, NeedsNoReverseGearAtAWall) {
    for (const float heading : {65.0f, 90.0f, 115.0f})
        for (const int steer : {0, -1, 1}) {
            SCOPED_TRACE(Join("heading ", heading, ", steering ", steer));
            RunIntoWall(heading, 90);
            Step(25); // it has hit the wall
            Keys(1, steer);
            int steps = 0;
            while (steps < 300 && (steps < 50 || Speed() < 50)) Step(), ++steps;
            EXPECT_LT(steps, 260);
            EXPECT_GE(-car->transform.Forward().z * float(steer), 0);
        }
}

TEST_F(CarDriveTest, WallsForgiveATouchAndCostWhoRunsIntoThem) {
    const struct {
        float heading, least, most; // degrees to the wall; km/h that are left of 130
    } touches[] = {{4, 124, 135}, {20, 90, 115}, {45, 15, 60}, {80, 0, 15}};
    for (const auto& touch : touches) {
        SCOPED_TRACE(touch.heading);
        RunIntoWall(touch.heading, 130);
        float slowest = 130;
        for (int i = 0; i < 75; ++i) {
            Step();
            slowest = std::min(slowest, Speed());
            EXPECT_FALSE(game->isDrifting); // however it is thrown about
        }
        EXPECT_GE(slowest, touch.least);
        EXPECT_LE(slowest, touch.most);
    }
}

TEST_F(CarDriveTest, IsPutBackWhenItGetsNowhere) {
    Start();
    for (const float side : {-1.0f, 1.0f}) MakeBox("Walls", {side * 1.9f, 1, 6}, {1, 3, 8}, {0, side * -12, 0});
    Step(300);
    EXPECT_FALSE(car->isRecovering); // it has not tried to go anywhere
    Keys(1, 0);
    int steps = 0;
    for (; steps < 500 && !car->isRecovering; ++steps) {
        Keys(1, steps / 20 % 3 - 1); // it twitches
        Step();
    }
    EXPECT_GT(steps, 150);
    EXPECT_LT(steps, 350);
}

TEST_F(CarDriveTest, TurnsAlongWallsAndStaysSaneUnderAnyInput) {
    // Nobody loses the road from sight.
    RunIntoWall(45, 150);
    std::vector<float> headings;
    for (int i = 0; i < 75; ++i) {
        headings.push_back(car->transform.Euler().y);
        Step();
        if (i < 8) continue;
        ASSERT_LT(std::abs(DeltaAngle(headings[size_t(i) - 8], headings[size_t(i)])), 40) << i;
    }
    EXPECT_LT(std::abs(DeltaAngle(headings.back(), 0)), 10);

    Start();
    Random::Seed(5);
    for (int i = 0; i < 3000; ++i) {
        if (i % 7 == 0) Keys(Random::Range(-1, 2), Random::Range(-1, 2), Random::Fraction() > 0.5f);
        if (i % 500 == 0) body->AddForce(Random::OnUnitSphere() * 15000, ForceMode::Impulse);
        Step();
        ASSERT_TRUE(body->Position().IsFinite() && body->Velocity().IsFinite()) << i;
        ASSERT_LT(Speed(), 250) << i;
    }
}

TEST_F(CarDriveTest, LandsOnItsWheelsAndKnowsHowLongItFlew) {
    Start(4);
    MakeBox("Ramp", {0, 0.5f, 130}, {8, 1, 16}, {-15, 0, 0});
    Keys(1, 0);
    float flight = 0;
    for (int i = 0; i < 500 && (flight == 0 || car->carWheels.setting.isAirborne); ++i) {
        Step();
        if (car->carWheels.setting.isAirborne) flight += Time::Delta();
    }
    EXPECT_GT(flight, 0.5f);
    EXPECT_NEAR(car->prevAirBorneTime, flight, 0.03f);
    Step(25);
    EXPECT_LT(Angle(body->Rotation() * Vector3::Up(), Vector3::Up()), 5);
    EXPECT_GT(Speed(), 120);
}

// However its nose meets the slope in the step before it takes off.
TEST_F(CarDriveTest, NoRampHoldsAFastCarBack) {
    AssetFiles::SetBuiltInFolder("build/content/files");
    for (const int model : {1, 2, 3, 4})
        for (const float speed : {34.0f, 45.0f})
            for (int shift = 0; shift < 30; ++shift) {
                Start(model);
                MeshCollider& hull = *car->object.Find("BaseCar_Collider")->Get<MeshCollider>();
                hull.mesh = Asset<MeshData>(Join("cars/meshes/", model, "/Collider.mesh"));
                hull.NotifyShapeChanged();
                SceneObject& ramp = World::CreateObject("Ramp");
                ramp.transform.SetPose({0.3f, 0, 40 + float(shift) * 0.06f}, Quaternion::FromEuler(0, 180, 0));
                MeshCollider& slope = ramp.Add<MeshCollider>();
                slope.mesh = Asset<MeshData>("resources/PowerUps/rampTouched.mesh");
                slope.NotifyShapeChanged();
                body->SetVelocity({0, 0, speed});
                Keys(1, 0);
                for (int i = 0; i < 100; ++i) {
                    const float before = body->Velocity().z;
                    Step();
                    ASSERT_GT(body->Velocity().z, before - 2) << "model " << model << " at " << speed << " m/s, " << shift;
                }
                World::DestroyNow(&ramp);
            }
}

TEST_F(CarDriveTest, RecoversFromItsRoofOnceAndKeepsAResultThatCameMeanwhile) {
    Start();
    const auto turnOver = [this] { body->Teleport({0, 1.5f, 0}, Quaternion::FromEuler(0, 0, 180)); };
    turnOver();
    Step(140);
    EXPECT_FALSE(car->isRecovering); // 2.8 s
    Step(15);
    ASSERT_TRUE(car->isRecovering);
    EXPECT_EQ(GameManager::_gameStatus, GameStatus::Recovery);
    car->StartRecovery(); // changes nothing
    Step(30);
    EXPECT_FALSE(car->isRecovering);
    EXPECT_EQ(GameManager::_gameStatus, GameStatus::Race);
    EXPECT_LT(Angle(body->Rotation() * Vector3::Up(), Vector3::Up()), 5);

    car->StartRecovery();
    GameManager::_gameStatus = GameStatus::Result;
    Step(30);
    EXPECT_FALSE(car->isRecovering);
    EXPECT_EQ(GameManager::_gameStatus, GameStatus::Result);
}

TEST_F(CarDriveTest, TakesOnlyUsableNumbersFromTheBackend) {
    World::CreateObject("Data").Add<GameDataManager>();
    Attr attr;
    attr.t_s.phy.cur_t_s = 300;
    attr.a.phy.cur_accl = std::numeric_limits<double>::quiet_NaN();
    attr.b.phy.cur_b_p = 7000;
    GameDataManager::instance->carGameplayData = attr;
    Start();
    EXPECT_FLOAT_EQ(car->carSetting.LimitForwardSpeed, 180);
    EXPECT_FLOAT_EQ(car->carSetting.LimitBackwardSpeed, 36);
    EXPECT_FLOAT_EQ(car->carSetting.brakePower, 7000);
    EXPECT_GT(car->carSetting.gears[1], 1); // the template's
    EXPECT_GT(car->carSetting.maxRPM, 0);
}

TEST_F(CarDriveTest, CountsTyresOnlyOverTheLengthOfADrift) {
    Start(1, {500, 0.02f, 500}); // far from where the last drift ended
    game->Enable_TyreDamage = true;
    ReachSpeed(90);
    Keys(1, 1, true);
    Vector3 before = body->Position();
    float length = 0;
    for (int i = 0; i < 200; ++i) {
        if (i == 50) Keys(1, 0);
        Step();
        if (game->isDrifting) length += Distance(body->Position(), before);
        before = body->Position();
    }
    EXPECT_FALSE(game->isDrifting);
    EXPECT_NEAR(game->tyreDamage, length, 3);
    EXPECT_EQ(game->tyreDamage, std::floor(game->tyreDamage));
}

TEST_F(CarDriveTest, NitrousPushesDrainsAndTellsItsListeners) {
    Start();
    std::vector<int> types;
    CarNitrous::nitrousUsage.Add([&](int type) { types.push_back(type); });
    CarNitrous& tank = *car->carNitrous;
    tank.NitrousActionCallback(1); // a standing car fires none
    EXPECT_TRUE(types.empty());
    ReachSpeed(50);
    const struct {
        float content;
        int taps, type;
        float seconds;
    } uses[] = {{29, 1, 0, 0}, {30, 1, 1, 1.5f}, {89.9f, 2, 1, 1.5f}, {90, 2, 2, 4.5f}};
    for (const auto& use : uses) {
        types.clear();
        tank.nitrousValue = use.content;
        const float speed = Speed();
        tank.NitrousActionCallback(use.taps);
        int steps = 0;
        for (; tank.NitrousActive() && steps < 500; ++steps) Step();
        EXPECT_NEAR(float(steps) * 0.02f, use.seconds, 0.05f) << use.content;
        EXPECT_EQ(types, use.type == 0 ? std::vector<int>{0} : (std::vector<int>{use.type, 0})) << use.content;
        EXPECT_TRUE(use.type == 0 || Speed() > speed) << use.content;
    }
}

} // namespace zento
