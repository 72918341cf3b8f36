#pragma once
#include <cstdint>

// Their numbers are stored, sent and compared.
namespace zento {

enum class GameMode : int {
    QUICKRACE = 0,
    TOURNAMENTS = 1,
    PRIVATERACE = 2,
    MYTOURNAMENTS = 3,
    SINGLERACE = 4, // training, free roam or story, as `singlePlayerMode` says
    BATTLERACE = 5,
    ELIMINATION = 6,
};

enum class SinglePlayerMode : int { Training = 0, FreeRoam = 1, Story = 2 };

enum class GameStatus : uint8_t {
    None = 0, // outside a race
    AssetsDownloading = 1,
    Intro = 2,
    RaceCountDown = 3,
    Race = 4,
    Recovery = 5, // the local car is being put back onto the track
    Result = 6,
    WaitingForResult = 7,
    MultiplayerInGameReconnecting = 8,
    GamePause = 9, // of a single-player race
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
