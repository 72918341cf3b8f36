/*
 * Instantiates a victory template under a screen and runs one of its effects as a routine: switch
 * the effect on, wait until no particle shower in it runs, switch it off. The flag
 * isSpinVictoryParticlePlay goes up at the start of that routine and down at its end, and
 * IsPlaying reads it. Celebration makes the container at the first Play, keeps it for later ones,
 * and destroys it in End.
 */
#include "game/economy/SpinVictory_container.h"

#include "engine/ui/UiParticles.h"

#include <algorithm>

namespace zento {

static const RegisterComponent<SpinVictory_container> spinVictory("SpinVictory_container");

SpinVictory_container* SpinVictory_container::Create(const Asset<Template>& victory, SceneObject& screen) {
    SceneObject* made = victory ? victory->Instantiate(&screen) : nullptr;
    return made ? made->Get<SpinVictory_container>() : nullptr;
}

void SpinVictory_container::Play(int kind) {
    const Ref<SceneObject>& effect = kind == 1 ? SpinVictory_Particle_GO : kind == 2 ? SpinVictory_Particle_2_GO : SpinVictory_Particle_3_GO;
    if (effect) StartRoutine(Celebrate(effect));
}

Routine SpinVictory_container::Celebrate(Ref<SceneObject> effect) {
    isSpinVictoryParticlePlay = true;
    effect->SetActive(true);
    const std::vector<UiParticles*> showers = effect->GetAllInChildren<UiParticles>();
    for (UiParticles* shower : showers) shower->object.SetActive(true);
    // The routine waits on its own copy of the list. An effect without showers is over at once, as
    // none_of is true for an empty list.
    const auto isOver = [showers] { return std::ranges::none_of(showers, [](const UiParticles* shower) { return shower->IsRunning(); }); };
    co_await Until(isOver);
    effect->SetActive(false);
    isSpinVictoryParticlePlay = false;
}

void SpinVictory_container::Describe(Fields& fields) {
    Component::Describe(fields);
    fields("SpinVictory_Particle_GO", SpinVictory_Particle_GO)("SpinVictory_Particle_2_GO", SpinVictory_Particle_2_GO);
    fields("SpinVictory_Particle_3_GO", SpinVictory_Particle_3_GO);
}

void Celebration::Play(const Asset<Template>& victory, SceneObject& screen, int kind) {
    if (!shown) shown = SpinVictory_container::Create(victory, screen);
    if (shown) shown->Play(kind);
}

void Celebration::End() {
    // The reference is emptied first, so a second End does nothing.
    if (shown) World::Destroy(&std::exchange(shown, {})->object);
}

} // namespace zento
