#pragma once
#include "engine/physics/ContactListener.h"
#include "game/Game.h"
#include "game/combat/Bobbing.h"

namespace zento {

// A canister over the road that fills the tank of the player's car.
class NitrousPickup : public Component, public ContactListener {
public:
    int pickupType = 1; // 1: a little, else more
    bool collected = false;
    Ref<SceneObject> floaterTransform;                                                      // the part that spins and bobs
    float floatingFrequency = 0.75f, floatingSpeedMultiplier = 3, powerupRotationSpeed = 2; // the last in degrees a frame
    float minDistance = 50, moveSpeed = 40;                                                 // m, m/s: it flies to the car of who has the nitrous card
    bool startMagnet = false;                                                               // the car came that near

    void PickupUpdate();

    void Describe(Fields& fields) override;
    void Created() override;
    void Activated() override;
    void Deactivated() override;
    void TriggerEntered(Collider& other) override;

private:
    void Floater();
    Bobbing bobbing;
    void NOSMagnetix();
    static bool IsMagnetOn();
    bool isLeftOut = false; // of this race
};

} // namespace zento
