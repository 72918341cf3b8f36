#pragma once
#include "game/core/ui/CustomUISelectable.h"

namespace zento {

// A button. Add listeners to `onClick`.
class CustomButtonNormal : public CustomUISelectable {
public:
    bool isButtonSelectable = false; // true if the button keeps its look after a click until it is shown again
    Ref<Button> button;              // if null, the Button on the same object is used
    Event<> onClick;

    void OnGlobalCoolDownAction(bool isFree) override;
    void SetInteractable(bool interactable) override;
    void Created() override;
    void Activated() override;
    virtual void OnClick();
    void Describe(Fields& fields) override;
};

} // namespace zento
