/*
 * Creates a set of particle effects under a screen on first use, plays one of them at a time of
 * the caller's choosing, and destroys the set at the end. Celebration holds the container and
 * passes each request on to it. The container's routine keeps isSpinVictoryParticlePlay true until
 * the particles have finished, and Celebration::IsPlaying reads that flag.
 */
#include "game/rewards/SpinVictory_container.h"

#include "engine/ui/UiParticles.h"

#include <algorithm>

namespace zento {

static const RegisterComponent<SpinVictory_container> spinVictory("SpinVictory_container");

// Without a template the result is null, and Celebration::Play then shows nothing.
SpinVictory_container* SpinVictory_container::Create(const Asset<Template>& effectsTemplate, SceneObject& screen) {
    SceneObject* effects = effectsTemplate ? effectsTemplate->Instantiate(&screen) : nullptr;
    return effects ? effects->Get<SpinVictory_container>() : nullptr;
}

void SpinVictory_container::Play(int kind) {
    const Ref<SceneObject>& effect = kind == 1 ? SpinVictory_Particle_GO : kind == 2 ? SpinVictory_Particle_2_GO : SpinVictory_Particle_3_GO;
    // An effect that is not set starts no routine, so the flag stays as it is.
    if (effect) StartRoutine(PlayUntilFinished(effect));
}

Routine SpinVictory_container::PlayUntilFinished(Ref<SceneObject> effect) {
    isSpinVictoryParticlePlay = true;
    effect->SetActive(true);
    const std::vector<UiParticles*> particleSystems = effect->GetAllInChildren<UiParticles>();
    for (UiParticles* particles : particleSystems) particles->object.SetActive(true);
    const auto isFinished = [particleSystems] {
        // An effect without particle systems counts as finished at the first check, because
        // none_of is true for an empty list.
        return std::ranges::none_of(particleSystems, [](const UiParticles* particles) { return particles->IsRunning(); });
    };
    co_await Until(isFinished);
    effect->SetActive(false);
    isSpinVictoryParticlePlay = false;
}

void SpinVictory_container::Describe(Fields& fields) {
    Component::Describe(fields);
    fields("SpinVictory_Particle_GO", SpinVictory_Particle_GO)("SpinVictory_Particle_2_GO", SpinVictory_Particle_2_GO);
    fields("SpinVictory_Particle_3_GO", SpinVictory_Particle_3_GO);
}

void Celebration::Play(const Asset<Template>& effectsTemplate, SceneObject& screen, int kind) {
    if (!effects) effects = SpinVictory_container::Create(effectsTemplate, screen);
    if (effects) effects->Play(kind);
}

void Celebration::End() {
    // The member is emptied before the destruction, so IsPlaying is false at once and a second End
    // does nothing.
    const Ref<SpinVictory_container> oldEffects = std::exchange(effects, {});
    if (oldEffects) World::Destroy(&oldEffects->object);
}

} // namespace zento
