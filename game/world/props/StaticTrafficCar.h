#pragma once
#include "engine/physics/ContactListener.h"
#include "game/Game.h"

namespace engine {
class RigidBody;
}

namespace zento {

// A parked car. While it stands still, it is only a trigger. When something hits it, it gets a rigid body for some seconds, so that it can be pushed
// away.
class StaticTrafficCar : public Component, public ContactListener {
public:
    std::vector<Ref<SceneObject>> wheels;
    float weight = 900;         // kg
    float vehicleWidth = 0;     // metres; size of the car, used by blasts
    float vehicleLength = 0;    // metres
    float vehicleHeight = 0;    // metres
    float minSpeedToRotate = 1; // m/s; the wheels don't turn at a lower speed
    bool hasRigidbody = false;
    bool isRemovingRigidbody = false; // true while RemoveBody is waiting

    void AddTemporaryBody(); // call this when a blast or a bullet hits the car

    void Describe(Fields& fields) override;
    void FirstFrame() override;
    void Frame() override;
    void TriggerEntered(Collider& other) override;
    void TriggerLeft(Collider& other) override;

private:
    void AddBody();
    void RemoveBodySoon();
    Routine RemoveBody(); // first waits until the car stands still, but at most 8 seconds
    Ref<Collider> boxCollider;
    Ref<RigidBody> rb;
    Vector3 moveDir{1, 0, 0}; // the wheels turn around this axis
    Vector3 carDirection;     // direction from this car to the object that hit it last
};

} // namespace zento
