#pragma once
#include "game/Game.h"

namespace zento {

// Finds enemies for a weapon and predicts where they will be.
struct EnemyAhead {
    // Returns the nearest enemy ahead of the car, or null. The enemy can be up to maxDistance metres away and up to maxAngle degrees off
    // the car's direction.
    static SceneObject* Find(const Transform& car, const std::vector<Ref<SceneObject>>& enemies, float maxDistance, float maxAngle);
    // Returns the expected position of an enemy after a number of seconds. An enemy who follows the track is expected to stay on it. All
    // others are expected to drive straight ahead.
    static Vector3 PredictPosition(const SceneObject& enemy, float seconds);
};

} // namespace zento
