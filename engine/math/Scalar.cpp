#include "engine/math/Scalar.h"

#include "engine/data/Fields.h"

#include <algorithm>

namespace engine {

Colour Lerp(const Colour& a, const Colour& b, float fraction) {
    return {Lerp(a.r, b.r, fraction), Lerp(a.g, b.g, fraction), Lerp(a.b, b.b, fraction), Lerp(a.a, b.a, fraction)};
}

float InverseLerp(float a, float b, float value) { return a == b ? 0 : Clamp01((value - a) / (b - a)); }

float DeltaAngle(float from, float to) {
    float delta = std::fmod(to - from, 360.0f);
    if (delta < 0) delta += 360.0f;
    return delta > 180.0f ? delta - 360.0f : delta;
}

float LerpAngle(float a, float b, float fraction) { return a + DeltaAngle(a, b) * Clamp01(fraction); }

float MoveTowards(float current, float target, float maximumChange) {
    if (std::abs(target - current) <= maximumChange) return target;
    return current + std::copysign(maximumChange, target - current);
}

Vector3 MoveTowards(Vector3 current, Vector3 target, float maximumChange) {
    const Vector3 way = target - current;
    const float length = way.Length();
    return length <= maximumChange || length == 0 ? target : current + way * (maximumChange / length);
}

double RoundHalfToEven(double value) {
    const double down = std::floor(value);
    const double rest = value - down;
    if (rest != 0.5) return std::floor(value + 0.5);
    return std::fmod(down, 2.0) == 0 ? down : down + 1;
}

float RoundHalfToEven(float value) { return float(RoundHalfToEven(double(value))); }

float SmoothDamp(float current, float target, float& velocity, float smoothTime, float deltaTime, float maximumSpeed) {
    smoothTime = std::max(0.0001f, smoothTime);
    const float omega = 2 / smoothTime;
    const float x = omega * deltaTime;
    const float decay = 1 / (1 + x + 0.48f * x * x + 0.235f * x * x * x);
    const float maximumChange = maximumSpeed * smoothTime;
    const float change = Clamp(current - target, -maximumChange, maximumChange);
    const float step = (velocity + omega * change) * deltaTime;
    velocity = (velocity - omega * step) * decay;
    const float result = current - change + (change + step) * decay;
    if ((target - current > 0) == (result > target)) {
        velocity = 0;
        return target;
    }
    return result;
}

float SmoothDampAngle(float current, float target, float& velocity, float smoothTime, float deltaTime, float maximumSpeed) {
    return SmoothDamp(current, current + DeltaAngle(current, target), velocity, smoothTime, deltaTime, maximumSpeed);
}

Vector3 SmoothDamp(Vector3 current, Vector3 target, Vector3& velocity, float smoothTime, float deltaTime, float maximumSpeed) {
    return {SmoothDamp(current.x, target.x, velocity.x, smoothTime, deltaTime, maximumSpeed),
            SmoothDamp(current.y, target.y, velocity.y, smoothTime, deltaTime, maximumSpeed),
            SmoothDamp(current.z, target.z, velocity.z, smoothTime, deltaTime, maximumSpeed)};
}

void Curve::Key::Describe(Fields& fields) { fields("time", time)("value", value)("inTangent", inTangent)("outTangent", outTangent); }

void Curve::Describe(Fields& fields) { fields("keys", keys); }

float Curve::At(float time) const {
    if (keys.empty()) return 0;
    if (time <= keys.front().time) return keys.front().value;
    if (time >= keys.back().time) return keys.back().value;
    const auto next = std::upper_bound(keys.begin(), keys.end(), time, [](float t, const Key& key) { return t < key.time; });
    const Key &a = *(next - 1), &b = *next;
    const float span = b.time - a.time;
    const float t = (time - a.time) / span, t2 = t * t, t3 = t2 * t;
    return (2 * t3 - 3 * t2 + 1) * a.value + (t3 - 2 * t2 + t) * span * a.outTangent + (3 * t2 - 2 * t3) * b.value + (t3 - t2) * span * b.inTangent;
}

Curve Curve::Linear(float startTime, float startValue, float endTime, float endValue) {
    const float slope = endTime == startTime ? 0 : (endValue - startValue) / (endTime - startTime);
    return {{{startTime, startValue, slope, slope}, {endTime, endValue, slope, slope}}};
}

Curve Curve::Through(std::vector<Vector2> points) {
    Curve curve;
    std::sort(points.begin(), points.end(), [](Vector2 a, Vector2 b) { return a.x < b.x; });
    const auto slope = [&](size_t i) { return (points[i + 1].y - points[i].y) / std::max(points[i + 1].x - points[i].x, 1e-6f); };
    for (size_t i = 0; i < points.size(); ++i) {
        float tangent = 0;
        if (i > 0 && i + 1 < points.size()) { // harmonic mean: a local extreme stays flat, so no overshoot
            const float before = slope(i - 1), after = slope(i);
            if (before * after > 0) tangent = 2 * before * after / (before + after);
        } else if (points.size() > 1) {
            tangent = slope(i == 0 ? 0 : i - 1);
        }
        curve.keys.push_back({points[i].x, points[i].y, tangent, tangent});
    }
    return curve;
}

} // namespace engine
