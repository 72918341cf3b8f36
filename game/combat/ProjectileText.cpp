/*
 * Writes the numbers of a shot as text and reads a group back. Values must be read in the order
 * they were written: Next for those from Add, NextIndex for those from AddIndex.
 */
#include "game/combat/ProjectileText.h"

#include "engine/math/Scalar.h"

#include <charconv>

namespace zento {

ProjectileText& ProjectileText::Add(float value) {
    constexpr float most = 2e9f; // an int holds it
    // 1.5 becomes 1500. The limit comes before the conversion, as an int can't hold every float.
    return AddIndex(std::isfinite(value) ? int(Clamp(value * 1000.0f, -most, most)) : 0);
}

ProjectileText& ProjectileText::AddIndex(int index) {
    if (!isGroupEmpty) text += ',';
    text += std::to_string(index);
    isGroupEmpty = false;
    return *this;
}

ProjectileText& ProjectileText::NextGroup() {
    text += '|';
    isGroupEmpty = true;
    return *this;
}

std::optional<ProjectileGroup> ProjectileGroup::Parse(const std::string& group, size_t count) {
    ProjectileGroup read;
    const char* at = group.data();
    const char* const end = at + group.size();
    while (true) {
        int value = 0;
        const auto [after, fault] = std::from_chars(at, end, value);
        // The size is tested before the push, so reading stops at the first surplus number. Empty
        // text and a trailing comma fail too.
        if (fault != std::errc() || (after != end && *after != ',') || read.values.size() == count) return std::nullopt;
        read.values.push_back(value);
        if (after == end) break;
        at = after + 1;
    }
    if (read.values.size() != count) return std::nullopt;
    return read;
}

Vector3 ProjectileGroup::NextVector() {
    const float x = Next(), y = Next(), z = Next();
    return {x, y, z};
}

} // namespace zento
