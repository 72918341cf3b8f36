#include "game/online/notifications/LocalNotificationController.h"

#include "engine/data/Preferences.h"
#include "engine/device/Reminders.h"
#include "engine/math/Random.h"
#include "engine/time/LocalTime.h"
#include "game/core/GameManager.h"

#include <iterator>

namespace zento {

struct Message {
    const char *title, *text;
};
static constexpr Message messages[] = {
    {"Practice in Singleplayer Mode", "And become a Pro Racer!"},
    {"Come back everyday", "To Spin the Wheel & collect exciting rewards!"},
    {"Are you bored?", "Let’s race in Competitive Mode!"},
    {"What’s there in your Garage?", "Check it out!"},
    {"Comeback & beat your", "Rivals…"},
    {"Hi Racer!", "Race for your Rewards in the Leaderboard!!"},
    {"Eat, Sleep, Race...", "Repeat..."},
    {"Race 24x7", "That's the DNA!"},
    {"It’s show off time!", "Let's Race!"},
    {"Comeback & Rule", "The Leaderboard!"},
    {"Keep Calm", "And Race like a Pro!"},
    {"Hot-wheels are ready,", "Let's fire up the racetrack!"},
    {"Rev up and make it", "Loud!"},
    {"Are you hungry for a victory?", "Let’s play Competitive Mode!"},
    {"Are you feeling lazy?", "Race and go crazy!"},
    {"Bit bored?", "Comeback, let's race!"},
    {"Never stay still,", "Keep racing and beat your Rivals!"},
    {"Do you love racing?", "Let's race now!"},
    {"Beat your Rivals", "And conquer the Dreamgrid."},
    {"Show off your car", "with a victory."},
    {"Race with real players", "To show your racing skill!"},
    {"True Multiplayer Racing", "one touch away..."},
    {"Max upgrade your car", "And get amazing visual upgrades."},
};

static constexpr const char* idKeys[] = {"LN0", "LN1", "LN2"}; // preferences with the reminders' ids
static constexpr int hour = 19;

void LocalNotificationController::Created() { RegisterSingleton(*this, instance); }

void LocalNotificationController::FirstFrame() {
    if (GameManager::instance && GameManager::instance->PlatFormCode == PlatformTypeEnum::Android) CheckAndScheduleAndroidLocalNotification();
}

// What a reminder brings along when it is touched.
struct NotificationData {
    std::string title = "General Notification", data, type = "LN";
    void Describe(Fields& fields) { fields("title", title)("data", data)("type", type); }
};

static Reminder MakeReminder(int days) {
    const Message& message = messages[Random::Range(0, int(std::size(messages)))];
    Reminder reminder{.title = message.title, .text = message.text};
    reminder.smallIcon = "icon_0";
    reminder.largeIcon = "icon_1";
    reminder.data = WriteJson(WriteRecord(NotificationData()));
    reminder.time = TimeOfLocalHour(days, hour);
    reminder.channel = "channel_id";
    return reminder;
}

// Moves the reminder that the key names, or makes a new one.
static void Renew(const char* key, const Reminder& reminder) {
    const int id = Preferences::GetInt(key);
    switch (Reminders::StatusOf(id)) {
    case Reminders::Status::Unavailable: return;
    case Reminders::Status::Unknown: Preferences::SetInt(key, Reminders::Schedule(reminder)); return;
    case Reminders::Status::Delivered: Reminders::Cancel(id); break;
    case Reminders::Status::Scheduled: break;
    }
    Reminders::Schedule(reminder, id);
}

void LocalNotificationController::CheckAndScheduleAndroidLocalNotification() {
    Reminders::AddChannel({.id = "channel_id", .name = "Default Channel", .description = "Generic notifications", .importance = 4});
    bool isKnown = true;
    for (const char* key : idKeys) isKnown &= Preferences::Has(key);
    int days = 0;
    for (const char* key : idKeys) {
        const Reminder reminder = MakeReminder(days += defaultNotificationInterval);
        if (isKnown) Renew(key, reminder);
        else Preferences::SetInt(key, Reminders::Schedule(reminder));
    }
}

static const RegisterComponent<LocalNotificationController> localNotificationController("LocalNotificationController");

} // namespace zento
