#include "engine/render/ParticleEffect.h"

#include <algorithm>
#include <cmath>

namespace engine {

Roster<ParticleEffect> ParticleEffect::running;
static const RegisterComponent<ParticleEffect> registration("ParticleEffect");
static constexpr float fallAcceleration = 9.81f;

// ---- settings ----

void FieldCodec<FloatRange>::Read(const Value& value, FloatRange& target, FieldReader& reader) {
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
    static constexpr EnumName names[] = {{int(Point), "point"}, {int(Cone), "cone"}, {int(Sphere), "sphere"}, {int(Disc), "disc"}, {int(Box), "box"}};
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
        "effect", [this] { return effect; }, [this](const std::string& path) { SetEffect(path); });
    settings.Describe(fields);
    fields("playsWhenActivated", playsWhenActivated)("stopAction", stopAction)("stopped", stopped);
    fields.Operation("Play", &ParticleEffect::PlayAll, this).Operation("Stop", &ParticleEffect::StopAll, this);
}

void ParticleEffect::SetEffect(const std::string& path) {
    effect = path;
    if (path.empty()) return;
    if (const auto loaded = DataAsset<ParticleSettings>::Load(path)) settings = *loaded;
}

// ---- playing ----

void ParticleEffect::Activated() {
    running.Add(*this);
    chance.seed(unsigned(InstanceId()) + 1);
    if (playsWhenActivated) Play(false);
}

void ParticleEffect::Deactivated() {
    running.Remove(*this);
    gpuResource.reset();
    particles.clear();
    state = State::Stopped;
}

template <class Action> void ParticleEffect::ForChildren(bool withChildren, Action action) {
    if (!withChildren) return;
    for (ParticleEffect* effect : object.GetAllInChildren<ParticleEffect>())
        if (effect != this) action(*effect);
}

void ParticleEffect::Play(bool withChildren) {
    ForChildren(withChildren, [](ParticleEffect& child) { child.Play(false); });
    const bool goesOn = isPaused && state != State::Stopped;
    isPaused = false;
    if (goesOn || state == State::Emitting) return;
    state = State::Emitting;
    time = owed = 0;
    lastPosition = transform.Position();
}

void ParticleEffect::Stop(bool withChildren) {
    ForChildren(withChildren, [](ParticleEffect& child) { child.Stop(false); });
    isPaused = false;
    if (state == State::Emitting) state = State::Ending;
}

void ParticleEffect::StopAndClear(bool withChildren) {
    Stop(withChildren);
    Clear(withChildren);
}

void ParticleEffect::Pause(bool withChildren) {
    ForChildren(withChildren, [](ParticleEffect& child) { child.Pause(false); });
    isPaused = state != State::Stopped;
}

void ParticleEffect::Clear(bool withChildren) {
    ForChildren(withChildren, [](ParticleEffect& child) { child.Clear(false); });
    particles.clear();
}

void ParticleEffect::AdvanceAll(float seconds) {
    // By reference: the end of one may destroy others.
    std::vector<Ref<ParticleEffect>> effects(running.All().begin(), running.All().end());
    for (const Ref<ParticleEffect>& effect : effects)
        if (effect && effect->IsRunning()) effect->Advance(seconds);
}

void ParticleEffect::Advance(float seconds) {
    if (state == State::Stopped || isPaused) return;
    seconds *= std::max(settings.simulationSpeed, 0.0f);
    Move(seconds);
    if (state == State::Emitting) EmitDue(seconds);
    if (state == State::Ending && particles.empty()) Finish();
}

void ParticleEffect::Finish() {
    state = State::Stopped;
    const Ref<ParticleEffect> self = this;
    stopped.Raise();
    if (!self || state != State::Stopped) return; // played again
    if (stopAction == StopAction::Deactivate) object.SetActive(false);
    if (stopAction == StopAction::Destroy) World::Destroy(&object);
}

// ---- particles ----

float ParticleEffect::Chance() { return float(chance() - std::minstd_rand::min()) / float(std::minstd_rand::max() - std::minstd_rand::min()); }

// How many times a burst is due from one moment to a later one, both within a round.
static int CyclesDue(const ParticleSettings::Burst& burst, float from, float to) {
    const auto before = [&](float moment) {
        if (moment <= burst.time) return 0;
        const int passed = burst.interval > 0 ? int(std::min((moment - burst.time) / burst.interval, 1e6f)) + 1 : 1;
        return burst.cycles > 0 ? std::min(passed, burst.cycles) : passed;
    };
    return before(to) - before(from);
}

void ParticleEffect::EmitDue(float seconds) {
    const float before = time - settings.startDelay;
    time += seconds;
    float now = time - settings.startDelay;
    const Vector3 position = transform.Position();
    const Vector3 back = lastPosition - position;
    const float way = back.Length();
    lastPosition = position;
    if (now < 0) return;

    const float duration = std::max(settings.duration, 0.01f);
    const bool ends = !settings.loops && now >= duration;
    if (ends) now = duration;
    if (settings.emission.isOn) {
        owed += std::max(settings.emission.rate, 0.0f) * std::max(now - std::max(before, 0.0f), 0.0f) + std::max(settings.emission.ratePerMetre, 0.0f) * way;
        owed = std::min(owed, float(std::max(settings.maximum, 0)) + 1);
        // Spread over the way since the last frame, unless the object was put elsewhere.
        constexpr float longestWay = 10; // m
        const bool isSpread = !settings.movesWithObject && way < longestWay;
        for (; owed >= 1; --owed)
            if (EmitOne() && isSpread) particles.back().position += back * Chance();
        // What is due at time 0 belongs to the first moment.
        constexpr float tiny = 1e-4f;
        const float start = before <= 0 ? -1 : before + tiny;
        for (const ParticleSettings::Burst& burst : settings.emission.bursts) {
            const int firstRound = int(std::max(start, 0.0f) / duration), lastRound = settings.loops ? int(now / duration) : 0;
            for (int round = std::max(firstRound, lastRound - 1); round <= lastRound; ++round) {
                const float origin = float(round) * duration;
                const int cycles = CyclesDue(burst, start - origin, std::min(now - origin, duration) + tiny);
                for (int i = 0; i < std::min(cycles, 100); ++i) {
                    const FloatRange count(float(burst.minimum), float(burst.maximum));
                    Emit(int(std::lround(Pick(count))));
                }
            }
        }
    }
    if (ends) state = State::Ending;
}

void ParticleEffect::Emit(int count) {
    if (state == State::Stopped && IsRunning()) state = State::Ending; // they live until they are gone
    for (int i = 0; i < count && int(particles.size()) < settings.maximum; ++i) EmitOne();
}

bool ParticleEffect::EmitOne() {
    if (int(particles.size()) >= settings.maximum) return false;
    const ParticleSettings::Shape& shape = settings.shape;
    const auto inBall = [this] {
        Vector3 point;
        do point = {Chance() * 2 - 1, Chance() * 2 - 1, Chance() * 2 - 1};
        while (point.LengthSquared() > 1);
        return point;
    };
    const auto hollowed = [&shape](Vector3 point) { // moved out, until none is left within the hollow
        const float length = point.Length(), hollow = Clamp01(shape.hollow);
        return length > 0 ? point * ((hollow + length * (1 - hollow)) / length) : point;
    };
    Vector3 place, way = Vector3::Forward();
    using enum ParticleSettings::Form;
    switch (shape.form) {
    case Point: way = inBall().Normalized(); break;
    case Sphere:
        place = hollowed(inBall());
        way = place.Normalized();
        break;
    case Box: place = Vector3{Chance() * 2 - 1, Chance() * 2 - 1, Chance() * 2 - 1}; break;
    case Cone:
    case Disc: {
        place = inBall();
        place.z = 0;
        place = hollowed(place);
        if (shape.form == Cone) way = (Vector3::Forward() + place * std::tan(Clamp(shape.angle, 0.0f, 89.0f) * degreesToRadians)).Normalized();
        break;
    }
    }
    place = shape.position + place * shape.radius * shape.scale;

    Particle particle;
    particle.position = place;
    particle.velocity = way * Pick(settings.speed);
    if (!settings.movesWithObject) {
        particle.position = transform.ToWorldPoint(place);
        particle.velocity = transform.ToWorldDirection(particle.velocity);
    }
    particle.colour =
        settings.colours.empty() ? Colour::White() : settings.colours[std::min(size_t(Chance() * float(settings.colours.size())), settings.colours.size() - 1)];
    particle.size = Pick(settings.size);
    particle.angle = Pick(settings.angle);
    particle.spin = Pick(settings.spin);
    particle.age = 0;
    particle.lifetime = std::max(Pick(settings.lifetime), 0.01f);
    particles.push_back(particle);
    return true;
}

void ParticleEffect::Move(float seconds) {
    std::erase_if(particles, [&](Particle& particle) { return (particle.age += seconds) >= particle.lifetime; });
    const Quaternion toOwn = settings.movesWithObject ? transform.Rotation().Inverse() : Quaternion{};
    const Vector3 fall = toOwn * Vector3{0, -fallAcceleration * settings.gravity, 0} * seconds;
    const Vector3 drift = settings.movesWithObject ? settings.velocity.linear : transform.ToWorldDirection(settings.velocity.linear);
    const Vector3 centre = settings.movesWithObject ? Vector3{} : transform.Position();
    const float kept = std::exp(-std::max(settings.drag, 0.0f) * seconds);
    for (Particle& particle : particles) {
        particle.velocity = particle.velocity * kept + fall;
        Vector3 velocity = particle.velocity + drift;
        if (settings.velocity.radial != 0) velocity += (particle.position - centre).Normalized() * settings.velocity.radial;
        particle.position += velocity * seconds;
        particle.angle += particle.spin * seconds;
    }
}

} // namespace engine
