/*
 * Splits a number of seconds with integer division and remainder, and prints the parts with at
 * least two digits through one shared formatting helper.
 */
#include "game/core/ClockText.h"

#include <algorithm>
#include <cstdio>

namespace zento {

template <class... Numbers> static std::string Format(const char* format, Numbers... numbers) {
    char text[40];
    std::snprintf(text, sizeof text, format, numbers...);
    return text;
}

static int WholeHours(int seconds) { return seconds / 3600; }
// For 3725 seconds, 62 minutes leave 2 here, because WholeHours counts the other 60 as 1 hour.
static int MinutesOfHour(int seconds) { return seconds / 60 % 60; }

std::string ClockText(int seconds) {
    // A countdown that has run past its end shows 00:00 instead of negative numbers.
    const int shownSeconds = std::max(seconds, 0);
    // Minutes don't wrap at the hour: 3725 gives 62:05.
    return Format("%02d:%02d", shownSeconds / 60, shownSeconds % 60);
}

std::string ClockTextWithHours(int seconds) { return Format("%02d:%02d:%02d", WholeHours(seconds), MinutesOfHour(seconds), seconds % 60); }

std::string ClockText(int seconds, bool hasHours) {
    const std::string minutesAndSeconds = Format("%02dm:%02ds", MinutesOfHour(seconds), seconds % 60);
    return hasHours ? Format("%02dh:", WholeHours(seconds)) + minutesAndSeconds : minutesAndSeconds;
}

std::string ShortClockText(int seconds, bool hasHours) {
    return hasHours ? Format("%02dh:%02dm", WholeHours(seconds), MinutesOfHour(seconds)) : ClockText(seconds, false);
}

} // namespace zento
