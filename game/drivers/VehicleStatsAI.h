#pragma once
#include "game/Game.h"

namespace zento {

// Performance data of a bot, a traffic vehicle or a police car.
class VehicleStatsAI : public Component {
public:
    int intelligenceLevel = 0; // unused
    float accel = 500;         // N·m per front wheel of a police car in a chase; the brakes of bots are three times as strong
    float brake = 0;           // unused
    float maxSpeed = 120;      // km/h; top speed of a police car in a chase
    void Describe(Fields& fields) override;
};

} // namespace zento
