/*
 * Parses the saved layouts once, in FirstFrame, and then applies the one for the chosen steering
 * mode to the listed controls. ApplyInputChange is also offered as an operation, so it can run
 * again after the setting changes; it depends on the layouts that FirstFrame has parsed.
 */
#include "game/vehicle/controls/CustomizableInputUIHandler.h"

#include "engine/ui/Ui.h"
#include "game/core/GameDataManager.h"

namespace zento {

static const RegisterComponent<CustomizableInputUIHandler> customizableInputUIHandler("CustomizableInputUIHandler");

void CustomizableInputUIHandler::Describe(Fields& fields) {
    Component::Describe(fields);
    fields("customizableUIs", customizableUIs)("inputLayoutBtns", inputLayoutBtns)("inputLayoutGyro", inputLayoutGyro);
    fields.Operation("ApplyInputChange", &CustomizableInputUIHandler::ApplyInputChange, this);
}

void CustomizableInputUIHandler::FirstFrame() {
    std::vector<int> ids;
    for (const auto& control : customizableUIs) ids.push_back(control->controlBtnId);
    const GameDataManager* data = GameDataManager::instance;
    layouts = UIRectDataInputUtiltity::Parse(data ? data->userSettings->customUIRectPosDatas : "", ids);
    Ui::LayOutNow(object); // the controls need the final size of their panel, so that they stay inside it
    ApplyInputChange();
}

void CustomizableInputUIHandler::ApplyInputChange() {
    const GameDataManager* data = GameDataManager::instance;
    const int newInputType = int(data ? data->userSettings->touchControls : TouchControls::BUTTON);
    // An unchanged mode is skipped, so the controls aren't placed again. With no layouts,
    // inputType keeps its old value, and a later call can still apply the mode.
    if (inputType == newInputType || layouts.uIRectDataInputModes.empty()) return;
    inputType = newInputType;
    if (inputLayoutBtns) inputLayoutBtns->SetActive(inputType == int(TouchControls::BUTTON));
    if (inputLayoutGyro) inputLayoutGyro->SetActive(inputType == int(TouchControls::TILT));
    // A control without an entry for this mode keeps its present place, size and opacity.
    for (const auto& control : customizableUIs)
        if (const auto rect = layouts.Find(inputType, control->controlBtnId)) control->OnInputTypeChange(inputType, *rect);
}

} // namespace zento
