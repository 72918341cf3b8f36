/*
 * Registers the settings component of a car and turns its wheel models into physics wheels.
 * AssignWheelColliders needs tempList to be filled first; it creates one collider for each of four
 * models, copies the tuning from carWheels and sets isCarSpawned at its end. From then on,
 * FixedStep places the models and presses the car down while wheels are in the air. Until that
 * flag is set, a step only updates the centre of mass.
 */
#include "game/vehicle/CarSettings.h"

#include "engine/data/Log.h"
#include "engine/object/Layers.h"
#include "game/core/ManageScenes.h"
#include "game/race/NearMissCheck.h"
#include "game/vehicle/appearance/CarMaker.h"

namespace zento {

static const RegisterComponent<CarSettings> carSettings("CarSettings");

void CarSettings::Describe(Fields& fields) {
    Component::Describe(fields);
    fields("carWheels", carWheels)("carPerformance", carPerformance)("carSounds", carSounds)("hitGround", hitGround);
    fields("CarLocalVolumeProfile", CarLocalVolumeProfile)("multipleCamera", multipleCamera)("emissionLights", emissionLights);
    fields("playerHealth", playerHealth)("vehicleWidth", vehicleWidth)("vehicleLength", vehicleLength);
    fields("shadowQuad", shadowQuad)("shieldGO", shieldGO)("introShowCaseName", introShowCaseName)("playerNameOnCar", playerNameOnCar);
    fields("baseCarCatergory", baseCarCatergory)("wheelPositions", wheelPositions)("carSuspension", carSuspension);
    fields("nearCamTargetPos", nearCamTargetPos)("frontCamTargetPos", frontCamTargetPos)("rearCamTargetPos", rearCamTargetPos);
    fields("policeCarIndicatorPos", policeCarIndicatorPos)("nearMissCheck", nearMissCheck)("crossHairRange", crossHairRange);
    fields("commentaryTemplate", commentaryTemplate)("comObjPosition", comObjPosition);
}

void CarSettings::Created() {
    myRigidbody = object.Get<RigidBody>();
    // This single placeholder entry lasts until AssignWheelColliders clears the list. FixedStep
    // does not look at it, because isCarSpawned is still false.
    wheels.resize(1);
}

void CarSettings::Activated() {
    const bool isInRace = ManageScenes::CurrentScene == Scenes::Game_Play;
    if (isInRace) {
        if (shadowQuad) shadowQuad->SetActive(false);
        return;
    }
    constexpr float secondsUntilShadow = 0.4f;
    CallAfter(secondsUntilShadow, [this] {
        if (shadowQuad) shadowQuad->SetActive(true);
    });
    // The early return above keeps the profile during a race. Everywhere else it goes at once,
    // without waiting for the delayed shadow.
    World::Destroy(CarLocalVolumeProfile);
}

// ---- wheels ----

void CarSettings::AssignWheelColliders() {
    // With fewer than four models, nothing is changed and isCarSpawned keeps its value. Entries
    // after the fourth are ignored.
    if (tempList.size() < 4) return LogError(object.Path(), ": a car needs four wheels, not ", tempList.size());
    // The rear pair comes first in tempList: index 0 is back right, 1 back left, 2 front right and
    // 3 front left.
    carWheels.wheels = {.frontRight = tempList[2], .frontLeft = tempList[3], .backRight = tempList[0], .backLeft = tempList[1]};
    wheels.clear();
    for (size_t i = 0; i < 4; ++i) {
        const WheelSide side = WheelSide(i);
        const float maxSteer = IsRear(side) ? 0 : carPerformance.maxSteerAngle;
        WheelComponent wheel = SetWheelComponent(*tempList[i], maxSteer, IsRear(side), 0);
        wheel.wheelSide = side;
        SetUpWheelCollider(*wheel.collider, side);
        wheels.push_back(wheel);

        // For i = 2 the path is WheelModels/Wheel_2/Car_Wheel_2. A model that is not found is
        // stored as null, so the index still matches the wheel's side.
        SceneObject* model = object.Find(Join("WheelModels/Wheel_", i, "/Car_Wheel_", i));
        carWheels.wheelReferences.parent[i] = model;
        carWheels.wheelReferences.rotatingObjects[i] = model ? model->Find("RotatingObjects") : nullptr;
    }
    WheelSetting& setting = carWheels.setting;
    setting.circumferenceRear = 2 * pi * setting.radiusRear;
    setting.circumferenceFront = 2 * pi * setting.radiusFront;
    isCarSpawned = true;
}

// Front and rear wheels differ only in their radius here; all other values are shared.
void CarSettings::SetUpWheelCollider(WheelCollider& collider, WheelSide side) const {
    const WheelSetting& setting = carWheels.setting;
    collider.suspensionDistance = setting.Distance;
    collider.suspension.spring = setting.springs;
    collider.suspension.damper = setting.dampers;
    collider.radius = IsRear(side) ? setting.radiusRear : setting.radiusFront;
    collider.mass = setting.Weight;
    collider.forceApplicationPoint = setting.forceAppPointDistance;
    const WheelFrictionCurveValues& friction = carWheels.frictionCurveValues;
    collider.forwardFriction = {friction.fcExtremumSlip, friction.fcExtremumValue, friction.fcAsymptoteSlip, friction.fcAsymptoteValue, friction.fcStiffness};
}

WheelComponent CarSettings::SetWheelComponent(SceneObject& wheel, float maxSteer, bool /*drive*/, float /*pos_y*/) {
    const World::ConstructionScope construction;
    constexpr float heightAboveWheel = 0.1f; // m; a collider is placed where the wheel is when its suspension is fully compressed
    SceneObject& colliderObject = World::CreateObject(wheel.name + "_WheelCollider", &object);
    // The position comes from the wheel model but the rotation from the car, so a model that is
    // turned on its axle does not turn its collider.
    colliderObject.transform.SetPose(wheel.transform.Position() + Vector3::Up() * heightAboveWheel, transform.Rotation());
    colliderObject.tag = "Player";
    colliderObject.layer = LayerIndex("Car");
    // This must be read after SetPose. It is relative to the car, the parent of the collider, and
    // supplies both startPos and pos_y.
    const Vector3 localPosition = colliderObject.transform.LocalPosition();
    return {.wheel = &wheel, .collider = &colliderObject.Add<WheelCollider>(), .startPos = localPosition, .maxSteer = maxSteer, .pos_y = localPosition.y};
}

void CarSettings::FixedStep() {
    if (!myRigidbody) return;
    Vector3& centreOfMass = carPerformance.shiftCentre;
    myRigidbody->SetCentreOfMass(centreOfMass);
    // The new x reaches the body in the next step, because the centre of mass was set just before.
    // If steer * speed were 5, the quotient 0.05 would be limited to 0.03 and x would be -0.03.
    centreOfMass.x = -Clamp(steer * speed / 100, -0.03f, 0.03f);
    if (!isCarSpawned) return;
    constexpr float downForce = 10000; // N for each wheel in the air; lets a new car settle on the ground at once
    for (const WheelComponent& wheel : wheels) {
        if (!wheel.collider) continue;
        wheel.PlaceModel();
        // The push shrinks as wheels touch down: 40000 N with four in the air, 10000 N with one,
        // and none when all are grounded.
        if (!wheel.collider->IsGrounded()) myRigidbody->AddForce({0, -downForce, 0});
    }
}

// ---- removal ----

void CarSettings::ReleaseCarAddressables() {
    if (const auto maker = carMaker.lock()) maker->RemoveCar();
}

void CarSettings::Destroyed() { World::Destroy(shadowQuad); }

} // namespace zento
