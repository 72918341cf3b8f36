#pragma once
#include "engine/object/Template.h"
#include "engine/time/Routine.h"
#include "game/Game.h"

namespace zento {

// A celebration over a screen, made when there is something to celebrate. It knows three kinds, each an object with
// UiParticles, which goes inactive when it is over.
class SpinVictory_container : public Component {
public:
    bool isSpinVictoryParticlePlay = false;

    static SpinVictory_container* Create(const Asset<Template>& victory, SceneObject& screen);
    void Play(int kind); // 1, 2, or any other
    void Describe(Fields& fields) override;

private:
    Routine Celebrate(Ref<SceneObject> effect);

    Ref<SceneObject> SpinVictory_Particle_GO, SpinVictory_Particle_2_GO, SpinVictory_Particle_3_GO;
};

// The celebration that a screen shows now. It takes it away when it plays no more.
class Celebration {
public:
    void Play(const Asset<Template>& victory, SceneObject& screen, int kind); // beside what plays already
    void End();
    bool IsPlaying() const { return shown && shown->isSpinVictoryParticlePlay; }

private:
    Ref<SpinVictory_container> shown;
};

} // namespace zento
