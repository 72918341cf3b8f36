/*
 * Holds the references to the contents of a track and picks the pedestrian places for a race.
 */
#include "game/drivers/TrackSet.h"

#include "engine/math/Random.h"
#include "game/drivers/WaypointCircuit.h"
#include "game/world/people/CharacterHandler.h"

namespace zento {

static const RegisterComponent<TrackSet> trackSet("TrackSet");

void TrackSet::Describe(Fields& fields) {
    Component::Describe(fields);
    fields("forwardCircuit", forwardCircuit)("backwardCircuit", backwardCircuit)("botCircuit", botCircuit);
    fields("staticTrafficVehicleSet", staticTrafficVehicleSet)("characterSet", characterSet)("characterSlots", characterSlots);
}

void TrackSet::SetSlot() {
    walkablePaths.clear();
    // Takes the groups out of characterSlots, so a second call finds none and leaves walkablePaths
    // empty.
    const std::vector<Ref<SceneObject>> groups = std::exchange(characterSlots, {});
    for (const SceneObject* group : groups) {
        if (!group) continue;
        for (const SceneObject* place : group->Children()) {
            // The limit holds across all groups. Groups are filled in order, so later ones get
            // nothing once it is reached.
            if (int(walkablePaths.size()) == MaxCharacterCount) return;
            const bool isUsed = Random::Range(0, 10) <= 7; // 80 % of the places
            if (!isUsed) continue;
            if (CharacterHandler* character = place->Get<CharacterHandler>()) walkablePaths.emplace_back(character);
        }
    }
}

} // namespace zento
