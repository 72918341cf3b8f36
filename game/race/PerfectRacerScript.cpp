#include "engine/math/Scalar.h"
#include "game/core/GameManager.h"
#include "game/race/CinematicScreening.h"
#include "game/race/ScoreDisplay.h"
#include "game/race/ScoreManager.h"
#include "game/vehicle/CarControl.h"

#include <algorithm>
#include <cmath>

namespace zento {

static const RegisterComponent<PerfectRacerScript> perfectRacerScript("PerfectRacerScript");

static float TwoDecimals(float value) { return float(std::trunc(double(value) * 100) / 100); }

// ---- where the car is ----

void PerfectRacerScript::ValuesAssigner(const std::vector<Ref<SceneObject>>& points) {
    trackpoints = points;
    DistanceSetter();
}

void PerfectRacerScript::DistanceSetter() {
    for (size_t i = 0; i < trackpoints.size(); ++i)
        trackpointDistance.push_back(Distance(trackpoints[i]->transform.Position(), trackpoints[(i + 1) % trackpoints.size()]->transform.Position()));
}

void PerfectRacerScript::UpdateCurrentTrackPointIndex(int index, int nextIndex) {
    currentTrackpointIndex = index;
    nextTrackpointIndex = nextIndex;
    UpdateDistance();
}

// To the point before the one that the car heads for. Mostly that is the next one; a car that was put back onto the track may
// be somewhere else, and has gone the shorter way there.
void PerfectRacerScript::UpdateDistance() {
    const int count = int(trackpointDistance.size());
    if (count == 0) return;
    int steps = (currentTrackpointIndex - 1 - previousTrackpointIndex + 2 * count) % count;
    if (steps > count / 2) steps -= count;
    for (; steps > 0; --steps) {
        peviousTrackpointDistanceFromStart += trackpointDistance[size_t(previousTrackpointIndex)];
        previousTrackpointIndex = (previousTrackpointIndex + 1) % count;
    }
    for (; steps < 0; ++steps) {
        previousTrackpointIndex = (previousTrackpointIndex + count - 1) % count;
        peviousTrackpointDistanceFromStart -= trackpointDistance[size_t(previousTrackpointIndex)];
    }
}

PerfectRacerScript::Movement PerfectRacerScript::MovementAlongTrack(Vector3 place, float metres) const {
    const size_t count = trackpoints.size();
    if (count < 2 || trackpointDistance.size() < count) return {};
    const size_t nearest = NearestPointIndex(place), first = (nearest + count - 1) % count; // the place may lie before the nearest one
    const auto courseTo = [&](float along) {
        size_t from = first;
        for (; along > trackpointDistance[from]; from = (from + 1) % count) along -= std::max(trackpointDistance[from], 0.1f);
        const Transform &a = trackpoints[from]->transform, &b = trackpoints[(from + 1) % count]->transform;
        const float share = along / trackpointDistance[from];
        return Movement{Lerp(a.Position(), b.Position(), share), LerpAngle(a.Euler().y, b.Euler().y, share)};
    };
    const float start = trackpointDistance[first] + trackpoints[nearest]->transform.ToLocalPoint(place).z;
    const Movement here = courseTo(start), there = courseTo(start + metres);
    return {there.trackOffset - here.trackOffset, DeltaAngle(here.turn, there.turn)};
}

size_t PerfectRacerScript::NearestPointIndex(Vector3 place) const {
    const auto away = [place](const Ref<SceneObject>& point) { return (point->transform.Position() - place).LengthSquared(); };
    return size_t(std::ranges::min_element(trackpoints, {}, away) - trackpoints.begin());
}

// ---- how it is driven ----

void PerfectRacerScript::UpdateMethod() {
    const ScoreManager* score = ScoreManager::instance;
    if (GameManager::_gameStatus == GameStatus::Race) {
        CheckDrift();
        CheckAirborne();
        trackpointReachingTimer += Time::Delta();
    } else if (score && score->scoreDisplay && score->scoreDisplay->displayStatus != ScoreDisplayStatus::None) {
        score->scoreDisplay->StopDisplayImmediately();
    }
}

void PerfectRacerScript::CheckDrift() {
    ScoreDisplay* display = ScoreManager::instance ? ScoreManager::instance->scoreDisplay.Get() : nullptr;
    if (GameManager::instance->isDrifting) {
        driftTimer += Time::Delta();
        scoreDriftTimer += Time::Delta();
        if (display) display->IsDrifting(true, scoreDriftTimer);
    } else if (scoreDriftTimer != 0 && display) {
        display->IsDrifting(false, scoreDriftTimer);
    }
    if (!display || display->displayStatus != ScoreDisplayStatus::Drift) scoreDriftTimer = 0;
}

void PerfectRacerScript::CheckAirborne() {
    const ScoreManager* score = ScoreManager::instance;
    const GameManager* game = GameManager::instance;
    ScoreDisplay* display = score ? score->scoreDisplay.Get() : nullptr;
    const CinematicScreening* bars = game->cinematicScreening;
    const bool isPictureFree = !bars || (bars->currentPos == ScreenPos::OPEN && bars->currentPosReached);
    if (game->carControl && game->carControl->isAirborne && isPictureFree) {
        airborneTimer += Time::Delta();
        scoreAirborneTimer += Time::Delta();
        if (display) display->isAirborne(true, scoreAirborneTimer);
    } else if (scoreAirborneTimer != 0 && display) {
        display->isAirborne(false, scoreAirborneTimer);
    }
    if (!display || display->displayStatus != ScoreDisplayStatus::Airborne) scoreAirborneTimer = 0;
    if (airborneTimer == prevAirborneTime) return;
    const float gained = airborneTimer - std::exchange(prevAirborneTime, airborneTimer);
    const float full = score ? score->maxAirborneTime * float(std::max(game->totalLap, 1)) : 0;
    if (full > 0) avgAirbornePercentage += gained / full * 100; // on top of what was won before a lost line
}

// Drifting counts only on segments that were driven fast.
void PerfectRacerScript::OnTrackPointCrossed() {
    const ScoreManager* score = ScoreManager::instance;
    if (score && trackpointReachingTimer < score->driftMaxTimeWithinTrackpoints) {
        const float full = score->maxDriftTimeForThisMap * float(std::max(GameManager::instance->totalLap, 1));
        if (full > 0) avgDriftPercentage = std::min(avgDriftPercentage + driftTimer / full * 100, 100.0f);
    }
    driftTimer = trackpointReachingTimer = 0;
}

void PerfectRacerScript::NearMissed() {
    ++nearMissCount;
    avgNearMissPercentage = std::max(avgNearMissPercentage - 10, 0.0f); // also from what was left before a lost line
}

void PerfectRacerScript::GetAverageRacerPercentage(float& airbornePercent, float& driftPercent, float& nearMissPercent) const {
    airbornePercent = TwoDecimals(avgAirbornePercentage);
    driftPercent = TwoDecimals(avgDriftPercentage);
    nearMissPercent = TwoDecimals(avgNearMissPercentage);
}

void PerfectRacerScript::UpdateAvgScorePercentAtReconnection(float airborneScore, float drifterScore, float nearMissScore) {
    avgAirbornePercentage = airborneScore;
    avgDriftPercentage = drifterScore;
    avgNearMissPercentage = nearMissScore;
}

} // namespace zento
