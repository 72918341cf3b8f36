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

// What moves over and beside the road, on the paths of the real tracks.
class SkyTest : public TestWorld {
public:
    GameManager& game = World::CreateObject("Game").Add<GameManager>();
    SceneObject& car = World::CreateObject("Car");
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

    SceneObject& Make(const std::string& path) { return *Template::Load(path)->Instantiate(); }
};

TEST_F(SkyTest, JetsKeepToTheirPathsAndWhirlUpDustBeforeTheCar) {
    const struct {
        const char* map;
        int trackID;
    } tracks[] = {{"CITY", 0}, {"CITY", 1}, {"CITY", 2}, {"CITY", 3}, {"DESERT", 0}, {"DESERT", 1}, {"DESERT", 2}};
    for (const auto& track : tracks) {
        game.map_name = track.map;
        game.trackID = track.trackID;
        SceneObject& object = Make("resources/DynamicObjects/Jet.json");
        const AirPlaneController& jet = *object.Get<AirPlaneController>();
        Step();
        ASSERT_GT(jet.WayPoints().size(), 5u);
        EXPECT_LT(Distance(object.transform.Position(), jet.WayPoints()[0]), 1);
        std::set<int> targets;
        for (int i = 0; i < 5000; ++i) {
            Step();
            targets.insert(jet.NextWayPoint());
            const Vector3 place = object.transform.Position();
            ASSERT_GT(place.y, 5) << track.map << track.trackID;
            ASSERT_TRUE(std::any_of(jet.WayPoints().begin(), jet.WayPoints().end(), [&](Vector3 point) { return Distance(point, place) < 100; }))
                << track.map << track.trackID;
        }
        EXPECT_GE(targets.size() * 2, jet.WayPoints().size()) << track.map << track.trackID; // it goes all the way round
        World::DestroyNow(&object);
    }
    EXPECT_EQ(complaints, std::vector<std::string>{});

    SceneObject& object = Make("resources/DynamicObjects/Jet.json");
    const Ref<ParticleEffect> dust = object.Get<AirPlaneController>()->dustParticlesTransform;
    MultiplayerPlayersController::instance = &World::CreateObject("Players").Add<MultiplayerPlayersController>();
    DesertTunnelTrigger& mouth = World::CreateObject("Mouth").Add<DesertTunnelTrigger>();
    SceneObject& body = World::CreateObject("Body", &car);
    const auto passes = [&](const char* tag, bool isEntering) {
        body.tag = tag;
        mouth.isEnteringTunnel = isEntering;
        mouth.TriggerEntered(body.Get<Collider>() ? *body.Get<Collider>() : body.Add<BoxCollider>());
    };
    const auto showsDust = [&] {
        for (int i = 0; i < 30; ++i) { // the car follows it, 30 m behind and 5 m to the side
            car.transform.SetPosition(object.transform.Position() - object.transform.Forward() * 30 + object.transform.Right() * 5);
            car.transform.SetRotation(object.transform.Rotation());
            Step();
        }
        return dust->IsEmitting();
    };
    EXPECT_TRUE(showsDust());
    passes("Opponent", true);
    EXPECT_TRUE(showsDust());
    passes("Player", true);
    EXPECT_FALSE(showsDust());
    passes("Player", false);
    EXPECT_TRUE(showsDust());
}

TEST_F(SkyTest, TrainsWaitForThePlayerAtTheirEndsAndComeHome) {
    const struct {
        const char* track;
        int trackID, start;
    } lines[] = {{"harbour", 1, 68}, {"construction", 2, 0}, {"depot", 1, 68}, {"canyon", 2, 0}};
    for (const auto& line : lines) {
        game.trackID = line.trackID;
        const auto race = Template::Load(std::string("tracks/") + line.track + "/race.json");
        const Value* train = nullptr;
        for (const Value& child : race->Tree()["children"].Items())
            if (child["name"].ToText() == "Train") train = &child;
        ASSERT_TRUE(train) << line.track;
        const Ref<SceneObject> object = Template::FromExpandedTree(*train, line.track)->Instantiate();
        TrainMovement& movement = *object->Get<TrainMovement>();
        const auto runsWhenPlayerPasses = [&](int point) {
            const Vector3 before = movement.trains[0]->transform.Position();
            racer.currentTrackpointIndex = point;
            Step(10);
            racer.currentTrackpointIndex = 5;
            Step(20);
            return Distance(before, movement.trains[0]->transform.Position()) > 5;
        };
        const auto runToStop = [&] {
            for (int i = 0; i < 6000 && object && !movement.isWaiting; ++i) Step();
        };
        racer.currentTrackpointIndex = 5;
        if (line.trackID == 1) {
            EXPECT_FALSE(runsWhenPlayerPasses(67));
            EXPECT_TRUE(runsWhenPlayerPasses(68));
        } else {
            Step();
            runToStop(); // at the station
            EXPECT_EQ(movement.trainIndex[0], 50);
            EXPECT_FALSE(runsWhenPlayerPasses(40));
            EXPECT_TRUE(runsWhenPlayerPasses(41));
        }
        for (size_t i = 1; i < movement.trains.size(); ++i) // still coupled
            EXPECT_NEAR(Distance(movement.trains[i - 1]->transform.Position(), movement.trains[i]->transform.Position()), 15.2f, 0.8f) << line.track;
        runToStop();
        EXPECT_FALSE(movement.movingForward);
        EXPECT_FALSE(runsWhenPlayerPasses(99));
        EXPECT_TRUE(runsWhenPlayerPasses(100));
        runToStop();
        EXPECT_FALSE(object) << line.track;
    }
    EXPECT_EQ(complaints, std::vector<std::string>{});
}

TEST_F(SkyTest, BlimpAndBalloonSetOffWhenThePlayerComesBy) {
    const struct {
        const char* map;
        int trackID, position, blimp, balloon;
    } cases[] = {{"CITY", 2, 1, 120, 63}, {"CITY", 3, 0, 13, 42}, {"DESERT", 1, 0, 0, 62}, {"DESERT", 0, 1, 80, 0}};
    for (const auto& test : cases) {
        game.map_name = test.map;
        game.trackID = test.trackID;
        racer.currentTrackpointIndex = 1;
        Ref<FlyingVehicleController> vehicles;
        for (uint64_t seed = 1; !vehicles || vehicles->PositionIndex != test.position; ++seed) {
            if (vehicles) World::DestroyNow(&vehicles->object);
            Random::Seed(seed);
            vehicles = &World::CreateObject("Vehicles").Add<FlyingVehicleController>();
        }
        vehicles->blimpspeed = 100;
        vehicles->airbal_speed = 100;
        Step(2);
        const auto moves = [&](const Ref<SceneObject>& vehicle, int point) {
            const Vector3 before = vehicle->transform.Position();
            racer.currentTrackpointIndex = point;
            Step(1, 0.1f);
            racer.currentTrackpointIndex = 1;
            return vehicle->transform.Position() != before;
        };
        ASSERT_TRUE(vehicles->blimp && vehicles->airBallon);
        EXPECT_FALSE(moves(vehicles->blimp, test.blimp + 1) || moves(vehicles->airBallon, test.balloon + 2));
        EXPECT_TRUE(moves(vehicles->blimp, test.blimp)) << test.map << test.trackID;
        EXPECT_TRUE(moves(vehicles->airBallon, test.balloon)) << test.map << test.trackID;
        Step(60, 0.1f);
        EXPECT_FALSE(moves(vehicles->blimp, 1)); // at rest on the end point
        vehicles->ReleaseBlimpMaterial();
        World::DestroyNow(&vehicles->object);
    }
    EXPECT_EQ(complaints, std::vector<std::string>{});
}

TEST_F(SkyTest, StormsComeToTheirTrackInHalfOfItsRaces) {
    const auto storm = Template::FromJson(R"({"name": "Storm"})", "storm");
    int storms = 0, tornadoes = 0;
    constexpr int races = 200;
    for (int race = 0; race < races; ++race) {
        game.trackID = race % 4;
        SceneObject& weather = World::CreateObject("Weather");
        DesertVfx& desert = weather.Add<DesertVfx>();
        desert.SandStorm = desert.Tornado = Asset<Template>(storm);
        Ref<SceneObject>* const places[] = {&desert.t1Tornado, &desert.t2Tornado, &desert.t3Tornado};
        std::vector<Ref<SceneObject>>* const roads[] = {&desert.t1SandStorm, &desert.t2SandStorm, &desert.t3SandStorm};
        for (int track = 0; track < 3; ++track) {
            *places[track] = &World::CreateObject("Place", &weather);
            (*places[track])->transform.SetPosition({float(track) * 100, 0, 0});
            *roads[track] = {&World::CreateObject("Road", &weather)};
        }
        Step(1, 0.25f);
        for (int track = 0; track < 3; ++track) {
            const int count = (*roads[track])[0]->ChildCount();
            storms += count;
            EXPECT_TRUE(track == game.trackID || count + (*places[track])->ChildCount() == 0);
        }
        if (desert.TornadoObj) {
            ++tornadoes;
            const Vector3 expected{float(game.trackID) * 100 + 5 * std::sin(1.25f), 0, 10 * std::cos(0.25f)};
            EXPECT_LT(Distance(desert.TornadoObj->transform.Position(), expected), 1e-3f);
            EXPECT_GE(desert.TornadoObj->transform.LocalScale().x, 1.5f);
        }
        World::DestroyNow(&weather);
    }
    for (const int count : {storms, tornadoes}) EXPECT_NEAR(count, races * 3 / 8, 25); // never on the fourth track
}

TEST_F(SkyTest, TheKeysTrailEndsOverItsBox) {
    SceneObject& box = World::CreateObject("Box");
    box.transform.SetPosition({50, 2, 90});
    const Ref<SceneObject> trail = Template::Load("effects/GameVFXs/KeyTrail.json")->Instantiate({0, 1, 0}, {}, &box);
    Step(50);
    ASSERT_TRUE(trail);
    EXPECT_NEAR(Distance(trail->transform.Position(), {50, 3, 90}), 103 - 65, 1);
    Step(40);
    EXPECT_FALSE(trail);
}

TEST_F(SkyTest, TheDroneCirclesTheCarAndFollowsTheTrackAfterIt) {
    for (int i = 0; i < 4; ++i) {
        racer.trackpoints.push_back(&World::CreateObject("Point"));
        racer.trackpoints.back()->transform.SetPosition({0, 0, float(i) * 40});
    }
    DroneController& drone = World::CreateObject("Drone").Add<DroneController>();
    drone.radiusSpeed = 30;
    drone.transform.SetPosition({3, 0, 0});
    Step(10);
    EXPECT_EQ(drone.transform.Position(), (Vector3{3, 0, 0})); // there is no car yet
    MultiplayerPlayersController::onPlayerCarLoaded.Raise(car);
    MultiplayerPlayersController::onPlayerCarLoaded.Clear();
    Step(50);
    EXPECT_NEAR(drone.transform.Position().y, drone.yOffset, 0.1f);
    const Vector3 before = drone.transform.Position();
    Step(150); // 3 s at 30 degrees a second
    EXPECT_NEAR(Angle(Vector3{before.x, 0, before.z}, Vector3{drone.transform.Position().x, 0, drone.transform.Position().z}), 90, 6);

    drone.radiusSpeed = 90;
    float farthestAhead = 0;
    for (int i = 0; i < 600; ++i) { // all the way round a car at 50 m/s, too
        car.transform.Move({0, 0, 1});
        Step();
        farthestAhead = std::max(farthestAhead, drone.transform.Position().z - car.transform.Position().z);
    }
    EXPECT_GT(farthestAhead, 7);
    drone.transform.SetPosition({0, 0, 0});

    car.transform.SetPosition({0, 0, 120});
    racer.currentTrackpointIndex = 3;
    drone.trackIndex = 1;
    Step(250);
    EXPECT_LT(Distance(drone.transform.Position(), car.transform.Position()), 31);

    World::CreateObject("Wall").Add<BoxCollider>().transform.SetPosition(drone.transform.Position());
    const float pace = drone.rotationSpeed;
    Step(11);
    EXPECT_EQ(drone.rotationSpeed, -pace);
}

} // namespace
} // namespace zento
