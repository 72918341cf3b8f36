#pragma once
#include "game/combat/BaseWeaponHandler.h"

#include <optional>

namespace zento {

class MissileWeaponTarget;

// The flight of one missile. All positions are in world space.
struct MissileData {
    Vector3 _fireVel; // m/s; launch velocity
    Vector3 _impactPos, _startPos;
    Vector3 _tempTargetPos;   // where this missile lands
    Vector3 _centreTargetPos; // the target of the whole salvo
    float _gravity = 0;       // m/s²
};

// Fires salvos of missiles at the mark on the road ahead. The shooter's client computes all flights when the trigger is pulled. It sends
// them to the other clients, so every player sees the same salvo.
class MissileWeapon : public BaseWeaponHandler {
public:
    // ---- set in the template ----
    float projArcPeak = 5;                       // metres; height of the arc above the launcher or the target, whichever is higher
    bool freezedAimMode = true;                  // if false, the launch velocity is computed again at each launch
    Ref<MissileWeaponTarget> curTarget;          // the mark on the road
    float decalDrawDistance = 1;                 // length of the mark (z scale)
    Ref<SceneObject> missileHitPositionParticle; // effect at the target while a salvo is in the air
    float bulletOffsetX = 0.085f;                // metres from turretTransToFirePos to the first tube; positive to the right, negative to the left
    float targetRotation = -15;                  // pitch of the turret while it fires, in degrees
    float smoothness = 1, rotationSpeed = 2;     // tilting the turret takes smoothness / rotationSpeed seconds

    // ---- state ----
    Vector3 targetPos;                            // where the next salvo will land
    std::vector<Ref<SceneObject>> muzzlePosArray; // muzzle effects, one for each tube
    std::vector<MissileData> missileData;         // the current salvo
    int spawnBulletsCount = 0;                    // number of missiles of the salvo that haven't been launched yet

    std::string SendProjectileStringData(const std::vector<MissileData>& salvo) const; // returns the salvo as text for the race server; doesn't send it
    void BulletProjectileData(const MissileData& flight, int missileIndex); // launches a missile; missileIndex is its number in the salvo, starting at 0
    void SetMissileHitPosition(Vector3 position);                           // shows missileHitPositionParticle on the ground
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
    struct Aim {
        Vector3 target; // where the salvo will land
        float speed;    // m/s; horizontal speed of the missiles
    };
    Aim AimAtMark(Vector3 carVelocity) const;
    Aim AimAtEnemy(const SceneObject& enemy, Vector3 carVelocity) const;
    MissileData ComputeFlight(int missileIndex, Vector3 carVelocity, float speed);
    std::optional<Vector3> FindLaunchVelocity(const MissileData& flight);
    std::optional<std::vector<MissileData>> ParseSalvo(const std::vector<std::string>& groups) const; // returns nothing if the text isn't valid
    void SetAimMarkVisible(bool isVisible);
    void TiltTurret(float degrees);
    Routine RotateSmoothly(Quaternion targetQuaternion);
    RoutineHandle tiltRoutine;
    unsigned solutionIndex = 0; // selects one of the two possible arcs if freezedAimMode is false
};

} // namespace zento
