#pragma once
#include "game/Game.h"

#include <span>

namespace zento {

// The names of the countdowns. An id may be added to run one for each object.
enum class TimerEventType : int {
    OTP_ResendEnable = 0,
    LoanOrFreeCarClaim = 1,
    Maintenance = 2,
    LeaderBoardRemainingTimer = 3,
    DailyMissions = 4,
    MultiplayerMatchMaking = 5,
    MultiplayerErrorTime = 6,
    MultiplayerRaceCompletionTimer = 7,
    ProfileScreenSeasonTimer = 8,
    OnLoanRemainingTimer = 9,
    OnRentInRemainingTime = 10,
    OnRentOutRemainingTime = 11,
    MegaRacingTournamentTimer = 12,
    CarChargeTimer = 13,
    NextSpinTimeFree = 14,
    NextSpinTimePaid = 15,
    TournamentTimer = 16,
    UpComingTournamentTimer = 17,
    ViewStatstimer = 18,
    RaceModesItemTimer = 19,
    WaitForResultTimerAfterTimeOut = 20,
    TournamentsInfoTimer = 21,
    shopTimer = 22,
    ManageFriendsTimeOut = 23,
    DailyLoginRewardsNextRewardTimer = 24,
    GarageRefresh = 25,
};
std::span<const EnumName> NamesOf(TimerEventType);

// "CarChargeTimer", or with an id "CarChargeTimer4711".
std::string TimerKey(TimerEventType type, const std::string& id = {});

// Named countdowns in whole seconds of real time, which outlive every scene. A callback that is given with an owner
// falls silent when the owner is destroyed; the countdown goes on.
class EventTimer : public Component {
public:
    static inline Ref<EventTimer> instance;

    using RemainingCallback = std::function<void(int seconds)>;

    // Starts or restarts a countdown; the remaining seconds are told at once and then about once a second.
    void RegisterForTimer(const std::string& key, int seconds, RemainingCallback remainingTime, Action onTimeComplete, const Object* owner = nullptr);
    // Add to, or take from, the callbacks of a countdown that is there. `owner` names them for the removal.
    void SubscribeForTimer(const std::string& key, RemainingCallback remainingTime, Action onTimeComplete, const Object* owner = nullptr);
    void UnSubscribeForTimer(const std::string& key, const Object* owner);
    // Replaces the callbacks of a countdown that is there.
    void UpdateEvents(const std::string& key, RemainingCallback remainingTime, Action onTimeComplete, const Object* owner = nullptr);
    void RemoveEvent(const std::string& key);        // without calling anything
    int ExpiryTime(const std::string& key) const;    // seconds since the start; 0 when there is no such countdown
    int RemainingTime(const std::string& key) const; // as last told; 0 when there is no such countdown

    void Created() override;
    void Frame() override;

private:
    struct EventDetails {
        std::string key;
        int ExpiryTime = 0;
        int RemainingTimeValue = 0;
        Event<int> RemainingTime;
        Event<> TimeCompleteEvent;

        void Add(RemainingCallback remainingTime, Action onTimeComplete, const Object* owner);
        void Replace(RemainingCallback remainingTime, Action onTimeComplete, const Object* owner);
        void Report(double now);
    };
    std::shared_ptr<EventDetails> Find(const std::string& key) const;

    std::vector<std::shared_ptr<EventDetails>> timerEvents; // in the order they were registered
    double _time = 0;                                       // of the last tick
};

} // namespace zento
