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
    return {text, std::strftime(text, sizeof text, format, &local)};
}

std::string UtcOffsetText(int seconds) {
    char text[16];
    const int size = std::abs(seconds);
    return {text, size_t(std::snprintf(text, sizeof text, "%s%02d:%02d:%02d", seconds < 0 ? "-" : "", size / 3600, size / 60 % 60, size % 60))};
}

std::time_t TimeOfLocalHour(int daysFromToday, int hour) {
    std::tm day = LocalTime();
    day.tm_mday += daysFromToday;
    day.tm_hour = hour;
    day.tm_min = day.tm_sec = 0;
    day.tm_isdst = -1; // as it is on that day
    return std::mktime(&day);
}

} // namespace engine
