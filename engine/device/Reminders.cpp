#include "engine/device/Reminders.h"

#include "engine/data/Files.h"
#include "engine/data/Log.h"
#include "engine/time/LocalTime.h"

#include <map>

namespace engine {

static constexpr const char* fileName = "reminders.json";
using Kept = std::map<int, Reminder>;

void Reminder::Describe(Fields& fields) {
    fields("title", title)("text", text)("smallIcon", smallIcon)("largeIcon", largeIcon)("data", data)("time", time)("channel", channel);
}

void Reminders::AddChannel(const ReminderChannel& channel) { Log("Reminder channel \"", channel.name, "\" (", channel.id, ")"); }

int Reminders::Schedule(const Reminder& reminder) {
    const Kept kept = LoadRecord<Kept>(fileName);
    const int id = kept.empty() ? 1 : kept.rbegin()->first + 1;
    Schedule(reminder, id);
    return id;
}

void Reminders::Schedule(const Reminder& reminder, int id) {
    Log("Reminder ", id, " at ", LocalTimeText("%Y-%m-%d %H:%M:%S", std::time_t(reminder.time)), ": ", reminder.title, " / ", reminder.text);
    Kept kept = LoadRecord<Kept>(fileName);
    kept[id] = reminder;
    SaveRecord(fileName, kept);
}

Reminders::Status Reminders::StatusOf(int id) {
    if (!isStatusAvailable) return Status::Unavailable;
    const Kept kept = LoadRecord<Kept>(fileName);
    const auto found = kept.find(id);
    if (found == kept.end()) return Status::Unknown;
    return found->second.time > int64_t(std::time(nullptr)) ? Status::Scheduled : Status::Delivered;
}

void Reminders::Cancel(int id) {
    Log("Reminder ", id, " canceled");
    Kept kept = LoadRecord<Kept>(fileName);
    if (kept.erase(id)) SaveRecord(fileName, kept);
}

} // namespace engine
