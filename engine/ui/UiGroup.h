#pragma once
#include "engine/object/Component.h"

namespace engine {

// Fades and switches everything below it together.
class UiGroup : public Component {
public:
    float GetAlpha() const { return alpha; }
    void SetAlpha(float newAlpha);
    bool IsInteractable() const { return isInteractable; }
    void SetInteractable(bool interactable); // buttons and the like below take no input otherwise
    bool BlocksPointers() const { return blocksPointers; }
    void SetBlocksPointers(bool blocks); // pointers go through everything below otherwise

    // With everything above taken into account.
    static bool AllowsInput(const SceneObject& object);

    void Describe(Fields& fields) override;
    void Activated() override { MarkChanged(); }
    void Deactivated() override { MarkChanged(); }

private:
    void MarkChanged();
    float alpha = 1;
    bool isInteractable = true, blocksPointers = true;
};

// Cuts everything below it off at its rectangle, or at the shape of its own picture.
class UiMask : public Component {
public:
    bool followsShape = false; // of the Picture on the same object; a rectangle is much cheaper
    bool showsPicture = true;

    void Describe(Fields& fields) override;
    void Activated() override { MarkChanged(); }
    void Deactivated() override { MarkChanged(); }
    void RectSizeChanged() override { MarkChanged(); }

private:
    void MarkChanged();
};

} // namespace engine
