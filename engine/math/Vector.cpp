/*
 * Normalizes vectors, measures angles, enlarges boxes, and converts colours to and from bytes,
 * text and hue. Both colour outputs use `ToByte`, so they limit and round components in the same
 * way. For reading, `Parse` chooses between hexadecimal digits and a table of names. Both readers
 * report failure with an empty optional, and `Parse` writes to the caller's colour only after
 * success.
 */
#include "engine/math/Vector.h"

#include <algorithm>
#include <array>
#include <cstdio>
#include <optional>
#include <utility>

namespace engine {

Vector3 Vector3::Normalized() const {
    const float length = Length();
    // Components above about 1.8e19 also give a zero vector, because their squares overflow to
    // infinity.
    return length > 1e-12f && std::isfinite(length) ? *this / length : Vector3{};
}

float Angle(Vector3 a, Vector3 b) {
    // Uses double because two lengths of 1e10 already give a product of squares of 1e40, too large
    // for a float.
    const double lengthProduct = std::sqrt(double(a.LengthSquared()) * double(b.LengthSquared()));
    if (lengthProduct < 1e-15) return 0;
    // Rounding can push the quotient slightly past 1, for which `acos` would return NaN.
    const double cosine = std::clamp(Dot(a, b) / lengthProduct, -1.0, 1.0);
    return float(std::acos(cosine)) * radiansToDegrees;
}

float SignedAngle(Vector3 a, Vector3 b, Vector3 axis) {
    const float angle = Angle(a, b);
    // Only the sign of the product counts, so `axis` needs no particular length. From forward to
    // right, the cross product points up, which gives +90 with an upward axis. Opposite directions
    // give +180.
    return Dot(axis, Cross(a, b)) < 0 ? -angle : angle;
}

bool Bounds::Contains(Vector3 point) const {
    const Vector3 offset = point - centre;
    // Points exactly on the surface count as inside.
    return std::abs(offset.x) <= extents.x && std::abs(offset.y) <= extents.y && std::abs(offset.z) <= extents.z;
}

void Bounds::Include(Vector3 point) { Include(Bounds{point, {}}); }

void Bounds::Include(const Bounds& other) {
    // Take all corners before changing `centre` or `extents`, because `Min` and `Max` are
    // calculated from both. On one axis, a box from 0 to 2 that includes 6 gets centre 3 and
    // extent 3.
    const Vector3 ownMin = Min(), otherMin = other.Min();
    const Vector3 ownMax = Max(), otherMax = other.Max();
    const Vector3 newMin{std::min(ownMin.x, otherMin.x), std::min(ownMin.y, otherMin.y), std::min(ownMin.z, otherMin.z)};
    const Vector3 newMax{std::max(ownMax.x, otherMax.x), std::max(ownMax.y, otherMax.y), std::max(ownMax.z, otherMax.z)};
    centre = (newMin + newMax) / 2;
    extents = (newMax - newMin) / 2;
}

// Rounds to the nearest byte: 0.5 becomes 127.5 and then 128.
static uint32_t ToByte(float component) { return uint32_t(std::lround(std::clamp(component, 0.0f, 1.0f) * 255.0f)); }

uint32_t Colour::ToBytes() const { return ToByte(r) | ToByte(g) << 8 | ToByte(b) << 16 | ToByte(a) << 24; }

std::string Colour::ToHex(bool withAlpha) const {
    // Eight digits and the terminating zero.
    char text[9];
    std::snprintf(text, sizeof text, "%02X%02X%02X%02X", ToByte(r), ToByte(g), ToByte(b), ToByte(a));
    return std::string(text, withAlpha ? 8 : 6);
}

static std::optional<Colour> FindNamedColour(std::string_view name) {
    // Red is the highest byte here, unlike in `ToBytes`. Names must match exactly, including lower
    // case.
    static constexpr std::pair<std::string_view, uint32_t> colours[] = {
        {"red", 0xFF0000},    {"cyan", 0x00FFFF},   {"blue", 0x0000FF},    {"darkblue", 0x0000A0}, {"lightblue", 0xADD8E6}, {"purple", 0x800080},
        {"yellow", 0xFFFF00}, {"lime", 0x00FF00},   {"fuchsia", 0xFF00FF}, {"white", 0xFFFFFF},    {"silver", 0xC0C0C0},    {"grey", 0x808080},
        {"black", 0x000000},  {"orange", 0xFFA500}, {"brown", 0xA52A2A},   {"maroon", 0x800000},   {"green", 0x008000},     {"olive", 0x808000},
        {"navy", 0x000080},   {"teal", 0x008080},   {"aqua", 0x00FFFF},    {"magenta", 0xFF00FF}};
    for (const auto& [knownName, rgb] : colours)
        if (name == knownName) return Colour{float(rgb >> 16) / 255, float(rgb >> 8 & 255) / 255, float(rgb & 255) / 255, 1};
    return {};
}

static std::optional<int> ParseHexDigit(char c) {
    if (c >= '0' && c <= '9') return c - '0';
    if (c >= 'a' && c <= 'f') return c - 'a' + 10;
    if (c >= 'A' && c <= 'F') return c - 'A' + 10;
    return {};
}

// Reads "RGB", "RGBA", "RRGGBB" or "RRGGBBAA".
static std::optional<Colour> ParseHexColour(std::string_view digits) {
    const bool isShort = digits.size() == 3 || digits.size() == 4;
    const bool isLong = digits.size() == 6 || digits.size() == 8;
    if (!isShort && !isLong) return {};

    const size_t digitsPerComponent = isShort ? 1 : 2;
    // Alpha stays 1 if the text has only three components.
    std::array<float, 4> components{1, 1, 1, 1};
    for (size_t i = 0; i * digitsPerComponent < digits.size(); ++i) {
        int value = 0;
        for (const char c : digits.substr(i * digitsPerComponent, digitsPerComponent)) {
            const std::optional<int> digit = ParseHexDigit(c);
            if (!digit) return {};
            value = value * 16 + *digit;
        }
        if (isShort) value *= 17; // "F" means "FF"
        components[i] = float(value) / 255.0f;
    }
    return Colour{components[0], components[1], components[2], components[3]};
}

bool Colour::Parse(std::string_view text, Colour& result) {
    const std::optional<Colour> colour = text.starts_with('#') ? ParseHexColour(text.substr(1)) : FindNamedColour(text);
    if (!colour) return false;
    result = *colour;
    return true;
}

Colour Colour::FromHue(float hue, float saturation, float value) {
    // All three components depend on the hue in the same way, but have their maximum at different hues.
    const auto component = [&](float offset) {
        // The hue circle has six sections, and the offset shifts it for each component. A hue of 1
        // gives the same colour as 0.
        const float wheelPosition = std::fmod(offset + hue * 6.0f, 6.0f); // from 0 to 6
        // This is 0 from position 4 to 6, where the component has its maximum, and 1 from 1 to 3,
        // with ramps between. For hue 0, red is at 5 and gets `value`, while green at 3 and blue
        // at 1 get `value` * (1 - `saturation`).
        const float distanceFromMaximum = std::clamp(std::min(wheelPosition, 4.0f - wheelPosition), 0.0f, 1.0f);
        return value - value * saturation * distanceFromMaximum;
    };
    return {component(5), component(3), component(1), 1};
}

} // namespace engine
