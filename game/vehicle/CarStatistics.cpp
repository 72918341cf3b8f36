/*
 * Turns the motion of the local car into numbers and events for the rest of the game.
 * UpdateGameManagerData settles the drift state, speed and airborne flag first, and then passes
 * them on to the trackers. Drift state is kept both in the car and in GameManager, and the copy in
 * GameManager decides whether a drift has just begun or ended. The other methods handle damage,
 * the distance along the track, lap times and spoken praise. GameManager must exist for nearly all
 * of this, while the trackers are optional.
 */
#include "engine/time/Time.h"
#include "game/core/GameDataManager.h"
#include "game/core/GameManager.h"
#include "game/multiplayer/MySocketManager.h"
#include "game/race/AchievementsTrackingScript.h"
#include "game/race/MissionsTrackingScript.h"
#include "game/race/ScoreManager.h"
#include "game/race/hud/InGameCommentry.h"
#include "game/race/hud/RaceClock.h"
#include "game/race/story/StoryObjectiveTracking.h"
#include "game/vehicle/CarControl.h"

#include <cmath>
#include <numeric>

// Reports how the local player drives to the race, the missions, the achievements and the story.
namespace zento {

// Power-up cards that the player can choose before a race. The values are indices of GameDataManager::userSelectedPowerups.
enum class ProtectionCard { Body = 0, Tyres = 1 };

static bool HasCard(ProtectionCard card) {
    const GameDataManager* data = GameDataManager::instance;
    // Only the value 1 counts as a chosen card. Without a GameDataManager, no card protects the
    // car.
    return data && data->userSelectedPowerups[size_t(card)] == 1;
}

void CarControl::UpdateGameManagerData() {
    // This comes first because the report at the end reads game.isDrifting, which has to describe
    // the current frame.
    UpdateDriftStatistics();
    GameManager& game = *GameManager::instance;
    // A value halfway between two integers goes to the even one: 2.5 becomes 2 and 3.5 becomes 4.
    game.currentSpeed = int(RoundHalfToEven(speed * SPEEDCONSTANTMULTIPLIER));
    // With a backward limit of 50, the factor is measured against 90, so a speed of 45 gives 0.5.
    // In a direction that is neither reverse nor forward, the last factor stays.
    if (currentDirection == reverseDirection) UpdateCurrentSpeedFactor(speed, carSetting.LimitBackwardSpeed * 1.8f);
    else if (currentDirection == forwardDirection) UpdateCurrentSpeedFactor(speed, carSetting.LimitForwardSpeed);
    isAirborne = carWheels.setting.isAirborne;
    if (const auto& missions = MissionsTrackingScript::instance) missions->CheckAndTrack_Speed_MissionData(float(game.currentSpeed));
    ReportToAchievementsAndStory();
}

void CarControl::UpdateDriftStatistics() {
    GameManager& game = *GameManager::instance;
    const auto& missions = MissionsTrackingScript::instance;
    const bool canDamageTyres = game.Enable_TyreDamage && !HasCard(ProtectionCard::Tyres);
    if (carWheels.setting.isDrifting) {
        const bool hasJustStarted = !game.isDrifting;
        // Starting from the current place makes the first TyreDamage call add zero. Otherwise the
        // way driven since the previous drift would count as drifting.
        if (hasJustStarted) currentPosDrifting = transform.Position();
        if (canDamageTyres) TyreDamage();
        game.isDrifting = isDrifting = true;
        continuousDriftTimer += Time::Delta();
        if (missions) missions->CheckAndTrackDriftMissionData(continuousDriftTimer, false);
    } else if (game.isDrifting) {
        if (canDamageTyres) {
            // Damage is booked once, when the drift ends, and in whole units: a distance of 12.7
            // adds 12 and the rest is dropped.
            game.tyreDamage += std::floor(distanceDrifted);
            distanceDrifted = 0;
        }
        game.isDrifting = isDrifting = false;
        // The final call needs the full duration, so the timer is cleared only afterwards. The
        // flag is false by now, so this branch does not run again until another drift has started.
        if (missions) missions->CheckAndTrackDriftMissionData(continuousDriftTimer, true);
        continuousDriftTimer = 0;
    }
}

void CarControl::ReportToAchievementsAndStory() {
    const GameManager& game = *GameManager::instance;
    const auto& achievements = AchievementsTrackingScript::instance;
    // Achievements are told the state in every frame of a multiplayer race, also when it is false.
    // The story is told only while a state holds, in any mode.
    if (achievements && game.Is_Multiplayer && GameManager::_gameStatus == GameStatus::Race) {
        achievements->CheckAndUpdateProgressTimer(AchievementsTrackingType::SPEED, speed >= carSetting.LimitForwardSpeed);
        achievements->CheckAndUpdateProgressTimer(AchievementsTrackingType::DRIFT, game.isDrifting);
        achievements->CheckAndUpdateProgressTimer(AchievementsTrackingType::AIRBORNE, isAirborne);
    }
    if (const auto& story = StoryObjectiveTracking::instance) {
        if (isAirborne) story->CheckAndUpdateProgressTimer(StoryObjectiveType::AIRBORNE);
        if (game.isDrifting) story->CheckAndUpdateProgressTimer(StoryObjectiveType::DRIFT);
    }
}

// Adds the distance since the last frame to the current drift. At low speed, it only counts half.
void CarControl::TyreDamage() {
    previousPosDrifting = currentPosDrifting;
    currentPosDrifting = transform.Position();
    // Moving 2 m between frames adds 1 m at a speed of 60, but the full 2 m at 70 or more.
    displacement = Distance(previousPosDrifting, currentPosDrifting) * (speed < 70 ? 0.5f : 1.0f);
    distanceDrifted += displacement;
}

// A limit of zero or less gives 0, which avoids a division by zero.
void CarControl::UpdateCurrentSpeedFactor(float _currentSpeed, float _maxSpeed) { currentSpeedFactor = _maxSpeed > 0 ? Clamp01(_currentSpeed / _maxSpeed) : 0; }

void CarControl::CarDamage(float impact) {
    constexpr float maxDamagePerCrash = 40;
    // An impact of 55 adds 40 and a negative one adds nothing. IsBodyProtected is not consulted
    // here.
    GameManager::instance->bodyDamage += Clamp(impact, 0.0f, maxDamagePerCrash);
}

bool CarControl::IsBodyProtected() { return !GameManager::instance->Enable_BodyDamage || HasCard(ProtectionCard::Body); }

// Updates distanceFromStart.
void CarControl::TrackDistanceFinder() {
    const ScoreManager* scores = ScoreManager::instance;
    const PerfectRacerScript* racer = scores ? scores->racerScript.Get() : nullptr;
    // The cast turns a negative index into a huge one, so a single comparison rejects both ends.
    // On each early return, distanceFromStart keeps its last value.
    if (!racer || size_t(racer->previousTrackpointIndex) >= racer->trackpoints.size()) return;
    const SceneObject* previousPoint = racer->trackpoints[size_t(racer->previousTrackpointIndex)];
    if (!previousPoint) return;
    const float distanceFromPoint = previousPoint->transform.ToLocalPoint(transform.Position()).z;
    const float distance = distanceFromPoint + racer->peviousTrackpointDistanceFromStart;
    // A car behind the start counts as 0. Other distances are cut to two decimals, so 112.345
    // becomes 112.34.
    distanceFromStart = std::floor(std::max(distance, 0.0f) * 100) / 100;
}

static int WholeSecondsRaced() {
    const GameManager& game = *GameManager::instance;
    return int(game.Is_Multiplayer && MySocketManager::instance ? SecondsSinceRaceStart() : game.overallTime);
}

void CarControl::OnLapOrRaceComplete(bool isRaceComplete, int rank) {
    GameManager& game = *GameManager::instance;
    const auto& missions = MissionsTrackingScript::instance;
    if (missions) missions->CheckAndResetLapCompletionMissions(continuousDriftTimer, airborneTimeInternal);
    std::vector<int>& lapTimes = game.lapsCompletedTime;
    const int secondsRaced = WholeSecondsRaced();
    const int secondsOfPreviousLaps = std::accumulate(lapTimes.begin(), lapTimes.end(), 0);
    // A lap is the total minus the laps before it: after laps of 60 and 62 s, a total of 185 s
    // gives 63. Because whole totals are subtracted, the laps always add up to the last total and
    // rounding errors do not build up.
    lapTimes.push_back(secondsRaced - secondsOfPreviousLaps);
    if (missions) missions->CheckAndTrack_Finish_MissionData(game.isDrifting, isRaceComplete, int(lapTimes.size()), float(secondsRaced), rank);
}

// Raises commentaryType to praise the player for five seconds at top speed, and after each long drift or jump.
void CarControl::InGameCommentries() {
    enum { Drift = 1, Airborne = 2, TopSpeed = 3 }; // values of commentaryType
    const float seconds = Time::Delta();

    // An explosion throws the car faster than it can drive. That deserves no praise.
    const bool isDriving = !isRecovering && !GameManager::instance->carExploded;
    const bool isAtTopSpeed = isDriving && speed >= carSetting.LimitForwardSpeed - 1 && currentRPM > 1;
    topSpeedTimerForCommentry = isAtTopSpeed ? topSpeedTimerForCommentry + seconds : 0;
    if (topSpeedTimerForCommentry > 5) {
        // Clearing the timer means that a further five seconds at top speed are needed before the
        // next praise.
        topSpeedTimerForCommentry = 0;
        InGameCommentry::commentaryType.Raise(TopSpeed);
    }

    const bool isDriftingNow = carWheels.setting.isDrifting;
    // The timer must be tested before the next line clears it, as this is the only frame in which
    // the length of the finished drift is still known. The jump below works the same way.
    const bool hasEndedLongDrift = !isDriftingNow && driftTimerForCommentry > 2;
    driftTimerForCommentry = isDriftingNow ? driftTimerForCommentry + seconds : 0;
    if (hasEndedLongDrift) InGameCommentry::commentaryType.Raise(Drift);

    const bool isJumping = carWheels.setting.isAirborne && !isRecovering;
    const bool hasEndedLongJump = !isJumping && airborneTimerForCommentry > 1;
    airborneTimerForCommentry = isJumping ? airborneTimerForCommentry + seconds : 0;
    if (hasEndedLongJump) InGameCommentry::commentaryType.Raise(Airborne);
}

} // namespace zento
