#pragma once
#include <cmath>
#include <cstdint>
#include <string>
#include <string_view>

// The world frame is left-handed: x right, y up, z forward.
namespace engine {

inline constexpr float pi = 3.14159265358979323846f;
inline constexpr float degreesToRadians = pi / 180.0f;
inline constexpr float radiansToDegrees = 180.0f / pi;

struct Vector2 {
    float x = 0, y = 0;

    constexpr Vector2 operator+(Vector2 b) const { return {x + b.x, y + b.y}; }
    constexpr Vector2 operator-(Vector2 b) const { return {x - b.x, y - b.y}; }
    constexpr Vector2 operator-() const { return {-x, -y}; }
    constexpr Vector2 operator*(float s) const { return {x * s, y * s}; }
    constexpr Vector2 operator*(Vector2 b) const { return {x * b.x, y * b.y}; }
    constexpr Vector2 operator/(float s) const { return {x / s, y / s}; }
    constexpr Vector2& operator+=(Vector2 b) { return *this = *this + b; }
    constexpr Vector2& operator-=(Vector2 b) { return *this = *this - b; }
    constexpr bool operator==(const Vector2&) const = default;
    float Length() const { return std::sqrt(x * x + y * y); }
};

struct Vector3 {
    float x = 0, y = 0, z = 0;

    constexpr Vector3 operator+(Vector3 b) const { return {x + b.x, y + b.y, z + b.z}; }
    constexpr Vector3 operator-(Vector3 b) const { return {x - b.x, y - b.y, z - b.z}; }
    constexpr Vector3 operator-() const { return {-x, -y, -z}; }
    constexpr Vector3 operator*(float s) const { return {x * s, y * s, z * s}; }
    constexpr Vector3 operator*(Vector3 b) const { return {x * b.x, y * b.y, z * b.z}; }
    constexpr Vector3 operator/(float s) const { return {x / s, y / s, z / s}; }
    constexpr Vector3& operator+=(Vector3 b) { return *this = *this + b; }
    constexpr Vector3& operator-=(Vector3 b) { return *this = *this - b; }
    constexpr Vector3& operator*=(float s) { return *this = *this * s; }
    constexpr bool operator==(const Vector3&) const = default;
    float Length() const { return std::sqrt(LengthSquared()); }
    constexpr float LengthSquared() const { return x * x + y * y + z * z; }
    Vector3 Normalized() const; // zero stays zero
    bool IsFinite() const { return std::isfinite(x) && std::isfinite(y) && std::isfinite(z); }

    static constexpr Vector3 Zero() { return {}; }
    static constexpr Vector3 One() { return {1, 1, 1}; }
    static constexpr Vector3 Right() { return {1, 0, 0}; }
    static constexpr Vector3 Up() { return {0, 1, 0}; }
    static constexpr Vector3 Forward() { return {0, 0, 1}; }
};

constexpr Vector2 operator*(float s, Vector2 v) { return v * s; }
constexpr Vector3 operator*(float s, Vector3 v) { return v * s; }
constexpr float Dot(Vector2 a, Vector2 b) { return a.x * b.x + a.y * b.y; }
constexpr float Dot(Vector3 a, Vector3 b) { return a.x * b.x + a.y * b.y + a.z * b.z; }
constexpr Vector3 Cross(Vector3 a, Vector3 b) { return {a.y * b.z - a.z * b.y, a.z * b.x - a.x * b.z, a.x * b.y - a.y * b.x}; }
inline float Distance(Vector3 a, Vector3 b) { return (a - b).Length(); }
inline float Distance(Vector2 a, Vector2 b) { return (a - b).Length(); }

// Degrees between two directions, 0 to 180; 0 when one of them has no length.
float Angle(Vector3 a, Vector3 b);
// The same, positive when the turn from a to b is clockwise seen along the axis' tip (to the right, for up).
float SignedAngle(Vector3 a, Vector3 b, Vector3 axis);

struct Rect {
    float x = 0, y = 0, width = 0, height = 0; // x, y: the lower left corner
    constexpr bool Contains(Vector2 p) const { return p.x >= x && p.y >= y && p.x < x + width && p.y < y + height; }
    constexpr Vector2 Centre() const { return {x + width / 2, y + height / 2}; }
    constexpr bool operator==(const Rect&) const = default;
};

struct Bounds {
    Vector3 centre, extents; // extents: half the size
    Vector3 Min() const { return centre - extents; }
    Vector3 Max() const { return centre + extents; }
    bool Contains(Vector3 p) const;
    void Include(Vector3 p); // grows; start from a point with zero extents
    void Include(const Bounds& other);
};

// Linear 0 to 1 components; above 1 glows.
struct Colour {
    float r = 1, g = 1, b = 1, a = 1;

    constexpr bool operator==(const Colour&) const = default;
    constexpr Colour operator*(float s) const { return {r * s, g * s, b * s, a * s}; }
    constexpr Colour WithAlpha(float alpha) const { return {r, g, b, alpha}; }
    uint32_t ToBytes() const;                        // red in the lowest byte
    std::string ToHex(bool withAlpha = false) const; // "RRGGBB" or "RRGGBBAA"

    // "#RGB", "#RGBA", "#RRGGBB", "#RRGGBBAA" or a common colour name. False leaves the result as it was.
    static bool Parse(std::string_view text, Colour& result);
    static Colour FromHue(float hue, float saturation = 1, float value = 1); // hue 0 to 1
    static constexpr Colour White() { return {1, 1, 1, 1}; }
    static constexpr Colour Black() { return {0, 0, 0, 1}; }
    static constexpr Colour Clear() { return {0, 0, 0, 0}; }
};

} // namespace engine
