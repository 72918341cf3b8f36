#pragma once
#include "game/world/sounds/ImpactSound.h"

namespace zento {

// Plays the sounds of a traffic vehicle from the start of the race, for example its engine.
class TrafficVehicleAmbient : public Component {
public:
    ImpactSound primary, secondary; // both are played at the same time

    void Describe(Fields& fields) override;
    void FirstFrame() override { StartRoutine(PlayWhenRaceStarts()); }
    void Destroyed() override;

private:
    Routine PlayWhenRaceStarts();
    void Play(ImpactSound& sound);
};

} // namespace zento
