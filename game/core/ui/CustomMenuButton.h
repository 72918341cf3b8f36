#pragma once
#include "game/core/ui/CustomButton.h"

namespace zento {

// Has a dot that tells of news.
class CustomMenuButton : public CustomButton {
public:
    void ToggleNotificationIcon(bool toShow);
    void Deactivated() override;
    void OnClick() override;
    void Describe(Fields& fields) override;

private:
    Ref<SceneObject> notificationIcon;
    Ref<UiRect> notificationIcon_Rect;
    Ref<Picture> notificationGlow_Img;
    Sequence sq, sq1;
};

} // namespace zento
