/*
 * Holds the list of running decals and registers the component.
 */
#include "engine/render/Decal.h"

namespace engine {

Roster<Decal> Decal::running;
static const RegisterComponent<Decal> registration("Decal");

} // namespace engine
