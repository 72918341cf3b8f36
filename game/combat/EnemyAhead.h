#pragma once
#include "game/Game.h"

namespace zento {

// Whom a weapon is aimed at, and where its shot will meet him.
struct EnemyAhead {
    // The nearest one before a car: within so many metres, and degrees to either side of its way.
    static SceneObject* Find(const Transform& car, const std::vector<Ref<SceneObject>>& enemies, float reach, float widest);
    // Where he will be if he drives on as he does, along the track or wherever he goes.
    static Vector3 PlaceAfter(const SceneObject& enemy, float seconds);
};

} // namespace zento
