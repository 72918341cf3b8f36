#include "game/core/GameManager.h"
#include "game/race/AchievementsTrackingScript.h"
#include "game/race/MissionsTrackingScript.h"
#include "game/race/story/StoryObjectiveTracking.h"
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
        constexpr bool hasEnded = true;
        constexpr float frameLength = 0.1f; // s
        for (float driftedTime = frameLength; driftedTime < seconds + frameLength / 2; driftedTime += frameLength) {
            Step(1, frameLength);
            missions.CheckAndTrackDriftMissionData(driftedTime, !hasEnded);
        }
        missions.CheckAndTrackDriftMissionData(seconds, hasEnded);
    }
    // The player has the second rank at the end of each lap.
    void CompleteLap(int seconds, bool isLastLap = false) {
        constexpr float driftedTime = 0, airTime = 0;
        missions.CheckAndResetLapCompletionMissions(driftedTime, airTime);
        std::vector<int>& lapTimes = game.lapsCompletedTime;
        lapTimes.push_back(seconds);
        const int totalTime = std::accumulate(lapTimes.begin(), lapTimes.end(), 0);
        constexpr bool isDrifting = false;
        constexpr int playerRank = 2;
        missions.CheckAndTrack_Finish_MissionData(isDrifting, isLastLap, int(lapTimes.size()), float(totalTime), playerRank);
    }
};

// ---- missions ----

TEST_F(RaceTrackersTest, DriftMissionCountsEachDriftOnce) {
    enum { twoDriftsOfFiveSeconds, fiveSecondsInTotal };
    StartMissions(R"([
        {"drift": {"t": 5, "cs": 1, "c": 2}},
        {"drift": {"t": 5}}
    ])");

    Drift(4.8f);
    EXPECT_FALSE(IsCompleted(twoDriftsOfFiveSeconds) || IsCompleted(fiveSecondsInTotal));

    Drift(12);
    EXPECT_TRUE(IsCompleted(fiveSecondsInTotal));
    EXPECT_FALSE(IsCompleted(twoDriftsOfFiveSeconds)) << "a long drift must not count twice";

    Drift(5.1f);
    EXPECT_TRUE(IsCompleted(twoDriftsOfFiveSeconds));
}

TEST_F(RaceTrackersTest, MissionForTwoLapsIsNotCompletedInOneLap) {
    enum { driftInTwoLaps };
    StartMissions(R"([{"drift": {"t": 1, "c": 1, "inlap": 2}}])");
    Drift(3);
    Drift(3);
    EXPECT_FALSE(IsCompleted(driftInTwoLaps));

    CompleteLap(40);
    Drift(1.2f);
    EXPECT_TRUE(IsCompleted(driftInTwoLaps));
}

TEST_F(RaceTrackersTest, RankMissionNeedsTheRankOrABetterOne) {
    enum { reachThirdRank };
    StartMissions(R"([{"pos": {"r": 3}}])");
    constexpr float seconds = 0.2f;
    missions.CheckAndTrack_MaintainPosition_MissionData(4, seconds);
    EXPECT_FALSE(IsCompleted(reachThirdRank));
    missions.CheckAndTrack_MaintainPosition_MissionData(3, seconds);
    EXPECT_TRUE(IsCompleted(reachThirdRank));
}

TEST_F(RaceTrackersTest, FinishMissionsNeedTheRequiredLapsTimeAndRank) {
    enum { finishRace, driveTwoLapsIn60Seconds, winFirstLap };
    StartMissions(R"([
        {"play": {}},
        {"play": {"inlap": 2, "t": 60}},
        {"play": {"inlap": 1, "r": 1}}
    ])");

    CompleteLap(40);
    EXPECT_FALSE(IsCompleted(finishRace));

    CompleteLap(30);
    EXPECT_FALSE(IsCompleted(driveTwoLapsIn60Seconds));

    // The two fastest laps took 59 s.
    constexpr bool isLastLap = true;
    CompleteLap(29, isLastLap);
    EXPECT_TRUE(IsCompleted(finishRace));
    EXPECT_TRUE(IsCompleted(driveTwoLapsIn60Seconds));
    EXPECT_FALSE(IsCompleted(winFirstLap)); // the player has the second rank
}

// A mission to hit two traffic cars within 30 s, and one that doesn't change in these tests. The number 16 stands for Interactables::TrafficCar.
static constexpr const char* hitMission = R"([
    {"obs": {"c": 2, "t": 30, "o": [16]}},
    {"near_miss": {"c": 1}}
])";
static constexpr const char* oneCarHit = R"([{"i":0,"obs":{"progress":1}}])"; // what the server receives

TEST_F(RaceTrackersTest, TimeLimitOfHitMissionStartsWithTheFirstHit) {
    StartMissions(hitMission);
    Step(400, 0.1f); // 40 s
    missions.CheckAndTrack_ObstacleHit_MissionData(Interactables::TrafficCar);
    missions.CheckAndTrack_ObstacleHit_MissionData(Interactables::StreetLamp); // doesn't count

    // The second car is hit too late, so it is the first one of a new attempt.
    Step(310, 0.1f); // 31 s
    missions.CheckAndTrack_ObstacleHit_MissionData(Interactables::TrafficCar);
    EXPECT_FALSE(IsCompleted(0));
    EXPECT_EQ(missions.GetMissionsSyncJson(), oneCarHit);

    missions.CheckAndTrack_ObstacleHit_MissionData(Interactables::TrafficCar);
    EXPECT_TRUE(IsCompleted(0));
}

TEST_F(RaceTrackersTest, ChangesOfMissionsAreSentUntilTheServerConfirmsThem) {
    StartMissions(hitMission);
    missions.CheckAndTrack_ObstacleHit_MissionData(Interactables::TrafficCar);
    const std::string sentChanges = missions.GetMissionsSyncJson();
    EXPECT_EQ(sentChanges, oneCarHit);

    // The mission changes before the server confirms the first change.
    missions.CheckAndTrack_ObstacleHit_MissionData(Interactables::TrafficCar);
    missions.ClearMissionsSyncListAfterAcknowledgementReceived(sentChanges);
    EXPECT_EQ(missions.GetMissionsSyncJson(), R"([{"i":0,"obs":{"completed":1}}])");

    missions.ClearMissionsSyncListAfterAcknowledgementReceived(missions.GetMissionsSyncJson());
    EXPECT_EQ(missions.GetMissionsSyncJson(), "");
}

TEST_F(RaceTrackersTest, MissionTextDescribesTheTasks) {
    const struct {
        const char* json;
        const char* text;
    } cases[] = {
        {R"([{"drift": {"cs": 1, "t": 5, "inlap": 2, "c": 2}}])", "DRIFT (continuously) for 5 secs in 2 Laps for 2 times"},
        {R"([{"pos": {"r": 3, "t": 30, "cs": 1}}])", "Maintain in top #3 continuously  for 30 secs"},
        {R"([{"obs": {"c": 5, "o": [16, 19]}, "speed": {"s": 180}}])", "REACH SPEED of 180 KMPH + Knockdown 5 TrafficCar/PoliceCar"},
        {R"([{"play": {"t": 3661}}])", "Finish a race in less than 1 hr[s], 1 min[s] & 1 secs"},
    };
    for (const auto& test : cases) {
        StartMissions(test.json);
        EXPECT_EQ(missions.MissionText(missions.Data()[0]), test.text);
    }
}

TEST_F(RaceTrackersTest, TimesInMissionTextsLeaveOutZeros) {
    EXPECT_EQ(missions.AppendTimeText(45), "45 secs");
    EXPECT_EQ(missions.AppendTimeText(90), "1 min[s] & 30 secs");
    EXPECT_EQ(missions.AppendTimeText(120), "2 min[s]");
    EXPECT_EQ(missions.AppendTimeText(3600), "1 hr[s]");
    EXPECT_EQ(missions.AppendTimeText(3600 + 1), "1 hr[s] & 1 secs");
    EXPECT_EQ(missions.AppendTimeText(3600 + 60), "1 hr[s] & 1 min[s]");
}

TEST_F(RaceTrackersTest, TasksThatOnlyLaterVersionsOfTheGameKnowAreLeftOut) {
    StartMissions(R"([{"99": {"t": 1}}])");
    EXPECT_TRUE(missions.Data()[0].empty());
}

// ---- story levels and achievements ----

TEST_F(RaceTrackersTest, StoryStarsDependOnTheObjectiveOfTheLevel) {
    using enum StoryObjectiveType;
    const struct {
        StoryObjectiveType objective;
        std::array<int, 3> targets; // for three, two and one stars
        int rank = 1;               // of the player at the finish
        float finishTime = 0;       // s
        float activeTime = 0;       // seconds in which the player does what the objective asks for, such as drifting
        int expectedStars;
    } cases[] = {
        {.objective = FINISH_POS, .targets = {1, 2, 3}, .rank = 2, .expectedStars = 2},
        {.objective = FINISH_POS, .targets = {1, 2, 3}, .rank = 4, .expectedStars = 0},
        {.objective = FINISH_TIME, .targets = {60, 75, 90}, .finishTime = 75.9f, .expectedStars = 2},
        {.objective = DRIFT, .targets = {20, 12, 5}, .activeTime = 11.75f, .expectedStars = 1},
        {.objective = STAY_ON_SPEED, .targets = {30, 20, 10}, .activeTime = 25, .expectedStars = 2},
        // The player uses nitrous once, and picks none up.
        {.objective = NITROUS_USE, .targets = {3, 2, 1}, .expectedStars = 1},
        {.objective = NITROUS_PICK, .targets = {3, 2, 1}, .expectedStars = 0},
        // To beat the boss, the player has to win.
        {.objective = BOSS, .targets = {1, 1, 1}, .rank = 1, .expectedStars = 3},
        {.objective = BOSS, .targets = {1, 1, 1}, .rank = 2, .expectedStars = 0},
    };
    for (const auto& test : cases) {
        constexpr int requiredSpeed = 180;   // km/h
        constexpr float frameLength = 0.25f; // s
        StoryObjectiveTracking story;
        for (size_t i = 0; i < test.targets.size(); ++i) {
            StarData& star = story.lvlDetails.starData[i];
            star.objectiveType = test.objective;
            star.objectiveTarget = test.targets[i];
            if (test.objective == STAY_ON_SPEED) { // has two targets: the speed, and how long the player has to keep it
                star.objectiveTarget = requiredSpeed;
                star.objectiveSubTarget = test.targets[i];
            }
        }

        Step(1, frameLength);
        for (float time = frameLength; time <= test.activeTime; time += frameLength) {
            story.CheckAndUpdateProgressTimer(test.objective);
            story.CheckStayOnSpeedTimer(requiredSpeed);
            story.CheckStayOnSpeedTimer(requiredSpeed - 1); // too slow, so this doesn't count
        }
        story.NitrousUseOrPick(NITROUS_USE);
        story.FinishPositionAndTime(test.rank, test.finishTime);
        story.CalculateResult();
        EXPECT_EQ(story.starsGained, test.expectedStars) << "objective " << int(test.objective) << ", rank " << test.rank;
    }
}

TEST_F(RaceTrackersTest, AchievementsMeasureTotalTimeLongestTimeAndUses) {
    using enum AchievementsTrackingType;
    using Tracker = AchievementsTrackingScript;
    constexpr int unknownMeasure = 9;
    Tracker tracker;
    tracker.CacheCurrentRaceMissionsList({
        // Each entry contains the ID of an achievement, what it measures, and how. The comments begin with the expected result.
        {101, {{DRIFT, Tracker::TotalSeconds}}},   // 6: 2.5 s + 3.6 s, without the fraction
        {102, {{DRIFT, Tracker::LongestSeconds}}}, // 3: 3.6 s, without the fraction
        {103, {{NITROUS, Tracker::Uses}}},         // 3
        {104, {{CHANGER, Tracker::Pickups}}},      // 0: the player drives over no changer pad
        {105, {{DRIFT, unknownMeasure}}},          // 0
    });
    Step(1, 0.1f); // each update below adds 0.1 s
    const auto drift = [&](int updateCount) {
        for (int i = 0; i < updateCount; ++i) tracker.CheckAndUpdateProgressTimer(DRIFT, true);
    };

    // The car drifts for 2.5 s, and for 3.6 s until the end of the race.
    drift(25);
    tracker.CheckAndUpdateProgressTimer(DRIFT, false);
    drift(36);

    // The player picks up one nitrous canister, and uses nitrous three times.
    const auto reportNitrous = [&](int pickups, int uses) { tracker.CheckAndUpdateProgressCount(NITROUS, pickups > 0, pickups, uses > 0, uses); };
    reportNitrous(1, 0);
    reportNitrous(0, 3);

    EXPECT_EQ(tracker.ComputeFinalJson(), R"({"101":6,"102":3,"103":3,"104":0,"105":0})");
}

} // namespace zento
