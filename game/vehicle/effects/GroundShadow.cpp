#include "game/vehicle/effects/GroundShadow.h"

#include "engine/math/Scalar.h"
#include "engine/physics/Physics.h"
#include "engine/physics/RigidBody.h"
#include "engine/render/Decal.h"

namespace zento {

static const RegisterComponent<GroundShadow> groundShadow("GroundShadow");

void GroundShadow::Describe(Fields& fields) {
    Component::Describe(fields);
    fields("highest", highest);
}

void GroundShadow::LateFrame() {
    Decal* decal = object.Get<Decal>();
    const RigidBody* body = object.GetInParents<RigidBody>();
    if (!decal || !body) return;
    const Transform& car = body->transform;
    if (fullAlpha < 0) {
        fullAlpha = decal->colour.a;
        positionOnGround = car.ToLocalPoint(transform.Position());
        originHeight = -positionOnGround.y; // the template places the decal on the ground
        positionOnGround.y = 0.03f;         // metres; slightly above the ground, so that the ground doesn't hide the decal
    }

    const std::optional<Ground> ground = FindGround(car);
    const float carHeight = ground ? std::max(car.Position().y - ground->point.y - originHeight, 0.0f) : highest;
    decal->colour.a = fullAlpha * (1 - Clamp01(carHeight / highest));
    if (!ground) return;
    const Vector3 forward = car.Forward();
    const Vector3 forwardAlongGround = forward - ground->normal * Dot(forward, ground->normal);
    const Quaternion rotation = Quaternion::LookRotation(forwardAlongGround, ground->normal);
    transform.SetPose(ground->point + rotation * positionOnGround, rotation);
}

// Returns the plane through the road below the front and the two rear corners of the car. The road's own slope below a single point would change
// suddenly from one triangle of its mesh to the next.
std::optional<GroundShadow::Ground> GroundShadow::FindGround(const Transform& car) const {
    constexpr float startHeight = 1.2f;                  // m above the car's origin; the rays must start above the ground, also on a steep slope
    constexpr float halfLength = 2.2f, halfWidth = 0.8f; // m
    constexpr Vector3 corners[] = {{0, 0, halfLength}, {-halfWidth, 0, -halfLength}, {halfWidth, 0, -halfLength}};
    static const LayerMask groundLayers = ~LayerMaskOf({"Car", "Bots", "TrafficVehicle"});
    std::array<Vector3, 3> points;
    for (size_t i = 0; i < points.size(); ++i) {
        Vector3 rayStart = car.ToWorldPoint(corners[i]);
        rayStart.y = car.Position().y + startHeight;
        const auto hit = Physics::RayCast(rayStart, {0, -1, 0}, startHeight + highest, groundLayers);
        if (!hit) return std::nullopt;
        points[i] = hit->point;
    }
    const auto& [front, rearLeft, rearRight] = points;
    const Vector3 rear = (rearLeft + rearRight) / 2;
    return Ground{(front + rear) / 2, Cross(front - rear, rearRight - rearLeft).Normalized()};
}

} // namespace zento
