#pragma once
#include "engine/ui/Ui.h"
#include "game/core/audio/AudioManager.h"

namespace zento {

// Plays the sound only if the player has just clicked. Use this for choices that the game can also make itself, for example when a screen opens. Such a
// choice is silent, because the click that has opened the screen already had a sound.
inline void PlayClickSound(SoundType type) {
    if (Ui::IsHandlingClick()) PlaySfx(type);
}

} // namespace zento
