/*
 * Creates the ammunition crates once, when the object starts, and lets the AmmoSO asset put them
 * in their places.
 */
#include "game/combat/AmmoHandler.h"

#include "game/combat/AmmoSO.h"
#include "game/core/content/BuiltIn.h"

namespace zento {

static const RegisterComponent<AmmoHandler> ammoHandler("AmmoHandler");

void AmmoHandler::FirstFrame() {
    const auto positions = LoadBuiltIn<AmmoSO>("AmmoPosition");
    if (!positions || !ammoLootBox) return LogError(object.Path(), ": there are no crates, or no places for them");
    // With three places in a slot, 45 crates fill 15 slots; crates left over stay where they were
    // created.
    totalAmmoCrateCount = 45;
    for (int i = 0; i < totalAmmoCrateCount; ++i) ammoList.emplace_back(ammoLootBox->Instantiate(&object));
    positions->SetAmmoPosition(ammoList, 0);
}

void AmmoHandler::Describe(Fields& fields) {
    Component::Describe(fields);
    fields("ammoLootBox", ammoLootBox);
}

} // namespace zento
