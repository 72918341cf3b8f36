#pragma once
#include "engine/physics/ContactListener.h"
#include "game/Game.h"

namespace zento {

// Stands across the road at the mouth of a tunnel, and tells that the player's car is in it, or out again.
class DesertTunnelTrigger : public Component, public ContactListener {
public:
    bool isEnteringTunnel = false;

    void Describe(Fields& fields) override;
    void TriggerEntered(Collider& other) override;
};

} // namespace zento
