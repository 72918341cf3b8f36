#include "engine/physics/Physics.h"
#include "game/core/ui/ScreensManager.h"
#include "game/drivers/CheckPointsManager.h"
#include "game/drivers/PoliceCar.h"
#include "game/race/hud/RaceMiniMap.h"
#include "tests/game/drivers/DriversRace.h"
#include "tests/support/RaceCar.h"
#include "tests/support/TestWorld.h"

namespace zento {

class DriversTest : public TestWorld {};

// The course of a race differs between machines because of rounding. So this test only checks what is true for every race.
TEST_F(DriversTest, BotsFinishLapThroughTraffic) {
    constexpr float maxLapTime = 180;         // s
    constexpr float shortestPossibleLap = 45; // seconds; a bot that is faster has cut corners
    const struct {
        const char* map;
        int trackId;
    } tracks[] = {{"CITY", 1}, {"DESERT", 2}};
    int overtakingCount = 0;
    for (const auto& track : tracks) {
        SCOPED_TRACE(track.map);
        DriversRace race({.map = track.map, .trackId = track.trackId, .botCount = 4, .trafficCount = 20, .seed = 7});
        ASSERT_TRUE(race.isReady);

        while (race.time < maxLapTime && !race.HasEachBotFinishedALap()) race.Run(1);

        for (const auto& bot : race.bots) {
            const std::string& name = bot.driver->object.name;
            ASSERT_FALSE(bot.lapTimes.empty()) << name << " has only driven " << bot.DistanceDriven() << " m";
            EXPECT_GT(bot.lapTimes[0], shortestPossibleLap);
            EXPECT_LT(bot.longestStop, 15) << name;
        }
        const auto wasStuck = [](const auto& vehicle) { return vehicle.longestStop > 30; };
        EXPECT_LE(std::ranges::count_if(race.traffic, wasStuck), 5); // an accident may block some vehicles for a while
        EXPECT_EQ(race.framesBelowTrack, 0);
        EXPECT_LT(race.respawnCount, 20);
        overtakingCount += race.overtakingCount;

        // The race uses the checkpoints of this track.
        CheckPointsManager* checkPoints = World::FindComponent<CheckPointsManager>(true);
        ASSERT_TRUE(checkPoints);
        EXPECT_EQ(checkPoints->trackID, track.trackId);
        EXPECT_GT(checkPoints->GetCheckPoints().size(), 20u);
    }
    EXPECT_GT(overtakingCount, 0);
    EXPECT_EQ(complaints, std::vector<std::string>());
}

static void EncloseWithWalls(Vector3 centre) {
    const struct {
        Vector3 offset, size; // m
    } walls[] = {
        {.offset = {4, 0, 0}, .size = {1, 6, 9}},
        {.offset = {-4, 0, 0}, .size = {1, 6, 9}},
        {.offset = {0, 0, 4}, .size = {9, 6, 1}},
        {.offset = {0, 0, -4}, .size = {9, 6, 1}},
    };
    for (const auto& [offset, size] : walls) {
        SceneObject& wall = World::CreateObject("Wall");
        wall.transform.SetPosition(centre + offset);
        wall.Add<BoxCollider>().size = size;
    }
}

TEST_F(DriversTest, VehiclesReturnToTheTrackWhenLostStuckOrHitByABlast) {
    DriversRace race({.map = "CITY", .trackId = 1, .botCount = 1, .trafficCount = 2});
    ASSERT_TRUE(race.isReady);
    const auto isOnTrack = [](const AiCarContrtoller& driver) {
        const Vector3 position = driver.transform.Position();
        const WaypointCircuit& circuit = *driver.waypointTracker->circuit;
        return Distance(position, circuit.GetCurrentPoint(circuit.GetNearestPointIndex(position))) < 20;
    };
    AiCarContrtoller& lostBot = *race.bots[0].driver;
    const AiCarContrtoller& stuckVehicle = *race.traffic[0].driver;

    // The bot is in the sea, so it is respawned soon. The other vehicle is stuck, but traffic must wait longer before it is respawned.
    const Vector3 seaPosition{-60, 1, 0};
    lostBot.vehicleRigidBody->Teleport(seaPosition, Quaternion{});
    const Vector3 stuckPosition = stuckVehicle.transform.Position();
    EncloseWithWalls(stuckPosition);
    EXPECT_FALSE(isOnTrack(lostBot));
    race.Run(3);
    EXPECT_TRUE(isOnTrack(lostBot));
    EXPECT_LT(Distance(stuckVehicle.transform.Position(), stuckPosition), 5);

    // A blast makes the driver lose control until the car's body touches the road. Here, the car has landed on its wheels, so this never
    // happens. The driver must go on all the same.
    lostBot.OnMissileHit();
    lostBot.vehicleRigidBody->Stop();
    for (WheelCollider* wheel : lostBot.wheels) wheel->motorTorque = 0;
    const Vector3 landingPosition = lostBot.transform.Position();
    race.Run(10);
    EXPECT_GT(Distance(lostBot.transform.Position(), landingPosition), 20);

    // Now the stuck vehicle has been respawned outside the walls.
    race.Run(30);
    EXPECT_GT(Distance(stuckVehicle.transform.Position(), stuckPosition), 8);
    EXPECT_TRUE(isOnTrack(stuckVehicle));
}

TEST_F(DriversTest, TrafficSoonStopsRollingBackAfterAHeadOnCrash) {
    DriversRace race({.map = "CITY", .trackId = 1, .botCount = 0, .trafficCount = 1});
    ASSERT_TRUE(race.isReady);
    const AiCarContrtoller& driver = *race.traffic[0].driver;
    race.Run(5);
    driver.vehicleRigidBody->SetVelocity(driver.transform.Forward() * -15);
    race.Run(5);
    EXPECT_GT(Dot(driver.vehicleRigidBody->Velocity(), driver.transform.Forward()), -1);
}

TEST_F(DriversTest, MotorbikeLeansIntoBendsAndLosesItsRiderWhenHit) {
    DriversRace race({.map = "CITY", .trackId = 1, .botCount = 0, .trafficCount = 12});
    ASSERT_TRUE(race.isReady);
    const auto bikeRecord = std::ranges::find_if(race.traffic, [](const auto& vehicle) { return vehicle.driver->isBike; });
    ASSERT_NE(bikeRecord, race.traffic.end());
    AiCarContrtoller& bike = *bikeRecord->driver;

    // The motorbike drives for a minute.
    float maxLean = 0, maxLeanIntoBend = 0; // degrees
    for (int i = 0; i < 600; ++i) {
        race.Run(0.1f);
        const float leanToRight = -DeltaAngle(0, bike.transform.Euler().z);
        const float turningSpeed = bike.vehicleRigidBody->AngularVelocity().y; // radians per second; positive to the right
        maxLean = std::max(maxLean, std::abs(leanToRight));
        if (turningSpeed > 0.2f) maxLeanIntoBend = std::max(maxLeanIntoBend, leanToRight);
        if (turningSpeed < -0.2f) maxLeanIntoBend = std::max(maxLeanIntoBend, -leanToRight);
    }
    EXPECT_GT(bikeRecord->DistanceDriven(), 200);
    EXPECT_GT(maxLeanIntoBend, 5);
    EXPECT_LT(maxLean, 55);
    EXPECT_FALSE(bike.dead);

    // A car hits the motorbike from behind.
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

TEST_F(DriversTest, SomeBotsTakeTheShortcutAndAllFinishTheLap) {
    DriversRace race({.map = "DESERT", .trackId = 0, .botCount = 4, .trafficCount = 0});
    ASSERT_TRUE(race.isReady);

    constexpr float maxLapTime = 150; // s
    std::set<const AiCarContrtoller*> botsOnShortcut;
    while (race.time < maxLapTime && !race.HasEachBotFinishedALap()) {
        race.Run(0.1f);
        for (const auto& bot : race.bots)
            if (bot.driver->isGoingOnShortcut) botsOnShortcut.insert(bot.driver);
    }

    EXPECT_FALSE(botsOnShortcut.empty());
    EXPECT_LT(botsOnShortcut.size(), race.bots.size());
    for (const auto& bot : race.bots) {
        EXPECT_FALSE(bot.lapTimes.empty()) << bot.driver->object.name << " has only driven " << bot.DistanceDriven() << " m";
        EXPECT_LT(bot.longestStop, 5);
    }
}

// Returns a police car that chases a vehicle, or null if there is none.
static PoliceCar* FindChasingPoliceCar(const DriversRace& race) {
    for (const auto& vehicle : race.traffic) {
        PoliceCar* policeCar = vehicle.driver->policeCar;
        if (policeCar && policeCar->targetFixed) return policeCar;
    }
    return nullptr;
}

TEST_F(DriversTest, PoliceOvertakesFastBotAndGivesUpWhenTheBotStops) {
    DriversRace race({.map = "CITY", .trackId = 1, .botCount = 1, .trafficCount = 20});
    ASSERT_TRUE(race.isReady);
    AiCarContrtoller& bot = *race.bots[0].driver;
    constexpr float botSpeed = 115; // km/h; the police chases vehicles that are faster than 90 km/h
    bot.maxSpeed = botSpeed;
    bot.tempMaxSpeed = botSpeed;

    // The bot passes a police car.
    PoliceCar* policeCar = nullptr;
    while (race.time < 150 && !policeCar) {
        race.Run(0.1f);
        policeCar = FindChasingPoliceCar(race);
    }
    ASSERT_TRUE(policeCar);
    AiCarContrtoller& policeDriver = *policeCar->object.Get<AiCarContrtoller>();
    EXPECT_TRUE(bot.object.Find("PoliceTarget"));
    EXPECT_GT(policeDriver.maxSpeed, bot.maxSpeed);

    // The police car overtakes the bot.
    const float maxChaseEnd = race.time + 40;
    while (race.time < maxChaseEnd && policeCar->targetFixed && !policeCar->isTargetBehindThisCar) race.Run(0.1f);
    EXPECT_TRUE(policeCar->isTargetBehindThisCar);

    // The bot stops. The chase only ends after 3 s, because the bot may have braked for a bend.
    constexpr float normalPoliceSpeed = 40; // km/h
    bot.StartRoutine(bot.StopVehicle());
    race.Run(1);
    EXPECT_TRUE(policeCar->targetFixed);
    race.Run(4);
    EXPECT_FALSE(policeCar->targetFixed);
    EXPECT_FALSE(bot.object.Find("PoliceTarget"));
    EXPECT_FALSE(bot.object.Get<FollowableTarget>());
    EXPECT_EQ(policeDriver.maxSpeed, normalPoliceSpeed);
    EXPECT_TRUE(policeDriver.IsEnabled());

    // At a high frame rate, the police car must stop just as quickly, even if it slides sideways.
    race.frameLength = 1 / 144.0f;
    policeDriver.vehicleRigidBody->SetVelocity(policeDriver.transform.Forward() * 30 + policeDriver.transform.Right() * 3);
    policeDriver.StartRoutine(policeDriver.StopVehicle());
    race.Run(0.6f);
    EXPECT_LT(policeDriver.vehicleRigidBody->Velocity().Length(), 1);
}

// Creates a car of the local player that floats above the road.
static SceneObject& CreatePlayersCar(Vector3 position, const Quaternion& rotation) {
    SceneObject& car = World::CreateObject("Car");
    car.tag = "Player";
    car.layer = LayerIndex("Car");
    car.transform.SetPose(position, rotation);
    car.Add<BoxCollider>();
    RigidBody& body = car.Add<RigidBody>();
    body.usesGravity = false;
    TestCarControl& carControl = car.Add<TestCarControl>();
    carControl.myRigidbody = &body;
    GameManager::instance->carControl = &carControl;
    GameManager::instance->carTransform = &car;
    return car;
}

TEST_F(DriversTest, PoliceChasesThePlayerOnlyAboveTheSpeedLimit) {
    DriversRace race({.map = "DESERT", .trackId = 2, .botCount = 0, .trafficCount = 20});
    ASSERT_TRUE(race.isReady);
    const auto isPolice = [](const auto& vehicle) { return bool(vehicle.driver->policeCar); };
    AiCarContrtoller& policeDriver = *std::ranges::find_if(race.traffic, isPolice)->driver;
    const Transform& policeTransform = policeDriver.transform;
    SceneObject& playersCar = CreatePlayersCar(policeTransform.Position() + Vector3::Up() * 3 - policeTransform.Forward() * 8, policeTransform.Rotation());
    RigidBody& body = *playersCar.Get<RigidBody>();

    // The speed limit is 90 km/h. The speedometer shows 150 km/h at this speed.
    GameManager::instance->currentSpeed = 150;
    body.SetVelocity(policeTransform.Forward() * 25);
    race.Run(0.2f);
    EXPECT_FALSE(policeDriver.policeCar->targetFixed);
    GameManager::instance->currentSpeed = 250;
    body.SetVelocity(policeTransform.Forward() * 40);
    race.Run(0.2f);
    EXPECT_TRUE(policeDriver.policeCar->targetFixed);

    // At first, the police car is slower than the player and in the player's way. It must not give up when the player reaches it.
    const Vector3 forward = policeTransform.Forward();
    body.Teleport(policeTransform.Position() + Vector3::Up() - forward * 6, policeTransform.Rotation());
    body.SetVelocity(policeDriver.vehicleRigidBody->Velocity() + forward * 15);
    race.Run(0.6f);
    EXPECT_TRUE(policeDriver.policeCar->targetFixed);
    const SceneObject* arrowToPolice = playersCar.Find("PoliceCarIndicator/Indicator");
    ASSERT_TRUE(arrowToPolice);

    // The chase ends when the player leaves the race.
    World::DestroyNow(&playersCar);
    race.Run(0.2f);
    EXPECT_FALSE(policeDriver.policeCar->targetFixed);
    EXPECT_EQ(complaints, std::vector<std::string>());
}

// In a multiplayer race, the server sends the list of traffic vehicles after the HUD has been loaded.
TEST_F(DriversTest, MiniMapShowsPoliceThatArrivesAfterTheHud) {
    DriversRace race({.map = "DESERT", .trackId = 2, .botCount = 0, .trafficCount = 0});
    ASSERT_TRUE(race.isReady);
    GameManager::instance->Is_Multiplayer = true;
    World::CreateObject("Screens").Add<ScreensManager>();
    Step();
    SceneObject& hud = *Template::Load("ui/screens/GameHudMultiplayer.json")->Instantiate();
    const RaceMiniMap& miniMap = *hud.GetInChildren<RaceMiniMap>(true);

    constexpr int car = 1, policeCar = 21; // models
    std::vector<TrafficSpawnData> traffic{{.i = car, .l = 1}, {.i = policeCar, .l = 1}};
    std::vector<std::string> positions;
    SpawnVehicles::instance->policeParent = &World::CreateObject("Police");
    SpawnVehicles::instance->SpawnVehicles_Multiplayer(traffic, positions);

    EXPECT_TRUE(StepUntil([&] { return miniMap.HasIcon(RaceMiniMap::firstPoliceKey); }, 60, 0));
    EXPECT_FALSE(miniMap.HasIcon(RaceMiniMap::firstPoliceKey + 1));
}

TEST_F(DriversTest, TrafficReturnsToReceivedPositionsAndIgnoresInvalidOnes) {
    DriversRace race({.map = "DESERT", .trackId = 2, .botCount = 0, .trafficCount = 6});
    ASSERT_TRUE(race.isReady);
    race.Run(5);
    TrafficCarManager& trafficManager = *TrafficCarManager::instance;
    trafficManager.SortDictionaryOrderForMultiplayerSunc();
    const std::vector<std::string> sentPositions = trafficManager.GetTrafficCurrentPositionData();
    ASSERT_EQ(sentPositions.size(), 6u);
    race.Run(10);

    // Three of the records are invalid. A valid one begins with "x,y,z|", and there is no seventh vehicle.
    std::vector<std::string> receivedPositions = sentPositions;
    receivedPositions[1] = "nowhere|0|0";
    receivedPositions[2] = "1,2|3|4";
    receivedPositions.push_back("1,2,3|0|0");
    trafficManager.UpdateTrafficCarsPosition(receivedPositions);
    EXPECT_TRUE(receivedPositions.empty());
    EXPECT_EQ(complaints.size(), 3u);

    const std::vector<std::string> newPositions = trafficManager.GetTrafficCurrentPositionData();
    const auto readX = [](const std::string& position) { return position.substr(0, position.find(',')); };
    for (const size_t i : {1, 2}) EXPECT_NE(readX(newPositions[i]), readX(sentPositions[i]));
    for (const size_t i : {0, 3, 4, 5}) {
        EXPECT_NEAR(std::stof(readX(newPositions[i])), std::stof(readX(sentPositions[i])), 0.02f);
        const AiCarContrtoller& driver = *trafficManager.trafficVehicles[i].second;
        EXPECT_NEAR(driver.vehicleRigidBody->Velocity().Length() * 3.6f, driver.currentSpeed, 0.5f);
        EXPECT_LT(Distance(driver.vehicleRigidBody->Position(), driver.transform.Position()), 0.01f) << "the rigid body hasn't moved with the vehicle";
    }
}

TEST_F(DriversTest, AuthoringToolsReverseRenameAndAddWaypoints) {
    constexpr const char* circuitJson = R"({
        "name": "Loop",
        "active": false,
        "components": [
            {"type": "RenameChildrens", "end": 1, "width": 14, "range": 20},
            {"type": "WaypointCircuit"},
            {"type": "CheckPointAssistent"}
        ],
        "children": [{"name": "A"}, {"name": "B"}, {"name": "C"}]
    })";
    SceneObject* circuit = Template::FromJson(circuitJson, "loop")->Instantiate();
    ASSERT_TRUE(circuit);
    Component& renamingTool = *circuit->Components()[0];
    Component& addingTool = *circuit->Components()[2];

    renamingTool.CallOperation("ChangePosition"); // reverses the order
    EXPECT_EQ(circuit->Child(0)->name, "C");
    EXPECT_EQ(circuit->Child(1)->name, "B");
    EXPECT_EQ(circuit->Child(2)->name, "A");

    renamingTool.CallOperation("RenameAndFindRoadWidth"); // renames the waypoints up to "end"
    EXPECT_EQ(circuit->Child(1)->name, "AI_Waypoint_1_w14_r20");
    EXPECT_EQ(circuit->Child(2)->name, "A");

    addingTool.CallOperation("AddChildrens");
    EXPECT_EQ(circuit->Get<WaypointCircuit>()->wayPoints.size(), 3u);
}

TEST_F(DriversTest, CircuitFindsThePositionAtADistanceFromItsStart) {
    // A square with sides of 40 m, so a lap is 160 m long.
    constexpr const char* circuitJson = R"({
        "name": "Loop",
        "components": [{"type": "WaypointCircuit", "wayPoints": [{"item": "A"}, {"item": "B"}, {"item": "C"}, {"item": "D"}]}],
        "children": [
            {"name": "A", "position": [0, 0, 0]},
            {"name": "B", "position": [0, 0, 40]},
            {"name": "C", "position": [40, 0, 40]},
            {"name": "D", "position": [40, 0, 0]}
        ]
    })";
    WaypointCircuit& circuit = *Template::FromJson(circuitJson, "loop")->Instantiate()->Get<WaypointCircuit>();
    constexpr int endOfLap = 4; // index of waypoint A at the end of a lap; its index at the start is 0
    const struct {
        float distance;   // metres from the first waypoint
        int searchStart;  // index of the waypoint where the search begins
        Vector3 position; // expected result
        int nextWaypoint; // expected index of the waypoint after this position
    } cases[] = {
        {.distance = 0, .searchStart = endOfLap, .position = {0, 0, 0}, .nextWaypoint = 0},
        {.distance = 160, .searchStart = endOfLap, .position = {0, 0, 0}, .nextWaypoint = 0},
        {.distance = 163, .searchStart = endOfLap, .position = {0, 0, 3}, .nextWaypoint = 1},
        {.distance = -10, .searchStart = endOfLap, .position = {10, 0, 0}, .nextWaypoint = endOfLap},
        {.distance = 50, .searchStart = 1, .position = {10, 0, 40}, .nextWaypoint = 2},
        // The position is before the start of the search, so the result is the waypoint before the start.
        {.distance = 50, .searchStart = 3, .position = {40, 0, 40}, .nextWaypoint = 3},
        {.distance = 5, .searchStart = 0, .position = {40, 0, 0}, .nextWaypoint = endOfLap},
        // The search continues in the next lap.
        {.distance = 165, .searchStart = 3, .position = {0, 0, 5}, .nextWaypoint = 1},
    };
    for (const auto& test : cases) {
        int waypoint = test.searchStart;
        constexpr bool updatesWaypoint = true;
        const Vector3 position = circuit.GetRoutePosition(test.distance, waypoint, updatesWaypoint);
        EXPECT_LT(Distance(position, test.position), 0.001f) << test.distance << " m, searched from waypoint " << test.searchStart;
        EXPECT_EQ(waypoint, test.nextWaypoint) << test.distance << " m, searched from waypoint " << test.searchStart;
    }
}

} // namespace zento
