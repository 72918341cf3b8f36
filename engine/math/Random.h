#pragma once
#include "engine/math/Quaternion.h"

#include <cstddef>
#include <cstdint>

namespace engine {

// The game's one source of chance. `--seed` and tests fix it.
class Random {
public:
    static void Seed(uint64_t seed);
    static int Range(int from, int below); // from when the range is empty
    static float Range(float from, float upTo);
    static float Fraction() { return Range(0.0f, 1.0f); }
    static Vector2 InUnitDisc();
    static Vector3 InUnitBall();
    static Vector3 OnUnitSphere();

    template <class List> static void Shuffle(List& list) {
        for (size_t i = list.size(); i > 1; --i) std::swap(list[i - 1], list[size_t(Range(0, int(i)))]);
    }
};

} // namespace engine
