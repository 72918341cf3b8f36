/*
 * Chooses the one colour look that applies now. Looks aren't blended: the last running layer with
 * a contribution above 0 replaces those before it, and without one the default look has no effect.
 */
#include "engine/render/ColourLayer.h"

#include "engine/math/Scalar.h"

namespace engine {

Roster<ColourLayer> ColourLayer::running;
static const RegisterComponent<ColourLayer> registration("ColourLayer");

void ColourLook::Describe(Fields& fields) { fields("shadows", shadows)("lights", lights)("keepsColours", keepsColours)("contribution", contribution); }

void ColourLayer::Describe(Fields& fields) {
    Component::Describe(fields);
    fields("weight", weight)("look", look);
}

ColourLook ColourLayer::Current() {
    ColourLook current;
    for (const ColourLayer* layer : running.All()) {
        // A weight of 0.5 and a contribution of 0.8 give 0.4.
        const float contribution = layer->look ? Clamp01(layer->weight) * Clamp01(layer->look->contribution) : 0;
        if (contribution <= 0) continue;
        current = *layer->look;
        current.contribution = contribution;
    }
    return current;
}

} // namespace engine
