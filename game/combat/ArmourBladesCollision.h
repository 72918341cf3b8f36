#pragma once
#include "engine/physics/ContactListener.h"
#include "game/Game.h"

namespace zento {

// Lets sparks fly where the blades of the player's car scrape along something.
class ArmourBladesCollision : public Component, public ContactListener {
public:
    Ref<SceneObject> collisionPoint; // where they appear
    void TriggerStayed(Collider& other) override { ShowSparks(other, true); }
    void TriggerLeft(Collider& other) override { ShowSparks(other, false); }
    void Describe(Fields& fields) override;

private:
    void ShowSparks(Collider& other, bool inContact);
};

} // namespace zento
