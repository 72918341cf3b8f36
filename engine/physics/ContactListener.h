#pragma once
#include "engine/math/Vector.h"

#include <vector>

namespace engine {

class Collider;

struct ContactPoint {
    Vector3 point;
    Vector3 normal; // away from the other, towards the listener
};

// Valid during the call.
struct Contact {
    Collider& own;
    Collider& other;                  // its object has the tag, name and root
    std::vector<ContactPoint> points; // none when the contact ends
    Vector3 impulse;                  // N·s, received in this step
    Vector3 relativeVelocity;         // m/s, of the other as seen from here, just before they touched

    Vector3 Normal() const { return points.empty() ? Vector3::Zero() : points.front().normal; }
    Vector3 Point() const { return points.empty() ? Vector3::Zero() : points.front().point; }
};

// A component that is told what touches the colliders of its object, and, beside a RigidBody, all colliders of that
// body. Also while the component is disabled. Called after the physics step: anything may be destroyed here.
class ContactListener {
public:
    virtual ~ContactListener() = default;
    virtual void ContactEntered(const Contact&) {}
    virtual void ContactStayed(const Contact&) {}
    virtual void ContactLeft(const Contact&) {}
    virtual void TriggerEntered(Collider& /*other*/) {}
    virtual void TriggerStayed(Collider& /*other*/) {}
    virtual void TriggerLeft(Collider& /*other*/) {} // not for a destroyed one
};

} // namespace engine
