/*
 * Takes crowns from a pool, sets them in a ring and blasts them upwards. Frame starts Burst, which
 * places the crowns, waits a moment, enables their colliders and only then sets off the blast. The
 * blast searches for colliders in the chosen layers and doesn't use crownList, so other bodies
 * near the ring are thrown too.
 */
#include "game/combat/ExplodeCrown.h"

#include "engine/input/Input.h"
#include "engine/math/Scalar.h"
#include "engine/physics/Physics.h"
#include "engine/physics/RigidBody.h"
#include "game/combat/CrownPickUp.h"
#include "game/core/SimplePool.h"

#include <cmath>

namespace zento {

static const RegisterComponent<ExplodeCrown> explodeCrown("ExplodeCrown");

static constexpr Vector3 middle{-51, 1, 0};

void ExplodeCrown::Frame() {
    if (Input::WasKeyPressed("space")) StartRoutine(Burst());
}

Routine ExplodeCrown::Burst() {
    crownList.clear();
    // Above 15 crowns the ring grows with their number, so the gaps stay the same: 30 crowns give
    // 2 m.
    radius = crownCount < 16 ? 1 : float(crownCount) / 15;
    CreateCrownAroundPoint(crownCount, middle, radius);
    co_await Seconds(0.025f);
    // The blast finds crowns by their colliders, so these must be on before it. A crown may have
    // gone during the wait.
    for (const Ref<CrownPickUp>& crown : crownList)
        if (crown && crown->crownCollider) crown->crownCollider->SetEnabled(true);
    ExplodeCrownAroundCar(200, 3 * radius);
}

void ExplodeCrown::CreateCrownAroundPoint(int count, Vector3 point, float ring) {
    for (int i = 0; i < count; ++i) {
        const Ref<CrownPickUp> crown = SimplePoolHelper::Pop<CrownPickUp>("Crown");
        if (!crown) return;
        // 4 crowns stand at 0, 90, 180 and 270 degrees. If the pool runs out early, the rest of
        // the ring stays empty.
        const float angle = 2 * pi / float(count) * float(i);
        crown->transform.SetPose(point + Vector3{std::cos(angle) * ring, 0, std::sin(angle) * ring}, {});
        crown->object.SetActive(true);
        crownList.push_back(crown);
    }
}

void ExplodeCrown::ExplodeCrownAroundCar(float force, float reach) {
    for (const Collider* hit : Physics::OverlapSphere(middle, reach, layer)) {
        RigidBody* body = hit->Body();
        if (!body) continue;
        // The mass cancels out, so light and heavy bodies gain the same speed: upwardForce 2 adds
        // 2 m/s.
        body->AddForceAt(Vector3::Up() * (body->mass * upwardForce), transform.Position(), ForceMode::Impulse);
        body->AddExplosionForce(body->mass * force, transform.Position(), reach);
    }
}

void ExplodeCrown::Describe(Fields& fields) {
    Component::Describe(fields);
    fields("crownCount", crownCount)("radius", radius)("upwardForce", upwardForce);
    fields.Property(
        "layer", [this] { return LayerNames(layer); }, [this](const std::vector<std::string>& names) { layer = Layers(names); });
}

} // namespace zento
