/*
 * Turns numbers into the text of a shot and back again. Add scales a number to thousandths and
 * passes it to AddInteger, which puts the commas in, while StartNewGroup puts a bar. Parse reads
 * one group that has already been split off at the bars, and the Read methods then hand out its
 * values in the order they were written.
 */
#include "game/combat/missiles/ProjectileText.h"

#include "engine/math/Scalar.h"

#include <charconv>

namespace zento {

ProjectileText& ProjectileText::Add(float value) {
    // NaN and infinity have no int value, so they are written as 0 and the group keeps its number
    // count.
    if (!std::isfinite(value)) return AddInteger(0);
    constexpr float limit = 2e9f; // fits into an int
    // The conversion cuts off the rest: 0.0079 becomes 7. Values beyond ±2,000,000 are written as
    // that limit, because a larger product could overflow the int.
    return AddInteger(int(Clamp(value * 1000.0f, -limit, limit)));
}

ProjectileText& ProjectileText::AddInteger(int value) {
    if (!isGroupEmpty) text += ',';
    text += std::to_string(value);
    isGroupEmpty = false;
    return *this;
}

ProjectileText& ProjectileText::StartNewGroup() {
    text += '|';
    isGroupEmpty = true;
    return *this;
}

std::optional<ProjectileGroup> ProjectileGroup::Parse(const std::string& group, size_t count) {
    ProjectileGroup parsedGroup;
    const char* numberStart = group.data();
    const char* const end = numberStart + group.size();
    for (size_t i = 0; i < count; ++i) {
        int value = 0;
        const auto [afterNumber, error] = std::from_chars(numberStart, end, value);
        if (error != std::errc()) return std::nullopt;
        parsedGroup.values.push_back(value);

        const bool isLast = i + 1 == count;
        // Text after the last number makes the group invalid: with a count of 2, "5,6" is
        // accepted, but "5,6,7" and "5,6," are not.
        if (isLast) return afterNumber == end ? std::optional(parsedGroup) : std::nullopt;
        const bool isFollowedByComma = afterNumber != end && *afterNumber == ',';
        if (!isFollowedByComma) return std::nullopt;
        numberStart = afterNumber + 1;
    }
    // Reached only if count is 0.
    return std::nullopt;
}

int ProjectileGroup::ReadInteger() {
    const int value = values[position];
    ++position;
    return value;
}

Vector3 ProjectileGroup::ReadVector() {
    const float x = ReadNumber();
    const float y = ReadNumber();
    const float z = ReadNumber();
    return {x, y, z};
}

} // namespace zento
