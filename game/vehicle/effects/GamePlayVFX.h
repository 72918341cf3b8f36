#pragma once
#include "engine/physics/ContactListener.h"
#include "engine/physics/RigidBody.h"
#include "game/vehicle/CarData.h"
#include "game/vehicle/effects/ParticlesController.h"

namespace engine {
class Decal;
class ParticleEffect;
} // namespace engine

namespace zento {

class CarControlBase;
class CarMaker;
class LEDStripsOffseter;

// Decides when the visual effects of a race car are shown. Each race car has one: the local car and the cars of the opponents. The
// ParticlesController on the same object creates and plays the particles. Bots and traffic only have a ParticlesController.
class GamePlayVFX : public Component, public ContactListener {
public:
    Ref<ParticlesController> particleController;
    Ref<SceneObject> carParticleParent; // parent of the effects that move with the car
    Ref<SceneObject> gameVfxParent;     // parent of the effects that stay where they were created
    Ref<CarControlBase> carcontrol;
    float tyreSmokeOffset = 0.05f; // metres; the tyre smoke appears this far below the centre of the wheel
    // True while the car is invisible. Also true while a pickup makes the car visible for 5 seconds. Only meaningful if the car has the
    // invisibility accessory.
    bool invStatus() const { return isHidden; }

    void InitializePlayerCar(const ConnectWheel& wheels, int carName, ParticleEffect* carTrails);
    void InitializeOpponentCar(RigidBody& rb, CarControlBase& carControlBase, const ConnectWheel& wheels, int baseCarId, ParticleEffect* carTrails);

    // In the functions below, `status` is true to show an effect and false to end it.

    // ---- speed ----
    // `percent` is the speed as a share of the top speed, from 0 to 1.
    void DustParticle(FloorType floor, float percent);
    void CarTrails(float percent);
    void SpeedLines(float speed); // km/h
    void BoosterVfx(float carSpeed, float carMaxSpeed, bool status);
    void DraggerVfx();
    void AirborneVfx(float carSpeed, float carMaxSpeed, bool status); // shown after a ramp
    void NitrousMinVfx(float speed, bool status);                     // short nitrous; also informs the other players
    void NitrousMaxVfx(float speed, bool status);                     // long nitrous; also informs the other players
    void OpponentMinNitrous(float speed, bool status);
    void OpponentMaxNitrous(float speed, bool status);

    // ---- pickups ----
    void RechargeVfx(Colour colour);
    void RepairVfx(const std::shared_ptr<Material>& bodyMat);
    void UT(); // ZC token
    void QP(); // QP token
    void ActivationCode();
    void OpponentTeleportVfx();

    // ---- tyres ----
    void TyreSmoke(FloorType floor, float intensity, TyreSmokeKind kind, float speedFactor);
    // Road flames burn behind the wheels while a car drifts, if the car has the flames accessory.
    void RoadFlame(const std::vector<Ref<ParticleEffect>>& wheelSmoke, const std::vector<Ref<ParticleEffect>>& wheelFlames, float intensity);
    void RoadFlameOpponent(int isActive, const CarMaker& carMaker);
    void RoadFlameDirection(ParticleEffect* wheelFlame, float intensity, int i);
    void SandSmoke(FloorType floor, bool status);
    void BurnOutSmoke(FloorType floor, bool status);
    void BrakeSmoke(FloorType floor, bool status);

    // ---- start and finish ----
    void Celebration(Vector3 position, const Quaternion& rotation, SceneObject* finishLine);
    void StartCelebration(Vector3 position, const Quaternion& rotation, SceneObject* finishLine);

    // ---- lights of the car ----
    void UnderGlowEffects(Decal* glowLight, int effect, int id); // effect: 1 makes the light blink, 0 stops that
    // The LED strip changes while the car drifts. effect: 2 makes its lights run faster, 1 stretches its texture, 0 restores it.
    void LedEffects(SceneObject* led, int effect, const std::shared_ptr<Material>& ledMat, LEDStripsOffseter* ledOffseter);

    // ---- contacts ----
    // Shows the effect of a landing after a jump. `isOnWheels` is true if the wheels have touched the ground, and false if the body has.
    void OnCarLand(Vector3 position, bool isOnWheels);
    void OnBladesCollisionStay(Collider& other, SceneObject& blade, SceneObject& root, bool inContact);

    // ---- invisibility accessory ----
    // A car with this accessory is invisible while it drives normally. ToggleSpecialEffects makes the local car visible (`isOn` is true) or invisible
    // again. If `canTransBack` is true, the car is only visible for 5 seconds.
    void ToggleSpecialEffects(bool isOn, bool canTransBack);
    void ToggleSpecialEffectsOpponent(int isOn, CarMaker& carMakerOpp); // 1 makes the opponent's car visible

    void Frame() override;
    void ContactEntered(const Contact& contact) override;
    void ContactStayed(const Contact& contact) override;
    void ContactLeft(const Contact& contact) override;

private:
    void Initialize(const ConnectWheel& wheels, int baseCarId, ParticleEffect* carTrails);
    void PreloadCrashEffects();
    static bool AreTyreEffectsAllowed();
    Routine HideAfterDelay();
    Routine BlinkLight(Ref<Decal> light);

    int _carName = 0;                       // number of the base car; the size of some effects depends on it
    bool isHidden = true;                   // see invStatus()
    float lastLandingAirTime = 0;           // seconds; duration of the jump before the last landing
    bool isChangedLightGlowEffects = false; // true while the underglow blinks
    bool isChangedLedEffects = false;       // true while the LED strip looks different than usual
    RoutineHandle Blink, pendingHide;       // the running routines BlinkLight and HideAfterDelay
};

} // namespace zento
