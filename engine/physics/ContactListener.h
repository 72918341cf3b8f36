#pragma once
#include "engine/math/Vector.h"

#include <vector>

namespace engine {

class Collider;

struct ContactPoint {
    Vector3 point;  // in world space
    Vector3 normal; // points away from the other collider
};

// A contact between two colliders, as the listener of one of them sees it. Only valid during the call.
struct Contact {
    Collider& own;                    // the collider that the listener belongs to
    Collider& other;                  // the collider that it touches
    std::vector<ContactPoint> points; // empty when the contact ends
    Vector3 impulse;                  // N·s; received by `own` in this step, without friction; if the contact is new, the whole impulse of the crash
    Vector3 relativeVelocity;         // m/s; how `other` moved relative to `own` just before the contact changed their velocities

    Vector3 Normal() const { return points.empty() ? Vector3::Zero() : points.front().normal; }
    Vector3 Point() const { return points.empty() ? Vector3::Zero() : points.front().point; }
};

// Interface for components that react when colliders touch. A listener is notified about the colliders on its own object. If that object
// has a RigidBody, the listener is notified about all colliders of the body.
//
// These functions are called after the physics step, even if the component is disabled. They may destroy any object. The "Stayed" functions
// are called in each further step in which the colliders touch. The "Left" functions aren't called if the other collider was destroyed.
class ContactListener {
public:
    virtual ~ContactListener() = default;
    virtual void ContactEntered(const Contact&) {}
    virtual void ContactStayed(const Contact&) {}
    virtual void ContactLeft(const Contact&) {}

    // Called instead of the functions above if at least one of the two colliders is a trigger.
    virtual void TriggerEntered(Collider& /*other*/) {}
    virtual void TriggerStayed(Collider& /*other*/) {}
    virtual void TriggerLeft(Collider& /*other*/) {}
};

} // namespace engine
