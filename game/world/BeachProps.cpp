/*
 * Moves the props to the places of one layout at the start, then destroys all layouts, since they
 * only mark places. Prop i takes the position of child i, so both must be in the same order.
 */
#include "game/world/BeachProps.h"

#include "game/core/GameManager.h"

namespace zento {

static const RegisterComponent<BeachProps> beachProps("BeachProps");

void BeachProps::FirstFrame() {
    if (slots.empty()) return;
    const int chosen = GameManager::instance ? GameManager::instance->beachPropsSlotID : 0;
    slotIndex = chosen >= 0 && size_t(chosen) < slots.size() ? chosen : 0; // another server may know more of them
    const SceneObject* layout = slots[size_t(slotIndex)];
    // A prop without a matching child stays where it is.
    for (size_t i = 0; layout && i < props.size(); ++i)
        if (const SceneObject* place = layout->Child(int(i)); place && props[i]) props[i]->transform.SetPosition(place->transform.Position());
    for (const Ref<SceneObject>& slot : slots) World::Destroy(slot);
    slots.clear();
}

void BeachProps::Describe(Fields& fields) {
    Component::Describe(fields);
    fields("slots", slots)("props", props)("slotIndex", slotIndex);
}

} // namespace zento
