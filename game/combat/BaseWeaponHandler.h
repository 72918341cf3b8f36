#pragma once
#include "engine/object/Layers.h"
#include "engine/object/Template.h"
#include "game/combat/BaseBulletHandler.h"
#include "game/combat/ParticlesItemPool.h"
#include "game/core/SimplePool.h"
#include "game/multiplayer/RaceRecords.h"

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

// Base class of the weapons in multiplayer races. The race server counts ammunition and health. Clients report shots and hits to the server
// and receive the new values. Only the local player's weapon uses WeaponState. The weapons of other racers replay the shots that the server
// sends.
class BaseWeaponHandler : public Component {
public:
    // ---- set in the template ----
    Ref<BaseBulletHandler> bulletHandler;         // inactive object that projectiles are copied from
    Asset<Template> bulletHitPrefab;              // effect where a projectile hits
    Asset<Template> bullletMuzzlePrefab;          // effect at the muzzle during a launch
    Ref<SceneObject> crossHairTrans;              // the crosshair; becomes part of the race HUD when the race starts
    Ref<SceneObject> turretTransParent;           // the turret; for a FreeGun, the muzzle
    std::vector<Ref<SceneObject>> gunPivot;       // the barrels that turn towards the crosshair, or the turret that carries them
    Ref<SceneObject> turretTransToFirePos;        // the muzzle
    LayerMask checkTargetRaycastLayer = 0;        // layers that blasts affect
    std::vector<Ref<SceneObject>> weaponMaterial; // parts of the weapon whose material can be changed
    float bulletSpeed = 10;                       // speed of a projectile in m/s; for guns, the force on a bullet in newtons
    int maxFireCapacity = 1;                      // rounds in a burst, or missiles in a salvo
    int noOfShotPerFire = 1;                      // rounds that each shot of a burst uses
    float rateOfFire = 0.5f;                      // seconds between the shots of a burst
    float initialCooldownTimer = 2;               // seconds from Init() until the weapon is ready
    float preFireTime = 0.5f;                     // seconds between pulling the trigger and the first shot
    bool isFiringInPostFire = false;              // true if each shot uses up noOfShotPerFire rounds; false if a whole burst uses up one round
    bool showAimAlways = false;                   // true if the barrels always follow the crosshair; false if they only follow it while aiming

    // ---- state ----
    int playerJoinOrder = -1;                // join order of the racer who owns the weapon
    bool isShieldActive = false;             // true while a shield protects the car from hits
    Ref<CarControl> carControl;              // the local player's car; null if the weapon is on another racer's car
    WeaponPropertiesStruct weaponProperties; // latest values from the server; for other racers, only radiusToEffect is set
    HealthPropertiesStruct healthProperties; // health of the car
    WeaponState weaponState = WeaponState::None;
    float gravity = 9.8f;         // gravity of the last computed arc, in m/s²
    float currentCooldown = 0;    // seconds until the weapon enters its next state
    int actualFireCapacity = 0;   // number of shots in a burst
    int temp_AvlBulletsInMag = 0; // rounds in the magazine that the HUD shows
    int temp_AvlAmmo = 0;         // rounds in reserve that the HUD shows; for rockets, this includes the loaded one

    WeaponState GetWeaponState() const { return weaponState; }
    float GetMagReloadTime() const { return weaponProperties.magReloadTime; }
    float CurrentPlayerHealth() const { return healthProperties.currentHealth; }
    float MaxPlayerHealth() const { return healthProperties.maxHealth; }
    bool IsOnLocalCar() const;
    std::vector<Ref<SceneObject>> Enemies() const; // the cars of all other racers who are still in the race
    std::shared_ptr<const Material> WeaponMat() const;
    void SetWeaponMat(const std::shared_ptr<const Material>& material);

    // ---- calls from the race ----
    virtual void Init(); // prepares the local player's weapon for the race
    virtual void InitWeapon(const WeaponPropertiesStruct& properties);
    // Stores the ammunition that the server reports after a shot. The HUD shows it when the weapon is ready again.
    virtual void ValidataWeaponData(int validatedBulletInMag, int validatedAvlAmmo);
    virtual void InitHealth(float currentHealth, float maxHealth);
    virtual Routine ReceiveProjectileStringData(std::vector<std::string> data); // replays another racer's shot; see ProjectileText for the format
    void ReceivePlayerHealthData(int joinOrder, float playerHealth);
    void ShowAmmoAndHealth() const; // updates the race HUD

    // ---- firing ----
    // Pulls the trigger. The burst starts after preFireTime. Returns false if the weapon can't fire now.
    virtual bool FireBullet();
    virtual void ReloadWeapon();
    virtual int GetBulletInMagUI() const { return temp_AvlBulletsInMag; }
    virtual float SetReloadTime(float reloadTime) { return reloadTime; } // override this to change how long the weapon cools down or reloads
    virtual void SetInitialCoolDownTime();
    virtual void SendDataOnWeaponFire(const std::string& dataToSend);
    static float RoundToXDigits(float value, int digits); // rounds to this number of decimal places; a half is rounded to the even digit

    // ---- steps that each kind of weapon implements ----
    virtual void InitializeBullets() {}                      // fills the pools
    virtual void AutoAimTarget() {}                          // updates the target; called in each frame while the local player's weapon aims
    virtual void PostFireBullet() {}                         // fires one shot of a burst
    virtual void ResetEachBullet(BaseBulletHandler& bullet); // returns a projectile to the pool

    void JitterCamera(float multiplier, float frequency);             // shakes the race camera for 0.6 s
    void ShowHitEffect(Vector3 position, const Quaternion& rotation); // plays the weapon's hit effect
    // Plays the hit effect of a projectile whose weapon no longer exists.
    static void ShowUnownedHitEffect(const Asset<Template>& bulletHitPrefab, Vector3 position, const Quaternion& rotation);

    void Describe(Fields& fields) override;
    void FirstFrame() override;
    void Frame() override;
    void Destroyed() override;

protected:
    // Creates the weapon's projectiles and hit effects. Each weapon has its own, because they are destroyed when its car leaves the race.
    void CreatePools(int bulletCount, int hitEffectCount);
    BaseBulletHandler* TakeBulletFromPool(); // takes a projectile from the pool and activates it; returns null if bulletHandler isn't set
    RigidBody* CarBody() const;              // the body of the car that carries the weapon
    // Returns the estimated time between pulling the trigger and the first launch, in seconds. The launch has to wait for the next frame,
    // so this is a little longer than preFireTime.
    float ExpectedLaunchDelay() const { return preFireTime * 1.2f; }
    // Returns the seconds until a shot of a burst is due. The result is negative if the shot is late. All shots are timed from the start of
    // the burst. Otherwise, small delays would add up while the target keeps moving.
    float SecondsUntilShot(int shotIndex, double burstStartTime) const;
    Ref<GameHUD_Multiplayer> getMultiplayerScreen;

private:
    Routine StartRace();
    float SecondsSinceReady();
    Routine FireBurst();
    void TurnBarrelsToCrossHair();
    void UpdateBarrelLookAngle(const Camera& camera);
    struct WeaponReadiness {
        bool canFire = false; // true when the weapon is ready again
        float coolDown = 0;   // duration of a new cool-down in seconds; 0 if none begins
    };
    void ShowAmmoAndReadiness(const WeaponReadiness& readiness) const; // updates the race HUD
    Ref<BaseBulletHandler> CreateBullet();
    static Ref<ParticlesItemPool> CreateHitEffect(const Asset<Template>& bulletHitPrefab, Ref<BaseWeaponHandler> weapon);
    static void PlayEffectAt(ParticlesItemPool* effect, Vector3 position, const Quaternion& rotation);
    SimplePool<BaseBulletHandler> bulletsPool;
    SimplePool<ParticlesItemPool> hitPool;
    RoutineHandle jitterTimer; // timer that stops the shaking of the camera
    Vector3 crossHairDir;      // the crosshair's position on the screen, in pixels
    Vector3 lookAngle;         // rotation that points a barrel at the crosshair's target, in degrees
    Vector3 gunTargetRotation; // last rotation of a barrel, in degrees
    Vector3 refGunRotationVel; // turning speed of the barrels in degrees per second; updated by SmoothDampAngle
};

} // namespace zento
