#pragma once
#include "game/core/ui/CustomUISelectable.h"

namespace zento {

class CustomButtonNormal : public CustomUISelectable {
public:
    bool isButtonSelectable = false; // a click latches the selected look
    Ref<Button> button;
    Event<> onClick;

    void OnGlobalCoolDownAction(bool isFree) override;
    void SetInteractable(bool interactable) override;
    void Created() override;
    void Activated() override;
    virtual void OnClick();
    void Describe(Fields& fields) override;
};

} // namespace zento
