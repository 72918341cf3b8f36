/*
 * Hides a crate for 2.5 seconds after the player's car touches it, by switching off its renderer
 * and collider while the object itself stays active.
 */
#include "game/combat/AmmoPickUp.h"

namespace zento {

static const RegisterComponent<AmmoPickUp> ammoPickUp("AmmoPickUp");

void AmmoPickUp::FirstFrame() {
    ammoRenderer = object.Get<MeshView>();
    ammoCollider = object.Get<BoxCollider>();
}

void AmmoPickUp::TriggerEntered(Collider& other) {
    // The first collider switches the crate off, so the others don't start further routines.
    const bool isThere = ammoCollider && ammoCollider->IsEnabled(); // the car has several colliders
    if (isThere && other.object.tag == "Player") OnAmmoCollected();
}

void AmmoPickUp::OnAmmoCollected() {
    ToggleAmmoRenderer(false);
    StartRoutine(EnableAmmoRenderer());
}

Routine AmmoPickUp::EnableAmmoRenderer() {
    co_await Seconds(2.5f);
    ToggleAmmoRenderer(true);
}

void AmmoPickUp::ToggleAmmoRenderer(bool on) {
    if (ammoCollider) ammoCollider->SetEnabled(on);
    if (ammoRenderer) ammoRenderer->SetEnabled(on);
}

} // namespace zento
