#pragma once
#include "engine/time/Tween.h"
#include "game/Game.h"

namespace zento {

// A dot on a menu button or tab. It shows that there is something new, and moves up and down while it is visible.
struct NotificationDot {
    Ref<SceneObject> notificationIcon;
    Ref<UiRect> notificationIcon_Rect;
    Ref<Picture> notificationGlow_Img;

    void SetVisible(bool isVisible);
    void HideIfShown();
    void Stop() { sq.Stop(); } // stops the animation
    void Describe(Fields& fields);

private:
    Sequence sq;
};

} // namespace zento
