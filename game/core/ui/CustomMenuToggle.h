#pragma once
#include "engine/time/Tween.h"
#include "game/core/ui/CustomToggle.h"

namespace zento {

// A tab: a line grows under the one that is on, and a dot tells of news.
class CustomMenuToggle : public CustomToggle {
public:
    void ToggleNotificationIcon(bool toShow);
    void ToggleGraphicsWhenOnClicked(bool isOn) override;
    void Deactivated() override;
    void OnValueChanged(bool isOn) override;
    void Describe(Fields& fields) override;

private:
    Ref<Picture> selectedImage;
    Ref<UiRect> selectedLineRect;
    bool isHorizontal = false;
    Ref<SceneObject> notificationIcon;
    Ref<UiRect> notificationIcon_Rect;
    Ref<Picture> notificationGlow_Img;
    Sequence sq, sq1;
};

} // namespace zento
