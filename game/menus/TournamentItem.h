#pragma once
#include "game/menus/RaceModesCell.h"

namespace zento {

// A tournament on offer.
class TournamentItem : public RaceModesCell {
public:
    using OnRace = std::function<void(bool isRegister, int index, const MultiplayerRaceDetails& rd)>;
    void Initialize(const RaceModesEvent& raceEvent, int index, OnRace onComplete);
    void OnClickStandings(); // of one that has begun

    void Describe(Fields& fields) override;

protected:
    void UpdateUIBasedOnTState() override;

private:
    Ref<SceneObject> bg1, bg2, standingsButton;
};

} // namespace zento
