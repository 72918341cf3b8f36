#pragma once
#include "engine/physics/ContactListener.h"
#include "game/Game.h"
#include "game/combat/pickups/Bobbing.h"

namespace zento {

// A nitrous canister on the track. It fills the tank of the player's car.
class NitrousPickup : public Component, public ContactListener {
public:
    int pickupType = 1; // 1 is a small canister, any other number is a large one
    bool collected = false;
    Ref<SceneObject> floaterTransform; // the part that spins and moves up and down
    float floatingFrequency = 0.75f;   // m/s; the maximum speed of the movement up and down, not its frequency
    float floatingSpeedMultiplier = 3; // radians per second; the frequency of the movement up and down
    float powerupRotationSpeed = 2;    // degrees per 1/60 second; 2 means 120 degrees per second

    // ---- the magnet (pulls canisters to the car if the player has the nitrous card) ----
    float minDistance = 50;   // metres; a canister starts to fly when the car is this close
    float moveSpeed = 40;     // m/s
    bool startMagnet = false; // true after the canister has started to fly to the car

    void PickupUpdate(); // called by the NitrousPickupHandler in each frame

    void Describe(Fields& fields) override;
    void Created() override;
    void Activated() override;
    void Deactivated() override;
    void TriggerEntered(Collider& other) override;

private:
    void Floater();     // spins the canister and moves it up and down
    void NOSMagnetix(); // moves the canister to the car
    static bool IsMagnetOn();
    static void CountForAchievementsAndStory(); // counts the canister for achievements and story missions
    Bobbing bobbing;
    bool isRemovedFromRace = false; // true in the player's first race, because it has no canisters
};

} // namespace zento
