#pragma once
#include "engine/ui/Graphic.h"
#include "engine/ui/Sprite.h"

namespace engine {

// Particles that fly over the user interface, such as confetti, sparks and stars. The effect starts when the object is activated. When the last particle has
// disappeared, the object is deactivated. Give the object a canvas of its own, because its canvas is painted again in every frame.
class UiParticles : public Graphic {
public:
    UiParticles() { catchesPointer = false; }

    void Activated() override;
    void Frame() override;
    void Paint(UiPainter& painter) override;
    void Describe(Fields& fields) override;

private:
    struct Particle {
        Vector2 position, velocity;
        float age = 0, life = 0; // seconds
        float size = 0;
        float angle = 0, rotationSpeed = 0; // degrees, degrees per second
        Colour colour;
    };
    void EmitParticle();
    void MoveParticle(Particle& particle, float seconds) const;
    void AddToMesh(const Particle& particle, UiMesh& mesh) const;
    Colour ColourOf(const Particle& particle, float flip) const; // `flip` is 1 if the particle is seen from the front, 0 from the edge, and -1 from the back

    // Particles start at random points of the rectangle. A pair of numbers is a range from which each particle gets a random value. Lengths are in canvas
    // units.
    Asset<Sprite> sprite;                         // if not set, the particles are plain rectangles
    std::vector<Colour> colours{Colour::White()}; // each particle gets one of them
    float delay = 0;                              // seconds until the first particle appears
    int burst = 0;                                // number of particles that appear at once after the delay
    float rate = 0;                               // particles per second after the burst
    float emittingTime = 0;                       // seconds for which particles appear at this rate
    Vector2 life{1, 2};                           // seconds until a particle disappears
    Vector2 speed{300, 600};
    float direction = 90;  // degrees; 0 is right, 90 is up
    float spread = 360;    // degrees; directions differ from `direction` by up to half of this
    float gravity = 0;     // downward acceleration in units per second squared
    float drag = 0;        // fraction of its speed that a particle loses in one second
    Vector2 size{16, 24};  // width
    float flatness = 1;    // height divided by width
    Vector2 turning{0, 0}; // rotation speed in degrees per second
    bool flutters = false; // if true, the particles also flip over like falling paper

    std::vector<Particle> particles;
    float secondsSinceDelay = 0; // negative during the delay
    float pendingParticles = 0;  // number of particles that are due, including a fraction of the next one
};

} // namespace engine
