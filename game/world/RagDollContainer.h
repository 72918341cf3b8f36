#pragma once
#include "engine/physics/ContactListener.h"
#include "game/Game.h"

namespace engine {
class Animator;
class Joint;
class RigidBody;
} // namespace engine

namespace zento {

// Somebody whose limbs fly about when a car hits them. Riders have no body of their own: their motorbike says when.
class RagDollContainer : public Component, public ContactListener {
public:
    Ref<Animator> characterAnimator;                  // none: that of the same object
    std::vector<Ref<RigidBody>> characterRigidbodies; // of the limbs
    std::vector<Ref<Collider>> characterColliders;    // in the same order
    std::vector<Ref<Joint>> characterJoints;
    Ref<RigidBody> characterRigidbody; // of the whole person
    Ref<Collider> characterCollider;
    bool isCharacterAlive = false;

    void EnableRagDollPhysics();

    void Describe(Fields& fields) override;
    void Created() override;
    void ContactEntered(const Contact& contact) override;
    void ContactStayed(const Contact& contact) override;

private:
    bool CanBeHitBy(const Collider& other) const;
    void Fall();
    Routine Disappear();
};

} // namespace zento
