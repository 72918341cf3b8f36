#pragma once
#include "engine/math/Ease.h"
#include "engine/math/Quaternion.h"
#include "engine/object/Ref.h"

#include <cmath>
#include <functional>
#include <memory>
#include <optional>
#include <type_traits>
#include <utility>

// Animations that change a value little by little:
//
//     TweenLocalPosition(door, {0, 2, 0}, 0.4f).Eased(Ease::OutBack).Then([this] { OnOpen(); });
//
//     show = TweenSequence(this);
//     show.Append(TweenScale(box, 1, 0.3f)).Join(TweenRotationBy(box, {0, 0, 720}, 0.3f)).Wait(1).Call([this] { Next(); });
//
// A tween starts by itself. It begins at the value that its target has when it starts to move. If the target is destroyed, the tween ends
// without calling any actions.
namespace engine {

class Transform;
struct TweenState;

// What a tween does after each cycle if it is repeated.
enum class Loop {
    Restart,     // jumps back to the start
    Yoyo,        // runs backwards in every second cycle
    Incremental, // continues from the value that it has reached
};
inline constexpr int endless = -1; // for Tween::Repeat

// Refers to an animation, which can also be a sequence. Copies refer to the same animation.
class Tween {
public:
    Tween() = default;
    explicit Tween(std::shared_ptr<TweenState> state) : state(std::move(state)) {}
    Tween(const Tween&) = default;
    Tween(Tween&&) = default;
    Tween& operator=(const Tween&) = default;
    Tween& operator=(Tween&&) = default;
    // If a tween has no duration and was not stored in a variable, its end value is set here, at the end of the statement that created it.
    ~Tween() {
        if (state) FinishIfInstant();
    }

    // ---- settings ----
    Tween& Eased(Ease ease);
    Tween& DelayedBy(float seconds);                     // waits once, before the first cycle
    Tween& Repeat(int times, Loop loop = Loop::Restart); // `times` is the total number of cycles, or `endless`
    Tween& InRealTime();                                 // also moves while the game is paused
    // Calls the action when the tween reaches its end. Several actions can be added, also while the tween runs. Each is called only once,
    // even if the tween is restarted.
    Tween& Then(std::function<void()> action);

    // ---- control ----
    void Pause();
    void Play();                         // continues after Pause
    void Restart(bool withDelay = true); // starts again from the beginning, also after the end
    void Complete();                     // jumps to the end and calls the actions of Then; an endless tween ends where it is
    void Stop();                         // ends the tween where it is, without calling the actions of Then
    bool IsPlaying() const;              // returns false if the tween is paused or done
    bool IsDone() const;                 // returns true if the tween has ended or was stopped, and if this object refers to no tween
    explicit operator bool() const { return !IsDone(); }

protected:
    friend class Sequence;
    void FinishIfInstant() const;
    std::shared_ptr<TweenState> state;
};

// Plays several tweens, one after the other or at the same time, and calls actions in between.
class Sequence : public Tween {
public:
    using Tween::Tween;
    Sequence& Append(Tween tween);                // starts when everything that was added before has ended
    Sequence& Join(Tween tween);                  // starts together with the last appended tween
    Sequence& Insert(float seconds, Tween tween); // starts this many seconds after the start of the sequence
    Sequence& Call(std::function<void()> action); // calls the action when everything that was added before has ended
    Sequence& CallAt(float seconds, std::function<void()> action);
    Sequence& Wait(float seconds);        // adds a pause at the end
    Sequence& PrependWait(float seconds); // adds a pause at the start
};
// Creates an empty sequence. It ends when its owner is destroyed, or when the targets of all its tweens are destroyed.
Sequence TweenSequence(const Object* owner = nullptr);

// ---- tweens for any value ----

// The type of the value that a getter returns.
template <class Target, class Get> using ValueFrom = std::remove_cvref_t<std::invoke_result_t<Get, Target&>>;

// Changes a value of the target through its getter and setter, for example TweenTo(lamp, &Lamp::Power, &Lamp::SetPower, 5, 1).
template <class Target, class Get, class Set> Tween TweenTo(Target& target, Get get, Set set, ValueFrom<Target, Get> to, float seconds);

// Calls `set` with values from `from` to `to`. For whole numbers, `set` is only called when the number changes. The tween ends when the owner
// is destroyed.
template <class T, class Set> Tween TweenBetween(T from, T to, float seconds, Set set, const Object* owner = nullptr);

enum class Axis { X, Y, Z };
// Changes one component of a vector. Other tweens can change the other components at the same time.
template <class Target, class Get, class Set> Tween TweenAxis(Target& target, Get get, Set set, Axis axis, float to, float seconds);

// Swings a value by `amount` and back, again and again with decreasing strength. At the end, the target has its original value again.
// `vibrato` is the number of swings per second. Every second swing goes in the opposite direction. `elasticity` is the size of these swings
// compared with the others, from 0 to 1.
template <class Target, class Get, class Set>
Tween TweenPunch(Target& target, Get get, Set set, ValueFrom<Target, Get> amount, float seconds, int vibrato = 10, float elasticity = 1);

// Shakes a vector at random, by up to `strength` on each axis. At the end, the target has its original value again.
// `vibrato` is the number of swings per second. `randomness` says how much the direction can change between two swings, in degrees. At 0,
// the target swings back and forth along a straight line.
template <class Target, class Get, class Set>
Tween TweenShake(Target& target, Get get, Set set, Vector3 strength, float seconds, int vibrato = 10, float randomness = 90, bool fadesOut = true);

// ---- tweens for transforms ----

Tween TweenPosition(Transform& target, Vector3 to, float seconds);
Tween TweenPosition(Transform& target, Axis axis, float to, float seconds);
Tween TweenLocalPosition(Transform& target, Vector3 to, float seconds);
Tween TweenLocalPosition(Transform& target, Axis axis, float to, float seconds);

// These functions change the local scale.
Tween TweenScale(Transform& target, Vector3 to, float seconds);
Tween TweenScale(Transform& target, float to, float seconds);
Tween TweenScale(Transform& target, Axis axis, float to, float seconds);

// Rotates to these local Euler angles. Each angle takes the shorter direction.
Tween TweenRotation(Transform& target, Vector3 to, float seconds);
// Adds these degrees to the local Euler angles. They can be more than a full turn.
Tween TweenRotationBy(Transform& target, Vector3 degrees, float seconds);

// These functions change the local position or scale. See TweenPunch and TweenShake.
Tween PunchPosition(Transform& target, Vector3 amount, float seconds, int vibrato = 10, float elasticity = 1);
Tween PunchScale(Transform& target, Vector3 amount, float seconds, int vibrato = 10, float elasticity = 1);
Tween ShakePosition(Transform& target, Vector3 strength, float seconds, int vibrato = 10, float randomness = 90, bool fadesOut = true);

// ---- all tweens ----

class Tweens {
public:
    static void Update(); // called by App::Frame
    // Stops all tweens that change this target, also those inside sequences. If the target is a scene object, this includes the tweens of
    // its transform and its components.
    static void StopTweensOf(const Object& target);
    static void StopAll(); // stops all tweens except those that change objects which are kept across scenes
    static void Clear();   // removes all tweens without exception
    static int Count();    // for tests
};

// ---- implementation ----

namespace detail {

// Sets the animated value. The progress is 0 at the start of the tween and 1 at the end of its first cycle. Some eases go below 0 or above 1,
// and so does Loop::Incremental in later cycles.
using ShowProgress = std::function<void(float progress)>;

// Creates a tween and starts it. `begin` is called when the tween starts to move, so that it can read the start value. The function that it
// returns is then called in each frame.
Tween MakeTween(const Object* target, float seconds, std::function<ShowProgress()> begin);

// Does the same with two simpler functions. `readStart()` is called when the tween starts to move. Its result is passed to
// `apply(start, progress)`, which is then called in each frame.
template <class ReadStart, class Apply> Tween MakeTween(const Object* target, float seconds, ReadStart readStart, Apply apply) {
    const auto begin = [readStart, apply]() -> ShowProgress { return [apply, start = readStart()](float progress) { apply(start, progress); }; };
    return MakeTween(target, seconds, begin);
}

// Returns the value between `from` and `to` at this progress.
template <class T> T Mix(const T& from, const T& to, float progress) {
    if (progress == 1) return to; // exactly, without rounding errors
    if constexpr (std::is_integral_v<T>) return T(std::llround(double(from) + (double(to) - double(from)) * double(progress)));
    else return T(from + (to - from) * progress);
}
Colour Mix(const Colour& from, const Colour& to, float progress);             // never returns a negative component
Quaternion Mix(const Quaternion& from, const Quaternion& to, float progress); // takes the shorter direction

int SwingCount(float seconds, int vibrato);
// Returns the offset of a punch as a fraction of its amount.
float PunchOffset(float progress, int swingCount, float elasticity);
// Chooses random directions for a shake. Returns a function that calculates the offset from the original value.
std::function<Vector3(float progress)> CreateRandomShake(Vector3 strength, int swingCount, float randomness, bool fadesOut);

template <class Vector> auto& ValueOnAxis(Vector& vector, Axis axis) { return (&vector.x)[int(axis)]; }

} // namespace detail

template <class Target, class Get, class Set> Tween TweenTo(Target& target, Get get, Set set, ValueFrom<Target, Get> to, float seconds) {
    using Value = ValueFrom<Target, Get>;
    const auto readStart = [&target, get]() -> Value { return std::invoke(get, target); };
    const auto apply = [&target, set, to](const Value& from, float progress) { std::invoke(set, target, detail::Mix(from, to, progress)); };
    return detail::MakeTween(&target, seconds, readStart, apply);
}

template <class T, class Set> Tween TweenBetween(T from, T to, float seconds, Set set, const Object* owner) {
    detail::ShowProgress apply;
    if constexpr (std::is_integral_v<T>) {
        apply = [=, lastNumber = std::optional<T>()](float progress) mutable {
            const T number = detail::Mix(from, to, progress);
            if (number == lastNumber) return;
            lastNumber = number;
            set(number);
        };
    } else {
        apply = [=](float progress) { set(detail::Mix(from, to, progress)); };
    }
    return detail::MakeTween(owner, seconds, [apply] { return apply; });
}

template <class Target, class Get, class Set> Tween TweenAxis(Target& target, Get get, Set set, Axis axis, float to, float seconds) {
    const auto getComponent = [get, axis](Target& object) {
        auto vector = std::invoke(get, object);
        return detail::ValueOnAxis(vector, axis);
    };
    const auto setComponent = [get, set, axis](Target& object, float value) {
        auto vector = std::invoke(get, object);
        detail::ValueOnAxis(vector, axis) = value;
        std::invoke(set, object, vector);
    };
    return TweenTo(target, getComponent, setComponent, to, seconds);
}

template <class Target, class Get, class Set>
Tween TweenPunch(Target& target, Get get, Set set, ValueFrom<Target, Get> amount, float seconds, int vibrato, float elasticity) {
    using Value = ValueFrom<Target, Get>;
    const int swingCount = detail::SwingCount(seconds, vibrato);
    const auto readOriginal = [&target, get]() -> Value { return std::invoke(get, target); };
    const auto apply = [&target, set, amount, elasticity, swingCount](const Value& original, float progress) {
        std::invoke(set, target, original + amount * detail::PunchOffset(progress, swingCount, elasticity));
    };
    return detail::MakeTween(&target, seconds, readOriginal, apply).Eased(Ease::Linear);
}

template <class Target, class Get, class Set>
Tween TweenShake(Target& target, Get get, Set set, Vector3 strength, float seconds, int vibrato, float randomness, bool fadesOut) {
    struct Start {
        ValueFrom<Target, Get> original;
        std::function<Vector3(float progress)> offsetAt;
    };
    const int swingCount = detail::SwingCount(seconds, vibrato);
    const auto readStart = [=, &target] { return Start{std::invoke(get, target), detail::CreateRandomShake(strength, swingCount, randomness, fadesOut)}; };
    const auto apply = [&target, set](const Start& start, float progress) { std::invoke(set, target, start.original + start.offsetAt(progress)); };
    return detail::MakeTween(&target, seconds, readStart, apply).Eased(Ease::Linear);
}

} // namespace engine
