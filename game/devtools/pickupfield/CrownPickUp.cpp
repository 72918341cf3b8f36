/*
 * Returns a crown to the shared pool when the player touches it, and tells the handler which
 * position is free again.
 */
#include "game/devtools/pickupfield/CrownPickUp.h"

#include "game/core/SimplePool.h"
#include "game/devtools/pickupfield/CrownHandler.h"

namespace zento {

static const RegisterComponent<CrownPickUp> crownPickUp("CrownPickUp");

void CrownPickUp::Init(CrownHandler& handler) {
    crownHandler = &handler;
    crownCollider = object.Get<Collider>();
}

void CrownPickUp::SetSlotPriority(CrownPriority priority, int slot) {
    crownPriority = priority;
    _slotIndex = slot;
    if (crownCollider) crownCollider->SetEnabled(true);
}

void CrownPickUp::ContactEntered(const Contact& contact) {
    const bool isCollected = !object.IsActive(); // true if another collider of the car has already collected the crown
    if (isCollected || contact.other.object.tag != "Player") return;
    // The pool's OnPush deactivates the object, which is what makes the check above reject a
    // second contact.
    SimplePoolHelper::Push<CrownPickUp>(this, "Crown");
    if (crownCollider) crownCollider->SetEnabled(false);
    // Needs the old priority, so it must run before the reset to None.
    if (crownHandler) crownHandler->SetIsCrownPicked(crownPriority, _slotIndex);
    crownPriority = CrownPriority::None;
}

} // namespace zento
