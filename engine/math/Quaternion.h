#pragma once
#include "engine/math/Vector.h"

namespace engine {

// A rotation. Euler angles are degrees: x looks down, y turns right, z rolls to the left;
// z is applied first, then x, then y. They read back as 0 to 360.
struct Quaternion {
    float x = 0, y = 0, z = 0, w = 1;

    constexpr Quaternion operator*(const Quaternion& b) const { // b first, then this
        return {w * b.x + x * b.w + y * b.z - z * b.y, w * b.y + y * b.w + z * b.x - x * b.z, w * b.z + z * b.w + x * b.y - y * b.x,
                w * b.w - x * b.x - y * b.y - z * b.z};
    }
    constexpr Vector3 operator*(Vector3 v) const {
        const Vector3 u{x, y, z};
        const Vector3 t = 2.0f * Cross(u, v);
        return v + w * t + Cross(u, t);
    }
    constexpr bool operator==(const Quaternion&) const = default;
    constexpr Quaternion Inverse() const { return {-x, -y, -z, w}; } // of a unit quaternion
    Quaternion Normalized() const;
    Vector3 ToEuler() const;

    static Quaternion FromEuler(Vector3 degrees);
    static Quaternion FromEuler(float x, float y, float z) { return FromEuler({x, y, z}); }
    static Quaternion AngleAxis(float degrees, Vector3 axis);
    static Quaternion LookRotation(Vector3 forward, Vector3 up = Vector3::Up()); // no length: no rotation
};

float Angle(const Quaternion& a, const Quaternion& b);                      // degrees, 0 to 180
Quaternion Slerp(const Quaternion& a, const Quaternion& b, float fraction); // fraction is held in 0 to 1
Quaternion RotateTowards(const Quaternion& from, const Quaternion& to, float maximumDegrees);

} // namespace engine
