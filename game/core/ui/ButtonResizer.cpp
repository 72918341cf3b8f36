/*
 * Sets the hit threshold of the object's picture to an alpha of 0.1 in the first frame, if there
 * is a picture.
 */
#include "game/core/ui/ButtonResizer.h"

#include "engine/ui/Picture.h"

namespace zento {

static const RegisterComponent<ButtonResizer> registration("ButtonResizer");

void ButtonResizer::FirstFrame() {
    constexpr float minClickableAlpha = 0.1f;
    if (auto* picture = object.Get<Picture>()) picture->hitThreshold = minClickableAlpha;
}

} // namespace zento
