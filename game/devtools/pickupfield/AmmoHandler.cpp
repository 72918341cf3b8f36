/*
 * Creates a fixed number of crates as children of this object and lets the AmmoSO asset move them
 * to its first layout.
 */
#include "game/devtools/pickupfield/AmmoHandler.h"

#include "game/core/content/BuiltIn.h"
#include "game/devtools/pickupfield/AmmoSO.h"

namespace zento {

static const RegisterComponent<AmmoHandler> ammoHandler("AmmoHandler");

void AmmoHandler::FirstFrame() {
    const auto positionAsset = LoadBuiltIn<AmmoSO>("AmmoPosition");
    if (!positionAsset || !ammoLootBox) {
        LogError(object.Path(), ": the template of the crates or the asset with their positions is missing");
        return;
    }
    totalAmmoCrateCount = 45;
    // The crates take positions in list order. With three positions in each slot, 45 crates fill
    // 15 slots.
    for (int i = 0; i < totalAmmoCrateCount; ++i) ammoList.emplace_back(ammoLootBox->Instantiate(&object));
    constexpr int firstVariation = 0;
    positionAsset->SetAmmoPosition(ammoList, firstVariation);
}

void AmmoHandler::Describe(Fields& fields) {
    Component::Describe(fields);
    fields("ammoLootBox", ammoLootBox);
}

} // namespace zento
