/*
 * Flies, drives and spins the moving scenery of a race and compares its path with the expected
 * one. The fixture connects the GameManager, the ScoreManager, a racer and an empty car object
 * through static instances and sets the status to Race. The tests choose a map and a track through
 * game, and they imitate the player's progress by writing racer.currentTrackpointIndex or by
 * moving the car. They then step the world and check positions, child counts and whether objects
 * have been removed.
 */
#include "engine/math/Random.h"
#include "engine/physics/Collider.h"
#include "engine/render/ParticleEffect.h"
#include "game/core/GameDataManager.h"
#include "game/multiplayer/MultiplayerPlayersController.h"
#include "game/race/ScoreManager.h"
#include "game/world/AirPlaneController.h"
#include "game/world/DesertTunnelTrigger.h"
#include "game/world/DesertVfx.h"
#include "game/world/DroneController.h"
#include "game/world/FlyingVehicleController.h"
#include "game/world/TrainMovement.h"
#include "tests/support/RaceCar.h"
#include "tests/support/TestWorld.h"

namespace zento {
namespace {

// Tests everything that moves above and beside the road during a race: the jet, trains, blimps, storms and so on.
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
    // The status is static, so without this the next test would start in the middle of a race.
    ~SkyTest() override { GameManager::_gameStatus = GameStatus::None; }

    static AirPlaneController& CreateJet() { return *Template::Load("resources/DynamicObjects/Jet.json")->Instantiate()->Get<AirPlaneController>(); }
};

TEST_F(SkyTest, JetFollowsItsWayPointsAndWhirlsUpDustUnlessTheCarIsInATunnel) {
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
        // 5000 frames are 100 s of flight. In each frame the jet has to be above 5 m and within
        // 100 m of some way point, so a jet that leaves its path ends the test at once.
        for (int i = 0; i < 5000; ++i) {
            Step();
            visitedWayPoints.insert(jet.NextWayPoint());
            const Vector3 position = jet.transform.Position();
            ASSERT_GT(position.y, 5);
            const auto isNearby = [position](Vector3 wayPoint) { return Distance(wayPoint, position) < 100; };
            ASSERT_TRUE(std::any_of(wayPoints.begin(), wayPoints.end(), isNearby));
        }
        // The set holds each index once, so circling around the same few points doesn't help. With
        // 11 way points, for example, 6 have to be visited, because 5 * 2 is less than 11.
        EXPECT_GE(visitedWayPoints.size() * 2, wayPoints.size()); // it has flown at least half of its path
        World::DestroyNow(&jet.object);
    }
    EXPECT_EQ(complaints, std::vector<std::string>{});

    // The jet whirls up dust in front of the player's car, but not while the car is in a tunnel.
    AirPlaneController& jet = CreateJet();
    MultiplayerPlayersController::instance = &World::CreateObject("Players").Add<MultiplayerPlayersController>();
    DesertTunnelTrigger& tunnelTrigger = World::CreateObject("TunnelTrigger").Add<DesertTunnelTrigger>();
    Collider& carCollider = World::CreateObject("Body", &car).Add<BoxCollider>();
    enum Opening { Entrance, Exit };
    // Calls the trigger's handler directly, so the car doesn't have to touch the trigger. The tag
    // is set on the child with the collider, because this collider is what the handler receives.
    const auto driveThrough = [&](Opening opening, const char* carTag) {
        carCollider.object.tag = carTag;
        tunnelTrigger.isEnteringTunnel = opening == Entrance;
        tunnelTrigger.TriggerEntered(carCollider);
    };
    // This is more than a query: each call moves the world on by 0.6 s, in which the dust can
    // start or stop. The car is put back into its place behind the jet before each frame, because
    // the jet flies on.
    const auto showsDust = [&] {
        for (int i = 0; i < 30; ++i) { // the car follows the jet, 30 m behind it and 5 m to its right
            car.transform.SetPosition(jet.transform.Position() - jet.transform.Forward() * 30 + jet.transform.Right() * 5);
            car.transform.SetRotation(jet.transform.Rotation());
            Step();
        }
        return jet.dustParticlesTransform->IsEmitting();
    };
    // The game still has the last map and track of the loop above, DESERT 2. The order of these
    // checks matters, because the tunnel state stays from one call to the next: an opponent's
    // entrance changes nothing, and the player's exit brings the dust back.
    EXPECT_TRUE(showsDust());
    driveThrough(Entrance, "Opponent");
    EXPECT_TRUE(showsDust());
    driveThrough(Entrance, "Player");
    EXPECT_FALSE(showsDust());
    driveThrough(Exit, "Player");
    EXPECT_TRUE(showsDust());
}

TEST_F(SkyTest, TrainStartsWhenThePlayerPassesAndDisappearsAfterItsReturn) {
    constexpr int secondTrack = 1, thirdTrack = 2; // on the third track, there is a station on the way
    const struct {
        const char* track;
        int trackID;
    } cases[] = {{"harbour", secondTrack}, {"construction", thirdTrack}, {"depot", secondTrack}, {"canyon", thirdTrack}};
    for (const auto& [track, trackID] : cases) {
        SCOPED_TRACE(track);
        game.trackID = trackID;
        const auto raceTemplate = Template::Load(std::string("tracks/") + track + "/race.json");
        const Value* trainTree = nullptr;
        // Only the train is created, not the whole race. trainTree points into the tree of
        // raceTemplate, which has to stay alive until the train is created.
        for (const Value& child : raceTemplate->Tree()["children"].Items())
            if (child["name"].ToText() == "Train") trainTree = &child;
        ASSERT_TRUE(trainTree);
        const Ref<SceneObject> train = Template::FromExpandedTree(*trainTree, track)->Instantiate();
        TrainMovement& movement = *train->Get<TrainMovement>();
        const auto& carriages = movement.trains;

        // The player's car passes this track point. Returns true if the train moves afterwards.
        constexpr int otherTrackPoint = 5;
        // The track point is set for 0.2 s and then set back, so the next call is a new pass. The
        // train counts as moving if its first carriage is more than 5 m away after 0.6 s in all.
        const auto startsAt = [&](int trackPoint) {
            const Vector3 previousPosition = carriages[0]->transform.Position();
            racer.currentTrackpointIndex = trackPoint;
            Step(10);
            racer.currentTrackpointIndex = otherTrackPoint;
            Step(20);
            return Distance(previousPosition, carriages[0]->transform.Position()) > 5;
        };
        const auto runUntilTrainStops = [&] {
            // train is checked before movement, because movement is part of the object that
            // disappears after the return. The limit of 6000 frames, or 120 s, ends the loop if
            // the train never stops.
            for (int i = 0; i < 6000 && train && !movement.isWaiting; ++i) Step();
        };

        racer.currentTrackpointIndex = otherTrackPoint;
        if (trackID == secondTrack) {
            EXPECT_FALSE(startsAt(67));
            EXPECT_TRUE(startsAt(68));
        } else {
            // On the third track, the train sets off by itself and stops at the station. One frame
            // has to run first, because runUntilTrainStops checks isWaiting before it steps.
            Step();
            runUntilTrainStops();
            constexpr int stationIndex = 50;
            EXPECT_EQ(movement.trainIndex[0], stationIndex);
            EXPECT_FALSE(startsAt(40));
            EXPECT_TRUE(startsAt(41));
        }

        // The carriages keep their distance.
        for (size_t i = 1; i < carriages.size(); ++i)
            EXPECT_NEAR(Distance(carriages[i - 1]->transform.Position(), carriages[i]->transform.Position()), 15.2f, 0.8f);

        // The train runs to the far end and waits there until the player passes track point 100.
        // The return trip destroys it, so movement and carriages must not be used after the second
        // run.
        runUntilTrainStops();
        EXPECT_FALSE(movement.movingForward);
        EXPECT_FALSE(startsAt(99));
        EXPECT_TRUE(startsAt(100));
        runUntilTrainStops();
        EXPECT_FALSE(train);
    }
    EXPECT_EQ(complaints, std::vector<std::string>{});
}

TEST_F(SkyTest, BlimpAndBalloonMoveOnceThePlayerReachesTheirTrackPoints) {
    const struct {
        const char* map;
        int trackID, positionIndex, blimpTrackPoint, balloonTrackPoint;
    } cases[] = {{"CITY", 2, 1, 120, 63}, {"CITY", 3, 0, 13, 42}, {"DESERT", 1, 0, 0, 62}, {"DESERT", 0, 1, 80, 0}};
    for (const auto& [map, trackID, positionIndex, blimpTrackPoint, balloonTrackPoint] : cases) {
        SCOPED_TRACE(Join(map, trackID));
        game.map_name = map;
        game.trackID = trackID;
        racer.currentTrackpointIndex = 1;

        // The position is random, so try seeds until it is the wanted one.
        Ref<FlyingVehicleController> vehicles;
        // No frame runs between the creation and this check, so the index has to be drawn as soon
        // as the component is added. The loop has no limit, so positionIndex must be one that can
        // be drawn on this track.
        for (uint64_t seed = 1; !vehicles || vehicles->PositionIndex != positionIndex; ++seed) {
            if (vehicles) World::DestroyNow(&vehicles->object);
            Random::Seed(seed);
            vehicles = &World::CreateObject("Vehicles").Add<FlyingVehicleController>();
        }
        vehicles->blimpspeed = 100;
        vehicles->airbal_speed = 100;
        Step(2);
        ASSERT_TRUE(vehicles->blimp && vehicles->airBallon);

        const auto movesAt = [&](const Ref<SceneObject>& vehicle, int trackPoint) {
            const Vector3 previousPosition = vehicle->transform.Position();
            // Track point 1 is the neutral value between the calls, since no vehicle in the table
            // starts there.
            racer.currentTrackpointIndex = trackPoint;
            Step(1, 0.1f);
            racer.currentTrackpointIndex = 1;
            return vehicle->transform.Position() != previousPosition;
        };
        EXPECT_FALSE(movesAt(vehicles->blimp, blimpTrackPoint + 1) || movesAt(vehicles->airBallon, balloonTrackPoint + 2));
        EXPECT_TRUE(movesAt(vehicles->blimp, blimpTrackPoint));
        EXPECT_TRUE(movesAt(vehicles->airBallon, balloonTrackPoint));
        // These 6 s give the blimp time to reach its end point at the raised speed.
        Step(60, 0.1f);
        EXPECT_FALSE(movesAt(vehicles->blimp, 1)); // it has reached its end point

        vehicles->ReleaseBlimpMaterial();
        World::DestroyNow(&vehicles->object);
    }
    EXPECT_EQ(complaints, std::vector<std::string>{});
}

TEST_F(SkyTest, StormsAppearInHalfOfTheRacesOnTheFirstThreeDesertTracks) {
    const auto stormTemplate = Template::FromJson(R"({"name": "Storm"})", "storm");
    constexpr int raceCount = 200, trackCount = 4, tracksWithStorms = 3;
    int sandstormCount = 0, tornadoCount = 0;
    for (int race = 0; race < raceCount; ++race) {
        // The tracks 0 to 3 take turns, so each gets 50 races. Track 3 has no slots, so in its
        // races all six slots have to stay empty.
        game.trackID = race % trackCount;
        SceneObject& weather = World::CreateObject("Weather");
        DesertVfx& desert = weather.Add<DesertVfx>();
        desert.SandStorm = Asset<Template>(stormTemplate);
        desert.Tornado = Asset<Template>(stormTemplate);

        // Each track has a slot for the tornado and one for the sandstorm.
        SceneObject* tornadoSlots[tracksWithStorms];
        SceneObject* sandstormSlots[tracksWithStorms];
        const auto tornadoSlotX = [](int track) { return float(track) * 100; };
        for (int track = 0; track < tracksWithStorms; ++track) {
            tornadoSlots[track] = &World::CreateObject("TornadoSlot", &weather);
            tornadoSlots[track]->transform.SetPosition({tornadoSlotX(track), 0, 0});
            sandstormSlots[track] = &World::CreateObject("SandstormSlot", &weather);
        }
        // DesertVfx was added before its fields were set, so all templates and slots have to be
        // assigned before the first frame runs.
        desert.t1Tornado = tornadoSlots[0];
        desert.t2Tornado = tornadoSlots[1];
        desert.t3Tornado = tornadoSlots[2];
        desert.t1SandStorm = {sandstormSlots[0]};
        desert.t2SandStorm = {sandstormSlots[1]};
        desert.t3SandStorm = {sandstormSlots[2]};

        constexpr float time = 0.25f; // seconds
        Step(1, time);

        for (int track = 0; track < tracksWithStorms; ++track) {
            const int sandstorms = sandstormSlots[track]->ChildCount();
            const int tornadoes = tornadoSlots[track]->ChildCount();
            sandstormCount += sandstorms;
            const bool isCurrentTrack = track == game.trackID;
            EXPECT_TRUE(isCurrentTrack || sandstorms + tornadoes == 0);
        }
        if (desert.TornadoObj) {
            ++tornadoCount;
            // The tornado moves around its slot: up to 5 m along the x axis, and up to 10 m along the z axis.
            const Vector3 expectedPosition{tornadoSlotX(game.trackID) + 5 * std::sin(5 * time), 0, 10 * std::cos(time)};
            // On track 1, for example, the tornado is expected at x = 100 + 5 * sin(1.25) = 104.7
            // and z = 10 * cos(0.25) = 9.7. One in a wrong slot would be about 100 m off.
            EXPECT_LT(Distance(desert.TornadoObj->transform.Position(), expectedPosition), 1e-3f);
            EXPECT_GE(desert.TornadoObj->transform.LocalScale().x, 1.5f);
        }
        World::DestroyNow(&weather);
    }

    constexpr int expectedCount = raceCount * tracksWithStorms / trackCount / 2;
    // 200 * 3 / 4 / 2 = 75 is half of the 150 races on tracks with storms. The standard deviation
    // of 150 even chances is about 6, so 25 leaves room for about four of them.
    EXPECT_NEAR(sandstormCount, expectedCount, 25);
    EXPECT_NEAR(tornadoCount, expectedCount, 25);
}

TEST_F(SkyTest, KeyTrailFliesToTheMysteryBoxAndDisappears) {
    SceneObject& mysteryBox = World::CreateObject("MysteryBox");
    mysteryBox.transform.SetPosition({50, 2, 90});
    const Vector3 start{0, 1, 0}, aboveBox{50, 3, 90};
    const Ref<SceneObject> trail = Template::Load("effects/GameVFXs/KeyTrail.json")->Instantiate(start, {}, &mysteryBox);
    Step(50);
    ASSERT_TRUE(trail);
    // The way is sqrt(50 * 50 + 2 * 2 + 90 * 90) = 103 m long. The trail flies 65 m in the first
    // second, so the remaining 38 m take about 0.6 s, less than the 0.8 s of the next 40 frames.
    EXPECT_NEAR(Distance(trail->transform.Position(), aboveBox), 103 - 65, 1); // it has flown 65 m of 103 m
    Step(40);
    EXPECT_FALSE(trail);
}

TEST_F(SkyTest, DroneCirclesAroundTheCarAndFollowsTheTrackIfTheCarIsFarAway) {
    for (int i = 0; i < 4; ++i) {
        racer.trackpoints.push_back(&World::CreateObject("TrackPoint"));
        racer.trackpoints.back()->transform.SetPosition({0, 0, float(i) * 40});
    }
    DroneController& drone = World::CreateObject("Drone").Add<DroneController>();
    drone.radiusSpeed = 30;
    const auto dronePosition = [&] { return drone.transform.Position(); };

    // The drone waits until the car is loaded.
    const Vector3 startPosition{3, 0, 0};
    drone.transform.SetPosition(startPosition);
    Step(10);
    EXPECT_EQ(dronePosition(), startPosition);
    MultiplayerPlayersController::onPlayerCarLoaded.Raise(car);
    // The event is static, so its listeners are removed before the drone is gone.
    MultiplayerPlayersController::onPlayerCarLoaded.Clear();
    Step(50);
    EXPECT_NEAR(dronePosition().y, drone.yOffset, 0.1f);

    // It circles around the parked car at 30 degrees per second.
    const Vector3 previousPosition = dronePosition();
    // 150 frames are 3 s, which gives 3 * 30 = 90 degrees. The car stands at the origin, so the
    // horizontal part of the drone's position is also its direction from the car.
    Step(150);
    const Vector3 previousDirection{previousPosition.x, 0, previousPosition.z};
    const Vector3 direction{dronePosition().x, 0, dronePosition().z};
    EXPECT_NEAR(Angle(previousDirection, direction), 90, 6);

    // It also circles around a car that drives at 50 m/s. So it is sometimes ahead of the car.
    drone.radiusSpeed = 90;
    // The car moves 1 m in each frame of 0.02 s. In the 12 s of the loop, the drone can complete
    // three circles at 90 degrees per second, so it gets ahead of the car several times.
    float maxDistanceAhead = 0;
    for (int i = 0; i < 600; ++i) {
        car.transform.Move({0, 0, 1});
        Step();
        maxDistanceAhead = std::max(maxDistanceAhead, dronePosition().z - car.transform.Position().z);
    }
    EXPECT_GT(maxDistanceAhead, 7);

    // If the car is far away, the drone follows the track until it is near the car again.
    drone.transform.SetPosition({0, 0, 0});
    // This is the position of the last track point, 3 * 40 = 120 m, while the drone is at the
    // first one.
    car.transform.SetPosition({0, 0, 120});
    racer.currentTrackpointIndex = 3;
    drone.trackIndex = 1;
    Step(250);
    EXPECT_LT(Distance(dronePosition(), car.transform.Position()), 31);

    // At an obstacle, it turns back.
    World::CreateObject("Wall").Add<BoxCollider>().transform.SetPosition(dronePosition());
    const float previousSpeed = drone.rotationSpeed;
    // The sign has to change an odd number of times in these 11 frames. A second turn would
    // restore the old speed and fail the check.
    Step(11);
    EXPECT_EQ(drone.rotationSpeed, -previousSpeed);
}

} // namespace
} // namespace zento
