#pragma once
#include "engine/math/Quaternion.h"
#include "engine/object/Ref.h"

namespace engine {

class SceneObject;

// The position, rotation and scale of a scene object. Functions with "Local" in their name use values relative to the parent; the others
// use values in the world. Angles are in degrees, see Quaternion.h.
class Transform : public Object {
public:
    explicit Transform(SceneObject& object) : object(object) {}
    SceneObject& object;

    // ---- relative to the parent ----
    Vector3 LocalPosition() const { return localPosition; }
    Quaternion LocalRotation() const { return localRotation; }
    Vector3 LocalEuler() const { return localRotation.ToEuler(); }
    Vector3 LocalScale() const { return localScale; }
    void SetLocalPosition(Vector3 position);
    void SetLocalRotation(const Quaternion& rotation);
    void SetLocalEuler(Vector3 degrees) { SetLocalRotation(Quaternion::FromEuler(degrees)); }
    void SetLocalScale(Vector3 scale);
    void SetLocalScale(float scale) { SetLocalScale({scale, scale, scale}); }

    // ---- in the world ----
    Vector3 Position() const { return CurrentWorldPose().position; }
    Quaternion Rotation() const { return CurrentWorldPose().rotation; }
    Vector3 Euler() const { return Rotation().ToEuler(); }
    Vector3 Scale() const { return CurrentWorldPose().scale; } // the product of this object's and all parents' scales
    void SetPosition(Vector3 position);
    void SetRotation(const Quaternion& rotation);
    void SetEuler(Vector3 degrees) { SetRotation(Quaternion::FromEuler(degrees)); }
    void SetPose(Vector3 position, const Quaternion& rotation);

    // The directions of the object's axes.
    Vector3 Right() const { return Rotation() * Vector3::Right(); }
    Vector3 Up() const { return Rotation() * Vector3::Up(); }
    Vector3 Forward() const { return Rotation() * Vector3::Forward(); }

    // ---- conversion between the object's own coordinates and the world ----
    Vector3 ToWorldPoint(Vector3 local) const;
    Vector3 ToLocalPoint(Vector3 world) const;
    Vector3 ToWorldDirection(Vector3 local) const { return Rotation() * local; } // keeps the length, whatever the scale is
    Vector3 ToLocalDirection(Vector3 world) const { return Rotation().Inverse() * world; }

    // ---- movement ----
    void LookAt(Vector3 point, Vector3 up = Vector3::Up());
    void Move(Vector3 worldOffset) { SetPosition(Position() + worldOffset); }
    void Rotate(Vector3 degrees);                                       // rotates around the object's own axes
    void Rotate(Vector3 worldAxis, float degrees);                      // rotates around an axis through the object's position
    void RotateAround(Vector3 point, Vector3 worldAxis, float degrees); // moves the object on a circle around the point, and rotates it as well

    // Returns a number that changes whenever the position, rotation or scale in the world may have changed. Compare two results to find out
    // whether the object was moved in between.
    uint32_t PoseVersion() const { return CurrentWorldPose().version; }

private:
    friend class SceneObject;
    struct WorldPose {
        Vector3 position;
        Quaternion rotation;
        Vector3 scale{1, 1, 1};
        uint32_t version = 0;
    };
    const WorldPose& CurrentWorldPose() const; // updates `worldPose` if necessary
    void Invalidate();                         // call this when the world pose may have changed

    Vector3 localPosition;
    Quaternion localRotation;
    Vector3 localScale{1, 1, 1};
    mutable WorldPose worldPose;
    mutable bool isWorldPoseOutdated = true;
};

} // namespace engine
