#pragma once
#include <string>

// The time until something happens, or since it began, as screens write it.
namespace zento {

std::string ClockText(int seconds); // 02:05

// Whole days are left out.
std::string ClockTextWithHours(int seconds);            // 01:59:59
std::string ClockText(int seconds, bool hasHours);      // 01h:59m:59s, or 59m:59s
std::string ShortClockText(int seconds, bool hasHours); // 01h:59m, or 59m:59s

} // namespace zento
