/*
 * Calculates the velocity with which a projectile must start to hit a still or moving target. One
 * solver fixes the speed over the ground and derives the gravity; the other two take speed and
 * gravity as given and return the number of solutions, with the shorter flight first. Gravity is a
 * positive number that pulls down. The outputs are cleared at the start, so they stay zero if
 * there is no solution.
 */
#include "game/combat/qtl.h"

#include <array>
#include <cmath>
#include <span>
#include <vector>

namespace zento {

static Vector3 OnGround(Vector3 v) { return {v.x, 0, v.z}; }

bool qtl::solve_ballistic_arc_lateral(Vector3 start, float lateralSpeed, Vector3 target, Vector3 targetVelocity, float peakHeight, Vector3& fireVelocity,
                                      float& gravity, Vector3& impactPoint) {
    fireVelocity = impactPoint = {};
    gravity = 0;
    // When is the target as far over the ground as the projectile has come?
    const Vector3 way = OnGround(target - start), itsWay = OnGround(targetVelocity);
    // Squaring |way + itsWay * t| = lateralSpeed * t gives a*t² + b*t + c = 0. Example: a target
    // 30 m ahead that flees at 5 m/s from a projectile with 15 m/s gives a = -200, b = 300, c =
    // 900 and the times -1.5 and 3; after 3 s both are 45 m away.
    const float a = Dot(itsWay, itsWay) - lateralSpeed * lateralSpeed, b = 2 * Dot(way, itsWay), c = Dot(way, way);
    float time = 0;
    // At equal speeds the square term vanishes and dividing by a would fail, so the linear rest is
    // solved. If b is 0 too, time stays 0 and is rejected below.
    if (std::abs(a) < 1e-6f) {
        if (b != 0) time = -c / b;
    } else {
        const float root = b * b - 4 * a * c;
        if (root < 0) return false;
        const float one = (-b + std::sqrt(root)) / (2 * a), other = (-b - std::sqrt(root)) / (2 * a);
        // Takes the earlier hit if both times are positive, otherwise the larger one, which may
        // still be negative.
        time = one > 0 && other > 0 ? std::min(one, other) : std::max(one, other);
    }
    if (!(time > 0) || !std::isfinite(time)) return false;

    impactPoint = target + targetVelocity * time;
    const Vector3 direction = OnGround(impactPoint - start);
    const float distance = direction.Length();
    fireVelocity = distance > 1e-5f ? direction * (lateralSpeed / distance) : Vector3{};
    const float from = start.y, to = impactPoint.y, top = std::max(from, to) + peakHeight;
    // Gravity and vertical speed follow from a parabola through three heights: from at the start,
    // top at half the time, to at the end. With 0, 5, 0 and 2 s, both are 10.
    gravity = -4 * (from - 2 * top + to) / (time * time);
    fireVelocity.y = -(3 * from - 4 * top + to) / time;
    return true;
}

int qtl::solve_ballistic_arc(Vector3 start, float speed, Vector3 target, float gravity, Vector3& first, Vector3& second) {
    first = second = {};
    const Vector3 way = target - start, ground = OnGround(way);
    const float x = ground.Length(), y = way.y, squared = speed * speed;
    const float root = squared * squared - gravity * (gravity * x * x + 2 * y * squared);
    // A negative root means that the target is out of reach at this speed.
    if (root < 0) return 0;
    const float low = std::atan2(squared - std::sqrt(root), gravity * x), high = std::atan2(squared + std::sqrt(root), gravity * x);
    const Vector3 direction = ground.Normalized();
    const auto launch = [&](float angle) { return direction * (std::cos(angle) * speed) + Vector3{0, std::sin(angle) * speed, 0}; };
    first = launch(low);
    if (low == high) return 1;
    second = launch(high);
    return 2;
}

// ---- a moving target ----

static float ValueAt(std::span<const float> factors, float x) { // the highest power first
    float sum = 0;
    for (const float factor : factors) sum = sum * x + factor;
    return sum;
}

// Where a polynomial is zero, above 0 and in order. Between two places where its slope is zero there is one root at most.
static std::vector<float> PositiveRoots(std::span<const float> factors, float limit) {
    if (factors.size() < 2) return {};
    std::vector<float> slope;
    // The derivative: factors {a, b, c} become {2a, b}. The recursion ends at a constant, which
    // has no slope left to search.
    for (size_t i = 0; i + 1 < factors.size(); ++i) slope.push_back(factors[i] * float(factors.size() - 1 - i));
    std::vector<float> borders = PositiveRoots(slope, limit), roots;
    borders.push_back(limit);
    float low = 0;
    for (const float high : borders) {
        const bool isUp = ValueAt(factors, high) > 0;
        // Different signs at the two borders prove a root between them.
        if ((ValueAt(factors, low) > 0) != isUp) {
            float from = low, to = high;
            // Each step halves the interval; 40 steps shrink even 1000 to about 1e-9.
            for (int i = 0; i < 40; ++i) {
                const float middle = (from + to) / 2;
                ((ValueAt(factors, middle) > 0) == isUp ? to : from) = middle;
            }
            roots.push_back(to);
        }
        low = high;
    }
    return roots;
}

int qtl::solve_ballistic_arc(Vector3 start, float speed, Vector3 target, Vector3 targetVelocity, float gravity, Vector3& first, Vector3& second) {
    first = second = {};
    const Vector3 way = target - start;
    // The launch velocity for a flight time t must have the length speed. Squared and multiplied
    // by t², this becomes a polynomial of degree four in t. With way (60, 0, 0), a still target,
    // gravity 10 and speed 25, its roots are 3 and 4 s, so the launches are (20, 15, 0) and (15,
    // 20, 0).
    const std::array<float, 5> factors{gravity * gravity / 4, targetVelocity.y * gravity, Dot(targetVelocity, targetVelocity) + way.y * gravity - speed * speed,
                                       2 * Dot(way, targetVelocity), Dot(way, way)};
    constexpr float longest = 1000; // s
    const std::vector<float> times = PositiveRoots(factors, longest);
    const auto launch = [&](float time) { return way * (1 / time) + targetVelocity + Vector3{0, gravity * time / 2, 0}; };
    if (!times.empty()) first = launch(times[0]);
    if (times.size() > 1) second = launch(times[1]);
    // There can be more than two roots, but only the two shortest flights are returned.
    return int(std::min<size_t>(times.size(), 2));
}

} // namespace zento
