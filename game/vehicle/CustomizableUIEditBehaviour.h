#pragma once
#include "engine/time/Tween.h"
#include "engine/ui/PointerEvents.h"
#include "game/vehicle/CustomizableUIBehaviour.h"

namespace zento {

class CustomizableUIScreen;

// A control on the edit screen, to be dragged about.
class CustomizableUIEditBehaviour : public Component, public PressListener, public DragListener {
public:
    Ref<CustomizableUIScreen> handler;
    std::shared_ptr<UIRectData> uIRectData; // in the screen's document
    Ref<SceneObject> hitAreaVisualGO;
    Ref<Picture> highlightImg;
    Colour highlightClr;
    Vector2 DefaultSize{1, 1}, DefaultPosition;
    Vector3 cacheLastStartPos; // where it was last accepted; local
    float cacheLastScaleValue = 1;

    CustomizableUIBehaviour& Control() const { return *object.Get<CustomizableUIBehaviour>(); }
    void Load(int mode, std::shared_ptr<UIRectData> data);
    void ResetToDefaults();
    void Store() const; // into the document
    void Accept();      // keeps it inside, and remembers the place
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
