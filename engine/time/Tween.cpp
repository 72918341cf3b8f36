#include "engine/time/Tween.h"

#include "engine/data/Log.h"
#include "engine/math/Random.h"
#include "engine/math/Scalar.h"
#include "engine/object/World.h"
#include "engine/time/Time.h"

#include <algorithm>
#include <limits>
#include <vector>

namespace engine {

namespace {
constexpr double beforeStart = -1;

// One movement of the outermost tween. What it calls may stop or restart that tween; the rest is left out then.
struct Pass {
    const TweenState& outermost;
    int run;
    bool isSilent = false; // winding back: values follow, actions are not called
    float lead = 0;        // progress from earlier rounds of an incremental sequence
    bool IsOver() const;
};

struct Step {
    double start;
    std::shared_ptr<TweenState> tween;
    std::function<void()> action;
};

struct Place {
    int round;
    double seconds; // within the round
};
} // namespace

struct TweenState {
    // what changes
    bool hasTarget = false;
    Ref<Object> target;
    std::function<detail::ShowProgress()> begin;
    detail::ShowProgress show;
    bool isSequence = false;
    std::vector<Step> steps; // by their start
    double lastAppended = 0;

    // how
    double duration = 0; // of one round
    double delay = 0;
    int rounds = 1;
    Loop loop = Loop::Restart;
    Ease ease = Ease::Default;
    bool isRealTime = false;
    std::vector<std::function<void()>> then;

    // where it is
    double time = beforeStart; // since its start, delay included
    int round = 0;             // of a sequence,
    double timeInRound = beforeStart;
    int run = 0; // changes when it is stopped or restarted
    int startedInFrame = 0;
    bool isPaused = false, isDone = false;
    bool isStep = false; // of a sequence, which then moves it
    bool isListed = false;

    bool IsEndless() const { return rounds < 0 && duration > 0; }
    double Length() const { return IsEndless() ? std::numeric_limits<double>::infinity() : delay + duration * std::max(rounds, 1); }

    // Nothing is left that it could change.
    bool IsAbandoned() const {
        if (hasTarget && !target) return true;
        bool hasTweens = false;
        for (const Step& step : steps) {
            if (!step.tween) continue;
            hasTweens = true;
            if (!step.tween->isDone && !step.tween->IsAbandoned()) return false;
        }
        return hasTweens;
    }

    Place PlaceAt(double timeSinceDelay) const {
        if (duration <= 0) return {std::max(rounds, 1) - 1, 0};
        const double last = IsEndless() ? 1e9 : std::max(rounds, 1) - 1;
        const double current = std::clamp(std::floor(timeSinceDelay / duration), 0.0, last);
        return {int(current), std::clamp(timeSinceDelay - current * duration, 0.0, duration)};
    }
    bool IsTurned(int ofRound) const { return loop == Loop::Yoyo && ofRound % 2 == 1; }

    void MoveTo(double to, const Pass& pass) {
        if (isDone || (hasTarget && !target)) return;
        const double from = std::exchange(time, to);
        if (to < delay && from < delay) return;
        const Place place = to < delay ? Place{0, 0} : PlaceAt(to - delay);
        if (isSequence) MoveStepsTo(place, pass);
        else Show(place, to < from, pass);
        if (pass.IsOver() || pass.isSilent || from >= Length() || to < Length()) return;
        if (!isStep) isDone = true;
        CallThen();
    }

    void CallThen() {
        const auto actions = std::exchange(then, {});
        for (const auto& action : actions) action();
    }

    // ---- a single value ----
    void Show(Place place, bool isGoingBack, const Pass& pass) {
        if (!show) {
            if (isGoingBack) return;
            show = begin();
        }
        const bool isInstant = duration <= 0 && time >= delay;
        const float fraction = isInstant ? 1 : duration > 0 ? float(place.seconds / duration) : 0;
        const float progress = ApplyEase(ease, IsTurned(place.round) ? 1 - fraction : fraction);
        show(pass.lead + progress + (loop == Loop::Incremental ? float(place.round) : 0));
    }
    // What the last round leaves, as a start for the next round of an incremental sequence.
    float ProgressOfAllRounds() const {
        if (loop == Loop::Incremental) return float(rounds);
        return loop == Loop::Yoyo && rounds % 2 == 0 ? 0 : 1;
    }

    // ---- a sequence ----
    void MoveStepsTo(Place place, Pass pass) {
        const float leadBefore = pass.lead;
        const auto setLead = [&] { pass.lead = leadBefore + (loop == Loop::Incremental ? float(round) : 0); };
        setLead();
        while (round != place.round) {
            const bool forward = round < place.round;
            const double edge = forward != IsTurned(round) ? duration : 0;
            MoveSteps(edge, pass);
            if (pass.IsOver()) return;
            round += forward ? 1 : -1;
            setLead();
            if (loop == Loop::Yoyo) continue;
            Pass silent = pass;
            silent.isSilent = true;
            MoveSteps(forward ? 0 : duration, silent);
            if (forward) timeInRound = beforeStart;
        }
        const double seconds = IsTurned(round) ? duration - place.seconds : place.seconds;
        const bool isEased = ease != Ease::Linear && duration > 0;
        MoveSteps(isEased ? double(Clamp01(ApplyEase(ease, float(seconds / duration)))) * duration : seconds, pass);
    }

    void MoveSteps(double to, const Pass& pass) {
        const double from = std::exchange(timeInRound, to);
        for (size_t i = 0; i < steps.size() && !pass.IsOver(); ++i) {
            const Step& step = steps[to < from ? steps.size() - 1 - i : i];
            const double end = step.tween ? step.start + step.tween->Length() : step.start;
            if (step.tween) {
                const bool isTouched = to < from ? from >= step.start && to < end : to >= step.start && from < end;
                if (!isTouched) continue;
                Pass inner = pass;
                inner.lead *= step.tween->ProgressOfAllRounds();
                step.tween->MoveTo(to >= end ? step.tween->Length() : to - step.start, inner);
            } else if (!pass.isSilent) {
                // An action at a turning point is called once there.
                const bool isPassed = to < from ? to <= step.start && step.start < from : from < step.start && step.start <= to;
                if (isPassed) step.action();
            }
        }
    }
};

namespace {

bool Pass::IsOver() const { return outermost.run != run; }

std::vector<std::shared_ptr<TweenState>>& All() {
    static std::vector<std::shared_ptr<TweenState>> all;
    return all;
}

void Start(const std::shared_ptr<TweenState>& state) {
    state->startedInFrame = Time::FrameCount();
    if (std::exchange(state->isListed, true)) return;
    All().push_back(state);
}

void Advance(TweenState& state, float seconds) { state.MoveTo(std::min(std::max(state.time, 0.0) + seconds, state.Length()), Pass{state, state.run}); }

void Stop(TweenState& state) {
    state.isDone = true;
    ++state.run;
}

} // namespace

Tween detail::MakeTween(const Object* target, float seconds, std::function<ShowProgress()> begin) {
    auto state = std::make_shared<TweenState>();
    state->hasTarget = target != nullptr;
    state->target = const_cast<Object*>(target);
    state->duration = std::isfinite(seconds) ? std::max(seconds, 0.0f) : 0;
    state->begin = std::move(begin);
    Start(state);
    return Tween(state);
}

Sequence TweenSequence(const Object* owner) {
    auto state = std::make_shared<TweenState>();
    state->hasTarget = owner != nullptr;
    state->target = const_cast<Object*>(owner);
    state->isSequence = true;
    state->ease = Ease::Linear;
    Start(state);
    return Sequence(state);
}

// ---- settings ----

Tween& Tween::Eased(Ease ease) {
    if (state) state->ease = ease;
    return *this;
}

Tween& Tween::DelayedBy(float seconds) {
    if (state) state->delay = std::max(seconds, 0.0f);
    return *this;
}

Tween& Tween::Repeat(int times, Loop loop) {
    if (state) {
        state->rounds = times;
        state->loop = loop;
    }
    return *this;
}

Tween& Tween::InRealTime() {
    if (state) state->isRealTime = true;
    return *this;
}

Tween& Tween::Then(std::function<void()> action) {
    if (state) state->then.push_back(std::move(action));
    return *this;
}

// ---- control ----

void Tween::JumpIfInstant() const {
    const bool isKept = state.use_count() > 2; // by more than the list and this
    if (isKept || state->isSequence || state->isStep || state->isPaused || state->isDone || state->time >= 0 || state->Length() > 0) return;
    const std::shared_ptr<TweenState> running = state;
    Advance(*running, 0);
}

void Tween::Pause() {
    if (state) state->isPaused = true;
}

void Tween::Play() {
    if (!state || !std::exchange(state->isPaused, false) || state->isDone) return;
    Start(state);
}

void Tween::Restart(bool withDelay) {
    if (!state || state->isStep) return;
    ++state->run;
    state->isDone = state->isPaused = false;
    state->round = 0; // however many there were
    if (state->time > 0) state->MoveTo(0, Pass{*state, state->run, true});
    state->time = withDelay ? beforeStart : state->delay;
    state->timeInRound = beforeStart;
    Start(state);
}

void Tween::Complete() {
    if (IsDone()) return;
    const std::shared_ptr<TweenState> completed = state; // an action may let go of this
    ++completed->run;
    if (!completed->IsEndless()) return completed->MoveTo(completed->Length(), Pass{*completed, completed->run});
    completed->isDone = true;
    completed->CallThen();
}

void Tween::Stop() {
    if (state) engine::Stop(*state);
}

bool Tween::IsPlaying() const { return !IsDone() && !state->isPaused; }

bool Tween::IsDone() const { return !state || state->isDone || (state->isStep && state->time >= state->Length()) || state->IsAbandoned(); }

// ---- sequences ----

static void AddStep(TweenState& sequence, Step step) {
    if (sequence.time >= 0) return LogError("A sequence that runs already cannot be added to.");
    const double length = step.tween ? step.tween->Length() : 0;
    sequence.duration = std::max(sequence.duration, step.start + length);
    const auto next =
        std::upper_bound(sequence.steps.begin(), sequence.steps.end(), step.start, [](double start, const Step& other) { return start < other.start; });
    sequence.steps.insert(next, std::move(step));
}

Sequence& Sequence::Insert(float seconds, Tween tween) {
    const std::shared_ptr<TweenState>& added = static_cast<Sequence&>(tween).state;
    if (!state || !added || added->isStep || added == state) return *this;
    if (added->IsEndless()) {
        LogError("A tween without end cannot be part of a sequence; it runs once.");
        added->rounds = 1;
    }
    added->isStep = true;
    AddStep(*state, {std::max(seconds, 0.0f), added, nullptr});
    return *this;
}

Sequence& Sequence::Append(Tween tween) {
    if (!state) return *this;
    state->lastAppended = state->duration;
    return Join(std::move(tween));
}

Sequence& Sequence::Join(Tween tween) { return state ? Insert(float(state->lastAppended), std::move(tween)) : *this; }

Sequence& Sequence::Call(std::function<void()> action) { return state ? CallAt(float(state->duration), std::move(action)) : *this; }

Sequence& Sequence::CallAt(float seconds, std::function<void()> action) {
    if (state) AddStep(*state, {std::max(seconds, 0.0f), nullptr, std::move(action)});
    return *this;
}

Sequence& Sequence::Wait(float seconds) {
    if (state) state->duration += std::max(seconds, 0.0f);
    return *this;
}

Sequence& Sequence::PrependWait(float seconds) {
    if (!state) return *this;
    for (Step& step : state->steps) step.start += std::max(seconds, 0.0f);
    state->lastAppended += std::max(seconds, 0.0f);
    return Wait(seconds);
}

// ---- all of them ----

void Tweens::Update() {
    const size_t count = All().size(); // those made meanwhile begin with the next frame
    for (size_t i = 0; i < count && i < All().size(); ++i) {
        const std::shared_ptr<TweenState> state = All()[i];
        if (state->isDone || state->isPaused || state->isStep) continue;
        if (state->IsAbandoned()) {
            Stop(*state);
            continue;
        }
        const float passed = state->isRealTime ? std::min(Time::RealDelta(), Time::maxFrameSeconds) : Time::Delta();
        Advance(*state, state->startedInFrame == Time::FrameCount() ? 0 : passed);
    }
    std::erase_if(All(), [](const std::shared_ptr<TweenState>& state) {
        const bool isForgotten = state->isPaused && state.use_count() == 1;
        const bool isLeaving = state->isDone || state->isStep || isForgotten;
        if (isLeaving) state->isListed = false;
        return isLeaving;
    });
}

static const SceneObject* ObjectOf(const Object* target) {
    if (const auto* component = dynamic_cast<const Component*>(target)) return &component->object;
    if (const auto* transform = dynamic_cast<const Transform*>(target)) return &transform->object;
    return dynamic_cast<const SceneObject*>(target);
}

static void StopOfTarget(TweenState& state, const Object& target) {
    const Object* own = state.target.Get();
    if (own && (own == &target || ObjectOf(own) == &target)) Stop(state);
    for (const Step& step : state.steps)
        if (step.tween) StopOfTarget(*step.tween, target);
}

void Tweens::StopTweensOf(const Object& target) {
    for (const std::shared_ptr<TweenState>& state : All())
        if (!state->isStep) StopOfTarget(*state, target);
}

static bool IsOfKeptObject(const TweenState& state) {
    const SceneObject* object = ObjectOf(state.target.Get());
    if (object && World::IsKeptAcrossScenes(*object)) return true;
    return std::any_of(state.steps.begin(), state.steps.end(), [](const Step& step) { return step.tween && IsOfKeptObject(*step.tween); });
}

void Tweens::StopAll() {
    for (const std::shared_ptr<TweenState>& state : All())
        if (!state->isStep && !IsOfKeptObject(*state)) Stop(*state);
}

void Tweens::Clear() {
    for (const std::shared_ptr<TweenState>& state : All()) {
        Stop(*state);
        state->isListed = false;
    }
    const auto cleared = std::exchange(All(), {}); // what they hold may make or stop others as it goes
}

int Tweens::Count() { return int(All().size()); }

// ---- values ----

Colour detail::Mix(const Colour& from, const Colour& to, float progress) {
    const auto mix = [&](float a, float b) { return std::max(a + (b - a) * progress, 0.0f); };
    return {mix(from.r, to.r), mix(from.g, to.g), mix(from.b, to.b), std::min(mix(from.a, to.a), 1.0f)};
}

Quaternion detail::Mix(const Quaternion& from, const Quaternion& to, float progress) { return Slerp(from, to, progress); }

int detail::SwingsIn(float seconds, int vibrato) { return std::clamp(int(float(vibrato) * seconds), 1, 1000); }

float detail::PunchAt(float progress, int swings, float elasticity) {
    if (progress <= 0 || progress >= 1) return 0;
    const int swing = int(progress * float(swings));
    const float side = swing % 2 == 0 ? 1 : -std::clamp(elasticity, 0.0f, 1.0f);
    const float strength = 1 - float(swing) / float(swings);
    return side * strength * std::sin(pi * (progress * float(swings) - float(swing)));
}

std::function<Vector3(float)> detail::MakeShake(Vector3 strength, int swings, float randomness, bool fadesOut) {
    std::vector<Vector3> offsets{{}};
    Vector3 direction = Random::OnUnitSphere();
    for (int i = 1; i < std::max(swings, 2); ++i) {
        direction = Quaternion::AngleAxis(Random::Range(-randomness, randomness), Random::OnUnitSphere()) * -direction;
        offsets.push_back(strength * direction * (fadesOut ? 1 - float(i) / float(swings) : 1.0f));
    }
    offsets.push_back({});
    return [offsets = std::move(offsets)](float progress) {
        const float place = Clamp01(progress) * float(offsets.size() - 1);
        const size_t before = std::min(size_t(place), offsets.size() - 2);
        return Lerp(offsets[before], offsets[before + 1], place - float(before));
    };
}

// ---- transforms ----

static void SetScale(Transform& target, Vector3 scale) { target.SetLocalScale(scale); }

Tween TweenPosition(Transform& target, Vector3 to, float seconds) { return TweenTo(target, &Transform::Position, &Transform::SetPosition, to, seconds); }
Tween TweenPosition(Transform& target, Axis axis, float to, float seconds) {
    return TweenAxis(target, &Transform::Position, &Transform::SetPosition, axis, to, seconds);
}
Tween TweenLocalPosition(Transform& target, Vector3 to, float seconds) {
    return TweenTo(target, &Transform::LocalPosition, &Transform::SetLocalPosition, to, seconds);
}
Tween TweenLocalPosition(Transform& target, Axis axis, float to, float seconds) {
    return TweenAxis(target, &Transform::LocalPosition, &Transform::SetLocalPosition, axis, to, seconds);
}
Tween TweenScale(Transform& target, Vector3 to, float seconds) { return TweenTo(target, &Transform::LocalScale, SetScale, to, seconds); }
Tween TweenScale(Transform& target, float to, float seconds) { return TweenScale(target, Vector3{to, to, to}, seconds); }
Tween TweenScale(Transform& target, Axis axis, float to, float seconds) { return TweenAxis(target, &Transform::LocalScale, SetScale, axis, to, seconds); }
Tween TweenRotation(Transform& target, Vector3 to, float seconds) {
    return detail::MakeTween(&target, seconds, [&target, to]() -> detail::ShowProgress {
        const Vector3 now = target.LocalEuler(); // from 0 to 360, whatever was set
        const Vector3 way{DeltaAngle(now.x, to.x), DeltaAngle(now.y, to.y), DeltaAngle(now.z, to.z)};
        return [&target, from = to - way, to](float progress) { target.SetLocalEuler(detail::Mix(from, to, progress)); };
    });
}
Tween TweenRotationBy(Transform& target, Vector3 degrees, float seconds) {
    return detail::MakeTween(&target, seconds, [&target, degrees]() -> detail::ShowProgress {
        return [&target, degrees, from = target.LocalEuler()](float progress) { target.SetLocalEuler(from + degrees * progress); };
    });
}
Tween PunchPosition(Transform& target, Vector3 amount, float seconds, int vibrato, float elasticity) {
    return TweenPunch(target, &Transform::LocalPosition, &Transform::SetLocalPosition, amount, seconds, vibrato, elasticity);
}
Tween PunchScale(Transform& target, Vector3 amount, float seconds, int vibrato, float elasticity) {
    return TweenPunch(target, &Transform::LocalScale, SetScale, amount, seconds, vibrato, elasticity);
}
Tween ShakePosition(Transform& target, Vector3 strength, float seconds, int vibrato, float randomness, bool fadesOut) {
    return TweenShake(target, &Transform::LocalPosition, &Transform::SetLocalPosition, strength, seconds, vibrato, randomness, fadesOut);
}

} // namespace engine
