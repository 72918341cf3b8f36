#pragma once
#include "engine/physics/Collider.h"
#include "engine/physics/ContactListener.h"
#include "engine/render/MeshView.h"
#include "game/Game.h"

namespace zento {

// A crate that goes when the player's car drives through it, and soon comes back.
class AmmoPickUp : public Component, public ContactListener {
public:
    Ref<MeshView> ammoRenderer;
    Ref<BoxCollider> ammoCollider;
    void FirstFrame() override;
    void TriggerEntered(Collider& other) override;

private:
    void OnAmmoCollected();
    void ToggleAmmoRenderer(bool on);
    Routine EnableAmmoRenderer();
};

} // namespace zento
