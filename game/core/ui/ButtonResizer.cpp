#include "game/core/ui/ButtonResizer.h"

#include "engine/ui/Picture.h"

namespace zento {

static const RegisterComponent<ButtonResizer> registration("ButtonResizer");

void ButtonResizer::FirstFrame() {
    if (auto* picture = object.Get<Picture>()) picture->hitThreshold = 0.1f;
}

} // namespace zento
