#pragma once
#include "engine/math/Scalar.h"
#include "engine/physics/Physics.h"
#include "game/Game.h"

// The folder game/devtools contains components for developers. Players never see them. Most of them belong to the demo scenes in
// content/scenes/. To try them, run `./play --scene scenes/devtools.json` and choose a scene. Then read the component of that scene.
//
//   *Demo.cpp     the components that control the demo scenes; SceneOpener switches from one scene to another
//   KeyDriver     drives the local car in real races and logs the results; RaceMeter measures the gaps to the opponents
//   RaceCost      measures the processor time of a race; like KeyDriver, it is added to the game by the scripts in tests/play/
//   testdrive/    a simple car with its controls, camera and display, for the test drive and for demos that need a moving car
//   prototypes/   experiments with weapons and sensors
//   tools/        tests of single features, such as advertisements, downloads and object pools
namespace zento::testdrive {

// A simple car with four wheels, an engine and an automatic gearbox. DriveControls or AutoDriver set the inputs. The car turns them into
// wheel torques and steering angles.
class SampleCar : public Component {
public:
    // ---- inputs ----
    float throttle = 0; // 0 to 1
    float brake = 0;    // 0 to 1; when the car has stopped, the brake drives it backwards
    float steering = 0; // -1 (left) to 1 (right)
    bool handBrake = false;

    // ---- parts, in the order front left, front right, rear left, rear right ----
    std::vector<Ref<WheelCollider>> wheels;
    std::vector<Ref<SceneObject>> wheelHubs;   // optional; move and steer with the wheels, but don't roll
    std::vector<Ref<SceneObject>> wheelModels; // optional; move, steer and roll with the wheels

    // ---- engine and gearbox ----
    Curve torque = Curve::Through({{800, 240}, {2500, 350}, {4500, 390}, {6000, 360}, {7200, 270}}); // N·m, by engine speed in rpm
    std::vector<float> gears{3.5f, 2.35f, 1.7f, 1.32f, 1.06f};                                       // ratios of the forward gears
    float reverseGear = 3.2f;                                                                        // ratio of the reverse gear
    float finalDrive = 3.7f;                                                                         // ratio between gearbox and wheels
    float shiftUpRpm = 6600, shiftDownRpm = 3400;
    float shiftTime = 0.15f;  // seconds without engine power while shifting
    float frontDrive = 0.35f; // share of the engine power that goes to the front wheels
    float traction = 0.1f;    // the power of a wheel is reduced if its forward slip is larger

    // ---- brakes ----
    float frontBrake = 1350, rearBrake = 850; // N·m per wheel
    float handBrakeTorque = 2500;             // N·m per rear wheel
    float handBrakeGrip = 0.55f;              // sideways grip of the rear tyres while the hand brake is on, as a share of the normal grip

    // ---- steering ----
    float lockAtRest = 34;     // degrees; maximum steering angle
    float lockBeyondBend = 7;  // degrees; at high speed, the car can steer this much more than a bend at 1 g needs
    float steeringSpeed = 4;   // maximum change of the steering input per second; it returns to the middle twice as fast
    float counterSteer = 0.8f; // automatic steering into a slide, as a share of the slide angle

    // ---- air ----
    float airResistance = 1.12f; // N at 1 m/s; grows with the square of the speed
    float downforce = 0.8f;      // N at 1 m/s; grows with the square of the speed

    float Speed() const; // km/h; negative when driving backwards
    float Rpm() const { return rpm; }
    int Gear() const { return gear; } // 0 is reverse, 1 the first gear
    bool IsSliding() const;           // true if any tyre slides sideways

    void Describe(Fields& fields) override;
    void FirstFrame() override;
    void FixedStep() override;
    void LateFrame() override;

private:
    bool HasAllWheels() const;
    void Steer(float deltaTime);
    void ShiftGears(float deltaTime);
    void UpdateEngine(float deltaTime);
    void ApplyBrakes();
    float GearRatio() const; // negative in reverse

    Ref<RigidBody> body;
    float rpm = 800;
    int gear = 1;
    float shiftSecondsLeft = 0;
    float smoothedSteering = 0; // follows `steering`, see steeringSpeed
    float rearStiffness = 1;    // normal sideways stiffness of the rear tyres
};

} // namespace zento::testdrive
