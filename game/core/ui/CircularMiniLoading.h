#pragma once
#include "engine/time/Tween.h"
#include "game/Game.h"

namespace zento {

// A loading spinner: dots in a circle that light up one after the other. It runs while its object is active.
class CircularMiniLoading : public Component {
public:
    void Activated() override;
    void Deactivated() override;
    void Describe(Fields& fields) override;

private:
    std::vector<Ref<Picture>> miniLoadingBar_Image; // the dots, in the order in which they light up
    Sequence sq;
};

} // namespace zento
