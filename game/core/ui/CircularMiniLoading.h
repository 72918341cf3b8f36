#pragma once
#include "engine/time/Tween.h"
#include "game/Game.h"

namespace zento {

// A spinner that turns while its object is active.
class CircularMiniLoading : public Component {
public:
    void Activated() override;
    void Deactivated() override;
    void Describe(Fields& fields) override;

private:
    std::vector<Ref<Picture>> miniLoadingBar_Image;
    Sequence sq;
};

} // namespace zento
