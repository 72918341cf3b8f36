#include "game/core/GameDataManager.h"
#include "game/drivers/WaypointsDataHandler.h"
#include "tests/game/vehicle/RaceCarWorld.h"

namespace zento {

// The track is a loop of two straights and two bends to the left. It begins at the origin, with a straight along the z axis.
class PlaystyleTest : public RaceCarWorld {
public:
    static constexpr float straightLength = 200, bendRadius = 50; // m
    WaypointsDataHandler* track = nullptr;

    // Replaces the fixture's own driver with the one that a car creates for itself.
    AI_InputController& MakeCarWithDriver() {
        World::DestroyNow(&driver->object);
        MakeTrack();
        MakeCar(1);
        return *AI_InputController::instance;
    }

    static float DistanceFromMiddleOfRoad(Vector3 position) {
        // The distance between the middle of the road and the line from one bend's centre to the other is always bendRadius.
        const Vector3 nearestPointOnLine{-bendRadius, 0, Clamp(position.z, 0.0f, straightLength)};
        const float distanceFromLine = Distance({position.x, 0, position.z}, nearestPointOnLine);
        return std::abs(distanceFromLine - bendRadius);
    }

    // Returns the record of a player who keeps the same distance from the middle of the road.
    static PlayerPlaystyleAIData MakeRecord(float offset, int accel) {
        constexpr size_t sampleCount = WaypointsDataHandler::samples;
        return {
            .segmentIndex = std::vector(sampleCount, AI_InputController::FindSegmentIndex(offset)),
            .drift = std::vector(sampleCount, 0),
            .accel = std::vector(sampleCount, accel),
            .brake = std::vector(sampleCount, 0),
            .offset = std::vector(sampleCount, offset),
            .previousZoneType = 5,
            .nextZoneType = 2,
        };
    }

private:
    void MakeTrack() {
        MakeBox("Road", {0, -5, 0}, {2000, 10, 2000});
        const World::ConstructionScope construction;
        SceneObject& waypoints = World::CreateObject("AiWaypoints");
        const std::vector<Vector3> positions = WaypointPositions();
        for (size_t i = 0; i < positions.size(); ++i) {
            SceneObject& waypoint = World::CreateObject(Join("AI_Waypoint_", i, "_w10_r10"), &waypoints);
            const Vector3 nextPosition = positions[(i + 1) % positions.size()];
            waypoint.transform.SetPose(positions[i], Quaternion::LookRotation(nextPosition - positions[i]));
        }
        track = &waypoints.Add<WaypointsDataHandler>();
        track->splitTrack = {
            {.turnType = TurnTypes::Straight, .startWaypointIndex = 0, .endWaypointIndex = 10, .isRightTurn = true},
            {.turnType = TurnTypes::Sweeper, .startWaypointIndex = 10, .endWaypointIndex = 18, .isRightTurn = false},
            {.turnType = TurnTypes::Straight, .startWaypointIndex = 18, .endWaypointIndex = 28, .isRightTurn = true},
            {.turnType = TurnTypes::Hairpin, .startWaypointIndex = 28, .endWaypointIndex = 35, .isRightTurn = false},
        };
    }

    static std::vector<Vector3> WaypointPositions() {
        constexpr int countOnStraight = 10, countInBend = 8;
        constexpr float spacing = straightLength / countOnStraight; // m
        constexpr float angleBetween = 180.0f / countInBend;        // degrees
        const Vector3 firstBendCentre{-bendRadius, 0, straightLength}, secondBendCentre{-bendRadius, 0, 0};
        const Vector3 fromCentreToFirstStraight{bendRadius, 0, 0}, fromCentreToSecondStraight{-bendRadius, 0, 0};
        const auto turnLeft = [](int step) { return Quaternion::FromEuler(0, -float(step) * angleBetween, 0); };
        std::vector<Vector3> positions;
        for (int i = 0; i < countOnStraight; ++i) positions.push_back({0, 0, float(i) * spacing});
        for (int i = 0; i < countInBend; ++i) positions.push_back(firstBendCentre + turnLeft(i) * fromCentreToFirstStraight);
        for (int i = 0; i < countOnStraight; ++i) positions.push_back({-2 * bendRadius, 0, straightLength - float(i) * spacing});
        for (int i = 0; i < countInBend; ++i) positions.push_back(secondBendCentre + turnLeft(i) * fromCentreToSecondStraight);
        return positions;
    }
};

TEST_F(PlaystyleTest, AiDrivesTwoLapsNearTheMiddleOfTheRoad) {
    const AI_InputController& aiDriver = MakeCarWithDriver();
    constexpr int frameCount = 75 * 50; // 75 s
    float maxDistanceFromMiddle = 0;    // m
    std::vector<int> zones;             // the zones of the track in the order in which the car has entered them
    for (int frame = 0; frame < frameCount; ++frame) {
        Step();
        maxDistanceFromMiddle = std::max(maxDistanceFromMiddle, DistanceFromMiddleOfRoad(body->Position()));
        const int zone = aiDriver.currentZoneIndex;
        if (zones.empty() || zones.back() != zone) zones.push_back(zone);
    }

    constexpr size_t zoneCount = 4;
    ASSERT_GE(zones.size(), 2 * zoneCount + 1); // the car has completed two laps
    for (size_t i = 0; i < zones.size(); ++i) EXPECT_EQ(zones[i], int(i % zoneCount));
    EXPECT_LT(maxDistanceFromMiddle, 12);
}

TEST_F(PlaystyleTest, PlayersLineIsRecordedAndConvertedForTheAi) {
    game->isAiControlled = false;
    game->shouldReadPlaystyleData = true;
    AI_InputController& recorder = MakeCarWithDriver();
    GameManager::_gameStatus = GameStatus::Intro; // the car doesn't drive, because the test moves it
    constexpr float metresRightOfMiddle = 0.5f;
    for (int lap = 0; lap < 2; ++lap)
        for (const Ref<SceneObject>& waypoint : track->waypointsTransform)
            for (const float metresAfterWaypoint : {0.5f, 6.0f, 12.0f, 18.0f}) {
                car->transform.SetPosition(waypoint->transform.ToWorldPoint({metresRightOfMiddle, 0, metresAfterWaypoint}));
                recorder.ReadUserGameplay();
            }

    // Recordings are sorted by the turn types of the next and the previous zone. Straights are 00, hairpins 05, and sweepers 06.
    const std::string betweenStraights = "0000", betweenSweeperAndHairpin = "0506";
    PlaystyleRecording recording;
    recorder.SplitSavedDataIntoCategories(recording);
    ASSERT_TRUE(recording[int(TurnTypes::Sweeper)].contains(betweenStraights));
    ASSERT_TRUE(recording[int(TurnTypes::Straight)].contains(betweenSweeperAndHairpin));

    // Offsets are negative on the outer side of a bend. Here, this is the right side.
    constexpr float roadRange = 10; // metres from the middle of the road to an offset of 1
    constexpr float expectedOffset = -metresRightOfMiddle / roadRange;
    const PlayerPlaystyleAIData& sweeper = recording[int(TurnTypes::Sweeper)][betweenStraights].front();
    ASSERT_EQ(sweeper.offset.size(), 100u);
    EXPECT_FLOAT_EQ(sweeper.offset[50], expectedOffset);
    EXPECT_LT(sweeper.offset[99], 0);
    EXPECT_EQ(sweeper.segmentIndex[50], 4); // the middle of the road is between the segments 4 and 5

    // Developers use these functions to turn recordings into the file that the AI follows.
    track->SaveFinalPlayerData();
    track->ProcessFinalData();
    const auto typicalRecords = LoadRecord(WaypointsDataHandler::finalFile, track->finalPlaystyleResult);
    EXPECT_NEAR(typicalRecords.at(int(TurnTypes::Sweeper)).at(betweenStraights).offset[50], expectedOffset, 0.011f);
}

TEST_F(PlaystyleTest, TypicalRecordFollowsTheLineOfMostPlayers) {
    constexpr float left = -0.35f, right = 0.25f; // offsets from the middle of the road
    constexpr int rightSegment = 6;               // the segment of the road that contains the right offset
    const PlayerPlaystyleAIData leftRecord = MakeRecord(left, 0);
    const PlayerPlaystyleAIData rightRecord = MakeRecord(right, 0);
    const PlayerPlaystyleAIData acceleratingRightRecord = MakeRecord(right, 1);

    // Two of three players drive on the right. One of these two accelerates.
    const PlayerPlaystyleAIData typicalRecord = WaypointsDataHandler::FindHeatMapData({leftRecord, acceleratingRightRecord, rightRecord});
    ASSERT_EQ(typicalRecord.offset.size(), 100u);
    EXPECT_NEAR(typicalRecord.offset[99], right, 0.011f);
    EXPECT_EQ(typicalRecord.accel[99], 1);
    EXPECT_EQ(typicalRecord.segmentIndex[0], rightSegment);

    // If two lines are equally frequent, the line of the last record is used.
    EXPECT_EQ(WaypointsDataHandler::FindHeatMapData({leftRecord, acceleratingRightRecord}).segmentIndex[0], rightSegment);

    const PlayerPlaystyleAIData recordFromDamagedFile;
    EXPECT_TRUE(WaypointsDataHandler::FindHeatMapData({recordFromDamagedFile}).offset.empty());
}

TEST_F(PlaystyleTest, ZoneKeyConsistsOfTheNextAndThePreviousTurnType) { EXPECT_EQ(WaypointsDataHandler::ZoneKey(2, 5), "0205"); }

} // namespace zento
