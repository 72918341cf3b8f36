#include "engine/math/Random.h"
#include "engine/physics/Physics.h"
#include "game/race/FinishLine.h"
#include "game/vehicle/CarControlBase.h"
#include "game/world/RagDollContainer.h"
#include "tests/game/multiplayer/RaceTrial.h"

#include <cmath>
#include <deque>

namespace zento {

class OpponentMotionTest : public RaceTrial {
public:
    static constexpr float frame = 0.02f; // s, as long as a physics step

    // What a car has driven: where it was in each frame, and what it told the others.
    struct Drive {
        std::vector<Vector3> places;
        std::vector<std::pair<double, std::string>> records;
    };

    // The local car goes round by itself.
    Drive DriveAlone(const std::string& map, int track, float seconds) {
        StartRace(map, track, {MakePlayer(0, 1)});
        GameManager::_gameStatus = GameStatus::Race;
        const double start = Time::RealNow();
        const SceneObject& car = *players->GetOpponentTransform(0);
        Drive drive;
        for (float time = 0; time < seconds; time += frame) {
            App::Frame(frame);
            drive.places.push_back(car.transform.Position());
        }
        for (const auto& [time, record] : server->records) drive.records.emplace_back(time - start, record);
        EndRace();
        return drive;
    }

    // Another client's car, in a race that is under way.
    SceneObject* Join(int jo) {
        GameManager::_gameStatus = GameStatus::Race;
        server->_playersData[jo] = MakePlayer(jo, 1);
        players->OnOpponentReconnectedAtCarsLoading(jo, server->_playersData[jo]);
        StepUntil([&] { return players->GetOpponentTransform(jo) != nullptr; }, 60);
        return players->GetOpponentTransform(jo);
    }
    void Hear(const std::string& record) {
        std::vector<std::string> fields;
        std::istringstream text(record);
        for (std::string field; std::getline(text, field, '|');) fields.push_back(field);
        players->OnReceivePositionsData(fields, nullptr);
    }

    static float Level(Vector3 way) { return std::hypot(way.x, way.z); }
    static float Jolt(const std::vector<Vector3>& places, size_t i) { // m/s²
        return ((places[i] - places[i - 1]) - (places[i - 1] - places[i - 2])).Length() / frame / frame;
    }
    static float ShareOf(std::vector<float> values, float share) {
        std::sort(values.begin(), values.end());
        return values[size_t(share * float(values.size() - 1))];
    }
};

// 150 ms between records, of which some are lost, and a line that takes 100 ms, give or take 40.
TEST_F(OpponentMotionTest, DrivesLikeTheRealCarALittleLater) {
    const Drive drive = DriveAlone("CITY", 0, 60);
    ASSERT_GT(drive.records.size(), 300u);
    for (const float lost : {0.0f, 0.2f}) {
        StartRace("CITY", 0, {MakePlayer(1, 2)});
        const SceneObject* car = Join(0);
        ASSERT_TRUE(car);

        Random::Seed(7);
        std::deque<std::pair<double, std::string>> records;
        for (const auto& [sent, record] : drive.records)
            if (Random::Range(0.0f, 1.0f) >= lost)
                records.emplace_back(std::max(sent + Random::Range(0.06f, 0.14f), records.empty() ? 0.0 : records.back().first), record);

        const double start = Time::RealNow();
        constexpr size_t first = 100, longestDelay = 50; // frames
        std::vector<Vector3> drawn;
        std::vector<float> distances, delays, besideTheWay, aboveTheWay, jolts, realJolts, speeds, realSpeeds;
        for (size_t i = 0; i < drive.places.size(); ++i) {
            App::Frame(frame);
            for (; !records.empty() && records.front().first <= Time::RealNow() - start; records.pop_front()) Hear(records.front().second);
            const Vector3 place = drawn.emplace_back(car->transform.Position());
            if (i < first) continue;
            size_t nearest = i; // of the places that it drove through
            for (size_t k = i - longestDelay; k < i; ++k)
                if (Level(drive.places[k] - place) < Level(drive.places[nearest] - place)) nearest = k;
            distances.push_back(Distance(place, drive.places[i]));
            delays.push_back(float(i - nearest) * frame);
            besideTheWay.push_back(Level(drive.places[nearest] - place));
            aboveTheWay.push_back(std::abs(drive.places[nearest].y - place.y));
            jolts.push_back(Jolt(drawn, i));
            realJolts.push_back(Jolt(drive.places, i));
            speeds.push_back(Distance(drawn[i], drawn[i - 1]) / frame);
            realSpeeds.push_back(Distance(drive.places[i], drive.places[i - 1]) / frame);
        }
        EXPECT_LT(ShareOf(delays, 0.5f), 0.35f);       // s
        EXPECT_LT(ShareOf(distances, 1), 16);          // m, at up to 150 km/h
        EXPECT_LT(ShareOf(besideTheWay, 0.98f), 0.9f); // the real one may be put back onto the road
        EXPECT_LT(ShareOf(aboveTheWay, 0.98f), 0.12f);
        EXPECT_LT(ShareOf(aboveTheWay, 1), 0.5f); // on the edge of a ramp
        EXPECT_LT(ShareOf(jolts, 0.5f), ShareOf(realJolts, 0.5f) * 1.3f);
        EXPECT_LT(ShareOf(jolts, 0.95f), ShareOf(realJolts, 0.95f) * 2);
        EXPECT_LT(ShareOf(speeds, 1), ShareOf(realSpeeds, 1) * 1.2f);
        std::printf("drawn %.2f s late, %.1f m off on average and %.1f m at most\n", ShareOf(delays, 0.5f), ShareOf(distances, 0.5f), ShareOf(distances, 1));
        EndRace();
    }
}

// The car that is drawn is still on its way when the real one stands at the wall.
TEST_F(OpponentMotionTest, StopsWhereItHasHitSomething) {
    for (const float speedAfter : {0.0f, 5.0f, 15.0f}) { // km/h
        StartRace("CITY", 0, {MakePlayer(1, 2)});
        const SceneObject* car = Join(0);
        ASSERT_TRUE(car);
        constexpr float speed = 120, wall = 100, thrownBack = 2; // km/h, m
        constexpr int framesPerRecord = 8;
        float real = 0, fastest = 0, mostBraking = 0, mostPushed = 0, farthest = 0; // m, m/s, m/s², m/s², m
        bool hasHit = false;
        std::vector<float> places;
        for (int i = 0; i < 300; ++i) {
            const float going = !hasHit ? speed : real > wall - thrownBack ? -speedAfter : 0;
            real += going / 3.6f * frame;
            hasHit = hasHit || real >= wall;
            if (i % framesPerRecord == 0) Hear(engine::Join("0|10000,500,", int(real * 1000), "|0,0,0|", int(std::abs(going)), "|1|1|50|1|0|0"));
            App::Frame(frame);
            places.push_back(car->transform.Position().z);
            farthest = std::max(farthest, places.back());
            if (i < 40) continue; // on its way
            const float now = (places[size_t(i)] - places[size_t(i) - 1]) / frame, before = (places[size_t(i) - 1] - places[size_t(i) - 2]) / frame;
            fastest = std::max(fastest, now);
            mostBraking = std::max(mostBraking, (before - now) / frame);
            mostPushed = std::max(mostPushed, (std::abs(now) - std::abs(before)) / frame);
        }
        EXPECT_LT(farthest, wall + 1.5f);
        EXPECT_LT(fastest, speed / 3.6f * 1.25f);
        EXPECT_LT(mostBraking, 500); // a third of the speed in a frame
        EXPECT_LT(mostPushed, 150);  // on the way to where it comes to rest
        EXPECT_NEAR(places.back(), real, 1);
        EndRace();
    }
}

// On a bridge of its own: past a lamp slowly, then fast into somebody and a motorbike.
TEST_F(OpponentMotionTest, RunsDownWhoeverIsInTheWay) {
    StartRace("CITY", 0, {MakePlayer(1, 2)});
    ASSERT_TRUE(Join(0));
    game->isAiControlled = false;
    constexpr float height = 50, slow = 20, fast = 80; // m, km/h
    SceneObject& bridge = World::CreateObject("Bridge");
    bridge.tag = "Road";
    bridge.transform.SetPosition({10, height - 1, 60});
    bridge.Add<BoxCollider>().size = {40, 2, 400};
    const auto put = [](const char* name, float z) {
        const Ref<SceneObject> made = Template::Load(name)->Instantiate();
        made->transform.SetPosition({10, height + 0.1f, z});
        made->SetActive(true);
        return made;
    };
    const Ref lamp = put("tracks/loose/lamp_1.json", 8)->Get<Collider>();
    const Ref person = put("people/person_0.json", 40)->Get<RagDollContainer>();
    const Ref bike = put("traffic/city_12.json", 60)->Get<AiCarContrtoller>();
    float real = 0; // m
    for (int i = 0; real < 75; ++i) {
        const float speed = real < 15 ? slow : fast;
        real += speed / 3.6f * frame;
        if (i % 8 == 0) Hear(engine::Join("0|10000,", int(height * 1000), ",", int(real * 1000), "|0,0,0|", int(speed), "|1|1|50|1|0|0"));
        App::Frame(frame);
    }
    ASSERT_TRUE(lamp && person && bike);
    EXPECT_TRUE(lamp->isTrigger); // nobody would free it again
    EXPECT_FALSE(person->isCharacterAlive);
    EXPECT_GT(person->object.Find("Hips")->transform.Position().z, 45);
    EXPECT_TRUE(bike->dead);
    EXPECT_GT(bike->transform.Position().z, 65);
}

TEST_F(OpponentMotionTest, IgnoresWhatCannotBeTrue) {
    StartRace("CITY", 0, {MakePlayer(1, 2)});
    const SceneObject* car = Join(0);
    ASSERT_TRUE(car);
    Hear("0|10000,500,20000|0,90000,0|0|1|1|50|1|0|0"); // the first one puts it there
    const Vector3 place = car->transform.Position(), own = players->GetOpponentTransform(1)->transform.Position();
    EXPECT_LT(Distance(place, {10, 0.5f, 20}), 0.01f);
    complaints.clear();
    for (const char* record : {"", "0", "0|1,2|0,0,0|0|1|1", "0|1,2,3,4|0,0,0|0|1|1", "0|x,0,0|0,0,0|0|1|1", "0|0,0,0|0,0,0|nan|1|1", "0|0,0,0|0,0,0|inf|1|1",
                               "0|99999999999,0,0|0,0,0|0|1|1", "0|900000000,0,0|0,0,0|0|1|1", "0|0,0,0|0,0,0|5000|1|1", "0|0,0,0|0,0,0|-5|1|1",
                               "1|0,0,0|0,0,0|0|1|1", "7|0,0,0|0,0,0|0|1|1", "-1|0,0,0|0,0,0|0|1|1"})
        Hear(record);
    const std::vector<float> distancesOfNobody;
    players->OnReceivePositionsData({"0", "0,0,0", "0,0,0", "0", "1", "1"}, &distancesOfNobody);
    Step(5);
    EXPECT_LT(Distance(car->transform.Position(), place), 0.01f);
    EXPECT_LT(Level(players->GetOpponentTransform(1)->transform.Position() - own), 1);
    EXPECT_EQ(complaints.size(), 1u) << (complaints.empty() ? "" : complaints.back());
}

TEST_F(OpponentMotionTest, NobodyRollsOffASlopeBeforeTheStart) {
    StartRace("DESERT", 0, {MakePlayer(0, 1), MakePlayer(1, 2)});
    Step(50); // down onto their wheels
    const Vector3 own = players->GetOpponentTransform(0)->transform.Position(), other = players->GetOpponentTransform(1)->transform.Position();
    for (const GameStatus status : {GameStatus::AssetsDownloading, GameStatus::Intro}) {
        GameManager::_gameStatus = status;
        Step(500);
        EXPECT_LT(Distance(players->GetOpponentTransform(0)->transform.Position(), own), 0.01f);
        EXPECT_LT(Distance(players->GetOpponentTransform(1)->transform.Position(), other), 0.01f);
    }
    GameManager::_gameStatus = GameStatus::RaceCountDown;
    Step(50);
    EXPECT_GT(players->GetOpponentTransform(0)->transform.Position().z, own.z + 2);
}

// The game is closed while a lap is young, and the race gone on with.
TEST_F(OpponentMotionTest, GoesOnWhereTheLapHadBegun) {
    StartRace("CITY", 0, {MakePlayer(0, 1)});
    GameManager::_gameStatus = GameStatus::Race;
    const auto car = [this] { return GameManager::instance->carControl; };
    const Transform& line = players->finishLineScript->transform;
    constexpr float before = 30; // m
    car()->myRigidbody->Teleport(line.Position() + line.Forward() * before - Vector3::Up() * 2.5f, Quaternion::LookRotation(-line.Forward()));
    players->OnExitTeleportUpdateTrackPointIndex();
    ASSERT_TRUE(StepUntil([&] { return game->currentLap == 2 && line.ToLocalPoint(car()->transform.Position()).z < -40; }, 30, frame));
    const Vector3 left = car()->transform.Position();
    players->checkAndPushUserPositionAfterRaceComplete();
    std::string record = server->records.back().second; // in thousandths, and the server tells it in whole ones
    int jo = 0, x = 0, y = 0, z = 0, pitch = 0, yaw = 0, roll = 0, speed = 0, trackPoint = 0;
    ASSERT_EQ(std::sscanf(record.c_str(), "%d|%d,%d,%d|%d,%d,%d|%d|%d", &jo, &x, &y, &z, &pitch, &yaw, &roll, &speed, &trackPoint), 9);
    EndRace();

    StartRace("CITY", 0, {MakePlayer(0, 1)});
    players->UpdatePlayerCarPosition(
        engine::Join(jo, "|", x / 1000.0, ",", y / 1000.0, ",", z / 1000.0, "|0,", yaw / 1000.0, ",0|", speed, "|", trackPoint, "|0"));
    EXPECT_LT(Distance(car()->transform.Position(), left), 0.1f);
}

} // namespace zento
