#include "engine/math/Random.h"
#include "game/core/GameManager.h"
#include "game/core/ui/ScreensManager.h"
#include "game/drivers/AiCarContrtoller.h"
#include "game/drivers/WaypointProgressTracker.h"
#include "game/race/hud/GameHud_Training.h"

#include <array>

// Decides how fast a bot drives. Its pace depends on the level, and changes a little during the race to keep the bot near the player.
// A pace of 1 is very good. A careful beginner drives at 0.8, an average player at 0.93. To measure this, run tests/play/skills.
namespace zento {

// Returns the minimum pace of the leading bot. A player who drives faster can win the level.
static float MinimumPaceOfLeader(float level) {
    struct Step {
        float level, pace;
    };
    static constexpr std::array<Step, 5> steps{{{1, 0.67f}, {10, 0.71f}, {20, 0.77f}, {40, 0.88f}, {60, 0.95f}}};
    for (size_t i = 1; i < steps.size(); ++i) {
        const Step &previous = steps[i - 1], &next = steps[i];
        if (level <= next.level) return Lerp(previous.pace, next.pace, InverseLerp(previous.level, next.level, level));
    }
    return steps.back().pace;
}

void AiCarContrtoller::ChoosePace() {
    const GameManager& game = *GameManager::instance;
    // Story levels are numbered from 11, and become harder a little more slowly.
    const bool isStory = game.singlePlayerMode == int(SinglePlayerMode::Story);
    const float level = isStory ? 1 + 0.9f * float(game.currentSessionNumber - 11) : float(game.currentSessionNumber);

    const int botIndex = int(botType); // 0 is the best bot
    slowestPace = MinimumPaceOfLeader(level) - float(botIndex) * Lerp(0.01f, 0.04f, Clamp01(level / 10));
    fastestPace = std::max(Lerp(0.96f, 1.08f, Clamp01(level / 8)) - 0.01f * float(botIndex), slowestPace);

    // The bots become slower after a player has lost the same level several times.
    constexpr int attemptsBeforeHelp = 3;
    if (game.singlePlayerMode == int(SinglePlayerMode::Training) && game.currentSessionAttempts > attemptsBeforeHelp)
        slowestPace -= 0.015f * std::min(float(game.currentSessionAttempts) / attemptsBeforeHelp, 3.0f);
    pace = Lerp(fastestPace, slowestPace, 0.3f + 0.15f * float(botIndex));

    // In a race of one lap, the player has little time to make up for a mistake. So the bots drive more slowly.
    if (game.trainingMode_LapCount == 1) {
        slowestPace -= 0.06f;
        pace = slowestPace + 0.1f;
    }

    // The player overtakes the bots one after the other. Each bot tries to stay ahead for a random share of the race.
    struct Range {
        float min, max;
    };
    static constexpr std::array<Range, 4> aheadUntilRanges{{{0.7f, 0.84f}, {0.48f, 0.72f}, {0.2f, 0.42f}, {-0.1f, 0.12f}}};
    const Range& range = aheadUntilRanges[size_t(Clamp(botIndex, 0, int(aheadUntilRanges.size()) - 1))];
    aheadUntil = Random::Range(range.min, range.max);
}

// Returns the highest speed in km/h at which the bot can still take all bends ahead.
float AiCarContrtoller::SafeSpeedAhead() const {
    constexpr float cornering = 14.5f;    // m/s²; sideways acceleration in bends at a pace of 1
    constexpr float braking = 8;          // m/s²
    constexpr float viewDistance = 170;   // m
    constexpr float reactionDistance = 6; // m
    constexpr float shortcutSpeed = 22;   // m/s

    const WaypointCircuit& circuit = *waypointTracker->circuit;
    const int count = circuit.wayPointLength;
    const auto pointAt = [&](int index) { return circuit.points[size_t((index + count) % count)]; };
    const float topSpeed = maxSpeed / 3.6f * (0.5f + 0.5f * pace); // m/s
    float safeSpeedSquared = isGoingOnShortcut ? shortcutSpeed * shortcutSpeed : topSpeed * topSpeed;

    int index = waypointTracker->UpcomingWaypointIndex() - 1; // the last waypoint that the bot has passed
    float distanceAhead = -Distance(pointAt(index), transform.Position());
    while (distanceAhead < viewDistance) {
        const Vector3 previousSection = pointAt(index) - pointAt(index - 1);
        const Vector3 nextSection = pointAt(index + 1) - pointAt(index);
        const float turn = Angle(Vector3{previousSection.x, 0, previousSection.z}, Vector3{nextSection.x, 0, nextSection.z}) * degreesToRadians;
        const float radius = (previousSection.Length() + nextSection.Length()) / 2 / std::max(turn, 0.001f);
        const float brakingDistance = std::max(distanceAhead - reactionDistance, 0.0f);
        safeSpeedSquared = std::min(safeSpeedSquared, cornering * pace * pace * radius + 2 * braking * brakingDistance);
        distanceAhead += nextSection.Length();
        ++index;
    }
    return std::sqrt(safeSpeedSquared) * 3.6f;
}

// Returns the player's entry in the ranking, or null if the race has no HUD.
PlayerPosition* AiCarContrtoller::FindPlayerPosition() {
    if (const auto knownPlayer = player.lock()) return knownPlayer.get();
    const GameHud_Training* hud = FindScreen<GameHud_Training>(ScreenName::GameHudTraining);
    if (!hud) return nullptr;
    for (const auto& racer : hud->playerPositions)
        if (racer->playerId == "0") player = racer;
    return player.lock().get();
}

// Returns how far the bot is ahead of another racer, in metres along the road. The result is negative if the bot is behind.
float AiCarContrtoller::LeadOver(const PlayerPosition& racer) const {
    const WaypointCircuit& circuit = *waypointTracker->circuit;
    const Vector3 position = racer.playerTransform->transform.Position();
    const int nearestIndex = circuit.GetNearestPointIndex(position);
    const Vector3 nearestPoint = circuit.GetCurrentPoint(nearestIndex);
    const Vector3 roadDirection = (circuit.GetNextPoint(nearestIndex) - nearestPoint).Normalized();
    float lead = waypointTracker->progressDistance - circuit.GetProgressDistance(nearestIndex) - Dot(position - nearestPoint, roadDirection);

    // Remove whole laps. The result is at most half a lap in either direction.
    const float lapLength = circuit.distances.back();
    lead -= lapLength * std::round(lead / lapLength);

    // If the ranking says the opposite, the two racers are more than half a lap apart.
    const bool isAhead = playerPos->currentRank < racer.currentRank;
    const bool isFarApart = std::abs(lead) > lapLength / 4;
    if (isFarApart && isAhead != (lead > 0)) lead += isAhead ? lapLength : -lapLength;
    return lead;
}

// Makes the bot a little slower if it is further ahead of the player than it should be, or a little faster if it isn't far enough ahead.
// The change is too small to be noticed.
void AiCarContrtoller::UserCarBasedAcceleration() {
    const PlayerPosition* playerPosition = FindPlayerPosition();
    if (!playerPosition || !playerPos || !playerPosition->playerTransform) return;

    constexpr float leadPerRace = 180;      // m; the wanted lead shrinks by this distance during a whole race
    constexpr float maxDistanceBehind = 45; // m
    const float lapCount = float(std::max(GameManager::instance->totalLap, 1));
    const float maxDistanceAhead = lapCount > 1 ? 60 : 20; // m
    const float raceProgress = waypointTracker->progressDistance / (waypointTracker->circuit->distances.back() * lapCount);
    const float wantedLead = Clamp((aheadUntil - raceProgress) * leadPerRace, -maxDistanceBehind, maxDistanceAhead);

    const float excessLead = LeadOver(*playerPosition) - wantedLead;
    const float growth = (excessLead - previousExcessLead) / paceUpdateInterval;
    previousExcessLead = excessLead;
    excessLeadGrowth = Lerp(excessLeadGrowth, growth, 0.2f);

    constexpr float changePerMetre = 0.001f;         // change of the pace per second, for each metre of excess lead
    constexpr float changePerMetrePerSecond = 0.01f; // change of the pace per second, for each m/s by which the excess lead grows
    constexpr float maxChange = 0.03f;               // per second
    const float slowdown = Clamp(changePerMetre * excessLead + changePerMetrePerSecond * excessLeadGrowth, -maxChange, maxChange);
    pace = Clamp(pace - paceUpdateInterval * slowdown, slowestPace, fastestPace);
}

} // namespace zento
