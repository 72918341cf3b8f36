/*
 * Runs a car weapon in multiplayer races as a state machine driven by one countdown,
 * currentCooldown. Init() starts the initial cool-down, after which Frame() moves the weapon to
 * Aiming. FireBullet() starts the pre-fire delay; FireBurst() then fires the shots through
 * PostFireBullet() and starts a cool-down or reload that leads back to Aiming. The temp_ counts
 * are what the HUD shows meanwhile, while the server's counts wait in weaponProperties until
 * ReloadWeapon() copies them. Projectiles and hit effects come from two pools and are detached
 * from the weapon while in use.
 */
#include "game/combat/BaseWeaponHandler.h"

#include "engine/math/Scalar.h"
#include "engine/physics/Physics.h"
#include "engine/render/MeshView.h"
#include "engine/time/Time.h"
#include "engine/ui/UiRect.h"
#include "game/core/GameManager.h"
#include "game/core/ui/ScreensManager.h"
#include "game/multiplayer/MultiplayerPlayersController.h"
#include "game/race/GameHUD_Multiplayer.h"
#include "game/vehicle/CameraControls.h"
#include "game/vehicle/CarControl.h"

#include <algorithm>

namespace zento {

static const RegisterComponent<BaseWeaponHandler> baseWeaponHandler("BaseWeaponHandler");

void BaseWeaponHandler::Describe(Fields& fields) {
    Component::Describe(fields);
    fields("bulletHandler", bulletHandler)("bulletHitPrefab", bulletHitPrefab)("bullletMuzzlePrefab", bullletMuzzlePrefab);
    fields("crossHairTrans", crossHairTrans)("turretTransParent", turretTransParent)("gunPivot", gunPivot);
    fields("turretTransToFirePos", turretTransToFirePos)("weaponMaterial", weaponMaterial)("bulletSpeed", bulletSpeed);
    fields("maxFireCapacity", maxFireCapacity)("rateOfFire", rateOfFire)("initialCooldownTimer", initialCooldownTimer)("preFireTime", preFireTime);
    // The radius is read straight into weaponProperties, so it is there even before InitWeapon()
    // is called. InitWeapon() replaces the whole struct, including this value.
    fields("radiusToEffect", weaponProperties.radiusToEffect)("isFiringInPostFire", isFiringInPostFire);
    fields("noOfShotPerFire", noOfShotPerFire)("showAimAlways", showAimAlways);
    fields.Property(
        "checkTargetRaycastLayer", [this] { return LayerNames(checkTargetRaycastLayer); },
        [this](const std::vector<std::string>& names) { checkTargetRaycastLayer = LayerMaskOf(names); });
}

// Looks only at the first part, which speaks for the others once SetWeaponMat() has given them all
// the same material. The result is null if the list is empty, or if its first entry is null or has
// no MeshView.
std::shared_ptr<const Material> BaseWeaponHandler::WeaponMat() const {
    if (weaponMaterial.empty() || !weaponMaterial.front()) return nullptr;
    const MeshView* view = weaponMaterial.front()->Get<MeshView>();
    return view ? view->CurrentMaterial() : nullptr;
}

void BaseWeaponHandler::SetWeaponMat(const std::shared_ptr<const Material>& material) {
    for (const Ref<SceneObject>& part : weaponMaterial) {
        MeshView* view = part ? part->Get<MeshView>() : nullptr;
        if (view) view->SetAllMaterials(material);
    }
}

// Without a players controller the result is false, so Frame() doesn't call AutoAimTarget().
bool BaseWeaponHandler::IsOnLocalCar() const {
    const MultiplayerPlayersController* players = MultiplayerPlayersController::instance;
    return players && players->PlayerJoinOrder() == playerJoinOrder;
}

std::vector<Ref<SceneObject>> BaseWeaponHandler::Enemies() const {
    const MultiplayerPlayersController* players = MultiplayerPlayersController::instance;
    return players ? players->CarsStillRacingExcept(playerJoinOrder) : std::vector<Ref<SceneObject>>{};
}

RigidBody* BaseWeaponHandler::CarBody() const { return object.GetInParents<RigidBody>(); }

// ---- calls from the race ----

void BaseWeaponHandler::InitWeapon(const WeaponPropertiesStruct& properties) { weaponProperties = properties; }

void BaseWeaponHandler::ValidataWeaponData(int validatedBulletInMag, int validatedAvlAmmo) {
    weaponProperties.availableBulletsInMag = validatedBulletInMag;
    weaponProperties.availableAmmo = validatedAvlAmmo;
}

void BaseWeaponHandler::InitHealth(float currentHealth, float maxHealth) { healthProperties = {currentHealth, maxHealth}; }

Routine BaseWeaponHandler::ReceiveProjectileStringData(std::vector<std::string> /*data*/) { co_return; }

// The health is stored whoever it belongs to, but the HUD only changes if joinOrder is the local
// player's. GameManager::instance must exist, because it is used without a null check.
void BaseWeaponHandler::ReceivePlayerHealthData(int joinOrder, float playerHealth) {
    healthProperties.currentHealth = playerHealth;
    const MultiplayerPlayersController* players = MultiplayerPlayersController::instance;
    const bool isLocalPlayer = players && players->PlayerJoinOrder() == joinOrder;
    const auto& showHealth = GameManager::instance->UpdatePlayerHealthUI;
    if (isLocalPlayer && showHealth) showHealth(playerHealth);
}

void BaseWeaponHandler::ShowAmmoAndHealth() const {
    ShowAmmoAndReadiness({});
    if (const auto& showHealth = GameManager::instance->UpdatePlayerHealthUI) showHealth(healthProperties.currentHealth);
}

void BaseWeaponHandler::SendDataOnWeaponFire(const std::string& dataToSend) {
    if (MultiplayerPlayersController* players = MultiplayerPlayersController::instance) players->SendDataOnWeaponFire(dataToSend);
}

// ---- the start ----

static GameHUD_Multiplayer* FindMultiplayerHud() { return FindScreen<GameHUD_Multiplayer>(ScreenName::GameHudMultiplayer); }

void BaseWeaponHandler::FirstFrame() {
    // The integer division drops a remainder: 7 rounds with 2 per shot give 3 shots. If
    // noOfShotPerFire is 0 or less, the burst has no shots, and a division by zero is avoided.
    actualFireCapacity = noOfShotPerFire > 0 ? maxFireCapacity / noOfShotPerFire : 0;
    getMultiplayerScreen = FindMultiplayerHud();
    const UiRect* crossHair = getMultiplayerScreen ? getMultiplayerScreen->GetCrossHairUIImage() : nullptr;
    if (crossHair) {
        // The position is read once, so UpdateBarrelLookAngle() keeps casting its ray through this
        // pixel even if the crosshair moves later.
        const Vector2 centre = crossHair->ScreenRect().Centre();
        crossHairDir = {centre.x, centre.y, 0};
    }
    InitializeBullets();
}

void BaseWeaponHandler::Init() { StartRoutine(StartRace()); }

// The counts are copied from weaponProperties before the wait, so InitWeapon() has to be called
// before Init(). The initial cool-down also starts before the wait: of the default 2 s, about 1 s
// is left when the HUD first shows ammunition and health.
Routine BaseWeaponHandler::StartRace() {
    GameManager& game = *GameManager::instance;
    const GameHUD_Multiplayer* hud = FindMultiplayerHud();
    if (crossHairTrans && hud && hud->GetCrossHairUIParent()) {
        crossHairTrans->SetParent(hud->GetCrossHairUIParent(), SceneObject::KeepPose::Local);
        crossHairTrans->transform.SetLocalScale(1);
        crossHairTrans->SetActive(true);
    }
    SetInitialCoolDownTime();
    temp_AvlBulletsInMag = weaponProperties.availableBulletsInMag;
    temp_AvlAmmo = weaponProperties.availableAmmo;
    carControl = game.carControl;
    co_await Seconds(1);
    ShowAmmoAndHealth();
}

void BaseWeaponHandler::SetInitialCoolDownTime() {
    weaponState = WeaponState::InitialCoolDown;
    currentCooldown = initialCooldownTimer;
}

void BaseWeaponHandler::ShowAmmoAndReadiness(const WeaponReadiness& readiness) const {
    if (const auto& updateHud = GameManager::instance->UpdateBulletCounterUI)
        updateHud(GetBulletInMagUI(), temp_AvlAmmo, readiness.canFire, readiness.coolDown);
}

// ---- firing ----

void BaseWeaponHandler::Frame() {
    const bool isAiming = weaponState == WeaponState::Aiming;
    if (showAimAlways || isAiming) TurnBarrelsToCrossHair();
    if (isAiming && IsOnLocalCar()) AutoAimTarget();

    // The countdown continues below zero while the weapon aims. SecondsSinceReady() relies on
    // this: -0.02 means that the weapon became ready 0.02 s ago.
    currentCooldown -= Time::Delta();
    if (currentCooldown > 0) return;
    switch (weaponState) {
    case WeaponState::InitialCoolDown:
        weaponState = WeaponState::Aiming;
        if (const auto& enableShootButton = GameManager::instance->SetBulletButtonInteractable) enableShootButton();
        ShowAmmoAndReadiness({.canFire = true});
        break;
    case WeaponState::PreFiring:
        // The state changes before the routine starts, because FireBurst() sets the next state
        // itself when it ends. Waiting also keeps later frames from starting a second burst.
        weaponState = WeaponState::Waiting;
        StartRoutine(FireBurst());
        break;
    case WeaponState::BulletCoolDown:
    case WeaponState::MagReloading: ReloadWeapon(); break;
    default: break;
    }
}

// A shot is also accepted during BulletCoolDown, so a new burst can begin before that cool-down
// has run out. A reload of the magazine can't be interrupted in this way. A refused shot changes
// nothing.
bool BaseWeaponHandler::FireBullet() {
    const bool isReady = weaponState == WeaponState::Aiming || weaponState == WeaponState::BulletCoolDown;
    if (!isReady || temp_AvlBulletsInMag <= 0) return false;
    // In this mode the whole burst costs one round, which is taken here. In the other mode
    // FireBurst() takes noOfShotPerFire rounds for each shot, so taking one here as well would
    // count too many.
    if (!isFiringInPostFire) --temp_AvlBulletsInMag;

    // If the weapon became ready less than two frames ago, the player is holding the trigger. In this case, the shot had to wait for the
    // next frame. Subtract this delay from preFireTime. Otherwise, devices with a low frame rate would shoot less often.
    const float secondsSinceReady = SecondsSinceReady();
    // At 0.05 s per frame the limit is 0.1 s. A shot 0.02 s after the weapon became ready counts
    // as held, and a preFireTime of 0.5 s shrinks to 0.48 s. A shot after 0.3 s counts as a new
    // pull and waits the full 0.5 s.
    const bool isTriggerHeld = secondsSinceReady < 2 * Time::Delta();
    const float frameDelay = isTriggerHeld ? std::max(secondsSinceReady, 0.0f) : 0;
    currentCooldown = preFireTime - frameDelay;
    weaponState = WeaponState::PreFiring;
    ShowAmmoAndReadiness({});
    return true;
}

// Returns how long the weapon has been ready to fire, in seconds. After a burst, it is ready again when its cool-down starts. In all other cases, it
// is ready when currentCooldown reaches 0. Rounding can make the result slightly negative.
float BaseWeaponHandler::SecondsSinceReady() {
    const bool isCoolingDown = weaponState == WeaponState::BulletCoolDown;
    // An override of SetReloadTime() has to return the same value here as it did at the end of
    // FireBurst(). Otherwise the difference below no longer measures the time since the cool-down
    // began.
    const float cooldownDuration = isCoolingDown ? SetReloadTime(weaponProperties.bulletCoolDownTime) : 0;
    // With a cool-down of 2 s and 1.97 s left, the result is 0.03 s. In Aiming the duration is 0,
    // so a currentCooldown of -0.02 gives 0.02 s.
    return cooldownDuration - currentCooldown;
}

// The subtraction uses double, because a float clock gets coarser the longer the game runs. For a
// burst that started at 10 s with a rateOfFire of 0.5, shot 2 is due at 11 s: at 10.9 s the result
// is 0.1, at 11.02 s it is -0.02.
float BaseWeaponHandler::SecondsUntilShot(int shotIndex, double burstStartTime) const {
    return float(burstStartTime + double(rateOfFire) * shotIndex - Time::Now());
}

Routine BaseWeaponHandler::FireBurst() {
    const double burstStartTime = Time::Now() + double(currentCooldown); // the moment when currentCooldown reached 0
    for (int shotIndex = 0; shotIndex < actualFireCapacity; ++shotIndex) {
        if (isFiringInPostFire) {
            temp_AvlBulletsInMag -= noOfShotPerFire;
            ShowAmmoAndReadiness({});
        }
        PostFireBullet();
        // This wait also follows the last shot, so a burst lasts actualFireCapacity times
        // rateOfFire. If a frame took longer than rateOfFire, there is no wait and the next shot
        // follows in the same frame.
        const float secondsUntilNextShot = SecondsUntilShot(shotIndex + 1, burstStartTime);
        if (secondsUntilNextShot > 0) co_await Seconds(secondsUntilNextShot);
    }

    // The local count decides here, so the weapon doesn't have to wait for the server's answer to
    // know whether it must reload.
    const bool isMagazineEmpty = temp_AvlBulletsInMag <= 0;
    const float cooldownDuration = isMagazineEmpty ? weaponProperties.magReloadTime : weaponProperties.bulletCoolDownTime;
    weaponState = isMagazineEmpty ? WeaponState::MagReloading : WeaponState::BulletCoolDown;
    // The cool-down begins at the planned end of the burst, even if the last shot was late.
    const float secondsUntilPlannedEnd = SecondsUntilShot(actualFireCapacity, burstStartTime);
    // A burst that ended 0.03 s late shortens a cool-down of 2 s to 1.97 s, so delays don't add up
    // from one burst to the next.
    currentCooldown = SetReloadTime(cooldownDuration) + secondsUntilPlannedEnd;
    ShowAmmoAndReadiness({.coolDown = cooldownDuration});
}

// Ends both the cool-down between bursts and the reload of the magazine. It replaces the locally
// counted rounds with the values that ValidataWeaponData() stored: if 5 rounds were counted here
// but the server reported 4, the HUD now shows 4.
void BaseWeaponHandler::ReloadWeapon() {
    if (temp_AvlAmmo > 0) {
        temp_AvlBulletsInMag = weaponProperties.availableBulletsInMag;
        temp_AvlAmmo = weaponProperties.availableAmmo;
        ShowAmmoAndReadiness({.canFire = true});
    }
    weaponState = WeaponState::Aiming;
}

// For example, 0.125 with 2 digits is scaled to 12.5, rounded to the even 12 and returned as 0.12.
float BaseWeaponHandler::RoundToXDigits(float value, int digits) {
    const double scale = std::pow(10.0, digits);
    return float(RoundHalfToEven(double(value) * scale) / scale);
}

// ---- turning to the crosshair ----

void BaseWeaponHandler::TurnBarrelsToCrossHair() {
    const CameraControls* camera = CameraControls::instance;
    if (!camera || !camera->cam) return;
    constexpr float maxCameraYawOffset = 70, maxPitch = 9, maxYaw = 16; // degrees
    // If the camera looks 70 degrees or more away from the weapon's direction, desiredRotation
    // stays zero and the barrels swing back to straight ahead.
    const float cameraYawOffset = std::abs(DeltaAngle(transform.Euler().y, camera->cam->transform.Euler().y));
    Vector3 desiredRotation; // local rotation; zero is straight ahead
    if (cameraYawOffset < maxCameraYawOffset) {
        UpdateBarrelLookAngle(*camera->cam);
        // DeltaAngle() turns an angle such as 350 into -10, which Clamp() needs to work correctly.
        // A pitch of -10 then becomes 0, a yaw of -10 stays as it is, and a yaw of 20 is limited
        // to 16.
        desiredRotation.x = Clamp(DeltaAngle(0, lookAngle.x), 0.0f, maxPitch);
        desiredRotation.y = Clamp(DeltaAngle(0, lookAngle.y), -maxYaw, maxYaw);
    }

    constexpr float smoothTime = 0.1f; // s
    for (const Ref<SceneObject>& barrel : gunPivot) {
        if (!barrel) continue;
        const Vector3 currentRotation = barrel->transform.LocalEuler();
        gunTargetRotation.x = SmoothDampAngle(currentRotation.x, desiredRotation.x, refGunRotationVel.x, smoothTime, Time::Delta());
        gunTargetRotation.y = SmoothDampAngle(currentRotation.y, desiredRotation.y, refGunRotationVel.y, smoothTime, Time::Delta());
        gunTargetRotation.z = SmoothDampAngle(currentRotation.z, desiredRotation.z, refGunRotationVel.z, smoothTime, Time::Delta());
        barrel->transform.SetLocalEuler(gunTargetRotation);
    }
}

// Updates lookAngle if there is an object behind the crosshair.
void BaseWeaponHandler::UpdateBarrelLookAngle(const Camera& camera) {
    const ViewRay ray = camera.ScreenToRay({crossHairDir.x, crossHairDir.y});
    const auto hit = Physics::RayCast(ray.origin, ray.direction);
    // If the ray hits nothing, lookAngle keeps its last value and the barrels go on turning
    // towards that direction.
    if (!hit) return;

    // All barrels turn by the same angle. To measure it, turn the last barrel to the target for a moment.
    const auto lastBarrel = std::find_if(gunPivot.rbegin(), gunPivot.rend(), [](const Ref<SceneObject>& barrel) { return bool(barrel); });
    if (lastBarrel == gunPivot.rend()) return;
    Transform& barrelTransform = (*lastBarrel)->transform;
    const Quaternion previousRotation = barrelTransform.LocalRotation();
    barrelTransform.LookAt(hit->point);
    lookAngle = barrelTransform.LocalEuler();
    // Without this step the barrel would jump to the target at once, and the smoothing in
    // TurnBarrelsToCrossHair() would start from there.
    barrelTransform.SetLocalRotation(previousRotation);
}

void BaseWeaponHandler::JitterCamera(float multiplier, float frequency) {
    CameraControls* camera = CameraControls::instance;
    if (!camera) return;
    camera->weaponJitter = true;
    camera->weaponJitterMultiplier = multiplier;
    camera->weaponJitterFrequency = frequency;
    // A timer that is still running from an earlier call would end the new shaking too soon.
    jitterTimer.Stop();
    constexpr float duration = 0.6f; // s
    jitterTimer = camera->CallAfter(duration, [camera] { camera->weaponJitter = false; });
}

// ---- projectiles and their hits ----

void BaseWeaponHandler::CreatePools(int bulletCount, int hitEffectCount) {
    bulletsPool.CreateFunction = [this](const auto&) { return CreateBullet(); };
    hitPool.CreateFunction = [this](const auto&) { return CreateHitEffect(bulletHitPrefab, this); };
    bulletsPool.OnPush = [this](const Ref<BaseBulletHandler>& bullet) { bullet->ResetAllTrans(&object, false); };
    hitPool.OnPush = [this](const Ref<ParticlesItemPool>& effect) { effect->ResetAllTrans(&object, false); };
    bulletsPool.Populate(bulletCount);
    hitPool.Populate(hitEffectCount);
}

Ref<BaseBulletHandler> BaseWeaponHandler::CreateBullet() {
    if (!bulletHandler) return nullptr;
    return World::Copy(bulletHandler->object, &object).Get<BaseBulletHandler>();
}

Ref<ParticlesItemPool> BaseWeaponHandler::CreateHitEffect(const Asset<Template>& bulletHitPrefab, Ref<BaseWeaponHandler> weapon) {
    if (!bulletHitPrefab) return nullptr;
    SceneObject* effectObject = bulletHitPrefab->Instantiate(weapon ? &weapon->object : nullptr);
    ParticlesItemPool* effect = effectObject ? effectObject->Get<ParticlesItemPool>() : nullptr;
    if (!effect) return nullptr;
    // The lambda keeps a Ref and checks it only when the effect has finished, because the weapon
    // may be destroyed while the effect plays. For effects from ShowUnownedHitEffect() the Ref is
    // null from the start, so they are destroyed after playing.
    effect->returnToOwner = [weapon](ParticlesItemPool& finishedEffect) {
        if (weapon) weapon->hitPool.Push(&finishedEffect);
        else World::Destroy(&finishedEffect.object); // the weapon no longer exists, so the effect can't return to it
    };
    return effect;
}

BaseBulletHandler* BaseWeaponHandler::TakeBulletFromPool() {
    BaseBulletHandler* bullet = bulletsPool.Pop();
    if (!bullet) return nullptr;
    // Once detached, the projectile no longer moves with the car, and it isn't destroyed together
    // with the weapon's object.
    bullet->object.SetParent(nullptr);
    bullet->object.SetActive(true);
    return bullet;
}

void BaseWeaponHandler::ResetEachBullet(BaseBulletHandler& bullet) { bulletsPool.Push(&bullet); }

void BaseWeaponHandler::ShowHitEffect(Vector3 position, const Quaternion& rotation) { PlayEffectAt(hitPool.Pop(), position, rotation); }

void BaseWeaponHandler::ShowUnownedHitEffect(const Asset<Template>& bulletHitPrefab, Vector3 position, const Quaternion& rotation) {
    PlayEffectAt(CreateHitEffect(bulletHitPrefab, nullptr), position, rotation);
}

void BaseWeaponHandler::PlayEffectAt(ParticlesItemPool* effect, Vector3 position, const Quaternion& rotation) {
    if (!effect) return;
    // The effect is detached first, so that the scale set below isn't multiplied by the scale of
    // the car. It has to be active before its particles are played.
    effect->object.SetParent(nullptr);
    effect->transform.SetPose(position, rotation);
    effect->transform.SetLocalScale(1); // the effect may have shrunk with a teleporting car
    effect->object.SetActive(true);
    effect->PlayParticle("");
}

void BaseWeaponHandler::Destroyed() {
    bulletsPool.Clear(); // projectiles in flight aren't in the pool; they destroy themselves after the flight
    hitPool.Clear();
    // StartRace() may have moved the crosshair into the HUD, where it would remain after the
    // weapon's object is gone.
    if (crossHairTrans) World::Destroy(crossHairTrans);
}

} // namespace zento
