#include "engine/math/Random.h"
#include "game/core/GameManager.h"
#include "game/core/ui/ScreensManager.h"
#include "game/drivers/AiCarContrtoller.h"
#include "game/drivers/WaypointProgressTracker.h"
#include "game/race/GameHud_Training.h"

#include <array>

// How fast an opponent drives: over the straights as its car can, into bends as its driver dares, and for most of the race
// in sight of the player. `pace` is 1 for the best drivers; a careful beginner drives at 0.8, and a fair driver at 0.93. See
// tests/play/skills.
namespace zento {

namespace {

constexpr float interval = 0.5f; // s between two thoughts about the pace

// The slowest that the leader drives in a level: who is faster can win it.
float LeadersPace(float level) {
    static constexpr std::array<std::pair<float, float>, 5> steps{{{1, 0.67f}, {10, 0.71f}, {20, 0.77f}, {40, 0.88f}, {60, 0.95f}}};
    for (size_t i = 1; i < steps.size(); ++i)
        if (level <= steps[i].first) return Lerp(steps[i - 1].second, steps[i].second, InverseLerp(steps[i - 1].first, steps[i].first, level));
    return steps.back().second;
}

} // namespace

void AiCarContrtoller::ChooseAbility() {
    const GameManager& game = *GameManager::instance;
    constexpr int patience = 3;
    // The story counts its levels from 11 on, and becomes harder a little more slowly.
    const float level =
        game.singlePlayerMode == int(SinglePlayerMode::Story) ? 1 + 0.9f * float(game.currentSessionNumber - 11) : float(game.currentSessionNumber);
    const int place = int(botType);
    slowestPace = LeadersPace(level) - float(place) * Lerp(0.01f, 0.04f, Clamp01(level / 10));
    fastestPace = std::max(Lerp(0.96f, 1.08f, Clamp01(level / 8)) - 0.01f * float(place), slowestPace);
    // Who keeps losing gets slower opponents.
    if (game.singlePlayerMode == int(SinglePlayerMode::Training) && game.currentSessionAttempts > patience)
        slowestPace -= 0.015f * std::min(float(game.currentSessionAttempts) / patience, 3.0f);
    pace = Lerp(fastestPace, slowestPace, 0.3f + 0.15f * float(place));
    if (game.trainingMode_LapCount == 1) { // there is little time to make up for a mistake
        slowestPace -= 0.06f;
        pace = slowestPace + 0.1f;
    }
    // The player works through the field: each has a part of the race up to which it would like to be ahead.
    static constexpr std::array<std::pair<float, float>, 4> parts{{{0.7f, 0.84f}, {0.48f, 0.72f}, {0.2f, 0.42f}, {-0.1f, 0.12f}}};
    const auto [least, most] = parts[size_t(Clamp(place, 0, int(parts.size()) - 1))];
    aheadUntil = Random::Range(least, most);
}

// The speed in km/h at which it can still take the bends ahead.
float AiCarContrtoller::RoadSpeed() const {
    constexpr float grip = 14.5f, braking = 8;    // m/s² of the best drivers
    constexpr float furthest = 170, reaction = 6; // m
    const WaypointCircuit& circuit = *waypointTracker->circuit;
    const int count = circuit.wayPointLength;
    const auto point = [&](int index) { return circuit.points[size_t((index + count) % count)]; };
    const float top = maxSpeed / 3.6f * (0.5f + 0.5f * pace);
    constexpr float onShortcut = 22; // m/s, where there is no road
    float least = isGoingOnShortcut ? onShortcut * onShortcut : top * top;
    int i = waypointTracker->Current() - 1; // the last one that it has passed
    for (float ahead = -Distance(point(i), transform.Position()); ahead < furthest; ++i) {
        const Vector3 before = point(i) - point(i - 1), after = point(i + 1) - point(i);
        const float turn = Angle(Vector3{before.x, 0, before.z}, Vector3{after.x, 0, after.z}) * degreesToRadians;
        const float radius = (before.Length() + after.Length()) / 2 / std::max(turn, 0.001f);
        least = std::min(least, grip * pace * pace * radius + 2 * braking * std::max(ahead - reaction, 0.0f));
        ahead += after.Length();
    }
    return std::sqrt(least) * 3.6f;
}

PlayerPosition* AiCarContrtoller::FindPlayer() {
    if (const auto known = player.lock()) return known.get();
    const GameHud_Training* hud = FindScreen<GameHud_Training>(ScreenName::GameHudTraining);
    if (!hud) return nullptr;
    for (const auto& racer : hud->playerPositions)
        if (racer->playerId == "0") player = racer;
    return player.lock().get();
}

// In m along the road; below 0 when the player is in front.
float AiCarContrtoller::LeadOn(const PlayerPosition& other) const {
    const WaypointCircuit& circuit = *waypointTracker->circuit;
    const Vector3 place = other.playerTransform->transform.Position();
    const int nearest = circuit.GetNearestPoint(place);
    const Vector3 way = circuit.GetNextPoint(nearest) - circuit.GetCurrentPoint(nearest);
    const float length = circuit.distances.back();
    float lead = waypointTracker->progressDistance - circuit.GetProgressDistance(nearest) - Dot(place - circuit.GetCurrentPoint(nearest), way.Normalized());
    lead -= length * std::round(lead / length);
    // Somebody may be more than half a lap behind.
    const bool isAhead = playerPos->currentRank < other.currentRank;
    if (std::abs(lead) > length / 4 && isAhead != (lead > 0)) lead += isAhead ? length : -length;
    return lead;
}

// Eases off or hurries, so little at a time that nobody sees it, and never beyond what the level asks.
void AiCarContrtoller::UserCarBasedAcceleration() {
    const PlayerPosition* other = FindPlayer();
    if (!other || !playerPos || !other->playerTransform) return;
    constexpr float spread = 180, furthestBehind = 45; // m
    const float laps = float(std::max(GameManager::instance->totalLap, 1)), furthestAhead = laps > 1 ? 60 : 20;
    const float share = waypointTracker->progressDistance / (waypointTracker->circuit->distances.back() * laps);
    const float wanted = Clamp((aheadUntil - share) * spread, -furthestBehind, furthestAhead);

    constexpr float pull = 0.001f, calm = 0.01f, most = 0.03f; // a second, for each m and m/s
    const float excess = LeadOn(*other) - wanted;
    gaining = Lerp(gaining, (excess - std::exchange(lastExcess, excess)) / interval, 0.2f);
    pace = Clamp(pace - interval * Clamp(pull * excess + calm * gaining, -most, most), slowestPace, fastestPace);
}

} // namespace zento
