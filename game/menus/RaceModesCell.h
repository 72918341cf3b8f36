#pragma once
#include "game/Game.h"
#include "game/online/records/RaceModeRecords.h"

namespace zento {

class CustomButton;

// What the two cells of a tournament share: its state, the time to its start or end, and whether it can be raced in.
// It moves on by itself when a countdown ends.
class RaceModesCell : public Component {
public:
    RaceModesEvent eventDetails;
    std::string timerKey; // of the countdown; empty: none

    virtual void ResetOnDisable();       // back to the pool
    void DoDelayTournamentEventsTimer(); // to its end
    void OnClickInfoBtn();

    void Describe(Fields& fields) override;

protected:
    static constexpr int upcoming = 1, live = 2, completed = 3; // t_state

    virtual void UpdateUIBasedOnTState();
    // On a click, and after its sound.
    void ListenToRaceButton(Action onClick);
    bool CanPayEntry() const; // otherwise the player is shown the way to the shop

    Ref<CustomButton> btn;
    Ref<Label> btnTxt, titleTxt, entryValueTxt, winnersValueTxt, timingValueTxt, prizeValueTxt, playersValueTxt, racersValueTxt;
    std::string liveColour = "#0ACA00";

private:
    static void InsufficientPopUP(const std::string& code, const std::string& title);
    void TournamentTimerUpdate(const std::string& timer);
    void ShowRemaining(int seconds);
    void OnCountdownOver();

    std::vector<Ref<SceneObject>> raceNow; // the button's looks when nothing else is to be done
    Ref<Picture> statusImage;
    Ref<Label> statusValueTxt, startsInTxt, startsInValueTxt;
    double countdownEnd = 0; // real time
};

} // namespace zento
