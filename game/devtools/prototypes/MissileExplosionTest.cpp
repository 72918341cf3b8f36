/*
 * Places copies of a body in a circle and throws the bodies near this object into the air. Explode
 * collects the colliders within a sphere and passes their bodies to ThrowIntoAir, which asks
 * OutlinePointTowards where the push must act. That point is found from horizontal angles alone,
 * so a difference in height between car and explosion has no influence on it.
 */
#include "game/devtools/prototypes/MissileExplosionTest.h"

#include "engine/physics/Physics.h"
#include "engine/render/MeshView.h"

#include <cmath>

namespace zento {

static const RegisterComponent<MissileExplosionTest> missileExplosionTest("MissileExplosionTest");

// The result is at least 0 and below 360, also for negative input: -90 / 360 is rounded down to
// -1, so -90 becomes 270.
static float WrapDegrees(float degrees) { return degrees - 360 * std::floor(degrees / 360); }

float MissileExplosionTest::AngleInRadians_XZ(Vector3 from, Vector3 to) { return WrapDegrees(std::atan2(to.z - from.z, to.x - from.x) * radiansToDegrees); }

void MissileExplosionTest::Describe(Fields& fields) {
    Component::Describe(fields);
    fields("expForce", expForce)("force", force)("radius", radius)("cube", cube)("mark", mark);
    fields.Property(
        "layer", [this] { return LayerNames(layer); }, [this](const std::vector<std::string>& names) { layer = LayerMaskOf(names); });
    fields.Operation("Explode", &MissileExplosionTest::Explode, this);
}

void MissileExplosionTest::Created() { CreateEnemiesAroundPoint(20, {}, 5); }

void MissileExplosionTest::CreateEnemiesAroundPoint(int count, Vector3 centre, float distance) {
    if (!cube) return;
    for (int i = 0; i < count; ++i) {
        const float angle = 360.0f * float(i) / float(count) * degreesToRadians;
        SceneObject& enemy = World::Copy(*cube);
        enemy.transform.SetPose(centre + Vector3{std::cos(angle), 0, std::sin(angle)} * distance, {});
        enemy.SetActive(true);
    }
}

void MissileExplosionTest::Explode() {
    for (Collider* collider : Physics::OverlapSphere(transform.Position(), radius, layer, Triggers::Report))
        if (RigidBody* body = collider->Body()) ThrowIntoAir(*body);
}

Vector3 MissileExplosionTest::OutlinePointTowards(const Transform& car, Vector3 explosion) {
    constexpr float halfLength = 2.15f, halfWidth = 0.9f; // metres
    const float worldAngle = AngleInRadians_XZ(car.Position(), explosion);
    const Vector3 direction{std::cos(worldAngle * degreesToRadians), 0, std::sin(worldAngle * degreesToRadians)};
    // Relative to the car's forward axis, 0 and 180 degrees lie along the car. The absolute values
    // below make left and right, front and rear equal.
    const float localAngle = (worldAngle - AngleInRadians_XZ({}, car.Forward())) * degreesToRadians;
    const float lengthwise = std::abs(std::cos(localAngle)); // component of the direction along the car
    const float sideways = std::abs(std::sin(localAngle));   // component of the direction across the car

    // Compares products because either component can be 0. At 45 degrees, 0.71 * 2.15 exceeds 0.71
    // * 0.9, so the line leaves through the long side, 0.9 / 0.71 = 1.27 m from the centre.
    const bool isAtFrontOrRear = sideways * halfLength < lengthwise * halfWidth;
    const float distanceFromCentre = isAtFrontOrRear ? halfLength / lengthwise : halfWidth / sideways;
    return car.Position() + direction * distanceFromCentre;
}

void MissileExplosionTest::ThrowIntoAir(RigidBody& body) {
    const Vector3 nearestSide = OutlinePointTowards(body.transform, transform.Position());
    if (mark) {
        SceneObject& marker = World::Copy(*mark);
        marker.transform.SetPosition(nearestSide);
        marker.SetActive(true);
    }
    if (auto* view = body.object.GetInChildren<MeshView>()) view->SetEnabled(true);
    // The factor mass makes light and heavy bodies gain the same upward speed.
    body.AddForceAt(Vector3::Up() * (body.mass * force), nearestSide, ForceMode::Impulse);
    body.AddExplosionForce(body.mass * expForce, transform.Position(), radius);
}

} // namespace zento
