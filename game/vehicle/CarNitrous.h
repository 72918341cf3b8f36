#pragma once
#include "engine/time/Tween.h"
#include "game/Game.h"

namespace zento {

class CarControl;

// The tank of the local car. One tap of the control pushes for a while, two taps longer and harder.
class CarNitrous : public Component {
public:
    static constexpr float singlePush = 3, doublePush = 3.6f; // m/s²

    // Both lose their listeners with the car.
    static inline Event<int> nitrousUsage;            // the new type, when a use starts or stops
    static inline Event<float, int> nitrousValueLeft; // content and type

    float nitrousValue = 30; // 0 to 90
    int nitrousType = 0;     // 0 none, 1 single, 2 double use
    float initialValue = 0;  // content when the use started

    bool NitrousActive() const { return isActive; }
    float NitrousAdditionalForce() const { return additionalForce; } // none, singlePush or doublePush

    void NitrousActionCallback(int type); // 1 one tap, 2 two taps
    void NitrousStopped();
    void AddNitrosForNearMiss();
    void AddNitrousForPickup(int pickupType); // 1 a little, else more
    bool CanAddNitrous() const;

    void Activated() override;
    void Frame() override;
    void Deactivated() override;
    void Destroyed() override;

private:
    void ApplyNitrous();
    void SetNitrousValues();
    void RechargeNitrous();
    Routine PlayDoubleUse();

    Ref<CarControl> car;
    bool isActive = false;
    float additionalForce = 0;
    Sequence audioSequence; // fades the sounds out
};

} // namespace zento
