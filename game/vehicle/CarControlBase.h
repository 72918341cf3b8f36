#pragma once
#include "engine/physics/Collider.h"
#include "engine/physics/RigidBody.h"
#include "game/vehicle/CarData.h"

namespace zento {

class GamePlayVFX;

// What every racing car has, the local one and those of opponents.
class CarControlBase : public Component {
public:
    static constexpr float SPEEDCONSTANTMULTIPLIER = 1.67f; // from `speed` to the speed that is shown

    float smokeIntensity = 0;
    float speed = 0;                               // km/h
    float currentSpeedFactor = 0;                  // share of the limit in the current direction
    float airborneTimer = 0, prevAirBorneTime = 0; // s of this jump, until its landing is heard, and of the one before
    float brakeTime = 0;                           // s that the brake or reverse input has been held
    Ref<GamePlayVFX> gVfx;
    FloorType floor = FloorType::Road;
    WheelContact hit;                     // last ground contact of a wheel; without a collider: none
    std::vector<Ref<Collider>> _collider; // of the body
    float steer = 0, accel = 0;           // -1 to 1
    bool brake = false;                   // against the direction of travel
    bool isAirborne = false, isDrifting = false;
    Vector3 carLocalVelocity;                        // m/s in the car's axes
    bool isBoosted = false, isDragged = false;       // by power-ups
    std::function<void(FloorType)> _floorTypeUpdate; // told in every physics step
    Ref<RigidBody> myRigidbody;
    float stationaryTolerance = 0.005f; // m/s
    double sandTouched = -1;            // when a wheel last did

    bool IsStationary() const { return myRigidbody && myRigidbody->Velocity().LengthSquared() < stationaryTolerance * stationaryTolerance; }
    void IgnoreCollisions(const std::vector<Ref<Collider>>& _col, const std::vector<WheelComponent>& _wCom); // of another car
    // Kinds of contact: 0 unclassified, 1 ordinary, 2 ramp, 3 ramp of a power-up.
    void GroundCollision_FloorCheck(uint8_t& groundColliding, bool isOpponent);
    static void HoldUntilStart(RigidBody& vehicle); // in each physics step
    void FixedStep() override;
    void Destroyed() override;
};

} // namespace zento
