#pragma once
#include <cmath>
#include <cstdint>
#include <string>
#include <string_view>

// Vectors, rectangles, boxes and colours. The other headers in this folder build on them: Quaternion.h for rotations, Scalar.h for
// interpolation, smoothing and curves, Ease.h for the easing of animations, and Random.h for random numbers.
//
// The world is left-handed: x points right, y up and z forward.
namespace engine {

inline constexpr float pi = 3.14159265358979323846f;
inline constexpr float degreesToRadians = pi / 180.0f;
inline constexpr float radiansToDegrees = 180.0f / pi;

struct Vector2 {
    float x = 0, y = 0;

    constexpr Vector2 operator+(Vector2 other) const { return {x + other.x, y + other.y}; }
    constexpr Vector2 operator-(Vector2 other) const { return {x - other.x, y - other.y}; }
    constexpr Vector2 operator-() const { return {-x, -y}; }
    constexpr Vector2 operator*(float factor) const { return {x * factor, y * factor}; }
    constexpr Vector2 operator*(Vector2 other) const { return {x * other.x, y * other.y}; } // multiplies each component
    constexpr Vector2 operator/(float divisor) const { return {x / divisor, y / divisor}; }
    constexpr Vector2& operator+=(Vector2 other) { return *this = *this + other; }
    constexpr Vector2& operator-=(Vector2 other) { return *this = *this - other; }
    constexpr bool operator==(const Vector2&) const = default;
    float Length() const { return std::sqrt(x * x + y * y); }
};

struct Vector3 {
    float x = 0, y = 0, z = 0;

    constexpr Vector3 operator+(Vector3 other) const { return {x + other.x, y + other.y, z + other.z}; }
    constexpr Vector3 operator-(Vector3 other) const { return {x - other.x, y - other.y, z - other.z}; }
    constexpr Vector3 operator-() const { return {-x, -y, -z}; }
    constexpr Vector3 operator*(float factor) const { return {x * factor, y * factor, z * factor}; }
    constexpr Vector3 operator*(Vector3 other) const { return {x * other.x, y * other.y, z * other.z}; } // multiplies each component
    constexpr Vector3 operator/(float divisor) const { return {x / divisor, y / divisor, z / divisor}; }
    constexpr Vector3& operator+=(Vector3 other) { return *this = *this + other; }
    constexpr Vector3& operator-=(Vector3 other) { return *this = *this - other; }
    constexpr Vector3& operator*=(float factor) { return *this = *this * factor; }
    constexpr bool operator==(const Vector3&) const = default;
    float Length() const { return std::sqrt(LengthSquared()); }
    constexpr float LengthSquared() const { return x * x + y * y + z * z; }
    // Returns a vector of length 1 in the same direction. Returns a zero vector if the length is almost 0 or not finite.
    Vector3 Normalized() const;
    bool IsFinite() const { return std::isfinite(x) && std::isfinite(y) && std::isfinite(z); }

    static constexpr Vector3 Zero() { return {}; }
    static constexpr Vector3 One() { return {1, 1, 1}; }
    static constexpr Vector3 Right() { return {1, 0, 0}; }
    static constexpr Vector3 Up() { return {0, 1, 0}; }
    static constexpr Vector3 Forward() { return {0, 0, 1}; }
};

constexpr Vector2 operator*(float factor, Vector2 v) { return v * factor; }
constexpr Vector3 operator*(float factor, Vector3 v) { return v * factor; }
constexpr float Dot(Vector2 a, Vector2 b) { return a.x * b.x + a.y * b.y; }
constexpr float Dot(Vector3 a, Vector3 b) { return a.x * b.x + a.y * b.y + a.z * b.z; }
constexpr Vector3 Cross(Vector3 a, Vector3 b) { return {a.y * b.z - a.z * b.y, a.z * b.x - a.x * b.z, a.x * b.y - a.y * b.x}; }
inline float Distance(Vector3 a, Vector3 b) { return (a - b).Length(); }
inline float Distance(Vector2 a, Vector2 b) { return (a - b).Length(); }

// Returns the angle between two directions, from 0 to 180 degrees. Returns 0 if one of the vectors is almost zero.
float Angle(Vector3 a, Vector3 b);
// Returns the angle from `a` to `b`, from -180 to 180 degrees. With `axis` pointing up, turning right is positive and turning left is
// negative.
float SignedAngle(Vector3 a, Vector3 b, Vector3 axis);

struct Rect {
    float x = 0, y = 0; // lower left corner
    float width = 0, height = 0;

    constexpr bool Contains(Vector2 point) const { return point.x >= x && point.y >= y && point.x < x + width && point.y < y + height; }
    constexpr Vector2 Centre() const { return {x + width / 2, y + height / 2}; }
    constexpr bool operator==(const Rect&) const = default;
};

// A box whose sides are parallel to the axes.
struct Bounds {
    Vector3 centre;
    Vector3 extents; // half the size

    Vector3 Min() const { return centre - extents; }
    Vector3 Max() const { return centre + extents; }
    bool Contains(Vector3 point) const;
    // Enlarges the box until it contains the point. To enclose a list of points, start with `Bounds{firstPoint, {}}`, because the default
    // box contains the origin.
    void Include(Vector3 point);
    void Include(const Bounds& other);
};

// A colour as it appears on the screen. Components are from 0 to 1. An alpha of 0 is transparent.
struct Colour {
    float r = 1, g = 1, b = 1, a = 1;

    constexpr bool operator==(const Colour&) const = default;
    constexpr Colour operator*(float factor) const { return {r * factor, g * factor, b * factor, a * factor}; }
    constexpr Colour WithAlpha(float alpha) const { return {r, g, b, alpha}; }
    uint32_t ToBytes() const;                        // returns one byte for each component; red is the lowest byte, alpha the highest
    std::string ToHex(bool withAlpha = false) const; // returns "RRGGBB" or "RRGGBBAA"

    // Reads "#RGB", "#RGBA", "#RRGGBB", "#RRGGBBAA" or a common colour name. Returns false and leaves `result` unchanged if the text is
    // none of these.
    static bool Parse(std::string_view text, Colour& result);
    // Converts from hue, saturation and value, which are all from 0 to 1.
    static Colour FromHue(float hue, float saturation = 1, float value = 1);
    static constexpr Colour White() { return {1, 1, 1, 1}; }
    static constexpr Colour Black() { return {0, 0, 0, 1}; }
    static constexpr Colour Clear() { return {0, 0, 0, 0}; }
};

} // namespace engine
