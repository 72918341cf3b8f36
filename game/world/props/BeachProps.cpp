/*
 * Lets GameManager's `beachPropsSlotID` pick one layout, moves each prop to the marker with the
 * same index, then destroys all layouts. This happens once, on the first frame, so a later change
 * of the choice has no effect.
 */
#include "game/world/props/BeachProps.h"

#include "game/core/GameManager.h"

namespace zento {

static const RegisterComponent<BeachProps> beachProps("BeachProps");

static void MoveToLayout(const std::vector<Ref<SceneObject>>& props, const SceneObject& layout) {
    for (size_t i = 0; i < props.size(); ++i) {
        // A prop without a marker keeps its position.
        const SceneObject* marker = layout.Child(int(i));
        if (marker && props[i]) props[i]->transform.SetPosition(marker->transform.Position());
    }
}

void BeachProps::FirstFrame() {
    if (slots.empty()) return;
    const int serverChoice = GameManager::instance ? GameManager::instance->beachPropsSlotID : 0;
    const bool isKnownLayout = serverChoice >= 0 && size_t(serverChoice) < slots.size(); // a newer server may have more layouts
    // With three layouts, a choice of 2 is kept, while 3 or -1 gives layout 0.
    slotIndex = isKnownLayout ? serverChoice : 0;
    if (const SceneObject* layout = slots[size_t(slotIndex)]) MoveToLayout(props, *layout);

    for (const Ref<SceneObject>& layout : slots) World::Destroy(layout);
    slots.clear();
}

void BeachProps::Describe(Fields& fields) {
    Component::Describe(fields);
    fields("slots", slots)("props", props)("slotIndex", slotIndex);
}

} // namespace zento
