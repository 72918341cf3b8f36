#include "game/core/EventTimer.h"

#include "engine/time/Time.h"

#include <algorithm>
#include <cmath>
#include <limits>

namespace zento {

static const RegisterComponent<EventTimer> eventTimer("EventTimer");

std::span<const EnumName> NamesOf(TimerEventType) {
    static constexpr EnumName names[] = {
        {0, "OTP_ResendEnable"},
        {1, "LoanOrFreeCarClaim"},
        {2, "Maintenance"},
        {3, "LeaderBoardRemainingTimer"},
        {4, "DailyMissions"},
        {5, "MultiplayerMatchMaking"},
        {6, "MultiplayerErrorTime"},
        {7, "MultiplayerRaceCompletionTimer"},
        {8, "ProfileScreenSeasonTimer"},
        {9, "OnLoanRemainingTimer"},
        {10, "OnRentInRemainingTime"},
        {11, "OnRentOutRemainingTime"},
        {12, "MegaRacingTournamentTimer"},
        {13, "CarChargeTimer"},
        {14, "NextSpinTimeFree"},
        {15, "NextSpinTimePaid"},
        {16, "TournamentTimer"},
        {17, "UpComingTournamentTimer"},
        {18, "ViewStatstimer"},
        {19, "RaceModesItemTimer"},
        {20, "WaitForResultTimerAfterTimeOut"},
        {21, "TournamentsInfoTimer"},
        {22, "shopTimer"},
        {23, "ManageFriendsTimeOut"},
        {24, "DailyLoginRewardsNextRewardTimer"},
        {25, "GarageRefresh"},
    };
    return names;
}

std::string TimerKey(TimerEventType type, const std::string& id) { return NamesOf(type)[size_t(type)].name + id; }

void EventTimer::Created() { RegisterSingleton(*this, instance); }

std::shared_ptr<EventTimer::EventDetails> EventTimer::Find(const std::string& key) const {
    const auto found = std::find_if(timerEvents.begin(), timerEvents.end(), [&key](const auto& countdown) { return countdown->key == key; });
    return found == timerEvents.end() ? nullptr : *found;
}

// ---- callbacks of a countdown ----

void EventTimer::EventDetails::AddCallbacks(RemainingCallback remainingTime, Action onTimeComplete, const Object* owner) {
    if (remainingTime && owner) RemainingTime.Add(owner, std::move(remainingTime));
    else if (remainingTime) RemainingTime.Add(std::move(remainingTime));
    if (onTimeComplete && owner) TimeCompleteEvent.Add(owner, std::move(onTimeComplete));
    else if (onTimeComplete) TimeCompleteEvent.Add(std::move(onTimeComplete));
}

void EventTimer::EventDetails::ReplaceCallbacks(RemainingCallback remainingTime, Action onTimeComplete, const Object* owner) {
    RemainingTime.Clear();
    TimeCompleteEvent.Clear();
    AddCallbacks(std::move(remainingTime), std::move(onTimeComplete), owner);
}

void EventTimer::EventDetails::ReportRemainingTime(double now) {
    RemainingTimeValue = std::max(0, int(ExpiryTime - now));
    RemainingTime.Raise(RemainingTimeValue);
}

// ---- adding and removing countdowns ----

void EventTimer::RegisterForTimer(const std::string& key, int seconds, RemainingCallback remainingTime, Action onTimeComplete, const Object* owner) {
    std::shared_ptr<EventDetails> countdown = Find(key);
    if (!countdown) {
        countdown = std::make_shared<EventDetails>();
        countdown->key = key;
        timerEvents.push_back(countdown);
    }
    const double now = Time::RealNow();
    countdown->ExpiryTime = int(std::min(now + seconds, double(std::numeric_limits<int>::max())));
    countdown->ReplaceCallbacks(std::move(remainingTime), std::move(onTimeComplete), owner);
    countdown->ReportRemainingTime(now);
}

void EventTimer::SubscribeForTimer(const std::string& key, RemainingCallback remainingTime, Action onTimeComplete, const Object* owner) {
    if (const auto countdown = Find(key)) countdown->AddCallbacks(std::move(remainingTime), std::move(onTimeComplete), owner);
}

void EventTimer::UnSubscribeForTimer(const std::string& key, const Object* owner) {
    const auto countdown = Find(key);
    if (!countdown) return;
    countdown->RemainingTime.Remove(owner);
    countdown->TimeCompleteEvent.Remove(owner);
}

void EventTimer::UpdateEvents(const std::string& key, RemainingCallback remainingTime, Action onTimeComplete, const Object* owner) {
    if (const auto countdown = Find(key)) countdown->ReplaceCallbacks(std::move(remainingTime), std::move(onTimeComplete), owner);
}

void EventTimer::RemoveEvent(const std::string& key) {
    const auto countdown = Find(key);
    if (!countdown) return;
    // Remove the callbacks first. One of them may have called this function, and the others must not be called any more.
    countdown->ReplaceCallbacks({}, {}, nullptr);
    std::erase(timerEvents, countdown);
}

int EventTimer::ExpiryTime(const std::string& key) const {
    const auto countdown = Find(key);
    return countdown ? countdown->ExpiryTime : 0;
}

int EventTimer::RemainingTime(const std::string& key) const {
    const auto countdown = Find(key);
    return countdown ? countdown->RemainingTimeValue : 0;
}

// ---- running ----

// Updates the countdowns once in each second of real time. At most one countdown ends in an update.
void EventTimer::Frame() {
    const double now = Time::RealNow();
    const bool isNewSecond = std::floor(now) != std::floor(_time);
    if (!isNewSecond) return;
    _time = now;

    // A very long frame means that the device was asleep. Don't end any countdowns yet. The game first handles replies from the backend that have
    // arrived in the meantime.
    constexpr float minSleepDuration = 2; // s
    const bool wasAsleep = Time::RealDelta() > minSleepDuration;

    const auto countdowns = timerEvents; // a copy, because callbacks can add and remove countdowns
    for (const auto& countdown : countdowns) {
        const bool isRemoved = Find(countdown->key) != countdown;
        if (isRemoved) continue;
        const bool hasEnded = now > countdown->ExpiryTime;
        if (!hasEnded || wasAsleep) {
            countdown->ReportRemainingTime(now);
            continue;
        }

        const bool isLongOverdue = now - countdown->ExpiryTime > minSleepDuration;
        if (isLongOverdue) _time = 0; // update again in the next frame, because other countdowns may be overdue, too
        countdown->RemainingTimeValue = 0;
        std::erase(timerEvents, countdown); // before the callbacks, because they can start a countdown with the same key
        countdown->TimeCompleteEvent.Raise();
        return;
    }
}

} // namespace zento
