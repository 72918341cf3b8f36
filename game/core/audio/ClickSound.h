#pragma once
#include "engine/ui/Ui.h"
#include "game/core/audio/AudioManager.h"

namespace zento {

// The sound of what the player chooses. What the game itself chooses, when a screen opens, is silent: the click that led there was heard.
inline void PlayClickSound(SoundType type) {
    if (Ui::IsHandlingClick()) PlaySfx(type);
}

} // namespace zento
