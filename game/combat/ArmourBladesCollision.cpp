/*
 * Passes the contacts of the blades on to the visual effects of the car that the GameManager
 * holds, both while they last and when they end.
 */
#include "game/combat/ArmourBladesCollision.h"

#include "engine/physics/Collider.h"
#include "game/core/GameManager.h"
#include "game/vehicle/CarControl.h"
#include "game/vehicle/effects/GamePlayVFX.h"

namespace zento {

static const RegisterComponent<ArmourBladesCollision> armourBladesCollision("ArmourBladesCollision");

void ArmourBladesCollision::UpdateSparks(Collider& other, bool isTouching) {
    const bool causesSparks = other.object.tag == "Walls" || other.object.tag == "AIVehicle";
    if (!collisionPoint || !causesSparks) return;
    // Looked up for each contact, since the manager, its car or the car's effects can be null.
    const CarControl* car = GameManager::instance ? GameManager::instance->carControl.Get() : nullptr;
    if (car && car->gVfx) car->gVfx->OnBladesCollisionStay(other, *collisionPoint, object, isTouching);
}

void ArmourBladesCollision::Describe(Fields& fields) {
    Component::Describe(fields);
    fields("collisionPoint", collisionPoint);
}

} // namespace zento
