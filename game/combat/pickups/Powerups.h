#pragma once
#include "engine/object/Template.h"
#include "engine/physics/ContactListener.h"
#include "engine/time/Tween.h"
#include "game/Game.h"
#include "game/combat/pickups/Bobbing.h"
#include "game/core/RaceState.h"

namespace zento {

class CarControl;
class CarControlBase;
class GamePlayVFX;

std::span<const EnumName> NamesOf(PowerUpType);

// A pickup or pad on the track. Its type determines what happens to a car that touches it. The PowerupManager places and updates all
// pickups. Powerups.cpp contains the code for the local car, PowerupsOpponents.cpp for opponents, and PowerupsTeleport.cpp for teleports.
class Powerups : public Component, public ContactListener {
public:
    // ---- set in the template ----
    PowerUpType powerupType = PowerUpType::None;
    Ref<SceneObject> frontPoint;               // AI-driven cars steer towards this point
    Ref<SceneObject> powerupParticle;          // particles around the pickup
    Ref<SceneObject> floaterTransform;         // the part that spins and moves up and down
    float iconActiveTime = 3;                  // seconds; the HUD shows the icon for this time
    float distanceRequiredToActivate = 200;    // metres; the pickup is hidden if the camera is farther away
    float floatingFrequency = 1;               // m/s; the maximum speed of the movement up and down, not its frequency
    float floatingSpeedMultiplier = 2;         // radians per second; the frequency of the movement up and down
    float powerupRotationSpeed = 2;            // degrees per 1/60 second; 2 means 120 degrees per second
    float boostTime = 5, boostRampTime = 1.5f; // seconds; a pad or ramp pushes a car for this time
    float boostPower = 1000;                   // negative if the pad slows cars down
    float cooldownTime = 3;                    // seconds until a pad works again in a single-player race
    float changeTime = 3;                      // seconds after which a changer switches between boost and drag
    Ref<Powerups> boost, drag;                 // the two pads of a changer
    Asset<Template> bombExplosionParticle;
    Ref<SceneObject> teleportMesh, teleportParticle;

    // ---- set when the pickup is placed ----
    int positionListIndex = 0;               // index in PowerupManager::allPowerups; the race server uses it to identify the pickup
    int indexInServerList = 0;               // index in the server's list of this kind of pickup
    int indexInThisSlot = 0;                 // index in the track's slots for this kind of pickup
    int mysteryBoxInternalPowerUpIndex = -1; // content of the mystery box (0 bomb, 1 QP, 2 charge, 3 repair, 4 ZC); -1 for pickups without a box
    int changerID = 0;                       // 0 if a changer starts as a boost, 1 if it starts as a drag
    Ref<SceneObject> spawnPoint;             // for a key, the place where the mystery box appears
    Ref<SceneObject> teleportExit;

    // ---- state ----
    bool hasStarted = false;                                                      // true after FirstFrame
    bool isTriggered = false;                                                     // true if the local car has taken the pickup or is on the pad
    bool isCollided = false;                                                      // true for two frames after the local car has touched the pickup
    bool isActive = true;                                                         // true while the pickup can be taken
    bool isBoost = true;                                                          // for a changer, true while it acts as a boost pad
    bool startBoost = false;                                                      // true while the pad pushes the local car
    bool startRampBoost = false;                                                  // true while the ramp pushes the local car
    float boostTimer = 0, boostRampTimer = 0, cooldownTimer = 3, changeTimer = 0; // s

    std::vector<int> OpponentsJoinOrder_OnPowerUp; // join orders of the opponents that the pad is pushing
    std::vector<float> OpponentPowerUpStayTime;    // seconds since each of these opponents drove onto the pad
    Ref<CarControlBase> collidedCar;               // the opponent's car that last took the pickup or was last updated on the pad
    Vector3 angle;                                 // rotation of the pickup relative to the local car, from 0 to 360 degrees

    void AssignPowerUpIndex(int listIndex, int slotIndex, int serverIndex); // also resets mysteryBoxInternalPowerUpIndex to -1
    void UpdateSwitch();                                                    // called by the manager in each frame
    void PlayAnimation();                                                   // shrinks the pickup and destroys it
    void PlayAnimation_Off();                                               // shrinks the pickup and hides it; it can be used again
    void PrepareForReuse();                                                 // makes a hidden pickup ready to be used again
    bool GetAngle();                        // updates `angle`; returns true if the local car drives towards the front of the pickup
    void SpawnMysteryBox(bool forOpponent); // removes the key and creates the mystery box; forOpponent is true if an opponent has taken the key

    bool OnOpponentCollectPowerUp(int index, int joinOrder); // returns false if the index belongs to another pickup
    void OnPlayerCollectPowerUpMultiplayer();                // called when the server has granted a mystery box
    void OnSpectatingOpponentTeleportEntry(int joinOrder);

    void Describe(Fields& fields) override;
    void FirstFrame() override;
    void Deactivated() override;
    void TriggerEntered(Collider& other) override;
    void TriggerLeft(Collider& other) override;

private:
    bool IsPadOrRamp() const;  // pads and ramps can be used many times
    bool IsBoxContent() const; // returns true for a pickup inside a mystery box
    bool CanBeCollected() const;
    void ReportCollectionToServer() const;
    bool IsEnteredFromFront(); // returns true if the local car drives forwards into the front of the pickup
    void TriggerEnterSwitch(Collider& other);
    void BoostOrDragTriggerEnter();
    void RampTriggerEnter();
    void BombTriggerEnter(Collider& other);
    void KeyTriggerEnter();
    void BoxTriggerEnter(Collider& other);
    void CollectToken();
    void TeleportTriggerEnter();
    void AnnounceAndCountPickup(); // shows the icon, counts the pickup for achievements and plays its sound
    void PlayEffectOnCar(GamePlayVFX* effects, const std::shared_ptr<Material>& bodyMaterial);
    void Explode();
    Routine ClearCollidedAfterTwoFrames();

    void StartSwitch();
    void SetRandomPowerUpsForMysteryBox(); // creates the content of a mystery box
    Powerups* FindBoxContent() const;
    void SpinFloater();
    void BobFloater();
    Bobbing bobbing;
    void BoostOrDragUpdate();
    void ShowPadEffects(CarControl& car);
    void EndBoostOrDrag();
    void RampUpdate();
    void ShowRampEffects(const CarControl& car);
    void EndRampBoost();
    void ChangerUpdate();
    void ShowActivePad(); // shows either the boost or the drag of a changer

    // ---- opponents ----
    void ApplyToOpponent(int joinOrder);
    void AddOpponentToPad(int joinOrder);
    void RemoveOpponentFromPad(size_t opponentIndex);
    void TriggerBombOrBoxForOpponent(int joinOrder, bool isSpectated);
    void GiveBoxContentToOpponent(int joinOrder);
    void GiveTokenToOpponent(int joinOrder);
    void UpdateOpponentsOnPad(float pushDuration); // s
    void ShowPadEffectsOnOpponent(CarControlBase& car, bool isPushed) const;

    // ---- teleport ----
    void StartEntryAnimation(const Ref<SceneObject>& car, float delay, float carScale); // closes the portal and shrinks the car after a delay
    // These functions take `car` by value. The callback that passes `car` to them is destroyed in StartExitAnimation.
    void TeleportLocalCar(Ref<SceneObject> car, float exitSpeed); // m/s
    void OpenTeleportExitForOpponent(Ref<SceneObject> car);
    void MovePortalToExit();
    void StartExitAnimation(Ref<SceneObject> car);
    Sequence teleportAnimation; // the animation of a car that passes through the teleport
};

} // namespace zento
