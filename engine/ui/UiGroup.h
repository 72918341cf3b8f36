#pragma once
#include "engine/object/Component.h"

namespace engine {

// Sets the opacity of its object and of everything below it, and decides whether the controls there take input.
class UiGroup : public Component {
public:
    float GetAlpha() const { return alpha; }
    void SetAlpha(float newAlpha);
    bool IsInteractable() const { return isInteractable; }
    void SetInteractable(bool interactable); // if false, the controls in the group take no input, but still catch pointers
    bool BlocksPointers() const { return blocksPointers; }
    void SetBlocksPointers(bool blocks); // if false, pointers reach the objects behind the group

    static bool AllowsInput(const SceneObject& object); // true if all groups on the object and on its parents are interactable

    void Describe(Fields& fields) override;
    void Activated() override { MarkChanged(); }
    void Deactivated() override { MarkChanged(); }

private:
    void MarkChanged();
    float alpha = 1;
    bool isInteractable = true, blocksPointers = true;
};

// Cuts off everything below its object that extends beyond the object's rectangle or shape.
class UiMask : public Component {
public:
    // If true, everything is cut off at the shape of the first graphic on the same object. If false, it is cut off at the object's rectangle. A rectangle is
    // much faster.
    bool followsShape = false;
    bool showsPicture = true; // if false, the graphics on the same object are invisible

    void Describe(Fields& fields) override;
    void Activated() override { MarkChanged(); }
    void Deactivated() override { MarkChanged(); }
    void RectSizeChanged() override { MarkChanged(); }

private:
    void MarkChanged();
};

} // namespace engine
