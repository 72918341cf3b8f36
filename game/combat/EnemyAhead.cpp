#include "game/combat/EnemyAhead.h"

#include "engine/physics/RigidBody.h"
#include "game/race/ScoreManager.h"
#include "game/vehicle/CarControlBase.h"

namespace zento {

SceneObject* EnemyAhead::Find(const Transform& car, const std::vector<Ref<SceneObject>>& enemies, float reach, float widest) {
    SceneObject* nearest = nullptr;
    for (const Ref<SceneObject>& enemy : enemies) {
        const Vector3 way = enemy ? enemy->transform.Position() - car.Position() : Vector3{};
        if (!enemy || way.Length() > reach || (nearest && way.Length() == reach) || Angle(car.Forward(), way) > widest) continue;
        nearest = enemy;
        reach = way.Length();
    }
    return nearest;
}

// Another racer's car is moved by what is heard of it: only its speed is known.
static Vector3 VelocityOf(const SceneObject& enemy) {
    if (const auto* car = enemy.Get<CarControlBase>()) return enemy.transform.Forward() * (car->speed / 3.6f);
    const auto* body = enemy.Get<RigidBody>();
    return body ? body->Velocity() : Vector3{};
}

Vector3 EnemyAhead::PlaceAfter(const SceneObject& enemy, float seconds) {
    const Vector3 place = enemy.transform.Position(), straightOn = VelocityOf(enemy) * seconds;
    const PerfectRacerScript* track = ScoreManager::instance ? ScoreManager::instance->racerScript.Get() : nullptr;
    const Vector3 along = track ? track->CourseFrom(place, straightOn.Length()).way : Vector3{};
    const bool followsTrack = Dot(along.Normalized(), straightOn.Normalized()) > 0.7f;
    return place + (followsTrack ? along : straightOn);
}

} // namespace zento
