#pragma once
#include "engine/math/Quaternion.h"

#include <cstddef>
#include <cstdint>

namespace engine {

// Random numbers for the whole game, from one generator. The option `--seed` and the tests set its seed, so that a run can be repeated.
class Random {
public:
    static void Seed(uint64_t seed);
    static int Range(int from, int below);                // returns a number from `from` to `below` - 1; returns `from` if this range is empty
    static float Range(float from, float upTo);           // includes both limits
    static float Fraction() { return Range(0.0f, 1.0f); } // includes 0 and 1
    static Vector2 InUnitDisc();                          // returns a point in a circle with radius 1
    static Vector3 InUnitBall();                          // returns a point in a sphere with radius 1
    static Vector3 OnUnitSphere();                        // returns a direction of length 1

    template <class List> static void Shuffle(List& list) {
        for (size_t unshuffledCount = list.size(); unshuffledCount > 1; --unshuffledCount) {
            const size_t chosenIndex = size_t(Range(0, int(unshuffledCount)));
            std::swap(list[unshuffledCount - 1], list[chosenIndex]);
        }
    }
};

} // namespace engine
