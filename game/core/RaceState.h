#pragma once
#include <cstdint>

// The numbers of these enumerations are saved on the device and sent to the backend, so they must not change.
namespace zento {

enum class GameMode : int {
    QUICKRACE = 0,
    TOURNAMENTS = 1,
    PRIVATERACE = 2,
    MYTOURNAMENTS = 3,
    SINGLERACE = 4, // all single-player races; GameManager::singlePlayerMode says which kind
    BATTLERACE = 5,
    ELIMINATION = 6,
};

enum class SinglePlayerMode : int { Training = 0, FreeRoam = 1, Story = 2 };

enum class GameStatus : uint8_t {
    None = 0,              // no race
    AssetsDownloading = 1, // the race scene is loading
    Intro = 2,
    RaceCountDown = 3,
    Race = 4,
    Recovery = 5,         // the local player's car is being respawned
    Result = 6,           // the local player's race is over; the result is shown, or follows in a few seconds
    WaitingForResult = 7, // the local player has finished a multiplayer race before other players
    MultiplayerInGameReconnecting = 8,
    GamePause = 9, // only in single-player races
};

enum class PowerUpType : int {
    None = 0,
    Boost = 1,
    Drag = 2,
    Changer = 3,
    Ramp = 4,
    Bomb = 5,
    Key = 6,
    Box = 7,
    Charge = 8,
    Repair = 9,
    Teleport = 10,
    ZC = 11,
    Code = 12,
    QP = 13,
};

enum class PlatformTypeEnum : uint8_t { Editor = 0, Android = 1, IOS = 2, Windows = 3, MacOS = 4, Web = 5 };

} // namespace zento
