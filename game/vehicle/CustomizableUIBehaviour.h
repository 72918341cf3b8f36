#pragma once
#include "engine/ui/UiGroup.h"
#include "engine/ui/UiRect.h"
#include "game/Game.h"
#include "game/vehicle/UIRectData.h"

namespace zento {

Rect WorldRect(const UiRect& rect);

// A control of the race that a player may place as they like, in the race and on the edit screen.
class CustomizableUIBehaviour : public Component {
public:
    struct ParentChange {
        int inputType = 0; // TouchControls
        Ref<SceneObject> parentTrans;
        void Describe(Fields& fields) { fields("inputType", inputType)("parentTrans", parentTrans); }
    };
    int controlBtnId = 0;                    // the key of its rectangle
    Ref<UiRect> panelRect;                   // it stays inside
    std::vector<ParentChange> parentChanger; // where it hangs in each layout; its own parent when none

    void OnInputTypeChange(int mode, const UIRectData& data);
    void KeepInPanel();
    UiRect& Area() const { return *UiRect::On(object); }
    UiGroup& Group() const;
    void Describe(Fields& fields) override;
};

} // namespace zento
