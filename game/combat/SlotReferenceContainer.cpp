/*
 * Holds the references to a track's pickup objects and reduces the special ones to a single kind.
 * Resetter forgets the ordinary slots, destroys the special groups that were not drawn, and then
 * drops the special references too. The drawn pickup stays in the world, but these fields no
 * longer point to it.
 */
#include "game/combat/SlotReferenceContainer.h"

namespace zento {

static const RegisterComponent<SlotReferenceContainer> slotReferenceContainer("SlotReferenceContainer");

void SlotReferenceContainer::Describe(Fields& fields) {
    Component::Describe(fields);
    fields("boosts", boosts)("draggers", draggers)("changers", changers)("ramps", ramps)("bombs", bombs);
    fields("utilityToken", utilityToken)("charge", charge)("repair", repair)("code", code)("qPToken", qPToken);
    fields("teleportsEnterance", teleportsEnterance)("teleportsExit", teleportsExit)("mysteryBox", mysteryBox)("mysteryBoxKey", mysteryBoxKey);
    fields("advantageousPowerupsInOrder", advantageousPowerupsInOrder);
}

// Destroys the slot's parent, so one reference is enough to remove the sibling as well.
static void DestroyGroup(const Ref<SceneObject>& slot) {
    if (slot) World::Destroy(slot->Parent());
}
static void DestroyFirst(const SlotReferenceContainer::Slots& slots) {
    if (!slots.empty()) World::Destroy(slots.front());
}

void SlotReferenceContainer::DestroyTeleport() { DestroyGroup(teleportsEnterance); }
void SlotReferenceContainer::DestroyMysteryBox() { DestroyGroup(mysteryBox); }
void SlotReferenceContainer::DestroyUT() { DestroyFirst(utilityToken); }
void SlotReferenceContainer::DestroyCharge() { DestroyFirst(charge); }
void SlotReferenceContainer::DestroyRepair() { DestroyFirst(repair); }

void SlotReferenceContainer::Resetter(int index) {
    for (Slots* slots : {&boosts, &draggers, &changers, &ramps, &bombs, &code}) slots->clear();
    // Index 2 spares only the repair slot. Index 5 matches none of these checks, so all five
    // groups go.
    if (index != 0) DestroyUT();
    if (index != 1) DestroyCharge();
    if (index != 2) DestroyRepair();
    if (index != 3) DestroyMysteryBox();
    if (index != 4) DestroyTeleport();
    // Must come last, because the Destroy functions find their objects through these references.
    NullifyReferences();
}

void SlotReferenceContainer::NullifyReferences() {
    teleportsEnterance = teleportsExit = mysteryBox = mysteryBoxKey = nullptr;
    for (Slots* slots : {&utilityToken, &qPToken, &charge, &repair}) slots->clear();
}

} // namespace zento
