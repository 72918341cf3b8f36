/*
 * Stores settings for groups and masks of UI objects, and decides whether an object may take
 * input. The setters of a group mark the canvas as changed only when a value differs. AllowsInput
 * reads the groups directly from the object and its ancestors.
 */
#include "engine/ui/UiGroup.h"

#include "engine/ui/Canvas.h"

#include <algorithm>

namespace engine {

static const RegisterComponent<UiGroup> uiGroup("UiGroup");
static const RegisterComponent<UiMask> uiMask("UiMask");

void UiGroup::MarkChanged() {
    // An object without a canvas has nothing to mark.
    if (Canvas* canvas = Canvas::FindFor(object)) canvas->MarkChanged();
}

void UiGroup::SetAlpha(float newAlpha) {
    if (alpha == newAlpha) return;
    alpha = newAlpha;
    MarkChanged();
}

void UiGroup::SetInteractable(bool interactable) {
    if (isInteractable == interactable) return;
    isInteractable = interactable;
    MarkChanged();
}

void UiGroup::SetBlocksPointers(bool blocks) {
    if (blocksPointers == blocks) return;
    blocksPointers = blocks;
    MarkChanged();
}

static bool HasDisabledGroup(const SceneObject& object) {
    return std::ranges::any_of(object.Components(), [](const Component* component) {
        // The exact type is compared, which makes the static_cast below valid.
        const bool isGroup = component->Type() == &ComponentTypeOf<UiGroup>();
        return isGroup && component->IsEnabled() && !static_cast<const UiGroup*>(component)->IsInteractable();
    });
}

bool UiGroup::AllowsInput(const SceneObject& object) {
    // Starts at the object itself. One enabled group that isn't interactable is enough to block
    // input, even if a group nearer to the object is interactable.
    for (const SceneObject* ancestor = &object; ancestor; ancestor = ancestor->Parent())
        if (HasDisabledGroup(*ancestor)) return false;
    return true;
}

void UiGroup::Describe(Fields& fields) {
    Component::Describe(fields);
    fields("alpha", alpha)("interactable", isInteractable)("blocksPointers", blocksPointers);
}

void UiMask::MarkChanged() {
    if (Canvas* canvas = Canvas::FindFor(object)) canvas->MarkChanged();
}

void UiMask::Describe(Fields& fields) {
    Component::Describe(fields);
    fields("followsShape", followsShape)("showsPicture", showsPicture);
}

} // namespace engine
