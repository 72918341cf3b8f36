/*
 * Keeps the limbs of a person out of the physics while the animation plays, and hands them over
 * after a hard contact. Created collects the body parts and switches the limbs off. ContactEntered
 * and ContactStayed judge a contact and call FallDown, which adjusts the velocity of the whole
 * body, has EnableRagDollPhysics pass it on to the limbs and starts Disappear. A direct call of
 * EnableRagDollPhysics only releases the limbs: the person isn't marked as dead and isn't removed.
 */
#include "game/world/people/RagDollContainer.h"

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
    FindBodyParts();
    if (!characterAnimator) characterAnimator = object.Get<Animator>();
    for (const Ref<RigidBody>& limb : characterRigidbodies) {
        limb->isKinematic = true;
        limb->isInterpolated = true;
        limb->usesGravity = false;
        limb->SetEnabled(false); // the animation moves the limbs; disabled bodies save time in the physics steps
    }
    for (const Ref<Collider>& limb : characterColliders) limb->SetEnabled(false);
    isCharacterAlive = true;
}

template <class T> static std::vector<Ref<T>> FindInTree(SceneObject& object) {
    const std::vector<T*> components = object.GetAllInChildren<T>();
    return {components.begin(), components.end()};
}

// The search includes this object itself, so the body and collider of the whole person are taken
// out of the limb lists again. Otherwise Created would switch off the very parts that receive the
// hits.
void RagDollContainer::FindBodyParts() {
    characterRigidbodies = FindInTree<RigidBody>(object);
    characterColliders = FindInTree<Collider>(object);
    characterJoints = FindInTree<Joint>(object);
    characterRigidbody = object.Get<RigidBody>();
    if (!characterRigidbody) return;
    characterCollider = object.Get<Collider>();
    std::erase(characterRigidbodies, characterRigidbody);
    std::erase(characterColliders, characterCollider);
}

void RagDollContainer::EnableRagDollPhysics() {
    // A running animator would keep overwriting the poses that physics gives the limbs.
    if (characterAnimator) characterAnimator->SetEnabled(false);

    // The limbs continue with the velocity of the person's own body. The limbs of a rider continue with the velocity of the motorbike.
    const RigidBody* previousBody = characterRigidbody ? characterRigidbody.Get() : object.GetInParents<RigidBody>();
    const std::vector<Collider*> previousColliders = previousBody ? previousBody->Colliders() : std::vector<Collider*>();
    if (characterRigidbody) {
        characterRigidbody->isKinematic = true;
        if (characterCollider) characterCollider->SetEnabled(false);
    }

    // The collision pairs are excluded before the limb bodies are enabled, because overlapping
    // colliders would push the limbs apart.
    for (const Ref<Collider>& limb : characterColliders) {
        if (!limb) continue;
        limb->SetEnabled(true);
        for (Collider* collider : previousColliders) Physics::IgnoreCollision(*limb, *collider); // the limbs are inside these colliders
    }
    for (const Ref<RigidBody>& limb : characterRigidbodies) {
        if (!limb) continue;
        limb->isKinematic = false;
        limb->usesGravity = true;
        limb->SetEnabled(true);
        if (!previousBody) continue;
        // The velocity is taken at the limb's own position, so on a spinning body the limbs far
        // from the axis start faster than those near it.
        limb->SetVelocity(previousBody->VelocityAt(limb->transform.Position()));
        limb->SetAngularVelocity(previousBody->AngularVelocity());
    }
}

// ---- hits ----

// Objects without a rigid body don't move. A pedestrian who walks into them isn't hurt.
bool RagDollContainer::CanBeHitBy(const Collider& other) const { return isCharacterAlive && other.object.tag != "Road" && other.Body(); }

void RagDollContainer::ContactEntered(const Contact& contact) {
    if (!CanBeHitBy(contact.other)) return;
    constexpr float personMass = 70;          // kg
    constexpr float maxHarmlessImpulse = 100; // N·s
    // Only the speed along the contact normal counts. The limit of 100 N·s is reached at 100 / 70,
    // or about 1.43 m/s, so a car that merely slides past does no harm.
    const float impulse = personMass * std::abs(Dot(contact.relativeVelocity, contact.Normal()));
    if (impulse <= maxHarmlessImpulse) return;

    const bool isHitByPlayer = contact.other.object.tag == "Player";
    FallDown();
    const auto missions = MissionsTrackingScript::instance;
    if (isHitByPlayer && missions) missions->CheckAndTrack_ObstacleHit_MissionData(Interactables::HumanCharacter);
}

// Catches contacts that began gently and became faster. Here the whole relative velocity counts,
// including sliding, and the fall isn't reported to the missions.
void RagDollContainer::ContactStayed(const Contact& contact) {
    constexpr float maxHarmlessSpeed = 2; // m/s
    if (CanBeHitBy(contact.other) && contact.relativeVelocity.Length() > maxHarmlessSpeed) FallDown();
}

void RagDollContainer::FallDown() {
    // Cleared first, so that CanBeHitBy rejects further contacts and Disappear isn't started
    // twice.
    isCharacterAlive = false;
    if (characterRigidbody) {
        // The bumper hits the person's legs. This lifts the person a little and pushes the legs away, so the head falls towards the car.
        constexpr float upwardSpeedFactor = 0.22f;
        constexpr float spinFactor = 0.4f; // radians per metre
        const Vector3 velocity = characterRigidbody->Velocity();
        const Vector3 horizontalVelocity{velocity.x, 0, velocity.z};
        // Must happen before EnableRagDollPhysics, which copies the body's motion to the limbs. At
        // a horizontal speed of 10 m/s, the person gets 2.2 m/s upwards and a spin of 4 radians
        // per second.
        characterRigidbody->SetVelocity(velocity + Vector3::Up() * (horizontalVelocity.Length() * upwardSpeedFactor));
        characterRigidbody->SetAngularVelocity(Cross(Vector3::Up(), -horizontalVelocity) * spinFactor);
    }
    EnableRagDollPhysics();
    StartRoutine(Disappear());
}

// Takes about 7 seconds: 3 for the fall, 2 at rest and 5 blinks of 0.4 each.
Routine RagDollContainer::Disappear() {
    constexpr float fallDuration = 3;
    constexpr float restDuration = 2;
    constexpr float blinkDuration = 0.2f;
    constexpr int blinkCount = 5;

    co_await Seconds(fallDuration);
    for (const Ref<RigidBody>& limb : characterRigidbodies) {
        if (!limb) continue;
        // Without this, the limbs would sink through the ground as soon as their colliders are
        // off.
        limb->isKinematic = true;
        limb->usesGravity = false;
    }
    for (const Ref<Collider>& limb : characterColliders)
        if (limb) limb->SetEnabled(false);

    co_await Seconds(restDuration);
    constexpr Vector3 outOfSight{0, -500, 0};
    // Saved because blinking moves the whole object away and back. The last move leaves it out of
    // sight until it is destroyed.
    const Vector3 restPosition = transform.Position();
    for (int i = 0; i < blinkCount; ++i) {
        transform.SetPosition(restPosition);
        co_await Seconds(blinkDuration);
        transform.SetPosition(outOfSight);
        co_await Seconds(blinkDuration);
    }
    World::Destroy(&object);
}

} // namespace zento
