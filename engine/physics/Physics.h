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

namespace engine {

struct CastHit {
    Collider* collider = nullptr; // its object has the tag and name; Body() is what it belongs to
    Vector3 point;
    Vector3 normal;     // of the surface, towards where the cast came from
    float distance = 0; // that the ray or the shape travelled
};

enum class Triggers { Ignore, Report };

struct WheelSet;

// The physics world as a whole: its steps, and questions to it. They see new colliders and teleported bodies at once;
// transforms that were moved otherwise count from the next step on.
class Physics {
public:
    static inline Vector3 gravity{0, -9.81f, 0}; // m/s²

    // ---- for the frame loop ----
    static void BeginSteps();             // before the fixed steps: interpolated transforms return to the bodies' places
    static void Step(float seconds);      // moves everything, then tells the contact listeners
    static void EndSteps(float fraction); // after them: 0 to 1, how far the next step is due

    // ---- casts ----
    // They hit the front of triangles, and never what overlaps their start: a car may look out of its own middle.
    static constexpr float maxCastDistance = 5000; // m
    static std::optional<CastHit> RayCast(Vector3 origin, Vector3 direction, float distance = maxCastDistance, LayerMask layers = allLayers,
                                          Triggers triggers = Triggers::Ignore);
    static std::optional<CastHit> SphereCast(Vector3 origin, float radius, Vector3 direction, float distance = maxCastDistance, LayerMask layers = allLayers,
                                             Triggers triggers = Triggers::Ignore);
    static std::optional<CastHit> BoxCast(Vector3 centre, Vector3 halfSize, const Quaternion& rotation, Vector3 direction, float distance = maxCastDistance,
                                          LayerMask layers = allLayers, Triggers triggers = Triggers::Ignore,
                                          const RigidBody* except = nullptr); // whoever looks from within saves the time to find itself
    // Everything on the way, the nearest first, each collider once.
    static std::vector<CastHit> RayCastAll(Vector3 origin, Vector3 direction, float distance = maxCastDistance, LayerMask layers = allLayers,
                                           Triggers triggers = Triggers::Ignore);
    static std::vector<CastHit> BoxCastAll(Vector3 centre, Vector3 halfSize, const Quaternion& rotation, Vector3 direction, float distance = maxCastDistance,
                                           LayerMask layers = allLayers, Triggers triggers = Triggers::Ignore);

    // ---- overlaps, in the order in which the colliders came into the world ----
    static std::vector<Collider*> OverlapSphere(Vector3 centre, float radius, LayerMask layers = allLayers, Triggers triggers = Triggers::Ignore);
    static std::vector<Collider*> OverlapBox(Vector3 centre, Vector3 halfSize, const Quaternion& rotation = {}, LayerMask layers = allLayers,
                                             Triggers triggers = Triggers::Ignore);

    // Into a buffer of the caller's; how many there are in it.
    template <class T> static int CopyToBuffer(std::span<T> buffer, const std::vector<T>& found) {
        const size_t count = std::min(buffer.size(), found.size());
        std::copy_n(found.begin(), count, buffer.begin());
        return int(count);
    }

    // ---- pairs that pass through each other ----
    static void IgnoreCollision(Collider& a, Collider& b, bool ignore = true);
    static void IgnoreCollision(Collider& a, WheelCollider& b, bool ignore = true);
    static void IgnoreCollision(WheelCollider&, WheelCollider&, bool = true) {} // wheels never touch wheels

private:
    friend class RigidBody;
    friend struct WheelSet;
    static void Place(RigidBody& body);
    static void RefreshMass(RigidBody& body);
    // What the wheel stands on: no triggers, not its own body, nothing it ignores.
    static std::optional<CastHit> WheelCast(const WheelCollider& wheel, Vector3 origin, Vector3 direction, float distance);
};

} // namespace engine
