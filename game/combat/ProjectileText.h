#pragma once
#include "game/Game.h"

#include <optional>
#include <span>

namespace zento {

// What the race server relays of a shot: whole thousandths parted by commas, in groups parted by bars.
class ProjectileText {
public:
    ProjectileText& Add(float value);
    ProjectileText& Add(Vector3 value) { return Add(value.x).Add(value.y).Add(value.z); }
    ProjectileText& AddIndex(int index);
    ProjectileText& NextGroup();
    const std::string& Text() const { return text; }

private:
    std::string text;
    bool isGroupEmpty = true;
};

// A group that another client wrote. It has as many values as were asked for, whatever the client wrote.
class ProjectileGroup {
public:
    static std::optional<ProjectileGroup> Parse(const std::string& group, size_t count); // none: not so many whole numbers
    float Next() { return float(values[next++]) * 0.001f; }
    Vector3 NextVector();
    int NextIndex() { return values[next++]; }

private:
    std::vector<int> values;
    size_t next = 0;
};

} // namespace zento
