/*
 * Declares a car component that turns race events into visual effects. One of two public set-up
 * methods gives it the wheels, a car id and the trails; the opponent's also takes body and control
 * by reference, so the caller must already have them. After that, other code reports speed, floor,
 * intensity or a status flag to the method for the effect, while Frame and the contact overrides
 * answer the engine. Work that lasts several frames runs as routines, with handles kept as
 * members.
 */
#pragma once
#include "engine/physics/ContactListener.h"
#include "engine/physics/RigidBody.h"
#include "game/vehicle/CarData.h"
#include "game/world/ParticlesController.h"

namespace engine {
// Only pointers, references and Refs to these are used below, so the names are enough; code that
// calls their members must include their headers.
class Decal;
class ParticleEffect;
} // namespace engine

namespace zento {

class CarControlBase;
class CarMaker;
class LEDStripsOffseter;

// Decides when the effects of a race car run. ParticlesController, beside it, shows them.
class GamePlayVFX : public Component, public ContactListener {
public:
    Ref<ParticlesController> particleController;
    Ref<SceneObject> carParticleParent, gameVfxParent; // effects that follow the car, and those that don't
    Ref<CarControlBase> carcontrol;
    float tyreSmokeOffset = 0.05f;              // m below a wheel
    // isHidden starts out true, so this answers true until something clears the flag.
    bool invStatus() const { return isHidden; } // of a car with that accessory

    void InitializePlayerCar(const ConnectWheel& wheels, int carName, ParticleEffect* carTrails);
    void InitializeOpponentCar(RigidBody& rb, CarControlBase& carControlBase, const ConnectWheel& wheels, int baseCarId, ParticleEffect* carTrails);

    void DustParticle(FloorType floor, float percent);
    void CarTrails(float percent);
    void SpeedLines(float speed);
    void BoosterVfx(float carSpeed, float carMaxSpeed, bool status);
    void DraggerVfx();
    void AirborneVfx(float carSpeed, float carMaxSpeed, bool status);
    void NitrousMinVfx(float speed, bool status);
    void NitrousMaxVfx(float speed, bool status);
    void OpponentMinNitrous(float speed, bool status);
    void OpponentMaxNitrous(float speed, bool status);
    void RechargeVfx(Colour colour);
    void RepairVfx(const std::shared_ptr<Material>& bodyMat);
    void UT();
    void QP();
    void ActivationCode();
    void OpponentTeleportVfx();
    void TyreSmoke(FloorType floor, float intensity, TyreSmokeKind kind, float speedFactor);
    void RoadFlame(const std::vector<Ref<ParticleEffect>>& wheelSmoke, const std::vector<Ref<ParticleEffect>>& wheelFlames, float intensity);
    // The flag is an int here and in ToggleSpecialEffectsOpponent, where ToggleSpecialEffects
    // takes a bool; a bool passed in becomes 0 or 1.
    void RoadFlameOpponent(int isActive, const CarMaker& carMaker);
    void RoadFlameDirection(ParticleEffect* wheelFlame, float intensity, int i);
    void SandSmoke(FloorType floor, bool status);
    void BurnOutSmoke(FloorType floor, bool status);
    void BrakeSmoke(FloorType floor, bool status);
    void Celebration(Vector3 position, const Quaternion& rotation, SceneObject* finishLine);
    void StartCelebration(Vector3 position, const Quaternion& rotation, SceneObject* finishLine);
    void UnderGlowEffects(Decal* glowLight, int effect, int id);
    void LedEffects(SceneObject* led, int effect, const std::shared_ptr<Material>& ledMat, LEDStripsOffseter* ledOffseter);
    void OnCarLand(Vector3 position, bool isOnWheels); // they touch once a jump
    void OnBladesCollisionStay(Collider& other, SceneObject& blade, SceneObject& root, bool inContact);
    void ToggleSpecialEffects(bool isOn, bool canTransBack);
    void ToggleSpecialEffectsOpponent(int isOn, CarMaker& carMakerOpp);

    void Frame() override;
    void ContactEntered(const Contact& contact) override;
    void ContactStayed(const Contact& contact) override;
    void ContactLeft(const Contact& contact) override;

private:
    void Initialize(const ConnectWheel& wheels, int baseCarId, ParticleEffect* carTrails);
    // Static, so the answer can't depend on this car's own members.
    static bool ShowsTyreEffects();
    Routine HideAgain();
    // The light comes by value: a coroutine copies its parameters into its frame, where a
    // reference could dangle after the first wait.
    Routine BlinkLight(Ref<Decal> light);

    int _carName = 0; // the base car; sizes of effects depend on it
    bool isHidden = true;
    float landedAfter = 0; // s in the air, as last shown
    bool isChangedLightGlowEffects = false, isChangedLedEffects = false;
    RoutineHandle Blink, hidingAgain;
};

} // namespace zento
