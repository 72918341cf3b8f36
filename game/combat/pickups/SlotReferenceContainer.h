#pragma once
#include "game/Game.h"

namespace zento {

// The slots of a track. A slot is an object that marks a position for a pickup or pad. The front of a slot faces the approaching cars.
class SlotReferenceContainer : public Component {
public:
    using Slots = std::vector<Ref<SceneObject>>;
    Slots boosts, draggers, changers, ramps, bombs;
    Slots utilityToken, charge, repair, code, qPToken;
    Ref<SceneObject> teleportsEnterance, teleportsExit; // DestroyTeleport destroys their common parent
    Ref<SceneObject> mysteryBox, mysteryBoxKey;         // DestroyMysteryBox destroys their common parent
    Slots advantageousPowerupsInOrder;                  // slots of useful pads; AI-driven cars steer towards them in this order

    // Destroys the slots of all special pickups except one. Call this after placing the only special pickup of a single-player race.
    // keptPickup is 0 for a ZC token, 1 for a charge, 2 for a repair, 3 for the mystery box, 4 for a teleport, 5 for a code.
    void Resetter(int keptPickup);
    void DestroyTeleport();
    void DestroyMysteryBox();
    void DestroyUT(); // destroys the slot of the ZC token
    void DestroyCharge();
    void DestroyRepair();
    void NullifyReferences(); // clears the references to the slots of all special pickups; doesn't destroy the slots

    void Describe(Fields& fields) override;
};

} // namespace zento
