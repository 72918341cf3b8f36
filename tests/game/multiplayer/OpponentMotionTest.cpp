#include "engine/math/Random.h"
#include "engine/physics/Physics.h"
#include "game/race/FinishLine.h"
#include "game/vehicle/CarControlBase.h"
#include "game/world/people/RagDollContainer.h"
#include "tests/game/multiplayer/MultiplayerRaceWorld.h"

#include <cmath>
#include <deque>
#include <limits>

namespace zento {

// Tests how a client moves an opponent's car according to the position records that it receives.
class OpponentMotionTest : public MultiplayerRaceWorld {
public:
    static constexpr float frameLength = 0.02f; // seconds; the same as a physics step
    static constexpr int framesPerRecord = 8;   // frames between two position records of an opponent
    static constexpr int networkDelay = 5;      // frames that a record needs from one client to the other
    static constexpr int ping = 100;            // milliseconds from each client to the server and back; matches `networkDelay`

    struct TimedRecord {
        double time; // seconds since the start of the race
        std::string text;
    };
    struct Drive {
        std::vector<Vector3> positions;       // position of the car in each frame
        std::vector<TimedRecord> sentRecords; // the position records that the client has sent
    };

    // Lets the local car drive by itself, and records the drive.
    Drive RecordDrive(const std::string& map, int track, float seconds) {
        StartRace(map, track, {MakePlayer(0, 1)});
        game->currentAveragePing = ping;
        GameManager::_gameStatus = GameStatus::Race;
        const double startTime = Time::RealNow();
        const SceneObject& car = *players->GetOpponentTransform(0);
        Drive drive;
        for (float time = 0; time < seconds; time += frameLength) {
            App::Frame(frameLength);
            drive.positions.push_back(car.transform.Position());
        }
        for (const auto& [time, text] : socket->records) drive.sentRecords.push_back({time - startTime, text});
        EndRace();
        return drive;
    }

    // Returns the records in the order of their arrival. `delay` is the average time that they need, in seconds. Some of them are lost.
    static std::deque<TimedRecord> SimulateNetwork(const std::vector<TimedRecord>& sentRecords, float delay, float lossRate) {
        Random::Seed(7);
        std::deque<TimedRecord> arrivingRecords;
        for (const auto& [sendTime, text] : sentRecords) {
            const bool isLost = Random::Range(0.0f, 1.0f) < lossRate;
            if (isLost) continue;
            const double previousArrival = arrivingRecords.empty() ? 0.0 : arrivingRecords.back().time;
            const double arrival = sendTime + double(delay * Random::Range(0.6f, 1.4f));
            arrivingRecords.push_back({std::max(arrival, previousArrival), text});
        }
        return arrivingRecords;
    }

    // Runs as many frames as the drive has, and delivers the records of the opponent's client when they are due. Returns the position of the
    // opponent's car in each frame.
    std::vector<Vector3> ReplayDrive(const Drive& drive, std::deque<TimedRecord> arrivingRecords, const SceneObject& opponentCar) {
        const double startTime = Time::RealNow();
        std::vector<Vector3> positions;
        while (positions.size() < drive.positions.size()) {
            App::Frame(frameLength);
            while (!arrivingRecords.empty() && arrivingRecords.front().time <= Time::RealNow() - startTime) {
                ReceiveRecord(arrivingRecords.front().text);
                arrivingRecords.pop_front();
            }
            positions.push_back(opponentCar.transform.Position());
        }
        return positions;
    }

    SceneObject* AddOpponent(int joinOrder) {
        game->currentAveragePing = ping;
        GameManager::_gameStatus = GameStatus::Race;
        socket->_playersData[joinOrder] = MakePlayer(joinOrder, 1);
        return JoinRunningRace(socket->_playersData[joinOrder]);
    }

    // Position records have the format "join order|x,y,z|x,y,z|speed|track point|checkpoint|ping|lap|finished|distance". Positions are in
    // millimetres, rotations in thousandths of a degree, speeds in km/h.
    void ReceiveRecord(const std::string& record) {
        std::vector<std::string> fields;
        std::istringstream stream(record);
        for (std::string field; std::getline(stream, field, '|');) fields.push_back(field);
        players->OnReceivePositionsData(fields, nullptr);
    }
    // Receives a position of the opponent with join order 0, who drives along the z axis. The speed is in km/h.
    void ReceivePosition(Vector3 position, float speed) {
        const Vector3 millimetres = position * 1000;
        ReceiveRecord(Join("0|", int(millimetres.x), ",", int(millimetres.y), ",", int(millimetres.z), "|0,0,0|", int(speed), "|1|1|", ping, "|1|0|0"));
    }

    // An opponent's car is shown a little behind or ahead of the real one. Returns the frame of the drive in which the real car was nearest to the
    // position that is shown in `shownFrame`.
    static size_t FindFrameOfRealCar(const Drive& drive, Vector3 shownPosition, size_t shownFrame) {
        constexpr size_t maxDelay = 50, maxLead = 15; // frames
        const size_t endFrame = std::min(shownFrame + maxLead, drive.positions.size());
        const auto distanceInFrame = [&](size_t frame) { return HorizontalDistance(drive.positions[frame], shownPosition); };
        size_t nearestFrame = shownFrame;
        for (size_t frame = shownFrame - maxDelay; frame < endFrame; ++frame)
            if (distanceInFrame(frame) < distanceInFrame(nearestFrame)) nearestFrame = frame;
        return nearestFrame;
    }

    static float HorizontalDistance(Vector3 a, Vector3 b) { return std::hypot(a.x - b.x, a.z - b.z); }

    // Returns the horizontal distance between a position and the path of the real car near this frame.
    static float DistanceFromPath(const Drive& drive, Vector3 position, size_t nearestFrame) {
        const Vector3 realPosition = drive.positions[nearestFrame];
        const Vector3 direction = (realPosition - drive.positions[nearestFrame - 1]).Normalized();
        const Vector3 nearestPosition = realPosition + direction * Dot(position - realPosition, direction);
        return HorizontalDistance(nearestPosition, position);
    }

    // Returns the acceleration between the two steps before a frame, in m/s².
    static float AccelerationAt(const std::vector<Vector3>& positions, size_t frame) {
        const Vector3 step = positions[frame] - positions[frame - 1];
        const Vector3 previousStep = positions[frame - 1] - positions[frame - 2];
        return (step - previousStep).Length() / frameLength / frameLength;
    }
    static float SpeedAt(const std::vector<Vector3>& positions, size_t frame) { return Distance(positions[frame], positions[frame - 1]) / frameLength; }

    // The shown car compared with the real one. Each list has a value for each frame after the first two seconds.
    struct Comparison {
        std::vector<float> distances;                             // metres between the two cars
        std::vector<float> delays;                                // seconds that the shown car is behind the real one; negative if it is ahead
        std::vector<float> sidewaysErrors, heightErrors;          // metres between the shown car and the path of the real one
        std::vector<float> shownAccelerations, realAccelerations; // m/s²
        std::vector<float> shownSpeeds, realSpeeds;               // m/s
    };
    static Comparison CompareWithRealCar(const std::vector<Vector3>& shownPositions, const Drive& drive) {
        constexpr size_t firstFrame = 100; // 2 s
        Comparison result;
        for (size_t frame = firstFrame; frame < drive.positions.size(); ++frame) {
            const Vector3 shownPosition = shownPositions[frame];
            const size_t realFrame = FindFrameOfRealCar(drive, shownPosition, frame);
            const Vector3 realPosition = drive.positions[realFrame];
            result.distances.push_back(Distance(shownPosition, drive.positions[frame]));
            result.delays.push_back((float(frame) - float(realFrame)) * frameLength);
            result.sidewaysErrors.push_back(DistanceFromPath(drive, shownPosition, realFrame));
            result.heightErrors.push_back(std::abs(realPosition.y - shownPosition.y));
            result.shownAccelerations.push_back(AccelerationAt(shownPositions, frame));
            result.realAccelerations.push_back(AccelerationAt(drive.positions, frame));
            result.shownSpeeds.push_back(SpeedAt(shownPositions, frame));
            result.realSpeeds.push_back(SpeedAt(drive.positions, frame));
        }
        return result;
    }

    // Returns the value below which this fraction of all values lies: 0.5 returns the median, 1 the maximum.
    static float Quantile(std::vector<float> values, float fraction) {
        std::ranges::sort(values);
        return values[size_t(fraction * float(values.size() - 1))];
    }
};

TEST_F(OpponentMotionTest, OpponentFollowsTheRealCarSmoothlyInSpiteOfDelayAndLoss) {
    struct Network {
        float delay;            // seconds that a record needs on average
        float lossRate;         // 0 to 1
        float maxSidewaysError; // metres
        float maxAcceleration;  // median, as a multiple of the real car's
    };
    constexpr Network networks[] = {{0.05f, 0, 0.3f, 1.15f}, {0.1f, 0, 0.4f, 1.15f}, {0.1f, 0.2f, 0.5f, 1.2f}, {0.25f, 0, 0.8f, 1.25f}};
    const Drive drive = RecordDrive("CITY", 0, 60);
    ASSERT_GT(drive.sentRecords.size(), 300u);
    for (const Network& network : networks) {
        StartRace("CITY", 0, {MakePlayer(1, 2)});
        const SceneObject* opponentCar = AddOpponent(0);
        ASSERT_TRUE(opponentCar);
        game->currentAveragePing = int(network.delay * 2000) - ping; // a record needs half of each client's ping
        const auto arrivingRecords = SimulateNetwork(drive.sentRecords, network.delay, network.lossRate);
        const std::vector<Vector3> shownPositions = ReplayDrive(drive, arrivingRecords, *opponentCar);

        const Comparison comparison = CompareWithRealCar(shownPositions, drive);
        const float medianDelay = Quantile(comparison.delays, 0.5f);
        const float sidewaysError = Quantile(comparison.sidewaysErrors, 0.98f); // not the maximum, because the real car may be respawned
        const float medianAcceleration = Quantile(comparison.shownAccelerations, 0.5f) / Quantile(comparison.realAccelerations, 0.5f);
        std::printf("delay %.2f s, loss %.0f %%: shown %.2f s late, %.2f m beside the path, with %.2f times the acceleration\n", double(network.delay),
                    double(network.lossRate * 100), double(medianDelay), double(sidewaysError), double(medianAcceleration));
        EXPECT_LT(std::abs(medianDelay), 0.05f); // s
        EXPECT_LT(sidewaysError, network.maxSidewaysError);
        EXPECT_LT(medianAcceleration, network.maxAcceleration);
        EXPECT_LT(Quantile(comparison.shownAccelerations, 0.95f), Quantile(comparison.realAccelerations, 0.95f) * 1.7f);
        EXPECT_LT(Quantile(comparison.distances, 1), 6);            // metres, at up to 150 km/h
        EXPECT_LT(Quantile(comparison.heightErrors, 0.98f), 0.12f); // m
        EXPECT_LT(Quantile(comparison.heightErrors, 1), 0.5f);      // metres, at the edge of a ramp
        EXPECT_LT(Quantile(comparison.shownSpeeds, 1), Quantile(comparison.realSpeeds, 1) * 1.2f);
        EndRace();
    }
}

// A car that drives along the z axis into a wall, is thrown back and stops.
struct CrashingCar {
    static constexpr float approachSpeed = 120;    // km/h
    static constexpr float wallPosition = 100;     // metres along the z axis
    static constexpr float distanceThrownBack = 2; // m
    float speedAfterCrash;                         // km/h, backwards
    float speed = approachSpeed;                   // km/h; negative while the car moves backwards
    float position = 0;                            // metres along the z axis

    void Move(float seconds) {
        const bool hitsWall = speed > 0 && position >= wallPosition;
        const bool isThrownBack = speed <= 0 && position <= wallPosition - distanceThrownBack;
        if (hitsWall) speed = -speedAfterCrash;
        if (isThrownBack) speed = 0;
        position += speed / 3.6f * seconds;
    }
};

// The highest values of a car that moves along the z axis.
struct MaxMotion {
    float speed = 0;        // m/s
    float acceleration = 0; // m/s²; doesn't include braking
};
static MaxMotion FindMaxMotion(const std::vector<float>& positions, float frameLength) {
    MaxMotion result;
    for (size_t frame = 2; frame < positions.size(); ++frame) {
        const float speed = (positions[frame] - positions[frame - 1]) / frameLength;
        const float previousSpeed = (positions[frame - 1] - positions[frame - 2]) / frameLength;
        result.speed = std::max(result.speed, speed);
        result.acceleration = std::max(result.acceleration, (std::abs(speed) - std::abs(previousSpeed)) / frameLength);
    }
    return result;
}

// When the real car has hit a wall or a barrier, the records still describe its approach because of the network delay.
TEST_F(OpponentMotionTest, OpponentStopsAtTheObstacleThatTheRealCarHasHit) {
    struct Crash {
        float speedAfterCrash; // km/h
        bool isBarrier;        // a narrow barrier that the car hits with its right side, instead of a wall
    };
    for (const auto& [speedAfterCrash, isBarrier] : {Crash{0, false}, Crash{5, false}, Crash{15, false}, Crash{5, true}}) {
        StartRace("CITY", 0, {MakePlayer(1, 2)});
        const SceneObject* opponentCar = AddOpponent(0);
        ASSERT_TRUE(opponentCar);

        constexpr float halfCarLength = 2.2f; // metres
        const Vector3 obstacleSize = isBarrier ? Vector3{1.2f, 10, 0.5f} : Vector3{20, 10, 2};
        SceneObject& obstacle = World::CreateObject("Obstacle");
        obstacle.layer = LayerIndex(isBarrier ? "Arrows" : "WallCollider");
        obstacle.transform.SetPosition({isBarrier ? 11.0f : 10.0f, 0, CrashingCar::wallPosition + halfCarLength + obstacleSize.z / 2});
        obstacle.Add<BoxCollider>().size = obstacleSize;

        CrashingCar realCar{.speedAfterCrash = speedAfterCrash};
        std::deque<CrashingCar> sentStates; // states of the real car that are still on their way
        std::vector<float> shownPositions;  // metres along the z axis, one for each frame
        for (int frame = 0; frame < 300; ++frame) {
            realCar.Move(frameLength);
            sentStates.push_back(realCar);
            if (sentStates.size() > networkDelay) {
                const CrashingCar sentState = sentStates.front();
                sentStates.pop_front();
                const bool isRecordDue = frame % framesPerRecord == 0;
                if (isRecordDue) ReceivePosition({10, 0.5f, sentState.position}, std::abs(sentState.speed));
            }
            App::Frame(frameLength);
            shownPositions.push_back(opponentCar->transform.Position().z);
        }
        constexpr size_t firstMeasuredFrame = 60; // before that, the shown car is still accelerating
        shownPositions.erase(shownPositions.begin(), shownPositions.begin() + firstMeasuredFrame);
        EXPECT_LT(std::ranges::max(shownPositions), CrashingCar::wallPosition + 1); // the real car may also drive this far in a frame
        EXPECT_NEAR(shownPositions.back(), realCar.position, 1);

        const MaxMotion shownMotion = FindMaxMotion(shownPositions, frameLength);
        EXPECT_LT(shownMotion.speed, CrashingCar::approachSpeed / 3.6f * 1.25f);
        EXPECT_LT(shownMotion.acceleration, 150);
        EndRace();
    }
}

// The opponent drives over a bridge, away from everything else. They pass a lamp slowly, and then drive fast into a pedestrian and a motorbike.
TEST_F(OpponentMotionTest, OpponentKnocksOverPedestrianAndMotorbike) {
    StartRace("CITY", 0, {MakePlayer(1, 2)});
    ASSERT_TRUE(AddOpponent(0));
    game->isAiControlled = false;
    constexpr float bridgeHeight = 50;              // m
    constexpr float slowSpeed = 20, fastSpeed = 80; // km/h
    SceneObject& bridge = World::CreateObject("Bridge");
    bridge.tag = "Road";
    bridge.transform.SetPosition({10, bridgeHeight - 1, 60});
    bridge.Add<BoxCollider>().size = {40, 2, 400};
    const auto placeOnBridge = [](const char* templatePath, float z) {
        const Ref<SceneObject> placedObject = Template::Load(templatePath)->Instantiate();
        placedObject->transform.SetPosition({10, bridgeHeight + 0.1f, z});
        placedObject->SetActive(true);
        return placedObject;
    };
    const Ref lamp = placeOnBridge("tracks/loose/lamp_1.json", 8)->Get<Collider>();
    const Ref pedestrian = placeOnBridge("people/person_0.json", 40)->Get<RagDollContainer>();
    const Ref motorbike = placeOnBridge("traffic/city_12.json", 60)->Get<AiCarContrtoller>();

    float opponentPosition = 0; // metres along the z axis
    for (int frame = 0; opponentPosition < 75; ++frame) {
        const bool isBehindLamp = opponentPosition >= 15;
        const float speed = isBehindLamp ? fastSpeed : slowSpeed;
        opponentPosition += speed / 3.6f * frameLength;
        const bool isRecordDue = frame % framesPerRecord == 0;
        if (isRecordDue) ReceivePosition({10, bridgeHeight, opponentPosition}, speed);
        App::Frame(frameLength);
    }

    ASSERT_TRUE(lamp && pedestrian && motorbike);
    EXPECT_TRUE(lamp->isTrigger) << "a kinematic car can't knock over a solid lamp, so the lamp would stay solid for ever";
    EXPECT_FALSE(pedestrian->isCharacterAlive);
    EXPECT_GT(pedestrian->object.Find("Hips")->transform.Position().z, 45);
    EXPECT_TRUE(motorbike->dead);
    EXPECT_GT(motorbike->transform.Position().z, 65);
}

// Records arrive while the players wait on the grid, but the opponents are only moved after the intro.
TEST_F(OpponentMotionTest, OpponentStaysOnTheGridDuringALongWait) {
    StartRace("CITY", 0, {MakePlayer(1, 2)});
    const SceneObject* opponentCar = AddOpponent(0);
    ASSERT_TRUE(opponentCar);
    const Vector3 gridPosition{10, 0.5f, 20};
    GameManager::_gameStatus = GameStatus::Intro;
    for (int second = 0; second < 100; ++second) {
        ReceivePosition(gridPosition, 0);
        App::Frame(1);
    }
    GameManager::_gameStatus = GameStatus::Race;
    App::Frame(frameLength);
    EXPECT_LT(Distance(opponentCar->transform.Position(), gridPosition), 0.1f);
}

TEST_F(OpponentMotionTest, InvalidPositionRecordsAreIgnored) {
    StartRace("CITY", 0, {MakePlayer(1, 2)});
    const SceneObject* opponentCar = AddOpponent(0);
    ASSERT_TRUE(opponentCar);
    ReceiveRecord("0|10000,500,20000|0,90000,0|0|1|1|50|1|0|0");
    const Vector3 opponentPosition = opponentCar->transform.Position();
    const Vector3 localPosition = players->GetOpponentTransform(1)->transform.Position();
    EXPECT_LT(Distance(opponentPosition, {10, 0.5f, 20}), 0.01f);

    complaints.clear();
    const char* const invalidRecords[] = {
        // missing fields
        "",
        "0",
        // invalid positions: two or four coordinates, a letter, and coordinates that are too large
        "0|1,2|0,0,0|0|1|1",
        "0|1,2,3,4|0,0,0|0|1|1",
        "0|x,0,0|0,0,0|0|1|1",
        "0|99999999999,0,0|0,0,0|0|1|1",
        "0|900000000,0,0|0,0,0|0|1|1",
        // invalid speeds
        "0|0,0,0|0,0,0|nan|1|1",
        "0|0,0,0|0,0,0|inf|1|1",
        "0|0,0,0|0,0,0|5000|1|1",
        "0|0,0,0|0,0,0|-5|1|1",
        // invalid join orders: the local player's, and two that no racer has
        "1|0,0,0|0,0,0|0|1|1",
        "7|0,0,0|0,0,0|0|1|1",
        "-1|0,0,0|0,0,0|0|1|1",
    };
    for (const char* record : invalidRecords) ReceiveRecord(record);

    // In an elimination race, a list with the distances of all racers belongs to each record. Here, it is empty.
    const std::vector<float> noDistances;
    players->OnReceivePositionsData({"0", "0,0,0", "0,0,0", "0", "1", "1"}, &noDistances);
    Step(5);

    EXPECT_LT(Distance(opponentCar->transform.Position(), opponentPosition), 0.01f);
    EXPECT_LT(HorizontalDistance(players->GetOpponentTransform(1)->transform.Position(), localPosition), 1);
    EXPECT_EQ(complaints.size(), 1u) << (complaints.empty() ? "" : complaints.back()); // only the first invalid record is logged
}

// A car that has teleported, or whose player was disconnected for a while, jumps to its new position. It must drive on at once.
TEST_F(OpponentMotionTest, OpponentDrivesOnAfterAJump) {
    StartRace("CITY", 0, {MakePlayer(1, 2)});
    const SceneObject* opponentCar = AddOpponent(0);
    ASSERT_TRUE(opponentCar);
    constexpr float speed = 144, distancePerFrame = speed / 3.6f * frameLength; // km/h, metres
    constexpr int jumpFrame = 10 * framesPerRecord;
    float position = 0; // metres along the z axis
    for (int frame = 0; frame < jumpFrame + 5 * framesPerRecord; ++frame) {
        position += distancePerFrame;
        if (frame == jumpFrame) position += 200;
        const bool isRecordDue = frame % framesPerRecord == 0;
        if (isRecordDue) ReceivePosition({10, 0.5f, position - distancePerFrame * networkDelay}, speed);
        App::Frame(frameLength);
        if (frame >= jumpFrame) ASSERT_NEAR(opponentCar->transform.Position().z, position, 2) << frame - jumpFrame << " frames after the jump";
    }
}

// When a player loses the connection, the server repeats their last record about once a second.
TEST_F(OpponentMotionTest, OpponentStopsWhenTheirRecordsAreRepeated) {
    StartRace("CITY", 0, {MakePlayer(1, 2)});
    const SceneObject* opponentCar = AddOpponent(0);
    ASSERT_TRUE(opponentCar);
    constexpr float speed = 72, distancePerRecord = speed / 3.6f * frameLength * framesPerRecord; // km/h, metres
    float position = 0;                                                                           // metres along the z axis
    for (int record = 0; record < 20; ++record) {
        position += distancePerRecord;
        ReceivePosition({10, 0.5f, position}, speed);
        Step(framesPerRecord);
    }
    constexpr int framesPerRepetition = 55;
    for (int repetition = 0; repetition < 5; ++repetition) {
        const float previousPosition = opponentCar->transform.Position().z;
        Step(framesPerRepetition);
        ReceivePosition({10, 0.5f, position}, speed);
        EXPECT_GT(opponentCar->transform.Position().z, previousPosition - 0.1f); // the car doesn't drive back
    }
    const Vector3 lastPosition = opponentCar->transform.Position();
    Step(framesPerRepetition);
    EXPECT_LT(Distance(opponentCar->transform.Position(), lastPosition), 0.5f);
}

TEST_F(OpponentMotionTest, StrangeRecordsDoNotBreakTheMotion) {
    StartRace("CITY", 0, {MakePlayer(1, 2)});
    const SceneObject* opponentCar = AddOpponent(0);
    ASSERT_TRUE(opponentCar);
    Random::Seed(1);
    const auto randomThousandths = [](float maximum) { return int(Random::Range(-maximum, maximum) * 1000); };
    for (int i = 0; i < 300; ++i) {
        const float maxCoordinate = i % 10 == 0 ? 9000.0f : 40.0f; // metres; a position that is too far away would only place the car there
        const std::string position = Join(randomThousandths(maxCoordinate), ",", randomThousandths(5), ",", randomThousandths(maxCoordinate));
        const std::string rotation = Join(randomThousandths(360), ",", randomThousandths(360), ",", randomThousandths(360));
        const int ping = i % 2 == 0 ? std::numeric_limits<int>::max() : std::numeric_limits<int>::min();
        ReceiveRecord(Join("0|", position, "|", rotation, "|", Random::Range(0, 1000), "|-5|99999|", ping, "|-7|0|0"));
        Step(Random::Range(0, 12));
        ASSERT_LT(opponentCar->transform.Position().Length(), 20000); // false for "nan"
    }
}

TEST_F(OpponentMotionTest, CarsDoNotRollDownTheSlopeBeforeTheStart) {
    StartRace("DESERT", 0, {MakePlayer(0, 1), MakePlayer(1, 2)});
    Step(50);                                    // the cars settle on their wheels
    constexpr int localPlayer = 0, opponent = 1; // join orders
    const auto findPosition = [&](int joinOrder) { return players->GetOpponentTransform(joinOrder)->transform.Position(); };
    const Vector3 localPosition = findPosition(localPlayer);
    const Vector3 opponentPosition = findPosition(opponent);
    for (const GameStatus status : {GameStatus::AssetsDownloading, GameStatus::Intro}) {
        GameManager::_gameStatus = status;
        Step(500); // 10 s
        EXPECT_LT(Distance(findPosition(localPlayer), localPosition), 0.01f);
        EXPECT_LT(Distance(findPosition(opponent), opponentPosition), 0.01f);
    }

    // From the countdown on, the cars can move.
    GameManager::_gameStatus = GameStatus::RaceCountDown;
    Step(50); // 1 s
    EXPECT_GT(findPosition(localPlayer).z, localPosition.z + 2);
}

// Converts a record that the client has sent to the one that it gets back from the server when it returns to the race. The server sends metres and
// degrees, and leaves out some fields.
static std::string ConvertToReturnRecord(const std::string& sentRecord) {
    int joinOrder = 0, x = 0, y = 0, z = 0, pitch = 0, yaw = 0, roll = 0, speed = 0, trackPoint = 0;
    const int readValues = std::sscanf(sentRecord.c_str(), "%d|%d,%d,%d|%d,%d,%d|%d|%d", &joinOrder, &x, &y, &z, &pitch, &yaw, &roll, &speed, &trackPoint);
    EXPECT_EQ(readValues, 9) << sentRecord;
    return Join(joinOrder, "|", x / 1000.0, ",", y / 1000.0, ",", z / 1000.0, "|0,", yaw / 1000.0, ",0|", speed, "|", trackPoint, "|0");
}

// The player closes the game soon after the start of a lap and then returns to the race.
TEST_F(OpponentMotionTest, LocalCarReturnsToItsLastPositionAfterARestart) {
    StartRace("CITY", 0, {MakePlayer(0, 1)});
    GameManager::_gameStatus = GameStatus::Race;
    const auto findCar = [] { return GameManager::instance->carControl; };
    const Transform& finishLine = players->finishLineScript->transform;

    // The car drives from a position before the finish line into the second lap.
    constexpr float distanceBeforeLine = 30; // m
    const Vector3 startPosition = finishLine.Position() + finishLine.Forward() * distanceBeforeLine - Vector3::Up() * 2.5f;
    findCar()->myRigidbody->Teleport(startPosition, Quaternion::LookRotation(-finishLine.Forward()));
    players->OnExitTeleportUpdateTrackPointIndex();
    const auto isInSecondLap = [&] { return game->currentLap == 2 && finishLine.ToLocalPoint(findCar()->transform.Position()).z < -40; };
    ASSERT_TRUE(StepUntil(isInSecondLap, 30, frameLength));

    const Vector3 lastPosition = findCar()->transform.Position();
    players->checkAndPushUserPositionAfterRaceComplete();
    const std::string sentRecord = socket->records.back().text;
    EndRace();

    StartRace("CITY", 0, {MakePlayer(0, 1)});
    players->UpdatePlayerCarPosition(ConvertToReturnRecord(sentRecord));
    EXPECT_LT(Distance(findCar()->transform.Position(), lastPosition), 0.1f);
}

} // namespace zento
