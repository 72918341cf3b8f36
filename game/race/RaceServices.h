#pragma once
#include "game/core/ui/Screen_Base.h"

// What the other subsystems call of races against others, before these are there.
namespace zento {

// The screen of a race against others, under ScreenName::GameHudMultiplayer.
class GameHUD_Multiplayer : public Screen_Base {
public:
    int playerRank = 0;
    virtual void ResetToNormalSize() {}
};

} // namespace zento
