#pragma once
#include "engine/time/Tween.h"
#include "game/core/ui/CustomButtonNormal.h"

namespace zento {

// Gives way when it is pressed.
class CustomButton : public CustomButtonNormal {
public:
    Ref<UiRect> rectTransMain; // what scales; its own when none

    void OnPointerDown(PointerEvent& event) override;
    void OnPointerUp(PointerEvent& event) override;
    void OnPointerExit(PointerEvent& event) override;
    void Created() override;
    void Deactivated() override;
    void Describe(Fields& fields) override;

private:
    Tween press;
};

} // namespace zento
