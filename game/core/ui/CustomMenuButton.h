#pragma once
#include "game/core/ui/CustomButton.h"
#include "game/core/ui/NotificationDot.h"

namespace zento {

// A button of a menu. A dot can show that there is something new.
class CustomMenuButton : public CustomButton {
public:
    void ToggleNotificationIcon(bool toShow); // the dot also disappears when the button is clicked
    void Deactivated() override;
    void OnClick() override;
    void Describe(Fields& fields) override;

private:
    NotificationDot notification;
};

} // namespace zento
