#pragma once
#include "engine/time/Tween.h"
#include "game/Game.h"

namespace zento {

// The dot on a menu entry that tells of news. It bobs while it is shown.
struct NotificationDot {
    Ref<SceneObject> notificationIcon;
    Ref<UiRect> notificationIcon_Rect;
    Ref<Picture> notificationGlow_Img;

    void Toggle(bool toShow);
    void HideIfShown();
    void Stop() { sq.Stop(); }
    void Describe(Fields& fields);

private:
    Sequence sq;
};

} // namespace zento
