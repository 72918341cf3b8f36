#pragma once
#include "engine/math/Quaternion.h"
#include "engine/object/Ref.h"

namespace engine {

class SceneObject;

// Where an object is. World values follow the parents; scale accumulates by component.
class Transform : public Object {
public:
    explicit Transform(SceneObject& object) : object(object) {}
    SceneObject& object;

    Vector3 LocalPosition() const { return localPosition; }
    Quaternion LocalRotation() const { return localRotation; }
    Vector3 LocalEuler() const { return localRotation.ToEuler(); }
    Vector3 LocalScale() const { return localScale; }
    void SetLocalPosition(Vector3 position);
    void SetLocalRotation(const Quaternion& rotation);
    void SetLocalEuler(Vector3 degrees) { SetLocalRotation(Quaternion::FromEuler(degrees)); }
    void SetLocalScale(Vector3 scale);
    void SetLocalScale(float scale) { SetLocalScale({scale, scale, scale}); }

    Vector3 Position() const { return World().position; }
    Quaternion Rotation() const { return World().rotation; }
    Vector3 Euler() const { return Rotation().ToEuler(); }
    Vector3 Scale() const { return World().scale; }
    void SetPosition(Vector3 position);
    void SetRotation(const Quaternion& rotation);
    void SetEuler(Vector3 degrees) { SetRotation(Quaternion::FromEuler(degrees)); }
    void SetPose(Vector3 position, const Quaternion& rotation);

    Vector3 Right() const { return Rotation() * Vector3::Right(); }
    Vector3 Up() const { return Rotation() * Vector3::Up(); }
    Vector3 Forward() const { return Rotation() * Vector3::Forward(); }

    Vector3 ToWorldPoint(Vector3 local) const;
    Vector3 ToWorldDirection(Vector3 local) const { return Rotation() * local; } // no scale
    Vector3 ToLocalPoint(Vector3 world) const;
    Vector3 ToLocalDirection(Vector3 world) const { return Rotation().Inverse() * world; }

    void LookAt(Vector3 point, Vector3 up = Vector3::Up());
    void Move(Vector3 worldOffset) { SetPosition(Position() + worldOffset); }
    void Rotate(Vector3 degrees); // about the own axes
    void Rotate(Vector3 worldAxis, float degrees);
    void RotateAround(Vector3 point, Vector3 worldAxis, float degrees);

    // Changes whenever the world pose does; what mirrors the pose elsewhere compares it.
    uint32_t PoseVersion() const { return World().version; }

private:
    friend class SceneObject;
    struct WorldPose {
        Vector3 position;
        Quaternion rotation;
        Vector3 scale{1, 1, 1};
        uint32_t version = 0;
    };
    const WorldPose& World() const;
    void Invalidate();

    Vector3 localPosition;
    Quaternion localRotation;
    Vector3 localScale{1, 1, 1};
    mutable WorldPose world;
    mutable bool isStale = true;
};

} // namespace engine
