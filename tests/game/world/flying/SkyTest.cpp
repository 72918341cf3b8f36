#include "engine/math/Random.h"
#include "engine/physics/Collider.h"
#include "engine/render/ParticleEffect.h"
#include "game/core/GameDataManager.h"
#include "game/multiplayer/MultiplayerPlayersController.h"
#include "game/race/ScoreManager.h"
#include "game/world/effects/DesertVfx.h"
#include "game/world/flying/AirPlaneController.h"
#include "game/world/flying/DesertTunnelTrigger.h"
#include "game/world/flying/DroneController.h"
#include "game/world/flying/FlyingVehicleController.h"
#include "game/world/props/TrainMovement.h"
#include "tests/support/RaceCar.h"
#include "tests/support/TestWorld.h"

namespace zento {
namespace {

// Tests what moves in the sky and the scenery during a race, such as the jet, the trains, the blimps and the storms.
class SkyTest : public TestWorld {
public:
    GameManager& game = World::CreateObject("Game").Add<GameManager>();
    SceneObject& car = World::CreateObject("Car"); // the player's car
    PerfectRacerScript& racer = World::CreateObject("Racer").Add<PerfectRacerScript>();

    SkyTest() {
        AssetFiles::SetBuiltInFolder("build/content/all");
        GameManager::instance = &game;
        game.carTransform = &car;
        ScoreManager::instance = &World::CreateObject("Score").Add<ScoreManager>();
        ScoreManager::instance->racerScript = &racer;
        GameManager::_gameStatus = GameStatus::Race;
        game.map_name = "CITY";
    }
    ~SkyTest() override { GameManager::_gameStatus = GameStatus::None; }

    static AirPlaneController& CreateJet() { return *Template::Load("resources/DynamicObjects/Jet.json")->Instantiate()->Get<AirPlaneController>(); }
};

// ---- the jet ----

TEST_F(SkyTest, JetFollowsItsWayPointsOnAllTracks) {
    const struct {
        const char* map;
        int trackID;
    } tracks[] = {{"CITY", 0}, {"CITY", 1}, {"CITY", 2}, {"CITY", 3}, {"DESERT", 0}, {"DESERT", 1}, {"DESERT", 2}};
    for (const auto& [map, trackID] : tracks) {
        SCOPED_TRACE(Join(map, trackID));
        game.map_name = map;
        game.trackID = trackID;
        AirPlaneController& jet = CreateJet();
        const std::vector<Vector3>& wayPoints = jet.WayPoints();
        Step();
        ASSERT_GT(wayPoints.size(), 5u);
        EXPECT_LT(Distance(jet.transform.Position(), wayPoints[0]), 1);

        std::set<int> visitedWayPoints;
        for (int frame = 0; frame < 5000; ++frame) {
            Step();
            visitedWayPoints.insert(jet.NextWayPoint());
            const Vector3 position = jet.transform.Position();
            ASSERT_GT(position.y, 5);
            const auto isNearby = [position](Vector3 wayPoint) { return Distance(wayPoint, position) < 100; };
            ASSERT_TRUE(std::ranges::any_of(wayPoints, isNearby));
        }
        EXPECT_GE(visitedWayPoints.size(), (wayPoints.size() + 1) / 2); // it has flown at least half of its path
        World::DestroyNow(&jet.object);
    }
    EXPECT_EQ(complaints, std::vector<std::string>{});
}

TEST_F(SkyTest, JetWhirlsUpDustUnlessThePlayersCarIsInATunnel) {
    game.map_name = "DESERT";
    game.trackID = 2;
    AirPlaneController& jet = CreateJet();
    MultiplayerPlayersController::instance = &World::CreateObject("Players").Add<MultiplayerPlayersController>();
    DesertTunnelTrigger& tunnelTrigger = World::CreateObject("TunnelTrigger").Add<DesertTunnelTrigger>();
    Collider& carCollider = World::CreateObject("Body", &car).Add<BoxCollider>();
    enum Opening { Entrance, Exit };
    const auto driveThrough = [&](Opening opening, const char* carTag) {
        carCollider.object.tag = carTag;
        tunnelTrigger.isEnteringTunnel = opening == Entrance;
        tunnelTrigger.TriggerEntered(carCollider);
    };
    const auto followJet = [&] {
        for (int frame = 0; frame < 30; ++frame) { // the car stays 30 m behind the jet and 5 m to its right
            car.transform.SetPosition(jet.transform.Position() - jet.transform.Forward() * 30 + jet.transform.Right() * 5);
            car.transform.SetRotation(jet.transform.Rotation());
            Step();
        }
    };

    followJet();
    EXPECT_TRUE(jet.dustParticlesTransform->IsEmitting());

    driveThrough(Entrance, "Opponent");
    followJet();
    EXPECT_TRUE(jet.dustParticlesTransform->IsEmitting());

    driveThrough(Entrance, "Player");
    followJet();
    EXPECT_FALSE(jet.dustParticlesTransform->IsEmitting());

    driveThrough(Exit, "Player");
    followJet();
    EXPECT_TRUE(jet.dustParticlesTransform->IsEmitting());
}

// ---- trains ----

// A waiting train continues when the player's car passes a certain track point.
class TrainTest : public SkyTest {
public:
    static constexpr int secondTrack = 1, thirdTrack = 2; // values of GameManager::trackID
    static constexpr int otherTrackPoint = 5;             // no train continues here
    static constexpr int returnTrackPoint = 100;          // trains return from the end of the line when the player is here
    Ref<SceneObject> train;
    Ref<TrainMovement> movement;

    // Creates the train of this track, as it is defined in the template of the race.
    void CreateTrain(const std::string& track) {
        racer.currentTrackpointIndex = otherTrackPoint;
        const auto raceTemplate = Template::Load("tracks/" + track + "/race.json");
        for (const Value& child : raceTemplate->Tree()["children"].Items())
            if (child["name"].ToText() == "Train") train = Template::FromExpandedTree(child, track)->Instantiate();
        ASSERT_TRUE(train);
        movement = train->Get<TrainMovement>();
    }

    // Lets the player's car pass this track point. Returns true if the train moves afterwards.
    bool StartsAt(int trackPoint) {
        const Transform& frontCarriage = movement->trains[0]->transform;
        const Vector3 previousPosition = frontCarriage.Position();
        racer.currentTrackpointIndex = trackPoint;
        Step(10);
        racer.currentTrackpointIndex = otherTrackPoint;
        Step(20);
        return Distance(previousPosition, frontCarriage.Position()) > 5;
    }

    void RunUntilTrainStopsOrDisappears() {
        for (int frame = 0; frame < 6000 && train && !movement->isWaiting; ++frame) Step();
    }

    void ExpectCarriagesKeepTheirDistance() const {
        const auto& carriages = movement->trains;
        for (size_t i = 1; i < carriages.size(); ++i)
            EXPECT_NEAR(Distance(carriages[i - 1]->transform.Position(), carriages[i]->transform.Position()), 15.2f, 0.8f);
    }

    // The train drives to the end of the line, waits for the player there, returns and disappears.
    void ExpectTrainReturns() {
        RunUntilTrainStopsOrDisappears();
        ASSERT_TRUE(train);
        EXPECT_FALSE(movement->movingForward);
        EXPECT_FALSE(StartsAt(returnTrackPoint - 1));
        EXPECT_TRUE(StartsAt(returnTrackPoint));
        ExpectCarriagesKeepTheirDistance();
        RunUntilTrainStopsOrDisappears();
        EXPECT_FALSE(train);
    }
};

TEST_F(TrainTest, TrainOfTheSecondTrackWaitsForThePlayerAndReturns) {
    game.trackID = secondTrack;
    for (const char* track : {"harbour", "depot"}) {
        SCOPED_TRACE(track);
        ASSERT_NO_FATAL_FAILURE(CreateTrain(track));
        constexpr int startTrackPoint = 68;
        EXPECT_FALSE(StartsAt(startTrackPoint - 1));
        EXPECT_TRUE(StartsAt(startTrackPoint));
        ExpectCarriagesKeepTheirDistance();
        ExpectTrainReturns();
    }
    EXPECT_EQ(complaints, std::vector<std::string>{});
}

TEST_F(TrainTest, TrainOfTheThirdTrackStopsAtAStationAndReturns) {
    game.trackID = thirdTrack;
    for (const char* track : {"construction", "canyon"}) {
        SCOPED_TRACE(track);
        ASSERT_NO_FATAL_FAILURE(CreateTrain(track));
        Step();
        RunUntilTrainStopsOrDisappears();
        constexpr int station = 50; // index of the waypoint that the train drives towards when it stops
        EXPECT_EQ(movement->trainIndex[0], station);

        constexpr int continueTrackPoint = 41; // the train leaves the station
        EXPECT_FALSE(StartsAt(continueTrackPoint - 1));
        EXPECT_TRUE(StartsAt(continueTrackPoint));
        ExpectCarriagesKeepTheirDistance();
        ExpectTrainReturns();
    }
    EXPECT_EQ(complaints, std::vector<std::string>{});
}

// ---- blimps, balloons and storms ----

// Creates a blimp and a balloon at one of two possible positions. The position is random, so this function tries seeds until it is the wanted one.
static FlyingVehicleController& CreateFlyingVehicles(int positionIndex) {
    for (uint64_t seed = 1;; ++seed) {
        Random::Seed(seed);
        FlyingVehicleController& vehicles = World::CreateObject("Vehicles").Add<FlyingVehicleController>();
        if (vehicles.PositionIndex == positionIndex) return vehicles;
        World::DestroyNow(&vehicles.object);
    }
}

TEST_F(SkyTest, BlimpAndBalloonMoveOnceThePlayerReachesTheirTrackPoints) {
    // The track points are a sample of those in FlyingVehicleController::SetTriggerTrackPoints.
    const struct {
        const char* map;
        int trackID, positionIndex, blimpTrackPoint, balloonTrackPoint;
    } cases[] = {
        {.map = "CITY", .trackID = 2, .positionIndex = 1, .blimpTrackPoint = 120, .balloonTrackPoint = 63},
        {.map = "CITY", .trackID = 3, .positionIndex = 0, .blimpTrackPoint = 13, .balloonTrackPoint = 42},
        {.map = "DESERT", .trackID = 1, .positionIndex = 0, .blimpTrackPoint = 0, .balloonTrackPoint = 62},
        {.map = "DESERT", .trackID = 0, .positionIndex = 1, .blimpTrackPoint = 80, .balloonTrackPoint = 0},
    };
    for (const auto& test : cases) {
        SCOPED_TRACE(Join(test.map, test.trackID));
        constexpr int otherTrackPoint = 1; // nothing moves here
        game.map_name = test.map;
        game.trackID = test.trackID;
        racer.currentTrackpointIndex = otherTrackPoint;
        FlyingVehicleController& vehicles = CreateFlyingVehicles(test.positionIndex);
        vehicles.blimpspeed = 100;
        vehicles.airbal_speed = 100;
        Step(2);
        ASSERT_TRUE(vehicles.blimp && vehicles.airBallon);

        const auto movesAt = [&](const Ref<SceneObject>& vehicle, int trackPoint) {
            const Vector3 previousPosition = vehicle->transform.Position();
            racer.currentTrackpointIndex = trackPoint;
            Step(1, 0.1f);
            racer.currentTrackpointIndex = otherTrackPoint;
            return vehicle->transform.Position() != previousPosition;
        };
        EXPECT_FALSE(movesAt(vehicles.blimp, test.blimpTrackPoint + 1));
        EXPECT_FALSE(movesAt(vehicles.airBallon, test.balloonTrackPoint + 2));
        EXPECT_TRUE(movesAt(vehicles.blimp, test.blimpTrackPoint));
        EXPECT_TRUE(movesAt(vehicles.airBallon, test.balloonTrackPoint));

        Step(60, 0.1f); // 6 s; the blimp has reached its end point
        EXPECT_FALSE(movesAt(vehicles.blimp, otherTrackPoint));

        vehicles.ReleaseBlimpMaterial();
        World::DestroyNow(&vehicles.object);
    }
    EXPECT_EQ(complaints, std::vector<std::string>{});
}

// Creates the weather of the desert. Each of the first three tracks has a slot for a tornado and one for a sandstorm.
static DesertVfx& CreateDesertWeather() {
    const Asset<Template> stormTemplate(Template::FromJson(R"({"name": "Storm"})", "storm"));
    SceneObject& object = World::CreateObject("Weather");
    const auto createSlot = [&object](Vector3 position) {
        SceneObject& slot = World::CreateObject("Slot", &object);
        slot.transform.SetPosition(position);
        return &slot;
    };
    DesertVfx& weather = object.Add<DesertVfx>();
    weather.SandStorm = stormTemplate;
    weather.Tornado = stormTemplate;
    weather.t1Tornado = createSlot({0, 0, 0});
    weather.t2Tornado = createSlot({100, 0, 0});
    weather.t3Tornado = createSlot({200, 0, 0});
    weather.t1SandStorm = {createSlot({})};
    weather.t2SandStorm = {createSlot({})};
    weather.t3SandStorm = {createSlot({})};
    return weather;
}

TEST_F(SkyTest, StormsAppearInHalfOfTheRacesOnTheFirstThreeDesertTracks) {
    constexpr int raceCount = 200, trackCount = 4, tracksWithStorms = 3;
    int sandstormCount = 0, tornadoCount = 0;
    for (int race = 0; race < raceCount; ++race) {
        game.trackID = race % trackCount;
        DesertVfx& weather = CreateDesertWeather();
        constexpr float time = 0.25f; // s
        Step(1, time);

        // Storms only appear in the slots of the current track.
        const SceneObject* const sandstormSlots[] = {weather.t1SandStorm[0], weather.t2SandStorm[0], weather.t3SandStorm[0]};
        const SceneObject* const tornadoSlots[] = {weather.t1Tornado, weather.t2Tornado, weather.t3Tornado};
        for (int track = 0; track < tracksWithStorms; ++track) {
            sandstormCount += sandstormSlots[track]->ChildCount();
            if (track == game.trackID) continue;
            EXPECT_EQ(sandstormSlots[track]->ChildCount(), 0);
            EXPECT_EQ(tornadoSlots[track]->ChildCount(), 0);
        }

        // The tornado moves around its slot: up to 5 m along the x axis, and up to 10 m along the z axis.
        if (weather.TornadoObj) {
            ++tornadoCount;
            const Transform& tornado = weather.TornadoObj->transform;
            const Vector3 slotPosition = tornadoSlots[game.trackID]->transform.Position();
            const Vector3 movement{5 * std::sin(5 * time), 0, 10 * std::cos(time)};
            EXPECT_LT(Distance(tornado.Position(), slotPosition + movement), 1e-3f);
            EXPECT_GE(tornado.LocalScale().x, 1.5f);
        }
        World::DestroyNow(&weather.object);
    }

    constexpr int expectedCount = raceCount * tracksWithStorms / trackCount / 2;
    EXPECT_NEAR(sandstormCount, expectedCount, 25);
    EXPECT_NEAR(tornadoCount, expectedCount, 25);
}

// ---- the trail of a collected key ----

TEST_F(SkyTest, KeyTrailFliesToTheMysteryBoxAndDisappears) {
    SceneObject& mysteryBox = World::CreateObject("MysteryBox");
    mysteryBox.transform.SetPosition({50, 2, 90});
    const Vector3 start{0, 1, 0}, aboveBox{50, 3, 90};
    const Ref<SceneObject> trail = Template::Load("effects/GameVFXs/KeyTrail.json")->Instantiate(start, {}, &mysteryBox);

    constexpr float speed = 65; // m/s
    Step(50);                   // 1 s
    ASSERT_TRUE(trail);
    EXPECT_NEAR(Distance(trail->transform.Position(), aboveBox), Distance(start, aboveBox) - speed, 1);

    Step(40); // 1.8 s; the trail has arrived after 1.6 s
    EXPECT_FALSE(trail);
}

// ---- the drone ----

// The drone circles 10 m beside the player's car and 5 m above it.
class DroneTest : public SkyTest {
public:
    DroneController& drone = World::CreateObject("Drone").Add<DroneController>();

    void LoadCar() {
        drone.transform.SetPosition({3, 0, 0});
        MultiplayerPlayersController::onPlayerCarLoaded.Raise(car);
        MultiplayerPlayersController::onPlayerCarLoaded.Clear();
        Step(50); // the drone reaches its height
    }
    Vector3 DronePosition() const { return drone.transform.Position(); }
};

TEST_F(DroneTest, WaitsForTheCarAndThenCirclesAroundIt) {
    drone.radiusSpeed = 30;
    const Vector3 startPosition{3, 0, 0};
    drone.transform.SetPosition(startPosition);
    Step(10);
    EXPECT_EQ(DronePosition(), startPosition);

    LoadCar();
    EXPECT_NEAR(DronePosition().y, drone.yOffset, 0.1f);

    const Vector3 previousPosition = DronePosition();
    Step(150); // 3 s, at 30 degrees per second
    const Vector3 previousDirection{previousPosition.x, 0, previousPosition.z};
    const Vector3 direction{DronePosition().x, 0, DronePosition().z};
    EXPECT_NEAR(Angle(previousDirection, direction), 90, 6);
}

TEST_F(DroneTest, CirclesAroundAFastCarSoThatItIsSometimesAhead) {
    drone.radiusSpeed = 90;
    LoadCar();
    float maxDistanceAhead = 0;
    for (int frame = 0; frame < 600; ++frame) {
        car.transform.Move({0, 0, 1}); // 50 m/s
        Step();
        maxDistanceAhead = std::max(maxDistanceAhead, DronePosition().z - car.transform.Position().z);
    }
    EXPECT_GT(maxDistanceAhead, 7);
}

TEST_F(DroneTest, FollowsTheTrackUntilItIsNearADistantCar) {
    for (const float z : {0.0f, 40.0f, 80.0f, 120.0f}) {
        SceneObject& trackPoint = World::CreateObject("TrackPoint");
        trackPoint.transform.SetPosition({0, 0, z});
        racer.trackpoints.push_back(&trackPoint);
    }
    drone.radiusSpeed = 90;
    LoadCar();

    drone.transform.SetPosition({0, 0, 0});
    drone.trackIndex = 1;
    car.transform.SetPosition({0, 0, 120});
    racer.currentTrackpointIndex = 3;
    Step(250); // 5 s

    EXPECT_LT(Distance(DronePosition(), car.transform.Position()), drone.carFollowUpRadius + 1);
}

TEST_F(DroneTest, TurnsBackAtAnObstacle) {
    drone.radiusSpeed = 90;
    LoadCar();
    World::CreateObject("Wall").Add<BoxCollider>().transform.SetPosition(DronePosition());
    const float previousSpeed = drone.rotationSpeed;
    Step(11); // the drone looks for obstacles every 0.2 s
    EXPECT_EQ(drone.rotationSpeed, -previousSpeed);
}

} // namespace
} // namespace zento
