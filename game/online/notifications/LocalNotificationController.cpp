/*
 * Keeps three reminders scheduled ahead of the player's last visit, each with a randomly drawn
 * text. The first frame on Android starts the work. The ids of the reminders are saved in
 * preferences, which lets the next start find the earlier reminders and replace them under the
 * same ids. What happens to each one depends on the status that the device reports for its id.
 */
#include "game/online/notifications/LocalNotificationController.h"

#include "engine/data/Preferences.h"
#include "engine/device/Reminders.h"
#include "engine/math/Random.h"
#include "engine/time/LocalTime.h"
#include "game/core/GameManager.h"

#include <algorithm>
#include <iterator>

namespace zento {

struct ReminderText {
    const char* title;
    const char* text;
};
// Some sentences run on from the title into the text, so the two halves of a row must stay
// together. MakeReminder takes the number of rows from the array, so rows can be added without
// another change.
static constexpr ReminderText reminderTexts[] = {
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

// The order sets the day: "LN0" belongs to the nearest reminder and "LN2" to the farthest. Under
// other keys, the ids from earlier starts would no longer be found.
static constexpr const char* idKeys[] = {"LN0", "LN1", "LN2"}; // preferences that store the ids of the three reminders
static constexpr int reminderHour = 19;                        // hour of the day in local time

void LocalNotificationController::Created() { RegisterSingleton(*this, instance); }

void LocalNotificationController::FirstFrame() {
    if (GameManager::instance && GameManager::instance->PlatFormCode == PlatformTypeEnum::Android) CheckAndScheduleAndroidLocalNotification();
}

// Data that the device passes to the game when the player taps a reminder.
struct NotificationData {
    std::string title = "General Notification", data, type = "LN";
    void Describe(Fields& fields) { fields("title", title)("data", data)("type", type); }
};

// Returns a reminder with a random text.
static Reminder MakeReminder(int daysFromToday) {
    // Each call draws on its own, so two of the three reminders can show the same text.
    const ReminderText& randomText = reminderTexts[Random::Range(0, int(std::size(reminderTexts)))];
    Reminder reminder{.title = randomText.title, .text = randomText.text};
    reminder.smallIcon = "icon_0";
    reminder.largeIcon = "icon_1";
    reminder.data = WriteJson(WriteRecord(NotificationData()));
    reminder.time = TimeOfLocalHour(daysFromToday, reminderHour);
    // This must equal the id of the channel that CheckAndScheduleAndroidLocalNotification adds.
    reminder.channel = "channel_id";
    return reminder;
}

static void ScheduleNewReminder(const char* idKey, const Reminder& reminder) {
    const int id = Reminders::Schedule(reminder);
    // Saving the id is what lets ReplaceReminder find this reminder at the next start.
    Preferences::SetInt(idKey, id);
}

// Replaces the reminder from an earlier start of the game.
static void ReplaceReminder(const char* idKey, const Reminder& reminder) {
    // The caller has checked that the key exists.
    const int id = Preferences::GetInt(idKey);
    switch (Reminders::StatusOf(id)) {
    // Without a usable status, the reminder and its saved id stay as they are.
    case Reminders::Status::Unavailable: break;
    // The device no longer knows the id, so a new one takes its place in the preferences.
    case Reminders::Status::Unknown: ScheduleNewReminder(idKey, reminder); break;
    case Reminders::Status::Delivered:
        Reminders::Cancel(id); // removes it from the device's list of notifications
        // The old id is used again, so the preference stays valid without being written.
        Reminders::Schedule(reminder, id);
        break;
    case Reminders::Status::Scheduled: Reminders::Schedule(reminder, id); break;
    }
}

void LocalNotificationController::CheckAndScheduleAndroidLocalNotification() {
    // The channel comes first because the reminders refer to it, and newer Android versions don't
    // show a notification without an existing channel.
    Reminders::AddChannel({.id = "channel_id", .name = "Default Channel", .description = "Generic notifications", .importance = 4});
    // If even one id is missing, all three reminders are scheduled as new and all three ids are
    // overwritten.
    const bool haveEarlierReminders = std::ranges::all_of(idKeys, [](const char* idKey) { return Preferences::Has(idKey); });
    int daysFromToday = 0;
    for (const char* idKey : idKeys) {
        // The interval is added before its first use, which gives 2, 4 and 6 days and no reminder
        // on the day of the start.
        daysFromToday += defaultNotificationInterval;
        const Reminder reminder = MakeReminder(daysFromToday);
        if (haveEarlierReminders) ReplaceReminder(idKey, reminder);
        else ScheduleNewReminder(idKey, reminder);
    }
}

static const RegisterComponent<LocalNotificationController> localNotificationController("LocalNotificationController");

} // namespace zento
