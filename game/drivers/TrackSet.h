#pragma once
#include "game/Game.h"

namespace zento {

class CharacterHandler;
class WaypointCircuit;

// What a race puts onto its track: the lanes of those that no player drives, parked cars, and places for pedestrians.
class TrackSet : public Component {
public:
    static constexpr int MaxCharacterCount = 20;

    Ref<WaypointCircuit> forwardCircuit, backwardCircuit; // the traffic's lanes
    Ref<WaypointCircuit> botCircuit;                      // the racing line
    Ref<SceneObject> staticTrafficVehicleSet, characterSet;
    std::vector<Ref<SceneObject>> characterSlots; // groups of places

    void SetSlot(); // draws the places that are taken in this race
    const std::vector<Ref<CharacterHandler>>& walkablePathsSet() const { return walkablePaths; }
    void Describe(Fields& fields) override;

private:
    std::vector<Ref<CharacterHandler>> walkablePaths;
};

} // namespace zento
