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

// Anything from `from` to `to`, by chance; authored as one number or as two. They may be the wrong way round.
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

// How particles come, move and look. All of it may be changed while they fly.
struct ParticleSettings {
    struct Burst {
        float time = 0; // s after the start of each round
        int minimum = 10, maximum = 10;
        int cycles = 1;        // 0: without end
        float interval = 0.1f; // s between them
        void Describe(Fields& fields);
    };
    struct Emission {
        bool isOn = true;
        float rate = 10;        // a second
        float ratePerMetre = 0; // while the object moves
        std::vector<Burst> bursts;
        void Describe(Fields& fields);
    };
    enum class Form { Point, Cone, Sphere, Disc, Box }; // cone and disc open along the object's forward direction
    struct Shape {
        Form form = Form::Cone;
        float angle = 15; // degrees, of the cone
        float radius = 0.2f;
        float hollow = 0; // 0: they come from all of it; 1: from the rim of a cone or disc, the skin of a sphere
        Vector3 position, scale{1, 1, 1};
        void Describe(Fields& fields);
    };
    struct Velocity {     // added over the whole life, m/s
        Vector3 linear;   // in the object's axes
        float radial = 0; // away from the object
        void Describe(Fields& fields);
    };

    float duration = 2; // s, of one round
    bool loops = true;
    float startDelay = 0;
    float simulationSpeed = 1;
    int maximum = 200; // alive at a time
    bool movesWithObject = false;

    FloatRange lifetime{1}, speed{2}, size{0.3f}, angle{0, 360}, spin{0}; // s, m/s, m, degrees, degrees a second
    std::vector<Colour> colours{Colour::White()};                         // one by chance
    float gravity = 0;                                                    // 1: falls as everything does
    float drag = 0;                                                       // share of the speed lost in a second
    float stretch = 0;                                                    // s of its way that a particle covers: sparks
    Emission emission;
    Shape shape;
    Velocity velocity;
    // Over the life, 0 to 1.
    Curve sizeOverLife, alphaOverLife;
    std::vector<Colour> colourOverLife; // evenly spread; multiplies the first colour
    Asset<Material> material;           // none: soft round ones

    void Describe(Fields& fields);
};
std::span<const EnumName> NamesOf(ParticleSettings::Form);

// Plays an effect at its object. `effect` names settings in a file; fields beside it replace single ones.
class ParticleEffect : public Component {
public:
    enum class StopAction { None, Deactivate, Destroy };

    ParticleSettings settings;
    bool playsWhenActivated = true;
    StopAction stopAction = StopAction::None; // of the object, when the last particle is gone
    bool isShown = true;                      // false: it goes on unseen
    Event<> stopped;

    void Describe(Fields& fields) override;
    void Activated() override;
    void Deactivated() override;

    void Play(bool withChildren = true);
    void Stop(bool withChildren = true); // those in the air live on
    void StopAndClear(bool withChildren = true);
    void Pause(bool withChildren = true);
    void Clear(bool withChildren = true);
    bool IsPlaying() const { return state != State::Stopped; } // until the last particle is gone
    bool IsEmitting() const { return state == State::Emitting && !isPaused; }
    int ParticleCount() const { return int(particles.size()); }
    void Emit(int count);

    void Advance(float seconds);
    static void AdvanceAll(float seconds);

    struct Particle {
        Vector3 position, velocity; // in the world, or in the object's axes when they move with it
        Colour colour;
        float size, angle, spin, age, lifetime;
    };
    const std::vector<Particle>& Particles() const { return particles; }

    std::unique_ptr<GpuResource> gpuResource;
    size_t rosterPlace = 0;
    static Roster<ParticleEffect> running;

private:
    enum class State { Stopped, Emitting, Ending };
    template <class Action> void ForChildren(bool withChildren, Action action);
    void PlayAll() { Play(); }
    void StopAll() { Stop(); }
    void SetEffect(const std::string& path);
    void EmitDue(float seconds);
    bool EmitOne(); // false: there are as many as there may be
    void Move(float seconds);
    void Finish();
    float Chance();
    float Pick(FloatRange range) { return range.from + (range.to - range.from) * Chance(); }

    std::string effect;
    std::vector<Particle> particles;
    State state = State::Stopped;
    bool isPaused = false;
    float time = 0; // s since the start, delay included
    float owed = 0; // particles
    Vector3 lastPosition;
    std::minstd_rand chance; // its own: what is only seen must not change what happens
};
std::span<const EnumName> NamesOf(ParticleEffect::StopAction);

} // namespace engine
