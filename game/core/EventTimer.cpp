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
    const auto found = std::find_if(timerEvents.begin(), timerEvents.end(), [&](const auto& event) { return event->key == key; });
    return found == timerEvents.end() ? nullptr : *found;
}

void EventTimer::EventDetails::Add(RemainingCallback remainingTime, Action onTimeComplete, const Object* owner) {
    if (remainingTime) owner ? RemainingTime.Add(owner, std::move(remainingTime)) : RemainingTime.Add(std::move(remainingTime));
    if (onTimeComplete) owner ? TimeCompleteEvent.Add(owner, std::move(onTimeComplete)) : TimeCompleteEvent.Add(std::move(onTimeComplete));
}

void EventTimer::EventDetails::Replace(RemainingCallback remainingTime, Action onTimeComplete, const Object* owner) {
    RemainingTime.Clear();
    TimeCompleteEvent.Clear();
    Add(std::move(remainingTime), std::move(onTimeComplete), owner);
}

void EventTimer::EventDetails::Report(double now) {
    RemainingTimeValue = std::max(0, int(ExpiryTime - now));
    RemainingTime.Raise(RemainingTimeValue);
}

void EventTimer::RegisterForTimer(const std::string& key, int seconds, RemainingCallback remainingTime, Action onTimeComplete, const Object* owner) {
    std::shared_ptr<EventDetails> event = Find(key);
    if (!event) {
        event = std::make_shared<EventDetails>();
        event->key = key;
        timerEvents.push_back(event);
    }
    const double now = Time::RealNow();
    event->ExpiryTime = int(std::min(now + seconds, double(std::numeric_limits<int>::max())));
    event->Replace(std::move(remainingTime), std::move(onTimeComplete), owner);
    event->Report(now);
}

void EventTimer::SubscribeForTimer(const std::string& key, RemainingCallback remainingTime, Action onTimeComplete, const Object* owner) {
    if (const auto event = Find(key)) event->Add(std::move(remainingTime), std::move(onTimeComplete), owner);
}

void EventTimer::UnSubscribeForTimer(const std::string& key, const Object* owner) {
    const auto event = Find(key);
    if (!event) return;
    event->RemainingTime.Remove(owner);
    event->TimeCompleteEvent.Remove(owner);
}

void EventTimer::UpdateEvents(const std::string& key, RemainingCallback remainingTime, Action onTimeComplete, const Object* owner) {
    if (const auto event = Find(key)) event->Replace(std::move(remainingTime), std::move(onTimeComplete), owner);
}

void EventTimer::RemoveEvent(const std::string& key) {
    std::erase_if(timerEvents, [&](const auto& event) {
        if (event->key != key) return false;
        event->Replace({}, {}, nullptr); // also when it is being told right now
        return true;
    });
}

int EventTimer::ExpiryTime(const std::string& key) const {
    const auto event = Find(key);
    return event ? event->ExpiryTime : 0;
}

int EventTimer::RemainingTime(const std::string& key) const {
    const auto event = Find(key);
    return event ? event->RemainingTimeValue : 0;
}

void EventTimer::Frame() {
    const double now = Time::RealNow();
    if (std::floor(now) == std::floor(_time)) return; // with each whole second, so that no number is left out
    _time = now;
    // After such a frame, as when the device has slept, the answers that came meanwhile are heard before anything is over.
    constexpr float standstill = 2; // s
    const bool hasStoodStill = Time::RealDelta() > standstill;
    const auto visited = timerEvents; // callbacks may add and remove countdowns
    for (const auto& event : visited) {
        if (Find(event->key) != event) continue;
        if (now <= event->ExpiryTime || hasStoodStill) {
            event->Report(now);
            continue;
        }
        // One a tick. It is gone before it is told, so that it can be registered anew.
        if (now - event->ExpiryTime > standstill) _time = 0; // nor do the others wait any longer: the next frame ticks again
        event->RemainingTimeValue = 0;
        std::erase(timerEvents, event);
        event->TimeCompleteEvent.Raise();
        return;
    }
}

} // namespace zento
