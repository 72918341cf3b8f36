#include "game/core/ClockText.h"

#include <algorithm>
#include <cstdio>

namespace zento {

template <class... Numbers> static std::string Write(const char* format, Numbers... numbers) {
    char text[40];
    std::snprintf(text, sizeof text, format, numbers...);
    return text;
}
static int Hours(int seconds) { return seconds / 3600 % 24; }
static int Minutes(int seconds) { return seconds / 60 % 60; }

std::string ClockText(int seconds) {
    seconds = std::max(seconds, 0);
    return Write("%02d:%02d", seconds / 60, seconds % 60);
}
std::string ClockTextWithHours(int seconds) { return Write("%02d:%02d:%02d", Hours(seconds), Minutes(seconds), seconds % 60); }
std::string ClockText(int seconds, bool hasHours) {
    const std::string minutes = Write("%02dm:%02ds", Minutes(seconds), seconds % 60);
    return hasHours ? Write("%02dh:", Hours(seconds)) + minutes : minutes;
}
std::string ShortClockText(int seconds, bool hasHours) { return hasHours ? Write("%02dh:%02dm", Hours(seconds), Minutes(seconds)) : ClockText(seconds, false); }

} // namespace zento
