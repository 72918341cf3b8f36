#pragma once
#include "engine/math/Vector.h"

#include <vector>

namespace engine {

// Lower bound first, then upper, also when they are the wrong way round.
constexpr float Clamp(float value, float low, float high) { return value < low ? low : value > high ? high : value; }
constexpr int Clamp(int value, int low, int high) { return value < low ? low : value > high ? high : value; }
constexpr float Clamp01(float value) { return Clamp(value, 0.0f, 1.0f); }
constexpr float Lerp(float a, float b, float fraction) { return a + (b - a) * Clamp01(fraction); }
constexpr Vector2 Lerp(Vector2 a, Vector2 b, float fraction) { return a + (b - a) * Clamp01(fraction); }
constexpr Vector3 Lerp(Vector3 a, Vector3 b, float fraction) { return a + (b - a) * Clamp01(fraction); }
Colour Lerp(const Colour& a, const Colour& b, float fraction);
float InverseLerp(float a, float b, float value); // 0 to 1; 0 when a equals b

float DeltaAngle(float from, float to); // the shorter turn, above -180 to 180 degrees
float LerpAngle(float a, float b, float fraction);
float MoveTowards(float current, float target, float maximumChange);
Vector3 MoveTowards(Vector3 current, Vector3 target, float maximumChange);
float RoundHalfToEven(float value);
double RoundHalfToEven(double value);

// Critically damped easing towards a target that may move; the caller keeps the velocity.
// The target is not overshot. Times below 0.0001 s count as that.
inline constexpr float unlimitedSpeed = 3.4e38f;
float SmoothDamp(float current, float target, float& velocity, float smoothTime, float deltaTime, float maximumSpeed = unlimitedSpeed);
float SmoothDampAngle(float current, float target, float& velocity, float smoothTime, float deltaTime, float maximumSpeed = unlimitedSpeed);
Vector3 SmoothDamp(Vector3 current, Vector3 target, Vector3& velocity, float smoothTime, float deltaTime, float maximumSpeed = unlimitedSpeed);

class Fields;

// A value over time or any other number, through keys with tangents; flat beyond the ends.
struct Curve {
    struct Key {
        float time = 0, value = 0;
        float inTangent = 0, outTangent = 0; // slopes
        void Describe(Fields& fields);
    };
    std::vector<Key> keys; // in order of time

    float At(float time) const;
    void Describe(Fields& fields);
    static Curve Linear(float startTime, float startValue, float endTime, float endValue);
    static Curve Through(std::vector<Vector2> points); // smooth, without overshoot between points
};

} // namespace engine
