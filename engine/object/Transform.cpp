#include "engine/object/Transform.h"

#include "engine/object/SceneObject.h"

namespace engine {

static float SafeDivide(float value, float by) { return by == 0 ? 0 : value / by; }
static Vector3 SafeDivide(Vector3 a, Vector3 b) { return {SafeDivide(a.x, b.x), SafeDivide(a.y, b.y), SafeDivide(a.z, b.z)}; }

const Transform::WorldPose& Transform::World() const {
    if (!isStale) return world;
    if (const SceneObject* parent = object.Parent()) {
        const WorldPose& above = parent->transform.World();
        world.position = above.position + above.rotation * (above.scale * localPosition);
        world.rotation = above.rotation * localRotation;
        world.scale = above.scale * localScale;
    } else {
        world.position = localPosition;
        world.rotation = localRotation;
        world.scale = localScale;
    }
    ++world.version;
    isStale = false;
    return world;
}

void Transform::Invalidate() {
    if (isStale) return; // then everything below is as well: nobody reads below without reading this
    isStale = true;
    for (SceneObject* child : object.Children()) child->transform.Invalidate();
}

void Transform::SetLocalPosition(Vector3 position) {
    localPosition = position;
    Invalidate();
}

void Transform::SetLocalRotation(const Quaternion& rotation) {
    localRotation = rotation.Normalized();
    Invalidate();
}

void Transform::SetLocalScale(Vector3 scale) {
    localScale = scale;
    Invalidate();
}

void Transform::SetPosition(Vector3 position) {
    const SceneObject* parent = object.Parent();
    SetLocalPosition(parent ? parent->transform.ToLocalPoint(position) : position);
}

void Transform::SetRotation(const Quaternion& rotation) {
    const SceneObject* parent = object.Parent();
    SetLocalRotation(parent ? parent->transform.Rotation().Inverse() * rotation : rotation);
}

void Transform::SetPose(Vector3 position, const Quaternion& rotation) {
    SetPosition(position);
    SetRotation(rotation);
}

Vector3 Transform::ToWorldPoint(Vector3 local) const { return Position() + Rotation() * (Scale() * local); }

Vector3 Transform::ToLocalPoint(Vector3 point) const { return SafeDivide(Rotation().Inverse() * (point - Position()), Scale()); }

void Transform::LookAt(Vector3 point, Vector3 up) { SetRotation(Quaternion::LookRotation(point - Position(), up)); }

void Transform::Rotate(Vector3 degrees) { SetLocalRotation(localRotation * Quaternion::FromEuler(degrees)); }

void Transform::Rotate(Vector3 worldAxis, float degrees) { SetRotation(Quaternion::AngleAxis(degrees, worldAxis) * Rotation()); }

void Transform::RotateAround(Vector3 point, Vector3 worldAxis, float degrees) {
    const Quaternion turn = Quaternion::AngleAxis(degrees, worldAxis);
    SetPose(point + turn * (Position() - point), turn * Rotation());
}

} // namespace engine
