/*
 * Keeps each object's pose relative to its parent as the stored truth, and works out the world
 * pose from it only when somebody asks. Setters write local values and mark the cached world pose
 * of the object and its descendants as outdated. The next read climbs to the nearest ancestor with
 * a current pose and combines the poses on the way back down. World setters first convert their
 * argument into the parent's coordinates, then use the local setters.
 */
#include "engine/object/Transform.h"

#include "engine/object/SceneObject.h"

namespace engine {

// ---- the world pose ----

const Transform::WorldPose& Transform::CurrentWorldPose() const {
    if (!isWorldPoseOutdated) return worldPose;
    if (const SceneObject* parent = object.Parent()) {
        const WorldPose& parentPose = parent->transform.CurrentWorldPose();
        // Scale, then rotate, then move: with an unrotated parent at x = 10 with scale 2, local x
        // = 3 becomes 16.
        worldPose.position = parentPose.position + parentPose.rotation * (parentPose.scale * localPosition);
        worldPose.rotation = parentPose.rotation * localRotation;
        worldPose.scale = parentPose.scale * localScale;
    } else {
        worldPose.position = localPosition;
        worldPose.rotation = localRotation;
        worldPose.scale = localScale;
    }
    // Counts updates, not setter calls: several changes between two reads raise it by one.
    ++worldPose.version;
    isWorldPoseOutdated = false;
    return worldPose;
}

void Transform::Invalidate() {
    // If this pose is outdated, so are those of all children, because updating a child also updates its parents.
    if (isWorldPoseOutdated) return;
    isWorldPoseOutdated = true;
    for (SceneObject* child : object.Children()) child->transform.Invalidate();
}

// ---- setting the pose ----

void Transform::SetLocalPosition(Vector3 position) {
    localPosition = position;
    Invalidate();
}

void Transform::SetLocalRotation(const Quaternion& rotation) {
    // Rotate multiplies the stored rotation repeatedly, so rounding errors would otherwise build
    // up in its length.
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
    // Solves world = parent * local for the local rotation, so the parent's inverse must stand on
    // the left.
    SetLocalRotation(parent ? parent->transform.Rotation().Inverse() * rotation : rotation);
}

void Transform::SetPose(Vector3 position, const Quaternion& rotation) {
    SetPosition(position);
    SetRotation(rotation);
}

// ---- conversion ----

Vector3 Transform::ToWorldPoint(Vector3 local) const { return Position() + Rotation() * (Scale() * local); }

// An axis with scale 0 has no inverse, so its coordinate becomes 0 instead of infinity or NaN.
static float DivideOrZero(float value, float divisor) { return divisor == 0 ? 0 : value / divisor; }

Vector3 Transform::ToLocalPoint(Vector3 world) const {
    const Vector3 offset = Rotation().Inverse() * (world - Position()); // along the object's own axes
    const Vector3 scale = Scale();
    return {DivideOrZero(offset.x, scale.x), DivideOrZero(offset.y, scale.y), DivideOrZero(offset.z, scale.z)};
}

// ---- movement ----

void Transform::LookAt(Vector3 point, Vector3 up) { SetRotation(Quaternion::LookRotation(point - Position(), up)); }

void Transform::Rotate(Vector3 degrees) { SetLocalRotation(localRotation * Quaternion::FromEuler(degrees)); }

void Transform::Rotate(Vector3 worldAxis, float degrees) { SetRotation(Quaternion::AngleAxis(degrees, worldAxis) * Rotation()); }

void Transform::RotateAround(Vector3 point, Vector3 worldAxis, float degrees) {
    const Quaternion rotation = Quaternion::AngleAxis(degrees, worldAxis);
    // Both arguments are computed from the old pose before SetPose changes it.
    SetPose(point + rotation * (Position() - point), rotation * Rotation());
}

} // namespace engine
