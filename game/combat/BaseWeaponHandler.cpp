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

namespace zento {

static const RegisterComponent<BaseWeaponHandler> baseWeaponHandler("BaseWeaponHandler");

void BaseWeaponHandler::Describe(Fields& fields) {
    Component::Describe(fields);
    fields("bulletHandler", bulletHandler)("bulletHitPrefab", bulletHitPrefab)("bullletMuzzlePrefab", bullletMuzzlePrefab);
    fields("crossHairTrans", crossHairTrans)("turretTransParent", turretTransParent)("gunPivot", gunPivot);
    fields("turretTransToFirePos", turretTransToFirePos)("weaponMaterial", weaponMaterial)("bulletSpeed", bulletSpeed);
    fields("maxFireCapacity", maxFireCapacity)("rateOfFire", rateOfFire)("initialCooldownTimer", initialCooldownTimer)("preFireTime", preFireTime);
    fields("radiusToEffect", weaponProperties.radiusToEffect)("isFiringInPostFire", isFiringInPostFire)("noOfShotPerFire", noOfShotPerFire)("showAimAlways",
                                                                                                                                            showAimAlways);
    fields.Property(
        "checkTargetRaycastLayer", [this] { return LayerNames(checkTargetRaycastLayer); },
        [this](const std::vector<std::string>& names) { checkTargetRaycastLayer = Layers(names); });
}

std::shared_ptr<const Material> BaseWeaponHandler::WeaponMat() const {
    const MeshView* view = weaponMaterial.empty() || !weaponMaterial.front() ? nullptr : weaponMaterial.front()->Get<MeshView>();
    return view ? view->SharedMaterial() : nullptr;
}

void BaseWeaponHandler::SetWeaponMat(const std::shared_ptr<const Material>& material) {
    for (const Ref<SceneObject>& part : weaponMaterial)
        if (MeshView* view = part ? part->Get<MeshView>() : nullptr) view->SetAllMaterials(material);
}

bool BaseWeaponHandler::IsLocal() const {
    const MultiplayerPlayersController* players = MultiplayerPlayersController::instance;
    return players && players->PlayerJoinOrder() == playerJoinOrder;
}

std::vector<Ref<SceneObject>> BaseWeaponHandler::Enemies() const {
    const MultiplayerPlayersController* players = MultiplayerPlayersController::instance;
    return players ? players->CarsOfOthers(playerJoinOrder) : std::vector<Ref<SceneObject>>{};
}

RigidBody* BaseWeaponHandler::CarBody() const { return object.GetInParents<RigidBody>(); }

// ---- what the race tells it ----

void BaseWeaponHandler::InitWeapon(const WeaponPropertiesStruct& properties) { weaponProperties = properties; }

void BaseWeaponHandler::ValidataWeaponData(int validatedBulletInMag, int validatedAvlAmmo) {
    weaponProperties.availableBulletsInMag = validatedBulletInMag;
    weaponProperties.availableAmmo = validatedAvlAmmo;
}

void BaseWeaponHandler::InitHealth(float currentHealth, float maxHealth) { healthProperties = {currentHealth, maxHealth}; }

Routine BaseWeaponHandler::ReceiveProjectileStringData(std::vector<std::string> /*data*/) { co_return; }

void BaseWeaponHandler::ReceivePlayerHealthData(int joinOrder, float playerHealth) {
    healthProperties.currentHealth = playerHealth;
    const MultiplayerPlayersController* players = MultiplayerPlayersController::instance;
    const auto& show = GameManager::instance->UpdatePlayerHealthUI;
    if (players && players->PlayerJoinOrder() == joinOrder && show) show(playerHealth);
}

void BaseWeaponHandler::ShowState() const {
    ShowCounter(false, 0);
    if (const auto& show = GameManager::instance->UpdatePlayerHealthUI) show(healthProperties.currentHealth);
}

void BaseWeaponHandler::SendDataOnWeaponFire(const std::string& dataToSend) {
    if (MultiplayerPlayersController* players = MultiplayerPlayersController::instance) players->SendDataOnWeaponFire(dataToSend);
}

// ---- the start ----

static GameHUD_Multiplayer* RaceScreen() { return ScreensManager::instance ? FindScreen<GameHUD_Multiplayer>(ScreenName::GameHudMultiplayer) : nullptr; }

void BaseWeaponHandler::FirstFrame() {
    actualFireCapacity = noOfShotPerFire > 0 ? maxFireCapacity / noOfShotPerFire : 0;
    getMultiplayerScreen = RaceScreen();
    if (const UiRect* sight = getMultiplayerScreen ? getMultiplayerScreen->GetCrossHairUIImage() : nullptr) {
        const Vector2 middle = sight->ScreenRect().Centre();
        crossHairDir = {middle.x, middle.y, 0};
    }
    InitializeBullets();
}

void BaseWeaponHandler::Init() { StartRoutine(StartRace()); }

Routine BaseWeaponHandler::StartRace() {
    GameManager& game = *GameManager::instance;
    const GameHUD_Multiplayer* screen = RaceScreen();
    if (crossHairTrans && screen && screen->GetCrossHairUIParent()) {
        crossHairTrans->SetParent(screen->GetCrossHairUIParent(), SceneObject::Keep::Local);
        crossHairTrans->transform.SetLocalScale(1);
        crossHairTrans->SetActive(true);
    }
    SetInitialCoolDownTime();
    temp_AvlBulletsInMag = weaponProperties.availableBulletsInMag;
    temp_AvlAmmo = weaponProperties.availableAmmo;
    carControl = game.carControl;
    co_await Seconds(1);
    ShowState();
}

void BaseWeaponHandler::SetInitialCoolDownTime() {
    weaponState = WeaponState::InitialCoolDown;
    currentCooldown = initialCooldownTimer;
}

void BaseWeaponHandler::ShowCounter(bool setActive, float timerToCoolDown) const {
    if (const auto& show = GameManager::instance->UpdateBulletCounterUI) show(GetBulletInMagUI(), temp_AvlAmmo, setActive, timerToCoolDown);
}

// ---- firing ----

void BaseWeaponHandler::Frame() {
    if (showAimAlways || weaponState == WeaponState::Aiming) TurnToCrossHair();
    if (weaponState == WeaponState::Aiming && IsLocal()) AutoAimTarget();
    currentCooldown -= Time::Delta();
    if (currentCooldown > 0) return;
    switch (weaponState) {
    case WeaponState::InitialCoolDown:
        weaponState = WeaponState::Aiming;
        if (const auto& enable = GameManager::instance->SetBulletButtonInteractable) enable();
        return ShowCounter(true, 0);
    case WeaponState::PreFiring:
        weaponState = WeaponState::Waiting;
        StartRoutine(FireBurst());
        return;
    case WeaponState::BulletCoolDown:
    case WeaponState::MagReloading: return ReloadWeapon();
    default: return;
    }
}

bool BaseWeaponHandler::FireBullet() {
    const bool mayFire = weaponState == WeaponState::Aiming || weaponState == WeaponState::BulletCoolDown;
    if (!mayFire || temp_AvlBulletsInMag <= 0) return false;
    if (!isFiringInPostFire) --temp_AvlBulletsInMag;
    // While the trigger is held, what the frames took too long is made up for: slow devices shoot as often.
    const float wait = weaponState == WeaponState::BulletCoolDown ? SetReloadTime(weaponProperties.bulletCoolDownTime) : 0; // which this cuts short
    const float ready = currentCooldown - wait;
    const bool isHeld = ready > -2 * Time::Delta();
    currentCooldown = preFireTime + (isHeld ? std::min(ready, 0.0f) : 0);
    weaponState = WeaponState::PreFiring;
    ShowCounter(false, 0);
    return true;
}

// As fast as it is meant to be at any frame rate: whoever is aimed at drives on meanwhile.
Routine BaseWeaponHandler::FireBurst() {
    const double start = Time::Now() + double(currentCooldown); // when it was due
    for (int i = 0; i < actualFireCapacity; ++i) {
        if (isFiringInPostFire) {
            temp_AvlBulletsInMag -= noOfShotPerFire;
            ShowCounter(false, 0);
        }
        PostFireBullet();
        const float left = float(start + double(rateOfFire) * (i + 1) - Time::Now());
        if (left > 0) co_await Seconds(left);
    }
    const bool isEmpty = temp_AvlBulletsInMag <= 0;
    const float time = isEmpty ? weaponProperties.magReloadTime : weaponProperties.bulletCoolDownTime;
    weaponState = isEmpty ? WeaponState::MagReloading : WeaponState::BulletCoolDown;
    currentCooldown = SetReloadTime(time) + float(start + double(rateOfFire) * actualFireCapacity - Time::Now());
    ShowCounter(false, time);
}

void BaseWeaponHandler::ReloadWeapon() {
    if (temp_AvlAmmo > 0) {
        temp_AvlBulletsInMag = weaponProperties.availableBulletsInMag;
        temp_AvlAmmo = weaponProperties.availableAmmo;
        ShowCounter(true, 0);
    }
    weaponState = WeaponState::Aiming;
}

float BaseWeaponHandler::RoundToXDigits(float value, int digits) {
    const double scale = std::pow(10.0, digits);
    return float(RoundHalfToEven(double(value) * scale) / scale);
}

// ---- turning to the crosshair ----

void BaseWeaponHandler::TurnToCrossHair() {
    const CameraControls* camera = CameraControls::instance;
    if (!camera || !camera->cam) return;
    const float yaw = std::abs(DeltaAngle(transform.Euler().y, camera->cam->transform.Euler().y));
    constexpr float seen = 70, highest = 9, widest = 16; // degrees
    Vector3 target;
    if (yaw < seen) {
        const ViewRay ray = camera->cam->ScreenToRay({crossHairDir.x, crossHairDir.y});
        if (const auto hit = Physics::RayCast(ray.origin, ray.direction)) {
            for (const Ref<SceneObject>& barrel : gunPivot) {
                if (!barrel) continue;
                const Quaternion before = barrel->transform.LocalRotation();
                barrel->transform.LookAt(hit->point);
                lookAngle = barrel->transform.LocalEuler();
                barrel->transform.SetLocalRotation(before);
            }
        }
        target = {Clamp(DeltaAngle(0, lookAngle.x), 0.0f, highest), Clamp(DeltaAngle(0, lookAngle.y), -widest, widest), 0};
    }
    constexpr float smoothTime = 0.1f; // s
    for (const Ref<SceneObject>& barrel : gunPivot) {
        if (!barrel) continue;
        const Vector3 now = barrel->transform.LocalEuler();
        gunTargetRotation = {SmoothDampAngle(now.x, target.x, refGunRotationVel.x, smoothTime, Time::Delta()),
                             SmoothDampAngle(now.y, target.y, refGunRotationVel.y, smoothTime, Time::Delta()),
                             SmoothDampAngle(now.z, target.z, refGunRotationVel.z, smoothTime, Time::Delta())};
        barrel->transform.SetLocalEuler(gunTargetRotation);
    }
}

void BaseWeaponHandler::JitterCamera(float multiplier, float frequency) {
    CameraControls* camera = CameraControls::instance;
    if (!camera) return;
    camera->weaponJitter = true;
    camera->weaponJitterMultiplier = multiplier;
    camera->weaponJitterFrequency = frequency;
    jitter.Stop();
    constexpr float time = 0.6f; // s
    jitter = camera->CallAfter(time, [camera] { camera->weaponJitter = false; });
}

// ---- projectiles and their hits ----

void BaseWeaponHandler::FillPools(int bullets, int hits) {
    bulletsPool.CreateFunction = [this](const auto&) { return MakeBullet(); };
    hitPool.CreateFunction = [this](const auto&) { return MakeHit(bulletHitPrefab, this); };
    bulletsPool.OnPush = [this](const Ref<BaseBulletHandler>& bullet) { bullet->ResetAllTrans(&object, false); };
    hitPool.OnPush = [this](const Ref<ParticlesItemPool>& hit) { hit->ResetAllTrans(&object, false); };
    bulletsPool.Populate(bullets);
    hitPool.Populate(hits);
}

Ref<BaseBulletHandler> BaseWeaponHandler::MakeBullet() {
    return bulletHandler ? World::Copy(bulletHandler->object, &object).Get<BaseBulletHandler>() : nullptr;
}

Ref<ParticlesItemPool> BaseWeaponHandler::MakeHit(const Asset<Template>& bulletHitPrefab, Ref<BaseWeaponHandler> weapon) {
    SceneObject* made = bulletHitPrefab ? bulletHitPrefab->Instantiate(weapon ? &weapon->object : nullptr) : nullptr;
    ParticlesItemPool* hit = made ? made->Get<ParticlesItemPool>() : nullptr;
    if (!hit) return nullptr;
    hit->returnToOwner = [weapon](ParticlesItemPool& played) {
        if (weapon) weapon->hitPool.Push(&played);
        else World::Destroy(&played.object); // its car has left
    };
    return hit;
}

BaseBulletHandler* BaseWeaponHandler::TakeBullet() {
    BaseBulletHandler* bullet = bulletsPool.Pop();
    if (!bullet) return nullptr;
    bullet->object.SetParent(nullptr);
    bullet->object.SetActive(true);
    return bullet;
}

void BaseWeaponHandler::ResetEachBullet(BaseBulletHandler& bullet) { bulletsPool.Push(&bullet); }

void BaseWeaponHandler::ShowHit(Vector3 place, const Quaternion& rotation) { PlayHit(hitPool.Pop(), place, rotation); }

void BaseWeaponHandler::ShowHitOfNobody(const Asset<Template>& bulletHitPrefab, Vector3 place, const Quaternion& rotation) {
    PlayHit(MakeHit(bulletHitPrefab, nullptr), place, rotation);
}

void BaseWeaponHandler::PlayHit(ParticlesItemPool* hit, Vector3 place, const Quaternion& rotation) {
    if (!hit) return;
    hit->object.SetParent(nullptr);
    hit->transform.SetPose(place, rotation);
    hit->transform.SetLocalScale(1); // whatever that of its car is, or was when it came back
    hit->object.SetActive(true);
    hit->PlayParticle("");
}

// What is in the air finds its own end.
void BaseWeaponHandler::Destroyed() {
    bulletsPool.Clear();
    hitPool.Clear();
    if (crossHairTrans) World::Destroy(crossHairTrans);
}

} // namespace zento
