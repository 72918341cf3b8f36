#pragma once
#include "game/Game.h"

// Where the vehicles over a track begin, and where they drift to: a pair of each is chosen by chance.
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
