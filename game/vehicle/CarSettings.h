#pragma once
#include "engine/physics/RigidBody.h"
#include "game/vehicle/CarData.h"

namespace zento {

class CarMaker;
class NearMissCheck;

// The tuning data and object references that a car template sets. This component also creates the wheel colliders and makes a standing car
// settle on its wheels. In a race, each car copies the values it needs and then removes this component.
class CarSettings : public Component {
public:
    // ---- set in the template ----
    CarWheels carWheels;
    CarPerformance carPerformance;
    CarSounds carSounds;
    std::vector<HitGround> hitGround;
    Ref<SceneObject> CarLocalVolumeProfile; // only needed in races
    MultipleCamera multipleCamera;          // not used
    EmissionLights emissionLights;
    int playerHealth = 500;
    float vehicleWidth = 0, vehicleLength = 0;    // half the car's width and length in m
    Ref<SceneObject> shadowQuad;                  // the car's shadow outside of races
    Ref<SceneObject> shieldGO;                    // the protective shield from a power-up
    Vector3 introShowCaseName;                    // position of the player's name during the intro, relative to the car
    Vector3 playerNameOnCar;                      // position of an opponent's name, relative to the car
    int baseCarCatergory = 0;                     // not used
    std::vector<Ref<SceneObject>> wheelPositions; // in the order of WheelSide; a fifth one is for a spare wheel
    CarSuspension carSuspension;
    Vector3 nearCamTargetPos{0, 1, 0}, frontCamTargetPos{0, 1, 1}, rearCamTargetPos{0, 2, 5}; // see CarControl
    Vector3 policeCarIndicatorPos;
    Ref<NearMissCheck> nearMissCheck;
    Ref<SceneObject> crossHairRange;
    Asset<Template> commentaryTemplate;
    Vector3 comObjPosition;

    // ---- state ----
    std::vector<Ref<SceneObject>> tempList; // the wheel models, in the order of WheelSide
    std::vector<WheelComponent> wheels;     // has four entries after AssignWheelColliders
    Ref<RigidBody> myRigidbody;
    float steer = 0, speed = 0; // always 0
    std::weak_ptr<CarMaker> carMaker;
    bool isCarSpawned = false; // true when the wheel colliders exist
    Cinematics cinema;

    void AssignWheelColliders(); // creates the wheel colliders for the wheel models in tempList
    // Creates the collider of one wheel. The last two parameters have no effect.
    WheelComponent SetWheelComponent(SceneObject& wheel, float maxSteer, bool drive, float pos_y);
    void ReleaseCarAddressables(); // removes the car and releases its content

    void Describe(Fields& fields) override;
    void Created() override;
    void Activated() override;
    void FixedStep() override;
    void Destroyed() override;

private:
    void SetUpWheelCollider(WheelCollider& collider, WheelSide side) const;
};

} // namespace zento
