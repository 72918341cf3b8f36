#pragma once
#include "game/core/audio/BGMGroupMixer.h"

namespace zento {

// What plays fades out first.
void ChangeMusic(BgmPlayOrder order, SoundType type, float fadeSeconds = 2.5f);

} // namespace zento
