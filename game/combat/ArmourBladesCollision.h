#pragma once
#include "engine/physics/ContactListener.h"
#include "game/Game.h"

namespace zento {

// Shows sparks while the blades of the player's car touch a wall, a traffic vehicle or a police car.
class ArmourBladesCollision : public Component, public ContactListener {
public:
    Ref<SceneObject> collisionPoint; // where the sparks appear
    void TriggerStayed(Collider& other) override { UpdateSparks(other, true); }
    void TriggerLeft(Collider& other) override { UpdateSparks(other, false); }
    void Describe(Fields& fields) override;

private:
    void UpdateSparks(Collider& other, bool isTouching); // shows the sparks if isTouching is true, otherwise removes them
};

} // namespace zento
