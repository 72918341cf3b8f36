#pragma once
#include "engine/time/Tween.h"
#include "game/core/ui/CustomButtonNormal.h"

namespace zento {

// A button that shrinks while it is pressed.
class CustomButton : public CustomButtonNormal {
public:
    Ref<UiRect> rectTransMain; // the part that shrinks; if null, the whole button

    void OnPointerDown(PointerEvent& event) override;
    void OnPointerUp(PointerEvent& event) override;
    void OnPointerExit(PointerEvent& event) override;
    void Created() override;
    void Deactivated() override;
    void Describe(Fields& fields) override;

private:
    Tween press; // the animation of the size
};

} // namespace zento
