#pragma once
#include "game/Game.h"

namespace zento {

// Keeps three reminders to play: in the evenings two, four and six days after the last start.
class LocalNotificationController : public Component {
public:
    static inline Ref<LocalNotificationController> instance;
    static constexpr int defaultNotificationInterval = 2; // days

    void Created() override;
    void FirstFrame() override;

private:
    void CheckAndScheduleAndroidLocalNotification();
};

} // namespace zento
