#pragma once
#include "engine/object/Layers.h"
#include "engine/physics/ContactListener.h"
#include "engine/physics/Physics.h"
#include "game/Game.h"

namespace zento {

class AiCarContrtoller;

// What a driver sees: once a frame of the race it sweeps boxes ahead, into the neighbouring lanes and, on bots and
// police, to both sides, and says how to get past what is there.
class VehicleSensor : public Component {
public:
    // ---- what the driver reads ----
    bool isObstacleInPath = false; // it must leave its normal steering
    int turnmultiplyer = 0;        // -1 to the left, 0 straight on, 1 to the right
    bool applyBrake = false, takeReverse = false;

    LayerMask layerBlockers = 0; // what the sweeps can hit
    Ref<Collider> vehicleCollider;
    Vector3 vehicleBoundSize;                                                     // width, height, length in m
    float minDistanceToCheck = 20, maxDistanceToCheck = 30, distanceToCheck = 20; // m
    bool dontGoStraight = false, dontGoLeft = false, dontGoRight = false;
    bool isLeftClose = false, isRightClose = false; // there it cannot turn to now
    bool leftBlocked = false, rightBlocked = false; // something is alongside

    void Describe(Fields& fields) override;
    void Created() override;
    void Frame() override;

private:
    void BoxcastObstacleDetection();
    void JudgeWhatIsAhead(const CastHit& hit);
    void FindTurnAmount(const std::optional<CastHit>& ahead, float next); // m to the right that the next way point lies
    float BendAhead() const;

    Ref<AiCarContrtoller> vehicleController;
    Ref<Collider> lastHitCollider; // ahead, at the last decision
    int lastHitMultiplyer = 0;
    float sinceLook = 0; // s
};

// A zone that lets vehicles through in one direction at a time; the others wait in a queue for each lane.
class CustomizedVehicleControl : public Component, public ContactListener {
public:
    std::vector<Ref<AiCarContrtoller>> forwardQueueVehicles, backwardQueueVehicles;
    int totalVehiclesInside = 0; // admitted and not yet out

    void TriggerEntered(Collider& other) override;
    void TriggerLeft(Collider& other) override;
    void Frame() override;

private:
    std::vector<Ref<AiCarContrtoller>>& QueueOf(const AiCarContrtoller& vehicle);
    std::vector<Ref<AiCarContrtoller>> admitted;
    bool isForwardsTurn = false; // those of the forward queue were let in last
};

} // namespace zento
