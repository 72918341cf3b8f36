#include "game/combat/Blast.h"

#include "engine/physics/Physics.h"
#include "game/combat/BaseBulletHandler.h"
#include "game/drivers/AiCarContrtoller.h"
#include "game/world/InteractableObjectsCollisionController.h"
#include "game/world/StaticTrafficCar.h"

#include <algorithm>
#include <cmath>

namespace zento {

float BlastSettings::ForceOn(float mass, float distance) const {
    constexpr float light = 1000; // kg
    const float atDistance = force - fallOff * distance;
    if (mass < light) return mass * atDistance * share;
    return (mass < heaviest ? (heaviest - mass) * 100 - atDistance : mass) * share;
}

void Rouse(Collider& hit, float parkedCarMass, Outline& outline) {
    const auto takeSize = [&](const auto& thing) { outline = {thing.vehicleWidth, thing.vehicleLength}; };
    const std::string& tag = hit.object.tag;
    if (tag == "Obstacle") {
        if (auto* prop = hit.object.GetInParents<InteractableObjectsCollisionController>()) {
            prop->OnMissileHit(hit);
            takeSize(*prop);
        }
    } else if (tag == "Static_Vehicles") {
        auto* parked = hit.object.GetInParents<StaticTrafficCar>();
        if (!parked || hit.Body()) return;
        parked->BecomeBody();
        if (hit.Body()) hit.Body()->mass = parkedCarMass;
        takeSize(*parked);
    } else if (tag == "AIVehicle" || tag == "Bot") {
        if (hit.Body()) hit.Body()->SetVelocity({});
        if (auto* driver = hit.object.GetInParents<AiCarContrtoller>()) {
            driver->OnMissileHit();
            takeSize(*driver);
        }
    }
}

std::vector<Ref<RigidBody>> Blast::Explode() const {
    std::vector<Ref<RigidBody>> thrown;
    const auto isThrown = [&](const RigidBody* body) { return body && std::find(thrown.begin(), thrown.end(), body) != thrown.end(); };
    Outline outline;
    for (Collider* hit : Physics::OverlapSphere(centre, radius, layers, Triggers::Report)) {
        const bool isSensor = hit->isTrigger && hit->object.tag.empty();
        if (isSensor || isThrown(hit->Body()) || (meet && !meet(*hit, outline))) continue;
        Rouse(*hit, settings.parkedCarMass, outline);
        RigidBody* body = hit->Body();
        if (!body || isThrown(body)) continue;
        thrown.push_back(body);
        body->AddForceAt({0, body->mass * settings.upwards, 0}, BaseBulletHandler::GetHitPosition(hit->transform, source, outline.width, outline.length),
                         ForceMode::Impulse);
        const float distance = std::min(Distance(source, hit->transform.Position()), pushRadius);
        body->AddExplosionForce(settings.ForceOn(body->mass, distance), source, pushRadius);
    }
    return thrown;
}

// ---- afterwards ----

void ThrownBodies::Set(std::vector<Ref<RigidBody>> thrown) {
    bodies.clear();
    for (const Ref<RigidBody>& body : thrown) bodies.push_back({body});
}

Vector3 ThrownBodies::Limited(Vector3 velocity) {
    constexpr float sideways = 25, up = 15; // m/s
    const auto limit = [](float speed) { return std::abs(speed) > sideways ? std::copysign(10.0f, speed) + speed / 10 : speed; };
    return {limit(velocity.x), velocity.y > up ? velocity.y / 15 + 10 : velocity.y, limit(velocity.z)};
}

void ThrownBodies::LimitSpeeds() {
    for (const Thrown& thrown : bodies)
        if (thrown.body && thrown.body->Velocity() != Limited(thrown.body->Velocity())) thrown.body->SetVelocity(Limited(thrown.body->Velocity()));
}

void ThrownBodies::PushDown() {
    for (Thrown& thrown : bodies) {
        if (!thrown.body) return bodies.clear();
        if (thrown.body->Velocity().y < 0 && std::exchange(thrown.canApplyDownForce, false)) thrown.body->AddForce({0, -1, 0}, ForceMode::Acceleration);
    }
}

} // namespace zento
