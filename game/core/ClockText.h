#pragma once
#include <string>

// Writes durations and countdowns for screens. Each comment shows an example of the result.
namespace zento {

std::string ClockText(int seconds); // 02:05 (minutes and seconds)

// These functions count days as hours, so three days are 72 hours.
std::string ClockTextWithHours(int seconds);            // 01:59:59
std::string ClockText(int seconds, bool hasHours);      // 01h:59m:59s; without hours 59m:59s
std::string ShortClockText(int seconds, bool hasHours); // 01h:59m; without hours 59m:59s

} // namespace zento
