#pragma once
#include "engine/physics/ContactListener.h"
#include "game/Game.h"

namespace zento {

// A zone around the local car: a vehicle that leaves it untouched was missed narrowly.
class NearMissCheck : public Component, public ContactListener {
public:
    std::vector<bool> objectCollided; // by vehicle in the zone
    std::vector<Ref<Collider>> nearColliders;

    void TriggerEntered(Collider& other) override;
    void TriggerLeft(Collider& other) override;
};

} // namespace zento
