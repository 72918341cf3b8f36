#pragma once
#include "game/Game.h"

namespace zento {

class CharacterHandler;
class WaypointCircuit;

// The lanes, parked vehicles and pedestrian places of one track. SpawnVehicles loads it at the start of a race.
class TrackSet : public Component {
public:
    static constexpr int MaxCharacterCount = 20;

    Ref<WaypointCircuit> forwardCircuit, backwardCircuit; // the lanes of the traffic
    Ref<WaypointCircuit> botCircuit;                      // the racing line of the bots
    Ref<SceneObject> staticTrafficVehicleSet;             // contains the parked vehicles
    Ref<SceneObject> characterSet;                        // contains the places for pedestrians
    std::vector<Ref<SceneObject>> characterSlots;         // groups of places for pedestrians

    void SetSlot(); // chooses at random which places for pedestrians are used in this race
    const std::vector<Ref<CharacterHandler>>& walkablePathsSet() const { return walkablePaths; } // the chosen places
    void Describe(Fields& fields) override;

private:
    std::vector<Ref<CharacterHandler>> walkablePaths;
};

} // namespace zento
