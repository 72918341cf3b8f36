/*
 * Adds the frame time to three separate timers and runs an action when its timer is due; the ranks
 * go before the rows, so a frame that updates both has the new ranks ready.
 */
#include "game/race/hud/RaceIntervals.h"

#include "engine/time/Time.h"
#include "game/core/GameManager.h"
#include "game/race/MissionsTrackingScript.h"

namespace zento {

void RaceIntervals::Update(const std::function<int()>& updateRanks, const Action& updateRows, const Action& updateMiniMap) {
    const GameManager& game = *GameManager::instance;
    constexpr float startTime = 0.5f; // seconds; the ranks change all the time while the cars start, so update them in each frame
    const bool isStart = game.overallTime < startTime;

    playerRankingInterval += Time::Delta();
    if (isStart || playerRankingInterval >= game.sortingRefreshRate) {
        const int localRank = updateRanks();
        // Saved before the reset, because the mission needs the real time since the last update: a
        // single frame during the start, otherwise at least the refresh interval.
        const float secondsAtRank = playerRankingInterval;
        playerRankingInterval = 0;
        if (const auto missions = MissionsTrackingScript::instance) missions->CheckAndTrack_MaintainPosition_MissionData(localRank, secondsAtRank);
    }

    transitionCheckInterval += Time::Delta();
    const bool areRowsDue = transitionCheckInterval >= maxTransitionCheckInterval;
    if (areRowsDue) transitionCheckInterval = 0;
    if (areRowsDue || isStart) updateRows();

    miniMapInterval += Time::Delta();
    // At 30 frames per second the timer reaches 0.033 and then 0.067, so the minimap is updated in
    // every second frame.
    if (miniMapInterval >= maxMiniMapInterval) {
        miniMapInterval = 0;
        updateMiniMap();
    }
}

} // namespace zento
