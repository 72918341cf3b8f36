#pragma once
#include "engine/physics/Collider.h"
#include "engine/physics/ContactListener.h"
#include "engine/render/MeshView.h"
#include "game/Game.h"

namespace zento {

// An ammunition crate. It disappears for a few seconds when the player's car drives through it. The player doesn't get any ammunition.
class AmmoPickUp : public Component, public ContactListener {
public:
    Ref<MeshView> ammoRenderer;
    Ref<BoxCollider> ammoCollider;
    void FirstFrame() override;
    void TriggerEntered(Collider& other) override;

private:
    void OnAmmoCollected();
    void ToggleAmmoRenderer(bool isShown); // shows or hides the crate; a hidden crate can't be collected
    Routine EnableAmmoRenderer();          // shows the crate again after a pause
};

} // namespace zento
