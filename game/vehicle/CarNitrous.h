#pragma once
#include "engine/time/Tween.h"
#include "game/Game.h"

namespace zento {

class CarControl;

// The nitrous tank of the local player's car. A single tap on the nitrous button pushes the car for a short time. A double tap pushes it longer
// and harder, but needs a full tank.
class CarNitrous : public Component {
public:
    // The values of nitrousType.
    static constexpr int notInUse = 0, singleUse = 1, doubleUse = 2;
    static constexpr float singlePush = 3, doublePush = 3.6f; // m/s²

    // All listeners are removed when the car is destroyed.
    static inline Event<int> nitrousUsage;            // raised with the new nitrousType when nitrous starts or stops
    static inline Event<float, int> nitrousValueLeft; // raised with nitrousValue and nitrousType

    float nitrousValue = 30; // content of the tank, 0 to 90
    int nitrousType = notInUse;
    float initialValue = 0; // content of the tank when the nitrous was started

    bool NitrousActive() const { return isActive; }
    float NitrousAdditionalForce() const { return additionalForce; } // m/s²; 0 while no nitrous is in use

    void NitrousActionCallback(int taps); // starts the nitrous after one or two taps if the tank has enough
    void NitrousStopped();                // stops the nitrous
    void AddNitrosForNearMiss();
    void AddNitrousForPickup(int pickupType); // type 1 adds a third of the tank, all others add two thirds
    bool CanAddNitrous() const;

    void Activated() override;
    void Frame() override;
    void Deactivated() override;
    void Destroyed() override;

private:
    void ApplyNitrous();
    void SetNitrousValues();
    void StartSounds();
    void FadeSoundsOut();
    void UseNitrous();
    void RechargeNitrous();
    Routine PlayDoubleUseSounds();

    Ref<CarControl> car;
    bool isActive = false;
    float additionalForce = 0; // m/s²
    Sequence audioSequence;    // fades the sounds out
};

} // namespace zento
