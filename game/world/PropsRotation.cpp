#include "game/world/PropsRotation.h"

namespace zento {

static const RegisterComponent<PropsRotation> propsRotation("PropsRotation");

} // namespace zento
