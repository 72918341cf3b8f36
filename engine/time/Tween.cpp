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

// The time of a tween that hasn't started yet, in seconds. It is less than 0, because actions at time 0 are only called if the previous time
// was earlier.
constexpr double beforeStart = -1;

// Describes how a tween is moved from one time to another, forwards or backwards. All tweens inside a sequence take part in the same movement.
// If an action stops, restarts or completes the tween during the movement, the rest of the movement is cancelled.
struct Movement {
    const TweenState& outermost; // the tween or sequence that isn't part of another sequence
    int runId;                   // the outermost tween's `runId` at the start of the movement
    bool isSilent = false;       // true if only values change, and no actions are called
    float earlierProgress = 0;   // progress from earlier cycles of an incremental sequence; the tweens inside it continue from there
    bool IsCancelled() const;
};

// A part of a sequence: either a tween or an action.
struct Step {
    double start; // seconds after the start of the sequence
    std::shared_ptr<TweenState> tween;
    std::function<void()> action;
};

struct CyclePosition {
    int cycleIndex = 0;
    double seconds = 0; // since the start of the cycle
};

constexpr int maxEndlessCycleIndex = 1'000'000'000; // keeps the index within the range of an int

} // namespace

// A tween or a sequence. Its time starts with the delay, followed by one or more cycles.
//
// `Tweens::Update` calls `Advance` in each frame, and `Advance` calls `MoveTo`. A tween that changes a value then sets the value for the new
// time. A sequence instead moves the tweens inside it and calls its actions.
struct TweenState {
    // ---- what the tween changes ----
    bool hasTarget = false;
    Ref<Object> target;
    std::function<detail::ShowProgress()> begin; // called when the tween starts to move; returns `showProgress`
    detail::ShowProgress showProgress;           // sets the value; null until the tween starts to move
    bool isSequence = false;
    std::vector<Step> steps;      // only used by sequences; sorted by start time
    double lastAppendedStart = 0; // start of the last appended tween, in seconds after the start of the sequence

    // ---- settings ----
    double cycleDuration = 0; // seconds
    double delay = 0;         // seconds
    int cycleCount = 1;       // or `endless`
    Loop loop = Loop::Restart;
    Ease ease = Ease::Default;
    bool isRealTime = false;
    std::vector<std::function<void()>> endActions;

    // ---- state ----
    double time = beforeStart;        // seconds since the start, including the delay
    int cycleIndex = 0;               // only used by sequences
    double timeInCycle = beforeStart; // seconds; only used by sequences
    int runId = 0;                    // incremented when the tween is stopped, restarted or completed
    int startFrame = 0;
    bool isPaused = false;
    bool isDone = false;
    bool isInSequence = false; // true if a sequence moves this tween
    bool isListed = false;     // true while the tween is in AllTweens()

    bool IsEndless() const { return cycleCount < 0 && cycleDuration > 0; }
    int FiniteCycleCount() const { return std::max(cycleCount, 1); }
    double TotalDuration() const { return IsEndless() ? std::numeric_limits<double>::infinity() : delay + cycleDuration * FiniteCycleCount(); }
    bool IsCycleReversed(int index) const { return loop == Loop::Yoyo && index % 2 == 1; }

    bool HasLostTarget() const { return hasTarget && !target; }

    // Returns true if the tween can't change anything any more, because its target was destroyed. A sequence is abandoned if each of its tweens
    // was stopped or has lost its target.
    bool IsAbandoned() const {
        if (HasLostTarget()) return true;
        bool hasTweens = false;
        for (const Step& step : steps) {
            if (!step.tween) continue;
            hasTweens = true;
            const bool canChangeSomething = !step.tween->isDone && !step.tween->IsAbandoned();
            if (canChangeSomething) return false;
        }
        return hasTweens;
    }

    // `timeWithDelay` is in seconds since the start of the delay. During the delay, the position is the start of the first cycle.
    CyclePosition PositionAt(double timeWithDelay) const {
        if (timeWithDelay < delay) return {};
        if (cycleDuration <= 0) return {FiniteCycleCount() - 1, 0};
        const double secondsSinceDelay = timeWithDelay - delay;
        const double lastIndex = IsEndless() ? maxEndlessCycleIndex : FiniteCycleCount() - 1;
        const double index = std::clamp(std::floor(secondsSinceDelay / cycleDuration), 0.0, lastIndex);
        const double secondsInCycle = secondsSinceDelay - index * cycleDuration;
        return {int(index), std::clamp(secondsInCycle, 0.0, cycleDuration)};
    }

    // ---- moving ----

    void Advance(float seconds) {
        const double newTime = std::max(time, 0.0) + seconds;
        MoveTo(std::min(newTime, TotalDuration()), Movement{*this, runId});
    }

    // Moves the tween to a time, in seconds since its start. This can be earlier than the current time.
    void MoveTo(double newTime, const Movement& movement) {
        if (isDone || HasLostTarget()) return;
        const double previousTime = time;
        time = newTime;
        const bool isStillDelayed = previousTime < delay && newTime < delay;
        if (isStillDelayed) return;

        const bool isMovingBack = newTime < previousTime;
        if (isSequence) MoveSequenceTo(PositionAt(newTime), movement);
        else SetValueAt(PositionAt(newTime), isMovingBack, movement);
        if (movement.IsCancelled() || movement.isSilent) return;

        const bool hasReachedEnd = previousTime < TotalDuration() && newTime >= TotalDuration();
        if (!hasReachedEnd) return;
        if (!isInSequence) isDone = true; // a sequence may play its tweens again
        CallEndActions();
    }

    // Moves back to the start without calling any actions.
    void RestoreInitialValues() {
        cycleIndex = 0; // going back through one cycle is enough, even if the tween has played several
        if (time > 0) MoveTo(0, Movement{.outermost = *this, .runId = runId, .isSilent = true});
    }

    void CallEndActions() {
        const auto actions = std::exchange(endActions, {});
        for (const auto& action : actions) action();
    }

    void Stop() {
        isDone = true;
        ++runId;
    }

    // ---- tweens that change a value ----

    void SetValueAt(CyclePosition position, bool isMovingBack, const Movement& movement) {
        if (!showProgress) {
            if (isMovingBack) return; // the tween hasn't changed the value yet, so there is nothing to undo
            showProgress = begin();
        }
        const float progressOfCompletedCycles = loop == Loop::Incremental ? float(position.cycleIndex) : 0;
        showProgress(movement.earlierProgress + ProgressInCycle(position) + progressOfCompletedCycles);
    }

    float ProgressInCycle(CyclePosition position) const {
        float timeFraction = 0;
        if (cycleDuration > 0) timeFraction = float(position.seconds / cycleDuration);
        else if (time >= delay) timeFraction = 1; // a tween without a duration jumps to its end after the delay
        if (IsCycleReversed(position.cycleIndex)) timeFraction = 1 - timeFraction;
        return ApplyEase(ease, timeFraction);
    }

    // Returns the progress that the tween has reached after its last cycle. Each cycle of an incremental tween adds 1.
    float ProgressAtEnd() const {
        if (loop == Loop::Incremental) return float(cycleCount);
        const bool endsAtStart = loop == Loop::Yoyo && cycleCount % 2 == 0;
        return endsAtStart ? 0 : 1;
    }

    // ---- sequences ----

    void MoveSequenceTo(CyclePosition position, const Movement& movement) {
        while (cycleIndex != position.cycleIndex) {
            const bool isForward = cycleIndex < position.cycleIndex;
            LeaveCycle(isForward, movement);
            if (movement.IsCancelled()) return;
            cycleIndex += isForward ? 1 : -1;
            const bool startsWhereLastCycleEnded = loop == Loop::Yoyo;
            if (!startsWhereLastCycleEnded) EnterCycle(isForward, movement);
        }
        MoveStepsTo(StepTimeAt(position), MovementForSteps(movement));
    }

    // Returns the time of the steps in seconds. It differs from the position if the cycle is reversed or the sequence has an ease.
    double StepTimeAt(CyclePosition position) const {
        const double seconds = IsCycleReversed(position.cycleIndex) ? cycleDuration - position.seconds : position.seconds;
        const bool isEased = ease != Ease::Linear && cycleDuration > 0;
        if (!isEased) return seconds;
        const float easedFraction = ApplyEase(ease, float(seconds / cycleDuration));
        return double(Clamp01(easedFraction)) * cycleDuration;
    }

    // Plays the rest of the current cycle. The steps of a reversed cycle are played from their end to their start.
    void LeaveCycle(bool isForward, const Movement& movement) {
        const bool leavesAtEnd = isForward != IsCycleReversed(cycleIndex);
        MoveStepsTo(leavesAtEnd ? cycleDuration : 0, MovementForSteps(movement));
    }

    // Moves all steps to the start of the new cycle, or to its end if the sequence moves backwards. Calls no actions.
    void EnterCycle(bool isForward, const Movement& movement) {
        Movement silentMovement = MovementForSteps(movement);
        silentMovement.isSilent = true;
        MoveStepsTo(isForward ? 0 : cycleDuration, silentMovement);
        if (isForward) timeInCycle = beforeStart; // so that actions at time 0 are called again in the new cycle
    }

    // In an incremental sequence, the steps continue from what they have reached in earlier cycles.
    Movement MovementForSteps(Movement movement) const {
        if (loop == Loop::Incremental) movement.earlierProgress += float(cycleIndex);
        return movement;
    }

    // Moves all steps to a time in the current cycle. If the sequence moves backwards, the last step comes first.
    void MoveStepsTo(double newTime, const Movement& movement) {
        const double previousTime = timeInCycle;
        timeInCycle = newTime;
        const bool isForward = newTime >= previousTime;
        for (size_t i = 0; i < steps.size() && !movement.IsCancelled(); ++i) {
            const Step& step = steps[isForward ? i : steps.size() - 1 - i];
            if (step.tween) MoveTweenInSequence(*step.tween, step.start, previousTime, newTime, movement);
            else if (!movement.isSilent && IsActionReached(step.start, previousTime, newTime)) step.action();
        }
    }

    // Returns true if a movement between these times reaches the action. An action exactly at the previous time doesn't count, because the
    // movement before has already called it.
    static bool IsActionReached(double actionTime, double previousTime, double newTime) {
        const bool isForward = newTime >= previousTime;
        if (isForward) return previousTime < actionTime && actionTime <= newTime;
        return newTime <= actionTime && actionTime < previousTime;
    }

    // All times are in seconds since the start of the sequence's current cycle.
    static void MoveTweenInSequence(TweenState& tween, double start, double previousTime, double newTime, const Movement& movement) {
        const double end = start + tween.TotalDuration();
        const double earlierTime = std::min(previousTime, newTime);
        const double laterTime = std::max(previousTime, newTime);
        const bool isAffected = laterTime >= start && earlierTime < end;
        if (!isAffected) return;

        Movement innerMovement = movement;
        innerMovement.earlierProgress *= tween.ProgressAtEnd();
        const double newTweenTime = newTime >= end ? tween.TotalDuration() : newTime - start;
        tween.MoveTo(newTweenTime, innerMovement);
    }
};

namespace {

bool Movement::IsCancelled() const { return outermost.runId != runId; }

std::vector<std::shared_ptr<TweenState>>& AllTweens() {
    static std::vector<std::shared_ptr<TweenState>> tweens;
    return tweens;
}

std::shared_ptr<TweenState> CreateTweenState(const Object* target) {
    auto state = std::make_shared<TweenState>();
    state->hasTarget = target != nullptr;
    state->target = const_cast<Object*>(target);
    return state;
}

// Adds the tween to the list that `Tweens::Update` goes through.
void StartUpdating(const std::shared_ptr<TweenState>& state) {
    state->startFrame = Time::FrameCount();
    if (state->isListed) return;
    state->isListed = true;
    AllTweens().push_back(state);
}

} // namespace

Tween detail::MakeTween(const Object* target, float seconds, std::function<ShowProgress()> begin) {
    const std::shared_ptr<TweenState> state = CreateTweenState(target);
    state->cycleDuration = std::isfinite(seconds) ? std::max(seconds, 0.0f) : 0;
    state->begin = std::move(begin);
    StartUpdating(state);
    return Tween(state);
}

Sequence TweenSequence(const Object* owner) {
    const std::shared_ptr<TweenState> state = CreateTweenState(owner);
    state->isSequence = true;
    state->ease = Ease::Linear;
    StartUpdating(state);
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
    if (!state) return *this;
    state->cycleCount = times;
    state->loop = loop;
    return *this;
}

Tween& Tween::InRealTime() {
    if (state) state->isRealTime = true;
    return *this;
}

Tween& Tween::Then(std::function<void()> action) {
    if (state) state->endActions.push_back(std::move(action));
    return *this;
}

// ---- control ----

void Tween::FinishIfInstant() const {
    const bool hasDuration = state->isSequence || state->TotalDuration() > 0;
    const bool hasStarted = state->time >= 0;
    const bool isWaitingToStart = !hasStarted && !state->isInSequence && !state->isPaused && !state->isDone;
    const bool isStoredElsewhere = state.use_count() > 2; // AllTweens() and this object have one reference each
    if (hasDuration || !isWaitingToStart || isStoredElsewhere) return;
    const std::shared_ptr<TweenState> movingState = state; // keeps the state alive while its actions run
    movingState->Advance(0);
}

void Tween::Pause() {
    if (state) state->isPaused = true;
}

void Tween::Play() {
    if (!state || !state->isPaused) return;
    state->isPaused = false;
    if (!state->isDone) StartUpdating(state);
}

void Tween::Restart(bool withDelay) {
    if (!state || state->isInSequence) return;
    ++state->runId; // cancels the current movement if one of its actions has called this function
    state->isDone = false;
    state->isPaused = false;

    state->RestoreInitialValues();
    state->time = withDelay ? beforeStart : state->delay;
    state->timeInCycle = beforeStart;
    StartUpdating(state);
}

void Tween::Complete() {
    if (IsDone()) return;
    const std::shared_ptr<TweenState> completed = state; // a copy, because an action may destroy or reassign this object
    ++completed->runId;
    if (completed->IsEndless()) {
        completed->isDone = true;
        completed->CallEndActions();
    } else {
        completed->MoveTo(completed->TotalDuration(), Movement{*completed, completed->runId});
    }
}

void Tween::Stop() {
    if (state) state->Stop();
}

bool Tween::IsPlaying() const { return !IsDone() && !state->isPaused; }

bool Tween::IsDone() const {
    if (!state || state->isDone || state->IsAbandoned()) return true;
    return state->isInSequence && state->time >= state->TotalDuration();
}

// ---- sequences ----

static void AddStep(TweenState& sequence, Step step) {
    const bool hasStarted = sequence.time >= 0;
    if (hasStarted) {
        LogError("A sequence that runs already cannot be added to.");
        return;
    }
    const double duration = step.tween ? step.tween->TotalDuration() : 0;
    sequence.cycleDuration = std::max(sequence.cycleDuration, step.start + duration);
    const auto startsEarlier = [](double start, const Step& other) { return start < other.start; };
    const auto nextStep = std::upper_bound(sequence.steps.begin(), sequence.steps.end(), step.start, startsEarlier);
    sequence.steps.insert(nextStep, std::move(step));
}

Sequence& Sequence::Insert(float seconds, Tween tween) {
    const std::shared_ptr<TweenState>& added = tween.state;
    if (!state || !added || added->isInSequence || added == state) return *this;
    if (added->IsEndless()) {
        LogError("A tween without end cannot be part of a sequence; it runs once.");
        added->cycleCount = 1;
    }
    added->isInSequence = true;
    AddStep(*state, {std::max(seconds, 0.0f), added, nullptr});
    return *this;
}

Sequence& Sequence::Append(Tween tween) {
    if (!state) return *this;
    state->lastAppendedStart = state->cycleDuration;
    return Join(std::move(tween));
}

Sequence& Sequence::Join(Tween tween) {
    if (!state) return *this;
    return Insert(float(state->lastAppendedStart), std::move(tween));
}

Sequence& Sequence::Call(std::function<void()> action) {
    if (!state) return *this;
    return CallAt(float(state->cycleDuration), std::move(action));
}

Sequence& Sequence::CallAt(float seconds, std::function<void()> action) {
    if (state) AddStep(*state, {std::max(seconds, 0.0f), nullptr, std::move(action)});
    return *this;
}

Sequence& Sequence::Wait(float seconds) {
    if (state) state->cycleDuration += std::max(seconds, 0.0f);
    return *this;
}

Sequence& Sequence::PrependWait(float seconds) {
    if (!state) return *this;
    const float pause = std::max(seconds, 0.0f);
    for (Step& step : state->steps) step.start += pause;
    state->lastAppendedStart += pause;
    state->cycleDuration += pause;
    return *this;
}

// ---- all tweens ----

static void UpdateTween(TweenState& state) {
    if (state.isDone || state.isPaused || state.isInSequence) return;
    if (state.IsAbandoned()) {
        state.Stop();
        return;
    }
    const bool hasJustStarted = state.startFrame == Time::FrameCount();
    const float frameSeconds = state.isRealTime ? std::min(Time::RealDelta(), Time::maxFrameSeconds) : Time::Delta();
    state.Advance(hasJustStarted ? 0 : frameSeconds);
}

static bool NeedsNoUpdates(const std::shared_ptr<TweenState>& state) {
    const bool cannotContinue = state->isPaused && state.use_count() == 1; // no Tween object is left that could continue it
    return state->isDone || state->isInSequence || cannotContinue;
}

void Tweens::Update() {
    std::vector<std::shared_ptr<TweenState>>& tweens = AllTweens();
    // Tweens that are created in this loop start in the next frame. The list can also become shorter, because an action may call `Clear`.
    const size_t count = tweens.size();
    for (size_t i = 0; i < count && i < tweens.size(); ++i) {
        const std::shared_ptr<TweenState> state = tweens[i]; // a copy, because the list may change
        UpdateTween(*state);
    }
    for (const std::shared_ptr<TweenState>& state : tweens)
        if (NeedsNoUpdates(state)) state->isListed = false;
    std::erase_if(tweens, [](const std::shared_ptr<TweenState>& state) { return !state->isListed; });
}

// Returns the scene object that the target belongs to, or null if there is none.
static const SceneObject* SceneObjectOf(const Object* target) {
    if (const auto* component = dynamic_cast<const Component*>(target)) return &component->object;
    if (const auto* transform = dynamic_cast<const Transform*>(target)) return &transform->object;
    return dynamic_cast<const SceneObject*>(target);
}

static void StopTweensThatChange(TweenState& state, const Object& target) {
    const Object* changedObject = state.target.Get();
    const bool changesTarget = changedObject && (changedObject == &target || SceneObjectOf(changedObject) == &target);
    if (changesTarget) state.Stop();
    for (const Step& step : state.steps)
        if (step.tween) StopTweensThatChange(*step.tween, target);
}

void Tweens::StopTweensOf(const Object& target) {
    for (const std::shared_ptr<TweenState>& state : AllTweens())
        if (!state->isInSequence) StopTweensThatChange(*state, target);
}

static bool ChangesKeptObject(const TweenState& state) {
    const SceneObject* object = SceneObjectOf(state.target.Get());
    if (object && World::IsKeptAcrossScenes(*object)) return true;
    return std::any_of(state.steps.begin(), state.steps.end(), [](const Step& step) { return step.tween && ChangesKeptObject(*step.tween); });
}

void Tweens::StopAll() {
    for (const std::shared_ptr<TweenState>& state : AllTweens())
        if (!state->isInSequence && !ChangesKeptObject(*state)) state->Stop();
}

void Tweens::Clear() {
    for (const std::shared_ptr<TweenState>& state : AllTweens()) {
        state->Stop();
        state->isListed = false;
    }
    // Empty the list before the tweens are destroyed, because this may create or stop other tweens.
    const auto destroyedTweens = std::exchange(AllTweens(), {});
}

int Tweens::Count() { return int(AllTweens().size()); }

// ---- calculating values ----

Colour detail::Mix(const Colour& from, const Colour& to, float progress) {
    const auto mix = [&](float a, float b) { return std::max(a + (b - a) * progress, 0.0f); };
    return {mix(from.r, to.r), mix(from.g, to.g), mix(from.b, to.b), std::min(mix(from.a, to.a), 1.0f)};
}

Quaternion detail::Mix(const Quaternion& from, const Quaternion& to, float progress) { return Slerp(from, to, progress); }

int detail::SwingCount(float seconds, int vibrato) { return std::clamp(int(float(vibrato) * seconds), 1, 1000); }

float detail::PunchOffset(float progress, int swingCount, float elasticity) {
    if (progress <= 0 || progress >= 1) return 0;
    const float completedSwings = progress * float(swingCount);
    const int swing = int(completedSwings);
    const bool isForward = swing % 2 == 0;
    const float reach = isForward ? 1 : -std::clamp(elasticity, 0.0f, 1.0f);
    const float strength = 1 - float(swing) / float(swingCount);
    return reach * strength * std::sin(pi * (completedSwings - float(swing)));
}

std::function<Vector3(float)> detail::CreateRandomShake(Vector3 strength, int swingCount, float randomness, bool fadesOut) {
    std::vector<Vector3> offsets{Vector3{}};
    Vector3 direction = Random::OnUnitSphere();
    for (int i = 1; i < std::max(swingCount, 2); ++i) {
        const Vector3 axis = Random::OnUnitSphere();
        const float degrees = Random::Range(-randomness, randomness);
        direction = Quaternion::AngleAxis(degrees, axis) * -direction;
        const float swingStrength = fadesOut ? 1 - float(i) / float(swingCount) : 1.0f;
        offsets.push_back(strength * direction * swingStrength);
    }
    offsets.push_back({});

    return [offsets = std::move(offsets)](float progress) {
        const float exactIndex = Clamp01(progress) * float(offsets.size() - 1);
        const size_t index = std::min(size_t(exactIndex), offsets.size() - 2);
        return Lerp(offsets[index], offsets[index + 1], exactIndex - float(index));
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
    const auto readStart = [&target, to] {
        const Vector3 current = target.LocalEuler();
        const Vector3 shortestRotation{DeltaAngle(current.x, to.x), DeltaAngle(current.y, to.y), DeltaAngle(current.z, to.z)};
        return to - shortestRotation;
    };
    const auto apply = [&target, to](Vector3 from, float progress) { target.SetLocalEuler(detail::Mix(from, to, progress)); };
    return detail::MakeTween(&target, seconds, readStart, apply);
}

Tween TweenRotationBy(Transform& target, Vector3 degrees, float seconds) {
    const auto readStart = [&target] { return target.LocalEuler(); };
    const auto apply = [&target, degrees](Vector3 from, float progress) { target.SetLocalEuler(from + degrees * progress); };
    return detail::MakeTween(&target, seconds, readStart, apply);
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
