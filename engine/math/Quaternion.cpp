#include "engine/math/Quaternion.h"

#include <algorithm>

namespace engine {

static float Wrap360(float degrees) {
    const float wrapped = degrees - 360.0f * std::floor(degrees / 360.0f);
    return wrapped >= 360.0f ? 0.0f : wrapped;
}

Quaternion Quaternion::Normalized() const {
    const float length = std::sqrt(x * x + y * y + z * z + w * w);
    if (!(length > 1e-12f) || !std::isfinite(length)) return {};
    return {x / length, y / length, z / length, w / length};
}

Quaternion Quaternion::AngleAxis(float degrees, Vector3 axis) {
    const Vector3 unit = axis.Normalized();
    const float half = degrees * degreesToRadians / 2;
    const float s = std::sin(half);
    return {unit.x * s, unit.y * s, unit.z * s, unit == Vector3{} ? 1.0f : std::cos(half)};
}

Quaternion Quaternion::FromEuler(Vector3 degrees) {
    return AngleAxis(degrees.y, Vector3::Up()) * AngleAxis(degrees.x, Vector3::Right()) * AngleAxis(degrees.z, Vector3::Forward());
}

Vector3 Quaternion::ToEuler() const {
    const Quaternion q = Normalized();
    const Vector3 forward = q * Vector3::Forward();
    const Vector3 right = q * Vector3::Right();
    const Vector3 up = q * Vector3::Up();
    Vector3 radians;
    radians.x = std::asin(std::clamp(-forward.y, -1.0f, 1.0f));
    if (std::abs(forward.y) > 0.99999f) { // looking straight up or down: yaw and roll are one
        radians.y = std::atan2(-right.z, right.x);
    } else {
        radians.y = std::atan2(forward.x, forward.z);
        radians.z = std::atan2(right.y, up.y);
    }
    return {Wrap360(radians.x * radiansToDegrees), Wrap360(radians.y * radiansToDegrees), Wrap360(radians.z * radiansToDegrees)};
}

Quaternion Quaternion::LookRotation(Vector3 forward, Vector3 up) {
    const Vector3 f = forward.Normalized();
    if (f == Vector3{}) return {};
    Vector3 r = Cross(up, f).Normalized();
    if (r == Vector3{}) r = Cross(std::abs(f.y) > 0.9f ? Vector3::Forward() * (f.y > 0 ? -1.0f : 1.0f) : Vector3::Up(), f).Normalized();
    const Vector3 u = Cross(f, r);
    // From the rotation matrix with columns r, u, f.
    const float trace = r.x + u.y + f.z;
    Quaternion q;
    if (trace > 0) {
        const float s = std::sqrt(trace + 1) * 2;
        q = {(u.z - f.y) / s, (f.x - r.z) / s, (r.y - u.x) / s, s / 4};
    } else if (r.x > u.y && r.x > f.z) {
        const float s = std::sqrt(1 + r.x - u.y - f.z) * 2;
        q = {s / 4, (u.x + r.y) / s, (f.x + r.z) / s, (u.z - f.y) / s};
    } else if (u.y > f.z) {
        const float s = std::sqrt(1 + u.y - r.x - f.z) * 2;
        q = {(u.x + r.y) / s, s / 4, (f.y + u.z) / s, (f.x - r.z) / s};
    } else {
        const float s = std::sqrt(1 + f.z - r.x - u.y) * 2;
        q = {(f.x + r.z) / s, (f.y + u.z) / s, s / 4, (r.y - u.x) / s};
    }
    return q.Normalized();
}

static float Dot(const Quaternion& a, const Quaternion& b) { return a.x * b.x + a.y * b.y + a.z * b.z + a.w * b.w; }

float Angle(const Quaternion& a, const Quaternion& b) { return 2 * std::acos(std::min(std::abs(Dot(a, b)), 1.0f)) * radiansToDegrees; }

Quaternion Slerp(const Quaternion& a, const Quaternion& b, float fraction) {
    const float t = std::clamp(fraction, 0.0f, 1.0f);
    const float dot = Dot(a, b);
    const float sign = dot < 0 ? -1.0f : 1.0f;
    float fromWeight = 1 - t, toWeight = t;
    if (std::abs(dot) < 0.9995f) {
        const float angle = std::acos(std::abs(dot));
        fromWeight = std::sin((1 - t) * angle) / std::sin(angle);
        toWeight = std::sin(t * angle) / std::sin(angle);
    }
    toWeight *= sign;
    return Quaternion{a.x * fromWeight + b.x * toWeight, a.y * fromWeight + b.y * toWeight, a.z * fromWeight + b.z * toWeight,
                      a.w * fromWeight + b.w * toWeight}
        .Normalized();
}

Quaternion RotateTowards(const Quaternion& from, const Quaternion& to, float maximumDegrees) {
    const float angle = Angle(from, to);
    return angle <= 0 ? to : Slerp(from, to, maximumDegrees / angle);
}

} // namespace engine
