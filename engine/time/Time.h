#pragma once

namespace engine {

// Three clocks. Game time follows the scale and stands still at 0; real time never does;
// fixed time advances by equal steps of game time, for physics.
class Time {
public:
    static float Delta() { return delta; } // game seconds since the last frame; the fixed step inside FixedStep
    static float RealDelta() { return realDelta; }
    static double Now() { return now; }         // game seconds since the start
    static double RealNow() { return realNow; } // real seconds since the start, read at the frame's beginning
    static float FixedDelta() { return fixedDelta; }
    static float FixedFraction() { return float(owed / fixedDelta); } // 0 to 1: how much of the next fixed step has passed
    static int FrameCount() { return frameCount; }
    static float Scale() { return scale; }
    static void SetScale(float newScale);              // 0 to 100
    static constexpr float maxFrameSeconds = 1.0f / 3; // of game time; after a stall the game goes on rather than jumping

    // For the frame loop. Stepped time makes every frame equally long, whatever the wall clock says.
    static void BeginFrame();
    static void BeginFrame(float realSeconds); // a frame of just this length
    static bool BeginFixedStep();              // true while a step is due
    static void EndFixedSteps();
    static void Reset();

private:
    static float delta, realDelta, fixedDelta, scale, frameDelta;
    static double now, realNow, owed;
    static int frameCount;
};

} // namespace engine
