/*
 * Takes an impact sound from chosen data to a source in use and back to neither, ready for the
 * next choice.
 */
#include "game/world/ImpactSound.h"

#include "engine/math/Random.h"
#include "game/core/audio/AudioManager.h"
#include "game/core/audio/SoundEffect.h"

namespace zento {

void ImpactSound::Choose() {
    const AudioManager* audio = AudioManager::Instance();
    // The upper end is left out: three sounds give index 0 to 2.
    if (!data && !sounds.empty() && audio) data = audio->ambientGrp.GetAudioDataFor(sounds[size_t(Random::Range(0, int(sounds.size())))]);
}

void ImpactSound::Stop() {
    if (fx) fx->StopSource();
    Forget();
}

void ImpactSound::Forget() {
    fx = nullptr;
    data = nullptr;
}

} // namespace zento
