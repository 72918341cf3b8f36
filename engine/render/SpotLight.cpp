#include "engine/render/SpotLight.h"

#include <algorithm>

namespace engine {

Roster<SpotLight> SpotLight::running;
static const RegisterComponent<SpotLight> registration("SpotLight");

void SpotLight::Describe(Fields& fields) {
    Component::Describe(fields);
    fields("colour", colour)("intensity", intensity)("reach", reach)("angle", angle);
}

const SpotLight* SpotLight::Nearest(Vector3 place) {
    const auto& all = running.All();
    const auto distance = [place](const SpotLight* light) { return Distance(light->transform.Position(), place); };
    const auto nearest = std::ranges::min_element(all, {}, distance);
    return nearest == all.end() ? nullptr : *nearest;
}

} // namespace engine
