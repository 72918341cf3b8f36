#pragma once
#include "game/Game.h"

namespace zento {

// The mark on the road that shows where the missiles will land. It follows the nearest enemy ahead. Without an enemy, it stays at a fixed
// distance ahead of the car.
class MissileWeaponTarget : public Component {
public:
    static constexpr int frameOrder = 50; // runs after the car has moved
    Ref<SceneObject> aimPos;              // the point that missiles aim at
    Vector3 velocity;                     // always zero, because MissileWeapon predicts the movement of the target itself

    const SceneObject* FindNearestEnemyAhead() const; // returns the nearest enemy ahead, or null

    void Describe(Fields& fields) override;
    void FirstFrame() override;
    void LateFrame() override;

    // Places a mark on the ground at this position and tilts it with the slope. If there is no ground, the mark is placed at the position
    // itself.
    static void PlaceMarkOnGround(Transform& mark, Vector3 position, const Quaternion& heading);
    static Vector3 PointOnGround(Vector3 position); // returns the ground above or below a position, or the position itself if there is no ground

private:
    void ScaleMark();

    Vector3 defaultLocalPosition; // position of the mark while there is no enemy, relative to the weapon
};

} // namespace zento
