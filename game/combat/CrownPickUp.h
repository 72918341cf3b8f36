#pragma once
#include "engine/physics/Collider.h"
#include "engine/physics/ContactListener.h"
#include "game/Game.h"
#include "game/combat/CrownSO.h"

namespace zento {

class CrownHandler;

// A crown that the player's car collects by driving into it.
class CrownPickUp : public Component, public ContactListener {
public:
    Ref<CrownHandler> crownHandler;
    Ref<Collider> crownCollider;
    CrownPriority crownPriority = CrownPriority::None; // of the place it lies at; None: at none
    int _slotIndex = 0;

    void Init(CrownHandler& handler);
    void SetSlotPriority(CrownPriority tier, int slot);
    void ContactEntered(const Contact& contact) override;
};

} // namespace zento
