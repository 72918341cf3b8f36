/*
 * Picks a sound and forgets it again, while the owner creates the effect and plays it. A new
 * choice is only possible after Reset().
 */
#include "game/world/sounds/ImpactSound.h"

#include "engine/math/Random.h"
#include "game/core/audio/AudioManager.h"
#include "game/core/audio/SoundEffect.h"

namespace zento {

void ImpactSound::ChooseNext() {
    const AudioManager* audio = AudioManager::Instance();
    if (nextSound || sounds.empty() || !audio) return;
    const SoundType type = sounds[size_t(Random::Range(0, int(sounds.size())))];
    nextSound = audio->ambientGrp.GetAudioDataFor(type);
}

void ImpactSound::Stop() {
    // The effect must be stopped before Reset() drops the reference to it.
    if (effect) effect->StopSource();
    Reset();
}

void ImpactSound::Reset() {
    effect = nullptr;
    nextSound = nullptr;
}

} // namespace zento
