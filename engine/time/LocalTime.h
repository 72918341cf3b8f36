#pragma once
#include <ctime>
#include <string>

// Dates and times as the player's clock shows them.
namespace engine {

std::tm LocalTime(std::time_t moment = std::time(nullptr));
std::string LocalTimeText(const char* format, std::time_t moment = std::time(nullptr)); // the format is that of strftime
std::string UtcOffsetText(int seconds);                                                 // "05:30:00", or "-04:00:00" behind UTC
std::time_t TimeOfLocalHour(int daysFromToday, int hour);                               // when the player's clock shows that hour

} // namespace engine
