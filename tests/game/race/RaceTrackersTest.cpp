#include "game/core/GameManager.h"
#include "game/race/AchievementsTrackingScript.h"
#include "game/race/MissionsTrackingScript.h"
#include "game/race/StoryObjectiveTracking.h"
#include "tests/support/TestWorld.h"

#include <numeric>

namespace zento {

class RaceTrackersTest : public TestWorld {
public:
    GameManager& game = World::CreateObject("Game").Add<GameManager>();
    MissionsTrackingScript missions;

    void SetUp() override { game.SetEnabled(false); }
    void Cache(const char* json) {
        MissionsTrackingScript::Missions list;
        ReadRecord(ParseJson(json).value, list, "test");
        missions.CacheCurrentRaceMissionsList(list);
    }
    bool IsDone(size_t index = 0) const { return missions.Data()[index].begin()->second.co == 1; }
    void Drift(float seconds, bool ends = true) {
        for (float time = 0.1f; time < seconds + 0.05f; time += 0.1f) {
            Step(1, 0.1f);
            missions.CheckAndTrackDriftMissionData(time, false);
        }
        if (ends) missions.CheckAndTrackDriftMissionData(seconds, true);
    }
};

TEST_F(RaceTrackersTest, DriftsCountOnceASpell) {
    Cache(R"([{"drift": {"t": 5, "cs": 1, "c": 2}}, {"drift": {"t": 5}}])");
    Drift(4.8f);
    EXPECT_FALSE(IsDone(0) || IsDone(1));
    Drift(12); // long enough for two
    EXPECT_TRUE(IsDone(1));
    EXPECT_FALSE(IsDone(0));
    Drift(5.1f);
    EXPECT_TRUE(IsDone(0));
}

TEST_F(RaceTrackersTest, LapsAndPlacesCount) {
    Cache(R"([{"drift": {"t": 1, "c": 1, "inlap": 2}}, {"play": {}}, {"play": {"inlap": 2, "t": 60}}, {"pos": {"r": 3}}, {"play": {"inlap": 1, "r": 1}}])");
    Drift(3);
    Drift(3); // again in the same lap
    EXPECT_FALSE(IsDone(0));
    missions.CheckAndTrack_MaintainPosition_MissionData(4, 0.2f);
    EXPECT_FALSE(IsDone(3));
    missions.CheckAndTrack_MaintainPosition_MissionData(3, 0.2f);
    EXPECT_TRUE(IsDone(3));
    const auto endLap = [&](int seconds, bool isLast) {
        missions.CheckAndResetLapCompletionMissions(0, 0);
        game.lapsCompletedTime.push_back(seconds);
        const auto& laps = game.lapsCompletedTime;
        missions.CheckAndTrack_Finish_MissionData(false, isLast, int(laps.size()), float(std::accumulate(laps.begin(), laps.end(), 0)), 2);
    };
    endLap(40, false);
    EXPECT_FALSE(IsDone(1)); // a race is finished at its end
    Drift(1.2f);
    EXPECT_TRUE(IsDone(0));
    endLap(30, false);
    EXPECT_FALSE(IsDone(2));
    endLap(29, true); // the two best laps
    EXPECT_TRUE(IsDone(1) && IsDone(2));
    EXPECT_FALSE(IsDone(4)); // second
}

TEST_F(RaceTrackersTest, HitsCountWithinTheirTime) {
    Cache(R"([{"obs": {"c": 2, "t": 30, "o": [16]}}, {"near_miss": {"c": 1}}])");
    Step(400, 0.1f);
    missions.CheckAndTrack_ObstacleHit_MissionData(Interactables::TrafficCar);
    missions.CheckAndTrack_ObstacleHit_MissionData(Interactables::StreetLamp);
    Step(310, 0.1f);
    missions.CheckAndTrack_ObstacleHit_MissionData(Interactables::TrafficCar); // begins anew
    EXPECT_FALSE(IsDone());
    const std::string sent = missions.GetMissionsSyncJson();
    EXPECT_EQ(sent, R"([{"i":0,"obs":{"progress":1}}])");
    missions.CheckAndTrack_ObstacleHit_MissionData(Interactables::TrafficCar);
    EXPECT_TRUE(IsDone());
    missions.ClearMissionsSyncListAfterAcknowledgementReceived(sent); // it has changed since
    EXPECT_EQ(missions.GetMissionsSyncJson(), R"([{"i":0,"obs":{"completed":1}}])");
    missions.ClearMissionsSyncListAfterAcknowledgementReceived(missions.GetMissionsSyncJson());
    EXPECT_EQ(missions.GetMissionsSyncJson(), "");
}

TEST_F(RaceTrackersTest, MissionsAreNamed) {
    const struct {
        const char* json;
        const char* text;
    } cases[] = {
        {R"([{"drift": {"cs": 1, "t": 5, "inlap": 2, "c": 2}}])", "DRIFT (continuously) for 5 secs in 2 Laps for 2 times"},
        {R"([{"pos": {"r": 3, "t": 30, "cs": 1}}])", "Maintain in top #3 continuously  for 30 secs"},
        {R"([{"obs": {"c": 5, "o": [16, 19]}, "speed": {"s": 180}}])", "REACH SPEED of 180 KMPH + Knockdown 5 TrafficCar/PoliceCar"},
        {R"([{"play": {"t": 3661}}])", "Finish a race in less than 1 hr[s], 1 min[s] & 1 secs"},
    };
    for (const auto& one : cases) {
        Cache(one.json);
        EXPECT_EQ(missions.MissionText(missions.Data()[0]), one.text);
    }
    for (const auto& [seconds, text] : std::map<int, std::string>{
             {45, "45 secs"}, {90, "1 min[s] & 30 secs"}, {120, "2 min[s]"}, {3600, "1 hr[s]"}, {3601, "1 hr[s] & 1 secs"}, {3660, "1 hr[s] & 1 min[s]"}})
        EXPECT_EQ(missions.AppendTimeText(seconds), text);
    Cache(R"([{"99": {"t": 1}}])"); // of a later version
    EXPECT_TRUE(missions.Data()[0].empty());
}

TEST_F(RaceTrackersTest, StarsFollowTheLevelsObjective) {
    using enum StoryObjectiveType;
    const auto stars = [this](StoryObjectiveType type, std::array<int, 3> targets, int rank, float value) {
        StoryObjectiveTracking story;
        for (size_t i = 0; i < 3; ++i)
            story.lvlDetails.starData[i] = {
                .objectiveType = type, .objectiveTarget = type == STAY_ON_SPEED ? 180 : targets[i], .objectiveSubTarget = targets[i]};
        Step(1, 0.25f);
        for (float time = 0.25f; time <= value && type != FINISH_TIME; time += 0.25f) {
            story.CheckAndUpdateProgressTimer(type);
            story.CheckStayOnSpeedTimer(180);
            story.CheckStayOnSpeedTimer(179);
        }
        story.NitrousUseOrPick(NITROUS_USE);
        story.FinishPositionAndTime(rank, value);
        story.CalculateResult();
        return story.starsGained;
    };
    EXPECT_EQ(stars(FINISH_POS, {1, 2, 3}, 2, 0), 2);
    EXPECT_EQ(stars(FINISH_POS, {1, 2, 3}, 4, 0), 0);
    EXPECT_EQ(stars(FINISH_TIME, {60, 75, 90}, 1, 75.9f), 2);
    EXPECT_EQ(stars(DRIFT, {20, 12, 5}, 1, 11.75f), 1);
    EXPECT_EQ(stars(STAY_ON_SPEED, {30, 20, 10}, 1, 25), 2);
    EXPECT_EQ(stars(NITROUS_USE, {3, 2, 1}, 1, 0), 1);
    EXPECT_EQ(stars(NITROUS_PICK, {3, 2, 1}, 1, 0), 0);
    EXPECT_EQ(stars(BOSS, {1, 1, 1}, 1, 0), 3);
    EXPECT_EQ(stars(BOSS, {1, 1, 1}, 2, 0), 0);
}

TEST_F(RaceTrackersTest, AchievementsAreMeasured) {
    using enum AchievementsTrackingType;
    AchievementsTrackingScript tracker;
    tracker.CacheCurrentRaceMissionsList({{101, {{DRIFT, 0}}}, {102, {{DRIFT, 1}}}, {103, {{NITROUS, 3}}}, {104, {{CHANGER, 2}}}, {105, {{DRIFT, 9}}}});
    Step(1, 0.1f);
    const auto drift = [&](int tenths) {
        for (int i = 0; i < tenths; ++i) tracker.CheckAndUpdateProgressTimer(DRIFT, true);
    };
    drift(25);
    tracker.CheckAndUpdateProgressTimer(DRIFT, false);
    drift(36); // up to the end
    tracker.CheckAndUpdateProgressCount(NITROUS, true, 1, false, 0);
    tracker.CheckAndUpdateProgressCount(NITROUS, false, 0, true, 3);
    EXPECT_EQ(tracker.ComputeFinalJson(), R"({"101":6,"102":3,"103":3,"104":0,"105":0})");
}

} // namespace zento
