/*
 * Removes the slots that a race doesn't need and drops the references to the rest. The Destroy
 * functions reach their objects through these references, so Resetter must call NullifyReferences
 * last. After Resetter only advantageousPowerupsInOrder is left, so read the slot of the kept
 * pickup before.
 */
#include "game/combat/pickups/SlotReferenceContainer.h"

namespace zento {

static const RegisterComponent<SlotReferenceContainer> slotReferenceContainer("SlotReferenceContainer");

void SlotReferenceContainer::Describe(Fields& fields) {
    Component::Describe(fields);
    fields("boosts", boosts)("draggers", draggers)("changers", changers)("ramps", ramps)("bombs", bombs);
    fields("utilityToken", utilityToken)("charge", charge)("repair", repair)("code", code)("qPToken", qPToken);
    fields("teleportsEnterance", teleportsEnterance)("teleportsExit", teleportsExit)("mysteryBox", mysteryBox)("mysteryBoxKey", mysteryBoxKey);
    fields("advantageousPowerupsInOrder", advantageousPowerupsInOrder);
}

static void DestroyParentOf(const Ref<SceneObject>& slot) {
    if (slot) World::Destroy(slot->Parent());
}
// Destroys the front slot only and leaves the list as it is; an empty list is ignored.
static void DestroyFirstSlot(const SlotReferenceContainer::Slots& slots) {
    if (!slots.empty()) World::Destroy(slots.front());
}

void SlotReferenceContainer::DestroyTeleport() { DestroyParentOf(teleportsEnterance); }
void SlotReferenceContainer::DestroyMysteryBox() { DestroyParentOf(mysteryBox); }
void SlotReferenceContainer::DestroyUT() { DestroyFirstSlot(utilityToken); }
void SlotReferenceContainer::DestroyCharge() { DestroyFirstSlot(charge); }
void SlotReferenceContainer::DestroyRepair() { DestroyFirstSlot(repair); }

void SlotReferenceContainer::Resetter(int keptPickup) {
    // These lists only lose their references; nothing here destroys their slot objects.
    for (Slots* slots : {&boosts, &draggers, &changers, &ramps, &bombs, &code}) slots->clear();
    if (keptPickup != 0) DestroyUT();
    if (keptPickup != 1) DestroyCharge();
    if (keptPickup != 2) DestroyRepair();
    if (keptPickup != 3) DestroyMysteryBox();
    // With 5, none of the five conditions skips its call. With 4, the teleport's objects survive,
    // but its references are still cleared below.
    if (keptPickup != 4) DestroyTeleport();
    NullifyReferences();
}

void SlotReferenceContainer::NullifyReferences() {
    teleportsEnterance = teleportsExit = mysteryBox = mysteryBoxKey = nullptr;
    for (Slots* slots : {&utilityToken, &qPToken, &charge, &repair}) slots->clear();
}

} // namespace zento
