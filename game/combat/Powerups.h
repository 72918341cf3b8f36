#pragma once
#include "engine/object/Template.h"
#include "engine/physics/ContactListener.h"
#include "engine/time/Tween.h"
#include "game/Game.h"
#include "game/combat/Bobbing.h"
#include "game/core/RaceState.h"

namespace zento {

class CarControlBase;
class GamePlayVFX;

std::span<const EnumName> NamesOf(PowerUpType);

// Every pickup of a track: what takes it, and what it does to the car. The power-up manager places and steps it. Its
// sources: Powerups (pads, bombs, tokens, boxes), PowerupsTeleport, and PowerupsOpponents for what others take.
class Powerups : public Component, public ContactListener {
public:
    // ---- authored ----
    PowerUpType powerupType = PowerUpType::None;
    Ref<SceneObject> frontPoint;                                                        // where an AI-driven car steers for it
    Ref<SceneObject> powerupParticle;                                                   // its particles while it waits
    Ref<SceneObject> floaterTransform;                                                  // the part that spins and bobs
    float iconActiveTime = 3;                                                           // s
    float distanceRequiredToActivate = 200;                                             // m from the camera
    float floatingFrequency = 1, floatingSpeedMultiplier = 2, powerupRotationSpeed = 2; // the last in degrees a frame
    float boostTime = 5, boostRampTime = 1.5f;                                          // s
    float boostPower = 1000;                                                            // below 0: it drags
    float cooldownTime = 3;                                                             // s until it works again, in races by oneself
    float changeTime = 3;                                                               // s of each phase of a changer
    Ref<Powerups> boost, drag;                                                          // the two pads of a changer
    Asset<Template> bombExplosionParticle;
    Ref<SceneObject> teleportMesh, teleportParticle;

    // ---- set when it is placed ----
    int positionListIndex = 0; // among the manager's pickups: the number that the race server knows it by
    int indexInServerList = 0, indexInThisSlot = 0;
    int mysteryBoxInternalPowerUpIndex = -1; // what is in the box: 0 bomb, 1 QP, 2 charge, 3 repair, 4 ZC
    int changerID = 0;                       // 0: the changer begins as a boost, 1: as a drag
    Ref<SceneObject> spawnPoint;             // of a key: where its box appears
    Ref<SceneObject> teleportExit;

    // ---- how it goes ----
    bool hasStarted = false;
    bool isTriggered = false, isCollided = false; // by the local car; the second for two frames
    bool isActive = true;                         // it still counts
    bool isBoost = true;                          // of a changer: it boosts just now
    bool startBoost = false, startRampBoost = false;
    float boostTimer = 0, boostRampTimer = 0, cooldownTimer = 3, changeTimer = 0; // s
    std::vector<int> OpponentsJoinOrder_OnPowerUp;
    std::vector<float> OpponentPowerUpStayTime; // s, of each of them
    Ref<CarControlBase> collidedCar;            // the opponent's that is being handled
    Vector3 angle;                              // of the pickup as seen from the car, degrees

    void AssignPowerUpIndex(int index, int spawnIndexInThisSlot, int slotID);
    void UpdateSwitch();      // each frame, by the manager
    void PlayAnimation();     // shrinks and ends
    void PlayAnimation_Off(); // shrinks and waits to be placed again
    void PlaceAgain();
    bool GetAngle(); // does the car drive against it?
    void SpawnMysteryBox(bool forOpponent);

    bool OnOpponentCollectPowerUp(int index, int jo); // true: it was this one
    void OnPlayerCollectPowerUpMultiplayer();         // the server grants the box
    void OnSpectatingOpponentTeleportEntry(int jo);

    void Describe(Fields& fields) override;
    void FirstFrame() override;
    void Deactivated() override;
    void TriggerEntered(Collider& other) override;
    void TriggerLeft(Collider& other) override;

private:
    bool WorksAgain() const; // each time that the car comes back
    bool IsBoxContent() const;
    bool CanDriveOnto();
    void TriggerEnterSwitch(Collider& other);
    void BoostOrDragTriggerEnter();
    void RampTriggerEnter();
    void BombTriggerEnter(Collider& other);
    void KeyTriggerEnter();
    void BoxTriggerEnter(Collider& other);
    void TokenTriggerEnter();
    void TeleportTriggerEnter();
    void ShowAsCurrent(bool isTaken);
    void ShowEffect(GamePlayVFX* effects, const std::shared_ptr<Material>& body);
    void Explode();
    Routine ClearCollided();

    void StartSwitch();
    void SetRandomPowerUpsForMysteryBox();
    void Float(bool bobs);
    Bobbing bobbing;
    void BoostOrDragUpdate();
    void EndBoost();
    void RampUpdate();
    void EndRampBoost();
    void ChangerUpdate();
    void ShowPhase();

    void UpdateRiders(float ridingTime);
    void TakenByOpponent(int jo);
    void LeaveExit(Ref<SceneObject> car);
    void MoveToExit();
    Sequence passage; // through the teleport
};

} // namespace zento
