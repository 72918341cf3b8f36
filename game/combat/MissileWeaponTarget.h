#pragma once
#include "game/Game.h"

namespace zento {

// The mark on the road ahead of a car where its missiles will land: under an enemy, if there is one.
class MissileWeaponTarget : public Component {
public:
    static constexpr int frameOrder = 50; // after the car has moved
    Ref<SceneObject> aimPos;
    Vector3 velocity; // m/s

    const SceneObject* Enemy() const; // that it lies under, if any

    void Describe(Fields& fields) override;
    void FirstFrame() override;
    void LateFrame() override;

    // Moves an object to the ground below or above a place, along its slope. Where there is none it stays at that height.
    static void LayOnGround(Transform& mark, Vector3 place, const Quaternion& heading);
    static Vector3 OnGround(Vector3 place);

private:
    Vector3 rest; // its place on the weapon
};

} // namespace zento
