/*
 * Takes crowns from the shared pool, sets them in a ring and, after a short delay, pushes the
 * bodies nearby upwards and outwards. The crowns must already be in the pool, which CrownHandler
 * fills.
 */
#include "game/devtools/pickupfield/ExplodeCrown.h"

#include "engine/input/Input.h"
#include "engine/math/Scalar.h"
#include "engine/physics/Physics.h"
#include "engine/physics/RigidBody.h"
#include "game/core/SimplePool.h"
#include "game/devtools/pickupfield/CrownPickUp.h"

#include <cmath>

namespace zento {

static const RegisterComponent<ExplodeCrown> explodeCrown("ExplodeCrown");

static constexpr Vector3 ringCentre{-51, 1, 0}; // position in the world

void ExplodeCrown::Frame() {
    if (Input::WasKeyPressed("space")) StartRoutine(PlaceAndThrowCrowns());
}

Routine ExplodeCrown::PlaceAndThrowCrowns() {
    crownList.clear();
    // Replaces the value loaded from the scene at each key press. Up to 15 crowns give 1 m, and 30
    // crowns give 2 m, with a blast radius of 6 m.
    radius = crownCount < 16 ? 1 : float(crownCount) / 15; // the more crowns, the larger the ring
    CreateCrownAroundPoint(crownCount, ringCentre, radius);
    constexpr float delayBeforeBlast = 0.025f; // s
    co_await Seconds(delayBeforeBlast);
    for (const Ref<CrownPickUp>& crown : crownList)
        if (crown && crown->crownCollider) crown->crownCollider->SetEnabled(true);
    constexpr float forcePerKilogram = 200; // N/kg
    ExplodeCrownAroundCar(forcePerKilogram, 3 * radius);
}

void ExplodeCrown::CreateCrownAroundPoint(int count, Vector3 centre, float ringRadius) {
    for (int i = 0; i < count; ++i) {
        // SetSlotPriority isn't called, so the crown keeps the priority None and the handler frees
        // no position when it is collected.
        const Ref<CrownPickUp> crown = SimplePoolHelper::Pop<CrownPickUp>("Crown");
        if (!crown) return;
        // Fifteen crowns stand 24 degrees apart. The step depends on the requested count, so a
        // pool that runs out early leaves a gap in the ring.
        const float angle = 2 * pi / float(count) * float(i);
        const Vector3 offset{std::cos(angle) * ringRadius, 0, std::sin(angle) * ringRadius};
        crown->transform.SetPose(centre + offset, {});
        crown->object.SetActive(true);
        crownList.push_back(crown);
    }
}

void ExplodeCrown::ExplodeCrownAroundCar(float forcePerKilogram, float blastRadius) {
    for (const Collider* hit : Physics::OverlapSphere(ringCentre, blastRadius, layer)) {
        RigidBody* body = hit->Body();
        if (!body) continue;
        // An impulse of mass times speed gives the same change of speed to light and heavy bodies.
        // The blast below is scaled by mass for the same reason.
        body->AddForceAt(Vector3::Up() * (body->mass * upwardForce), transform.Position(), ForceMode::Impulse);
        body->AddExplosionForce(body->mass * forcePerKilogram, transform.Position(), blastRadius);
    }
}

void ExplodeCrown::Describe(Fields& fields) {
    Component::Describe(fields);
    fields("crownCount", crownCount)("radius", radius)("upwardForce", upwardForce);
    fields.Property(
        "layer", [this] { return LayerNames(layer); }, [this](const std::vector<std::string>& names) { layer = LayerMaskOf(names); });
}

} // namespace zento
