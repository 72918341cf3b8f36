#include "engine/ui/UiParticles.h"

#include "engine/math/Random.h"
#include "engine/time/Time.h"

#include <algorithm>
#include <cmath>

namespace engine {

static const RegisterComponent<UiParticles> uiParticles("UiParticles");

static constexpr float fading = 0.3f; // the last part of a life

static float Within(Vector2 range) { return Random::Range(range.x, range.y); }
static Vector2 AxisValue(float degrees) { return {std::cos(degrees * degreesToRadians), std::sin(degrees * degreesToRadians)}; }

void UiParticles::Describe(Fields& fields) {
    Graphic::Describe(fields);
    fields("sprite", sprite)("colours", colours)("delay", delay)("burst", burst)("rate", rate)("emittingTime", emittingTime);
    fields("life", life)("speed", speed)("direction", direction)("spread", spread)("gravity", gravity)("drag", drag);
    fields("size", size)("flatness", flatness)("turning", turning)("flutters", flutters);
}

void UiParticles::Activated() {
    Graphic::Activated();
    pieces.clear();
    time = -delay;
    owed = float(burst);
}

void UiParticles::Emit() {
    const Rect area = GetUiRect().LocalRect();
    const Vector2 corner{area.x, area.y}, extent{area.width, area.height};
    const float heading = direction + Random::Range(-spread / 2, spread / 2);
    pieces.push_back({.place = corner + extent * Vector2{Random::Fraction(), Random::Fraction()},
                      .speed = AxisValue(heading) * Within(speed),
                      .age = 0,
                      .life = Within(life),
                      .size = Within(size),
                      .turn = turning == Vector2() ? 0 : Random::Range(0.0f, 360.0f),
                      .turnSpeed = Within(turning),
                      .colour = colours.empty() ? Colour::White() : colours[size_t(Random::Range(0, int(colours.size())))]});
}

void UiParticles::Move(Piece& piece, float seconds) const {
    piece.age += seconds;
    piece.speed = piece.speed * std::pow(std::max(0.0f, 1 - drag), seconds) + Vector2{0, -gravity * seconds};
    piece.place = piece.place + piece.speed * seconds;
    piece.turn += piece.turnSpeed * seconds;
}

void UiParticles::Frame() {
    const float seconds = Time::RealDelta();
    for (Piece& piece : pieces) Move(piece, seconds);
    std::erase_if(pieces, [](const Piece& piece) { return piece.age >= piece.life; });
    time += seconds;
    if (time < 0) return;
    if (time < emittingTime) owed += seconds * rate;
    for (; owed >= 1; --owed) Emit();
    MarkChanged();
    if (pieces.empty() && time >= emittingTime) object.SetActive(false);
}

void UiParticles::Paint(UiPainter& painter) {
    UiMesh mesh;
    const Vector2 lower = sprite ? sprite->TextureAt({0, 0}) : Vector2(), upper = sprite ? sprite->TextureAt({1, 1}) : Vector2();
    for (const Piece& piece : pieces) {
        const float edge = flutters ? std::cos(piece.turn * 2.3f * degreesToRadians) : 1;
        const float light = 0.7f + 0.3f * std::abs(edge), left = std::min(1.0f, (1 - piece.age / piece.life) / fading);
        const Colour tint = ShownColour(colour);
        const Colour shade{tint.r * piece.colour.r * light, tint.g * piece.colour.g * light, tint.b * piece.colour.b * light, tint.a * piece.colour.a * left};
        const Vector2 right = AxisValue(piece.turn) * (piece.size / 2);
        const Vector2 up = Vector2{-right.y, right.x} * (flatness * edge);
        const auto first = uint32_t(mesh.vertices.size());
        mesh.vertices.push_back({piece.place - right - up, lower, shade});
        mesh.vertices.push_back({piece.place - right + up, {lower.x, upper.y}, shade});
        mesh.vertices.push_back({piece.place + right + up, upper, shade});
        mesh.vertices.push_back({piece.place + right - up, {upper.x, lower.y}, shade});
        for (const uint32_t corner : {0u, 1u, 2u, 0u, 2u, 3u}) mesh.indices.push_back(first + corner);
    }
    painter.Add(mesh, sprite ? sprite->texture : nullptr);
}

} // namespace engine
