#pragma once
#include "game/vehicle/controls/CustomizableUIBehaviour.h"

namespace zento {

// Shows the touch controls of a race in the player's own layout. There is one layout for steering with buttons and one for tilting the device.
class CustomizableInputUIHandler : public Component {
public:
    std::vector<Ref<CustomizableUIBehaviour>> customizableUIs;
    Ref<SceneObject> inputLayoutBtns, inputLayoutGyro;
    int inputType = -1; // TouchControls value of the shown layout; -1 before the first one is shown

    void ApplyInputChange(); // shows the layout for the steering mode that is chosen in the settings
    void FirstFrame() override;
    void Describe(Fields& fields) override;

private:
    UIRectDataInputUtiltity layouts;
};

} // namespace zento
