#pragma once
#include "game/combat/BaseWeaponHandler.h"

#include <optional>

namespace zento {

class MissileWeaponTarget;

struct MissileData {
    Vector3 _fireVel, _impactPos, _startPos;
    Vector3 _tempTargetPos;   // its own, scattered
    Vector3 _centreTargetPos; // the salvo's
    float _gravity = 0;
};

// Fires a salvo on high arcs at the mark ahead of the car. The whole salvo is computed at the trigger, so that everybody
// sees the same one.
class MissileWeapon : public BaseWeaponHandler {
public:
    // ---- authored ----
    float projArcPeak = 5;      // m above the higher end of an arc
    bool freezedAimMode = true; // false: each missile is aimed again when it starts
    Ref<MissileWeaponTarget> curTarget;
    float decalDrawDistance = 1;                                   // how long the mark is drawn
    Ref<SceneObject> missileHitPositionParticle;                   // the landing mark
    float bulletOffsetX = 0.085f;                                  // m to the first muzzle
    float rotationSpeed = 2, targetRotation = -15, smoothness = 1; // of the turret's pitch: factor, degrees, s

    Vector3 targetPos;
    std::vector<Ref<SceneObject>> muzzlePosArray; // effects, one a missile
    std::vector<MissileData> missileData;         // the salvo
    int spawnBulletsCount = 0;                    // of it that wait

    std::string SendProjectileStringData(const std::vector<MissileData>& salvo) const;
    void BulletProjectileData(const MissileData& missile, int place); // launches one; its place in the salvo
    void SetMissileHitPosition(Vector3 place);
    void HideMissileHitPosition();

    void Init() override;
    bool FireBullet() override;
    void ReloadWeapon() override;
    void InitializeBullets() override;
    void AutoAimTarget() override;
    void PostFireBullet() override;
    Routine ReceiveProjectileStringData(std::vector<std::string> data) override;

    void Describe(Fields& fields) override;
    void FirstFrame() override;
    void Destroyed() override;

private:
    float Aim(Vector3 drive); // at where the mark will be; returns how fast they fly there, in m/s as `drive`, the car's own way
    MissileData Solve(int place, Vector3 drive, float speed);
    std::optional<std::vector<MissileData>> Read(const std::vector<std::string>& groups) const;
    void ShowTarget(bool isShown);
    void Tilt(float degrees);
    Routine RotateSmoothly(Quaternion targetQuaternion);
    RoutineHandle tilting;
    unsigned solutionIndex = 0; // of those for a freely aimed missile, in turn
};

} // namespace zento
