#pragma once
#include "game/menus/RaceModesCell.h"

namespace zento {

// A cell in the list of all tournaments.
class TournamentItem : public RaceModesCell {
public:
    // isRegister is true if the player wants to register, and false if they want to race. index is the number that was given to Initialize().
    using OnRace = std::function<void(bool isRegister, int index, const MultiplayerRaceDetails& rd)>;
    void Initialize(const RaceModesEvent& raceEvent, int index, OnRace onComplete); // onComplete is called when the race button is pressed
    void OnClickStandings();                                                        // opens the leaderboard of the tournament

    void Describe(Fields& fields) override;

protected:
    void UpdateUIBasedOnTState() override;

private:
    void OnClickRace(int index, const OnRace& onComplete);

    Ref<SceneObject> bg1, bg2;        // pictures 1 and 2; a third picture is visible if both are hidden
    Ref<SceneObject> standingsButton; // hidden before the tournament starts
};

} // namespace zento
