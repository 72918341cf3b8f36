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

// Overview of game/vehicle/
//
// Building a car:    CarMaker loads a car and its parts from a CarDetails record. CarSettings, a component on every car template, holds the
//                    tuning data (CarData.h) and creates the wheel colliders.
// Driving a car:     CarControl drives the local player's car in a race. It gets steering and throttle from InputController, or from
//                    AI_InputController if the computer drives. CarNitrous pushes the car. The cars of other players only have a
//                    CarControlBase. Bots have an AiCarContrtoller instead (see game/drivers/).
// Sounds, effects:   CarFeedback.cpp, the engine sounds based on CarSoundController, Skidmarks and GroundShadow.
// Cameras:           CameraControls in a race, LandingScreenRotation in the main menu and the garage.
// Touch controls:    Players arrange them on CustomizableUIScreen. CustomizableInputUIHandler shows them in the race.
//
// A good place to start reading is CarControl::Frame and CarControl::FixedStep in CarControl.cpp.
namespace zento {

class BaseWeaponHandler;
class CarMaker;
class CarNitrous;
class CarSettings;
class NearMissCheck;
class PerfectRacerScript;
class Skidmarks;
class SoundEffect;

// Drives the local player's car in a race. Frame() reads the driver's input, and FixedStep() turns it into forces on the car and its wheels.
class CarControl : public CarControlBase, public ContactListener {
public:
    std::shared_ptr<CarMaker> carMaker; // must be set before Initialize is called
    Ref<CarNitrous> carNitrous;         // null in races without nitrous

    // ---- copied from CarSettings ----
    CarWheels carWheels;
    CarPerformance carSetting;
    CarSounds carSounds;
    EmissionLights emissionLights;
    Cinematics cinema;
    std::vector<HitGround> hitGround;
    CarSuspension carSuspension;
    Ref<NearMissCheck> nearMissCheck;
    Asset<Template> commentaryTemplate; // the caption beside the car that praises stunts
    int playerHealth = 0;
    float maxPlayerHealth = 0;
    float vehicleWidth = 0, vehicleLength = 0; // half the car's width and length in m
    Vector3 nearCamTargetPos{0, 1, 0};         // point that the camera follows, relative to the car
    Vector3 frontCamTargetPos{0, 1, 1};        // position of the driver's camera, relative to the car
    Vector3 rearCamTargetPos{0, 2, 5};         // position of the camera that looks back, relative to the car
    Vector3 policeCarIndicatorPosition;        // position of the police warning, relative to the car
    Vector3 comObjPosition;                    // position of the caption from commentaryTemplate, relative to the car
    Ref<SceneObject> crossHairRange;           // not used
    std::array<WheelComponent, 4> wheels;      // in the order of WheelSide

    // ---- state ----
    // The values of currentDirection.
    static constexpr int noDirection = 0, forwardDirection = 1, reverseDirection = 2;

    Ref<SceneObject> centerOfMass;      // shows where the centre of mass is
    float currentMotorTorque = 0;       // torque of the back left wheel in N·m
    float currentRPM = 0;               // revolutions per minute of the back left wheel; negative when it turns backwards
    int currentDirection = noDirection; // direction in which the driver accelerates; noDirection while braking
    bool isRecovering = false;          // true while the car is being respawned on the track
    bool inputAIControlled = false;
    bool raceCompleted = false;
    bool raceCompletedWhileRecovery = false;
    float distanceFromStart = 0; // distance along the track in m, rounded down to two decimals
    Ref<EngineSound> res;        // null if the car has only the simple engine sounds
    Ref<BaseWeaponHandler> baseWeaponHandler;
    bool handbrake = false;   // true while the player holds the handbrake; WheelSetting::handBrake tells whether it takes effect
    float driftEndedTime = 0; // seconds since a wheel last slid during this drift
    float steerAngleAbs = 0;  // steering angle of the front left wheel in degrees; negative to the left

    // Prepares a car that is completely built for the race. The camera follows a copy of `rabbitCam`.
    void Initialize(SceneObject* rabbitCam, Skidmarks* _skidMarks);
    void SetCountDownMultiplayer();   // creates the camera for the intro and the countdown, also in single-player races
    void OpenCinematicScreen();       // moves the letterbox bars apart to show the race
    static void OnShowingTheResult(); // hides the letterbox bars; static because the car may already be destroyed
    void AdjustPostProcessVol();      // sets the strength of the camera's glow
    void StartRecovery();             // respawns the car on the track, unless the race is over
    // Returns true if the car is behind the track point that lies this many points before the next one.
    bool IsGoingWrongWay(int negativeIndex) const;
    void OnLapOrRaceComplete(bool isRaceComplete, int rank); // stores the lap time and updates the missions
    void CarDamage(float impact);                            // adds to the body damage in this race
    void TurnOffMotionBlur() {}                              // has no effect, because the game has no motion blur

    void FirstFrame() override;
    void Frame() override;
    void FixedStep() override;
    void Destroyed() override;
    void ContactEntered(const Contact& contact) override;
    void ContactStayed(const Contact& contact) override;
    void ContactLeft(const Contact& contact) override;

private:
    // ---- CarControl.cpp: set-up and phases of the race ----
    void ConnectToScene(); // makes the car known to the components of the race that need it
    void CopySettings(const CarSettings& settings);
    void StraightenFrontWheelModels();
    void SetUpPhysics();
    void AddWheelShadows(const CarSettings& settings);
    void RemoveWheelShadows();
    void ConnectSkidmarks(Skidmarks& skidmarks);
    void AddCommentary();
    void SetUpLights();
    void SetUpTailLights();
    void SetUpHeadLights();
    void AddEffects();
    void SetUpCamera(SceneObject* rabbitCam);
    void EnableNitrous();
    void SetUpEngineSound();
    void FindBodyColliders();
    void FindValuesAndAssign(); // replaces tuning values of the template by values from the backend
    void IntroCaller();
    void HoldFullThrottle();
    void AfterRaceEnded();
    float SteeringTowardsTrackSide() const;
    Routine StopAfterFinish();

    // ---- CarDrive.cpp, in each frame: input ----
    void InputManager();
    void KeyInputs();
    void UpdateHandBrake();
    void AI_Inputs();
    void UpdateHornAndLaunchSmoke();
    void SetTempFcStiffness();
    void VerticalInputManager(); // decides from the throttle whether the car drives forward, reverses or brakes
    void DragController();

    // ---- CarDrive.cpp, in each physics step: forces on the car ----
    void SetAndLimitSpeed(); // updates `speed`; it doesn't limit the speed
    void SetTempMaxSteerAngle();
    void ChangeCenterOfMass();
    void ApplyCentreOfMass();
    void SetRelativeTorque();
    void AdditionalForces();
    void AirborneCheck();
    void ContinueJump();
    void LevelInAir();
    void EndJump();
    void PowerUps();

    // ---- CarDrive.cpp, in each physics step: forces on each wheel ----
    void WheelFunctionalities(WheelComponent& wheel, WheelCollider& collider);
    void SlipSetter(WheelCollider& collider); // sets the brake torque
    void WheelFrictionCurveValuesUpdater(const WheelComponent& wheel, WheelCollider& collider);
    void OnOrOffGroundFunctionalities(const WheelCollider& collider, const WheelComponent& wheel);
    float DownForceAfterLeaving(uint8_t groundKind) const;
    void UpdateDrift();
    void motorTorqueSetter(const WheelComponent& wheel, WheelCollider& collider);
    void WheelRotator(const WheelComponent& wheel, WheelCollider& collider); // sets the steering angle

    bool IsWheelSliding() const; // true if the wheel that `hit` belongs to slides sideways
    bool HasJustTouchedWall() const;
    float FractionOfTopSpeed() const; // can be greater than 1

    // ---- CarRecovery.cpp ----
    void CarRecovery();
    bool CheckAutoRecover();
    Vector3 WantedDirection() const; // along the track beside the car; the car's own direction in free roam, or if there is no track
    bool checkWrongWay();
    static bool EliminationModeRecoveryStop(); // returns false if the car must not be respawned
    struct RespawnPose {
        Vector3 position;
        Quaternion rotation;
    };
    RespawnPose FindRespawnPose(const PerfectRacerScript* racer) const;
    Routine RespawnCar();
    void ResetDriving();
    Routine ReturnToRace();

    // ---- CarStatistics.cpp ----
    void UpdateGameManagerData();
    void UpdateDriftStatistics();
    void ReportToAchievementsAndStory();
    void TyreDamage();
    static bool IsBodyProtected();
    void UpdateCurrentSpeedFactor(float _currentSpeed, float _maxSpeed);
    void TrackDistanceFinder();
    void InGameCommentries();

    // ---- CarFeedback.cpp: sounds and visible effects ----
    void SetAudioSources();
    void OnAudioConfigurationChanged(bool deviceWasChanged);
    void PlayImpactSound(SoundType type, float volume = 1);
    void PlayRandomImpactSound(SoundType first, SoundType second, float volume = 1);
    void UpdateScrapeSound();
    void TouchWall(const Contact& contact);
    void LimitYawSpeed();
    void TurnAlongWallIfStuck(const Contact& contact);
    void CancelNearMiss(const Collider& vehicle);
    void LandingSound();
    void BrakeAudio(const WheelComponent& wheel, const WheelContact& contact);
    void LightEmission();
    void CombustionEngineSoundFeeder();
    void WheelVisualRotator(WheelComponent& wheel, const WheelCollider& collider);
    void CarVisualSuspension();
    bool UpdatePitchTarget();
    bool UpdateRollTarget();
    void CarVisualSuspensionJitter();
    void AssignVignetteMainScale();
    void CarSpeedLines();
    void SetDriftEffectsActive(bool isActive);
    void RoadFlameDirection(int wheel);
    void ImmortalCarFX();
    void InvisibleCarEffects();

    // ---- set-up and phases ----
    std::vector<Ref<SceneObject>> wheelShadows; // shown until the car starts
    bool isReady = false;                       // true after Initialize
    bool isNightMap = false;
    bool isdust = false; // true if the car raises dust on this track
    RoutineHandle stopAfterFinish;

    // ---- driving ----
    float tempFcStiffness = 0;      // forward friction of the tyres
    float tempBrakePower = 0;       // N·m
    float tempMaxSteer = 0;         // degrees
    float wantedRPM = 0;            // revolutions per minute that the driven wheels may reach
    float driftAdditionalForce = 2; // m/s²
    float handBrakeTimer = 0;       // seconds that the handbrake has stayed in effect after its release
    int wheelsInAir = 0;
    int currentRotationWheel = 0;    // index of the wheel that is being updated
    float airborneTimeInternal = 0;  // like airborneTimer, but reset after every jump
    double lastWallContactTime = -1; // game time

    // ---- recovery: seconds that each reason for a respawn has lasted ----
    float angleErrorTimer = 0, onTopOfAnObstacleTimer = 0, wrongWayTimer = 0;
    StuckDetector stuckDetector;
    LayerMask obstacleBelowLayerMask = 0;

    // ---- statistics ----
    float continuousDriftTimer = 0;                                                                 // seconds
    float driftTimerForCommentry = 0, airborneTimerForCommentry = 0, topSpeedTimerForCommentry = 0; // seconds
    Vector3 previousPosDrifting, currentPosDrifting;
    float displacement = 0;    // distance drifted since the last frame, in m
    float distanceDrifted = 0; // distance of the current drift in m

    // ---- sounds and lights ----
    Ref<SoundEffect> sound;          // the last crash or landing; null when it has ended
    double lastImpactSoundTime = -1; // game time
    float lastImpactVolume = 0;      // from 0.1 to 1
    bool forLightBrake = false;      // true while the brake lights are on
    float tailLightIntensity = 0;
    Colour tailLightEmissionColor, headLightEmissionColor;

    // ---- the leaning body ----
    Vector3 finalCarSuspensionAngle, originalSuspensionAngle;               // degrees
    float xTarget = 0, zTarget = 0;                                         // pitch and roll that the body moves towards, in degrees
    float xBackTimer = 0, xFrontTimer = 0, zLeftTimer = 0, zRightTimer = 0; // seconds
    float accelCurrent = 0, accelPrevious = 0, accelDirection = 0;          // throttle in this and the last frame, and the difference
    float steerCurrent = 0, steerPrevious = 0, steerDirection = 0;          // the same for the steering
    bool isSuspensionHappening = false;                                     // true while the body leans sideways
    float vignetteScale = 0.25f;
};

} // namespace zento
