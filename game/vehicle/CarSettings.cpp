#include "game/vehicle/CarSettings.h"

#include "engine/data/Log.h"
#include "engine/object/Layers.h"
#include "game/core/ManageScenes.h"
#include "game/race/NearMissCheck.h"
#include "game/vehicle/CarMaker.h"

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
    wheels.resize(1);
}

void CarSettings::Activated() {
    if (ManageScenes::CurrentScene == Scenes::Game_Play) {
        if (shadowQuad) shadowQuad->SetActive(false);
        return;
    }
    CallAfter(0.4f, [this] {
        if (shadowQuad) shadowQuad->SetActive(true);
    });
    World::Destroy(CarLocalVolumeProfile);
}

// ---- wheels ----

void CarSettings::AssignWheelColliders() {
    if (tempList.size() < 4) return LogError(object.Path(), ": a car needs four wheels, not ", tempList.size());
    const float lock = carPerformance.maxSteerAngle;
    carWheels.wheels = {.frontRight = tempList[2], .frontLeft = tempList[3], .backRight = tempList[0], .backLeft = tempList[1]};
    wheels.clear();
    WheelSetting& setting = carWheels.setting;
    for (int i = 0; i < 4; ++i) {
        const WheelSide side = WheelSide(i);
        WheelComponent& wheel = wheels.emplace_back(SetWheelComponent(*tempList[size_t(i)], IsRear(side) ? 0 : lock, IsRear(side), 0));
        wheel.wheelSide = side;

        WheelCollider& collider = *wheel.collider;
        collider.suspensionDistance = setting.Distance;
        collider.suspension.spring = setting.springs;
        collider.suspension.damper = setting.dampers;
        collider.radius = IsRear(side) ? setting.radiusRear : setting.radiusFront;
        collider.mass = setting.Weight;
        collider.forceApplicationPoint = setting.forceAppPointDistance;
        const WheelFrictionCurveValues& friction = carWheels.frictionCurveValues;
        collider.forwardFriction = {friction.fcExtremumSlip, friction.fcExtremumValue, friction.fcAsymptoteSlip, friction.fcAsymptoteValue,
                                    friction.fcStiffness};

        SceneObject* model = object.Find(Join("WheelModels/Wheel_", i, "/Car_Wheel_", i));
        carWheels.wheelReferences.parent[size_t(i)] = model;
        carWheels.wheelReferences.rotatingObjects[size_t(i)] = model ? model->Find("RotatingObjects") : nullptr;
    }
    setting.circumferenceRear = 2 * pi * setting.radiusRear;
    setting.circumferenceFront = 2 * pi * setting.radiusFront;
    isCarSpawned = true;
}

WheelComponent CarSettings::SetWheelComponent(SceneObject& wheel, float maxSteer, bool /*drive*/, float /*pos_y*/) {
    const World::ConstructionScope construction;
    constexpr float raised = 0.1f; // m: the collider's place is that of a hub fully pressed in
    SceneObject& made = World::CreateObject(wheel.name + "_WheelCollider", &object);
    made.transform.SetPose(wheel.transform.Position() + Vector3::Up() * raised, transform.Rotation());
    made.tag = "Player";
    made.layer = LayerIndex("Car");
    const Vector3 place = made.transform.LocalPosition();
    return {.wheel = &wheel, .collider = &made.Add<WheelCollider>(), .startPos = place, .maxSteer = maxSteer, .pos_y = place.y};
}

void CarSettings::FixedStep() {
    if (!myRigidbody) return;
    Vector3& centre = carPerformance.shiftCentre;
    myRigidbody->SetCentreOfMass(centre);
    centre.x = -Clamp(steer * speed / 100, -0.03f, 0.03f);
    if (!isCarSpawned) return;
    constexpr float pullDown = 10000; // N an airborne wheel: a car that is set down settles at once
    for (const WheelComponent& wheel : wheels) {
        if (!wheel.collider) continue;
        wheel.PlaceModel();
        if (!wheel.collider->IsGrounded()) myRigidbody->AddForce({0, -pullDown, 0});
    }
}

// ---- the end ----

void CarSettings::ReleaseCarAddressables() {
    if (const auto maker = carMaker.lock()) maker->RemoveCar();
}

void CarSettings::Destroyed() { World::Destroy(shadowQuad); }

} // namespace zento
