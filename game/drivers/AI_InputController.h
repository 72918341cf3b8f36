#pragma once
#include "engine/physics/Physics.h"
#include "engine/render/Beam.h"
#include "game/Game.h"
#include "game/core/PlayerPlaystyleAIData.h"

namespace zento {

class CarControl;
class Powerups;
class WaypointsDataHandler;

enum class HitObjectLayer { None, WallCollider, TopWallCollider, Arrows, RoadBlocks, TrafficVehicle, Bots, Powerup };
enum class HitObjectType { None, Wall, Vehicle, Powerup };

// Drives the local player's car if GameManager::isAiControlled is set. Otherwise, it can record how the player drives. It controls the car as a
// player does, with pedals, steering and handbrake. Speeds are in km/h. Angles are in degrees and positive to the right.
//
// Source files: AI_InputController (route, pedals), AiOvertaking (plans how to pass other vehicles), AiInputObstacles (avoids obstacles right in
// front of the car), AiInputRecorder (records the player).
class AI_InputController : public Component {
public:
    static inline Ref<AI_InputController> instance; // the first one that was created

    // ---- input for the car ----
    float accelAI = 0; // -1 (brake or reverse) to 1 (full throttle)
    float steerAI = 0; // -1 (left) to 1 (right)
    bool handbrakeAI = false;

    // ---- route ----
    Ref<WaypointsDataHandler> waypoints;             // null if the track has no waypoints for this class
    std::vector<Vector3> waypointsOffsettedPosition; // the driving line: the positions of the waypoints, moved by their offsets
    // The waypoint that the car steers to, and its neighbours. The car changes to the next waypoint before it has reached this one.
    int waypointIndex = 0, nextWaypointIndex = 1, previousWaypointIndex = 0;
    // The first waypoint that the car hasn't passed yet, and its neighbours.
    int nearestWaypointIndex = 0, nearestNextWaypointIndex = 1, nearestPreviousWaypointIndex = 0;
    std::vector<float> totalZoneDistance; // length of each zone of the track in metres
    int currentZoneIndex = 0, nextZoneIndex = 1;
    float currentZoneDistance = 0; // m; how far the car has driven in the current zone
    int zoneProgressPercent = 0;   // 0 to 99

    // ---- target ----
    Vector3 targetPos;                   // the car steers to this point
    Vector3 forwardDirection;            // the heading of the car; while it drifts, the direction in which it moves
    float angleBetweenTarget = 0;        // from forwardDirection to targetPos
    float angleBetweenNearestTarget = 0; // from forwardDirection to the waypoint at nearestWaypointIndex

    // ---- pickups that the car steers to ----
    std::vector<Ref<Powerups>> normalPowerups; // in driving order
    Ref<Powerups> specialPowerup;              // the special pickup of this race, such as the key of the mystery box

    // Returns the angle between `forward` and the direction from one point to another, seen from above. It is -180 for a point exactly behind.
    static float AngleInPlane(Vector3 from, Vector3 forward, Vector3 to);
    // Moves the point `current` to the side by `offset` metres, at a right angle to the road towards `next`. A positive offset is to the right.
    static Vector3 GetOffsettedPosition(Vector3 current, Vector3 currentForward, Vector3 next, float offset);

    // ---- recording ----
    std::map<int, std::vector<PlayerPlaystyleAIData>> tempZoneData;  // records of this race, sorted by the turn type of their zone
    void SetListSize();                                              // prepares the record of the next zone
    void ReadUserGameplay();                                         // records the player; CarControl calls it in each frame
    void SplitSavedDataIntoCategories(PlaystyleRecording& dataFile); // moves the records to WaypointsDataHandler and copies all its records
    void SaveDataToLocalFile();                                      // a tool for developers; saves the records on this device
    static int FindSegmentIndex(float offset);                       // returns the segment of the road, 0 to 9, for an offset from -1 to 1

    void Created() override;
    void Describe(Fields& fields) override;
    void Frame() override;

private:
    float Speed() const;
    bool HasPassedWaypoint(int index, int nextIndex) const; // returns true if the car is beside the waypoint or beyond it
    bool HasZones() const;

    // ---- AI_InputController.cpp: route, pedals ----
    void SetWaypointsDatas();
    void SetBoxcastDatas();
    void SetOffsettedWaypoints();
    void FetchTarget(); // updates the route and the target
    void UpdateWaypoint();
    void UpdateNearestWaypoint();
    void UpdateZone();
    Vector3 GetOffsettedPointInTarget();
    void DetectPowerups(); // steers to a pickup if there is one ahead
    void DetectNormalPowerup();
    void DetectSpecialPowerup();
    float AngleFromHeading(Vector3 point) const; // never negative
    void GetTargetData();
    void GetAIInputs(); // chooses acceleration and handbrake
    void UpdateHandbrake();

    // ---- AiOvertaking.cpp: passing other vehicles ----
    struct RoadPosition {
        float ahead = 0;       // m along the road from the car; negative behind the car
        float offset = 0;      // m to the right of the middle of the road
        Vector3 roadDirection; // horizontal
    };
    // A vehicle, bomb or brake pad that the car will soon reach.
    struct Hazard {
        float offset = 0;           // m to the right of the middle of the road, at the time when the car reaches the hazard
        float touchingDistance = 0; // m; the car touches the hazard if their offsets differ by less
        float gap = 0;              // m along the road; 0 if the car and the hazard are side by side
        float closingSpeed = 0;     // m/s; 0 for bombs and brake pads, because the car doesn't brake for them
        float secondsLeft = 0;      // time until the car reaches the hazard
    };
    struct OffsetRating {
        float cost = 0;          // lower is better
        float neededBraking = 0; // m/s²; prevents the car from hitting a vehicle that it can't pass
    };
    std::optional<RoadPosition> FindRoadPosition(Vector3 point) const; // returns nothing if the point isn't on the road near the car
    Vector3 PointOnRoad(float distanceAhead, float offset) const;
    float DistanceSinceLastWaypoint() const; // m
    std::vector<Hazard> FindVehiclesAhead(const RoadPosition& carPosition, float speed) const;
    std::vector<Hazard> FindTrapsAhead(const RoadPosition& carPosition, float speed) const;
    OffsetRating RateOffset(float offset, const RoadPosition& carPosition, float lineOffset, const std::vector<Hazard>& hazards) const;
    float SafeBendSpeed() const; // m/s
    void PlanOvertaking();
    float plannedOffset = 0;   // m to the right of the middle of the road; where the car wants to drive
    bool isOvertaking = false; // true while the car leaves its driving line to avoid hazards, and until it has returned
    float neededBraking = 0;   // m/s²

    // ---- AiInputObstacles.cpp: avoiding obstacles right in front of the car ----
    enum class Direction { Straight, Left, Right };
    enum class VehicleMotion { Other, TowardsCar, AwayFromCar };
    // The first obstacle ahead, either in the car's own lane or in a neighbouring one.
    struct FrontObstacle {
        Ref<Collider> collider; // null if there is no obstacle
        float distance = 0;     // m
        HitObjectType type = HitObjectType::None;
        bool isMovingAway = false;
        explicit operator bool() const { return bool(collider); }
        bool IsWall() const { return type == HitObjectType::Wall; }
        bool IsVehicleInTheWay() const { return (type == HitObjectType::Vehicle || type == HitObjectType::Powerup) && !isMovingAway; }
    };
    // The space directly beside or behind the car.
    struct AdjacentSpace {
        bool isBlocked = false;
        HitObjectType type = HitObjectType::None; // what blocks it
        bool IsWall() const { return type == HitObjectType::Wall; }
    };

    void GetObstacleInputs();

    void BoxcastFromCar(); // detects all obstacles
    Vector3 NeighbouringLane(float offset) const;
    std::optional<CastHit> FindObstacleAhead(Vector3 start) const;
    void SidecastForBlockDetection();
    AdjacentSpace CheckSide(Vector3 direction) const;
    void RearBoxcast();
    void UpdateDirectHit(const std::optional<CastHit>& hit);
    // Returns the obstacle in a neighbouring lane. `side` is Left or Right, and `start` is the start of the box cast in that lane.
    FrontObstacle ObstacleInLane(const std::optional<CastHit>& hit, Vector3 start, Direction side) const;
    bool IsOnSide(const Collider& obstacle, Vector3 laneStart, Direction side) const;
    VehicleMotion MotionOf(const Collider& collider) const; // returns Other unless the collider is a vehicle that is faster than the car

    void ObstaclesConclusion(); // decides which directions are forbidden
    bool IsLaneForbidden(const FrontObstacle& obstacle) const;
    bool CanOvertake(const FrontObstacle& obstacle) const; // returns true if PlanOvertaking already takes care of the obstacle

    void FindPath(); // chooses a direction
    Direction ChooseDirectionAroundObstacle() const;
    Direction ChooseWithBothSidesBlocked() const;
    Direction ChooseWithBothLanesOccupied() const;
    Direction ChooseWithOneSideBlocked() const;
    Direction ChooseLaneWithoutWall() const;
    Direction ChooseAllowedLane(Direction directionIfBothAreForbidden) const;
    Direction TurnUsingDistanceDifference() const; // chooses the lane with more room
    Direction DirectionTowards(float angle) const;
    Direction ShorterWayAroundObstacle() const;

    void ChangeAcceleration();
    void KeepDistance();
    void ChangeSteer();

    Ref<CarControl> car;                        // on the same object
    Bounds carBounds;                           // world bounds of the car's body at the start of the race; only their size is used
    float inputSmoothTime = 0.1f;               // s
    float tempAccelAI = 0, tempSteerAI = 0;     // accelAI and steerAI while they are computed
    float accelVelocity = 0, steerVelocity = 0; // for SmoothDamp
    bool tempHandbrakeAI = false;
    float handBrakeTimer = 0;     // s
    int allowedOffsetSide = 0;    // side to which the target can be moved during a drift: -1 (left), 1 (right), 0 (both)
    int upcomingPowerupIndex = 0; // index in normalPowerups

    Vector3 boxcastHalfExtents, sideBoxcastExtents, rearBoxcastExtents;
    float straightBoxcastDistance = 50, sideBoxcastDistance = 0, rearBoxcastDistance = 0; // m
    LayerMask obstacleLayers = 0;
    Vector3 straightBoxcastPosition; // the middle of the car
    FrontObstacle directHit;         // in the car's own lane
    FrontObstacle leftHit, rightHit; // in the neighbouring lanes
    Ref<Collider> previousDirectHit; // the obstacle that was in the car's own lane before the current one
    AdjacentSpace leftSide, rightSide, rear;
    bool frontObstacleComingTowardsThePlayer = false;
    bool frontObstacleIsCloser = false; // true if the obstacle in the car's own lane is close
    bool dontGoStraight = false, dontGoLeft = false, dontGoRight = false;
    bool CanGoReverse = false;
    bool pathFoundAlready = false; // true if the car keeps its direction until it has passed the obstacle
    Direction chosenDirection = Direction::Straight;

    // ---- AiInputRecorder.cpp: recording the player ----
    void FindCurrentTurnDistance();
    void FindTurnProgress();       // records all samples since the last frame
    void IsWaypointCrossed();      // updates the waypoints; at the end of a zone, stores its record
    void StoreTurnData(int index); // records one sample
    void SaveTurnData();           // stores the record of the current zone
    PlayerPlaystyleAIData currentRecord;
    int currentTurnIndex = 0, nextTurnIndex = 1, previousTurnIndex = 0;               // zones of the track
    float currentTurnDistance = 0;                                                    // m; how far the car has driven in the current zone
    int previousCompletionOfTurn = 0;                                                 // percent of the zone that has been recorded
    int currentCompletionOfTurn = 0;                                                  // percent of the zone that the car has driven
    int newwaypointIndex = 0, newnextWaypointIndex = 0, newpreviousWaypointIndex = 0; // the first waypoint that isn't passed yet, and its neighbours

    // ---- drawings for track designers ----
    // Shows the driving line and the target. A play script does this with `set BaseCar_1 gizmos true`.
    void SetGizmos(bool areShown);
    bool hasGizmos = false;
    Ref<Beam> targetLine;
};

} // namespace zento
