#pragma once
#include "engine/math/Scalar.h"
#include "engine/object/Event.h"
#include "engine/object/Layers.h"
#include "engine/render/Camera.h"
#include "game/Game.h"

namespace engine {
struct Touch;
}

namespace zento {

class CarControl;
class CarControlBase;

enum class CameraPlacement : int { Front = 0, Near = 1, far = 2 };

// The camera of a race. It follows the local player's car and reacts to its speed, jumps and crashes. It also shows the finish.
class CameraControls : public Component {
public:
    static constexpr int frameOrder = 100; // runs after all components that move the car
    static inline Ref<CameraControls> instance;
    static inline Event<> moved; // raised in each frame, after the camera has moved

    // ---- the car and the camera ----
    Ref<CarControl> carScript;
    Ref<SceneObject> car;
    Ref<SceneObject> carTarget;            // the point that the camera follows; a child of the car
    Ref<SceneObject> playerTarget, target; // `target` is playerTarget if isPlayerCamera is set, otherwise carTarget
    Ref<Camera> cam;
    int nitrousType = 0;                           // see CarNitrous::nitrousType
    Ref<SceneObject> InGameVolumeExplosionProfile; // colours of the picture during an explosion

    // ---- distance from the target in m ----
    float distanceFromTarget = 4.5f;
    float farCamAdditionalDistance = 1; // added if the player chose the far camera
    float pullbackOffset = 1.5f;        // added while the car starts or a power-up speeds it up
    float brakeOffset = 0;              // added while the car brakes or a power-up slows it down
    float maxCrashOffset = -0.5f;       // added in a hard crash
    float nitrousSingleOffset = 0.85f;  // added during nitrous from a single tap
    float nitrousDoubleOffset = 1;      // added during nitrous from a double tap

    // ---- field of view in degrees ----
    float defaultFOV = 60;              // while the car stands
    float topSpeedDifferenceInFOV = 15; // added at top speed while accelerating straight ahead
    float noAccelDifferenceInFOV = 15;  // added at top speed while coasting, drifting or steering fully
    float rearCamFOV = 80;              // while the player looks back
    float rearCamPreviousFOV = 60;      // after looking back
    // Each of these applies at the same time as the distance offset with the same name.
    float pullbackFOV = 80, brakeFOV = 55, nitrousSingleFOV = 100, nitrousDoubleFOV = 110;

    float shootFOVDifference = 20;  // added when the player fires a weapon
    float shootPullbackTime = 0.1f; // seconds that the change after a shot lasts
    Curve shotFOVChange;            // strength of the change after a shot (0 to 1) over the fraction of shootPullbackTime that has passed

    // ---- rotation in degrees; positive pitch looks down ----
    float xAxisDefaultRotation = 15;       // pitch on level ground
    float xAxisHighRotation = 40;          // maximum pitch, while the car falls
    float xAxisLowRotation = 0;            // minimum pitch, while the car rises
    float xAxisDriftRotation = 8;          // pitch in a drift
    float zAxisRotationMax = 6;            // roll at full steering
    Vector3 jitterValue{0.3f, 0.3f, 0.3f}; // maximum shaking at top speed
    Curve xAxisRubberBandMultiplier;       // swings the pitch after a landing

    // The time in seconds that each angle takes to follow the car.
    float xRotationSmoothDampTime = 0.75f, yRotationSmoothDampTime = 0.75f, zRotationSmoothDampTime = 0.75f;

    // ---- dragging the view ----
    float rotationSpeedY = 5;
    float camResetDelay = 1.5f;                    // seconds after a drag until the camera controls its pitch again
    float xDragOffset = 0.3f, yDragOffset = 0.05f; // drags can't start this close to the edge of the screen; fractions of its width and height

    // ---- the camera that looks at a player ----
    bool isPlayerCamera = false;
    float playerCamDistance = 2.5f;
    float playerCamXAxisHighRotation = 40, playerCamXAxisLowRotation = -25;
    float playerCamRotationSpeedY = 30;
    LayerMask playerCamObstacleLayer = 0;

    // ---- set by power-ups, weapons, the finish line and screens ----
    bool isBoosted = false;         // true while a power-up speeds the player's car up
    bool isDragged = false;         // true while a power-up slows the player's car down
    bool startLookAt = false;       // true while the camera looks at the exploded car
    bool lookAtRestart = false;     // true when the camera has shown the explosion and the car must be respawned
    bool teleportedJustNow = false; // not used by the camera
    bool touchInRegion = false;     // true while a finger is in the area where the player can drag the view
    bool weaponJitter = false;
    float weaponJitterMultiplier = 0, weaponJitterFrequency = 0.4f; // strength of the shaking is the product of both
    bool finishLineCinematics = false;                              // true while the camera shows the finish
    int finishLineCinematicCount = -1;                              // the way the finish is shown; 0: cuts, 1: drone, 2: glide, 3: look and zoom
    Vector3 finishDirection;                                        // driving direction at the finish line
    std::vector<Ref<SceneObject>> cutShots;                         // camera positions for the cuts
    std::vector<Ref<SceneObject>> angleShots;                       // the drone, followed by the points on its path
    Ref<SceneObject> showcase2Target;                               // where the camera glides to
    float finishFovScale = 60;                                      // field of view while gliding

    CameraPlacement camPlacement = CameraPlacement::Near;
    LayerMask obstacleLayers = 0; // the camera doesn't move behind objects in these layers

    void CameraSwitch();
    void RearCam(int isActive);
    void StartRearCam();
    void StopRearCam();
    void SetNewCameraPlacement();
    void SwitchTarget(); // updates `target`
    void SetFarClip(float farClip);
    void SubscribeToNitrousEvent();
    void NitrousUsageCallback(int type);
    void CrashCamera(float impact);
    void WeaponShotCameraPullback();
    void TeleportCameraSnapping();                                   // shows the start of a teleport
    void RecoveryCameraPlacement(const SceneObject& targetPosition); // places the camera behind this object
    void FollowOpponent(SceneObject& opponent);                      // lets a player who is out of the race watch an opponent

    void Describe(Fields& fields) override;
    void Created() override;
    void FirstFrame() override;
    void LateFrame() override;
    void Destroyed() override;

private:
    // What happens to the car. This determines the camera's distance and field of view.
    enum class Situation { Normal, WeaponShot, Crash, Nitrous, PullBack, Brake };
    struct ViewTarget {
        Situation situation = Situation::Normal;
        float distanceOffset = 0; // m
        float fieldOfView = 0;    // degrees
        float smoothTime = 0;     // seconds
    };
    struct PitchTarget {
        float angle = 0;      // degrees
        float smoothTime = 0; // seconds
    };

    void FollowCar();
    const CarControlBase& FollowedCar() const; // the opponent whom the player watches, or the player's own car
    void UpdateDrivingDirection();
    void UpdateDistanceAndFieldOfView();
    ViewTarget AdvanceWeaponShot(); // also advances the timer of the shot
    ViewTarget AdvanceCrash();      // also advances the timer of the crash
    ViewTarget ViewTargetForDriving() const;
    void ApproachViewTarget(const ViewTarget& viewTarget);
    void UpdateRotation();
    void RotateAutomatically();
    void TurnWithCar();
    PitchTarget DetectJumpsAndChoosePitch();
    PitchTarget ContinueLandingSwing();
    void AddJitter();
    void UpdatePosition();
    void PlaceBehindTarget(float wantedDistance, float castDistance, float halfSize, LayerMask layers);
    void ShowRearView();

    const Touch* FindDragTouch() const;
    void UpdateDrag();
    void RotateByDrag();

    void LookAtExplodedCar();
    void ShowFinish();
    void ShowCutShots();
    void ShowDroneFlight();
    void ShowGlide();
    void ShowZoom();
    void WatchFinishedCar();
    void KeepInFrontOfWalls();
    float GlideTowards(Transform& moved, const Transform& destination, float smoothTime); // returns the remaining distance

    float FractionOfTopSpeed() const;
    Vector3 ToWorldPointAtCar(Vector3 localPoint) const;

    // ---- distance and field of view ----
    float tempDistance = 0;           // current distance from the target
    float tempAdditionalDistance = 0; // farCamAdditionalDistance, or 0 for the near camera
    float tempOffset = 0;             // part of the distance that depends on the current situation
    float tempFOV = 60;               // current field of view
    float tempDefaultFOV = 60;        // field of view at the current speed if nothing else happens
    float distanceVelocity = 0, offsetVelocity = 0, fovVelocity = 0;
    Situation currentSituation = Situation::Normal;

    // ---- crashes and weapons ----
    bool carCrashed = false, crashJitter = false;
    float collisionImpact = 0, crashOffset = 0, crashFOV = 0;
    float crashTimer = 0, crashTimerLimit = 0; // seconds
    float crashJitterMultiplier = 0, crashJitterFrequency = 0.4f;
    RoutineHandle crashShake; // timer that stops the shaking
    bool weaponShot = false;
    float shootFOVTimer = 0; // seconds

    // ---- rotation ----
    Vector3 targetAngle, angleVelocity; // degrees, degrees per second
    bool resetRotation = false;         // true while the car moves, so that the camera turns with it
    bool isReverse = false;
    float reverseTimer = 0;         // seconds that the car has driven backwards
    float previousYVelocityCar = 0; // vertical speed in the previous frame, in m/s
    bool rubberBandXaxis = false;   // true while the camera swings after a landing
    float rubberBandXStartRotation = 0, rubberBandTimer = 0;
    float jitterTimer = 0; // seconds since the last shake

    // ---- dragging the view ----
    bool rotationControlledByUser = false, isDragging = false;
    bool isHeldAfterDrag = false; // true while the view stays as the player dragged it
    int touchFingerID = -1;       // the finger that drags; -1 for none
    float dragInput = 0;          // pixels that the view still has to follow
    float resetTimer = 0;         // seconds since the drag ended

    // ---- explosion and finish ----
    bool rearCam = false;
    float carExplodedTimer = 0;
    float cutShotTimer = 0.6f;             // seconds until the next cut
    float timer3 = 0;                      // seconds that the camera has looked at the car
    int currentShot = 0, currentAngle = 1; // indices in cutShots and angleShots
    Vector3 showVelocity;
};

} // namespace zento
