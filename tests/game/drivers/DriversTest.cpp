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

// The course of a race differs between machines because of rounding. So this test only checks what is true for every race.
TEST_F(DriversTest, BotsFinishLapThroughTraffic) {
    int overtakingCount = 0;
    for (const auto& [map, trackId] : {std::pair("CITY", 1), std::pair("DESERT", 2)}) {
        SCOPED_TRACE(map);
        DriversRace race({.map = map, .trackId = trackId, .botCount = 4, .trafficCount = 20, .seed = 7});
        ASSERT_TRUE(race.isReady);

        while (race.time < 180 && !race.HasEachBotFinishedALap()) race.Run(1);

        for (const auto& bot : race.bots) {
            const std::string& name = bot.driver->object.name;
            ASSERT_FALSE(bot.lapTimes.empty()) << name << " has only driven " << bot.DistanceDriven() << " m";
            constexpr float shortestPossibleLap = 45; // seconds; a bot that is faster has cut corners
            EXPECT_GT(bot.lapTimes[0], shortestPossibleLap);
            EXPECT_LT(bot.longestStop, 15) << name;
        }
        const auto wasStuck = [](const auto& vehicle) { return vehicle.longestStop > 30; };
        EXPECT_LE(std::ranges::count_if(race.traffic, wasStuck), 5); // an accident may block some vehicles for a while
        EXPECT_EQ(race.framesBelowTrack, 0);
        EXPECT_LT(race.respawnCount, 20);
        overtakingCount += race.overtakingCount;

        CheckPointsManager* checkPoints = World::FindComponent<CheckPointsManager>(true);
        ASSERT_TRUE(checkPoints);
        EXPECT_EQ(checkPoints->trackID, trackId);
        EXPECT_GT(checkPoints->GetCheckPoints().size(), 20u);
    }
    EXPECT_GT(overtakingCount, 0);
    EXPECT_EQ(complaints, std::vector<std::string>());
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
    const Vector3 seaPosition{-60, 1, 0};
    lostBot.vehicleRigidBody->Teleport(seaPosition, Quaternion{});
    const Vector3 stuckPosition = stuckVehicle.transform.Position();
    for (const Vector3 side : {Vector3{1, 0, 0}, {-1, 0, 0}, {0, 0, 1}, {0, 0, -1}}) {
        SceneObject& wall = World::CreateObject("Wall");
        wall.transform.SetPosition(stuckPosition + side * 4);
        wall.Add<BoxCollider>().size = Vector3{std::abs(side.z) * 8 + 1, 6, std::abs(side.x) * 8 + 1};
    }

    EXPECT_FALSE(isOnTrack(lostBot));
    race.Run(3);
    EXPECT_TRUE(isOnTrack(lostBot));
    EXPECT_LT(Distance(stuckVehicle.transform.Position(), stuckPosition), 5) << "traffic must wait longer before it is respawned";

    // A blast makes the driver lose control until the car's body touches the road. Here, the car has landed on its wheels, so this never
    // happens. The driver must go on all the same.
    lostBot.OnMissileHit();
    lostBot.vehicleRigidBody->Stop();
    for (WheelCollider* wheel : lostBot.wheels) wheel->motorTorque = 0;
    const Vector3 landingPosition = lostBot.transform.Position();
    race.Run(10);
    EXPECT_GT(Distance(lostBot.transform.Position(), landingPosition), 20);

    race.Run(30);
    EXPECT_GT(Distance(stuckVehicle.transform.Position(), stuckPosition), 8);
    EXPECT_TRUE(isOnTrack(stuckVehicle));
}

TEST_F(DriversTest, MotorbikeLeansIntoBendsAndLosesItsRiderWhenHit) {
    DriversRace race({.map = "CITY", .trackId = 1, .botCount = 0, .trafficCount = 12});
    ASSERT_TRUE(race.isReady);
    const auto bikeRecord = std::ranges::find_if(race.traffic, [](const auto& vehicle) { return vehicle.driver->isBike; });
    ASSERT_NE(bikeRecord, race.traffic.end());
    AiCarContrtoller& bike = *bikeRecord->driver;

    float maxLeanIntoBend = 0, maxLean = 0; // degrees
    for (int i = 0; i < 600; ++i) {
        race.Run(0.1f);
        const float leanToRight = -DeltaAngle(0, bike.transform.Euler().z);
        const float turningSpeed = bike.vehicleRigidBody->AngularVelocity().y; // radians per second; positive to the right
        const bool isInBend = std::abs(turningSpeed) > 0.2f;
        maxLean = std::max(maxLean, std::abs(leanToRight));
        if (isInBend) maxLeanIntoBend = std::max(maxLeanIntoBend, turningSpeed > 0 ? leanToRight : -leanToRight);
    }
    EXPECT_GT(bikeRecord->DistanceDriven(), 200);
    EXPECT_GT(maxLeanIntoBend, 5);
    EXPECT_LT(maxLean, 55);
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

TEST_F(DriversTest, SomeBotsTakeTheShortcutAndAllFinishTheLap) {
    DriversRace race({.map = "DESERT", .trackId = 0, .botCount = 4, .trafficCount = 0});
    ASSERT_TRUE(race.isReady);

    std::set<const AiCarContrtoller*> botsOnShortcut;
    while (race.time < 150 && !race.HasEachBotFinishedALap()) {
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

TEST_F(DriversTest, PoliceOvertakesFastBotAndGivesUpWhenTheBotStops) {
    DriversRace race({.map = "CITY", .trackId = 1, .botCount = 1, .trafficCount = 20});
    ASSERT_TRUE(race.isReady);
    AiCarContrtoller& bot = *race.bots[0].driver;
    bot.maxSpeed = bot.tempMaxSpeed = 115;

    const auto findChasingPoliceCar = [&]() -> PoliceCar* {
        for (const auto& vehicle : race.traffic) {
            PoliceCar* policeCar = vehicle.driver->policeCar;
            if (policeCar && policeCar->targetFixed) return policeCar;
        }
        return nullptr;
    };
    PoliceCar* policeCar = nullptr;
    while (race.time < 150 && !policeCar) {
        race.Run(0.1f);
        policeCar = findChasingPoliceCar();
    }
    ASSERT_TRUE(policeCar);
    AiCarContrtoller& policeDriver = *policeCar->object.Get<AiCarContrtoller>();
    EXPECT_TRUE(bot.object.Find("PoliceTarget"));
    EXPECT_GT(policeDriver.maxSpeed, bot.maxSpeed);

    const float chaseStartTime = race.time;
    while (race.time < chaseStartTime + 40 && policeCar->targetFixed && !policeCar->isTargetBehindThisCar) race.Run(0.1f);
    EXPECT_TRUE(policeCar->isTargetBehindThisCar);

    bot.StartRoutine(bot.StopVehicle());
    race.Run(1);
    EXPECT_TRUE(policeCar->targetFixed) << "the bot may only have braked for a bend";
    race.Run(4);
    EXPECT_FALSE(policeCar->targetFixed);
    EXPECT_FALSE(bot.object.Find("PoliceTarget"));
    EXPECT_FALSE(bot.object.Get<FollowableTarget>());
    EXPECT_EQ(policeDriver.maxSpeed, 40);
    EXPECT_TRUE(policeDriver.IsEnabled());

    // At a high frame rate, the police car must stop just as quickly, even if it slides sideways.
    race.frameLength = 1 / 144.0f;
    policeDriver.vehicleRigidBody->SetVelocity(policeDriver.transform.Forward() * 30 + policeDriver.transform.Right() * 3);
    policeDriver.StartRoutine(policeDriver.StopVehicle());
    race.Run(0.6f);
    EXPECT_LT(policeDriver.vehicleRigidBody->Velocity().Length(), 1);
}

TEST_F(DriversTest, PoliceChasesThePlayerOnlyAboveTheSpeedLimit) {
    DriversRace race({.map = "DESERT", .trackId = 2, .botCount = 0, .trafficCount = 20});
    ASSERT_TRUE(race.isReady);
    const auto isPolice = [](const auto& vehicle) { return bool(vehicle.driver->policeCar); };
    AiCarContrtoller& policeDriver = *std::ranges::find_if(race.traffic, isPolice)->driver;
    SceneObject& playersCar = World::CreateObject("Car");
    playersCar.tag = "Player";
    playersCar.layer = LayerIndex("Car");
    playersCar.transform.SetPose(policeDriver.transform.Position() + Vector3::Up() * 3 - policeDriver.transform.Forward() * 8,
                                 policeDriver.transform.Rotation());
    playersCar.Add<BoxCollider>();
    RigidBody& body = playersCar.Add<RigidBody>();
    body.usesGravity = false;
    TestCarControl& carControl = playersCar.Add<TestCarControl>();
    carControl.myRigidbody = &body;
    GameManager& game = *GameManager::instance;
    game.carControl = &carControl;
    game.carTransform = &playersCar;

    game.currentSpeed = 150; // on the speedometer; the real speed is 90 km/h
    body.SetVelocity(policeDriver.transform.Forward() * 25);
    race.Run(0.2f);
    EXPECT_FALSE(policeDriver.policeCar->targetFixed);
    game.currentSpeed = 250;
    body.SetVelocity(policeDriver.transform.Forward() * 40);
    race.Run(0.2f);
    EXPECT_TRUE(policeDriver.policeCar->targetFixed);

    // At first, the police car is slower than the player and in the player's way. It must not give up when the player reaches it.
    const Vector3 forward = policeDriver.transform.Forward();
    body.Teleport(policeDriver.transform.Position() + Vector3::Up() - forward * 6, policeDriver.transform.Rotation());
    body.SetVelocity(policeDriver.vehicleRigidBody->Velocity() + forward * 15);
    race.Run(0.6f);
    EXPECT_TRUE(policeDriver.policeCar->targetFixed);
    const SceneObject* arrowToPolice = playersCar.Find("PoliceCarIndicator/Indicator");
    ASSERT_TRUE(arrowToPolice);

    World::DestroyNow(&playersCar);
    race.Run(0.2f);
    EXPECT_FALSE(policeDriver.policeCar->targetFixed);
    EXPECT_EQ(complaints, std::vector<std::string>());
}

// In a multiplayer race, the server sends the list of police cars after the HUD has opened.
TEST_F(DriversTest, MiniMapShowsPoliceThatArrivesAfterTheHud) {
    DriversRace race({.map = "DESERT", .trackId = 2, .botCount = 0, .trafficCount = 0});
    ASSERT_TRUE(race.isReady);
    GameManager::instance->Is_Multiplayer = true;
    World::CreateObject("Screens").Add<ScreensManager>();
    Step();
    SceneObject& hud = *Template::Load("ui/screens/GameHudMultiplayer.json")->Instantiate();
    const RaceMiniMap& miniMap = *hud.GetInChildren<RaceMiniMap>(true);

    std::vector<TrafficSpawnData> traffic{{.i = 1, .l = 1}, {.i = 21, .l = 1}}; // a car and a police car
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

    std::vector<std::string> receivedPositions = sentPositions;
    receivedPositions[1] = "nowhere|0|0";
    receivedPositions[2] = "1,2|3|4";
    receivedPositions.push_back("1,2,3|0|0"); // there is no seventh vehicle
    trafficManager.UpdateTrafficCarsPosition(receivedPositions);

    EXPECT_TRUE(receivedPositions.empty());
    EXPECT_EQ(complaints.size(), 3u);
    const std::vector<std::string> newPositions = trafficManager.GetTrafficCurrentPositionData();
    const auto readX = [](const std::string& position) { return position.substr(0, position.find(',')); };
    for (size_t i = 0; i < sentPositions.size(); ++i) {
        const bool isInvalid = i == 1 || i == 2;
        if (isInvalid) {
            EXPECT_NE(readX(newPositions[i]), readX(sentPositions[i]));
            continue;
        }
        EXPECT_NEAR(std::stof(readX(newPositions[i])), std::stof(readX(sentPositions[i])), 0.02f);
        const AiCarContrtoller& driver = *trafficManager.trafficVehicles[i].second;
        EXPECT_NEAR(driver.vehicleRigidBody->Velocity().Length() * 3.6f, driver.currentSpeed, 0.5f);
        EXPECT_LT(Distance(driver.vehicleRigidBody->Position(), driver.transform.Position()), 0.01f) << "the rigid body hasn't moved with the vehicle";
    }
}

TEST_F(DriversTest, AuthoringToolsReverseRenameAndAddWaypoints) {
    constexpr const char* circuitJson = R"({
        "name": "Loop", "active": false, "children": [{"name": "A"}, {"name": "B"}, {"name": "C"}],
        "components": [{"type": "RenameChildrens", "end": 1, "width": 14, "range": 20}, {"type": "WaypointCircuit"}, {"type": "CheckPointAssistent"}]
    })";
    SceneObject* circuit = Template::FromJson(circuitJson, "loop")->Instantiate();
    ASSERT_TRUE(circuit);
    Component& renamingTool = *circuit->Components()[0];
    Component& addingTool = *circuit->Components()[2];

    renamingTool.CallOperation("ChangePosition");
    EXPECT_EQ(circuit->Child(0)->name + circuit->Child(1)->name + circuit->Child(2)->name, "CBA");
    renamingTool.CallOperation("RenameAndFindRoadWidth");
    EXPECT_EQ(circuit->Child(1)->name, "AI_Waypoint_1_w14_r20");
    EXPECT_EQ(circuit->Child(2)->name, "A");
    addingTool.CallOperation("AddChildrens");
    EXPECT_EQ(circuit->Get<WaypointCircuit>()->wayPoints.size(), 3u);
}

TEST_F(DriversTest, CircuitFindsThePositionAtADistanceFromItsStart) {
    // A square with sides of 40 m.
    constexpr const char* circuitJson = R"({
        "name": "Loop", "children": [{"name": "A"}, {"name": "B", "position": [0, 0, 40]}, {"name": "C", "position": [40, 0, 40]}, {"name": "D", "position": [40, 0, 0]}],
        "components": [{"type": "WaypointCircuit", "wayPoints": [{"item": "A"}, {"item": "B"}, {"item": "C"}, {"item": "D"}]}]
    })";
    WaypointCircuit& circuit = *Template::FromJson(circuitJson, "loop")->Instantiate()->Get<WaypointCircuit>();
    const struct {
        float distance;   // metres from the first waypoint
        int searchStart;  // index of the waypoint where the search begins
        Vector3 position; // expected result
        int nextWaypoint; // expected index of the waypoint after this position
    } cases[] = {
        {.distance = 0, .searchStart = 4, .position = {0, 0, 0}, .nextWaypoint = 0},
        {.distance = 160, .searchStart = 4, .position = {0, 0, 0}, .nextWaypoint = 0},
        {.distance = 163, .searchStart = 4, .position = {0, 0, 3}, .nextWaypoint = 1},
        {.distance = -10, .searchStart = 4, .position = {10, 0, 0}, .nextWaypoint = 4},
        {.distance = 50, .searchStart = 1, .position = {10, 0, 40}, .nextWaypoint = 2},
        // The position is before the start of the search, so the result is the waypoint before the start.
        {.distance = 50, .searchStart = 3, .position = {40, 0, 40}, .nextWaypoint = 3},
        {.distance = 5, .searchStart = 0, .position = {40, 0, 0}, .nextWaypoint = 4},
        // The search continues in the next lap.
        {.distance = 165, .searchStart = 3, .position = {0, 0, 5}, .nextWaypoint = 1},
    };
    for (const auto& test : cases) {
        int waypoint = test.searchStart;
        const Vector3 position = circuit.GetRoutePosition(test.distance, waypoint, true);
        EXPECT_LT(Distance(position, test.position), 0.001f) << test.distance << " m, searched from waypoint " << test.searchStart;
        EXPECT_EQ(waypoint, test.nextWaypoint) << test.distance << " m, searched from waypoint " << test.searchStart;
    }
}

} // namespace zento
