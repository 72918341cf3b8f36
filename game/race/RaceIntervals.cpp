/*
 * Runs three timers, for ranking, rows and map, and calls back when one reaches its interval. At
 * the start of the race, ranking and rows are due in every frame.
 */
#include "game/race/RaceIntervals.h"

#include "engine/time/Time.h"
#include "game/core/GameManager.h"
#include "game/race/MissionsTrackingScript.h"

namespace zento {

static bool IsDue(float& sinceLast, float interval) {
    sinceLast += Time::Delta();
    if (sinceLast < interval) return false;
    sinceLast = 0;
    return true;
}

void RaceIntervals::Update(const std::function<int()>& rankPlayers, const Action& showPlaces, const Action& showMap) {
    const GameManager& game = *GameManager::instance;
    constexpr float start = 0.5f; // s in which places change all the time
    const bool isStart = game.overallTime < start;
    playerRankingInterval += Time::Delta();
    if (isStart || playerRankingInterval >= game.sortingRefreshRate) {
        const int place = rankPlayers();
        // Reads the time since the last ranking and restarts the timer in one step.
        const float heldFor = std::exchange(playerRankingInterval, 0.0f);
        if (const auto missions = MissionsTrackingScript::instance) missions->CheckAndTrack_MaintainPosition_MissionData(place, heldFor);
    }
    // IsDue stands on the left so that its timer also advances during the start; on the right, ||
    // would skip it.
    if (IsDue(transitionCheckInterval, maxTransitionCheckInterval) || isStart) showPlaces();
    if (IsDue(miniMapInterval, maxMiniMapInterval)) showMap();
}

} // namespace zento
