/*
 * Describes the fields of the surroundings and selects the settings in use. The values sit
 * directly among the component's own fields, because Environment passes its Fields on to the
 * settings.
 */
#include "engine/render/Environment.h"

namespace engine {

Roster<Environment> Environment::running;
static const RegisterComponent<Environment> registration("Environment");

void EnvironmentSettings::Describe(Fields& fields) {
    fields("zenith", zenith)("horizon", horizon)("sunGlow", sunGlow)("sunSize", sunSize)("stars", stars)("_Rotation", _Rotation);
    fields("skyAmbient", skyAmbient)("groundAmbient", groundAmbient)("ambientIntensity", ambientIntensity)("lampLight", lampLight);
    fields("windowLight", windowLight)("clouds", clouds);
    fields("reflectionIntensity", reflectionIntensity)("reflections", reflections);
    fields("hasFog", hasFog)("fogStart", fogStart)("fogEnd", fogEnd)("fogStrength", fogStrength);
}

void Environment::Describe(Fields& fields) {
    Component::Describe(fields);
    settings.Describe(fields);
}

const EnvironmentSettings& Environment::Current() {
    static const EnvironmentSettings defaultSettings;
    // The last entry in the list wins outright, without blending. The reference can lead into a
    // component, so don't keep it beyond that component's life.
    return running.All().empty() ? defaultSettings : running.All().back()->settings;
}

} // namespace engine
