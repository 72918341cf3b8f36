#pragma once
#include "engine/object/Layers.h"
#include "engine/physics/ContactListener.h"
#include "game/core/audio/SoundType.h"
#include "game/drivers/StuckDetector.h"
#include "game/vehicle/CarControlBase.h"

#include <array>

namespace engine {
class EngineSound;
}

namespace zento {

class BaseWeaponHandler;
class CarMaker;
class CarNitrous;
class CarSettings;
class NearMissCheck;
class Skidmarks;
class SoundEffect;

// The local car of a race. Each frame it takes the driver's input, and in each physics step it turns that into what the
// wheels do. Its sources: CarControl (set-up and phases), CarDrive, CarRecovery, CarStatistics, CarFeedback.
class CarControl : public CarControlBase, public ContactListener {
public:
    std::shared_ptr<CarMaker> carMaker; // set before Initialize
    Ref<CarNitrous> carNitrous;         // none when the race has no nitrous
    CarWheels carWheels;
    CarPerformance carSetting;
    CarSounds carSounds;
    EmissionLights emissionLights;
    Cinematics cinema;
    std::vector<HitGround> hitGround;
    CarSuspension carSuspension;
    Ref<NearMissCheck> nearMissCheck;
    Asset<Template> commentaryTemplate;
    int playerHealth = 0;
    float maxPlayerHealth = 0;
    float vehicleWidth = 0, vehicleLength = 0;
    Ref<SceneObject> centerOfMass;
    float currentMotorTorque = 0, currentRPM = 0; // of the back left wheel
    int currentDirection = 0;                     // 0 none, 1 forward, 2 reverse
    bool isRecovering = false, inputAIControlled = false;
    bool raceCompleted = false, raceCompletedWhileRecovery = false;
    float distanceFromStart = 0; // m along the track, two decimals
    Vector3 nearCamTargetPos{0, 1, 0}, frontCamTargetPos{0, 1, 1}, rearCamTargetPos{0, 2, 5};
    Vector3 policeCarIndicatorPosition, comObjPosition;
    Ref<SceneObject> crossHairRange;
    Ref<EngineSound> res;
    Ref<BaseWeaponHandler> baseWeaponHandler;
    bool handbrake = false; // as the driver holds it
    float driftEndedTime = 0, steerAngleAbs = 0;
    std::array<WheelComponent, 4> wheels;

    // ---- for the race ----
    // On a car that is built: `rabbitCam` is copied as the point that the camera follows.
    void Initialize(SceneObject* rabbitCam, Skidmarks* _skidMarks);
    void SetCountDownMultiplayer();
    void OpenCinematicScreen();
    static void OnShowingTheResult(); // the car has gone by then
    void AdjustPostProcessVol();
    void StartRecovery();
    bool IsGoingWrongWay(int negativeIndex) const;
    void OnLapOrRaceComplete(bool isRaceComplete, int rank);
    void CarDamage(float impact);
    void TurnOffMotionBlur() {} // the picture has none

    void FirstFrame() override;
    void Frame() override;
    void FixedStep() override;
    void Destroyed() override;
    void ContactEntered(const Contact& contact) override;
    void ContactStayed(const Contact& contact) override;
    void ContactLeft(const Contact& contact) override;

private:
    // ---- CarControl.cpp: set-up and phases ----
    void TakeSettings(CarSettings& settings);
    void AddWheelShadows(const CarSettings& settings);
    void RemoveWheelShadows();
    void SetUpLights();
    void AddEffects();
    void SetUpCamera(SceneObject* rabbitCam);
    void EnableNitrous();
    void SetUpEngineSound();
    void FindColliders();
    void FindValuesAndAssign();
    void IntroCaller();
    void Launch();
    void AfterRaceEnded();
    float SteerAside() const;
    Routine StopAfterFinish();

    // ---- CarDrive.cpp: from the driver's input to the wheels ----
    void InputManager();
    void KeyInputs();
    void AI_Inputs();
    void HornAndLaunchSmoke();
    void SetTempFcStiffness();
    void VerticalInputManager();
    void DragController();
    void SetAndLimitSpeed();
    void SetTempMaxSteerAngle();
    void ChangeCenterOfMass();
    void PlaceCentreOfMass();
    void SetRelativeTorque();
    void AdditionalForces();
    void WheelFunctionalities(WheelComponent& w, WheelCollider& col);
    void SlipSetter(WheelCollider& col);
    void WheelFrictionCurveValuesUpdater(const WheelComponent& w, WheelCollider& col);
    void OnOrOffGroundFunctionalities(const WheelCollider& col, const WheelComponent& w);
    void DetectDrift();
    void motorTorqueSetter(const WheelComponent& w, WheelCollider& col);
    void WheelRotator(const WheelComponent& w, WheelCollider& col);
    void AirborneCheck();
    void PowerUps();
    bool IsSliding() const; // the wheel that was looked at last
    bool IsAtWall() const;
    float ShareOfTopSpeed() const;

    // ---- CarRecovery.cpp ----
    void CarRecovery();
    bool CheckAutoRecover();
    Vector3 WayOfTrack() const;
    bool checkWrongWay();
    static bool EliminationModeRecoveryStop();
    Routine Recover();
    Routine ReturnToRace();

    // ---- CarStatistics.cpp ----
    void UpdateGameManagerData();
    void TyreDamage();
    static bool IsBodyProtected();
    void UpdateCurrentSpeedFactor(float _currentSpeed, float _maxSpeed);
    void TrackDistanceFinder();
    void InGameCommentries();

    // ---- CarFeedback.cpp: what is heard and seen of it ----
    void SetAudioSources();
    void OnAudioConfigurationChanged(bool deviceWasChanged);
    void PlaySound(SoundType type);
    void SoftenTurn();
    void TurnAlongObstacle(const Contact& contact);
    void TouchedVehicle(const Collider& other);
    void LandingSound();
    void BrakeAudio(const WheelComponent& w, const WheelContact& contact);
    void LightEmission();
    void CombustionEngineSoundFeeder();
    void WheelVisualRotator(WheelComponent& w, const WheelCollider& col);
    void CarVisualSuspension();
    void CarVisualSuspensionJitter();
    void AssignVignetteMainScale();
    void CarSpeedLines();
    void ShowDriftEffects(bool isShown);
    void RoadFlameDirection(int wheel);
    void ImmortalCarFX();
    void InvisibleCarEffects();

    // set-up
    std::vector<Ref<SceneObject>> wheelShadows;
    bool isReady = false;
    bool isNightMap = false;
    bool isdust = false; // the track is dusty
    RoutineHandle finishing;

    // driving
    float tempFcStiffness = 0, tempBrakePower = 0, tempMaxSteer = 0;
    float wantedRPM = 0;
    float driftAdditionalForce = 2; // m/s²
    float handBrakeTimer = 0;       // s since the release, while it still holds
    int wheelsInAir = 0;
    int currentRotationWheel = 0;   // whose turn it is
    float airborneTimeInternal = 0; // s of this jump
    double wallTouched = -1;        // when

    // recovery: s that each reason for it has lasted
    float angleErrorTimer = 0, onTopOfAnObstacleTimer = 0, wrongWayTimer = 0;
    StuckDetector headway;
    LayerMask obstacleBelowLayerMask = 0;

    // statistics
    float continuousDriftTimer = 0, driftTimerForCommentry = 0, airborneTimerForCommentry = 0, topSpeedTimerForCommentry = 0; // s
    Vector3 previousPosDrifting, currentPosDrifting;
    float displacement = 0, distanceDrifted = 0; // m

    // feedback
    Ref<SoundEffect> sound; // the last crash or landing, while it is heard
    double soundStart = -1;
    bool forLightBrake = false;
    float tailLightIntensity = 0;
    Colour tailLightEmissionColor, headLightEmissionColor;
    Vector3 finalCarSuspensionAngle, originalSuspensionAngle;
    float xTarget = 0, xBackTimer = 0, xFrontTimer = 0, zTarget = 0, zLeftTimer = 0, zRightTimer = 0;
    float accelCurrent = 0, accelPrevious = 0, accelDirection = 0, steerCurrent = 0, steerPrevious = 0, steerDirection = 0;
    bool isSuspensionHappening = false;
    float vignetteScale = 0.25f;
};

} // namespace zento
