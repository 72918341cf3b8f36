#pragma once
#include "engine/physics/Collider.h"
#include "engine/physics/RigidBody.h"
#include "game/vehicle/CarData.h"

namespace zento {

class GamePlayVFX;

// The state of a player's car in a race. In multiplayer races, the cars of the other players have this component. The local player's car has the
// derived class CarControl. Bots have neither.
class CarControlBase : public Component {
public:
    // The kinds of ground that GroundCollision_FloorCheck distinguishes.
    enum GroundKind : uint8_t { UnknownGround = 0, OrdinaryGround = 1, RampGround = 2, PowerUpRampGround = 3 };

    static constexpr float SPEEDCONSTANTMULTIPLIER = 1.67f; // players see `speed` multiplied by this

    float smokeIntensity = 0;     // strength of the tyre smoke
    float speed = 0;              // km/h
    float currentSpeedFactor = 0; // fraction of the speed limit in the current direction, 0 to 1
    float airborneTimer = 0;      // seconds that the current jump has lasted; keeps its value after a very short jump
    float prevAirBorneTime = 0;   // seconds that the previous jump lasted
    float brakeTime = 0;          // seconds that the brake or reverse input has been held
    Ref<GamePlayVFX> gVfx;
    FloorType floor = FloorType::Road;    // the ground under the car
    WheelContact hit;                     // ground contact of the last wheel that was checked; its collider is null in the air
    std::vector<Ref<Collider>> _collider; // the colliders of the car's body
    float steer = 0;                      // -1 (left) to 1 (right)
    float accel = 0;                      // throttle: -1 (brake or reverse) to 1
    bool brake = false;                   // true while braking against the direction of travel
    bool isAirborne = false;              // true while no wheel touches the ground
    bool isDrifting = false;
    Vector3 carLocalVelocity;                        // m/s along the car's own axes; z is forward
    bool isBoosted = false, isDragged = false;       // true while a power-up speeds up or slows down this opponent's car
    std::function<void(FloorType)> _floorTypeUpdate; // passes `floor` on to the skid marks
    Ref<RigidBody> myRigidbody;
    float stationaryTolerance = 0.005f; // m/s; a slower car counts as stationary
    double lastSandContactTime = -1;    // game time at which a wheel last touched sand; always -1 for opponents' cars

    bool IsStationary() const { return myRigidbody && myRigidbody->Velocity().LengthSquared() < stationaryTolerance * stationaryTolerance; }
    // Lets this car drive through another car, which has these colliders and wheels.
    void IgnoreCollisions(const std::vector<Ref<Collider>>& _col, const std::vector<WheelComponent>& _wCom);
    // Updates `floor` and the sand smoke from the tag of the ground in `hit`. Sets `groundColliding` to a GroundKind.
    void GroundCollision_FloorCheck(uint8_t& groundColliding, bool isOpponent);
    // Keeps the vehicle from rolling off its place on the grid before the countdown. Call this in each physics step.
    static void HoldUntilStart(RigidBody& vehicle);
    void FixedStep() override;
    void Destroyed() override;
};

} // namespace zento
