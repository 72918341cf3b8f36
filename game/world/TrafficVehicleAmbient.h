#pragma once
#include "game/world/ImpactSound.h"

namespace zento {

// What a vehicle of the traffic sounds like from the start of the race on.
class TrafficVehicleAmbient : public Component {
public:
    ImpactSound primary, secondary;

    void Describe(Fields& fields) override;
    void FirstFrame() override { StartRoutine(StartSounds()); }
    void Destroyed() override;

private:
    Routine StartSounds();
};

} // namespace zento
