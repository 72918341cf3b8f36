#pragma once
#include "engine/physics/ContactListener.h"
#include "game/Game.h"

namespace zento {

// A trigger zone around the local car. A traffic vehicle that enters and leaves the zone without touching the car counts as a near miss.
class NearMissCheck : public Component, public ContactListener {
public:
    std::vector<Ref<Collider>> nearColliders; // the traffic vehicles in the zone
    std::vector<bool> objectCollided;         // one entry for each of nearColliders; CarControl sets it to true when the car touches the vehicle

    void TriggerEntered(Collider& other) override;
    void TriggerLeft(Collider& other) override;
};

} // namespace zento
