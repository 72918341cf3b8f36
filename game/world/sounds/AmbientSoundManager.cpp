/*
 * Starts one random sound when the player's car enters the trigger, and stops it when the car
 * leaves or the component is destroyed. While `fx` is set, a further entry starts nothing.
 */
#include "game/world/sounds/AmbientSoundManager.h"

#include "engine/math/Random.h"
#include "engine/physics/Collider.h"
#include "game/core/audio/AudioManager.h"
#include "game/core/audio/SoundEffect.h"

namespace zento {

static const RegisterComponent<AmbientSoundManager> ambientSoundManager("AmbientSoundManager");

void AmbientSoundManager::Describe(Fields& fields) {
    Component::Describe(fields);
    fields("sound", sound);
}

void AmbientSoundManager::TriggerEntered(Collider& other) {
    AudioManager* audio = AudioManager::Instance();
    if (other.object.tag != "Player" || fx || sound.empty() || !audio) return;
    const SoundType chosenSound = sound[size_t(Random::Range(0, int(sound.size())))];
    fx = audio->ambientGrp.GetSoundEffectFor(chosenSound, object);
    if (!fx) return;
    // The callback uses `this`, so it is bound to the lifetime of the component.
    const auto onFinished = WhileAlive(this, [this](SoundEffect&) { fx = nullptr; });
    fx->Play(onFinished);
}

void AmbientSoundManager::TriggerLeft(Collider& other) {
    if (other.object.tag == "Player") Stop();
}

void AmbientSoundManager::Stop() {
    // This leaves `fx` set; the callback given to Play() is what clears it.
    if (fx) fx->StopSource();
}

} // namespace zento
