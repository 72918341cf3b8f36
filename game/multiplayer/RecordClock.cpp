#include "game/multiplayer/RecordClock.h"

#include <algorithm>
#include <cmath>

namespace zento {

void RecordClock::Restart(double expectedSendTime) {
    sendTime = expectedSendTime;
    recordCount = 1;
    previousError = 0;
}

void RecordClock::Advance(float secondsSincePreviousRecord, double expectedSendTime) {
    constexpr float maxError = 0.5f;         // seconds; with a larger error, the clock has to start again
    constexpr float usualMaxError = 0.1f;    // seconds
    constexpr float usualCorrection = 0.05f; // the part of the error that is corrected
    constexpr float fastCorrection = 0.5f;
    sendTime += double(secondsSincePreviousRecord);
    const float error = float(expectedSendTime - sendTime);
    if (std::abs(error) > maxError) {
        Restart(expectedSendTime);
        return;
    }
    ++recordCount;
    // A single late record means nothing. But if the next one is late, too, the opponent's game has paused for a moment.
    const bool isFarOff = std::abs(error) > usualMaxError;
    const bool isFarOffAgain = isFarOff && std::abs(previousError) > usualMaxError && error * previousError > 0;
    const float averagingCorrection = 1 / float(recordCount); // at first, the clock shows the average of all records
    const float correction = isFarOffAgain ? fastCorrection : std::max(averagingCorrection, usualCorrection);
    sendTime += double(error * correction);
    previousError = error;
}

} // namespace zento
