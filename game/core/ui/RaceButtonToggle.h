#pragma once
#include "engine/time/Tween.h"
#include "engine/ui/Sprite.h"
#include "game/Game.h"

namespace zento {

// Shows whether the toggle of a race mode is selected.
class RaceButtonToggle : public Component {
public:
    void OnToggleSelected(bool isOn);
    void Describe(Fields& fields) override;

private:
    Asset<Sprite> selectedImg; // replaces the icon while the toggle is selected
    Ref<Picture> tglImg;       // fades out when the toggle is selected
    Ref<Picture> tglIconImg;
    Tween fade;
};

} // namespace zento
