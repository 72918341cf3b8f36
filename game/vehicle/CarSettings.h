#pragma once
#include "engine/physics/RigidBody.h"
#include "game/vehicle/CarData.h"

namespace zento {

class CarMaker;
class NearMissCheck;

// A car's template values. It makes the wheel colliders, and keeps a standing car on its wheels outside of races. The
// local car of a race takes everything over and removes it.
class CarSettings : public Component {
public:
    CarWheels carWheels;
    CarPerformance carPerformance;
    CarSounds carSounds;
    std::vector<HitGround> hitGround;
    Ref<SceneObject> CarLocalVolumeProfile; // picture settings for the race only
    std::vector<WheelComponent> wheels;     // one, then four: made by AssignWheelColliders
    MultipleCamera multipleCamera;
    EmissionLights emissionLights;
    int playerHealth = 500;
    float vehicleWidth = 0, vehicleLength = 0; // m from the middle to the side and to the end
    Ref<RigidBody> myRigidbody;
    float steer = 0, speed = 0;
    Ref<SceneObject> shadowQuad; // shown outside of races
    Ref<SceneObject> shieldGO;
    Vector3 introShowCaseName, playerNameOnCar;
    int baseCarCatergory = 0;
    std::vector<Ref<SceneObject>> wheelPositions; // back right, back left, front right, front left, and perhaps a fifth
    std::vector<Ref<SceneObject>> tempList;       // the wheel models, in that order
    std::weak_ptr<CarMaker> carMaker;
    bool isCarSpawned = false; // the wheel colliders are there
    Cinematics cinema;
    CarSuspension carSuspension;
    Vector3 nearCamTargetPos{0, 1, 0}, frontCamTargetPos{0, 1, 1}, rearCamTargetPos{0, 2, 5};
    Vector3 policeCarIndicatorPos;
    Ref<NearMissCheck> nearMissCheck;
    Ref<SceneObject> crossHairRange;
    Asset<Template> commentaryTemplate;
    Vector3 comObjPosition;

    void AssignWheelColliders();
    WheelComponent SetWheelComponent(SceneObject& wheel, float maxSteer, bool drive, float pos_y);
    void ReleaseCarAddressables();

    void Describe(Fields& fields) override;
    void Created() override;
    void Activated() override;
    void FixedStep() override;
    void Destroyed() override;
};

} // namespace zento
