#pragma once
#include "engine/object/Layers.h"
#include "engine/object/Template.h"
#include "game/combat/BaseBulletHandler.h"
#include "game/core/SimplePool.h"
#include "game/multiplayer/RaceRecords.h"
#include "game/world/ParticlesItemPool.h"

namespace engine {
class RigidBody;
}

namespace zento {

class CarControl;
class GameHUD_Multiplayer;

enum class WeaponState : int { None = 0, InitialCoolDown = 1, Aiming = 2, PreFiring = 3, Firing = 4, Waiting = 5, BulletCoolDown = 6, MagReloading = 7 };

struct HealthPropertiesStruct {
    float currentHealth = 0, maxHealth = 0;
};

// The weapon on a car in a race against others. Each car has one; only the local player's runs through its states, the
// others' replay the shots that the race server relays. The server keeps the rounds and everybody's health: the client asks
// to fire, reports whom it hit, and is told what is left.
class BaseWeaponHandler : public Component {
public:
    // ---- authored ----
    Ref<BaseBulletHandler> bulletHandler; // the projectile that is copied; inactive
    Asset<Template> bulletHitPrefab, bullletMuzzlePrefab;
    Ref<SceneObject> crossHairTrans; // moves into the race HUD
    Ref<SceneObject> turretTransParent;
    std::vector<Ref<SceneObject>> gunPivot;       // barrels that turn towards the crosshair
    Ref<SceneObject> turretTransToFirePos;        // the muzzle
    LayerMask checkTargetRaycastLayer;            // what its blasts reach
    std::vector<Ref<SceneObject>> weaponMaterial; // objects that show the weapon's material
    float bulletSpeed = 10;
    int maxFireCapacity = 1;                            // rounds of a burst, before they are divided by noOfShotPerFire
    float rateOfFire = 0.5f;                            // s between the shots of a burst
    float initialCooldownTimer = 2, preFireTime = 0.5f; // s
    bool isFiringInPostFire = false;                    // rounds are counted by the shot, not by the trigger
    int noOfShotPerFire = 1;
    bool showAimAlways = false; // turns to the crosshair in every state

    // ---- how it goes ----
    int playerJoinOrder = -1;
    bool isShieldActive = false;             // blasts leave its car alone
    Ref<CarControl> carControl;              // the local car
    WeaponPropertiesStruct weaponProperties; // as last answered by the server; of other racers' only what is authored
    HealthPropertiesStruct healthProperties;
    WeaponState weaponState = WeaponState::None;
    float gravity = 9.8f;                           // of the last arc that was solved
    float currentCooldown = 0;                      // s
    int actualFireCapacity = 0;                     // shots of a burst
    int temp_AvlBulletsInMag = 0, temp_AvlAmmo = 0; // as shown

    WeaponState GetWeaponState() const { return weaponState; }
    float GetMagReloadTime() const { return weaponProperties.magReloadTime; }
    float CurrentPlayerHealth() const { return healthProperties.currentHealth; }
    float MaxPlayerHealth() const { return healthProperties.maxHealth; }
    bool IsLocal() const;                          // of the local player's car
    std::vector<Ref<SceneObject>> Enemies() const; // the cars of all others who are in the race now
    std::shared_ptr<const Material> WeaponMat() const;
    void SetWeaponMat(const std::shared_ptr<const Material>& material);

    // ---- what the race tells it ----
    virtual void Init(); // only the local player's
    virtual void InitWeapon(const WeaponPropertiesStruct& properties);
    virtual void ValidataWeaponData(int validatedBulletInMag, int validatedAvlAmmo); // shown after the next reload
    virtual void InitHealth(float currentHealth, float maxHealth);
    virtual Routine ReceiveProjectileStringData(std::vector<std::string> data); // another racer's shot; groups of its text
    void ReceivePlayerHealthData(int joinOrder, float playerHealth);
    void ShowState() const; // the rounds and the health, in the race's screen

    // ---- firing ----
    // True when a round was taken. Only while it aims or cools down: a burst that runs is never begun again.
    virtual bool FireBullet();
    virtual void ReloadWeapon();
    virtual int GetBulletInMagUI() const { return temp_AvlBulletsInMag; }
    virtual float SetReloadTime(float reloadTime) { return reloadTime; }
    virtual void SetInitialCoolDownTime();
    virtual void SendDataOnWeaponFire(const std::string& dataToSend);
    static float RoundToXDigits(float value, int digits); // halves to even

    // ---- of each weapon ----
    virtual void InitializeBullets() {}                      // fills its pools
    virtual void AutoAimTarget() {}                          // each frame while the local player's aims
    virtual void PostFireBullet() {}                         // one shot of a burst
    virtual void ResetEachBullet(BaseBulletHandler& bullet); // its flight has ended: back into the pool

    // The race camera trembles for 0.6 s.
    void JitterCamera(float multiplier, float frequency);
    void ShowHit(Vector3 place, const Quaternion& rotation); // a copy of bulletHitPrefab, until it has played
    static void ShowHitOfNobody(const Asset<Template>& bulletHitPrefab, Vector3 place, const Quaternion& rotation);

    void Describe(Fields& fields) override;
    void FirstFrame() override;
    void Frame() override;
    void Destroyed() override;

protected:
    // Of each weapon's own: shared ones would go with the first car that leaves.
    void FillPools(int bullets, int hits);
    BaseBulletHandler* TakeBullet(); // shown, without a parent; none: the weapon has no usable bulletHandler
    RigidBody* CarBody() const;      // of the car that carries it
    Ref<GameHUD_Multiplayer> getMultiplayerScreen;

private:
    Routine StartRace();
    Routine FireBurst();
    void TurnToCrossHair();
    void ShowCounter(bool setActive, float timerToCoolDown) const;
    Ref<BaseBulletHandler> MakeBullet();
    static Ref<ParticlesItemPool> MakeHit(const Asset<Template>& bulletHitPrefab, Ref<BaseWeaponHandler> weapon);
    static void PlayHit(ParticlesItemPool* hit, Vector3 place, const Quaternion& rotation);
    SimplePool<BaseBulletHandler> bulletsPool;
    SimplePool<ParticlesItemPool> hitPool;
    RoutineHandle jitter;
    Vector3 crossHairDir, refGunRotationVel, gunTargetRotation, lookAngle; // the first in pixels, the rest in degrees
};

} // namespace zento
