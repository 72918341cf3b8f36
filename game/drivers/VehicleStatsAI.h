#pragma once
#include "game/Game.h"

namespace zento {

// What a vehicle that no player drives is capable of.
class VehicleStatsAI : public Component {
public:
    int intelligenceLevel = 0;
    float accel = 500; // motor torque
    float brake = 0;
    float maxSpeed = 120; // km/h, of a police car in a chase
    void Describe(Fields& fields) override;
};

} // namespace zento
