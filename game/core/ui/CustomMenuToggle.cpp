#include "game/core/ui/CustomMenuToggle.h"

#include "engine/ui/UiTweens.h"

namespace zento {

static const RegisterComponent<CustomMenuToggle> registration("CustomMenuToggle");

void CustomMenuToggle::ToggleNotificationIcon(bool toShow) { notification.Toggle(toShow); }

void CustomMenuToggle::Deactivated() {
    notification.Stop();
    CustomToggle::Deactivated();
}

void CustomMenuToggle::OnValueChanged(bool isOn) {
    CustomToggle::OnValueChanged(isOn);
    if (!isOn) return;
    notification.HideIfShown();
    ShowTurnedOn();
}

// Only what was switched: a screen that comes back shows its tab as it was.
void CustomMenuToggle::ShowTurnedOn() {
    if (selectedLineRect) {
        Transform& line = selectedLineRect->transform;
        Tweens::StopTweensOf(line);
        line.SetLocalScale(isHorizontal ? Vector3{0, 1, 0} : Vector3{1, 0, 0});
        TweenScale(line, 1, 0.3f).InRealTime();
    }
    if (selectedImage) {
        flash.Complete(); // so that its alpha is its own again
        const float alpha = selectedImage->GetAlpha();
        selectedImage->SetAlpha(1);
        flash = TweenAlpha(*selectedImage, alpha, 0.2f).InRealTime();
    }
}

void CustomMenuToggle::Describe(Fields& fields) {
    CustomToggle::Describe(fields);
    fields("selectedImage", selectedImage)("selectedLineRect", selectedLineRect)("isHorizontal", isHorizontal);
    notification.Describe(fields);
}

} // namespace zento
