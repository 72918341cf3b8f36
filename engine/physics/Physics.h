#pragma once
#include "engine/math/Quaternion.h"
#include "engine/object/Layers.h"
#include "engine/physics/Collider.h"
#include "engine/physics/ContactListener.h"
#include "engine/physics/RigidBody.h"
#include "engine/physics/WheelCollider.h"

#include <optional>
#include <span>
#include <vector>

// How the classes in this folder work together:
//
// RigidBody         component of an object that moves physically
// Collider          component that gives an object its shape; there is a class for each shape
// WheelCollider     component for a car's wheel: suspension, tyre and drive
// Joint             component that connects two bodies, for example the limbs of a person
// ContactListener   interface for components that react when colliders touch
// Physics           functions for the frame loop, and for questions such as "what is ahead of this car?"
// PhysicsWorld      keeps the world of the Bullet library up to date with the components; not used outside this folder
//
// To see what happens in a physics step, start with PhysicsWorld::Step.
namespace engine {

struct CastHit {
    Collider* collider = nullptr;
    Vector3 point;
    Vector3 normal;     // normal of the surface that was hit; points towards the side from which the cast came
    float distance = 0; // m that the ray or shape travelled before the hit
};

// What a query does with triggers.
enum class Triggers { Ignore, Report };

struct WheelSolver;

// All functions that concern the physics world as a whole. Queries see new colliders and teleported bodies immediately. Changes of other
// transforms may only be seen after the next step.
class Physics {
public:
    static inline Vector3 gravity{0, -9.81f, 0}; // m/s²

    // ---- called by the frame loop ----
    static void BeginSteps();        // call before the fixed steps of a frame; ends the interpolation of transforms
    static void Step(float seconds); // moves all bodies, then notifies the contact listeners
    // Call after the fixed steps of a frame. Moves the transforms of interpolated bodies to a pose between the last two steps. A fraction
    // of 0 is the pose before the last step, and 1 is the pose after it.
    static void EndSteps(float fraction);

    // ---- casts ----
    // A cast moves a ray or a shape through the world and returns the nearest hit. Colliders that contain or overlap the start are ignored,
    // so a ray may start inside a car. Rays only hit the front of triangles.
    static constexpr float maxCastDistance = 5000; // m
    static std::optional<CastHit> RayCast(Vector3 origin, Vector3 direction, float distance = maxCastDistance, LayerMask layers = allLayers,
                                          Triggers triggers = Triggers::Ignore);
    static std::optional<CastHit> SphereCast(Vector3 origin, float radius, Vector3 direction, float distance = maxCastDistance, LayerMask layers = allLayers,
                                             Triggers triggers = Triggers::Ignore);
    // A cast that starts inside a body is faster if that body is passed as `ignoredBody`.
    static std::optional<CastHit> BoxCast(Vector3 centre, Vector3 halfSize, const Quaternion& rotation, Vector3 direction, float distance = maxCastDistance,
                                          LayerMask layers = allLayers, Triggers triggers = Triggers::Ignore, const RigidBody* ignoredBody = nullptr);

    // These casts return all colliders along the path, sorted by distance.
    static std::vector<CastHit> RayCastAll(Vector3 origin, Vector3 direction, float distance = maxCastDistance, LayerMask layers = allLayers,
                                           Triggers triggers = Triggers::Ignore);
    static std::vector<CastHit> BoxCastAll(Vector3 centre, Vector3 halfSize, const Quaternion& rotation, Vector3 direction, float distance = maxCastDistance,
                                           LayerMask layers = allLayers, Triggers triggers = Triggers::Ignore);

    // ---- overlaps ----
    // These functions return all colliders that overlap the shape. The collider that became active first comes first.
    static std::vector<Collider*> OverlapSphere(Vector3 centre, float radius, LayerMask layers = allLayers, Triggers triggers = Triggers::Ignore);
    static std::vector<Collider*> OverlapBox(Vector3 centre, Vector3 halfSize, const Quaternion& rotation = {}, LayerMask layers = allLayers,
                                             Triggers triggers = Triggers::Ignore);

    // Copies as many results as fit into the buffer, and returns their number.
    template <class T> static int CopyToBuffer(std::span<T> buffer, const std::vector<T>& results) {
        const size_t count = std::min(buffer.size(), results.size());
        std::copy_n(results.begin(), count, buffer.begin());
        return int(count);
    }

    // ---- pairs that pass through each other ----
    static void IgnoreCollision(Collider& a, Collider& b, bool ignore = true);
    static void IgnoreCollision(Collider& a, WheelCollider& b, bool ignore = true);
    static void IgnoreCollision(WheelCollider&, WheelCollider&, bool = true) {} // wheels never touch each other

private:
    friend class RigidBody;
    friend struct WheelSolver;
    static void ApplyTeleport(RigidBody& body);
    // Returns the ground below a wheel. Triggers, the wheel's own body and colliders that the wheel ignores aren't ground.
    static std::optional<CastHit> WheelCast(const WheelCollider& wheel, Vector3 origin, Vector3 direction, float distance);
};

} // namespace engine
