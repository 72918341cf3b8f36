/*
 * Registers the spot light component, describes its fields and searches the running lights for the
 * one nearest to a position.
 */
#include "engine/render/SpotLight.h"

#include <algorithm>

namespace engine {

Roster<SpotLight> SpotLight::running;
static const RegisterComponent<SpotLight> registration("SpotLight");

void SpotLight::Describe(Fields& fields) {
    Component::Describe(fields);
    fields("colour", colour)("intensity", intensity)("reach", reach)("angle", angle);
}

const SpotLight* SpotLight::FindNearest(Vector3 position) {
    const std::vector<SpotLight*>& lights = running.All();
    const auto distance = [position](const SpotLight* light) { return Distance(light->transform.Position(), position); };
    // For an empty roster, this is the end iterator. Between equally distant lights, the first in
    // the roster wins.
    const auto nearest = std::ranges::min_element(lights, {}, distance);
    return nearest == lights.end() ? nullptr : *nearest;
}

} // namespace engine
