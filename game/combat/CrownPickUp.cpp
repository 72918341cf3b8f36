/*
 * Collects a crown when the player's car touches it, and reports its place as free.
 * SetSlotPriority must run each time the crown is laid out, because it stores that place and turns
 * the collider on again.
 */
#include "game/combat/CrownPickUp.h"

#include "game/combat/CrownHandler.h"
#include "game/core/SimplePool.h"

namespace zento {

static const RegisterComponent<CrownPickUp> crownPickUp("CrownPickUp");

void CrownPickUp::Init(CrownHandler& handler) {
    crownHandler = &handler;
    crownCollider = object.Get<Collider>();
}

void CrownPickUp::SetSlotPriority(CrownPriority tier, int slot) {
    crownPriority = tier;
    _slotIndex = slot;
    if (crownCollider) crownCollider->SetEnabled(true);
}

void CrownPickUp::ContactEntered(const Contact& contact) {
    const bool isCollected = !object.IsActive(); // the car has several colliders
    if (isCollected || contact.other.object.tag != "Player") return;
    // The pool deactivates the crown, so contacts from the car's other colliders are turned away
    // above.
    SimplePoolHelper::Push<CrownPickUp>(this, "Crown");
    if (crownCollider) crownCollider->SetEnabled(false);
    if (crownHandler) crownHandler->SetIsCrownPicked(crownPriority, _slotIndex);
    // Cleared only after the report, because the handler ignores None.
    crownPriority = CrownPriority::None;
}

} // namespace zento
