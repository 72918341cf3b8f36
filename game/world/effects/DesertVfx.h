#pragma once
#include "engine/object/Template.h"
#include "game/Game.h"

namespace zento {

// Shows a sandstorm on the road and a tornado beside it, on the first three desert tracks. Each of them appears in about half of
// the races.
class DesertVfx : public Component {
public:
    std::vector<Ref<SceneObject>> t1SandStorm, t2SandStorm, t3SandStorm; // possible positions on each track; one of them is chosen at random
    Ref<SceneObject> t1Tornado, t2Tornado, t3Tornado;                    // the position on each track
    Asset<Template> SandStorm, Tornado;

    // The tornado moves around its position. The world axes don't match the letters in these names.
    float amplitudeX = 10; // metres along the world's z axis
    float omegaX = 1;      // angular frequency of the movement along the world's z axis, in radians per second
    float amplitudeY = 5;  // metres along the world's x axis
    float omegaZ = 5;      // angular frequency of the movement along the world's x axis, in radians per second

    Ref<SceneObject> TornadoObj; // null if there is no tornado in this race
    float tornadoScale = 1;

    void Describe(Fields& fields) override;
    void FirstFrame() override;
    void Frame() override;

private:
    void SpawnStorms(const std::vector<Ref<SceneObject>>& sandStormSlots, const Ref<SceneObject>& tornadoSlot);

    float index = 0; // seconds since the tornado appeared
    Vector3 _startPosition;
};

} // namespace zento
