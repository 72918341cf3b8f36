#pragma once
#include "game/Game.h"
#include "game/online/records/RaceModeRecords.h"

namespace zento {

class CustomButton;

// Base class of the two cells that show a tournament. The cell counts down to the start and the end of the tournament. When a countdown ends,
// the cell changes to the next state without a new request to the backend.
class RaceModesCell : public Component {
public:
    RaceModesEvent eventDetails; // the tournament
    std::string timerKey;        // name of the running countdown in EventTimer; empty if there is none

    virtual void ResetOnDisable();       // stops the countdown; called when the cell returns to its pool
    void DoDelayTournamentEventsTimer(); // starts the countdown to the end of the tournament
    void OnClickInfoBtn();               // opens the details of the tournament

    void Describe(Fields& fields) override;

protected:
    static constexpr int upcoming = 1, live = 2, completed = 3; // values of eventDetails.t_state

    virtual void UpdateUIBasedOnTState();
    void ListenToRaceButton(Action onClick); // replaces the previous action of the button
    bool RequireEntryFee() const;            // returns false if the player can't pay the entry fee; in this case, offers them the shop

    Ref<CustomButton> btn; // registers for the tournament, or starts a race
    Ref<Label> btnTxt, titleTxt, entryValueTxt, winnersValueTxt, timingValueTxt, prizeValueTxt, playersValueTxt, racersValueTxt;
    std::string liveColour = "#0ACA00"; // colour of statusImage while the tournament is live

private:
    static void InsufficientPopUP(const std::string& code, const std::string& title); // code is a currency after a blank, such as " ZC"
    void UpdateStatus();
    void UpdateTime();
    void TournamentTimerUpdate(const std::string& timer); // starts a countdown if timer is a number of seconds; otherwise shows it as text
    void ShowRemainingTime(int seconds);
    void OnCountdownEnded();

    std::vector<Ref<SceneObject>> raceNow; // parts of the button that are only shown while the player can race
    Ref<Picture> statusImage;
    Ref<Label> statusValueTxt, startsInTxt, startsInValueTxt;
    double countdownEnd = 0; // value that Time::RealNow() will have at the end of the countdown
};

} // namespace zento
