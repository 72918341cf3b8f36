/*
 * Follows one racer around a closed loop of track points and collects the percentages for drifts,
 * jumps and near misses. ValuesAssigner() has to come first, because the distance and the movement
 * along the track use the segment lengths it computes. UpdateMethod() then adds up the times
 * during the race, and OnTrackPointCrossed() turns the drift time collected since the last point
 * into a percentage. The jump percentage grows directly in the update, and near misses lower
 * theirs as they are reported.
 */
#include "engine/math/Scalar.h"
#include "game/core/GameManager.h"
#include "game/race/ScoreManager.h"
#include "game/race/hud/ScoreDisplay.h"
#include "game/race/start/CinematicScreening.h"
#include "game/vehicle/CarControl.h"

#include <algorithm>
#include <cmath>

namespace zento {

static const RegisterComponent<PerfectRacerScript> perfectRacerScript("PerfectRacerScript");

// ---- position on the track ----

void PerfectRacerScript::ValuesAssigner(const std::vector<Ref<SceneObject>>& points) {
    trackpoints = points;
    DistanceSetter();
}

// Entry i is the length of the segment from point i to the next one, and the last entry leads back
// to point 0. The lengths are appended, so the list has to be empty before.
void PerfectRacerScript::DistanceSetter() {
    const size_t count = trackpoints.size();
    for (size_t i = 0; i < count; ++i) {
        const Vector3 position = trackpoints[i]->transform.Position();
        const Vector3 nextPosition = trackpoints[(i + 1) % count]->transform.Position();
        trackpointDistance.push_back(Distance(position, nextPosition));
    }
}

void PerfectRacerScript::UpdateCurrentTrackPointIndex(int index, int nextIndex) {
    currentTrackpointIndex = index;
    nextTrackpointIndex = nextIndex;
    UpdateDistance();
}

// Usually, the car has passed one track point, so the distance grows by one segment. After a respawn, the car can be anywhere on the track. The
// distance then grows or shrinks, depending on which direction around the track is shorter.
void PerfectRacerScript::UpdateDistance() {
    const int count = int(trackpointDistance.size());
    if (count == 0) return;
    // The target is the point before the current one. With 10 points, going from previous 4 to
    // current 6 gives 21 % 10 = 1, so segment 4 is added. Going from previous 5 to current 3 gives
    // 17 % 10 = 7, which is more than half, so three segments are subtracted instead. Adding 2 *
    // count keeps the left side of % from being negative, which in C++ would give a negative
    // result.
    const int pointsForward = (currentTrackpointIndex - 1 - previousTrackpointIndex + 2 * count) % count;
    const bool isForwardShorter = pointsForward <= count / 2;
    if (isForwardShorter) {
        for (int i = 0; i < pointsForward; ++i) {
            peviousTrackpointDistanceFromStart += trackpointDistance[size_t(previousTrackpointIndex)];
            previousTrackpointIndex = (previousTrackpointIndex + 1) % count;
        }
    } else {
        const int pointsBackward = count - pointsForward;
        for (int i = 0; i < pointsBackward; ++i) {
            // The index moves before the subtraction, because the segment that leads back from a
            // point is stored under the point before it. The forward loop does it the other way
            // round.
            previousTrackpointIndex = (previousTrackpointIndex + count - 1) % count;
            peviousTrackpointDistanceFromStart -= trackpointDistance[size_t(previousTrackpointIndex)];
        }
    }
}

// Returns how far and by how much a position moves and turns if it follows the track for the given
// distance. Only the difference between two poses on the line is returned, so the caller can keep
// its own offset from the line. With fewer than two points or missing lengths, the result is an
// empty Movement.
PerfectRacerScript::Movement PerfectRacerScript::MovementAlongTrack(Vector3 position, float distance) const {
    const size_t count = trackpoints.size();
    if (count < 2 || trackpointDistance.size() < count) return {};
    const size_t nearestIndex = NearestPointIndex(position);
    const size_t startIndex = (nearestIndex + count - 1) % count; // one point earlier, because the position may be before the nearest point
    // The z axis of a track point is taken as the direction of the track, so the value is negative
    // before the point. With a segment of 20 metres and a z of -3, the start is 17 metres along
    // the segment before the nearest point.
    const float metresPastNearest = trackpoints[nearestIndex]->transform.ToLocalPoint(position).z;
    const float startDistance = trackpointDistance[startIndex] + metresPastNearest;

    const TrackPose start = PoseOnTrack(startIndex, startDistance);
    const TrackPose end = PoseOnTrack(startIndex, startDistance + distance);
    return {.trackOffset = end.position - start.position, .turn = DeltaAngle(start.yaw, end.yaw)};
}

PerfectRacerScript::TrackPose PerfectRacerScript::PoseOnTrack(size_t startIndex, float distance) const {
    const size_t count = trackpoints.size();
    size_t index = startIndex;
    float metresFromPoint = distance;
    // Walks forward over whole segments and interpolates in the last one. With segments of 20 and
    // 10 metres, a distance of 25 leaves 5 metres in the second segment, a fraction of 0.5.
    while (metresFromPoint > trackpointDistance[index]) {
        constexpr float minSegmentLength = 0.1f; // metres; without it, the loop would never end if all points were at the same position
        metresFromPoint -= std::max(trackpointDistance[index], minSegmentLength);
        index = (index + 1) % count;
    }
    const Transform& point = trackpoints[index]->transform;
    const Transform& nextPoint = trackpoints[(index + 1) % count]->transform;
    const float fraction = metresFromPoint / trackpointDistance[index];
    // The yaw needs LerpAngle(), because a plain interpolation from 350 to 10 degrees would turn
    // the long way round.
    return {.position = Lerp(point.Position(), nextPoint.Position(), fraction), .yaw = LerpAngle(point.Euler().y, nextPoint.Euler().y, fraction)};
}

// Checks every point. The list must not be empty, which MovementAlongTrack() ensures. Squared
// distances give the same order without a square root.
size_t PerfectRacerScript::NearestPointIndex(Vector3 position) const {
    const auto squaredDistance = [position](const Ref<SceneObject>& point) { return (point->transform.Position() - position).LengthSquared(); };
    return size_t(std::ranges::min_element(trackpoints, {}, squaredDistance) - trackpoints.begin());
}

// ---- scores ----

void PerfectRacerScript::UpdateMethod() {
    const ScoreManager* score = ScoreManager::instance;
    if (GameManager::_gameStatus == GameStatus::Race) {
        CheckDrift();
        CheckAirborne();
        trackpointReachingTimer += Time::Delta();
    } else if (score && score->scoreDisplay && score->scoreDisplay->displayStatus != ScoreDisplayStatus::None) {
        // Outside the race, the timers stand still, so a score that is still shown has to be ended
        // here.
        score->scoreDisplay->StopDisplayImmediately();
    }
}

void PerfectRacerScript::CheckDrift() {
    ScoreDisplay* display = ScoreManager::instance ? ScoreManager::instance->scoreDisplay.Get() : nullptr;
    if (GameManager::instance->isDrifting) {
        // The two timers have different ends: driftTimer runs until the next track point and feeds
        // the percentage, while scoreDriftTimer belongs to the drift on the display.
        driftTimer += Time::Delta();
        scoreDriftTimer += Time::Delta();
        if (display) display->IsDrifting(true, scoreDriftTimer);
    } else if (scoreDriftTimer != 0 && display) {
        display->IsDrifting(false, scoreDriftTimer);
    }
    // The display stays visible for a moment after a drift. A drift that starts during that time continues the timer.
    if (!display || display->displayStatus != ScoreDisplayStatus::Drift) scoreDriftTimer = 0;
}

void PerfectRacerScript::CheckAirborne() {
    const ScoreManager* score = ScoreManager::instance;
    const GameManager* game = GameManager::instance;
    ScoreDisplay* display = score ? score->scoreDisplay.Get() : nullptr;
    const CinematicScreening* letterbox = game->cinematicScreening;
    // Time in the air counts only when the letterbox has fully opened. Without a letterbox, it
    // counts at once.
    const bool isLetterboxOpen = !letterbox || (letterbox->currentPos == ScreenPos::OPEN && letterbox->currentPosReached);
    const bool isAirborne = game->carControl && game->carControl->isAirborne;
    if (isAirborne && isLetterboxOpen) {
        airborneTimer += Time::Delta();
        scoreAirborneTimer += Time::Delta();
        if (display) display->isAirborne(true, scoreAirborneTimer);
    } else if (scoreAirborneTimer != 0 && display) {
        display->isAirborne(false, scoreAirborneTimer);
    }
    if (!display || display->displayStatus != ScoreDisplayStatus::Airborne) scoreAirborneTimer = 0;

    // airborneTimer only changes in the branch above, so equal values mean that no time was added
    // in this update. Otherwise, only the new part is converted: with a maxAirborneTime of 10 and
    // 2 laps, half a second adds 0.5 / 20 * 100 = 2.5 percent.
    if (airborneTimer == prevAirborneTime) return;
    const float newAirborneTime = airborneTimer - prevAirborneTime;
    prevAirborneTime = airborneTimer;
    const float timeForFullScore = score ? score->maxAirborneTime * float(std::max(game->totalLap, 1)) : 0;
    if (timeForFullScore > 0) avgAirbornePercentage += newAirborneTime / timeForFullScore * 100;
}

void PerfectRacerScript::OnTrackPointCrossed() {
    const ScoreManager* score = ScoreManager::instance;
    // A drift only counts if the car needed less than the allowed time since the last point.
    // Otherwise, the drift time is dropped, because both timers restart below in either case.
    const bool wasFast = score && trackpointReachingTimer < score->driftMaxTimeWithinTrackpoints;
    if (wasFast) {
        // The number of laps counts twice: TrackpointsManager has already multiplied maxDriftTimeForThisMap by it.
        const float timeForFullScore = score->maxDriftTimeForThisMap * float(std::max(GameManager::instance->totalLap, 1));
        // For example, 3 seconds of drift with 60 for the full score add 5 percent.
        if (timeForFullScore > 0) avgDriftPercentage = std::min(avgDriftPercentage + driftTimer / timeForFullScore * 100, 100.0f);
    }
    driftTimer = 0;
    trackpointReachingTimer = 0;
}

void PerfectRacerScript::NearMissed() {
    constexpr float lossPerNearMiss = 10; // percent
    ++nearMissCount;
    // Stops at 0, so a further near miss at 5 percent gives 0 and not -5.
    avgNearMissPercentage = std::max(avgNearMissPercentage - lossPerNearMiss, 0.0f);
}

// Cuts off instead of rounding, so 99.999 becomes 99.99 and not 100.
static float TruncateToTwoDecimals(float value) { return float(std::trunc(double(value) * 100) / 100); }

void PerfectRacerScript::GetAverageRacerPercentage(float& airbornePercent, float& driftPercent, float& nearMissPercent) const {
    airbornePercent = TruncateToTwoDecimals(avgAirbornePercentage);
    driftPercent = TruncateToTwoDecimals(avgDriftPercentage);
    nearMissPercent = TruncateToTwoDecimals(avgNearMissPercentage);
}

// Replaces the percentages instead of adding to them; later drifts, jumps and near misses continue
// from these values.
void PerfectRacerScript::UpdateAvgScorePercentAtReconnection(float airborneScore, float drifterScore, float nearMissScore) {
    avgAirbornePercentage = airborneScore;
    avgDriftPercentage = drifterScore;
    avgNearMissPercentage = nearMissScore;
}

} // namespace zento
