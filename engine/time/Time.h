#pragma once

namespace engine {

// The game's clocks. They advance at the start of each frame and stand still until the next one.
//
// game time   for everything that moves in the game. `SetScale` changes its speed; at scale 0, the game is paused
// real time   always runs at the same speed, also while the game is paused
//
// Physics steps are equally long in game time, so a frame can have several steps or none.
//
// Other headers in this folder: Routine.h for functions that can wait, Tween.h for animations, MainThread.h, Workers.h and FrameTurns.h for
// slow work that must not hold up a frame, and LocalTime.h for dates.
class Time {
public:
    static float Delta() { return delta; }         // game seconds since the last frame; during a physics step, the length of the step
    static float RealDelta() { return realDelta; } // real seconds since the last frame
    static double Now() { return now; }            // game seconds since the game was started
    static double RealNow() { return realNow; }    // real seconds since the game was started; constant during a frame
    static int FrameCount() { return frameCount; }

    static float FixedDelta() { return fixedDelta; } // game seconds between two physics steps
    // Returns how much of the time between the last physics step and the next one has passed, from 0 to 1.
    static float FixedFraction() { return float(unsimulatedSeconds / fixedDelta); }

    static float Scale() { return scale; }
    static void SetScale(float newScale); // from 0 to 100; 1 is normal speed

    // At normal speed, game time advances by at most this much in a frame. So nothing jumps far ahead after the game has hung for a while.
    static constexpr float maxFrameSeconds = 1.0f / 3;

    // ---- for App::Frame ----
    static void BeginFrame();                  // advances the clocks by the real time since the last call
    static void BeginFrame(float realSeconds); // advances the clocks by a given time, for example in tests
    static bool BeginFixedStep();              // starts the next physics step and returns true; returns false if none is due
    static void EndFixedSteps();
    static void Reset(); // sets everything back to its initial value

private:
    static float delta, realDelta, fixedDelta, scale;
    static float frameDelta; // the value of `delta` outside of physics steps
    static double now, realNow;
    static double unsimulatedSeconds; // game time that has passed, but isn't covered by a physics step yet
    static int frameCount;
};

} // namespace engine
