#pragma once
#include "engine/math/Random.h"
#include "engine/object/Template.h"
#include "game/Game.h"

// Functions for effects that appear beside the track in some races, for example fireworks. A slot is an object that marks a possible position.
namespace zento {

// Returns true in half of the cases.
inline bool FlipCoin() { return Random::Fraction() > 0.5f; }

inline SceneObject* SpawnInSlot(const Ref<SceneObject>& slot, const Asset<Template>& effect) {
    if (!slot || !effect) return nullptr;
    return effect->Instantiate(slot->transform.Position(), slot->transform.Rotation(), slot);
}

inline SceneObject* SpawnInRandomSlot(const std::vector<Ref<SceneObject>>& slots, const Asset<Template>& effect) {
    if (slots.empty()) return nullptr;
    const int slotIndex = Random::Range(0, int(slots.size()));
    return SpawnInSlot(slots[size_t(slotIndex)], effect);
}

} // namespace zento
