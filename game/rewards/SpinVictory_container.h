#pragma once
#include "engine/object/Template.h"
#include "engine/time/Routine.h"
#include "game/Game.h"

namespace zento {

// Contains three particle effects that celebrate something the player has won. Screens use it through the class Celebration below.
class SpinVictory_container : public Component {
public:
    bool isSpinVictoryParticlePlay = false; // true while an effect plays

    static SpinVictory_container* Create(const Asset<Template>& effectsTemplate, SceneObject& screen);
    void Play(int kind); // 1 and 2 play the first and second effect; any other number plays the third
    void Describe(Fields& fields) override;

private:
    Routine PlayUntilFinished(Ref<SceneObject> effect);

    Ref<SceneObject> SpinVictory_Particle_GO, SpinVictory_Particle_2_GO, SpinVictory_Particle_3_GO;
};

// Creates the particle effects when a screen needs them, and destroys them afterwards.
class Celebration {
public:
    void Play(const Asset<Template>& effectsTemplate, SceneObject& screen, int kind); // for `kind`, see SpinVictory_container::Play
    void End();
    bool IsPlaying() const { return effects && effects->isSpinVictoryParticlePlay; }

private:
    Ref<SpinVictory_container> effects;
};

} // namespace zento
