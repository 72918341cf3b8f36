/*
 * Registers the component; its constructor does the rest by setting one flag.
 */
#include "game/core/ui/CustomInvertedMaskImage.h"

namespace zento {

static const RegisterComponent<CustomInvertedMaskImage> registration("CustomInvertedMaskImage");

} // namespace zento
