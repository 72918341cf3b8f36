#pragma once
#include "game/combat/BaseWeaponHandler.h"

#include <optional>

namespace engine {
class ParticleEffect;
}

namespace zento {

class RocketBullet;

// The flight of a rocket.
struct RocketData {
    Vector3 startPos, endPos; // world positions
    Vector3 fireVel;          // m/s; launch velocity
    Vector3 impactPos;        // world position
    int bulletTransPos = 0;   // index of the tube that launches the rocket
    float gravity = 0;        // m/s²
    float speed = 0;          // m/s; horizontal speed
};

// A launcher with several tubes that fire in turn. It has only one rocket. If the rocket is still flying at the next shot, it returns to
// the launcher and is fired again.
class RocketWeapon : public BaseWeaponHandler {
public:
    // ---- set in the template ----
    float projArcPeak = 5;                       // metres; height of the arc above the launcher or the target, whichever is higher
    Asset<Template> bulletSmokeVfxPrefab;        // effect at the muzzle during a launch
    Ref<ParticleEffect> fakeReverseFireEffectGO; // effect behind the launcher when the trigger is pulled
    std::vector<Ref<SceneObject>> slots;         // the tubes
    std::vector<Ref<SceneObject>> reference;     // the models of the rockets in the tubes

    // ---- state ----
    Vector3 targetPos;
    bool isAutoAim = false;          // true if the crosshair is locked on to `enemy`
    Ref<SceneObject> enemy;          // the locked enemy, or null
    RocketData rocketData;           // the local player's last shot
    Ref<RocketBullet> currentBullet; // the launcher's rocket; every shot uses the same one

    void AssignProjectileData();                                          // computes the flight of a shot and sends it to the race server
    std::string SendProjectileStringData(const RocketData& flight) const; // returns the shot as text for the race server; doesn't send it
    void BulletProjectileData(const RocketData& flight);                  // launches the rocket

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
    const SceneObject* FindTube(int tubeIndex) const;
    // Puts the rocket into a tube. For another racer's shot, startPosition is the exact position that their client has sent.
    void PlaceRocketInTube(int tubeIndex, std::optional<Vector3> startPosition = std::nullopt);
    void ShowRocketsInFullTubes(int lastEmptyTube);
    void AimAheadOfEnemy(float flightTime); // s
    void UpdateFlightArc();
    std::optional<RocketData> ParseFlight(const std::vector<std::string>& groups) const; // returns nothing if the text isn't valid
    Ref<SceneObject> smokeEffect;                                                        // a copy of bulletSmokeVfxPrefab
};

} // namespace zento
