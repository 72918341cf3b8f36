#pragma once
#include "engine/audio/AudioClip.h"
#include "engine/math/Scalar.h"
#include "engine/object/Template.h"
#include "engine/physics/WheelCollider.h"
#include "engine/render/Material.h"
#include "game/Game.h"

#include <array>

// What tunes a car and what its wheels are doing. Authored on each car's template (CarSettings); in a race the local car
// takes the values over.
namespace zento {

class CountdownCamera_Multiplayer;

enum class FloorType : uint8_t { Road = 0, Ground = 1, Sand = 2, Ramp = 3, None = 4 };
enum class WheelSide : uint8_t { BackRight = 0, BackLeft = 1, FrontRight = 2, FrontLeft = 3 }; // also the order of all lists of wheels
constexpr bool IsRear(WheelSide side) { return side <= WheelSide::BackLeft; }
constexpr bool IsLeft(WheelSide side) { return side == WheelSide::BackLeft || side == WheelSide::FrontLeft; }

struct ConnectWheel { // the wheel models
    Ref<SceneObject> frontRight, frontLeft, backRight, backLeft;
};

struct WheelReferences {
    std::array<Ref<SceneObject>, 4> parent;          // turns with the steering
    std::array<Ref<SceneObject>, 4> rotatingObjects; // its child that spins
};

struct WheelSetting {
    float springs = 40000, dampers = 2000;               // N/m, N·s/m
    float TargetPosition = 0.5f;                         // the wheel colliders keep their own
    float radiusFront = 0.35f, radiusRear = 0.35f;       // m
    float circumferenceRear = 0, circumferenceFront = 0; // follow from the radii
    float Weight = 20;                                   // kg
    float Distance = 0.2f;                               // m of suspension travel; an airborne wheel hangs down as far
    float forceAppPointDistance = 0.15f;                 // m
    bool handBrake = false;                              // in effect: it holds on a little after the release
    bool isDrifting = false, isAirborne = false;
    void Describe(Fields& fields);
};

// Slips and values of the wheel colliders' friction curves.
struct WheelFrictionCurveValues {
    float fcStiffnessWhenBraking = 2.8f;
    float fcExtremumSlip = 1, fcExtremumValue = 1, fcAsymptoteSlip = 2, fcAsymptoteValue = 20000, fcStiffness = 5; // forward
    float frontExtremumNonDriftingSlip = 1, frontExtremumNonDriftingValue = 0, frontAsymptoteNonDriftingSlip = 0.2f, frontAsymptoteNonDriftingValue = 20000;
    float rearExtremumNonDriftingSlip = 0.85f, rearExtremumNonDriftingValue = 2, rearAsymptoteNonDriftingSlip = 1.8f, rearAsymptoteNonDriftingValue = 15000;
    float stiffnessNotDrifting = 10;
    float frontExtremumDriftingSlip = 0.9f, frontExtremumDriftingValue = 1.39f, frontAsymptoteDriftingSlip = 1, frontAsymptoteDriftingValue = 20000;
    float rearExtremumDriftingSlip = 1, rearExtremumDriftingValue = 2, rearAsymptoteDriftingSlip = 1, rearAsymptoteDriftingValue = 20000;
    float stiffnessDrifting = 5;
    float gripLossNotDrifting = 0.9f, gripLossDrifting = 0.9f; // sideways, of tyres that spin or brake: 0 none, 1 all
    void Describe(Fields& fields);
};

struct CarWheels {
    ConnectWheel wheels;
    WheelReferences wheelReferences;
    WheelSetting setting;
    WheelFrictionCurveValues frictionCurveValues;
    void Describe(Fields& fields) { fields("setting", setting)("frictionCurveValues", frictionCurveValues); }
};

struct CarPerformance {
    Vector3 shiftCentre{0, 0.5f, 0.7f};                                    // centre of mass; x follows the steering
    float brakePower = 8000;                                               // N·m
    float autoSlowDownPower = 300;                                         // N·m while coasting
    float relativeTorqueForTurns = 10000;                                  // N·m of yaw at full steering
    float downForce = 20000, rampDownForce = 8000, puRampDownForce = 2000; // N an airborne wheel, by what it left last
    float tempDownForce = 20000;                                           // the one in force
    float maxSteerAngle = 25;                                              // degrees
    float maxRPM = 3000;                                                   // of the wheels at full throttle
    std::vector<float> gears{0, 0, -3};                                    // motor torque by direction: none, forward, backward; 1 is 1,000 N·m a wheel
    float driftTorque = 3000;                                              // N·m that a driven wheel gets at most in a drift, where it grows
    float driftAngularDrag = 0;                             // part of the turning that a steered slide loses in a second: higher is easier to hold
    float LimitBackwardSpeed = 60, LimitForwardSpeed = 220; // km/h
    Curve curve;                                            // share of the engine's revolutions over the share of the top speed
    void Describe(Fields& fields);
};

struct WheelComponent {
    Ref<SceneObject> wheel; // the model
    Ref<WheelCollider> collider;
    WheelSide wheelSide = WheelSide::BackRight;
    Vector3 startPos;        // of the collider's object, in the car
    float rotation2 = 0;     // degrees that the model is steered
    float maxSteer = 0;      // degrees; 0: does not steer
    float pos_y = 0;         // highest place of the model
    void PlaceModel() const; // where the strut holds the wheel
};

struct Cinematics {
    Ref<CountdownCamera_Multiplayer> countdown;
    bool endCinematics = false; // the car stops after the finish
};

struct CarEngineSounds {
    Asset<AudioClip> idleClip, lowOffClip, lowOnClip, midOffClip, midOnClip, highOffClip, highOnClip;
    float masterVolume = 1, pitchMultiplier = 1;
    void Describe(Fields& fields);
};

struct CarSounds {
    Asset<Template> carSoundsTemplate; // with children "Brake", "Horn", "CollisionStay", "NitroHigh", ...
    Ref<SceneObject> sounds;           // the one made from it
    Ref<AudioSource> brakeAudio, hornAudio, collisionStayAudio, nitroHighAudio, nitrogasAudio, nitroLowAudio;
    Ref<SceneObject> acceleration, engineSound;
    float accelPitchMultiplier = 1, enginePitchMultiplier = 1;
    CarEngineSounds carEngineSounds;
    void Describe(Fields& fields);
};

struct MultipleCamera {
    float nearCamXAngle = 0, nearCamXDownAngle = 0, frontRabbitZDistance = 2.1f, frontRabbitYDistance = 1;
    void Describe(Fields& fields);
};

struct HitGround { // sounds of a surface
    std::string tag = "street";
    Asset<AudioClip> brakeSound, groundSound;
    void Describe(Fields& fields) { fields("tag", tag)("brakeSound", brakeSound)("groundSound", groundSound); }
};

struct EmissionLights {
    std::shared_ptr<Material> brakeLight, headLightStrip; // this car's own
    float headLightIntensityMultiplier = 1.5f;
    float tailLightIntensityDay = 0.6f, tailLightIntensityDayMultiplier = 3;
    float tailLightIntensityNight = 1, tailLightIntensityMultiplier = 2.5f;
    void Describe(Fields& fields);
};

struct CarSuspension { // how the body leans: degrees, over the seconds that it has been pushed
    Ref<SceneObject> carBody;
    float xAxisBack = 0, xAxisFront = 0, xMoveSpeed = 0;
    Curve xAxisBackCurve, xAxisFrontCurve;
    float zAxisLeft = 0, zAxisRight = 0, zMoveSpeed = 0;
    Curve zAxisLeftCurve, zAxisRightCurve;
    void Describe(Fields& fields);
};

} // namespace zento
