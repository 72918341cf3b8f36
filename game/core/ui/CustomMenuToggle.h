#pragma once
#include "engine/time/Tween.h"
#include "game/core/ui/CustomToggle.h"
#include "game/core/ui/NotificationDot.h"

namespace zento {

// A tab: a line grows under the one that is on, and a dot tells of news.
class CustomMenuToggle : public CustomToggle {
public:
    void ToggleNotificationIcon(bool toShow);
    void Deactivated() override;
    void OnValueChanged(bool isOn) override;
    void Describe(Fields& fields) override;

private:
    void ShowTurnedOn();

    Ref<Picture> selectedImage;
    Ref<UiRect> selectedLineRect;
    bool isHorizontal = false;
    Tween flash;
    NotificationDot notification;
};

} // namespace zento
