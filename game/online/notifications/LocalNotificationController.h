#pragma once
#include "game/Game.h"

namespace zento {

// Schedules three notifications that invite the player back to the game. They appear in the evening, two, four and six days after the last
// start of the game. This only happens on Android.
class LocalNotificationController : public Component {
public:
    static inline Ref<LocalNotificationController> instance;
    static constexpr int defaultNotificationInterval = 2; // days between two reminders

    void Created() override;
    void FirstFrame() override;

private:
    void CheckAndScheduleAndroidLocalNotification();
};

} // namespace zento
