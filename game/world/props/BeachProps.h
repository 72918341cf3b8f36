#pragma once
#include "game/Game.h"

namespace zento {

// Arranges the props on a beach. There are several layouts, and the race server chooses one for each race.
class BeachProps : public Component {
public:
    std::vector<Ref<SceneObject>> slots; // the layouts; the children of a layout mark the positions of the props, in the order of `props`
    std::vector<Ref<SceneObject>> props;
    int slotIndex = 0; // index of the chosen layout

    void FirstFrame() override;
    void Describe(Fields& fields) override;
};

} // namespace zento
