/*
 * Interpolates, moves and rounds numbers, and evaluates curves made of keys. The angle functions
 * turn their input into an ordinary number problem with `DeltaAngle`, and leave the result
 * unwrapped. No state is kept here: the caller of `SmoothDamp` holds the velocity and passes it in
 * again. `Linear` and `Through` build curves by storing slopes with the keys, and `At` blends the
 * two keys around a time using those slopes. `At` uses a binary search, so the keys must be sorted
 * by time.
 */
#include "engine/math/Scalar.h"

#include "engine/data/Fields.h"

#include <algorithm>

namespace engine {

// ---- interpolation ----

Colour Lerp(const Colour& a, const Colour& b, float fraction) {
    return {Lerp(a.r, b.r, fraction), Lerp(a.g, b.g, fraction), Lerp(a.b, b.b, fraction), Lerp(a.a, b.a, fraction)};
}

// From 350 to 10 with a fraction of 0.75, the turn is 20 degrees, so the result is 365.
float LerpAngle(float a, float b, float fraction) { return a + DeltaAngle(a, b) * Clamp01(fraction); }

float InverseLerp(float a, float b, float value) { return a == b ? 0 : Clamp01((value - a) / (b - a)); }

float DeltaAngle(float from, float to) {
    // `fmod` keeps the sign of its first argument, so a negative rest is first moved into the
    // range from 0 to 360. From 10 to 350, 340 becomes -20.
    float delta = std::fmod(to - from, 360.0f);
    if (delta < 0) delta += 360.0f;
    return delta > 180.0f ? delta - 360.0f : delta;
}

// ---- movement ----

float MoveTowards(float current, float target, float maximumChange) {
    if (std::abs(target - current) <= maximumChange) return target;
    return current + std::copysign(maximumChange, target - current);
}

Vector3 MoveTowards(Vector3 current, Vector3 target, float maximumChange) {
    const Vector3 offset = target - current;
    const float distance = offset.Length();
    // The second test matters if `maximumChange` is negative: without it, a distance of 0 would be
    // used as a divisor below.
    if (distance <= maximumChange || distance == 0) return target;
    return current + offset * (maximumChange / distance);
}

// Simulates a critically damped spring, which is the fastest spring that doesn't oscillate.
float SmoothDamp(float current, float target, float& velocity, float smoothTime, float deltaTime, float maximumSpeed) {
    const float limitedSmoothTime = std::max(0.0001f, smoothTime);
    const float springFrequency = 2 / limitedSmoothTime; // radians per second
    const float x = springFrequency * deltaTime;
    // For x = 1 this gives 1 / 2.715, about 0.368. It stays between 0 and 1 for any positive x, so
    // a long frame can't make the spring explode.
    const float decay = 1 / (1 + x + 0.48f * x * x + 0.235f * x * x * x); // approximately exp(-x)

    // A spring that trails a moving target by a constant distance moves at distance / smoothTime,
    // so limiting the distance limits the speed. The product can become infinite with the default
    // speed, and then `Clamp` limits nothing.
    const float maximumDistance = maximumSpeed * limitedSmoothTime;
    const float distance = Clamp(current - target, -maximumDistance, maximumDistance);
    const float step = (velocity + springFrequency * distance) * deltaTime;
    // This needs the old velocity, which `step` already contains, so `step` must be calculated
    // first.
    velocity = (velocity - springFrequency * step) * decay;
    const float result = current - distance + (distance + step) * decay;

    // The comparisons agree if the result lies beyond the target: from 0 to 10, a result of 11
    // does, 9 doesn't. Clearing the velocity keeps the next call from moving on past the target.
    const bool hasPassedTarget = (target - current > 0) == (result > target);
    if (hasPassedTarget) {
        velocity = 0;
        return target;
    }
    return result;
}

Vector3 SmoothDamp(Vector3 current, Vector3 target, Vector3& velocity, float smoothTime, float deltaTime, float maximumSpeed) {
    // Each axis is a spring of its own, so `maximumSpeed` applies to each axis and not to the
    // length of the movement.
    return {SmoothDamp(current.x, target.x, velocity.x, smoothTime, deltaTime, maximumSpeed),
            SmoothDamp(current.y, target.y, velocity.y, smoothTime, deltaTime, maximumSpeed),
            SmoothDamp(current.z, target.z, velocity.z, smoothTime, deltaTime, maximumSpeed)};
}

float SmoothDampAngle(float current, float target, float& velocity, float smoothTime, float deltaTime, float maximumSpeed) {
    // Replaces the target by the same angle within half a turn of `current`: for 350 and 10, it
    // becomes 370.
    const float nearestTarget = current + DeltaAngle(current, target);
    return SmoothDamp(current, nearestTarget, velocity, smoothTime, deltaTime, maximumSpeed);
}

// ---- rounding ----

double RoundHalfToEven(double value) {
    const double lower = std::floor(value);
    const bool isHalf = value - lower == 0.5;
    if (!isHalf) return std::floor(value + 0.5);
    // For -2.5, `lower` is -3 and the remainder is -1, so it counts as odd and the result is -2.
    const bool isLowerEven = std::fmod(lower, 2.0) == 0;
    return isLowerEven ? lower : lower + 1;
}

float RoundHalfToEven(float value) { return float(RoundHalfToEven(double(value))); }

// ---- curves ----

void Curve::Key::Describe(Fields& fields) { fields("time", time)("value", value)("inTangent", inTangent)("outTangent", outTangent); }

void Curve::Describe(Fields& fields) { fields("keys", keys); }

float Curve::At(float time) const {
    if (keys.empty()) return 0;
    if (time <= keys.front().time) return keys.front().value;
    if (time >= keys.back().time) return keys.back().value;
    // The checks above guarantee a key on both sides. Because `next` is strictly later than
    // `time`, `duration` is above 0 even if keys share a time.
    const auto next = std::upper_bound(keys.begin(), keys.end(), time, [](float searchedTime, const Key& key) { return searchedTime < key.time; });
    const Key& start = *(next - 1);
    const Key& end = *next;

    // Cubic Hermite interpolation between the two keys.
    const float duration = end.time - start.time;
    const float t = (time - start.time) / duration; // from 0 to 1
    const float t2 = t * t;
    const float t3 = t2 * t;
    const float startValueWeight = 2 * t3 - 3 * t2 + 1;
    const float startSlopeWeight = t3 - 2 * t2 + t;
    const float endValueWeight = 3 * t2 - 2 * t3;
    const float endSlopeWeight = t3 - t2;
    // Slopes are per unit of time, but t runs from 0 to 1, hence the factor `duration`. At t = 0.5
    // the weights are 0.5, 0.125, 0.5 and -0.125.
    return startValueWeight * start.value + startSlopeWeight * duration * start.outTangent + endValueWeight * end.value +
           endSlopeWeight * duration * end.inTangent;
}

Curve Curve::Linear(float startTime, float startValue, float endTime, float endValue) {
    const float slope = endTime == startTime ? 0 : (endValue - startValue) / (endTime - startTime);
    return {{{startTime, startValue, slope, slope}, {endTime, endValue, slope, slope}}};
}

// Returns the slope of the line from a point to the next one.
static float SlopeAfter(const std::vector<Vector2>& points, size_t index) {
    const Vector2 start = points[index], end = points[index + 1];
    // The minimum width keeps the slope finite if two points have the same x.
    return (end.y - start.y) / std::max(end.x - start.x, 1e-6f);
}

// Returns the slope that the curve has at a point.
static float TangentAt(const std::vector<Vector2>& points, size_t index) {
    if (points.size() < 2) return 0;
    const bool isFirst = index == 0;
    const bool isLast = index + 1 == points.size();
    if (isFirst) return SlopeAfter(points, 0);
    if (isLast) return SlopeAfter(points, index - 1);

    const float previousSlope = SlopeAfter(points, index - 1);
    const float nextSlope = SlopeAfter(points, index);
    const bool keepsDirection = previousSlope * nextSlope > 0;
    // At a peak or a valley, the curve must be flat. Otherwise it would go beyond the point.
    if (!keepsDirection) return 0;
    // Slopes of 1 and 3 give 1.5. The result stays below twice the smaller slope, which keeps the
    // curve within the values of neighbouring points.
    return 2 * previousSlope * nextSlope / (previousSlope + nextSlope); // harmonic mean
}

Curve Curve::Through(std::vector<Vector2> points) {
    // `SlopeAfter` and `At` both rely on this order. The list is a copy, so the caller's points
    // keep theirs.
    std::sort(points.begin(), points.end(), [](Vector2 a, Vector2 b) { return a.x < b.x; });
    Curve curve;
    for (size_t i = 0; i < points.size(); ++i) {
        const float tangent = TangentAt(points, i);
        curve.keys.push_back({points[i].x, points[i].y, tangent, tangent});
    }
    return curve;
}

} // namespace engine
