/*
 * Slides a UI rectangle to anchored position zero over two seconds while its picture fades in.
 */
#include "game/core/ui/TavoImage_anim.h"

#include "engine/ui/UiTweens.h"

namespace zento {

static const RegisterComponent<TavoImage_anim> registration("TavoImage_anim");

void TavoImage_anim::GirlAnimation() {
    if (!girlImage) return;
    constexpr float seconds = 2;
    TweenAnchoredPosition(*girlImage, {0, 0}, seconds);
    // Without a Picture on the same object, only the movement runs.
    if (auto* picture = girlImage->object.Get<Picture>()) TweenAlpha(*picture, 1, seconds);
}

void TavoImage_anim::Describe(Fields& fields) {
    Component::Describe(fields);
    fields("girlImage", girlImage);
}

} // namespace zento
