#pragma once
#include "engine/object/Layers.h"
#include "engine/physics/ContactListener.h"
#include "engine/physics/Physics.h"
#include "game/Game.h"

namespace zento {

class AiCarContrtoller;

// Detects obstacles around a bot, a traffic vehicle or a police car, and decides how the vehicle avoids them. AiCarContrtoller reads the result
// and steers.
class VehicleSensor : public Component {
public:
    // ---- result ----
    bool isObstacleInPath = false; // true if the vehicle has to steer as turnmultiplyer says, instead of towards its target point
    int turnmultiplyer = 0;        // -1: left, 0: straight on, 1: right
    bool applyBrake = false;
    bool takeReverse = false; // true if the vehicle has to reverse

    // ---- shape of the vehicle and range of the sensor ----
    LayerMask layerBlockers = 0; // layers that contain obstacles
    Ref<Collider> vehicleCollider;
    Vector3 vehicleBoundSize;                               // width, height and length in metres
    float minDistanceToCheck = 20, maxDistanceToCheck = 30; // m
    float distanceToCheck = 20;                             // m; how far the sensor looks straight ahead; depends on the speed

    // ---- detected obstacles ----
    bool dontGoStraight = false;                    // true if the vehicle has to avoid something straight ahead
    bool dontGoLeft = false, dontGoRight = false;   // true if something is ahead in the neighbouring lane
    bool isLeftClose = false, isRightClose = false; // true if that obstacle is too close to change to its lane
    bool leftBlocked = false, rightBlocked = false; // true if something is beside the vehicle; always false for traffic

    void Describe(Fields& fields) override;
    void Created() override;
    void Frame() override;

private:
    std::optional<CastHit> Sweep(Vector3 start, Vector3 halfSize, const Quaternion& rotation, Vector3 direction, float distance) const;
    void BoxcastObstacleDetection();
    void EvaluateObstacleAhead(const CastHit& hit); // sets dontGoStraight and applyBrake
    // Chooses a direction. nextWaypointOffset is the position of the next waypoint, in metres to the right of the vehicle.
    void FindTurnAmount(const std::optional<CastHit>& ahead, float nextWaypointOffset);
    void KeepCourseUnlessBlocked(float nextWaypointOffset);
    int ChooseSide(Collider* obstacle, float nextWaypointOffset) const;
    float BendAngleAhead() const;

    Ref<AiCarContrtoller> vehicleController;
    Ref<Collider> lastHitCollider; // what was straight ahead at the last decision
    int lastHitMultiplyer = 0;     // turnmultiplyer of the last decision
    float secondsSinceSweep = 0;
};

// An area where the road is too narrow for two directions. It lets the waiting vehicles of one lane through, then those of the other lane.
class CustomizedVehicleControl : public Component, public ContactListener {
public:
    std::vector<Ref<AiCarContrtoller>> forwardQueueVehicles, backwardQueueVehicles; // vehicles that have arrived and wait for their turn
    int totalVehiclesInside = 0;                                                    // vehicles whose turn it is and that haven't left yet

    void TriggerEntered(Collider& other) override;
    void TriggerLeft(Collider& other) override;
    void Frame() override;

private:
    std::vector<Ref<AiCarContrtoller>>& QueueOf(const AiCarContrtoller& vehicle);
    std::vector<Ref<AiCarContrtoller>> admittedVehicles;
    bool isForwardTurn = false; // true if the vehicles of the forward queue were let in last
};

} // namespace zento
