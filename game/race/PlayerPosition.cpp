#include "game/race/PlayerPosition.h"

#include "game/core/GameManager.h"
#include "game/multiplayer/MultiplayerPlayersController.h"
#include "game/multiplayer/MySocketManager.h"

namespace zento {

void PlayerPosition::CheckAndUpdateEmojiCheckPoint() const {
    MultiplayerPlayersController* players = MultiplayerPlayersController::instance;
    if (!players) return;
    constexpr int nobody = -1;
    const int watched = players->spectatingPlayersJoinOrder;
    const bool isLocal = GameManager::instance->Is_Multiplayer && MySocketManager::instance && watched == nobody &&
                         playerJoinOrder == MySocketManager::instance->player_JoinOrder;
    if (isLocal || playerJoinOrder == watched) players->UpdateEmojiCheckPointTransform(checkPointIndex);
}

} // namespace zento
