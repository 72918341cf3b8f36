#pragma once
#include "engine/object/Component.h"

namespace engine {

// Sets the opacity of everything below its object, and decides whether the controls there take input.
class UiGroup : public Component {
public:
    float GetAlpha() const { return alpha; }
    void SetAlpha(float newAlpha);
    bool IsInteractable() const { return isInteractable; }
    void SetInteractable(bool interactable); // if false, controls below take no input, but still catch pointers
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
    bool followsShape = false; // if true, the first graphic on the same object sets the shape; otherwise its rectangle does, which is much faster
    bool showsPicture = true;  // if false, this graphic only sets the shape and is itself invisible

    void Describe(Fields& fields) override;
    void Activated() override { MarkChanged(); }
    void Deactivated() override { MarkChanged(); }
    void RectSizeChanged() override { MarkChanged(); }

private:
    void MarkChanged();
};

} // namespace engine
