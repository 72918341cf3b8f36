#include "game/core/GameDataManager.h"
#include "game/drivers/WaypointsDataHandler.h"
#include "tests/game/vehicle/RaceCarWorld.h"

namespace zento {

// The track is a loop of two straights and two bends to the left. The straights are 200 m long, and the bends have a radius of 50 m.
class PlaystyleTest : public RaceCarWorld {
public:
    WaypointsDataHandler* track = nullptr;

    // Replaces the fixture's own driver with the one that a car creates for itself.
    AI_InputController& MakeCarWithDriver() {
        World::DestroyNow(&driver->object);
        MakeTrack();
        MakeCar(1);
        return *AI_InputController::instance;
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
        constexpr float spacing = 20;         // metres between the waypoints of a straight
        constexpr float angleBetween = 22.5f; // degrees between the waypoints of a bend
        const Vector3 firstBendCentre{-50, 0, 200}, secondBendCentre{-50, 0, 0};
        std::vector<Vector3> positions;
        for (int i = 0; i < 10; ++i) positions.push_back({0, 0, float(i) * spacing});
        for (int i = 0; i < 8; ++i) positions.push_back(firstBendCentre + Quaternion::FromEuler(0, -float(i) * angleBetween, 0) * Vector3{50, 0, 0});
        for (int i = 0; i < 10; ++i) positions.push_back({-100, 0, 200 - float(i) * spacing});
        for (int i = 0; i < 8; ++i) positions.push_back(secondBendCentre + Quaternion::FromEuler(0, -float(i) * angleBetween, 0) * Vector3{-50, 0, 0});
        return positions;
    }
};

TEST_F(PlaystyleTest, AiDrivesTwoLapsNearTheMiddleOfTheRoad) {
    const AI_InputController& aiDriver = MakeCarWithDriver();
    float maxDistanceFromMiddle = 0; // m
    std::vector<int> zones;          // the zones of the track in the order in which the car has entered them
    for (int frame = 0; frame < 75 * 50; ++frame) {
        Step();
        const Vector3 position = body->Position();
        const Vector3 nearestPointOnAxis{-50, 0, Clamp(position.z, 0.0f, 200.0f)}; // the middle of the road is always 50 m away from this point
        const float distanceFromMiddle = std::abs(Distance({position.x, 0, position.z}, nearestPointOnAxis) - 50);
        maxDistanceFromMiddle = std::max(maxDistanceFromMiddle, distanceFromMiddle);
        if (zones.empty() || zones.back() != aiDriver.currentZoneIndex) zones.push_back(aiDriver.currentZoneIndex);
    }

    ASSERT_GE(zones.size(), 9u); // two laps
    for (size_t i = 0; i < zones.size(); ++i) EXPECT_EQ(zones[i], int(i % 4));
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

    PlaystyleRecording recording;
    recorder.SplitSavedDataIntoCategories(recording);
    ASSERT_TRUE(recording[int(TurnTypes::Sweeper)].contains("0000"));  // a straight before and after the sweeper
    ASSERT_TRUE(recording[int(TurnTypes::Straight)].contains("0506")); // a hairpin after the straight, a sweeper before it
    const PlayerPlaystyleAIData& sweeper = recording[int(TurnTypes::Sweeper)]["0000"].front();
    ASSERT_EQ(sweeper.offset.size(), 100u);
    EXPECT_FLOAT_EQ(sweeper.offset[50], -0.05f); // negative, because the right side is the outer side of this bend
    EXPECT_LT(sweeper.offset[99], 0);
    EXPECT_EQ(sweeper.segmentIndex[50], 4);

    // Developers use these functions to turn recordings into the file that the AI follows.
    track->SaveFinalPlayerData();
    track->ProcessFinalData();
    const auto typicalRecords = LoadRecord(WaypointsDataHandler::finalFile, track->finalPlaystyleResult);
    EXPECT_NEAR(typicalRecords.at(int(TurnTypes::Sweeper)).at("0000").offset[50], -0.05f, 0.011f);
}

TEST_F(PlaystyleTest, TypicalRecordFollowsTheLineOfMostPlayers) {
    // Two of three players drive on the right. One of these two accelerates.
    const PlayerPlaystyleAIData typicalRecord = WaypointsDataHandler::FindHeatMapData({MakeRecord(-0.35f, 0), MakeRecord(0.25f, 1), MakeRecord(0.25f, 0)});
    ASSERT_EQ(typicalRecord.offset.size(), 100u);
    EXPECT_NEAR(typicalRecord.offset[99], 0.25f, 0.011f);
    EXPECT_EQ(typicalRecord.accel[99], 1);
    EXPECT_EQ(typicalRecord.segmentIndex[0], 6);

    // If two lines are equally frequent, the line of the last record is used.
    EXPECT_EQ(WaypointsDataHandler::FindHeatMapData({MakeRecord(-0.35f, 0), MakeRecord(0.25f, 1)}).segmentIndex[0], 6);
    EXPECT_EQ(WaypointsDataHandler::ZoneKey(2, 5), "0205");
    EXPECT_TRUE(WaypointsDataHandler::FindHeatMapData({{}}).offset.empty()); // an incomplete record from a damaged file
}

} // namespace zento
