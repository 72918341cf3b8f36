#pragma once
#include "engine/data/Fields.h"

#include <cstdint>
#include <string>

namespace engine {

// A category of reminders. Players can switch off each category in the settings of their phone.
struct ReminderChannel {
    std::string id, name, description;
    int importance = 3; // 0 to 4; at 4, a reminder makes a sound and appears on top of other apps
};

struct Reminder {
    std::string title, text;
    std::string smallIcon, largeIcon;
    std::string data;    // passed to the game when the player opens the reminder
    int64_t time = 0;    // when to show the reminder, in seconds since 1970; if in the past, it is shown at once
    std::string channel; // ID of a ReminderChannel
    void Describe(Fields& fields);
};

// Notifications that the device shows at a certain time, even if the game isn't running. On a desktop they are saved but never shown.
class Reminders {
public:
    enum class Status { Unavailable = -1, Unknown, Scheduled, Delivered };

    static void AddChannel(const ReminderChannel& channel);
    static int Schedule(const Reminder& reminder);          // returns the ID of the new reminder
    static void Schedule(const Reminder& reminder, int id); // replaces the reminder with this ID
    static Status StatusOf(int id);                         // Delivered if the reminder's time has passed
    static void Cancel(int id);                             // also removes the notification if the reminder has already been delivered

    static inline bool isStatusAvailable = true; // for tests: if false, StatusOf returns Unavailable
};

} // namespace engine
