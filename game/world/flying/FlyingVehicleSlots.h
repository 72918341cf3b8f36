#pragma once
#include "game/Game.h"

// Start and end points of the blimp and the hot-air balloon over a track. FlyingVehicleController chooses one index at random and uses it in
// all of these lists.
namespace zento {

class BlimpSlotReference : public Component {
public:
    std::vector<Ref<SceneObject>> blimpStartPos, blimpEndPos;
    void Describe(Fields& fields) override;
};

class AirBallonSlotReference : public Component {
public:
    std::vector<Ref<SceneObject>> airBallonStartPos, airBallonEndPos;
    void Describe(Fields& fields) override;
};

} // namespace zento
