#include "game/combat/EnemyAhead.h"

#include "engine/physics/RigidBody.h"
#include "game/race/ScoreManager.h"
#include "game/vehicle/CarControlBase.h"

namespace zento {

SceneObject* EnemyAhead::Find(const Transform& car, const std::vector<Ref<SceneObject>>& enemies, float maxDistance, float maxAngle) {
    SceneObject* nearest = nullptr;
    float nearestDistance = maxDistance;
    for (const Ref<SceneObject>& enemy : enemies) {
        if (!enemy) continue;
        const Vector3 toEnemy = enemy->transform.Position() - car.Position();
        const float distance = toEnemy.Length();
        const bool isNearer = nearest ? distance < nearestDistance : distance <= maxDistance;
        if (!isNearer || Angle(car.Forward(), toEnemy) > maxAngle) continue;
        nearest = enemy;
        nearestDistance = distance;
    }
    return nearest;
}

static Vector3 VelocityOf(const SceneObject& enemy) {
    // The cars of other racers are moved to the positions that the server sends, so their bodies have no velocity. Use the speed that the
    // server sends.
    if (const auto* car = enemy.Get<CarControlBase>()) {
        const float metresPerSecond = car->speed / 3.6f;
        return enemy.transform.Forward() * metresPerSecond;
    }
    const auto* body = enemy.Get<RigidBody>();
    return body ? body->Velocity() : Vector3{};
}

Vector3 EnemyAhead::PredictPosition(const SceneObject& enemy, float seconds) {
    const Vector3 position = enemy.transform.Position();
    const Vector3 straightMovement = VelocityOf(enemy) * seconds;
    const PerfectRacerScript* track = ScoreManager::instance ? ScoreManager::instance->racerScript.Get() : nullptr;
    const Vector3 movementAlongTrack = track ? track->MovementAlongTrack(position, straightMovement.Length()).trackOffset : Vector3{};
    const bool followsTrack = Dot(movementAlongTrack.Normalized(), straightMovement.Normalized()) > 0.7f; // less than about 45 degrees apart
    return position + (followsTrack ? movementAlongTrack : straightMovement);
}

} // namespace zento
