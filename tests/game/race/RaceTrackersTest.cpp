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

    // Starts a race with these missions. MissionTrackValues explains the keys.
    void StartMissions(const char* json) {
        MissionsTrackingScript::Missions newMissions;
        ReadRecord(ParseJson(json).value, newMissions, "test");
        missions.CacheCurrentRaceMissionsList(newMissions);
    }
    bool IsCompleted(size_t missionIndex) const { return missions.Data()[missionIndex].begin()->second.co == 1; }
    void Drift(float seconds) {
        constexpr float frameLength = 0.1f; // s
        for (float driftedTime = frameLength; driftedTime < seconds + frameLength / 2; driftedTime += frameLength) {
            Step(1, frameLength);
            missions.CheckAndTrackDriftMissionData(driftedTime, false);
        }
        missions.CheckAndTrackDriftMissionData(seconds, true);
    }
};

TEST_F(RaceTrackersTest, DriftMissionCountsEachDriftOnce) {
    StartMissions(R"([{"drift": {"t": 5, "cs": 1, "c": 2}}, {"drift": {"t": 5}}])"); // two drifts of 5 s, and 5 s in total
    Drift(4.8f);
    EXPECT_FALSE(IsCompleted(0) || IsCompleted(1));
    Drift(12);
    EXPECT_TRUE(IsCompleted(1));
    EXPECT_FALSE(IsCompleted(0)) << "a long drift must not count twice";
    Drift(5.1f);
    EXPECT_TRUE(IsCompleted(0));
}

TEST_F(RaceTrackersTest, MissionsAreOnlyCompletedWithTheRequiredLapsTimeAndRank) {
    enum { driftInTwoLaps, finishRace, finishTwoLapsIn60Seconds, reachThirdRank, winFirstLap };
    StartMissions(
        R"([{"drift": {"t": 1, "c": 1, "inlap": 2}}, {"play": {}}, {"play": {"inlap": 2, "t": 60}}, {"pos": {"r": 3}}, {"play": {"inlap": 1, "r": 1}}])");
    constexpr int playerRank = 2;
    const auto completeLap = [&](int seconds, bool isLastLap) {
        missions.CheckAndResetLapCompletionMissions(0, 0);
        std::vector<int>& lapTimes = game.lapsCompletedTime;
        lapTimes.push_back(seconds);
        const int totalTime = std::accumulate(lapTimes.begin(), lapTimes.end(), 0);
        constexpr bool isDrifting = false;
        missions.CheckAndTrack_Finish_MissionData(isDrifting, isLastLap, int(lapTimes.size()), float(totalTime), playerRank);
    };

    Drift(3);
    Drift(3);
    EXPECT_FALSE(IsCompleted(driftInTwoLaps)) << "both drifts were in the same lap";
    missions.CheckAndTrack_MaintainPosition_MissionData(4, 0.2f);
    EXPECT_FALSE(IsCompleted(reachThirdRank));
    missions.CheckAndTrack_MaintainPosition_MissionData(3, 0.2f);
    EXPECT_TRUE(IsCompleted(reachThirdRank));

    completeLap(40, false);
    EXPECT_FALSE(IsCompleted(finishRace));
    Drift(1.2f);
    EXPECT_TRUE(IsCompleted(driftInTwoLaps));

    completeLap(30, false);
    EXPECT_FALSE(IsCompleted(finishTwoLapsIn60Seconds));
    completeLap(29, true);
    EXPECT_TRUE(IsCompleted(finishRace) && IsCompleted(finishTwoLapsIn60Seconds)); // the two fastest laps took 59 s
    EXPECT_FALSE(IsCompleted(winFirstLap));
}

TEST_F(RaceTrackersTest, HitMissionHasATimeLimitAndChangesAreSentUntilConfirmed) {
    StartMissions(R"([{"obs": {"c": 2, "t": 30, "o": [16]}}, {"near_miss": {"c": 1}}])"); // hit two traffic cars within 30 s
    Step(400, 0.1f);
    missions.CheckAndTrack_ObstacleHit_MissionData(Interactables::TrafficCar);
    missions.CheckAndTrack_ObstacleHit_MissionData(Interactables::StreetLamp);
    Step(310, 0.1f);
    missions.CheckAndTrack_ObstacleHit_MissionData(Interactables::TrafficCar); // too late, so this is the first hit of a new attempt
    EXPECT_FALSE(IsCompleted(0));
    const std::string sentChanges = missions.GetMissionsSyncJson();
    EXPECT_EQ(sentChanges, R"([{"i":0,"obs":{"progress":1}}])");

    missions.CheckAndTrack_ObstacleHit_MissionData(Interactables::TrafficCar);
    EXPECT_TRUE(IsCompleted(0));
    missions.ClearMissionsSyncListAfterAcknowledgementReceived(sentChanges);
    EXPECT_EQ(missions.GetMissionsSyncJson(), R"([{"i":0,"obs":{"completed":1}}])"); // the mission has changed since it was sent
    missions.ClearMissionsSyncListAfterAcknowledgementReceived(missions.GetMissionsSyncJson());
    EXPECT_EQ(missions.GetMissionsSyncJson(), "");
}

TEST_F(RaceTrackersTest, MissionTextDescribesTheTasks) {
    const struct {
        const char* json;
        const char* text;
    } missionCases[] = {
        {R"([{"drift": {"cs": 1, "t": 5, "inlap": 2, "c": 2}}])", "DRIFT (continuously) for 5 secs in 2 Laps for 2 times"},
        {R"([{"pos": {"r": 3, "t": 30, "cs": 1}}])", "Maintain in top #3 continuously  for 30 secs"},
        {R"([{"obs": {"c": 5, "o": [16, 19]}, "speed": {"s": 180}}])", "REACH SPEED of 180 KMPH + Knockdown 5 TrafficCar/PoliceCar"},
        {R"([{"play": {"t": 3661}}])", "Finish a race in less than 1 hr[s], 1 min[s] & 1 secs"},
    };
    for (const auto& test : missionCases) {
        StartMissions(test.json);
        EXPECT_EQ(missions.MissionText(missions.Data()[0]), test.text);
    }

    const struct {
        int seconds;
        const char* text;
    } timeCases[] = {
        {45, "45 secs"}, {90, "1 min[s] & 30 secs"}, {120, "2 min[s]"}, {3600, "1 hr[s]"}, {3601, "1 hr[s] & 1 secs"}, {3660, "1 hr[s] & 1 min[s]"},
    };
    for (const auto& test : timeCases) EXPECT_EQ(missions.AppendTimeText(test.seconds), test.text);

    StartMissions(R"([{"99": {"t": 1}}])"); // a type that only later versions of the game know
    EXPECT_TRUE(missions.Data()[0].empty());
}

TEST_F(RaceTrackersTest, StoryStarsDependOnTheObjectiveOfTheLevel) {
    using enum StoryObjectiveType;
    // Returns the stars for a race that the player finishes with this rank. The targets are those for three, two and one stars. `seconds` is how
    // long the player does what the objective asks for; for FINISH_TIME, it is the finish time.
    const auto starsFor = [this](StoryObjectiveType type, std::array<int, 3> targets, int rank, float seconds) {
        constexpr int requiredSpeed = 180;   // km/h
        constexpr float frameLength = 0.25f; // s
        StoryObjectiveTracking story;
        for (size_t i = 0; i < targets.size(); ++i)
            story.lvlDetails.starData[i] = {
                .objectiveType = type,
                .objectiveTarget = type == STAY_ON_SPEED ? requiredSpeed : targets[i],
                .objectiveSubTarget = targets[i],
            };
        Step(1, frameLength);
        for (float time = frameLength; time <= seconds && type != FINISH_TIME; time += frameLength) {
            story.CheckAndUpdateProgressTimer(type);
            story.CheckStayOnSpeedTimer(requiredSpeed);
            story.CheckStayOnSpeedTimer(requiredSpeed - 1); // too slow, so this doesn't count
        }
        story.NitrousUseOrPick(NITROUS_USE);
        story.FinishPositionAndTime(rank, seconds);
        story.CalculateResult();
        return story.starsGained;
    };
    EXPECT_EQ(starsFor(FINISH_POS, {1, 2, 3}, 2, 0), 2);
    EXPECT_EQ(starsFor(FINISH_POS, {1, 2, 3}, 4, 0), 0);
    EXPECT_EQ(starsFor(FINISH_TIME, {60, 75, 90}, 1, 75.9f), 2);
    EXPECT_EQ(starsFor(DRIFT, {20, 12, 5}, 1, 11.75f), 1);
    EXPECT_EQ(starsFor(STAY_ON_SPEED, {30, 20, 10}, 1, 25), 2);
    EXPECT_EQ(starsFor(NITROUS_USE, {3, 2, 1}, 1, 0), 1);
    EXPECT_EQ(starsFor(NITROUS_PICK, {3, 2, 1}, 1, 0), 0);
    EXPECT_EQ(starsFor(BOSS, {1, 1, 1}, 1, 0), 3);
    EXPECT_EQ(starsFor(BOSS, {1, 1, 1}, 2, 0), 0);
}

TEST_F(RaceTrackersTest, AchievementsMeasureTotalTimeLongestTimeAndUses) {
    using enum AchievementsTrackingType;
    using Tracker = AchievementsTrackingScript;
    constexpr int unknownMeasure = 9;
    Tracker tracker;
    tracker.CacheCurrentRaceMissionsList({
        {101, {{DRIFT, Tracker::TotalSeconds}}},
        {102, {{DRIFT, Tracker::LongestSeconds}}},
        {103, {{NITROUS, Tracker::Uses}}},
        {104, {{CHANGER, Tracker::Pickups}}},
        {105, {{DRIFT, unknownMeasure}}},
    });
    Step(1, 0.1f); // each update below adds 0.1 s
    const auto drift = [&](int updateCount) {
        for (int i = 0; i < updateCount; ++i) tracker.CheckAndUpdateProgressTimer(DRIFT, true);
    };

    drift(25);
    tracker.CheckAndUpdateProgressTimer(DRIFT, false);
    drift(36); // still drifting at the end of the race
    tracker.CheckAndUpdateProgressCount(NITROUS, true, 1, false, 0);
    tracker.CheckAndUpdateProgressCount(NITROUS, false, 0, true, 3);

    EXPECT_EQ(tracker.ComputeFinalJson(), R"({"101":6,"102":3,"103":3,"104":0,"105":0})");
}

} // namespace zento
