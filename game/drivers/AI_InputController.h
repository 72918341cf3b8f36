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

// Drives the local car in place of the player when the game is set to that, and otherwise learns from how the player
// drives. It gives the car what a player would: pedals, steering and hand brake. Speeds are km/h, angles degrees and
// positive to the right.
// Its sources: AI_InputController (where it goes, pedals), AiOvertaking (others on the road), AiInputObstacles (what is
// right in the way), AiInputRecorder.
class AI_InputController : public Component {
public:
    static inline Ref<AI_InputController> instance; // the first one

    // ---- what the car reads ----
    float accelAI = 0, steerAI = 0; // -1 to 1
    bool handbrakeAI = false;

    // ---- way points and zones ----
    Ref<WaypointsDataHandler> waypoints;
    std::vector<Vector3> waypointsOffsettedPosition;
    std::vector<float> totalZoneDistance;                                                         // m, of each zone
    int waypointIndex = 0, nextWaypointIndex = 1, previousWaypointIndex = 0;                      // the one it drives to
    int nearestWaypointIndex = 0, nearestNextWaypointIndex = 1, nearestPreviousWaypointIndex = 0; // the one ahead of it
    int currentZoneIndex = 0, nextZoneIndex = 1;
    float currentZoneDistance = 0; // m into the zone
    int zoneProgressPercent = 0;   // 0 to 99

    // ---- where it aims ----
    Vector3 targetPos;
    Vector3 forwardDirection; // where it points or, in a drift, where it goes
    float angleBetweenTarget = 0, angleBetweenNearestTarget = 0;

    // ---- pick-ups, in the order in which it should take them ----
    std::vector<Ref<Powerups>> normalPowerups;
    Ref<Powerups> specialPowerup; // the key of the mystery box

    // Degrees from `forward`, level with the ground; -180 for what is just behind.
    static float AngleInPlane(Vector3 from, Vector3 forward, Vector3 to);
    // Metres beside the way from `current` to `next`, to the right when positive.
    static Vector3 GetOffsettedPosition(Vector3 current, Vector3 currentForward, Vector3 next, float offset);

    // ---- learning ----
    std::map<int, std::vector<PlayerPlaystyleAIData>> tempZoneData; // by turn type: the zones that were driven in this race
    void SetListSize();                                             // before the first sample
    void ReadUserGameplay();                                        // each frame
    void SplitSavedDataIntoCategories(PlaystyleRecording& dataFile);
    void SaveDataToLocalFile(); // for whoever makes the drivers' data
    static int FindSegmentIndex(float offset);

    void Created() override;
    void Describe(Fields& fields) override;
    void Frame() override;

private:
    float Speed() const;
    bool IsPast(int index, int next) const;
    bool HasZones() const;

    // ---- where it goes, pedals ----
    void SetWaypointsDatas();
    void SetBoxcastDatas();
    void SetOffsettedWaypoints();
    void FetchTarget();
    void FollowNearestWaypoint();
    void FollowZone();
    Vector3 GetOffsettedPointInTarget();
    void DetectPowerups();
    void GetTargetData();
    void GetAIInputs();

    // ---- what is in the way ----
    // What a box found that was pushed ahead of the car, from its middle or from a lane beside it.
    struct FrontHit {
        Ref<Collider> collider; // none: nothing
        float distance = 0;     // m
        HitObjectLayer layer = HitObjectLayer::None;
        HitObjectType type = HitObjectType::None;
        bool isMovingAway = false;
        explicit operator bool() const { return bool(collider); }
        bool IsWall() const { return type == HitObjectType::Wall; }
        bool IsInTheWay() const { return (type == HitObjectType::Vehicle || type == HitObjectType::Powerup) && !isMovingAway; }
    };
    struct SideBlock {
        bool isBlocked = false;
        HitObjectType type = HitObjectType::None;
        bool IsWall() const { return type == HitObjectType::Wall; }
    };
    enum class Way { Straight, Left, Right };

    // ---- others on the road ----
    struct RoadPlace {
        float along = 0, across = 0; // m from the car along the road, and to the right of its middle
        Vector3 forward;             // where the road leads there
    };
    struct Neighbour {
        float across = 0, width = 0;          // m to the right, when it meets them; between the middles when both touch
        float gap = 0, closing = 0, time = 0; // m, m/s, s until they meet
    };
    std::optional<RoadPlace> PlaceOnRoad(Vector3 point) const;
    Vector3 PointOnRoad(float along, float across) const;
    float StretchDriven() const; // m since the last way point
    std::vector<Neighbour> Neighbours(RoadPlace own, float speed) const;
    void AddTraps(std::vector<Neighbour>& found, RoadPlace own, float speed) const;
    float CostOf(float across, RoadPlace own, float line, const std::vector<Neighbour>& others, float& needed) const;
    float BendSpeed() const;
    void FindRoom();
    float passing = 0;       // m to the right of the road's middle, where it wants to be
    bool isPassing = false;  // it has left its line for that
    float neededBraking = 0; // m/s², not to run into who cannot be passed

    void GetObstacleInputs();
    void BoxcastFromCar();
    void SidecastForBlockDetection();
    void RearBoxcast();
    void TakeFrontHit(const std::optional<CastHit>& hit);
    void TakeSideHit(FrontHit& side, const std::optional<CastHit>& hit, Vector3 origin, bool isLeft);
    bool IsOnThatSide(const Collider& obstacle, Vector3 origin, bool isLeft) const;
    float BearingOfMovingVehicle(const Collider& collider) const; // from it to the car; 90 when it does not move
    bool IsPassable(const FrontHit& hit) const;
    void ObstaclesConclusion();
    void FindPath();
    Way ChooseWay() const;
    Way ChooseBetweenHits() const;
    Way ChooseWhenWedgedIn() const;
    Way ChooseByKind() const;
    Way ChooseByRoom(Way ifBothAreForbidden) const;
    Way TurnUsingDistanceDifference() const;
    Way Preferred(float angle) const;
    Way PastObstacle() const;
    void ChangeAcceleration();
    void KeepDistance();
    void ChangeSteer();

    // For who lays out a track: the line that it drives, and where it aims. A play script calls it by `set BaseCar_1 gizmos true`.
    void SetGizmos(bool areShown);
    bool hasGizmos = false;
    Ref<Beam> targetLine;

    Ref<CarControl> car; // on the same object
    Bounds carBounds;
    float inputSmoothTime = 0.1f; // s
    float tempAccelAI = 0, tempSteerAI = 0, accelVelocity = 0, steerVelocity = 0;
    bool tempHandbrakeAI = false;
    float handBrakeTimer = 0;  // s
    int allowedOffsetSide = 0; // -1, 0 or 1
    int upcomingPowerupIndex = 0;

    Vector3 boxcastHalfExtents, sideBoxcastExtents, rearBoxcastExtents;
    float straightBoxcastDistance = 50, sideBoxcastDistance = 0, rearBoxcastDistance = 0; // m
    LayerMask obstacleLayers = 0;
    Vector3 straightBoxcastPosition;
    FrontHit directHit, leftHit, rightHit;
    Ref<Collider> previousDirectHit;
    SideBlock leftSide, rightSide, rear;
    bool frontObstacleComingTowardsThePlayer = false;
    bool frontObstacleIsCloser = false, dontGoStraight = false, CanGoReverse = false, dontGoLeft = false, dontGoRight = false;
    bool pathFoundAlready = false;
    Way way = Way::Straight;

    // ---- AiInputRecorder.cpp ----
    void FindCurrentTurnDistance();
    void FindTurnProgress();
    void IsWaypointCrossed();
    void StoreTurnData(int index);
    void SaveTurnData();
    PlayerPlaystyleAIData sampled; // of the zone that is driven
    int currentTurnIndex = 0, nextTurnIndex = 1, previousTurnIndex = 0;
    float currentTurnDistance = 0;                                 // m
    int previousCompletionOfTurn = 0, currentCompletionOfTurn = 0; // percent
    int newwaypointIndex = 0, newnextWaypointIndex = 0, newpreviousWaypointIndex = 0;
};

} // namespace zento
