#include "engine/math/Quaternion.h"

#include <algorithm>

namespace engine {

static float WrapTo360(float degrees) {
    const float wrapped = degrees - 360.0f * std::floor(degrees / 360.0f);
    return wrapped >= 360.0f ? 0.0f : wrapped; // for a tiny negative angle, rounding errors make `wrapped` exactly 360
}

Quaternion Quaternion::Normalized() const {
    const float length = std::sqrt(x * x + y * y + z * z + w * w);
    if (!(length > 1e-12f) || !std::isfinite(length)) return {};
    return {x / length, y / length, z / length, w / length};
}

Quaternion Quaternion::AngleAxis(float degrees, Vector3 axis) {
    const Vector3 unitAxis = axis.Normalized();
    if (unitAxis == Vector3{}) return {};
    const float halfAngle = degrees * degreesToRadians / 2;
    const float sine = std::sin(halfAngle);
    return {unitAxis.x * sine, unitAxis.y * sine, unitAxis.z * sine, std::cos(halfAngle)};
}

Quaternion Quaternion::FromEuler(Vector3 degrees) {
    return AngleAxis(degrees.y, Vector3::Up()) * AngleAxis(degrees.x, Vector3::Right()) * AngleAxis(degrees.z, Vector3::Forward());
}

Vector3 Quaternion::ToEuler() const {
    const Quaternion unit = Normalized();
    const Vector3 forward = unit * Vector3::Forward();
    const Vector3 right = unit * Vector3::Right();
    const Vector3 up = unit * Vector3::Up();

    Vector3 radians;
    radians.x = std::asin(std::clamp(-forward.y, -1.0f, 1.0f));
    const bool isVertical = std::abs(forward.y) > 0.99999f;
    if (isVertical) {
        // When looking straight up or down, y and z turn around the same axis. Use only y.
        radians.y = std::atan2(-right.z, right.x);
    } else {
        radians.y = std::atan2(forward.x, forward.z);
        radians.z = std::atan2(right.y, up.y);
    }
    return {WrapTo360(radians.x * radiansToDegrees), WrapTo360(radians.y * radiansToDegrees), WrapTo360(radians.z * radiansToDegrees)};
}

// Converts a rotation matrix to a quaternion. The parameters are the columns of the matrix.
static Quaternion FromDirections(Vector3 right, Vector3 up, Vector3 forward) {
    const float trace = right.x + up.y + forward.z;
    Quaternion q;
    // Calculate the largest component first, because the others are divided by it. `s` is four times this component.
    if (trace > 0) {
        const float s = std::sqrt(trace + 1) * 2;
        q = {(up.z - forward.y) / s, (forward.x - right.z) / s, (right.y - up.x) / s, s / 4};
    } else if (right.x > up.y && right.x > forward.z) {
        const float s = std::sqrt(1 + right.x - up.y - forward.z) * 2;
        q = {s / 4, (up.x + right.y) / s, (forward.x + right.z) / s, (up.z - forward.y) / s};
    } else if (up.y > forward.z) {
        const float s = std::sqrt(1 + up.y - right.x - forward.z) * 2;
        q = {(up.x + right.y) / s, s / 4, (forward.y + up.z) / s, (forward.x - right.z) / s};
    } else {
        const float s = std::sqrt(1 + forward.z - right.x - up.y) * 2;
        q = {(forward.x + right.z) / s, (forward.y + up.z) / s, s / 4, (right.y - up.x) / s};
    }
    return q.Normalized();
}

// Returns an up direction that isn't parallel to `forward`.
static Vector3 AlternativeUp(Vector3 forward) {
    const bool isSteep = std::abs(forward.y) > 0.9f;
    if (!isSteep) return Vector3::Up();
    return forward.y > 0 ? -Vector3::Forward() : Vector3::Forward();
}

Quaternion Quaternion::LookRotation(Vector3 forward, Vector3 up) {
    const Vector3 unitForward = forward.Normalized();
    if (unitForward == Vector3{}) return {};
    Vector3 right = Cross(up, unitForward).Normalized();
    const bool isUpParallelToForward = right == Vector3{};
    if (isUpParallelToForward) right = Cross(AlternativeUp(unitForward), unitForward).Normalized();
    return FromDirections(right, Cross(unitForward, right), unitForward);
}

static float Dot(const Quaternion& a, const Quaternion& b) { return a.x * b.x + a.y * b.y + a.z * b.z + a.w * b.w; }

float Angle(const Quaternion& a, const Quaternion& b) { return 2 * std::acos(std::min(std::abs(Dot(a, b)), 1.0f)) * radiansToDegrees; }

Quaternion Slerp(const Quaternion& a, const Quaternion& b, float fraction) {
    const float t = std::clamp(fraction, 0.0f, 1.0f);
    const float dot = Dot(a, b);
    float weightOfA = 1 - t;
    float weightOfB = t;
    // For almost equal rotations, sin(angle) is too small to divide by. A linear interpolation is exact enough then.
    const bool areAlmostEqual = std::abs(dot) >= 0.9995f;
    if (!areAlmostEqual) {
        const float angle = std::acos(std::abs(dot));
        weightOfA = std::sin((1 - t) * angle) / std::sin(angle);
        weightOfB = std::sin(t * angle) / std::sin(angle);
    }
    if (dot < 0) weightOfB = -weightOfB; // rotates in the shorter direction
    const Quaternion sum{a.x * weightOfA + b.x * weightOfB, a.y * weightOfA + b.y * weightOfB, a.z * weightOfA + b.z * weightOfB,
                         a.w * weightOfA + b.w * weightOfB};
    return sum.Normalized();
}

Quaternion RotateTowards(const Quaternion& from, const Quaternion& to, float maximumDegrees) {
    const float angle = Angle(from, to);
    return angle <= 0 ? to : Slerp(from, to, maximumDegrees / angle);
}

} // namespace engine
