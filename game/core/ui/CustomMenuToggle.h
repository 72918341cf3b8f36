#pragma once
#include "engine/time/Tween.h"
#include "game/core/ui/CustomToggle.h"
#include "game/core/ui/NotificationDot.h"

namespace zento {

// A tab of a menu. When it is selected, a line grows below it. A dot can show that there is something new.
class CustomMenuToggle : public CustomToggle {
public:
    void ToggleNotificationIcon(bool toShow); // the dot also disappears when the tab is selected
    void Deactivated() override;
    void OnValueChanged(bool isOn) override;
    void Describe(Fields& fields) override;

private:
    void PlaySelectedAnimation();

    Ref<Picture> selectedImage; // flashes when the tab is selected
    Ref<UiRect> selectedLineRect;
    bool isHorizontal = false; // true: the line grows in width; false: it grows in height
    Tween flash;
    NotificationDot notification;
};

} // namespace zento
