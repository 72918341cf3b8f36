#pragma once
#include "engine/math/Scalar.h"
#include "engine/object/Layers.h"
#include "engine/render/Camera.h"
#include "game/Game.h"

namespace zento {

class CarControl;
class CarControlBase;

enum class CameraPlacement : int { Front = 0, Near = 1, far = 2 };

// The camera of a race. Follows the local car and shows its speed, boosts, jumps and crashes.
class CameraControls : public Component {
public:
    static constexpr int frameOrder = 100; // after whoever moves the car
    static inline Ref<CameraControls> instance;

    // ---- set by the car ----
    Ref<CarControl> carScript;
    Ref<SceneObject> car;
    Ref<SceneObject> carTarget; // the point to follow
    Ref<SceneObject> playerTarget, target;
    Ref<Camera> cam;
    Ref<SceneObject> InGameVolumeExplosionProfile;

    // ---- distance and field of view: m, degrees ----
    float distanceFromTarget = 4.5f, farCamAdditionalDistance = 1;
    float pullbackOffset = 1.5f, brakeOffset = 0, maxCrashOffset = -0.5f; // added to the distance
    float defaultFOV = 60, topSpeedDifferenceInFOV = 15, noAccelDifferenceInFOV = 15;
    float rearCamFOV = 80, rearCamPreviousFOV = 60, pullbackFOV = 80, brakeFOV = 55;
    float nitrousSingleOffset = 0.85f, nitrousSingleFOV = 100, nitrousDoubleOffset = 1, nitrousDoubleFOV = 110;
    int nitrousType = 0; // 0 none, 1 single, 2 double use
    float shootFOVDifference = 20, shootPullbackTime = 0.1f;
    Curve shotFOVChange; // over 0 to 1

    // ---- angles: degrees, s ----
    float xAxisDefaultRotation = 15, xAxisHighRotation = 40, xAxisLowRotation = 0, xAxisDriftRotation = 8;
    float zAxisRotationMax = 6;
    float xRotationSmoothDampTime = 0.75f, yRotationSmoothDampTime = 0.75f, zRotationSmoothDampTime = 0.75f;
    Curve xAxisRubberBandMultiplier; // after a landing, over 0 to 0.75
    Vector3 jitterValue{0.3f, 0.3f, 0.3f};

    // ---- dragging the view ----
    float rotationSpeedY = 5, camResetDelay = 1.5f;
    float xDragOffset = 0.3f, yDragOffset = 0.05f; // margins, as shares of the screen
    float playerCamDistance = 2.5f, playerCamXAxisHighRotation = 40, playerCamXAxisLowRotation = -25, playerCamRotationSpeedY = 30;

    // ---- set and cleared by power-ups, weapons, finish line and screens ----
    bool isBoosted = false, isDragged = false;
    bool startLookAt = false;   // at the exploded car
    bool lookAtRestart = false; // that is over: the car recovers
    bool teleportedJustNow = false;
    bool touchInRegion = false; // a finger is in the area where the view can be dragged
    bool weaponJitter = false;
    float weaponJitterMultiplier = 0, weaponJitterFrequency = 0.4f;
    bool finishLineCinematics = false;
    int finishLineCinematicCount = -1; // 0 cut shots, 1 drone, 2 glide, 3 look and zoom
    std::vector<Ref<SceneObject>> cutShots, angleShots;
    Ref<SceneObject> showcase2Target;
    float finishFovScale = 60;
    bool isPlayerCamera = false;
    CameraPlacement camPlacement = CameraPlacement::Near;
    LayerMask obstacleLayers = 0, playerCamObstacleLayer = 0;

    void CameraSwitch();
    void RearCam(int isActive);
    void StartRearCam();
    void StopRearCam();
    void SetNewCameraPlacement();
    void SwitchTarget();
    void SetFarClip(float farClip);
    void SubscribeToNitrousEvent();
    void NitrousUsageCallback(int type);
    void CrashCamera(float impact);
    void WeaponShotCameraPullback();
    void TeleportCameraSnapping();
    void RecoveryCameraPlacement(const SceneObject& targetPosition);
    void FollowOpponent(SceneObject& opponent); // instead of the own car, once that is out of the race

    void Describe(Fields& fields) override;
    void Created() override;
    void FirstFrame() override;
    void LateFrame() override;
    void Destroyed() override;

private:
    // What the distance and the field of view answer to; a change starts their easing from rest.
    enum class Look { Normal, WeaponShot, Crash, Nitrous, PullBack, Brake };

    void FollowCar();
    const CarControlBase& FollowedCar() const;
    void CheckInput();
    void UpdateLook();
    void EaseLook(Look look, float offset, float fieldOfView, float smoothTime);
    void UpdateRotation();
    void RotateAutomatically();
    void TurnWithCar();
    float PitchAim(float& smoothTime);
    void AddJitter();
    void UpdatePosition();
    void PlaceBehind(float idleDistance, float castDistance, float halfSize, LayerMask layers);
    void ShowRearView();
    void DragView();
    void RotateByDrag();
    void LookAtWreck();
    void PlayFinish();
    void StayBeforeWalls();
    void PlaceAt(Vector3 point);
    float SpeedShare() const;
    Vector3 CarPoint(Vector3 local) const;
    Vector3 SmoothAngles(Vector3 from, Vector3 to, float smoothTime);

    float tempDistance = 0, tempAdditionalDistance = 0, tempOffset = 0, tempFOV = 60, tempDefaultFOV = 60;
    float distanceVelocity = 0, offsetVelocity = 0, fovVelocity = 0;
    Look currentLook = Look::Normal;

    bool carCrashed = false, crashJitter = false;
    float collisionImpact = 0, crashOffset = 0, crashFOV = 0, crashTimer = 0, crashTimerLimit = 0;
    float crashJitterMultiplier = 0, crashJitterFrequency = 0.4f;
    RoutineHandle crashShake;

    bool weaponShot = false;
    float shootFOVTimer = 0;

    Vector3 targetAngle, angleVelocity; // degrees, degrees a second
    bool resetRotation = false, isReverse = false, rubberBandXaxis = false;
    float reverseTimer = 0, previousYVelocityCar = 0, rubberBandXStartRotation = 0, rubberBandTimer = 0, jitterTimer = 0;

    bool rotationControlledByUser = false, isDragging = false, isHeldAfterDrag = false;
    int touchFingerID = -1;
    float dragInput = 0, resetTimer = 0;

    bool rearCam = false;
    float carExplodedTimer = 0;
    float cutShotTimer = 0.6f, timer3 = 0;
    int currentShot = 0, currentAngle = 1;
    Vector3 showVelocity;
};

} // namespace zento
