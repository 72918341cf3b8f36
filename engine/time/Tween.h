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

// Changes that are spread over time:
//
//     TweenLocalPosition(door, {0, 2, 0}, 0.4f).Eased(Ease::OutBack).Then([this] { OnOpen(); });
//
//     show = TweenSequence(this);
//     show.Append(TweenScale(box, 1, 0.3f)).Join(TweenRotationBy(box, {0, 0, 720}, 0.3f)).Wait(1).Call([this] { Next(); });
//
// A tween starts by itself, with the value that its target has then, and ends quietly when its target is destroyed.
namespace engine {

class Transform;
struct TweenState;

enum class Loop {
    Restart,
    Yoyo,        // there and back again
    Incremental, // on from where it ended
};
inline constexpr int endless = -1;

// Names a tween or sequence. Copies name the same one. It can be played again after its end.
class Tween {
public:
    Tween() = default;
    explicit Tween(std::shared_ptr<TweenState> state) : state(std::move(state)) {}
    Tween(const Tween&) = default;
    Tween(Tween&&) = default;
    Tween& operator=(const Tween&) = default;
    Tween& operator=(Tween&&) = default;
    // One of no length takes effect at once when nobody keeps it: at the end of the statement that makes it.
    ~Tween() {
        if (state) JumpIfInstant();
    }

    // ---- how it runs ----
    Tween& Eased(Ease ease);
    Tween& DelayedBy(float seconds);                     // waits first, once, however often it repeats
    Tween& Repeat(int times, Loop loop = Loop::Restart); // or `endless`
    Tween& InRealTime();                                 // also while the game stands still
    Tween& Then(std::function<void()> action);           // once, when it next ends; several may be added, also later

    // ---- control ----
    void Pause();
    void Play();                         // on from where it paused
    void Restart(bool withDelay = true); // from the start
    void Complete();                     // at once to its end, which counts as ending
    void Stop();                         // where it is; nobody is told
    bool IsPlaying() const;              // neither paused nor done
    bool IsDone() const;                 // ended, stopped, or never made; a routine can wait for it
    explicit operator bool() const { return !IsDone(); }

protected:
    void JumpIfInstant() const;
    std::shared_ptr<TweenState> state;
};

// Tweens and actions on one time line.
class Sequence : public Tween {
public:
    using Tween::Tween;
    Sequence& Append(Tween tween);                // after everything so far
    Sequence& Join(Tween tween);                  // together with the last one appended
    Sequence& Insert(float seconds, Tween tween); // at this time of the sequence
    Sequence& Call(std::function<void()> action); // after everything so far, each time round
    Sequence& CallAt(float seconds, std::function<void()> action);
    Sequence& Wait(float seconds);
    Sequence& PrependWait(float seconds); // moves everything so far back
};
// It ends with its owner, and when the targets of all its tweens are gone.
Sequence TweenSequence(const Object* owner = nullptr);

// ---- what can be changed ----

template <class Target, class Get> using GotFrom = std::remove_cvref_t<std::invoke_result_t<Get, Target&>>;
// Any value through its getter and setter, which may be members: TweenTo(lamp, &Lamp::Power, &Lamp::SetPower, 5, 1).
template <class Target, class Get, class Set> Tween TweenTo(Target& target, Get get, Set set, GotFrom<Target, Get> to, float seconds);
// From one value to another. Whole numbers are set only when they change.
template <class T, class Set> Tween TweenBetween(T from, T to, float seconds, Set set, const Object* owner = nullptr);

enum class Axis { X, Y, Z };
// One axis of a vector, leaving the others to whoever else moves them.
template <class Target, class Get, class Set> Tween TweenAxis(Target& target, Get get, Set set, Axis axis, float to, float seconds);

// There and back: swings in the direction of `amount`, ever less. `vibrato` is in swings a second; `elasticity`, 0 to 1,
// is how far it also swings to the other side.
template <class Target, class Get, class Set>
Tween TweenPunch(Target& target, Get get, Set set, GotFrom<Target, Get> amount, float seconds, int vibrato = 10, float elasticity = 1);
// By chance about where it is, up to `strength` on each axis. `randomness`: degrees by which each swing leaves the line
// of the last.
template <class Target, class Get, class Set>
Tween TweenShake(Target& target, Get get, Set set, Vector3 strength, float seconds, int vibrato = 10, float randomness = 90, bool fadesOut = true);

Tween TweenPosition(Transform& target, Vector3 to, float seconds);
Tween TweenPosition(Transform& target, Axis axis, float to, float seconds);
Tween TweenLocalPosition(Transform& target, Vector3 to, float seconds);
Tween TweenLocalPosition(Transform& target, Axis axis, float to, float seconds);
Tween TweenScale(Transform& target, Vector3 to, float seconds);
Tween TweenScale(Transform& target, float to, float seconds);
Tween TweenScale(Transform& target, Axis axis, float to, float seconds);
// Local: to these angles, each the shorter way round; or by so many degrees, also several times round.
Tween TweenRotation(Transform& target, Vector3 to, float seconds);
Tween TweenRotationBy(Transform& target, Vector3 degrees, float seconds);
Tween PunchPosition(Transform& target, Vector3 amount, float seconds, int vibrato = 10, float elasticity = 1); // local
Tween PunchScale(Transform& target, Vector3 amount, float seconds, int vibrato = 10, float elasticity = 1);
Tween ShakePosition(Transform& target, Vector3 strength, float seconds, int vibrato = 10, float randomness = 90, bool fadesOut = true); // local

class Tweens {
public:
    static void Update(); // for the frame loop
    // Stops what changes this target, also inside sequences; for a scene object, with its transform and components.
    static void StopTweensOf(const Object& target);
    static void StopAll(); // but not those of objects that are kept across scenes
    static void Clear();   // all
    static int Count();
};

// ---- how it works ----

namespace detail {

// Shows the state at a progress, which is 1 at the end and may lie outside 0 to 1.
using ShowProgress = std::function<void(float progress)>;
// `begin` is called when the tween starts to move, and reads the value it starts from.
Tween MakeTween(const Object* target, float seconds, std::function<ShowProgress()> begin);

template <class T> T Mix(const T& from, const T& to, float progress) {
    if (progress == 1) return to;
    if constexpr (std::is_integral_v<T>) return T(std::llround(double(from) + (double(to) - double(from)) * double(progress)));
    else return T(from + (to - from) * progress);
}
Colour Mix(const Colour& from, const Colour& to, float progress);             // never below 0
Quaternion Mix(const Quaternion& from, const Quaternion& to, float progress); // the shorter way

float PunchAt(float progress, int swings, float elasticity);
std::function<Vector3(float progress)> MakeShake(Vector3 strength, int swings, float randomness, bool fadesOut);
int SwingsIn(float seconds, int vibrato);

template <class Vector> auto& Part(Vector& vector, Axis axis) { return (&vector.x)[int(axis)]; }

} // namespace detail

template <class Target, class Get, class Set> Tween TweenTo(Target& target, Get get, Set set, GotFrom<Target, Get> to, float seconds) {
    return detail::MakeTween(&target, seconds, [&target, get, set, to]() -> detail::ShowProgress {
        return [&target, set, from = GotFrom<Target, Get>(std::invoke(get, target)), to](float progress) {
            std::invoke(set, target, detail::Mix(from, to, progress));
        };
    });
}

template <class T, class Set> Tween TweenBetween(T from, T to, float seconds, Set set, const Object* owner) {
    return detail::MakeTween(owner, seconds, [=]() -> detail::ShowProgress {
        if constexpr (std::is_integral_v<T>)
            return [=, shown = std::optional<T>()](float progress) mutable {
                const T value = detail::Mix(from, to, progress);
                if (shown != value) set(*(shown = value));
            };
        else return [=](float progress) { set(detail::Mix(from, to, progress)); };
    });
}

template <class Target, class Get, class Set> Tween TweenAxis(Target& target, Get get, Set set, Axis axis, float to, float seconds) {
    return TweenTo(
        target,
        [get, axis](Target& t) {
            auto whole = std::invoke(get, t);
            return detail::Part(whole, axis);
        },
        [get, set, axis](Target& t, float value) {
            auto whole = std::invoke(get, t);
            detail::Part(whole, axis) = value;
            std::invoke(set, t, whole);
        },
        to, seconds);
}

template <class Target, class Get, class Set>
Tween TweenPunch(Target& target, Get get, Set set, GotFrom<Target, Get> amount, float seconds, int vibrato, float elasticity) {
    return detail::MakeTween(&target, seconds,
                             [&target, get, set, amount, elasticity, swings = detail::SwingsIn(seconds, vibrato)]() -> detail::ShowProgress {
                                 return [&target, set, amount, elasticity, swings, rest = std::invoke(get, target)](float progress) {
                                     std::invoke(set, target, rest + amount * detail::PunchAt(progress, swings, elasticity));
                                 };
                             })
        .Eased(Ease::Linear);
}

template <class Target, class Get, class Set>
Tween TweenShake(Target& target, Get get, Set set, Vector3 strength, float seconds, int vibrato, float randomness, bool fadesOut) {
    return detail::MakeTween(&target, seconds,
                             [=, &target, swings = detail::SwingsIn(seconds, vibrato)]() -> detail::ShowProgress {
                                 return [&target, set, rest = std::invoke(get, target), offset = detail::MakeShake(strength, swings, randomness, fadesOut)](
                                            float progress) { std::invoke(set, target, rest + offset(progress)); };
                             })
        .Eased(Ease::Linear);
}

} // namespace engine
