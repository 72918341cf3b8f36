/*
 * Adapts SoundEffect to music: stopping drops the completion actions first, and starting waits out
 * a pause.
 */
#include "game/core/audio/SoundEffectBGM.h"

namespace zento {

static const RegisterComponent<SoundEffectBGM> soundEffectBGM("SoundEffectBGM");

void SoundEffectBGM::StopSource() {
    mOnLocalAction = nullptr;
    mOnGlobalAction = nullptr;
    SoundEffect::StopSource();
}

Routine SoundEffectBGM::StartPlaying() {
    // While paused, SoundEffect::StartPlaying() would reset the source instead of playing.
    if (musicPaused) co_await Until([this] { return !musicPaused; });
    co_await SoundEffect::StartPlaying();
}

} // namespace zento
