/*
 * Combines the button with a notification dot. On a click the base class runs first, so the dot
 * isn't hidden until the listeners of onClick have been called.
 */
#include "game/core/ui/CustomMenuButton.h"

namespace zento {

static const RegisterComponent<CustomMenuButton> registration("CustomMenuButton");

void CustomMenuButton::ToggleNotificationIcon(bool toShow) { notification.SetVisible(toShow); }

void CustomMenuButton::Deactivated() {
    notification.Stop();
    CustomButton::Deactivated();
}

void CustomMenuButton::OnClick() {
    CustomButton::OnClick();
    notification.HideIfShown();
}

void CustomMenuButton::Describe(Fields& fields) {
    CustomButton::Describe(fields);
    notification.Describe(fields);
}

} // namespace zento
