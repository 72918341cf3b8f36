#pragma once
#include "engine/math/Scalar.h"
#include "engine/physics/Physics.h"
#include "game/Game.h"

namespace zento::testdrive {

// Drives a RigidBody on four wheels. Someone else sets the four inputs; this turns them into torques and angles.
class SampleCar : public Component {
public:
    // ---- inputs ----
    float throttle = 0; // 0 to 1
    float brake = 0;    // 0 to 1; drives backwards once the car stands
    float steering = 0; // -1 left to 1 right
    bool handBrake = false;

    // ---- parts: front left, front right, rear left, rear right ----
    std::vector<Ref<WheelCollider>> wheels;
    std::vector<Ref<SceneObject>> wheelHubs;   // optional; follow the wheels, but don't turn with them
    std::vector<Ref<SceneObject>> wheelModels; // optional; follow the wheels

    // ---- tuning ----
    Curve torque = Curve::Through({{800, 240}, {2500, 350}, {4500, 390}, {6000, 360}, {7200, 270}}); // N·m over rpm
    std::vector<float> gears{3.5f, 2.35f, 1.7f, 1.32f, 1.06f};
    float reverseGear = 3.2f;
    float finalDrive = 3.7f;
    float shiftUpRpm = 6600, shiftDownRpm = 3400;
    float shiftTime = 0.15f;                  // s without drive
    float frontDrive = 0.35f;                 // part of the drive that goes to the front wheels
    float traction = 0.1f;                    // slip from which on the drive is eased off
    float frontBrake = 1350, rearBrake = 850; // N·m a wheel
    float handBrakeTorque = 2500;             // N·m a rear wheel
    float handBrakeGrip = 0.55f;              // part of the rear tyres' sideways grip that is left
    float airResistance = 1.12f;              // N at 1 m/s, growing with the square
    float lockAtRest = 34;                    // degrees
    float lockBeyondBend = 7;                 // degrees more than the tightest bend at this speed needs: as much as the tyres can use
    float steeringSpeed = 4;                  // full turns of the input a second
    float counterSteer = 0.8f;                // part of a slide that the front wheels follow by themselves
    float downforce = 0.8f;                   // N at 1 m/s, growing with the square

    float Speed() const; // km/h, negative backwards
    float Rpm() const { return rpm; }
    int Gear() const { return gear; } // 1 is the first; 0 reverse
    bool IsSliding() const;

    void Describe(Fields& fields) override;
    void FirstFrame() override;
    void FixedStep() override;
    void LateFrame() override;

private:
    void Steer(float seconds);
    void Drive(float seconds);
    void Brake();
    void Shift(float seconds);
    float GearRatio() const;

    Ref<RigidBody> body;
    float rpm = 800;
    int gear = 1;
    float shiftLeft = 0; // s
    float steered = 0;   // the eased input
    float rearStiffness = 1;
};

} // namespace zento::testdrive
