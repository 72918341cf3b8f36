/*
 * Passes a racer's checkpoint on to the controller of the emojis, but only for the one racer that
 * the camera shows.
 */
#include "game/race/PlayerPosition.h"

#include "game/core/GameManager.h"
#include "game/multiplayer/MultiplayerPlayersController.h"
#include "game/multiplayer/MySocketManager.h"

namespace zento {

void PlayerPosition::CheckAndUpdateEmojiCheckPoint() const {
    MultiplayerPlayersController* players = MultiplayerPlayersController::instance;
    if (!players) return;
    constexpr int nobody = -1;
    const int spectatedJoinOrder = players->spectatingPlayersJoinOrder;
    const MySocketManager* socket = GameManager::instance->Is_Multiplayer ? MySocketManager::instance.Get() : nullptr;
    const bool isLocalPlayer = socket && playerJoinOrder == socket->player_JoinOrder;
    // While nobody is spectated (-1) the local racer counts, and it is recognised through the
    // socket. Without multiplayer there is no socket, so nothing is moved.
    const bool isFollowedByCamera = spectatedJoinOrder == nobody ? isLocalPlayer : playerJoinOrder == spectatedJoinOrder;
    if (isFollowedByCamera) players->UpdateEmojiCheckPointTransform(checkPointIndex);
}

} // namespace zento
