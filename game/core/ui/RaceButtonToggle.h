#pragma once
#include "engine/time/Tween.h"
#include "engine/ui/Sprite.h"
#include "game/Game.h"

namespace zento {

// The look of the toggles that choose a race mode.
class RaceButtonToggle : public Component {
public:
    void OnToggleSelected(bool isOn);
    void Describe(Fields& fields) override;

private:
    Asset<Sprite> selectedImg;
    Ref<Picture> tglImg, tglIconImg;
    Tween fade;
};

} // namespace zento
