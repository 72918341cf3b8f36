#include "engine/math/Random.h"

#include <random>

namespace engine {

static std::mt19937_64& Generator() {
    static std::mt19937_64 generator{std::random_device{}()};
    return generator;
}

void Random::Seed(uint64_t seed) { Generator().seed(seed); }

// `Range` doesn't use the distributions of the standard library, because their results differ between platforms even with the same seed.

int Random::Range(int from, int below) {
    if (below <= from) return from;
    const uint64_t size = uint64_t(int64_t(below) - from);
    const uint64_t offset = Generator()() % size;
    return int(from + int64_t(offset));
}

float Random::Range(float from, float upTo) {
    constexpr int precision = 24; // bits that a float can store exactly
    const uint64_t bits = Generator()() >> (64 - precision);
    const float fraction = float(bits) / float((1 << precision) - 1);
    return from + (upTo - from) * fraction;
}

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
