#pragma once
#include "engine/object/Template.h"
#include "game/Game.h"

namespace zento {

// A sandstorm on the road and a tornado beside it, each in every other race on the first three tracks of the desert.
class DesertVfx : public Component {
public:
    std::vector<Ref<SceneObject>> t1SandStorm, t2SandStorm, t3SandStorm; // places on each track
    Ref<SceneObject> t1Tornado, t2Tornado, t3Tornado;
    Asset<Template> SandStorm, Tornado;
    float amplitudeX = 10, amplitudeY = 5; // m that the tornado wanders along z and along x
    float omegaX = 1, omegaZ = 5;          // radians a second of the same

    Ref<SceneObject> TornadoObj;
    float tornadoScale = 1;

    void Describe(Fields& fields) override;
    void FirstFrame() override;
    void Frame() override;

private:
    float index = 0; // s that the tornado has wandered
    Vector3 _startPosition;
};

} // namespace zento
