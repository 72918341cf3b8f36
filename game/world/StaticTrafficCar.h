#pragma once
#include "engine/physics/ContactListener.h"
#include "game/Game.h"

namespace engine {
class RigidBody;
}

namespace zento {

// A parked car: a trigger at rest, a body while it settles or is pushed.
class StaticTrafficCar : public Component, public ContactListener {
public:
    std::vector<Ref<SceneObject>> wheels;
    float weight = 900;                                           // kg
    float vehicleWidth = 0, vehicleLength = 0, vehicleHeight = 0; // m, for blasts
    float minSpeedToRotate = 1;                                   // m/s from which its wheels turn
    bool hasRigidbody = false, isRemovingRigidbody = false;

    void AddTemporaryBody(); // pushed by a blast, which never leaves it: rests again after a while

    void Describe(Fields& fields) override;
    void FirstFrame() override;
    void Frame() override;
    void TriggerEntered(Collider& other) override;
    void TriggerLeft(Collider& other) override;

private:
    void AddBody();
    void RemoveBodySoon();
    Routine RemoveBody();
    Ref<Collider> boxCollider;
    Ref<RigidBody> rb;
    Vector3 moveDir{1, 0, 0}; // axle of the wheels
    Vector3 carDirection;     // from it to whoever pushed it last
};

} // namespace zento
