#pragma once
#include "engine/physics/ContactListener.h"
#include "game/Game.h"
#include "game/race/MissionsTrackingScript.h"

#include <optional>

namespace engine {
class RigidBody;
}

namespace zento {

// A prop beside the road that cars can knock over, for example a street lamp or a traffic cone. At first, the prop is a trigger. When a car
// hits it, it gets a rigid body, flies away and is destroyed some seconds later. A heavy prop stops slow cars.
class InteractableObjectsCollisionController : public Component, public ContactListener {
public:
    Interactables _interactableType = Interactables::Any;

    // ---- light, only on night maps ----
    bool hasEmission = false;       // true if the prop has a light
    Ref<SceneObject> emissionLight; // the first child is a large glow that low-end devices don't show

    // ---- collisions ----
    bool hasTwoColliders = false;
    Ref<Collider> secondCollider; // only used if `hasTwoColliders` is true
    bool isLightWeight = false;   // a lightweight prop never stops a car
    float rigidbodyMass = 5;      // kg
    float autoDestroyTime = 5;    // seconds from the hit until the prop is destroyed
    float vehicleWidth = 0;       // metres; size of the prop, used by blasts
    float vehicleLength = 0;      // metres
    float vehicleHeight = 0;      // metres

    // ---- props that break into parts ----
    bool shouldScatter = false;                   // true: the prop breaks into parts instead of flying in one piece
    std::vector<Ref<Collider>> scatteredBoxes;    // colliders of the parts; disabled until the prop breaks
    std::vector<Ref<SceneObject>> scatterObjects; // the parts

    void OnMissileHit(Collider& hit); // call this when a blast or a bullet hits the prop; adds a rigid body

    void Describe(Fields& fields) override;
    void Created() override;
    void FirstFrame() override;
    void Destroyed() override;
    void TriggerEntered(Collider& other) override;
    void ContactLeft(const Contact& contact) override;

private:
    std::optional<float> SpeedOfCar(const Collider& collider) const; // km/h; empty if the collider doesn't belong to a car
    void KnockOver(const Collider& car);
    void ThrowInOnePiece();
    void ScatterParts();
    void MakeSolid();
    RigidBody& PrepareBody(SceneObject& part); // adds a rigid body if there is none
    Routine RemoveAfterDelay();
    void HideMeshesNearCamera() const;
    void UpdateGlowVisibility();

    Ref<Collider> col;
    Ref<RigidBody> rb;
    float carSpeed = 0;         // km/h; speed of the last car that hit the prop
    Vector3 carDirection;       // direction from the prop to that car, multiplied by a factor that grows with the prop's mass
    bool isKnockedOver = false; // true after a car has knocked the prop over or a weapon has hit it
};

} // namespace zento
