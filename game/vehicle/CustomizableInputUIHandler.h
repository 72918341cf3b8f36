#pragma once
#include "game/vehicle/CustomizableUIBehaviour.h"

namespace zento {

// Shows the race's controls in the layout that goes with the way of steering, where the player has put them.
class CustomizableInputUIHandler : public Component {
public:
    std::vector<Ref<CustomizableUIBehaviour>> customizableUIs;
    Ref<SceneObject> inputLayoutBtns, inputLayoutGyro;
    int inputType = -1; // TouchControls; -1 until it is applied

    void ApplyInputChange();
    void FirstFrame() override;
    void Describe(Fields& fields) override;

private:
    UIRectDataInputUtiltity layouts;
};

} // namespace zento
