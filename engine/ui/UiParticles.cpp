/*
 * Simulates particles and draws them as one mesh of quads. Activation empties the list and sets
 * the clock to minus the delay. Each frame then ages and moves the living particles and drops the
 * expired ones; once the delay is over, it also emits those that are due and marks the graphic as
 * changed. Painting only reads the state that the last frame left behind. When emission has ended
 * and the list is empty, the object deactivates itself, and activating it again restarts the
 * effect.
 */
#include "engine/ui/UiParticles.h"

#include "engine/math/Random.h"
#include "engine/time/Time.h"

#include <algorithm>
#include <cmath>

namespace engine {

static const RegisterComponent<UiParticles> uiParticles("UiParticles");

static float RandomIn(Vector2 range) { return Random::Range(range.x, range.y); }
static Vector2 DirectionOf(float degrees) { return {std::cos(degrees * degreesToRadians), std::sin(degrees * degreesToRadians)}; }

void UiParticles::Describe(Fields& fields) {
    Graphic::Describe(fields);
    fields("sprite", sprite)("colours", colours)("delay", delay)("burst", burst)("rate", rate)("emittingTime", emittingTime);
    fields("life", life)("speed", speed)("direction", direction)("spread", spread)("gravity", gravity)("drag", drag);
    fields("size", size)("flatness", flatness)("turning", turning)("flutters", flutters);
}

void UiParticles::Activated() {
    Graphic::Activated();
    particles.clear();
    secondsSinceDelay = -delay;
    // The burst waits here as particles that are due, and Frame emits them in its first pass after
    // the delay.
    pendingParticles = float(burst);
}

void UiParticles::EmitParticle() {
    const Rect area = GetUiRect().LocalRect();
    const float heading = direction + Random::Range(-spread / 2, spread / 2);
    Particle particle;
    particle.position.x = area.x + area.width * Random::Fraction();
    particle.position.y = area.y + area.height * Random::Fraction();
    particle.velocity = DirectionOf(heading) * RandomIn(speed);
    particle.life = RandomIn(life);
    particle.size = RandomIn(size);
    // Without turning, the angle stays 0, so that the sprites of such an effect are all upright.
    const bool rotates = turning != Vector2();
    if (rotates) particle.angle = Random::Range(0.0f, 360.0f);
    particle.rotationSpeed = RandomIn(turning);
    if (!colours.empty()) particle.colour = colours[size_t(Random::Range(0, int(colours.size())))];
    particles.push_back(particle);
}

void UiParticles::MoveParticle(Particle& particle, float seconds) const {
    // The power makes the loss independent of the frame rate: with a drag of 0.5, two steps of
    // half a second leave the same half of the speed as one step of a second. The base is kept
    // from going negative, because a fractional power of a negative number is not a number.
    const float dragFactor = std::pow(std::max(0.0f, 1 - drag), seconds);
    particle.age += seconds;
    particle.velocity = particle.velocity * dragFactor + Vector2{0, -gravity * seconds};
    particle.position = particle.position + particle.velocity * seconds;
    particle.angle += particle.rotationSpeed * seconds;
}

void UiParticles::Frame() {
    const float seconds = Time::RealDelta();
    for (Particle& particle : particles) MoveParticle(particle, seconds);
    std::erase_if(particles, [](const Particle& particle) { return particle.age >= particle.life; });

    secondsSinceDelay += seconds;
    const bool isDelayed = secondsSinceDelay < 0;
    // Returning here also skips the deactivation below, which would otherwise end the effect
    // during the delay, while the list is still empty.
    if (isDelayed) return;
    const bool isEmitting = secondsSinceDelay < emittingTime;
    if (isEmitting) pendingParticles += seconds * rate;
    // The fraction is carried over to the next frame. At a rate of 50 and 0.03 seconds per frame,
    // 1.5 particles are due: one is emitted and 0.5 remains.
    for (; pendingParticles >= 1; --pendingParticles) EmitParticle();
    MarkChanged();
    // An empty list isn't enough, because at a low rate all particles can disappear before the
    // next one is due.
    if (particles.empty() && !isEmitting) object.SetActive(false);
}

void UiParticles::Paint(UiPainter& painter) {
    UiMesh mesh;
    for (const Particle& particle : particles) AddToMesh(particle, mesh);
    painter.Add(mesh, sprite ? sprite->texture : nullptr);
}

Colour UiParticles::ColourOf(const Particle& particle, float flip) const {
    constexpr float brightnessFromEdge = 0.7f;
    const float brightness = brightnessFromEdge + (1 - brightnessFromEdge) * std::abs(flip);
    constexpr float fadingPart = 0.3f; // a particle fades out during this last part of its life
    // With a life of 2 seconds, a particle aged 1.7 has 0.15 of its life left, which gives an
    // opacity of 0.5. Before the last 0.3 the quotient exceeds 1 and is capped.
    const float opacity = std::min(1.0f, (1 - particle.age / particle.life) / fadingPart);
    const Colour tint = Tinted(colour);
    return {tint.r * particle.colour.r * brightness, tint.g * particle.colour.g * brightness, tint.b * particle.colour.b * brightness,
            tint.a * particle.colour.a * opacity};
}

void UiParticles::AddToMesh(const Particle& particle, UiMesh& mesh) const {
    constexpr float flipsPerRotation = 2.3f; // a fluttering particle flips over while it rotates
    const float flip = flutters ? std::cos(particle.angle * flipsPerRotation * degreesToRadians) : 1;
    const Colour vertexColour = ColourOf(particle, flip);
    const Vector2 halfWidth = DirectionOf(particle.angle) * (particle.size / 2);
    // This is the half width turned by a quarter to the left. When the flip goes below 0, the
    // vector points the other way, so that the sprite appears mirrored as if seen from behind.
    const Vector2 halfHeight = Vector2{-halfWidth.y, halfWidth.x} * (flatness * flip);
    const Vector2 uvLowerLeft = sprite ? sprite->UvAt({0, 0}) : Vector2(), uvUpperRight = sprite ? sprite->UvAt({1, 1}) : Vector2();
    const auto firstIndex = uint32_t(mesh.vertices.size());
    mesh.vertices.push_back({particle.position - halfWidth - halfHeight, uvLowerLeft, vertexColour});
    mesh.vertices.push_back({particle.position - halfWidth + halfHeight, {uvLowerLeft.x, uvUpperRight.y}, vertexColour});
    mesh.vertices.push_back({particle.position + halfWidth + halfHeight, uvUpperRight, vertexColour});
    mesh.vertices.push_back({particle.position + halfWidth - halfHeight, {uvUpperRight.x, uvLowerLeft.y}, vertexColour});
    for (const uint32_t corner : {0u, 1u, 2u, 0u, 2u, 3u}) mesh.indices.push_back(firstIndex + corner);
}

} // namespace engine
