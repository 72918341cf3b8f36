#pragma once
#include "engine/math/Vector.h"

namespace engine {

// A rotation.
//
// Euler angles are in degrees: a positive x looks down, a positive y turns right, and a positive z rolls to the left.
// They are applied in the order z, x, y.
struct Quaternion {
    float x = 0, y = 0, z = 0, w = 1;

    // Combines two rotations. `b` is applied first, then this rotation.
    constexpr Quaternion operator*(const Quaternion& b) const {
        return {w * b.x + x * b.w + y * b.z - z * b.y, w * b.y + y * b.w + z * b.x - x * b.z, w * b.z + z * b.w + x * b.y - y * b.x,
                w * b.w - x * b.x - y * b.y - z * b.z};
    }
    // Rotates a vector.
    constexpr Vector3 operator*(Vector3 v) const {
        const Vector3 u{x, y, z};
        const Vector3 t = 2.0f * Cross(u, v);
        return v + w * t + Cross(u, t);
    }
    constexpr bool operator==(const Quaternion&) const = default;
    constexpr Quaternion Inverse() const { return {-x, -y, -z, w}; } // only correct if this quaternion has length 1
    Quaternion Normalized() const;                                   // returns an identity rotation if the length is almost 0 or not finite
    Vector3 ToEuler() const;                                         // returns angles from 0 to 360 degrees

    static Quaternion FromEuler(Vector3 degrees);
    static Quaternion FromEuler(float x, float y, float z) { return FromEuler({x, y, z}); }
    // Returns a rotation around an axis. If the axis points up, a positive angle turns right. Returns an identity rotation if the axis is zero.
    static Quaternion AngleAxis(float degrees, Vector3 axis);
    // Returns the rotation of an object that looks along `forward` and has its top side towards `up`. Returns an identity rotation if
    // `forward` is zero.
    static Quaternion LookRotation(Vector3 forward, Vector3 up = Vector3::Up());
};

// Returns the angle of the rotation that leads from `a` to `b`, from 0 to 180 degrees.
float Angle(const Quaternion& a, const Quaternion& b);
// Interpolates between two rotations at a constant speed and in the shorter direction. Limits `fraction` to the range from 0 to 1.
Quaternion Slerp(const Quaternion& a, const Quaternion& b, float fraction);
// Returns `from`, rotated towards `to` by at most this angle.
Quaternion RotateTowards(const Quaternion& from, const Quaternion& to, float maximumDegrees);

} // namespace engine
