#include "engine/time/LocalTime.h"

#include <cstdio>
#include <cstdlib>

namespace engine {

std::tm LocalTime(std::time_t moment) {
    std::tm local{};
    localtime_r(&moment, &local);
    return local;
}

std::string LocalTimeText(const char* format, std::time_t moment) {
    const std::tm local = LocalTime(moment);
    char text[64];
    const size_t length = std::strftime(text, sizeof text, format, &local);
    return std::string(text, length);
}

std::string UtcOffsetText(int seconds) {
    const char* sign = seconds < 0 ? "-" : "";
    const int absoluteSeconds = std::abs(seconds);
    char text[16];
    const int length = std::snprintf(text, sizeof text, "%s%02d:%02d:%02d", sign, absoluteSeconds / 3600, absoluteSeconds / 60 % 60, absoluteSeconds % 60);
    return std::string(text, size_t(length));
}

std::time_t TimeOfLocalHour(int daysFromToday, int hour) {
    std::tm local = LocalTime();
    local.tm_mday += daysFromToday; // mktime also accepts days after the end of the month
    local.tm_hour = hour;
    local.tm_min = 0;
    local.tm_sec = 0;
    local.tm_isdst = -1; // lets mktime find out whether this day has daylight saving time
    return std::mktime(&local);
}

} // namespace engine
