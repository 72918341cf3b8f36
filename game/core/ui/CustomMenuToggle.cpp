/*
 * Adds a dot, a growing line and a flashing picture to a toggle. They react in OnValueChanged
 * after the base class has handled the change and called the listeners, so a change made without
 * an event plays nothing and leaves the dot.
 */
#include "game/core/ui/CustomMenuToggle.h"

#include "engine/ui/UiTweens.h"

namespace zento {

static const RegisterComponent<CustomMenuToggle> registration("CustomMenuToggle");

void CustomMenuToggle::ToggleNotificationIcon(bool toShow) { notification.SetVisible(toShow); }

void CustomMenuToggle::Deactivated() {
    notification.Stop();
    CustomToggle::Deactivated();
}

void CustomMenuToggle::OnValueChanged(bool isOn) {
    CustomToggle::OnValueChanged(isOn);
    if (!isOn) return;
    notification.HideIfShown();
    PlaySelectedAnimation();
}

void CustomMenuToggle::PlaySelectedAnimation() {
    constexpr float growSeconds = 0.3f, flashSeconds = 0.2f;
    if (selectedLineRect) {
        Transform& line = selectedLineRect->transform;
        Tweens::StopTweensOf(line);
        // Only one axis starts at 0, so with isHorizontal the line keeps its full height while its
        // width grows from 0 to 1.
        line.SetLocalScale(isHorizontal ? Vector3{0, 1, 0} : Vector3{1, 0, 0});
        TweenScale(line, 1, growSeconds).InRealTime();
    }
    if (selectedImage) {
        flash.Complete(); // restores the normal alpha if the last flash is still running
        // Read in the middle of a flash, an alpha of 0.7 instead of the normal 0.4 would become
        // the value on which this flash ends.
        const float normalAlpha = selectedImage->GetAlpha();
        selectedImage->SetAlpha(1);
        flash = TweenAlpha(*selectedImage, normalAlpha, flashSeconds).InRealTime();
    }
}

void CustomMenuToggle::Describe(Fields& fields) {
    CustomToggle::Describe(fields);
    fields("selectedImage", selectedImage)("selectedLineRect", selectedLineRect)("isHorizontal", isHorizontal);
    notification.Describe(fields);
}

} // namespace zento
