#pragma once
#include "game/core/ui/CustomButton.h"
#include "game/core/ui/NotificationDot.h"

namespace zento {

// Has a dot that tells of news.
class CustomMenuButton : public CustomButton {
public:
    void ToggleNotificationIcon(bool toShow);
    void Deactivated() override;
    void OnClick() override;
    void Describe(Fields& fields) override;

private:
    NotificationDot notification;
};

} // namespace zento
