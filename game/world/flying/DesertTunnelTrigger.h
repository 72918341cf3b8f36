#pragma once
#include "engine/physics/ContactListener.h"
#include "game/Game.h"

namespace zento {

// A trigger across the road at the entrance or exit of a tunnel. Records whether the player's car is in the tunnel, because the jet must
// not whirl up dust there.
class DesertTunnelTrigger : public Component, public ContactListener {
public:
    bool isEnteringTunnel = false; // true for the entrance, false for the exit

    void Describe(Fields& fields) override;
    void TriggerEntered(Collider& other) override;
};

} // namespace zento
