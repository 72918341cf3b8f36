#pragma once
#include "engine/physics/ContactListener.h"
#include "game/Game.h"

namespace engine {
class Animator;
class Joint;
class RigidBody;
} // namespace engine

namespace zento {

// Turns a person into a ragdoll when a car hits them. A pedestrian has a rigid body, so this class is notified of the hit. The rider of a motorbike
// has none. When the motorbike crashes, AiCarContrtoller calls EnableRagDollPhysics.
class RagDollContainer : public Component, public ContactListener {
public:
    Ref<Animator> characterAnimator;                  // if it isn't set, the animator of this object is used
    std::vector<Ref<RigidBody>> characterRigidbodies; // of the limbs
    std::vector<Ref<Collider>> characterColliders;    // of the limbs
    std::vector<Ref<Joint>> characterJoints;
    Ref<RigidBody> characterRigidbody; // of the whole person; null for riders
    Ref<Collider> characterCollider;   // of the whole person; null for riders
    bool isCharacterAlive = false;

    void EnableRagDollPhysics(); // lets physics move the limbs instead of the animation

    void Describe(Fields& fields) override;
    void Created() override;
    void ContactEntered(const Contact& contact) override;
    void ContactStayed(const Contact& contact) override;

private:
    void FindBodyParts();
    bool CanBeHitBy(const Collider& other) const;
    void FallDown();
    Routine Disappear();
};

} // namespace zento
