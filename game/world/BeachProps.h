#pragma once
#include "game/Game.h"

namespace zento {

// Lays the things of a beach out in one of several ways, which the race server chooses.
class BeachProps : public Component {
public:
    std::vector<Ref<SceneObject>> slots; // a layout each; its children are the places of the things
    std::vector<Ref<SceneObject>> props;
    int slotIndex = 0;
    void FirstFrame() override;
    void Describe(Fields& fields) override;
};

} // namespace zento
