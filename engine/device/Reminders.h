#pragma once
#include "engine/data/Fields.h"

#include <cstdint>
#include <string>

namespace engine {

struct ReminderChannel {
    std::string id, name, description;
    int importance = 3; // 0 to 4; 4 makes a sound and shows itself
};

struct Reminder {
    std::string title, text;
    std::string smallIcon, largeIcon;
    std::string data; // comes back to the game when the reminder is opened
    int64_t time = 0; // seconds since 1970; in the past: at once
    std::string channel;
    void Describe(Fields& fields);
};

// Notifications that the device shows later, also while the game does not run. Here they are only kept, and count as
// delivered once their time has passed.
class Reminders {
public:
    enum class Status { Unavailable = -1, Unknown, Scheduled, Delivered };

    static void AddChannel(const ReminderChannel& channel);
    static int Schedule(const Reminder& reminder);          // its id
    static void Schedule(const Reminder& reminder, int id); // replaces the one with this id
    static Status StatusOf(int id);
    static void Cancel(int id); // takes a delivered one away too

    static inline bool isStatusAvailable = true; // for tests
};

} // namespace engine
