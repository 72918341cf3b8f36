#pragma once
#include "engine/physics/Collider.h"
#include "engine/physics/ContactListener.h"
#include "game/Game.h"
#include "game/devtools/pickupfield/CrownSO.h"

namespace zento {

class CrownHandler;

// A crown that the player's car collects by driving into it.
class CrownPickUp : public Component, public ContactListener {
public:
    Ref<CrownHandler> crownHandler;
    Ref<Collider> crownCollider;
    CrownPriority crownPriority = CrownPriority::None; // priority of the crown's position; None if ExplodeCrown has placed the crown
    int _slotIndex = 0;                                // index in the list of positions with this priority

    void Init(CrownHandler& handler);
    void SetSlotPriority(CrownPriority priority, int slot); // stores the crown's position and makes the crown collectable
    void ContactEntered(const Contact& contact) override;
};

} // namespace zento
