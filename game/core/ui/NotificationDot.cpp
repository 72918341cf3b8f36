/*
 * Shows or hides the dot and restarts its bounce from a defined state. Each call first stops the
 * old animation and resets the glow and the height, so repeated calls do not add up. Each of the
 * three references may be null.
 */
#include "game/core/ui/NotificationDot.h"

#include "engine/ui/UiTweens.h"

namespace zento {

void NotificationDot::SetVisible(bool isVisible) {
    sq.Stop();
    if (notificationIcon) notificationIcon->SetActive(isVisible);
    if (notificationGlow_Img) notificationGlow_Img->SetAlpha(0);
    if (!notificationIcon_Rect) return;
    // A stopped animation can leave the dot at some height between 0 and 5; x keeps its value.
    notificationIcon_Rect->SetAnchoredPosition({notificationIcon_Rect->AnchoredPosition().x, 0});
    if (!isVisible) return;

    constexpr float height = 5, seconds = 0.5f;
    sq = TweenSequence(notificationIcon_Rect);
    sq.Append(TweenAnchoredPosition(*notificationIcon_Rect, Axis::Y, height, seconds));
    sq.Append(TweenAnchoredPosition(*notificationIcon_Rect, Axis::Y, 0, seconds));
    sq.Repeat(endless, Loop::Yoyo).InRealTime();
}

void NotificationDot::HideIfShown() {
    if (notificationIcon && notificationIcon->IsActiveSelf()) SetVisible(false);
}

void NotificationDot::Describe(Fields& fields) {
    fields("notificationIcon", notificationIcon)("notificationIcon_Rect", notificationIcon_Rect)("notificationGlow_Img", notificationGlow_Img);
}

} // namespace zento
