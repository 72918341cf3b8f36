#include "game/combat/EnemyAhead.h"

#include "engine/physics/RigidBody.h"
#include "game/race/ScoreManager.h"

#include <cmath>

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
    const auto* body = enemy.Get<RigidBody>();
    return body ? body->Velocity() : Vector3{};
}

// Returns how far a car moves to the side of the track before its driver has turned parallel to the track.
static Vector3 SidewaysMovement(const PerfectRacerScript& track, Vector3 position, Vector3 velocity, float seconds) {
    constexpr float turningTime = 0.5f;    // seconds in which the driver takes back most of the sideways speed
    constexpr float distanceToMeasure = 2; // metres along the track that show its direction
    const Vector3 trackDirection = track.MovementAlongTrack(position, distanceToMeasure).trackOffset.Normalized();
    Vector3 sidewaysVelocity = velocity - trackDirection * Dot(velocity, trackDirection);
    sidewaysVelocity.y = 0;
    return sidewaysVelocity * (turningTime * (1 - std::exp(-seconds / turningTime)));
}

Vector3 EnemyAhead::PredictPosition(const SceneObject& enemy, float seconds) {
    const Vector3 position = enemy.transform.Position();
    const Vector3 velocity = VelocityOf(enemy);
    const Vector3 straightMovement = velocity * seconds;
    const PerfectRacerScript* track = ScoreManager::instance ? ScoreManager::instance->racerScript.Get() : nullptr;
    const Vector3 movementAlongTrack = track ? track->MovementAlongTrack(position, straightMovement.Length()).trackOffset : Vector3{};
    const bool followsTrack = Dot(movementAlongTrack.Normalized(), straightMovement.Normalized()) > 0.7f; // less than about 45 degrees apart
    if (!followsTrack) return position + straightMovement;
    return position + movementAlongTrack + SidewaysMovement(*track, position, velocity, seconds);
}

} // namespace zento
