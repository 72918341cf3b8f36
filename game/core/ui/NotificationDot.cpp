#include "game/core/ui/NotificationDot.h"

#include "engine/ui/UiTweens.h"

namespace zento {

void NotificationDot::Toggle(bool toShow) {
    sq.Stop();
    if (notificationIcon) notificationIcon->SetActive(toShow);
    if (notificationGlow_Img) notificationGlow_Img->SetAlpha(0);
    if (!notificationIcon_Rect) return;
    notificationIcon_Rect->SetAnchoredPosition({notificationIcon_Rect->AnchoredPosition().x, 0});
    if (!toShow) return;
    sq = TweenSequence(notificationIcon_Rect);
    sq.Append(TweenAnchoredPosition(*notificationIcon_Rect, Axis::Y, 5, 0.5f)).Append(TweenAnchoredPosition(*notificationIcon_Rect, Axis::Y, 0, 0.5f));
    sq.Repeat(endless, Loop::Yoyo).InRealTime();
}

void NotificationDot::HideIfShown() {
    if (notificationIcon && notificationIcon->IsActiveSelf()) Toggle(false);
}

void NotificationDot::Describe(Fields& fields) {
    fields("notificationIcon", notificationIcon)("notificationIcon_Rect", notificationIcon_Rect)("notificationGlow_Img", notificationGlow_Img);
}

} // namespace zento
