/*
 * Keeps reminders in a JSON file in place of the system's notifications. Each function that needs
 * them loads the whole record, and those that change it save it again, so no copy stays in memory
 * between calls.
 */
#include "engine/device/Reminders.h"

#include "engine/data/Files.h"
#include "engine/data/Log.h"
#include "engine/time/LocalTime.h"

#include <map>

namespace engine {

static constexpr const char* fileName = "reminders.json";
using RemindersById = std::map<int, Reminder>;

void Reminder::Describe(Fields& fields) {
    fields("title", title)("text", text)("smallIcon", smallIcon)("largeIcon", largeIcon)("data", data)("time", time)("channel", channel);
}

void Reminders::AddChannel(const ReminderChannel& channel) { Log("Reminder channel \"", channel.name, "\" (", channel.id, ")"); }

int Reminders::Schedule(const Reminder& reminder) {
    const RemindersById reminders = LoadRecord<RemindersById>(fileName);
    // The map is sorted by ID, so its last element has the highest. With the IDs 1 and 4, the new
    // one is 5; without reminders, it is 1.
    const int highestId = reminders.empty() ? 0 : reminders.rbegin()->first;
    const int id = highestId + 1;
    Schedule(reminder, id);
    return id;
}

void Reminders::Schedule(const Reminder& reminder, int id) {
    Log("Reminder ", id, " at ", LocalTimeText("%Y-%m-%d %H:%M:%S", std::time_t(reminder.time)), ": ", reminder.title, " / ", reminder.text);
    RemindersById reminders = LoadRecord<RemindersById>(fileName);
    reminders[id] = reminder;
    SaveRecord(fileName, reminders);
}

Reminders::Status Reminders::StatusOf(int id) {
    if (!isStatusAvailable) return Status::Unavailable;
    const RemindersById reminders = LoadRecord<RemindersById>(fileName);
    const auto found = reminders.find(id);
    if (found == reminders.end()) return Status::Unknown;
    // Nothing marks a reminder as delivered; the status follows from comparing its time with the
    // clock. A time equal to now counts as delivered.
    const bool isInFuture = found->second.time > int64_t(std::time(nullptr));
    return isInFuture ? Status::Scheduled : Status::Delivered;
}

void Reminders::Cancel(int id) {
    Log("Reminder ", id, " canceled");
    RemindersById reminders = LoadRecord<RemindersById>(fileName);
    // An unknown ID leaves the file untouched.
    const bool wasRemoved = reminders.erase(id) > 0;
    if (wasRemoved) SaveRecord(fileName, reminders);
}

} // namespace engine
