/*
 * Projects each car onto the closed line through the way points and adds up its movement, so that
 * a gap is simply the difference of two distances. StartRace must come first, because it measures
 * the line. TakeSample looks for the racers until it has the player's car, then updates distances,
 * gaps and counters. Result only reads them, so it can also be called during a race.
 */
#include "game/devtools/RaceMeter.h"

#include "engine/math/Scalar.h"
#include "game/core/GameManager.h"
#include "game/core/ui/ScreensManager.h"
#include "game/drivers/WaypointsDataHandler.h"
#include "game/race/hud/GameHUD_Multiplayer.h"
#include "game/race/hud/GameHud_Training.h"

#include <algorithm>

namespace zento {

void RaceMeter::StartRace(const WaypointsDataHandler& road) {
    *this = {};
    for (const SceneObject* wayPoint : road.waypointsTransform) {
        const Vector3 position = wayPoint->transform.Position();
        if (!wayPoints.empty()) lapLength += Distance(wayPoints.back(), position);
        wayPoints.push_back(position);
        wayPointDistances.push_back(lapLength);
    }
    // Closes the loop. Four way points at the corners of a square with sides of 100 m get the
    // distances 0, 100, 200 and 300, and the lap is 400 m long.
    lapLength += Distance(wayPoints.back(), wayPoints.front());
    startTime = Time::Now();
    raceLength = lapLength * float(std::max(GameManager::instance->totalLap, 1));
}

// ---- racers ----

void RaceMeter::FindRacers() {
    const auto addRacers = [this](const std::vector<std::shared_ptr<PlayerPosition>>& racers) {
        for (const auto& racer : racers)
            if (racer->playerTransform) AddRacer(racer->playerId, racer->playerTransform);
    };
    const auto* trainingHud = FindScreen<GameHud_Training>(ScreenName::GameHudTraining);
    const auto* multiplayerHud = FindScreen<GameHUD_Multiplayer>(ScreenName::GameHudMultiplayer);
    if (trainingHud) addRacers(trainingHud->playerPositions);
    else if (multiplayerHud) addRacers(multiplayerHud->playerPositions);
    // Result lists the opponents' times without ids, so their order mustn't depend on the order in
    // the HUD.
    std::ranges::sort(opponents, {}, &Racer::id);
}

void RaceMeter::AddRacer(const std::string& id, SceneObject* car) {
    Racer racer{id, car};
    racer.lapPosition = LapPositionOf(car->transform.Position());
    // Cars on the grid are just before the start line, so their position is near the end of the lap.
    const bool isBeforeStartLine = racer.lapPosition > lapLength / 2;
    // On a lap of 400 m, a car at 390 starts with -10, and a car at 15 starts with 15.
    racer.distance = isBeforeStartLine ? racer.lapPosition - lapLength : racer.lapPosition;
    if (racer.car == GameManager::instance->carTransform) player = racer;
    else opponents.push_back(racer);
}

float RaceMeter::LapPositionOf(Vector3 position) const {
    float lapPosition = 0;
    float minSquaredDistance = std::numeric_limits<float>::max(); // from the position to the line between two way points
    for (size_t i = 0; i < wayPoints.size(); ++i) {
        const Vector3 segment = wayPoints[(i + 1) % wayPoints.size()] - wayPoints[i];
        // The clamp keeps the nearest point between the two way points. The lower limit prevents a
        // division by zero if both are at the same place.
        const float fraction = Clamp01(Dot(position - wayPoints[i], segment) / std::max(segment.LengthSquared(), 0.01f));
        const float squaredDistance = (position - wayPoints[i] - segment * fraction).LengthSquared();
        if (squaredDistance >= minSquaredDistance) continue;
        minSquaredDistance = squaredDistance;
        lapPosition = wayPointDistances[i] + segment.Length() * fraction;
    }
    return lapPosition;
}

void RaceMeter::UpdateDistance(Racer& racer) const {
    if (!racer.car) return;
    const float newLapPosition = LapPositionOf(racer.car->transform.Position());
    const float change = newLapPosition - racer.lapPosition;
    racer.lapPosition = newLapPosition;
    // When a car crosses the start line, its lap position jumps by a whole lap.
    const float jump = lapLength * std::round(change / lapLength);
    // On a lap of 1000 m, a move from 990 to 5 is a change of -985. That rounds to -1 lap, so 15 m
    // are added. This only works if a car moves less than half a lap between two samples.
    racer.distance += change - jump;
}

// ---- measuring ----

void RaceMeter::TakeSample() {
    constexpr float maxCloseGap = 50;  // metres; an opponent within this distance is near the player
    constexpr float minPassingGap = 3; // metres; cars side by side haven't passed each other yet
    if (!player.car) FindRacers();
    if (!player.car) return;

    UpdateDistance(player);
    bool isAnyoneClose = false;
    for (Racer& opponent : opponents) {
        UpdateDistance(opponent);
        const float gap = opponent.distance - player.distance;
        if (!opponent.hasFinished) {
            opponent.gap = gap;
            // After 60 s and 1000 of 3000 m, the estimate is 180 s. The minimum of 1 m avoids
            // dividing by zero or by the negative distance of a car before the line.
            opponent.raceSeconds = float(Time::Now() - startTime) * raceLength / std::max(opponent.distance, 1.0f);
        }
        // This comes after the gap and the estimate are stored, so both still include the sample
        // in which the opponent finishes.
        if (opponent.distance >= raceLength) opponent.hasFinished = true;
        if (opponent.hasFinished) continue;

        if (std::abs(gap) < maxCloseGap) isAnyoneClose = true;
        // Side by side, `isAhead` keeps its old value. An opponent that drops from 5 m ahead to 1
        // m behind isn't passed yet; at 4 m behind it is.
        if (std::abs(gap) < minPassingGap) continue;
        const bool wasAhead = opponent.isAhead;
        opponent.isAhead = gap > 0;
        const bool isPassedByPlayer = wasAhead && gap < 0;
        if (isPassedByPlayer && RaceProgress() > 2 / 3.0f) ++latePasses;
    }
    // Overwritten until the player is halfway, so the last standing of the first half remains.
    if (RaceProgress() < 0.5f) halfTimeStanding = CurrentStanding();
    ++sampleCount;
    if (isAnyoneClose) ++closeSampleCount;
}

RaceMeter::Standing RaceMeter::CurrentStanding() const {
    Standing standing{.rank = 1};
    for (const Racer& opponent : opponents) {
        const bool isAhead = opponent.gap > 0;
        const float gap = std::abs(opponent.gap);
        float& smallestGap = isAhead ? standing.gapAhead : standing.gapBehind;
        // A negative value means that no gap was found yet. Gaps of 12, -4 and 30 give rank 3, 12
        // m ahead and 4 m behind.
        smallestGap = smallestGap < 0 ? gap : std::min(smallestGap, gap);
        if (isAhead) ++standing.rank;
    }
    return standing;
}

Value RaceMeter::Result() const {
    const auto toJson = [](const Standing& standing) {
        Value record = Value::MakeObject();
        record.Set("place", standing.rank);
        if (standing.gapAhead >= 0) record.Set("ahead", int(standing.gapAhead));
        if (standing.gapBehind >= 0) record.Set("behind", int(standing.gapBehind));
        return record;
    };
    Value::List raceSeconds;
    for (const Racer& opponent : opponents) raceSeconds.emplace_back(int(opponent.raceSeconds));
    // 45 close samples out of 60 give 75. Without samples, the result is 0.
    const float closePercent = 100 * closeSampleCount / std::max(sampleCount, 1.0f);

    Value record = Value::MakeObject();
    record.Set("rivals", std::move(raceSeconds)); // in the order of the opponents' ids
    record.Set("half", toJson(halfTimeStanding));
    record.Set("end", toJson(CurrentStanding()));
    record.Set("close", int(closePercent));
    record.Set("latePasses", latePasses);
    return record;
}

} // namespace zento
