#pragma once
#include "game/combat/BaseWeaponHandler.h"

namespace engine {
class ParticleEffect;
}

namespace zento {

class RocketBullet;

struct RocketData {
    Vector3 startPos, endPos;
    Vector3 fireVel, impactPos;
    int bulletTransPos = 0; // its tube
    float gravity = 0, speed = 0;
};

// A launcher with several tubes and one rocket, which starts from one tube after the other.
class RocketWeapon : public BaseWeaponHandler {
public:
    // ---- authored ----
    float projArcPeak = 5;                       // m above the higher end of the arc
    Asset<Template> bulletSmokeVfxPrefab;        // at the muzzle, with each launch
    Ref<ParticleEffect> fakeReverseFireEffectGO; // behind the launcher, at the trigger
    std::vector<Ref<SceneObject>> slots;         // the tubes
    std::vector<Ref<SceneObject>> reference;     // the rockets that are seen in them

    Vector3 targetPos;
    Ref<SceneObject> enemy; // that it holds on to
    bool isAutoAim = false; // at a target that it holds on to: not at the ground below
    RocketData rocketData;  // of the last shot
    Ref<RocketBullet> currentBullet;

    void AssignProjectileData();
    std::string SendProjectileStringData(const RocketData& rocket) const;
    void BulletProjectileData(const RocketData& rocket); // launches it

    void Init() override;
    bool FireBullet() override;
    void InitializeBullets() override;
    void AutoAimTarget() override;
    void PostFireBullet() override;
    void ResetEachBullet(BaseBulletHandler& bullet) override;
    Routine ReceiveProjectileStringData(std::vector<std::string> data) override;

    void Describe(Fields& fields) override;
    void FirstFrame() override;

private:
    void PlaceInTube(int slot, const Vector3* start);
    void MeetEnemy(float start, float flight); // s
    Ref<SceneObject> smokeEffect;
};

} // namespace zento
