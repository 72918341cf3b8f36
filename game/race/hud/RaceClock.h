#pragma once
#include "game/core/ClockText.h"
#include "game/core/audio/BaseSFSGroupMixer.h"

// Helpers for the clocks of multiplayer races. Used by GameHUD_Multiplayer and WaitingForResultScreen.
namespace zento {

// The colour of a clock when little time is left. A darker red would be hard to read on the dark background.
inline constexpr Colour urgent{1, 0.3f, 0.26f, 1};

float SecondsSinceRaceStart();             // seconds since the start of the multiplayer race
std::string FinishTimeText(float seconds); // minutes, seconds and milliseconds: 01:23:457

// Makes a clock grow and shrink. Call this in each frame. `blinkFactor` is 1 while the clock grows, -1 while it shrinks, and 0 while it rests. Set it
// to 1 to start the animation.
void PulseClock(Transform& clock, float& blinkFactor);

// A warning sound that can be stopped before its end.
class WarningSound {
public:
    void Play(BaseSFSGroupMixer& group, SoundType type);
    void Stop();
    explicit operator bool() const; // true while the sound is playing

private:
    Ref<SoundEffect> effect;
};

} // namespace zento
