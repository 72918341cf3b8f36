#include "engine/math/Vector.h"

#include <algorithm>
#include <array>
#include <cstdio>
#include <utility>

namespace engine {

Vector3 Vector3::Normalized() const {
    const float length = Length();
    return length > 1e-12f && std::isfinite(length) ? *this / length : Vector3{};
}

float Angle(Vector3 a, Vector3 b) {
    const double product = std::sqrt(double(a.LengthSquared()) * double(b.LengthSquared()));
    if (product < 1e-15) return 0;
    return float(std::acos(std::clamp(Dot(a, b) / product, -1.0, 1.0))) * radiansToDegrees;
}

float SignedAngle(Vector3 a, Vector3 b, Vector3 axis) {
    const float angle = Angle(a, b);
    return Dot(axis, Cross(a, b)) < 0 ? -angle : angle;
}

bool Bounds::Contains(Vector3 p) const {
    const Vector3 d = p - centre;
    return std::abs(d.x) <= extents.x && std::abs(d.y) <= extents.y && std::abs(d.z) <= extents.z;
}

void Bounds::Include(Vector3 p) { Include(Bounds{p, {}}); }

void Bounds::Include(const Bounds& other) {
    const Vector3 a = Min(), b = other.Min(), c = Max(), d = other.Max();
    const Vector3 low{std::min(a.x, b.x), std::min(a.y, b.y), std::min(a.z, b.z)};
    const Vector3 high{std::max(c.x, d.x), std::max(c.y, d.y), std::max(c.z, d.z)};
    centre = (low + high) / 2;
    extents = (high - low) / 2;
}

static uint32_t ToByte(float component) { return uint32_t(std::lround(std::clamp(component, 0.0f, 1.0f) * 255.0f)); }

uint32_t Colour::ToBytes() const { return ToByte(r) | ToByte(g) << 8 | ToByte(b) << 16 | ToByte(a) << 24; }

std::string Colour::ToHex(bool withAlpha) const {
    char text[9];
    std::snprintf(text, sizeof text, "%02X%02X%02X%02X", ToByte(r), ToByte(g), ToByte(b), ToByte(a));
    return std::string(text, withAlpha ? 8 : 6);
}

bool Colour::Parse(std::string_view text, Colour& result) {
    static constexpr std::pair<std::string_view, uint32_t> names[] = {
        {"red", 0xFF0000},    {"cyan", 0x00FFFF},   {"blue", 0x0000FF},    {"darkblue", 0x0000A0}, {"lightblue", 0xADD8E6}, {"purple", 0x800080},
        {"yellow", 0xFFFF00}, {"lime", 0x00FF00},   {"fuchsia", 0xFF00FF}, {"white", 0xFFFFFF},    {"silver", 0xC0C0C0},    {"grey", 0x808080},
        {"black", 0x000000},  {"orange", 0xFFA500}, {"brown", 0xA52A2A},   {"maroon", 0x800000},   {"green", 0x008000},     {"olive", 0x808000},
        {"navy", 0x000080},   {"teal", 0x008080},   {"aqua", 0x00FFFF},    {"magenta", 0xFF00FF}};
    for (const auto& [name, rgb] : names)
        if (text == name) {
            result = {float(rgb >> 16) / 255, float(rgb >> 8 & 255) / 255, float(rgb & 255) / 255, 1};
            return true;
        }

    if (text.empty() || text[0] != '#') return false;
    text.remove_prefix(1);
    const bool isShort = text.size() == 3 || text.size() == 4;
    if (!isShort && text.size() != 6 && text.size() != 8) return false;
    std::array<float, 4> parts{1, 1, 1, 1};
    const size_t digits = isShort ? 1 : 2;
    for (size_t i = 0; i * digits < text.size(); ++i) {
        int value = 0;
        for (const char c : text.substr(i * digits, digits)) {
            const int digit = c >= '0' && c <= '9' ? c - '0' : c >= 'a' && c <= 'f' ? c - 'a' + 10 : c >= 'A' && c <= 'F' ? c - 'A' + 10 : -1;
            if (digit < 0) return false;
            value = value * 16 + digit;
        }
        parts[i] = float(isShort ? value * 17 : value) / 255.0f;
    }
    result = {parts[0], parts[1], parts[2], parts[3]};
    return true;
}

Colour Colour::FromHue(float hue, float saturation, float value) {
    const auto channel = [&](float offset) {
        const float k = std::fmod(offset + hue * 6.0f, 6.0f);
        return value - value * saturation * std::clamp(std::min(k, 4.0f - k), 0.0f, 1.0f);
    };
    return {channel(5), channel(3), channel(1), 1};
}

} // namespace engine
