#pragma once
#include "engine/ui/UiGroup.h"
#include "engine/ui/UiRect.h"
#include "game/Game.h"
#include "game/vehicle/controls/UIRectData.h"

namespace zento {

Rect WorldRect(const UiRect& rect); // the area of a UI element in world coordinates

// A touch control that players can move and resize. It is used in the race and on CustomizableUIScreen.
class CustomizableUIBehaviour : public Component {
public:
    struct ParentChange {
        int inputType = 0; // TouchControls value of the layout
        Ref<SceneObject> parentTrans;
        void Describe(Fields& fields) { fields("inputType", inputType)("parentTrans", parentTrans); }
    };
    int controlBtnId = 0;                    // identifies the control in the saved layouts
    Ref<UiRect> panelRect;                   // the control stays inside this panel; null for no limit
    std::vector<ParentChange> parentChanger; // the control's parent object in each layout

    void OnInputTypeChange(int mode, const UIRectData& data); // shows the control in the layout for this TouchControls value
    void KeepInPanel();
    UiRect& Area() const { return *UiRect::On(object); }
    UiGroup& Group() const; // for the control's opacity; added if necessary
    void Describe(Fields& fields) override;
};

} // namespace zento
