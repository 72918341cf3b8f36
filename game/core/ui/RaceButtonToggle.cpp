/*
 * Shows the state of a toggle by swapping the sprite of its icon and fading a second picture, both
 * started by OnToggleSelected.
 */
#include "game/core/ui/RaceButtonToggle.h"

#include "engine/ui/UiTweens.h"

namespace zento {

static const RegisterComponent<RaceButtonToggle> registration("RaceButtonToggle");

void RaceButtonToggle::OnToggleSelected(bool isOn) {
    if (tglIconImg) tglIconImg->SetOverrideSprite(isOn ? selectedImg.value : nullptr);
    if (!tglImg) return;
    constexpr float selectedAlpha = 0.1f, fadeSeconds = 0.4f;
    // Stops the previous fade, so that after quick changes two tweens don't set the same alpha.
    fade.Stop();
    fade = TweenAlpha(*tglImg, isOn ? selectedAlpha : 1, fadeSeconds);
}

void RaceButtonToggle::Describe(Fields& fields) {
    Component::Describe(fields);
    fields("selectedImg", selectedImg)("tglImg", tglImg)("tglIconImg", tglIconImg);
    fields.Operation("OnToggleSelected", &RaceButtonToggle::OnToggleSelected, this);
}

} // namespace zento
