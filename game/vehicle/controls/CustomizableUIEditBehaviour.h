#pragma once
#include "engine/time/Tween.h"
#include "engine/ui/PointerEvents.h"
#include "game/vehicle/controls/CustomizableUIBehaviour.h"

namespace zento {

class CustomizableUIScreen;

// A touch control on CustomizableUIScreen, where the player drags it to a new position.
class CustomizableUIEditBehaviour : public Component, public PressListener, public DragListener {
public:
    Ref<CustomizableUIScreen> handler;
    std::shared_ptr<UIRectData> uIRectData; // the control's entry in the layout that is being edited
    Ref<SceneObject> hitAreaVisualGO;
    Ref<Picture> highlightImg;
    Colour highlightClr;
    Vector2 DefaultSize{1, 1}, DefaultPosition;
    Vector3 cacheLastStartPos;     // last local position at which the control didn't overlap anything
    float cacheLastScaleValue = 1; // last scale at which the control didn't overlap anything

    CustomizableUIBehaviour& Control() const { return *object.Get<CustomizableUIBehaviour>(); }
    void ShowInLayout(int mode, std::shared_ptr<UIRectData> data);
    void ResetToDefaults();
    void SaveToLayout() const;
    void AcceptPosition(); // moves the control into its panel and stores the position as cacheLastStartPos
    void SetHighlighted(bool isHighlighted);
    void ToggleHitArea(bool isShown);
    void BlinkHitArea();

    void OnDragPossible(PointerEvent& event) override;
    void OnDrag(PointerEvent& event) override;
    void OnEndDrag(PointerEvent& event) override;
    void OnPointerUp(PointerEvent& event) override;
    bool DragsAtOnce() const override { return true; }

    void Created() override;
    void Describe(Fields& fields) override;

private:
    Colour defaultClr = Colour::Clear();
    Sequence blink;
};

} // namespace zento
