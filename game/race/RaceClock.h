#pragma once
#include "game/core/ClockText.h"
#include "game/core/audio/BaseSFSGroupMixer.h"

// What the screens of a race against others show of its time.
namespace zento {

inline constexpr Colour urgent{1, 0.3f, 0.26f, 1}; // when little time is left; a deeper red cannot be read on the dark plates

float SecondsRaced();                                  // by now; the server may shorten the race, but not this
std::string FinishTimeText(float seconds);             // 01:23:457, with milliseconds
void PulseClock(Transform& clock, float& blinkFactor); // every frame; 0: it does not pulse, else 1 at first

// A warning that may be broken off.
class WarningSound {
public:
    void Play(BaseSFSGroupMixer& group, SoundType type);
    void Stop();
    explicit operator bool() const; // it is heard

private:
    Ref<SoundEffect> effect;
};

} // namespace zento
