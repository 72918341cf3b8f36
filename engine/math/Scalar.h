#pragma once
#include "engine/math/Vector.h"

#include <vector>

// Limits, interpolation, smoothing and curves.
namespace engine {

class Fields;

// Unlike std::clamp, these functions also work if `low` is greater than `high`. Then values below `low` become `low`, and all others `high`.
constexpr float Clamp(float value, float low, float high) { return value < low ? low : value > high ? high : value; }
constexpr int Clamp(int value, int low, int high) { return value < low ? low : value > high ? high : value; }
constexpr float Clamp01(float value) { return Clamp(value, 0.0f, 1.0f); }

// ---- interpolation ----
// These functions limit `fraction` to the range from 0 to 1.
constexpr float Lerp(float a, float b, float fraction) { return a + (b - a) * Clamp01(fraction); }
constexpr Vector2 Lerp(Vector2 a, Vector2 b, float fraction) { return a + (b - a) * Clamp01(fraction); }
constexpr Vector3 Lerp(Vector3 a, Vector3 b, float fraction) { return a + (b - a) * Clamp01(fraction); }
Colour Lerp(const Colour& a, const Colour& b, float fraction);
float LerpAngle(float a, float b, float fraction); // degrees; takes the shorter direction, so the result can be below 0 or above 360

// Returns where `value` is between `a` and `b`: 0 at `a`, 1 at `b`. Limits the result to this range. Returns 0 if `a` equals `b`.
float InverseLerp(float a, float b, float value);

// Returns the smallest rotation that leads from one angle to the other. The result is greater than -180 and at most 180 degrees.
float DeltaAngle(float from, float to);

// ---- movement ----
// Moves `current` towards `target` by at most `maximumChange`, and returns the new value.
float MoveTowards(float current, float target, float maximumChange);
Vector3 MoveTowards(Vector3 current, Vector3 target, float maximumChange);

inline constexpr float unlimitedSpeed = 3.4e38f;

// Moves `current` smoothly towards `target`, and returns the new value. The movement starts slowly and slows down before the target,
// without going past it. Call this function in each frame, and keep `velocity` between the calls. Set it to 0 before the first call.
// `smoothTime` is about the number of seconds until the target is reached.
float SmoothDamp(float current, float target, float& velocity, float smoothTime, float deltaTime, float maximumSpeed = unlimitedSpeed);
Vector3 SmoothDamp(Vector3 current, Vector3 target, Vector3& velocity, float smoothTime, float deltaTime, float maximumSpeed = unlimitedSpeed);
// Does the same for angles in degrees, and takes the shorter direction.
float SmoothDampAngle(float current, float target, float& velocity, float smoothTime, float deltaTime, float maximumSpeed = unlimitedSpeed);

// ---- rounding ----
// Rounds to the nearest whole number. Halves are rounded to the even neighbour: 2.5 becomes 2, and 3.5 becomes 4.
float RoundHalfToEven(float value);
double RoundHalfToEven(double value);

// ---- curves ----
// A smooth curve through a list of keys. It often describes a change over time, but `time` can be any other quantity, such as the engine
// speed of a torque curve. Before the first key and after the last key, the value is constant.
struct Curve {
    struct Key {
        float time = 0, value = 0;
        float inTangent = 0;  // slope of the curve before the key
        float outTangent = 0; // slope of the curve after the key
        void Describe(Fields& fields);
    };
    std::vector<Key> keys; // sorted by time

    float At(float time) const; // returns the value; returns 0 if there are no keys
    void Describe(Fields& fields);

    // Returns a straight line between two points.
    static Curve Linear(float startTime, float startValue, float endTime, float endValue);
    // Returns a smooth curve through the points. Between two points, the curve never leaves the range of their values.
    static Curve Through(std::vector<Vector2> points);
};

} // namespace engine
