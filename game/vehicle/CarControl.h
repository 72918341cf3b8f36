#pragma once
#include "engine/physics/ContactListener.h"
#include "game/vehicle/CarControlBase.h"

#include <array>

namespace engine {
class EngineSound;
class LodGroup;
}

namespace zento {

class AI_InputController;
class BaseWeaponHandler;
class CarMaker;
class CarNitrous;
class CarSettings;
class InGameCommentry;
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
    float distanceFromStart = 0;                  // m along the track, two decimals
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
    void IgnoreCollisions(const std::vector<Ref<Collider>>& _col, const std::vector<WheelComponent>& _wCom);
    void SetCountDownMultiplayer();
    void OpenCinematicScreen();
    void OnShowingTheResult();
    void AdjustPostProcessVol();
    void StartRecovery();
    bool IsGoingWrongWay(int negativeIndex) const;
    void OnLapOrRaceComplete(bool isRaceComplete, int rank);
    void CarDamage(float impact);
    void TurnOffMotionBlur() {} // the picture has none
    const std::vector<Ref<SceneObject>>& WheelShadows() const { return wheelShadows; }

    void Created() override;
    void FirstFrame() override;
    void Frame() override;
    void FixedStep() override;
    void Destroyed() override;
    void ContactEntered(const Contact& contact) override;
    void ContactStayed(const Contact& contact) override;
    void ContactLeft(const Contact& contact) override;

private:
    std::vector<Ref<SceneObject>> wheelShadows;
    // The engineers of the parts of this class add what each part keeps for itself.
};

} // namespace zento
