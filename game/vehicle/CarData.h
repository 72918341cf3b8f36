#pragma once
#include "engine/audio/AudioClip.h"
#include "engine/math/Scalar.h"
#include "engine/object/Template.h"
#include "engine/physics/WheelCollider.h"
#include "engine/render/Material.h"
#include "game/Game.h"

#include <array>

// The tuning data of a car and the state of its wheels. Each car template sets these values in its CarSettings component. In a race, the
// local player's car copies them into its CarControl component.
namespace zento {

class CountdownCamera_Multiplayer;

enum class FloorType : uint8_t { Road = 0, Ground = 1, Sand = 2, Ramp = 3, None = 4 };
enum class WheelSide : uint8_t { BackRight = 0, BackLeft = 1, FrontRight = 2, FrontLeft = 3 }; // every list of wheels has this order
constexpr bool IsRear(WheelSide side) { return side <= WheelSide::BackLeft; }
constexpr bool IsLeft(WheelSide side) { return side == WheelSide::BackLeft || side == WheelSide::FrontLeft; }

// The wheel models.
struct ConnectWheel {
    Ref<SceneObject> frontRight, frontLeft, backRight, backLeft;
};

// The moving parts of the wheel models.
struct WheelReferences {
    std::array<Ref<SceneObject>, 4> parent;          // the wheel models, which turn with the steering
    std::array<Ref<SceneObject>, 4> rotatingObjects; // the part of each wheel model that spins
};

struct WheelSetting {
    float springs = 40000;                               // N/m
    float dampers = 2000;                                // N·s/m
    float TargetPosition = 0.5f;                         // not used; the wheel colliders keep their own value
    float radiusFront = 0.35f, radiusRear = 0.35f;       // m
    float circumferenceRear = 0, circumferenceFront = 0; // m; calculated from the radii
    float Weight = 20;                                   // kg
    float Distance = 0.2f;                               // suspension travel in m
    float forceAppPointDistance = 0.15f;                 // height above the bottom of the wheel at which tyre forces act on the car, in m
    bool handBrake = false;                              // true while the handbrake takes effect, which can be longer than it is pulled
    bool isDrifting = false;
    bool isAirborne = false; // true while no wheel touches the ground
    void Describe(Fields& fields);
};

// The friction curves of the tyres. FrictionCurve explains extremum, asymptote and stiffness.
struct WheelFrictionCurveValues {
    float fcStiffnessWhenBraking = 2.8f; // not used

    // ---- forward friction ----
    float fcExtremumSlip = 1, fcExtremumValue = 1, fcAsymptoteSlip = 2, fcAsymptoteValue = 20000, fcStiffness = 5;

    // ---- sideways friction without the handbrake ----
    float frontExtremumNonDriftingSlip = 1, frontExtremumNonDriftingValue = 0, frontAsymptoteNonDriftingSlip = 0.2f, frontAsymptoteNonDriftingValue = 20000;
    float rearExtremumNonDriftingSlip = 0.85f, rearExtremumNonDriftingValue = 2, rearAsymptoteNonDriftingSlip = 1.8f, rearAsymptoteNonDriftingValue = 15000;
    float stiffnessNotDrifting = 10;
    float gripLossNotDrifting = 0.9f; // fraction of the sideways grip that a spinning or braking tyre loses

    // ---- sideways friction with the handbrake ----
    float frontExtremumDriftingSlip = 0.9f, frontExtremumDriftingValue = 1.39f, frontAsymptoteDriftingSlip = 1, frontAsymptoteDriftingValue = 20000;
    float rearExtremumDriftingSlip = 1, rearExtremumDriftingValue = 2, rearAsymptoteDriftingSlip = 1, rearAsymptoteDriftingValue = 20000;
    float stiffnessDrifting = 5;
    float gripLossDrifting = 0.9f; // fraction of the sideways grip that a spinning or braking tyre loses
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
    Vector3 shiftCentre{0, 0.5f, 0.7f};   // centre of mass; x changes with the steering
    float brakePower = 8000;              // brake torque of each wheel in N·m
    float autoSlowDownPower = 300;        // brake torque of each wheel while coasting, in N·m
    float relativeTorqueForTurns = 10000; // torque that turns the whole car at full steering, in N·m

    // Each wheel in the air pulls the car down with this force, in N. It depends on the ground that the car touched last.
    float downForce = 20000;
    float rampDownForce = 8000;
    float puRampDownForce = 2000; // after the ramp of a power-up
    float tempDownForce = 20000;  // the force that currently applies

    float maxSteerAngle = 25;                               // degrees
    float maxRPM = 3000;                                    // speed of the driven wheels at full throttle
    std::vector<float> gears{0, 0, -3};                     // maximum torque of a driven wheel in 1,000 N·m; the index is CarControl::currentDirection
    float driftTorque = 3000;                               // maximum torque of a driven wheel during a drift, in N·m
    float driftAngularDrag = 0;                             // damps the rotation in a handbrake turn; higher values are easier to control
    float LimitBackwardSpeed = 60, LimitForwardSpeed = 220; // km/h
    Curve curve;                                            // engine speed over driving speed, both as fractions of their maximum
    void Describe(Fields& fields);
};

struct WheelComponent {
    Ref<SceneObject> wheel; // the wheel model
    Ref<WheelCollider> collider;
    WheelSide wheelSide = WheelSide::BackRight;
    Vector3 startPos;        // initial position of the wheel collider, relative to the car
    float rotation2 = 0;     // steering angle of the wheel model in degrees
    float maxSteer = 0;      // degrees; 0 for rear wheels
    float pos_y = 0;         // maximum height of the wheel model, relative to the car
    void PlaceModel() const; // moves the wheel model to the height at which the suspension holds the wheel
};

struct Cinematics {
    Ref<CountdownCamera_Multiplayer> countdown;
    bool endCinematics = false; // true when the car has to stop after the finish
};

struct CarEngineSounds {
    Asset<AudioClip> idleClip, lowOffClip, lowOnClip, midOffClip, midOnClip, highOffClip, highOnClip;
    float masterVolume = 1, pitchMultiplier = 1;
    void Describe(Fields& fields);
};

struct CarSounds {
    Asset<Template> carSoundsTemplate; // its children "Brake", "Horn", "NitroHigh" and so on have the audio sources below
    Ref<SceneObject> sounds;           // the instance of carSoundsTemplate
    Ref<AudioSource> brakeAudio, hornAudio, collisionStayAudio, nitroHighAudio, nitrogasAudio, nitroLowAudio;
    Ref<SceneObject> acceleration, engineSound; // simple engine sounds for templates without an EngineSound component
    float accelPitchMultiplier = 1, enginePitchMultiplier = 1;
    CarEngineSounds carEngineSounds;
    void Describe(Fields& fields);
};

// Camera positions that car templates can contain. The game doesn't use them.
struct MultipleCamera {
    float nearCamXAngle = 0, nearCamXDownAngle = 0, frontRabbitZDistance = 2.1f, frontRabbitYDistance = 1;
    void Describe(Fields& fields);
};

// The tyre sounds on one kind of ground.
struct HitGround {
    std::string tag = "street";   // tag of the ground
    Asset<AudioClip> brakeSound;  // while braking or sliding
    Asset<AudioClip> groundSound; // selected while the car only rolls, but not played then
    void Describe(Fields& fields) { fields("tag", tag)("brakeSound", brakeSound)("groundSound", groundSound); }
};

// The brightness of a car's lights. The multipliers for tail lights apply while the car brakes.
struct EmissionLights {
    std::shared_ptr<Material> brakeLight, headLightStrip; // copies that only this car uses
    float headLightIntensityMultiplier = 1.5f;            // at night
    float tailLightIntensityDay = 0.6f, tailLightIntensityDayMultiplier = 3;
    float tailLightIntensityNight = 1, tailLightIntensityMultiplier = 2.5f;
    void Describe(Fields& fields);
};

// How far the car's body leans while accelerating, braking and steering. Angles are in degrees, speeds in degrees per second. The curves
// give the fraction of the angle over the seconds since the input began.
struct CarSuspension {
    Ref<SceneObject> carBody;
    float xAxisBack = 0;  // pitch while accelerating
    float xAxisFront = 0; // pitch while braking
    float xMoveSpeed = 0;
    Curve xAxisBackCurve, xAxisFrontCurve;
    float zAxisLeft = 0;  // roll while steering to the right
    float zAxisRight = 0; // roll while steering to the left
    float zMoveSpeed = 0;
    Curve zAxisLeftCurve, zAxisRightCurve;
    void Describe(Fields& fields);
};

} // namespace zento
