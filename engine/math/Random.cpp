#include "engine/math/Random.h"

#include <random>

namespace engine {

static std::mt19937_64& Generator() {
    static std::mt19937_64 generator{std::random_device{}()};
    return generator;
}

void Random::Seed(uint64_t seed) { Generator().seed(seed); }

// Written out rather than taken from the standard distributions, whose results differ between libraries.
int Random::Range(int from, int below) {
    if (below <= from) return from;
    const uint64_t size = uint64_t(int64_t(below) - from);
    return int(from + int64_t(Generator()() % size));
}

float Random::Range(float from, float upTo) { return from + (upTo - from) * (float(Generator()() >> 40) / float((1 << 24) - 1)); }

Vector3 Random::InUnitBall() {
    while (true) {
        const Vector3 point{Range(-1.0f, 1.0f), Range(-1.0f, 1.0f), Range(-1.0f, 1.0f)};
        if (point.LengthSquared() <= 1) return point;
    }
}

Vector2 Random::InUnitDisc() {
    while (true) {
        const Vector2 point{Range(-1.0f, 1.0f), Range(-1.0f, 1.0f)};
        if (Dot(point, point) <= 1) return point;
    }
}

Vector3 Random::OnUnitSphere() {
    while (true) {
        const Vector3 point = InUnitBall();
        if (point.LengthSquared() > 0.0001f) return point.Normalized();
    }
}

} // namespace engine
