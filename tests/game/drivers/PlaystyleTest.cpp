#include "game/core/GameDataManager.h"
#include "game/drivers/WaypointsDataHandler.h"
#include "tests/game/vehicle/RaceCar.h"

namespace zento {

// A loop of two straights and two bends to the left, 200 m long and 100 m wide.
class PlaystyleTest : public RaceCarWorld {
public:
    WaypointsDataHandler* track = nullptr;

    void MakeTrack() {
        MakeBox("Road", {0, -5, 0}, {2000, 10, 2000});
        const World::ConstructionScope construction;
        SceneObject& object = World::CreateObject("AiWaypoints");
        std::vector<Vector3> places;
        for (int i = 0; i < 10; ++i) places.push_back({0, 0, float(i) * 20});
        for (int i = 0; i < 8; ++i) places.push_back(Vector3{-50, 0, 200} + Quaternion::FromEuler(0, -float(i) * 22.5f, 0) * Vector3{50, 0, 0});
        for (int i = 0; i < 10; ++i) places.push_back({-100, 0, 200 - float(i) * 20});
        for (int i = 0; i < 8; ++i) places.push_back(Vector3{-50, 0, 0} + Quaternion::FromEuler(0, -float(i) * 22.5f, 0) * Vector3{-50, 0, 0});
        for (size_t i = 0; i < places.size(); ++i) {
            SceneObject& point = World::CreateObject(Join("AI_Waypoint_", i, "_w10_r10"), &object);
            point.transform.SetPose(places[i], Quaternion::LookRotation(places[(i + 1) % places.size()] - places[i]));
        }
        track = &object.Add<WaypointsDataHandler>();
        track->splitTrack = {
            {TurnTypes::Straight, 0, 10, true}, {TurnTypes::Sweeper, 10, 18, false}, {TurnTypes::Straight, 18, 28, true}, {TurnTypes::Hairpin, 28, 35, false}};
    }
    // The driver that the car brings along, in place of the test's own.
    AI_InputController& StartWithItsDriver() {
        World::DestroyNow(&driver->object);
        MakeTrack();
        MakeCar(1);
        return *AI_InputController::instance;
    }
    static PlayerPlaystyleAIData Record(float offset, int accel, int next = 2, int previous = 5) {
        const int segment = AI_InputController::FindSegmentIndex(offset);
        return {std::vector(100, segment), std::vector(100, 0), std::vector(100, accel), std::vector(100, 0), std::vector(100, offset), previous, next};
    }
};

TEST_F(PlaystyleTest, DrivesLapsByItself) {
    AI_InputController& autopilot = StartWithItsDriver();
    float furthest = 0;
    std::vector<int> zones;
    for (int i = 0; i < 75 * 50; ++i) {
        Step();
        const Vector3 place = body->Position();
        const Vector3 middle{-50, 0, Clamp(place.z, 0.0f, 200.0f)};
        furthest = std::max(furthest, std::abs(Distance({place.x, 0, place.z}, middle) - 50));
        if (zones.empty() || zones.back() != autopilot.currentZoneIndex) zones.push_back(autopilot.currentZoneIndex);
    }
    ASSERT_GE(zones.size(), 9u); // two laps
    for (size_t i = 0; i < zones.size(); ++i) EXPECT_EQ(zones[i], int(i % 4));
    EXPECT_LT(furthest, 12); // m off the middle of the road
}

TEST_F(PlaystyleTest, RecordsHowAPlayerDrives) {
    game->isAiControlled = false;
    game->shouldReadPlaystyleData = true;
    AI_InputController& recorder = StartWithItsDriver();
    GameManager::_gameStatus = GameStatus::Intro; // the car is moved by hand
    for (int round = 0; round < 2; ++round)
        for (size_t i = 0; i < track->waypointsTransform.size(); ++i)
            for (const float ahead : {0.5f, 6.0f, 12.0f, 18.0f}) { // half a metre to the right
                car->transform.SetPosition(track->waypointsTransform[i]->transform.ToWorldPoint({0.5f, 0, ahead}));
                recorder.ReadUserGameplay();
            }
    PlaystyleRecording recording;
    recorder.SplitSavedDataIntoCategories(recording);
    ASSERT_TRUE(recording[int(TurnTypes::Sweeper)].contains("0000"));
    ASSERT_TRUE(recording[int(TurnTypes::Straight)].contains("0506")); // the hairpin comes next, the sweeper was before
    const PlayerPlaystyleAIData& bend = recording[int(TurnTypes::Sweeper)]["0000"].front();
    ASSERT_EQ(bend.offset.size(), 100u);
    EXPECT_FLOAT_EQ(bend.offset[50], -0.05f); // a bend to the left: that is outside
    EXPECT_LT(bend.offset[99], 0);
    EXPECT_EQ(bend.segmentIndex[50], 4);

    // The tools for the drivers' data: what was recorded becomes what is driven by.
    track->SaveFinalPlayerData();
    track->ProcessFinalData();
    const auto result = LoadRecord(WaypointsDataHandler::finalFile, track->finalPlaystyleResult);
    EXPECT_NEAR(result.at(int(TurnTypes::Sweeper)).at("0000").offset[50], -0.05f, 0.011f);
}

TEST_F(PlaystyleTest, TakesTheLineOfMost) {
    // Two of three are right of the middle; of them one accelerates.
    const PlayerPlaystyleAIData most = WaypointsDataHandler::FindHeatMapData({Record(-0.35f, 0), Record(0.25f, 1), Record(0.25f, 0)});
    ASSERT_EQ(most.offset.size(), 100u);
    EXPECT_NEAR(most.offset[99], 0.25f, 0.011f);
    EXPECT_EQ(most.accel[99], 1);
    EXPECT_EQ(most.segmentIndex[0], 6);
    // Of two as frequent ones, the last.
    EXPECT_EQ(WaypointsDataHandler::FindHeatMapData({Record(-0.35f, 0), Record(0.25f, 1)}).segmentIndex[0], 6);
    EXPECT_EQ(WaypointsDataHandler::ZoneKey(2, 5), "0205");
    EXPECT_TRUE(WaypointsDataHandler::FindHeatMapData({{}}).offset.empty()); // a broken record of a file
}

} // namespace zento
