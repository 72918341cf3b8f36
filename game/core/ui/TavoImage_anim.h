#pragma once
#include "game/Game.h"

namespace zento {

// Moves the picture of a character to its place and fades it in.
class TavoImage_anim : public Component {
public:
    void GirlAnimation();
    void FirstFrame() override { GirlAnimation(); }
    void Describe(Fields& fields) override;

private:
    Ref<UiRect> girlImage;
};

} // namespace zento
