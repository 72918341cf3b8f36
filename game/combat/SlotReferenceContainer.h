#pragma once
#include "game/Game.h"

namespace zento {

// Where a track has its pickups. A slot looks against the driving direction.
class SlotReferenceContainer : public Component {
public:
    using Slots = std::vector<Ref<SceneObject>>;
    Slots boosts, draggers, changers, ramps, bombs;
    Slots utilityToken, charge, repair, code, qPToken;
    Ref<SceneObject> teleportsEnterance, teleportsExit; // children of one object, as the next two are
    Ref<SceneObject> mysteryBox, mysteryBoxKey;
    Slots advantageousPowerupsInOrder; // of pads, as an AI-driven car likes them

    // In a race by oneself one special pickup is drawn: 0 ZC token, 1 charge, 2 repair, 3 key, 4 teleport, 5 code. The
    // slots of the others go.
    void Resetter(int index);
    void DestroyTeleport();
    void DestroyMysteryBox();
    void DestroyUT();
    void DestroyCharge();
    void DestroyRepair();
    void NullifyReferences();

    void Describe(Fields& fields) override;
};

} // namespace zento
