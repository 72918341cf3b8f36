#pragma once
#include "game/Game.h"

namespace zento {

// Lets the picture of a character come in.
class TavoImage_anim : public Component {
public:
    void GirlAnimation();
    void FirstFrame() override { GirlAnimation(); }
    void Describe(Fields& fields) override;

private:
    Ref<UiRect> girlImage;
};

} // namespace zento
