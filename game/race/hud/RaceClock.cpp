/*
 * Supplies the clocks of multiplayer races with the elapsed time, its text, a pulse animation and
 * a warning sound that can be cut short.
 */
#include "game/race/hud/RaceClock.h"

#include "engine/math/Scalar.h"
#include "engine/time/Time.h"
#include "game/core/audio/SoundEffect.h"
#include "game/multiplayer/MySocketManager.h"

#include <algorithm>
#include <cmath>

namespace zento {

float SecondsSinceRaceStart() {
    const MySocketManager* socket = MySocketManager::instance;
    return socket ? float(Time::RealNow() - socket->raceStartedTime) : 0;
}

std::string FinishTimeText(float seconds) {
    // Rounds to whole milliseconds before splitting, so that a carry reaches the minutes: 59.9996
    // gives 60000 and then 01:00:000. Negative times count as 0.
    const long milliseconds = std::lrint(double(std::max(seconds, 0.0f)) * 1000);
    char text[32];
    std::snprintf(text, sizeof text, "%02ld:%02ld:%03ld", milliseconds / 60000, milliseconds / 1000 % 60, milliseconds % 1000);
    return text;
}

void PulseClock(Transform& clock, float& blinkFactor) {
    if (blinkFactor == 0) return;
    constexpr float maxScale = 1.3f;
    constexpr float changePerSecond = 1.5f;
    const float scale = clock.LocalScale().x + blinkFactor * Time::Delta() * changePerSecond;
    // Only the direction changes here, never to 0, so the pulse goes on until the caller sets 0.
    // Growing from 1 to 1.3 takes 0.2 seconds.
    if (scale >= maxScale) blinkFactor = -1;
    else if (scale <= 1) blinkFactor = 1;
    clock.SetLocalScale(Clamp(scale, 1.0f, maxScale));
}

void WarningSound::Play(BaseSFSGroupMixer& group, SoundType type) {
    Stop();
    effect = group.PlaySFX(type);
}

void WarningSound::Stop() {
    const bool isPlaying = bool(*this);
    // An effect whose sound has ended is only forgotten, not stopped.
    if (isPlaying) effect->StopSource();
    effect = nullptr;
}

// SoundEffects are reused. When a sound has ended, its SoundEffect has no data.
WarningSound::operator bool() const { return effect && effect->currentData; }

} // namespace zento
