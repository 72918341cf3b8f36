#include "game/combat/missiles/qtl.h"

#include <array>
#include <cmath>
#include <span>
#include <vector>

namespace zento {

static Vector3 Horizontal(Vector3 v) { return {v.x, 0, v.z}; }

// Returns the time in seconds that a projectile needs to reach a moving target. The result is 0 or negative if it can't reach the target.
static float TimeToIntercept(Vector3 toTarget, Vector3 targetVelocity, float projectileSpeed) {
    // The projectile reaches the target after t seconds if |toTarget + targetVelocity t| = projectileSpeed t. Squaring both sides gives the
    // equation a t² + b t + c = 0.
    const float a = Dot(targetVelocity, targetVelocity) - projectileSpeed * projectileSpeed;
    const float b = 2 * Dot(toTarget, targetVelocity);
    const float c = Dot(toTarget, toTarget);
    const bool isLinear = std::abs(a) < 1e-6f; // true if the target is as fast as the projectile
    if (isLinear) return b != 0 ? -c / b : 0;
    const float discriminant = b * b - 4 * a * c;
    if (discriminant < 0) return 0;
    const float time1 = (-b + std::sqrt(discriminant)) / (2 * a);
    const float time2 = (-b - std::sqrt(discriminant)) / (2 * a);
    const bool areBothPossible = time1 > 0 && time2 > 0;
    return areBothPossible ? std::min(time1, time2) : std::max(time1, time2);
}

BallisticArc qtl::FindBallisticArc(Vector3 start, float horizontalSpeed, Vector3 target, Vector3 targetVelocity, float heightAboveHigherEnd) {
    const float flightTime = TimeToIntercept(Horizontal(target - start), Horizontal(targetVelocity), horizontalSpeed);
    const bool isReachable = flightTime > 0 && std::isfinite(flightTime);
    if (!isReachable) return {};

    BallisticArc arc{.isReachable = true};
    arc.impactPoint = target + targetVelocity * flightTime;
    const Vector3 horizontalToImpact = Horizontal(arc.impactPoint - start);
    const float horizontalDistance = horizontalToImpact.Length();
    arc.fireVelocity = horizontalDistance > 1e-5f ? horizontalToImpact * (horizontalSpeed / horizontalDistance) : Vector3{};

    // Find the parabola that has these heights at the start, after half the time, and at the impact.
    const float startHeight = start.y;
    const float endHeight = arc.impactPoint.y;
    const float halfwayHeight = std::max(startHeight, endHeight) + heightAboveHigherEnd;
    arc.gravity = -4 * (startHeight - 2 * halfwayHeight + endHeight) / (flightTime * flightTime);
    arc.fireVelocity.y = -(3 * startHeight - 4 * halfwayHeight + endHeight) / flightTime;
    return arc;
}

bool qtl::solve_ballistic_arc_lateral(Vector3 start, float horizontalSpeed, Vector3 target, Vector3 targetVelocity, float heightAboveHigherEnd,
                                      Vector3& fireVelocity, float& gravity, Vector3& impactPoint) {
    const BallisticArc arc = FindBallisticArc(start, horizontalSpeed, target, targetVelocity, heightAboveHigherEnd);
    fireVelocity = arc.fireVelocity;
    gravity = arc.gravity;
    impactPoint = arc.impactPoint;
    return arc.isReachable;
}

// ---- a target that doesn't move ----

int qtl::solve_ballistic_arc(Vector3 start, float speed, Vector3 target, float gravity, Vector3& firstVelocity, Vector3& secondVelocity) {
    firstVelocity = secondVelocity = {};
    const Vector3 toTarget = target - start;
    const float horizontalDistance = Horizontal(toTarget).Length();
    const float heightDifference = toTarget.y;
    const float speedSquared = speed * speed;
    const float discriminant =
        speedSquared * speedSquared - gravity * (gravity * horizontalDistance * horizontalDistance + 2 * heightDifference * speedSquared);
    if (discriminant < 0) return 0;

    const float lowAngle = std::atan2(speedSquared - std::sqrt(discriminant), gravity * horizontalDistance);
    const float highAngle = std::atan2(speedSquared + std::sqrt(discriminant), gravity * horizontalDistance);
    const Vector3 horizontalDirection = Horizontal(toTarget).Normalized();
    const auto launchVelocity = [&](float angle) { return horizontalDirection * (std::cos(angle) * speed) + Vector3{0, std::sin(angle) * speed, 0}; };
    firstVelocity = launchVelocity(lowAngle);
    if (lowAngle == highAngle) return 1;
    secondVelocity = launchVelocity(highAngle);
    return 2;
}

// ---- a moving target ----

// The functions below take the coefficients of a polynomial, starting with the highest power.

static float PolynomialValueAt(std::span<const float> coefficients, float x) {
    float value = 0;
    for (const float coefficient : coefficients) value = value * x + coefficient;
    return value;
}

static std::vector<float> Derivative(std::span<const float> coefficients) {
    std::vector<float> derivative;
    for (size_t i = 0; i + 1 < coefficients.size(); ++i) {
        const size_t power = coefficients.size() - 1 - i;
        derivative.push_back(coefficients[i] * float(power));
    }
    return derivative;
}

// Returns the root of a polynomial between `low` and `high`. The polynomial must have different signs at these two points.
static float FindRootByBisection(std::span<const float> coefficients, float low, float high) {
    const bool isPositiveAtEnd = PolynomialValueAt(coefficients, high) > 0;
    for (int i = 0; i < 40; ++i) {
        const float middle = (low + high) / 2;
        const bool isPositive = PolynomialValueAt(coefficients, middle) > 0;
        if (isPositive == isPositiveAtEnd) high = middle;
        else low = middle;
    }
    return high;
}

// Returns the roots of a polynomial between 0 and the limit in ascending order. The roots of the derivative divide this range into
// sections. In each section, the polynomial only rises or only falls, so it has one root at most.
static std::vector<float> PositiveRootsUpTo(std::span<const float> coefficients, float maxRoot) {
    if (coefficients.size() < 2) return {};
    std::vector<float> sectionEnds = PositiveRootsUpTo(Derivative(coefficients), maxRoot);
    sectionEnds.push_back(maxRoot);
    std::vector<float> roots;
    float low = 0;
    for (const float high : sectionEnds) {
        const bool changesSign = (PolynomialValueAt(coefficients, low) > 0) != (PolynomialValueAt(coefficients, high) > 0);
        if (changesSign) roots.push_back(FindRootByBisection(coefficients, low, high));
        low = high;
    }
    return roots;
}

int qtl::solve_ballistic_arc(Vector3 start, float speed, Vector3 target, Vector3 targetVelocity, float gravity, Vector3& firstVelocity,
                             Vector3& secondVelocity) {
    firstVelocity = secondVelocity = {};
    const Vector3 toTarget = target - start;
    // The launch velocity for a flight of t seconds is toTarget / t + targetVelocity + up * gravity * t / 2. Its length must be equal to
    // `speed`. Squaring both sides and multiplying by t² gives a polynomial. Its positive roots are the possible flight times.
    const std::array<float, 5> coefficients{
        gravity * gravity / 4,                                                      // t⁴
        targetVelocity.y * gravity,                                                 // t³
        Dot(targetVelocity, targetVelocity) + toTarget.y * gravity - speed * speed, // t²
        2 * Dot(toTarget, targetVelocity),                                          // t
        Dot(toTarget, toTarget),                                                    // constant
    };
    constexpr float maxTime = 1000; // s
    const std::vector<float> times = PositiveRootsUpTo(coefficients, maxTime);
    const auto launchVelocity = [&](float time) { return toTarget * (1 / time) + targetVelocity + Vector3{0, gravity * time / 2, 0}; };
    if (!times.empty()) firstVelocity = launchVelocity(times[0]);
    if (times.size() > 1) secondVelocity = launchVelocity(times[1]);
    return int(std::min<size_t>(times.size(), 2));
}

} // namespace zento
