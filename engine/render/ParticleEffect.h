#pragma once
#include "engine/content/Assets.h"
#include "engine/math/Scalar.h"
#include "engine/object/Event.h"
#include "engine/object/World.h"
#include "engine/render/Material.h"
#include "engine/render/Roster.h"

#include <random>
#include <vector>

namespace engine {

// Limits for a random number. In templates, this is a list of two numbers, or a single number if the value isn't random. `from` may be the
// larger number.
struct FloatRange {
    float from = 0, to = 0;
    constexpr FloatRange() = default;
    constexpr FloatRange(float both) : from(both), to(both) {}
    constexpr FloatRange(float from, float to) : from(from), to(to) {}
};
template <> struct FieldCodec<FloatRange> {
    static void Read(const Value& value, FloatRange& target, FieldReader& reader);
    static Value Write(const FloatRange& source);
};

// The settings of a particle effect. All of them can be changed while the effect plays.
struct ParticleSettings {
    // Emits several particles at once.
    struct Burst {
        float time = 0;                 // seconds since the start of the effect, or of the current loop
        int minimum = 10, maximum = 10; // number of particles
        int cycles = 1;                 // how often the burst happens in each loop; 0: until the loop ends
        float interval = 0.1f;          // seconds between repetitions
        void Describe(Fields& fields);
    };
    struct Emission {
        bool isOn = true;
        float rate = 10;        // particles per second
        float ratePerMetre = 0; // additional particles for each metre that the object moves
        std::vector<Burst> bursts;
        void Describe(Fields& fields);
    };
    // Where particles start, and in which direction they fly.
    enum class Form {
        Point,  // from a single point in all directions
        Cone,   // from a disc, forwards and outwards
        Sphere, // from inside a ball, outwards
        Dome,   // from inside the upper half of a ball, outwards
        Disc,   // from a disc, forwards
        Box,    // from inside a box, forwards
    };
    struct Shape {
        Form form = Form::Cone;
        float angle = 15;    // opening angle of a cone in degrees, from its axis
        float radius = 0.2f; // metres; half the edge length of a box
        // Part of the radius where no particles start, from 0 to 1. With 1, they all start at the rim of a disc or on the surface of a sphere. Not used
        // for boxes.
        float hollow = 0;
        Vector3 position; // centre, relative to the object
        Vector3 scale{1, 1, 1};
        void Describe(Fields& fields);
    };
    // A constant velocity that is added to each particle's own velocity.
    struct Velocity {
        Vector3 linear;   // m/s, in the object's axes
        float radial = 0; // m/s, away from the object
        void Describe(Fields& fields);
    };

    float duration = 2; // seconds; length of the effect, or of each loop
    bool loops = true;
    float startDelay = 0; // seconds
    float simulationSpeed = 1;
    int maximum = 200;            // maximum number of particles at the same time
    bool movesWithObject = false; // true: particles that are already flying follow the object

    // Start values. Each particle gets a random value from the range.
    FloatRange lifetime{1};                       // seconds
    FloatRange speed{2};                          // m/s
    FloatRange size{0.3f};                        // metres
    FloatRange angle{0, 360};                     // degrees
    FloatRange spin{0};                           // degrees per second
    std::vector<Colour> colours{Colour::White()}; // each particle gets one of these colours at random

    float gravity = 0; // 1: particles fall like normal objects
    float drag = 0;    // slows particles down; 1 takes away about two thirds of the speed per second
    // Draws particles as streaks, for example sparks. A streak is about as long as the distance that the particle flies in this many seconds.
    float stretch = 0; // 0: no streaks
    Emission emission;
    Shape shape;
    Velocity velocity;

    // Factors for the size, alpha and colour of a particle. They depend on its age, from 0 at the start to 1 at the end of its life.
    Curve sizeOverLife, alphaOverLife;
    std::vector<Colour> colourOverLife; // evenly spaced over the life

    Asset<Material> material; // null: round spots with soft edges

    void Describe(Fields& fields);
};
std::span<const EnumName> NamesOf(ParticleSettings::Form);

// Plays a particle effect at the position of its object. In templates, the field `effect` is the path of a file with settings. Other fields of
// the component then replace single settings from that file.
class ParticleEffect : public Component {
public:
    enum class StopAction { None, Deactivate, Destroy };

    ParticleSettings settings;
    bool playsWhenActivated = true;
    StopAction stopAction = StopAction::None; // what happens to the object when the effect has ended
    bool isShown = true;                      // false: the particles are simulated, but not drawn
    Event<> stopped;                          // raised when the effect has ended and its last particle has disappeared

    void Describe(Fields& fields) override;
    void Activated() override;
    void Deactivated() override;

    // By default, these functions also apply to all effects on child objects.
    void Play(bool withChildren = true); // starts the effect, or continues it after a pause
    void Stop(bool withChildren = true); // emits no more particles; existing ones stay until the end of their life
    void StopAndClear(bool withChildren = true);
    void Pause(bool withChildren = true);
    void Clear(bool withChildren = true); // removes all particles

    bool IsPlaying() const { return state != State::Stopped; } // also returns true during a pause, and until the last particle has disappeared
    bool IsEmitting() const { return state == State::Emitting && !isPaused; }
    int ParticleCount() const { return int(particles.size()); }
    void Emit(int count); // emits particles immediately, even if the effect isn't playing

    void Advance(float seconds);
    static void AdvanceAll(float seconds);

    struct Particle {
        Vector3 position, velocity; // in the world, or relative to the object if `movesWithObject` is true
        Colour colour;
        float size;     // metres
        float angle;    // degrees
        float spin;     // degrees per second
        float age;      // seconds
        float lifetime; // seconds
    };
    const std::vector<Particle>& Particles() const { return particles; }

    std::unique_ptr<GpuResource> gpuResource;
    size_t rosterIndex = 0;
    static Roster<ParticleEffect> running;

private:
    // Ending: emits no more particles, but some still exist.
    enum class State { Stopped, Emitting, Ending };

    // These functions don't affect the effects on child objects.
    void PlayThisEffect();
    void StopThisEffect();
    void PauseThisEffect();
    std::vector<ParticleEffect*> ChildEffects() const;

    // Operations for templates.
    void PlayWithChildren() { Play(); }
    void StopWithChildren() { Stop(); }

    void LoadSettings(const std::string& path);
    void EmitDueParticles(float seconds);
    void EmitContinuously(float seconds, Vector3 toPreviousPosition);
    void EmitBursts(float previousTime, float currentTime);
    void EmitBurst(const ParticleSettings::Burst& burst, int repetitions);
    bool AddParticle(); // returns false if the maximum number of particles exists already
    void MoveParticles(float seconds);
    void EndEffect();

    struct StartPoint {
        Vector3 position, direction; // relative to the object
    };
    StartPoint RandomStartPoint();
    Vector3 RandomPointInUnitSphere();
    float RandomFraction(); // returns a number from 0 to 1
    float RandomIn(FloatRange range) { return range.from + (range.to - range.from) * RandomFraction(); }

    std::string effect; // path of the settings file
    std::vector<Particle> particles;
    State state = State::Stopped;
    bool isPaused = false;
    float time = 0;             // seconds since the start, including the start delay
    float pendingParticles = 0; // number of particles to emit; the fraction is carried over to the next frame
    Vector3 lastPosition;
    // Effects don't use the game's random numbers. Otherwise, drawing an effect would change what happens in the game.
    std::minstd_rand randomGenerator;
};
std::span<const EnumName> NamesOf(ParticleEffect::StopAction);

} // namespace engine
