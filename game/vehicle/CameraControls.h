#pragma once
#include "engine/math/Scalar.h"
#include "engine/object/Layers.h"
#include "engine/render/Camera.h"
#include "game/Game.h"

namespace zento {

class CarControl;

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

    // ---- distance and field of view ----
    float distanceFromTarget = 4.5f, pullbackOffset = 1.5f, brakeOffset = 0; // m
    float defaultFOV = 60, topSpeedDifferenceInFOV = 15, noAccelDifferenceInFOV = 15, rearCamFOV = 80, pullbackFOV = 80, brakeFOV = 55;
    float nitrousSingleOffset = 0.85f, nitrousSingleFOV = 100, nitrousDoubleOffset = 1, nitrousDoubleFOV = 110;
    int nitrousType = 0;

    // ---- set and cleared by power-ups, weapons, finish line and screens ----
    bool isBoosted = false, isDragged = false;
    bool startLookAt = false;    // at the exploded car
    bool lookAtRestart = false;  // that is over: the car recovers
    bool teleportedJustNow = false;
    bool touchInRegion = false;  // a finger is in the area where the view can be dragged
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

    void Describe(Fields& fields) override;
    void Created() override;
    void FirstFrame() override;
    void LateFrame() override;
    void Destroyed() override;

private:
};

} // namespace zento
