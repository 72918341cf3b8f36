/*
 * Keeps a person under animation until a hit, then gives the limbs to physics and destroys the
 * object some seconds later. Created collects the limbs and switches them off. Contacts that pass
 * CanBeHitBy and are hard enough lead to Fall, which sets the velocity of the whole body, calls
 * EnableRagDollPhysics and starts Disappear. EnableRagDollPhysics can also be called from outside;
 * on its own it neither clears isCharacterAlive nor starts the removal.
 */
#include "game/world/RagDollContainer.h"

#include "engine/physics/Joint.h"
#include "engine/physics/Physics.h"
#include "engine/render/Animator.h"
#include "game/race/MissionsTrackingScript.h"

namespace zento {

static const RegisterComponent<RagDollContainer> ragDollContainer("RagDollContainer");

void RagDollContainer::Describe(Fields& fields) {
    Component::Describe(fields);
    fields("characterAnimator", characterAnimator);
}

void RagDollContainer::Created() {
    const auto collect = [this]<class T>(std::vector<Ref<T>>& list) {
        list.clear();
        for (T* part : object.GetAllInChildren<T>()) list.emplace_back(part);
    };
    collect(characterRigidbodies);
    collect(characterColliders);
    collect(characterJoints);
    characterRigidbody = object.Get<RigidBody>();
    if (characterRigidbody) {
        characterCollider = object.Get<Collider>();
        // Should the search have picked up the person's own body and collider, they leave the
        // lists here; otherwise the loops below would switch them off with the limbs.
        std::erase(characterRigidbodies, characterRigidbody);
        std::erase(characterColliders, characterCollider);
    }
    if (!characterAnimator) characterAnimator = object.Get<Animator>();
    for (const Ref<RigidBody>& limb : characterRigidbodies) {
        limb->isKinematic = limb->isInterpolated = true;
        limb->usesGravity = false;
        limb->SetEnabled(false); // the animation alone moves it; the physics world need not know
    }
    for (const Ref<Collider>& limb : characterColliders) limb->SetEnabled(false);
    isCharacterAlive = true;
}

void RagDollContainer::EnableRagDollPhysics() {
    if (characterAnimator) characterAnimator->SetEnabled(false);
    // They fly on as they were thrown, or ridden.
    const RigidBody* carrier = characterRigidbody ? characterRigidbody.Get() : object.GetInParents<RigidBody>();
    const std::vector<Collider*> left = carrier ? carrier->Colliders() : std::vector<Collider*>();
    if (characterRigidbody) {
        characterRigidbody->isKinematic = true;
        if (characterCollider) characterCollider->SetEnabled(false);
    }
    for (const Ref<Collider>& limb : characterColliders) {
        if (!limb) continue;
        limb->SetEnabled(true);
        for (Collider* other : left) Physics::IgnoreCollision(*limb, *other); // they start inside of it
    }
    for (const Ref<RigidBody>& limb : characterRigidbodies) {
        if (!limb) continue;
        limb->isKinematic = false;
        limb->usesGravity = true;
        limb->SetEnabled(true);
        if (!carrier) continue;
        // The velocity is taken at the limb's own place, so a spinning carrier gives a high limb
        // another one than a low limb.
        limb->SetVelocity(carrier->VelocityAt(limb->transform.Position()));
        limb->SetAngularVelocity(carrier->AngularVelocity());
    }
}

// ---- hits ----

// What stands still hurts nobody who walks into it, nor does the ground.
bool RagDollContainer::CanBeHitBy(const Collider& other) const { return isCharacterAlive && other.object.tag != "Road" && other.Body(); }

void RagDollContainer::ContactEntered(const Contact& contact) {
    constexpr float weight = 70, hurts = 100; // kg, N·s
    // Weight times the speed along the normal stands for the impulse: 1.5 m/s gives 105 and fells
    // the person, 1.4 m/s gives 98 and does not. A glancing touch has little speed along the
    // normal and so counts for less.
    if (!CanBeHitBy(contact.other) || weight * std::abs(Dot(contact.relativeVelocity, contact.Normal())) <= hurts) return;
    const bool isPlayer = contact.other.object.tag == "Player";
    Fall();
    const auto missions = MissionsTrackingScript::instance;
    if (isPlayer && missions) missions->CheckAndTrack_ObstacleHit_MissionData(Interactables::HumanCharacter);
}

void RagDollContainer::ContactStayed(const Contact& contact) {
    constexpr float push = 2; // m/s
    // Catches contacts that began too softly for ContactEntered. Here the whole relative velocity
    // counts, sliding along the body included.
    if (CanBeHitBy(contact.other) && contact.relativeVelocity.Length() > push) Fall();
}

// A bumper takes the legs away: they go ahead and up, and the head comes after.
void RagDollContainer::Fall() {
    constexpr float lift = 0.22f, spin = 0.4f; // shares of the speed
    // Cleared before anything else, so that further contacts fail in CanBeHitBy and cannot start a
    // second Disappear.
    isCharacterAlive = false;
    if (characterRigidbody) {
        // Has to come before EnableRagDollPhysics, which hands the velocities of this body on to
        // the limbs. At 10 m/s along the ground the lift is 2.2 m/s.
        const Vector3 thrown = characterRigidbody->Velocity();
        const Vector3 level{thrown.x, 0, thrown.z};
        characterRigidbody->SetVelocity(thrown + Vector3::Up() * (level.Length() * lift));
        characterRigidbody->SetAngularVelocity(Cross(Vector3::Up(), -level) * spin);
    }
    EnableRagDollPhysics();
    StartRoutine(Disappear());
}

Routine RagDollContainer::Disappear() {
    constexpr float falls = 3, lies = 2, blink = 0.2f; // s
    constexpr Vector3 away{0, -500, 0};
    co_await Seconds(falls);
    for (const Ref<RigidBody>& limb : characterRigidbodies) {
        if (!limb) continue;
        limb->isKinematic = true;
        limb->usesGravity = false;
    }
    for (const Ref<Collider>& limb : characterColliders)
        if (limb) limb->SetEnabled(false);
    co_await Seconds(lies);
    const Vector3 start = transform.Position();
    // Blinks by jumping between its place and a point far below: five rounds of 0.4 s. With the 3
    // s and 2 s before, the object is destroyed about 7 s after the fall.
    for (int i = 0; i < 5; ++i) {
        transform.SetPosition(start);
        co_await Seconds(blink);
        transform.SetPosition(away);
        co_await Seconds(blink);
    }
    World::Destroy(&object);
}

} // namespace zento
