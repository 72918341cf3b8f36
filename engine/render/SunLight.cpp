/*
 * Registers the sun light component, describes its fields and defines the roster that running
 * lights join and leave.
 */
#include "engine/render/SunLight.h"

namespace engine {

Roster<SunLight> SunLight::running;
static const RegisterComponent<SunLight> registration("SunLight");

void SunLight::Describe(Fields& fields) {
    Component::Describe(fields);
    fields("colour", colour)("intensity", intensity)("castsShadows", castsShadows)("shadowDistance", shadowDistance);
}

} // namespace engine
