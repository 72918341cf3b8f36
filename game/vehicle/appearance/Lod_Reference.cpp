/*
 * Registers Lod_Reference as a component under the name in the string.
 */
#include "game/vehicle/appearance/Lod_Reference.h"

namespace zento {

static const RegisterComponent<Lod_Reference> lodReference("Lod_Reference");

} // namespace zento
