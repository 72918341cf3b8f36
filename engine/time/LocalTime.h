#pragma once
#include <ctime>
#include <string>

// Dates and times in the time zone of the player's device. The default for `moment` is now.
namespace engine {

std::tm LocalTime(std::time_t moment = std::time(nullptr));

// Returns a date or time in a format for `strftime`, such as "%Y-%m-%d". The text can have up to 63 characters; a longer one becomes empty.
std::string LocalTimeText(const char* format, std::time_t moment = std::time(nullptr));

// Returns the difference between local time and UTC as text: "05:30:00", or "-04:00:00" if local time is behind UTC.
std::string UtcOffsetText(int seconds);

// Returns the moment when the player's clock shows this hour. `daysFromToday` is 0 for today and 1 for tomorrow.
std::time_t TimeOfLocalHour(int daysFromToday, int hour);

} // namespace engine
