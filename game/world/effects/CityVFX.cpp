/*
 * Flips a coin once, in the first frame; without slots or a template, the spawn does nothing.
 */
#include "game/world/effects/CityVFX.h"

#include "game/world/effects/EffectSlot.h"

namespace zento {

static const RegisterComponent<CityVFX> cityVFX("CityVFX");

void CityVFX::Describe(Fields& fields) {
    Component::Describe(fields);
    fields("fireWorks", fireWorks)("fireWorksObj", fireWorksObj);
}

void CityVFX::FirstFrame() {
    if (FlipCoin()) SpawnInRandomSlot(fireWorks, fireWorksObj);
}

} // namespace zento
