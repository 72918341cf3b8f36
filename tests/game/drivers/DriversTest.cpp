#include "engine/physics/Physics.h"
#include "game/core/ui/ScreensManager.h"
#include "game/drivers/CheckPointsManager.h"
#include "game/drivers/PoliceCar.h"
#include "game/race/RaceMiniMap.h"
#include "tests/game/drivers/DriversRace.h"
#include "tests/support/RaceCar.h"
#include "tests/support/TestWorld.h"

namespace zento {

class DriversTest : public TestWorld {};

// Four opponents and twenty others, on a track of each map. How it goes differs from machine to machine, as the last bits
// of sines do: this asks what holds for every course of a race.
TEST_F(DriversTest, RaceThroughTraffic) {
    int overtakings = 0;
    for (const auto& [map, trackId] : {std::pair("CITY", 1), std::pair("DESERT", 2)}) {
        SCOPED_TRACE(map);
        DriversRace race(map, trackId, 4, 20, 7);
        ASSERT_TRUE(race.isReady);
        const auto isOnFirstLap = [](const auto& bot) { return bot.laps.empty(); };
        while (race.time < 180 && std::any_of(race.bots.begin(), race.bots.end(), isOnFirstLap)) race.Run(1);
        for (const auto& bot : race.bots) {
            ASSERT_FALSE(bot.laps.empty()) << bot.driver->object.name << " is at " << bot.Progress() << " m";
            EXPECT_GT(bot.laps[0], 45);                                // s; it has not cut across
            EXPECT_LT(bot.longestRest, 15) << bot.driver->object.name; // s; it is put back after 4
        }
        int stuck = 0;
        for (const auto& vehicle : race.traffic) stuck += vehicle.longestRest > 30;
        EXPECT_LE(stuck, 5); // an accident may block some, for a while
        EXPECT_EQ(race.falls, 0);
        EXPECT_LT(race.respawns, 20);
        overtakings += race.overtakings;

        CheckPointsManager* checkPoints = World::FindComponent<CheckPointsManager>(true);
        ASSERT_TRUE(checkPoints);
        EXPECT_EQ(checkPoints->trackID, trackId);
        EXPECT_GT(checkPoints->GetCheckPoints().size(), 20u);
    }
    EXPECT_GT(overtakings, 0);
    EXPECT_EQ(complaints, std::vector<std::string>());
}

TEST_F(DriversTest, PutsBackWhoIsLost) {
    DriversRace race("CITY", 1, 1, 2, 1);
    ASSERT_TRUE(race.isReady);
    const auto isOnItsWay = [](const AiCarContrtoller& driver) {
        const WaypointCircuit& circuit = *driver.waypointTracker->circuit;
        return Distance(driver.transform.Position(), circuit.GetCurrentPoint(circuit.GetNearestPointIndex(driver.transform.Position()))) < 20;
    };
    AiCarContrtoller &bot = *race.bots[0].driver, &bus = *race.traffic[0].driver;
    bot.vehicleRigidBody->Teleport({-60, 1, 0}, Quaternion{}); // the sea
    // Wedged in between four walls.
    const Vector3 place = bus.transform.Position();
    for (const Vector3 side : {Vector3{1, 0, 0}, {-1, 0, 0}, {0, 0, 1}, {0, 0, -1}}) {
        SceneObject& wall = World::CreateObject("Wall");
        wall.transform.SetPosition(place + side * 4);
        wall.Add<BoxCollider>().size = Vector3{std::abs(side.z) * 8 + 1, 6, std::abs(side.x) * 8 + 1};
    }
    EXPECT_FALSE(isOnItsWay(bot));
    race.Run(3);
    EXPECT_TRUE(isOnItsWay(bot));
    EXPECT_LT(Distance(bus.transform.Position(), place), 5);
    // Thrown by a blast, it stands on its wheels again, and its body touches nothing.
    bot.OnMissileHit();
    bot.vehicleRigidBody->Stop();
    for (WheelCollider* wheel : bot.wheels) wheel->motorTorque = 0;
    const Vector3 landed = bot.transform.Position();
    race.Run(10);
    EXPECT_GT(Distance(bot.transform.Position(), landed), 20);
    race.Run(30);
    EXPECT_GT(Distance(bus.transform.Position(), place), 8);
    EXPECT_TRUE(isOnItsWay(bus));
}

TEST_F(DriversTest, MotorbikesLeanIntoBendsUntilTheyAreHit) {
    DriversRace race("CITY", 1, 0, 12, 1);
    ASSERT_TRUE(race.isReady);
    const auto found = std::find_if(race.traffic.begin(), race.traffic.end(), [](const auto& vehicle) { return vehicle.driver->isBike; });
    ASSERT_NE(found, race.traffic.end());
    AiCarContrtoller& bike = *found->driver;
    float inwards = 0, most = 0; // degrees
    for (int i = 0; i < 600; ++i) {
        race.Run(0.1f);
        const float lean = -DeltaAngle(0, bike.transform.Euler().z); // to the right
        const float turning = bike.vehicleRigidBody->AngularVelocity().y;
        most = std::max(most, std::abs(lean));
        if (std::abs(turning) > 0.2f) inwards = std::max(inwards, lean * (turning > 0 ? 1 : -1));
    }
    EXPECT_GT(found->Progress(), 200);
    EXPECT_GT(inwards, 5);
    EXPECT_LT(most, 55);
    EXPECT_FALSE(bike.dead);

    SceneObject& car = World::CreateObject("Car");
    car.transform.SetPose(bike.transform.Position() - bike.transform.Forward() * 4 + Vector3{0, 0.2f, 0}, bike.transform.Rotation());
    car.Add<BoxCollider>().size = {1.8f, 1, 3};
    RigidBody& body = car.Add<RigidBody>();
    body.mass = 1200;
    body.SetVelocity(bike.transform.Forward() * 35);
    race.Run(2);
    EXPECT_TRUE(bike.dead);
    EXPECT_FALSE(bike.IsEnabled());
    const SceneObject* rider = bike.object.Find("Rider/Hips");
    EXPECT_GT(Distance(rider->transform.Position(), bike.transform.Position()), 1);
}

// Some drive over the forecourt on the inside of the bend, and are back on their way afterwards.
TEST_F(DriversTest, TakesAShortcut) {
    DriversRace race("DESERT", 0, 4, 0, 1);
    ASSERT_TRUE(race.isReady);
    const auto isOnFirstLap = [](const auto& bot) { return bot.laps.empty(); };
    std::set<const AiCarContrtoller*> took;
    while (race.time < 150 && std::any_of(race.bots.begin(), race.bots.end(), isOnFirstLap)) {
        race.Run(0.1f);
        for (const auto& bot : race.bots)
            if (bot.driver->isGoingOnShortcut) took.insert(bot.driver);
    }
    EXPECT_FALSE(took.empty());
    EXPECT_LT(took.size(), race.bots.size());
    for (const auto& bot : race.bots) {
        EXPECT_FALSE(bot.laps.empty()) << bot.driver->object.name << " is at " << bot.Progress() << " m";
        EXPECT_LT(bot.longestRest, 5);
    }
}

// The police takes up the chase of a fast bot, gets past it, and gives up when the bot is slow.
TEST_F(DriversTest, PoliceChasesWhoIsFast) {
    DriversRace race("CITY", 1, 1, 20, 1);
    ASSERT_TRUE(race.isReady);
    AiCarContrtoller& bot = *race.bots[0].driver;
    bot.maxSpeed = bot.tempMaxSpeed = 115;
    PoliceCar* police = nullptr;
    const auto findChase = [&] {
        for (const auto& vehicle : race.traffic)
            if (PoliceCar* car = vehicle.driver->policeCar; car && car->targetFixed) police = car;
        return police != nullptr;
    };
    while (race.time < 150 && !findChase()) race.Run(0.1f);
    ASSERT_TRUE(police);
    AiCarContrtoller& driver = *police->object.Get<AiCarContrtoller>();
    EXPECT_TRUE(bot.object.Find("PoliceTarget"));
    EXPECT_GT(driver.maxSpeed, bot.maxSpeed);
    const float began = race.time;
    while (race.time < began + 40 && police->targetFixed && !police->isTargetBehindThisCar) race.Run(0.1f);
    EXPECT_TRUE(police->isTargetBehindThisCar);

    bot.StartRoutine(bot.StopVehicle());
    race.Run(1);
    EXPECT_TRUE(police->targetFixed); // it may only have braked for a bend
    race.Run(4);
    EXPECT_FALSE(police->targetFixed);
    EXPECT_FALSE(bot.object.Find("PoliceTarget"));
    EXPECT_FALSE(bot.object.Get<FollowableTarget>());
    EXPECT_EQ(driver.maxSpeed, 40);
    EXPECT_TRUE(driver.IsEnabled());

    // It stops on a fast display as on any other, though it slides.
    race.frame = 1 / 144.0f;
    driver.vehicleRigidBody->SetVelocity(driver.transform.Forward() * 30 + driver.transform.Right() * 3);
    driver.StartRoutine(driver.StopVehicle());
    race.Run(0.6f);
    EXPECT_LT(driver.vehicleRigidBody->Velocity().Length(), 1);
}

// The player is told where the police is.
TEST_F(DriversTest, PoliceChasesThePlayer) {
    DriversRace race("DESERT", 2, 0, 20, 1);
    ASSERT_TRUE(race.isReady);
    const auto isPolice = [](const auto& vehicle) { return bool(vehicle.driver->policeCar); };
    AiCarContrtoller& police = *std::find_if(race.traffic.begin(), race.traffic.end(), isPolice)->driver;
    SceneObject& car = World::CreateObject("Car");
    car.tag = "Player";
    car.layer = LayerIndex("Car");
    car.transform.SetPose(police.transform.Position() + Vector3::Up() * 3 - police.transform.Forward() * 8, police.transform.Rotation());
    car.Add<BoxCollider>();
    RigidBody& body = car.Add<RigidBody>();
    body.usesGravity = false;
    TestCarControl& control = car.Add<TestCarControl>();
    control.myRigidbody = &body;
    GameManager& game = *GameManager::instance;
    game.carControl = &control;
    game.carTransform = &car;

    game.currentSpeed = 150; // as it is shown: 90 km/h
    body.SetVelocity(police.transform.Forward() * 25);
    race.Run(0.2f);
    EXPECT_FALSE(police.policeCar->targetFixed);
    game.currentSpeed = 250;
    body.SetVelocity(police.transform.Forward() * 40);
    race.Run(0.2f);
    EXPECT_TRUE(police.policeCar->targetFixed);

    // It is still slow, and in the way.
    const Vector3 forward = police.transform.Forward();
    body.Teleport(police.transform.Position() + Vector3::Up() - forward * 6, police.transform.Rotation());
    body.SetVelocity(police.vehicleRigidBody->Velocity() + forward * 15);
    race.Run(0.6f);
    EXPECT_TRUE(police.policeCar->targetFixed);
    const SceneObject* indicator = car.Find("PoliceCarIndicator/Indicator");
    ASSERT_TRUE(indicator);
    World::DestroyNow(&car);
    race.Run(0.2f);
    EXPECT_FALSE(police.policeCar->targetFixed);
    EXPECT_EQ(complaints, std::vector<std::string>());
}

// Their police comes with the server's list, after the screen of the race.
TEST_F(DriversTest, PoliceIsOnTheMapOfARaceAgainstOthers) {
    DriversRace race("DESERT", 2, 0, 0, 1);
    ASSERT_TRUE(race.isReady);
    GameManager::instance->Is_Multiplayer = true;
    World::CreateObject("Screens").Add<ScreensManager>();
    Step();
    SceneObject& hud = *Template::Load("ui/screens/GameHudMultiplayer.json")->Instantiate();
    const RaceMiniMap& map = *hud.GetInChildren<RaceMiniMap>(true);
    std::vector<TrafficSpawnData> traffic{{1, 1}, {21, 1}};
    std::vector<std::string> places;
    SpawnVehicles::instance->policeParent = &World::CreateObject("Police");
    SpawnVehicles::instance->SpawnVehicles_Multiplayer(traffic, places);
    EXPECT_TRUE(StepUntil([&] { return map.HasIcon(RaceMiniMap::firstPoliceKey); }, 60, 0));
    EXPECT_FALSE(map.HasIcon(RaceMiniMap::firstPoliceKey + 1));
}

TEST_F(DriversTest, TrafficIsSentAndTakenOver) {
    DriversRace race("DESERT", 2, 0, 6, 1);
    ASSERT_TRUE(race.isReady);
    race.Run(5);
    TrafficCarManager& registry = *TrafficCarManager::instance;
    registry.SortDictionaryOrderForMultiplayerSunc();
    const std::vector<std::string> sent = registry.GetTrafficCurrentPositionData();
    ASSERT_EQ(sent.size(), 6u);
    race.Run(10);
    std::vector<std::string> received = sent;
    received[1] = "nowhere|0|0";
    received[2] = "1,2|3|4";
    received.push_back("1,2,3|0|0"); // of a vehicle that is not there
    registry.UpdateTrafficCarsPosition(received);
    EXPECT_TRUE(received.empty());
    EXPECT_EQ(complaints.size(), 3u);
    const std::vector<std::string> now = registry.GetTrafficCurrentPositionData();
    for (size_t i = 0; i < sent.size(); ++i) {
        const std::string place = sent[i].substr(0, sent[i].find(',')), after = now[i].substr(0, now[i].find(','));
        if (i == 1 || i == 2) EXPECT_NE(after, place);
        else EXPECT_NEAR(std::stof(after), std::stof(place), 0.02f);
        const AiCarContrtoller& driver = *registry.trafficVehicles[i].second;
        if (i != 1 && i != 2) {
            EXPECT_NEAR(driver.vehicleRigidBody->Velocity().Length() * 3.6f, driver.currentSpeed, 0.5f);
            EXPECT_LT(Distance(driver.vehicleRigidBody->Position(), driver.transform.Position()), 0.01f) << "it would drive on from where it was";
        }
    }
}

TEST_F(DriversTest, WayPointsAreNamedAndPutInOrder) {
    SceneObject* made = Template::FromJson(R"({
        "name": "Loop", "active": false, "children": [{"name": "A"}, {"name": "B"}, {"name": "C"}],
        "components": [{"type": "RenameChildrens", "end": 1, "width": 14, "range": 20}, {"type": "WaypointCircuit"}, {"type": "CheckPointAssistent"}]
    })",
                                           "loop")
                            ->Instantiate();
    ASSERT_TRUE(made);
    Component& tool = *made->Components()[0];
    tool.CallOperation("ChangePosition");
    EXPECT_EQ(made->Child(0)->name + made->Child(1)->name + made->Child(2)->name, "CBA");
    tool.CallOperation("RenameAndFindRoadWidth");
    EXPECT_EQ(made->Child(1)->name, "AI_Waypoint_1_w14_r20");
    EXPECT_EQ(made->Child(2)->name, "A");
    made->Components()[2]->CallOperation("AddChildrens");
    EXPECT_EQ(made->Get<WaypointCircuit>()->wayPoints.size(), 3u);
}

// A square of 40 m a side.
TEST_F(DriversTest, PlacesOnACircuit) {
    SceneObject* made = Template::FromJson(R"({
        "name": "Loop", "children": [{"name": "A"}, {"name": "B", "position": [0, 0, 40]}, {"name": "C", "position": [40, 0, 40]}, {"name": "D", "position": [40, 0, 0]}],
        "components": [{"type": "WaypointCircuit", "wayPoints": [{"item": "A"}, {"item": "B"}, {"item": "C"}, {"item": "D"}]}]
    })",
                                           "loop")
                            ->Instantiate();
    WaypointCircuit& loop = *made->Get<WaypointCircuit>();
    struct Case {
        float distance;
        int hint;
        Vector3 place;
        int nextHint;
    };
    const Case cases[] = {
        {0, 4, {0, 0, 0}, 0},    {160, 4, {0, 0, 0}, 0},  {163, 4, {0, 0, 3}, 1},
        {-10, 4, {10, 0, 0}, 4}, {50, 1, {10, 0, 40}, 2}, {50, 3, {40, 0, 40}, 3}, // behind the hint: where its segment begins
        {5, 0, {40, 0, 0}, 4},                                                     // from the closing segment on
        {165, 3, {0, 0, 5}, 1},                                                    // past the end of the lap
    };
    for (const Case& one : cases) {
        int hint = one.hint;
        const Vector3 place = loop.GetRoutePosition(one.distance, hint, true);
        EXPECT_LT(Distance(place, one.place), 0.001f) << one.distance << " m from " << one.hint;
        EXPECT_EQ(hint, one.nextHint) << one.distance << " m from " << one.hint;
    }
}

} // namespace zento
