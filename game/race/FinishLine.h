#pragma once
#include "engine/physics/ContactListener.h"
#include "game/Game.h"

namespace zento {

class TrackpointsManager;

// Counts the local car's laps, and ends its race.
class FinishLine : public Component, public ContactListener {
public:
    int playerRank = 0;

    void AssignObjects();
    void SetLapsMesh();
    void GetHUDRef();
    void SetActiveFinishLine();
    void ShowLapObject(int lapIndex);
    void EliminationRaceComplete();

    void Describe(Fields& fields) override;
    void TriggerEntered(Collider& other) override;

private:
};

} // namespace zento
