#include "engine/time/Time.h"
#include "game/core/GameDataManager.h"
#include "game/core/GameManager.h"
#include "game/multiplayer/MySocketManager.h"
#include "game/race/AchievementsTrackingScript.h"
#include "game/race/InGameCommentry.h"
#include "game/race/MissionsTrackingScript.h"
#include "game/race/RaceClock.h"
#include "game/race/ScoreManager.h"
#include "game/race/StoryObjectiveTracking.h"
#include "game/vehicle/CarControl.h"

#include <cmath>
#include <numeric>

// What the race counts of how the local car is driven.
namespace zento {

// Cards that the player may bring to a race.
enum class Card { ProtectsBody = 0, ProtectsTyres = 1 };
static bool HasCard(Card card) {
    const GameDataManager* data = GameDataManager::instance;
    return data && data->userSelectedPowerups[size_t(card)] == 1;
}

void CarControl::UpdateGameManagerData() {
    GameManager& game = *GameManager::instance;
    const auto& missions = MissionsTrackingScript::instance;
    const bool wearsTyres = game.Enable_TyreDamage && !HasCard(Card::ProtectsTyres);
    if (carWheels.setting.isDrifting) {
        if (!game.isDrifting) currentPosDrifting = transform.Position(); // measured from here on
        if (wearsTyres) TyreDamage();
        game.isDrifting = isDrifting = true;
        continuousDriftTimer += Time::Delta();
        if (missions) missions->CheckAndTrackDriftMissionData(continuousDriftTimer, false);
    } else if (game.isDrifting) {
        if (wearsTyres) game.tyreDamage += std::floor(std::exchange(distanceDrifted, 0.0f));
        game.isDrifting = isDrifting = false;
        if (missions) missions->CheckAndTrackDriftMissionData(continuousDriftTimer, true);
        continuousDriftTimer = 0;
    }
    game.currentSpeed = int(RoundHalfToEven(speed * SPEEDCONSTANTMULTIPLIER));
    if (currentDirection == 2) UpdateCurrentSpeedFactor(speed, carSetting.LimitBackwardSpeed * 1.8f);
    else if (currentDirection == 1) UpdateCurrentSpeedFactor(speed, carSetting.LimitForwardSpeed);
    isAirborne = carWheels.setting.isAirborne;
    if (missions) missions->CheckAndTrack_Speed_MissionData(float(game.currentSpeed));

    const auto& achievements = AchievementsTrackingScript::instance;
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

void CarControl::TyreDamage() {
    previousPosDrifting = std::exchange(currentPosDrifting, transform.Position());
    displacement = Distance(previousPosDrifting, currentPosDrifting) * (speed < 70 ? 0.5f : 1.0f);
    distanceDrifted += displacement;
}

void CarControl::UpdateCurrentSpeedFactor(float _currentSpeed, float _maxSpeed) { currentSpeedFactor = _maxSpeed > 0 ? Clamp01(_currentSpeed / _maxSpeed) : 0; }

void CarControl::CarDamage(float impact) {
    constexpr float worstCrash = 40;
    GameManager::instance->bodyDamage += Clamp(impact, 0.0f, worstCrash);
}

bool CarControl::IsBodyProtected() { return !GameManager::instance->Enable_BodyDamage || HasCard(Card::ProtectsBody); }

void CarControl::TrackDistanceFinder() {
    const ScoreManager* scores = ScoreManager::instance;
    const PerfectRacerScript* racer = scores ? scores->racerScript.Get() : nullptr;
    if (!racer || size_t(racer->previousTrackpointIndex) >= racer->trackpoints.size()) return;
    const SceneObject* point = racer->trackpoints[size_t(racer->previousTrackpointIndex)];
    if (!point) return;
    const float distance = point->transform.ToLocalPoint(transform.Position()).z + racer->peviousTrackpointDistanceFromStart;
    distanceFromStart = std::floor(std::max(distance, 0.0f) * 100) / 100;
}

// Whole seconds since the start of the race.
static int RaceTime() {
    const GameManager& game = *GameManager::instance;
    return int(game.Is_Multiplayer && MySocketManager::instance ? SecondsSinceRaceStart() : game.overallTime);
}

void CarControl::OnLapOrRaceComplete(bool isRaceComplete, int rank) {
    GameManager& game = *GameManager::instance;
    const auto& missions = MissionsTrackingScript::instance;
    if (missions) missions->CheckAndResetLapCompletionMissions(continuousDriftTimer, airborneTimeInternal);
    std::vector<int>& laps = game.lapsCompletedTime;
    const int total = RaceTime(), before = std::accumulate(laps.begin(), laps.end(), 0);
    laps.push_back(total - before);
    if (missions) missions->CheckAndTrack_Finish_MissionData(game.isDrifting, isRaceComplete, int(laps.size()), float(total), rank);
}

// What the commentary praises: it waits for the end of a stunt, and for five seconds at top speed.
void CarControl::InGameCommentries() {
    enum { drift = 1, airborne = 2, topSpeed = 3 };
    const float seconds = Time::Delta();
    const auto tellAtEnd = [seconds](bool lasts, float& timer, float least, int kind) {
        if (lasts) {
            timer += seconds;
        } else if (std::exchange(timer, 0.0f) > least) {
            InGameCommentry::commentaryType.Raise(kind);
        }
    };
    const bool isFast = speed >= carSetting.LimitForwardSpeed - 1 && currentRPM > 1;
    topSpeedTimerForCommentry = isFast ? topSpeedTimerForCommentry + seconds : 0;
    if (topSpeedTimerForCommentry > 5) {
        topSpeedTimerForCommentry = 0;
        InGameCommentry::commentaryType.Raise(topSpeed);
    }
    tellAtEnd(carWheels.setting.isDrifting, driftTimerForCommentry, 2, drift);
    tellAtEnd(carWheels.setting.isAirborne && !isRecovering, airborneTimerForCommentry, 1, airborne);
}

} // namespace zento
