#pragma once
#include "game/Game.h"

#include <optional>
#include <span>

namespace zento {

// Writes a shot as text for the other clients, for example "12500,-300,8|9810,0". Numbers are written in thousandths, so 12.5 becomes
// 12500. Commas separate the numbers of a group. Vertical bars separate the groups.
class ProjectileText {
public:
    ProjectileText& Add(float value);
    ProjectileText& Add(Vector3 value) { return Add(value.x).Add(value.y).Add(value.z); }
    ProjectileText& AddInteger(int value); // writes the number unchanged, not in thousandths
    ProjectileText& StartNewGroup();
    const std::string& Text() const { return text; }

private:
    std::string text;
    bool isGroupEmpty = true;
};

// Reads one group of numbers from a text that ProjectileText has written.
class ProjectileGroup {
public:
    // Returns nothing if the text doesn't consist of exactly `count` whole numbers.
    static std::optional<ProjectileGroup> Parse(const std::string& group, size_t count);
    // Each call reads the next number or vector. Don't read more than `count` numbers in total.
    float ReadNumber() { return float(ReadInteger()) * 0.001f; } // reads a number in thousandths
    Vector3 ReadVector();                                        // reads three numbers in thousandths
    int ReadInteger();                                           // reads a number that was written with AddInteger

private:
    std::vector<int> values;
    size_t position = 0; // index of the next value
};

} // namespace zento
