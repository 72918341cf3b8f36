/*
 * Draws by chance whether an effect appears, and makes it at a given slot or one picked from
 * several.
 */
#pragma once
#include "engine/math/Random.h"
#include "engine/object/Template.h"
#include "game/Game.h"

// What surroundings show by chance, and where.
namespace zento {

inline bool HappensThisTime() { return Random::Fraction() > 0.5f; }

// Null when the slot or the template is unset, so callers must test the result before use.
inline SceneObject* PutInto(const Ref<SceneObject>& slot, const Asset<Template>& effect) {
    return slot && effect ? effect->Instantiate(slot->transform.Position(), slot->transform.Rotation(), slot) : nullptr;
}

inline SceneObject* PutIntoOneOf(const std::vector<Ref<SceneObject>>& slots, const Asset<Template>& effect) {
    return slots.empty() ? nullptr : PutInto(slots[size_t(Random::Range(0, int(slots.size())))], effect);
}

} // namespace zento
