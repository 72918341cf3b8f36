/*
 * Simulates particle effects on the CPU: it creates particles over time, by distance moved and in
 * bursts, then moves them until their lifetime is over. AdvanceAll calls Advance for the running
 * effects, which first moves the existing particles, then emits new ones, then checks for the end.
 * An effect goes from Stopped to Emitting, then to Ending while its last particles fly, and back
 * to Stopped, when EndEffect raises `stopped` and applies the stop action. Positions are in world
 * space or relative to the object, depending on `movesWithObject`, and the emitting and the moving
 * code must agree on that.
 */
#include "engine/render/ParticleEffect.h"

#include <algorithm>
#include <cmath>

namespace engine {

Roster<ParticleEffect> ParticleEffect::running;
static const RegisterComponent<ParticleEffect> registration("ParticleEffect");
static constexpr float gravityAcceleration = 9.81f; // m/s²
static constexpr float burstTolerance = 1e-4f;      // seconds; a burst that is due exactly at the end of a frame belongs to that frame

// ---- settings ----

void FieldCodec<FloatRange>::Read(const Value& value, FloatRange& target, FieldReader& reader) {
    // Null leaves the target as it is, so a default value or a value from a settings file stays.
    if (value.IsNull()) return;
    if (value.IsList() && value.Size() == 2) target = {value[0].ToFloat(), value[1].ToFloat()};
    else if (value.AsNumber()) target = value.ToFloat();
    else reader.FailWithExpectedType(value, "one or two numbers");
}

Value FieldCodec<FloatRange>::Write(const FloatRange& source) {
    if (source.from == source.to) return source.from;
    return Value::List{source.from, source.to};
}

std::span<const EnumName> NamesOf(ParticleSettings::Form) {
    using enum ParticleSettings::Form;
    // The array must be static, because the returned span only points to it.
    static constexpr EnumName names[] = {{int(Point), "point"}, {int(Cone), "cone"}, {int(Sphere), "sphere"},
                                         {int(Dome), "dome"},   {int(Disc), "disc"}, {int(Box), "box"}};
    return names;
}

std::span<const EnumName> NamesOf(ParticleEffect::StopAction) {
    using enum ParticleEffect::StopAction;
    static constexpr EnumName names[] = {{int(None), "none"}, {int(Deactivate), "deactivate"}, {int(Destroy), "destroy"}};
    return names;
}

void ParticleSettings::Burst::Describe(Fields& fields) { fields("time", time)("minimum", minimum)("maximum", maximum)("cycles", cycles)("interval", interval); }
void ParticleSettings::Emission::Describe(Fields& fields) { fields("isOn", isOn)("rate", rate)("ratePerMetre", ratePerMetre)("bursts", bursts); }
void ParticleSettings::Shape::Describe(Fields& fields) {
    fields("form", form)("angle", angle)("radius", radius)("hollow", hollow)("position", position)("scale", scale);
}
void ParticleSettings::Velocity::Describe(Fields& fields) { fields("linear", linear)("radial", radial); }

void ParticleSettings::Describe(Fields& fields) {
    fields("duration", duration)("loops", loops)("startDelay", startDelay)("simulationSpeed", simulationSpeed)("maximum", maximum);
    fields("movesWithObject", movesWithObject)("lifetime", lifetime)("speed", speed)("size", size)("angle", angle)("spin", spin);
    fields("colours", colours)("gravity", gravity)("drag", drag)("stretch", stretch);
    fields("emission", emission)("shape", shape)("velocity", velocity);
    fields("sizeOverLife", sizeOverLife)("alphaOverLife", alphaOverLife)("colourOverLife", colourOverLife)("material", material);
}

void ParticleEffect::Describe(Fields& fields) {
    Component::Describe(fields);
    fields.Property(
        "effect", [this] { return effect; }, [this](const std::string& path) { LoadSettings(path); });
    // These fields must come after `effect`: LoadSettings replaces the whole struct and would wipe
    // out single settings that were read before it.
    settings.Describe(fields);
    fields("playsWhenActivated", playsWhenActivated)("stopAction", stopAction)("stopped", stopped);
    fields.Operation("Play", &ParticleEffect::PlayWithChildren, this).Operation("Stop", &ParticleEffect::StopWithChildren, this);
}

void ParticleEffect::LoadSettings(const std::string& path) {
    effect = path;
    if (path.empty()) return;
    // The settings are copied, so changing them later doesn't change the loaded asset. If loading
    // fails, the current settings stay.
    if (const auto loaded = DataAsset<ParticleSettings>::Load(path)) settings = *loaded;
}

// ---- playing ----

void ParticleEffect::Activated() {
    running.Add(*this);
    // The sequence starts afresh with each activation, and effects with different IDs don't all
    // emit the same pattern.
    randomGenerator.seed(unsigned(InstanceId()) + 1);
    if (playsWhenActivated) PlayThisEffect();
}

void ParticleEffect::Deactivated() {
    running.Remove(*this);
    gpuResource.reset();
    particles.clear();
    // The effect is cut off here without EndEffect, so neither the `stopped` event nor the stop
    // action follows.
    state = State::Stopped;
}

std::vector<ParticleEffect*> ParticleEffect::ChildEffects() const {
    std::vector<ParticleEffect*> effects = object.GetAllInChildren<ParticleEffect>();
    // The callers handle this effect themselves, after its children.
    std::erase(effects, this);
    return effects;
}

void ParticleEffect::Play(bool withChildren) {
    if (withChildren)
        for (ParticleEffect* child : ChildEffects()) child->PlayThisEffect();
    PlayThisEffect();
}

void ParticleEffect::PlayThisEffect() {
    const bool continuesAfterPause = isPaused && state != State::Stopped;
    isPaused = false;
    // A paused effect goes on where it was, even if it was already ending. An effect that is
    // ending without a pause starts again from time 0, and its old particles fly on.
    if (continuesAfterPause || state == State::Emitting) return;
    state = State::Emitting;
    time = 0;
    pendingParticles = 0;
    // Without this, the distance that the object moved while the effect was stopped would count
    // for `ratePerMetre`.
    lastPosition = transform.Position();
}

void ParticleEffect::Stop(bool withChildren) {
    if (withChildren)
        for (ParticleEffect* child : ChildEffects()) child->StopThisEffect();
    StopThisEffect();
}

void ParticleEffect::StopThisEffect() {
    // A paused effect must run on after Stop. Otherwise its particles would never age, and it
    // would never end.
    isPaused = false;
    if (state == State::Emitting) state = State::Ending;
}

void ParticleEffect::StopAndClear(bool withChildren) {
    Stop(withChildren);
    // Clearing leaves the state at Ending. The next Advance finds no particles and ends the
    // effect, so `stopped` is raised then and not here.
    Clear(withChildren);
}

void ParticleEffect::Pause(bool withChildren) {
    if (withChildren)
        for (ParticleEffect* child : ChildEffects()) child->PauseThisEffect();
    PauseThisEffect();
}

void ParticleEffect::PauseThisEffect() { isPaused = state != State::Stopped; }

void ParticleEffect::Clear(bool withChildren) {
    if (withChildren)
        for (ParticleEffect* child : ChildEffects()) child->particles.clear();
    particles.clear();
}

void ParticleEffect::AdvanceAll(float seconds) {
    // When an effect ends, its listeners may destroy other effects of this list.
    const std::vector<Ref<ParticleEffect>> effects(running.All().begin(), running.All().end());
    // Effects that a listener activates during this loop aren't in the copied list. They advance
    // from the next call on.
    for (const Ref<ParticleEffect>& effect : effects)
        if (effect && effect->IsRunning()) effect->Advance(seconds);
}

void ParticleEffect::Advance(float seconds) {
    if (state == State::Stopped || isPaused) return;
    const float effectSeconds = seconds * std::max(settings.simulationSpeed, 0.0f);
    // Moving comes before emitting, so new particles are seen at their start point with age 0 and
    // aren't moved in the frame of their birth.
    MoveParticles(effectSeconds);
    if (state == State::Emitting) EmitDueParticles(effectSeconds);
    if (state == State::Ending && particles.empty()) EndEffect();
}

void ParticleEffect::EndEffect() {
    // The state must change before the event. If a listener calls Play, the state becomes
    // Emitting, and the check below then skips the stop action.
    state = State::Stopped;
    const Ref<ParticleEffect> self = this;
    stopped.Raise();
    // A listener may have destroyed this effect or started it again.
    if (!self || state != State::Stopped) return;
    if (stopAction == StopAction::Deactivate) object.SetActive(false);
    if (stopAction == StopAction::Destroy) World::Destroy(&object);
}

// ---- emitting particles ----

float ParticleEffect::RandomFraction() {
    constexpr auto lowest = std::minstd_rand::min(), highest = std::minstd_rand::max();
    // Both limits can occur, so the result may be exactly 1. Code that turns it into an index has
    // to allow for that.
    return float(randomGenerator() - lowest) / float(highest - lowest);
}

void ParticleEffect::EmitDueParticles(float seconds) {
    // Seconds since the end of the start delay. The times are negative during the delay.
    const float previousTime = time - settings.startDelay;
    time += seconds;
    const float currentTime = time - settings.startDelay;

    const Vector3 position = transform.Position();
    const Vector3 toPreviousPosition = lastPosition - position;
    // Updated during the delay as well. Otherwise the whole way since the start would count as one
    // step when the delay ends.
    lastPosition = position;
    if (currentTime < 0) return;

    const float duration = std::max(settings.duration, 0.01f);
    const bool isLastFrame = !settings.loops && currentTime >= duration;
    if (settings.emission.isOn) {
        // Only the part of the frame after the delay counts. Example: with a delay of 1 s and a
        // frame from 0.95 s to 1.05 s, the times are -0.05 and 0.05, so 0.05 s of emission remain.
        const float emissionStart = std::max(previousTime, 0.0f);
        const float emissionEnd = isLastFrame ? duration : currentTime;
        EmitContinuously(std::max(emissionEnd - emissionStart, 0.0f), toPreviousPosition);
        EmitBursts(previousTime, emissionEnd);
    }
    // This comes after the emission, so the last frame still emits its share up to `duration`.
    // Advance then sees the new state in the same frame.
    if (isLastFrame) state = State::Ending;
}

void ParticleEffect::EmitContinuously(float seconds, Vector3 toPreviousPosition) {
    const ParticleSettings::Emission& emission = settings.emission;
    const float distance = toPreviousPosition.Length();
    // Fractions add up over the frames. Example: a rate of 10 and frames of 0.05 s add 0.5 each
    // time, so about every second frame emits a particle.
    pendingParticles += std::max(emission.rate, 0.0f) * seconds + std::max(emission.ratePerMetre, 0.0f) * distance;
    // Limits the loop below after a slow frame or a long jump. With 5 particles per metre, a jump
    // of 1000 m would ask for 5000 particles; with a maximum of 200, 201 are left.
    pendingParticles = std::min(pendingParticles, float(std::max(settings.maximum, 0)) + 1);

    // Spread the particles between the object's previous and its current position. If the distance is long, the object was probably placed
    // somewhere else, and there must be no trail to its new position.
    constexpr float maxDistance = 10; // metres
    // Particles that move with the object have local positions, so an offset in world space must
    // not be added to them.
    const bool isSpreadOut = !settings.movesWithObject && distance < maxDistance;
    while (pendingParticles >= 1) {
        const bool isAdded = AddParticle();
        if (isAdded && isSpreadOut) particles.back().position += toPreviousPosition * RandomFraction();
        // Counted down even if the particle was refused. A full effect drops particles instead of
        // saving them up for later.
        --pendingParticles;
    }
}

// Returns how often a burst is due between two times. Both are seconds since the start of the same loop.
static int CountRepetitions(const ParticleSettings::Burst& burst, float startTime, float endTime) {
    // Counts the repetitions from the start of the loop up to a time. Example: with time 0.5,
    // interval 0.25 and 3 cycles, 0.8 s gives int(1.2) + 1 = 2, and 2 s gives 7, cut to 3. The
    // limit of 1e6 keeps the conversion to int in range for tiny intervals. Without a positive
    // interval, the burst happens once.
    const auto countBefore = [&burst](float loopTime) {
        if (loopTime <= burst.time) return 0;
        const int count = burst.interval > 0 ? int(std::min((loopTime - burst.time) / burst.interval, 1e6f)) + 1 : 1;
        return burst.cycles > 0 ? std::min(count, burst.cycles) : count;
    };
    return countBefore(endTime) - countBefore(startTime);
}

// Emits the bursts between two times in seconds. The first frame includes the bursts at 0 s.
void ParticleEffect::EmitBursts(float previousTime, float currentTime) {
    const float duration = std::max(settings.duration, 0.01f);
    // At -1, countBefore returns 0 for a burst at 0 s, so that burst still lies ahead. Later
    // frames start with the tolerance that the previous frame added to its end, so the two periods
    // meet without overlapping.
    const float startTime = previousTime <= 0 ? -1 : previousTime + burstTolerance;
    const int firstLoop = int(std::max(startTime, 0.0f) / duration);
    // `time` isn't reset when a loop ends, so the loop is worked out from it. Example: with a
    // duration of 2 s, a frame from 1.9 s to 2.1 s covers loops 0 and 1: the end of the first, and
    // the bursts up to 0.1 s in the second.
    const int lastLoop = settings.loops ? int(currentTime / duration) : 0;
    for (const ParticleSettings::Burst& burst : settings.emission.bursts)
        // If several loops have passed since the last frame, only emit the bursts of the last two.
        for (int loop = std::max(firstLoop, lastLoop - 1); loop <= lastLoop; ++loop) {
            const float loopStart = float(loop) * duration;
            // Repetitions stop at the end of their loop, even if more cycles are left.
            const float endTimeInLoop = std::min(currentTime - loopStart, duration) + burstTolerance;
            EmitBurst(burst, CountRepetitions(burst, startTime - loopStart, endTimeInLoop));
        }
}

void ParticleEffect::EmitBurst(const ParticleSettings::Burst& burst, int repetitions) {
    constexpr int maxRepetitions = 100; // keeps a slow frame from emitting thousands of bursts
    const FloatRange particleCount(float(burst.minimum), float(burst.maximum));
    // Each repetition draws its own number of particles. Emit cuts it off when the maximum is
    // reached.
    for (int i = 0; i < std::min(repetitions, maxRepetitions); ++i) Emit(int(std::lround(RandomIn(particleCount))));
}

void ParticleEffect::Emit(int count) {
    // Start the simulation if the effect is stopped. Otherwise, the new particles would never move or disappear.
    if (state == State::Stopped && IsRunning()) state = State::Ending;
    for (int i = 0; i < count && int(particles.size()) < settings.maximum; ++i) AddParticle();
}

Vector3 ParticleEffect::RandomPointInUnitSphere() {
    Vector3 point;
    do {
        // Points of the cube that lie outside the ball are drawn again; about half of them pass.
        // Scaling them into the ball instead would favour the directions of the cube's corners.
        point = {RandomFraction() * 2 - 1, RandomFraction() * 2 - 1, RandomFraction() * 2 - 1};
    } while (point.LengthSquared() > 1);
    return point;
}

// Moves a point of a disc or sphere outwards, so that the middle stays empty. The radius of the whole shape is 1.
static Vector3 MovedOutOfHollow(Vector3 point, float hollow) {
    const float length = point.Length();
    const float emptyRadius = Clamp01(hollow);
    if (length <= 0) return point;
    // Maps lengths from 0 to 1 onto the range from `emptyRadius` to 1. Example: with a hollow of
    // 0.5, a length of 0.2 becomes 0.5 + 0.2 * 0.5 = 0.6, and 1 stays 1. The centre has no
    // direction to move in, so it was returned above.
    return point * ((emptyRadius + length * (1 - emptyRadius)) / length);
}

ParticleEffect::StartPoint ParticleEffect::RandomStartPoint() {
    const ParticleSettings::Shape& shape = settings.shape;
    Vector3 position; // within a shape of radius 1
    Vector3 direction = Vector3::Forward();
    using enum ParticleSettings::Form;
    switch (shape.form) {
    case Point: direction = RandomPointInUnitSphere().Normalized(); break;
    case Sphere:
    case Dome:
        position = MovedOutOfHollow(RandomPointInUnitSphere(), shape.hollow);
        if (shape.form == Dome) position.y = std::abs(position.y);
        direction = position.Normalized();
        break;
    case Box: position = Vector3{RandomFraction() * 2 - 1, RandomFraction() * 2 - 1, RandomFraction() * 2 - 1}; break;
    case Cone:
    case Disc:
        position = RandomPointInUnitSphere();
        // Flatten before making the hollow, because the length must be measured within the disc.
        // Flattened points of a ball lie more densely near the middle than at the rim.
        position.z = 0;
        position = MovedOutOfHollow(position, shape.hollow);
        if (shape.form == Cone) {
            // The direction tilts more towards the rim, where it reaches `angle`. Example: at 45°,
            // the factor is 1, so a point halfway out flies at about 27°. The limit of 89° avoids
            // the huge values of the tangent near 90°.
            const float outwardSpeed = std::tan(Clamp(shape.angle, 0.0f, 89.0f) * degreesToRadians);
            direction = (Vector3::Forward() + position * outwardSpeed).Normalized();
        }
        break;
    }
    // The scale changes only the start position. The direction was found in the unscaled shape.
    return {shape.position + position * shape.radius * shape.scale, direction};
}

bool ParticleEffect::AddParticle() {
    if (int(particles.size()) >= settings.maximum) return false;
    const StartPoint start = RandomStartPoint();
    Particle particle;
    particle.position = start.position;
    particle.velocity = start.direction * RandomIn(settings.speed);
    // World particles are converted once, at their start, so later movements of the object don't
    // carry them along.
    if (!settings.movesWithObject) {
        particle.position = transform.ToWorldPoint(particle.position);
        particle.velocity = transform.ToWorldDirection(particle.velocity);
    }
    particle.colour = Colour::White();
    if (!settings.colours.empty()) {
        const size_t colourIndex = size_t(RandomFraction() * float(settings.colours.size()));
        // A random fraction of exactly 1 would give an index past the end: with 3 colours, 3 is
        // cut to 2.
        particle.colour = settings.colours[std::min(colourIndex, settings.colours.size() - 1)];
    }
    particle.size = RandomIn(settings.size);
    particle.angle = RandomIn(settings.angle);
    particle.spin = RandomIn(settings.spin);
    particle.age = 0;
    particle.lifetime = std::max(RandomIn(settings.lifetime), 0.01f);
    particles.push_back(particle);
    return true;
}

// ---- moving particles ----

void ParticleEffect::MoveParticles(float seconds) {
    for (Particle& particle : particles) particle.age += seconds;
    std::erase_if(particles, [](const Particle& particle) { return particle.age >= particle.lifetime; });

    // The particles are relative to the object if they move with it. Otherwise, they are in world space.
    const bool isLocal = settings.movesWithObject;
    const Quaternion worldToParticles = isLocal ? transform.Rotation().Inverse() : Quaternion{};
    // Gravity points down in the world, so it is turned into the object's axes for local
    // particles. If the object is upside down, local particles accelerate along their positive y
    // axis.
    const Vector3 velocityFromGravity = worldToParticles * Vector3{0, -gravityAcceleration * settings.gravity, 0} * seconds;
    const Vector3 addedVelocity = isLocal ? settings.velocity.linear : transform.ToWorldDirection(settings.velocity.linear);
    const Vector3 centre = isLocal ? Vector3{} : transform.Position();
    // The exponential makes drag independent of the frame rate: two frames of 0.05 s slow a
    // particle as much as one of 0.1 s.
    const float dragFactor = std::exp(-std::max(settings.drag, 0.0f) * seconds);
    for (Particle& particle : particles) {
        particle.velocity = particle.velocity * dragFactor + velocityFromGravity;
        // The linear and radial velocities are added to a temporary sum. Stored in the particle,
        // they would grow with each frame and be slowed by drag.
        Vector3 totalVelocity = particle.velocity + addedVelocity;
        if (settings.velocity.radial != 0) totalVelocity += (particle.position - centre).Normalized() * settings.velocity.radial;
        particle.position += totalVelocity * seconds;
        particle.angle += particle.spin * seconds;
    }
}

} // namespace engine
