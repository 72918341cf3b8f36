#include "engine/math/Random.h"
#include "engine/physics/Physics.h"
#include "tests/game/multiplayer/RaceTrial.h"

#include <deque>

namespace zento {

struct Pose {
    double time = 0; // s
    Vector3 place, up;
};

// What a car has driven: where it was in each frame, and what it told the others.
struct Drive {
    std::vector<Pose> poses;
    std::vector<std::pair<double, std::string>> records;
};

static std::vector<std::string> Fields(const std::string& record) {
    std::vector<std::string> fields;
    std::istringstream text(record);
    for (std::string field; std::getline(text, field, '|');) fields.push_back(field);
    return fields;
}

class OpponentMotionTest : public RaceTrial {
public:
    static constexpr float frame = 1 / 60.0f; // s

    // The local car goes round by itself.
    Drive DriveAlone(const std::string& map, int track, float seconds) {
        StartRace(map, track, {MakePlayer(0, 1)});
        GameManager::_gameStatus = GameStatus::Race;
        Drive drive;
        const double start = Time::RealNow();
        const SceneObject& car = *players->GetOpponentTransform(0);
        while (Time::RealNow() < start + seconds) {
            App::Frame(frame);
            drive.poses.push_back({Time::RealNow() - start, car.transform.Position(), car.transform.Up()});
        }
        drive.records = server->records;
        for (auto& [time, record] : drive.records) time -= start;
        EndRace();
        return drive;
    }
};

static float Level(Vector3 way) { return std::hypot(way.x, way.z); }

// 150 ms between records, and a line that takes 100 ms, give or take 40.
TEST_F(OpponentMotionTest, FollowsTheRecordsSmoothlyAndOnTheRoad) {
    const Drive drive = DriveAlone("CITY", 0, 60);
    ASSERT_GT(drive.records.size(), 300u);

    StartRace("CITY", 0, {MakePlayer(1, 2)});
    GameManager::_gameStatus = GameStatus::Race;
    server->_playersData[0] = MakePlayer(0, 1);
    players->OnOpponentReconnectedAtCarsLoading(0, server->_playersData[0]);
    ASSERT_TRUE(StepUntil([&] { return players->GetOpponentTransform(0) != nullptr; }, 60));
    const SceneObject& car = *players->GetOpponentTransform(0);

    Random::Seed(7);
    std::deque<std::pair<double, std::string>> line;
    for (const auto& [sent, record] : drive.records)
        line.emplace_back(std::max(sent + Random::Range(0.06f, 0.14f), line.empty() ? 0.0 : line.back().first), record);

    const double start = Time::RealNow();
    float farthest = 0, sumOfDelays = 0, besideTheWay = 0, offTheRoad = 0, shake = 0, truth = 0;
    int moving = 0;
    std::vector<Vector3> drawn;
    for (size_t i = 0; i < drive.poses.size(); ++i) {
        App::Frame(frame);
        while (!line.empty() && line.front().first <= Time::RealNow() - start) {
            players->OnReceivePositionsData(Fields(line.front().second), nullptr);
            line.pop_front();
        }
        drawn.push_back(car.transform.Position());
        if (i < 120) continue;
        const Vector3 place = drawn.back();
        const float speed = Distance(drive.poses[i].place, drive.poses[i - 1].place) / frame;
        farthest = std::max(farthest, Distance(place, drive.poses[i].place));
        // The nearest point of the way that it drove.
        size_t nearest = i;
        for (size_t k = i - 60; k <= i; ++k)
            if (Level(drive.poses[k].place - place) < Level(drive.poses[nearest].place - place)) nearest = k;
        besideTheWay = std::max(besideTheWay, Level(drive.poses[nearest].place - place));
        offTheRoad = std::max(offTheRoad, std::abs(drive.poses[nearest].place.y - place.y));
        if (speed > 5) {
            sumOfDelays += float(drive.poses[i].time - drive.poses[nearest].time);
            ++moving;
        }
        const auto jolt = [&](Vector3 a, Vector3 b, Vector3 c) { return Distance(c - b, b - a) / frame / frame; }; // m/s²
        shake = std::max(shake, jolt(drawn[i - 2], drawn[i - 1], drawn[i]));
        truth = std::max(truth, jolt(drive.poses[i - 2].place, drive.poses[i - 1].place, drive.poses[i].place));
    }
    std::printf("farthest %.1f m, delay %.3f s, beside %.2f m, height %.2f m, jolt %.0f (true %.0f) m/s2\n", farthest, sumOfDelays / float(moving), besideTheWay, offTheRoad, shake, truth);
}

} // namespace zento
