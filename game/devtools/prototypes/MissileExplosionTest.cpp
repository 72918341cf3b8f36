#include "game/devtools/prototypes/MissileExplosionTest.h"

#include "engine/physics/Physics.h"
#include "engine/render/MeshView.h"

#include <cmath>

namespace zento {

static const RegisterComponent<MissileExplosionTest> missileExplosionTest("MissileExplosionTest");

static float FullTurn(float degrees) { return degrees - 360 * std::floor(degrees / 360); }

float MissileExplosionTest::AngleInRadians_XZ(Vector3 from, Vector3 to) { return FullTurn(std::atan2(to.z - from.z, to.x - from.x) * radiansToDegrees); }

void MissileExplosionTest::Describe(Fields& fields) {
    Component::Describe(fields);
    fields("expForce", expForce)("force", force)("radius", radius)("cube", cube)("mark", mark);
    fields.Property(
        "layer", [this] { return LayerNames(layer); }, [this](const std::vector<std::string>& names) { layer = LayerMaskOf(names); });
    fields.Operation("Explode", &MissileExplosionTest::Explode, this);
}

void MissileExplosionTest::Created() { CreateEnemiesAroundPoint(20, {}, 5); }

void MissileExplosionTest::CreateEnemiesAroundPoint(int count, Vector3 centre, float distance) {
    for (int i = 0; cube && i < count; ++i) {
        const float angle = 360.0f * float(i) / float(count) * degreesToRadians;
        SceneObject& enemy = World::Copy(*cube);
        enemy.transform.SetPose(centre + Vector3{std::cos(angle), 0, std::sin(angle)} * distance, {});
        enemy.SetActive(true);
    }
}

void MissileExplosionTest::Explode() {
    for (Collider* collider : Physics::OverlapSphere(transform.Position(), radius, layer, Triggers::Report))
        if (RigidBody* body = collider->Body()) Lift(*body);
}

Vector3 MissileExplosionTest::OutlinePointTowards(const Transform& body, Vector3 blast) {
    constexpr float halfLength = 2.15f, halfWidth = 0.9f; // m
    const float bearing = AngleInRadians_XZ(body.Position(), blast);
    const Vector3 way{std::cos(bearing * degreesToRadians), 0, std::sin(bearing * degreesToRadians)};
    const float turned = (bearing - AngleInRadians_XZ({}, body.Forward())) * degreesToRadians;
    const float ahead = std::abs(std::cos(turned)), aside = std::abs(std::sin(turned));
    const bool leavesAtEnd = aside * halfLength < ahead * halfWidth; // the bumpers, not the doors
    return body.Position() + way * (leavesAtEnd ? halfLength / ahead : halfWidth / aside);
}

void MissileExplosionTest::Lift(RigidBody& body) {
    const Vector3 edge = OutlinePointTowards(body.transform, transform.Position());
    if (mark) {
        SceneObject& sphere = World::Copy(*mark);
        sphere.transform.SetPosition(edge);
        sphere.SetActive(true);
    }
    if (auto* view = body.object.GetInChildren<MeshView>()) view->SetEnabled(true);
    body.AddForceAt(Vector3::Up() * (body.mass * force), edge, ForceMode::Impulse);
    body.AddExplosionForce(body.mass * expForce, transform.Position(), radius);
}

} // namespace zento
