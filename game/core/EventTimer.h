#pragma once
#include "game/Game.h"

#include <span>

namespace zento {

// Kinds of countdowns. There can be several countdowns of the same kind with different ids, for example one for each car.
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

// Returns the key of a countdown, for example "CarChargeTimer", or "CarChargeTimer4711" with an id.
std::string TimerKey(TimerEventType type, const std::string& id = {});

// Runs countdowns, which are identified by keys. They run in real time and continue when the scene changes. The callbacks receive whole seconds.
// If a callback has an owner, it isn't called any more after the owner was destroyed. The countdown itself continues.
class EventTimer : public Component {
public:
    static inline Ref<EventTimer> instance;

    using RemainingCallback = std::function<void(int seconds)>;

    // Starts a countdown. If there is a countdown with this key, restarts it and replaces its callbacks. Calls remainingTime immediately, and then
    // once per second.
    void RegisterForTimer(const std::string& key, int seconds, RemainingCallback remainingTime, Action onTimeComplete, const Object* owner = nullptr);

    // The next four functions do nothing if there is no countdown with this key.

    // Adds callbacks to the countdown.
    void SubscribeForTimer(const std::string& key, RemainingCallback remainingTime, Action onTimeComplete, const Object* owner = nullptr);
    // Removes the callbacks of this owner.
    void UnSubscribeForTimer(const std::string& key, const Object* owner);
    // Replaces all callbacks of the countdown.
    void UpdateEvents(const std::string& key, RemainingCallback remainingTime, Action onTimeComplete, const Object* owner = nullptr);
    // Ends the countdown without calling anything.
    void RemoveEvent(const std::string& key);

    // These functions return 0 if there is no countdown with this key.
    int ExpiryTime(const std::string& key) const;    // when the countdown ends, in seconds since the start of the game
    int RemainingTime(const std::string& key) const; // remaining seconds

    void Created() override;
    void Frame() override;

private:
    struct EventDetails {
        std::string key;
        int ExpiryTime = 0; // when the countdown ends, in seconds since the start of the game
        int RemainingTimeValue = 0;
        Event<int> RemainingTime;
        Event<> TimeCompleteEvent;

        void AddCallbacks(RemainingCallback remainingTime, Action onTimeComplete, const Object* owner);
        void ReplaceCallbacks(RemainingCallback remainingTime, Action onTimeComplete, const Object* owner);
        void ReportRemainingTime(double now);
    };
    std::shared_ptr<EventDetails> Find(const std::string& key) const;

    std::vector<std::shared_ptr<EventDetails>> timerEvents; // in the order in which the countdowns were added
    double _time = 0;                                       // when the countdowns were last updated, in seconds
};

} // namespace zento
