/*
 * Hides a crate when the player touches it and starts a routine that shows it again after 2.5
 * seconds.
 */
#include "game/devtools/pickupfield/AmmoPickUp.h"

namespace zento {

static const RegisterComponent<AmmoPickUp> ammoPickUp("AmmoPickUp");

void AmmoPickUp::FirstFrame() {
    ammoRenderer = object.Get<MeshView>();
    ammoCollider = object.Get<BoxCollider>();
}

void AmmoPickUp::TriggerEntered(Collider& other) {
    const bool canBeCollected = ammoCollider && ammoCollider->IsEnabled(); // the collider is disabled while the crate is hidden
    if (canBeCollected && other.object.tag == "Player") OnAmmoCollected();
}

void AmmoPickUp::OnAmmoCollected() {
    ToggleAmmoRenderer(false);
    StartRoutine(EnableAmmoRenderer());
}

Routine AmmoPickUp::EnableAmmoRenderer() {
    constexpr float hiddenTime = 2.5f; // s
    co_await Seconds(hiddenTime);
    ToggleAmmoRenderer(true);
}

void AmmoPickUp::ToggleAmmoRenderer(bool isShown) {
    // Only the two components are switched, and the object stays active. The collider also serves
    // as the record of whether the crate can be collected, so both must change together.
    if (ammoCollider) ammoCollider->SetEnabled(isShown);
    if (ammoRenderer) ammoRenderer->SetEnabled(isShown);
}

} // namespace zento
