/*
 * Runs one pickup, pad, ramp or changer, with powerupType choosing the behaviour at the start,
 * over time and on contact. A contact with the local car passes the checks in TriggerEntered, may
 * be reported to the race server, and then reaches the handler for its type. Pads and ramps keep
 * timers and pass the car's speed fraction to PowerupManager, which does the pushing. A key
 * creates a box and the box creates its content, each stored one entry further on in
 * PowerupManager::allPowerups. Tokens and boxes are destroyed after use in single-player races but
 * only hidden in multiplayer ones, where PrepareForReuse can restore them.
 */
#include "game/combat/pickups/Powerups.h"

#include "engine/math/Scalar.h"
#include "engine/physics/Collider.h"
#include "engine/physics/RigidBody.h"
#include "engine/time/Time.h"
#include "game/combat/BaseBulletHandler.h"
#include "game/combat/pickups/PowerupManager.h"
#include "game/core/FrameRate.h"
#include "game/core/GameDataManager.h"
#include "game/core/GameManager.h"
#include "game/core/audio/AudioManager.h"
#include "game/core/audio/SoundEffect.h"
#include "game/multiplayer/MySocketManager.h"
#include "game/race/AchievementsTrackingScript.h"
#include "game/vehicle/CarControl.h"
#include "game/vehicle/appearance/CarMaker.h"
#include "game/vehicle/camera/CameraControls.h"
#include "game/vehicle/effects/GamePlayVFX.h"

#include <cmath>

namespace zento {

static const RegisterComponent<Powerups> powerupsComponent("Powerups");

namespace {

struct PickupInfo {
    const char* name;                                    // used in templates and in messages to the race server
    std::optional<AchievementsTrackingType> achievement; // achievement that counts pickups of this type
    SoundType sound;                                     // played when the local player takes the pickup
};
// The table is indexed by the value of the enum without a range check, so its rows must stay in
// the order of PowerUpType, and a new type needs a row at the matching position.
const PickupInfo& PickupInfoFor(PowerUpType type) {
    using Achievement = AchievementsTrackingType;
    static const PickupInfo infos[] = {
        {"None", {}, SoundType::None},
        {"Boost", Achievement::BOOST, SoundType::Booster},
        {"Drag", Achievement::DRAG, SoundType::Dragger},
        {"Changer", {}, SoundType::None},
        {"Ramp", Achievement::RAMP, SoundType::Booster},
        {"Bomb", Achievement::BOMB, SoundType::None}, // Explode() plays the sound
        {"Key", Achievement::Key, SoundType::PickUp},
        {"Box", Achievement::BOX, SoundType::PickUp},
        {"Charge", Achievement::CHARGE, SoundType::Recharge},
        {"Repair", Achievement::REPAIR, SoundType::Repair},
        {"Teleport", Achievement::TELEPORT, SoundType::Teleport},
        {"ZC", Achievement::ZC, SoundType::PickUp},
        {"Code", {}, SoundType::PickUp},
        {"QP", Achievement::QP, SoundType::PickUp},
    };
    return infos[size_t(type)];
}

CarControl* LocalCar() { return GameManager::instance->carControl; }

// Returns true if the player has chosen the protection card. It protects the car from drag pads and bombs.
bool HasProtectionCard() {
    constexpr size_t protectionCard = 3;
    const GameDataManager* data = GameDataManager::instance;
    return data && data->userSelectedPowerups[protectionCard] == 1;
}

// Either sign of recovery is enough: the status of the whole game or the flag of the car. Without
// a car, only the status counts.
bool IsLocalCarRecovering() {
    const CarControl* car = LocalCar();
    return GameManager::_gameStatus == GameStatus::Recovery || (car && car->isRecovering);
}

// The local car must exist when there is an audio manager. Pickups get here through
// TriggerEntered, which has already checked the car.
void PlaySoundAtLocalCar(SoundType type) {
    AudioManager* audio = AudioManager::Instance();
    SoundEffect* sound = audio ? audio->ambientGrp.GetSoundEffectFor(type, LocalCar()->object) : nullptr;
    if (sound) sound->Play();
}

enum class Push { None, Boost, Drag };

// Writes both flags on each call, so a boost ends a drag effect and the other way round, and None
// clears both.
void SetCameraPushEffect(Push push) {
    CameraControls* camera = CameraControls::instance;
    if (!camera) return;
    camera->isBoosted = push == Push::Boost;
    camera->isDragged = push == Push::Drag;
}

// The result isn't clamped: 30 at a top speed of 60 gives 0.5, and 66 gives 1.1. A top speed of 0
// gives 0 instead of a division by zero.
float FractionOfTopSpeed(const CarControl& car) {
    const float topSpeed = car.carSetting.LimitForwardSpeed;
    return topSpeed > 0 ? car.speed / topSpeed : 0;
}

// Returns the type of a mystery box's content, or None if the index isn't valid. See Powerups::mysteryBoxInternalPowerUpIndex.
PowerUpType BoxContentType(int contentIndex) {
    // The position in this table is the content index: 0 is a bomb and 4 is ZC, while -1 and 5 are
    // out of range and give None.
    static constexpr PowerUpType types[] = {PowerUpType::Bomb, PowerUpType::QP, PowerUpType::Charge, PowerUpType::Repair, PowerUpType::ZC};
    const bool isValid = contentIndex >= 0 && size_t(contentIndex) < std::size(types);
    return isValid ? types[contentIndex] : PowerUpType::None;
}

constexpr float shrinkingTime = 0.1f; // s

} // namespace

std::span<const EnumName> NamesOf(PowerUpType) {
    static const std::vector<EnumName> names = [] {
        std::vector<EnumName> all;
        // The loop ends at QP, so a type added to the enum after QP would have no name here until
        // this limit is moved.
        for (int type = 0; type <= int(PowerUpType::QP); ++type) all.push_back({type, PickupInfoFor(PowerUpType(type)).name});
        return all;
    }();
    return names;
}

void Powerups::Describe(Fields& fields) {
    Component::Describe(fields);
    fields("powerupType", powerupType)("frontPoint", frontPoint)("powerupParticle", powerupParticle)("floaterTransform", floaterTransform);
    fields("iconActiveTime", iconActiveTime)("distanceRequiredToActivate", distanceRequiredToActivate)("floatingFrequency", floatingFrequency);
    fields("floatingSpeedMultiplier", floatingSpeedMultiplier)("powerupRotationSpeed", powerupRotationSpeed)("boostTime", boostTime);
    fields("boostRampTime", boostRampTime)("boostPower", boostPower)("cooldownTime", cooldownTime)("changeTime", changeTime);
    fields("boost", boost)("drag", drag)("bombExplosionParticle", bombExplosionParticle);
    fields("teleportMesh", teleportMesh)("teleportParticle", teleportParticle);
}

// Clears the mystery box content, so a caller that needs it must set it after this call. The two
// pads of a changer get the same indices as the changer, because the pad that the car touches
// reports its own indices to the server.
void Powerups::AssignPowerUpIndex(int listIndex, int slotIndex, int serverIndex) {
    positionListIndex = listIndex;
    indexInThisSlot = slotIndex;
    indexInServerList = serverIndex;
    mysteryBoxInternalPowerUpIndex = -1;
    for (Powerups* pad : {boost.Get(), drag.Get()})
        if (pad) pad->AssignPowerUpIndex(listIndex, slotIndex, serverIndex);
}

// ---- each frame ----

void Powerups::FirstFrame() {
    StartSwitch();
    // Set only after StartSwitch, because ChangerUpdate takes this flag as proof that the timers
    // of a pad have their starting values.
    hasStarted = true;
}

void Powerups::StartSwitch() {
    switch (powerupType) {
    case PowerUpType::Boost:
    case PowerUpType::Drag:
        boostTimer = 0;
        // Starts with the cooldown already over, so the first car can use the pad at once.
        cooldownTimer = cooldownTime;
        break;
    case PowerUpType::Changer:
        // A changer with ID 0 begins with its boost pad, and one with any other ID begins with its
        // drag pad.
        isBoost = changerID == 0;
        ShowActivePad();
        break;
    // The box creates its content here, so its list index and content index must be set before its
    // first frame. SpawnMysteryBox does this right after creating the box.
    case PowerUpType::Box: SetRandomPowerUpsForMysteryBox(); break;
    default: break;
    }
}

void Powerups::UpdateSwitch() {
    switch (powerupType) {
    case PowerUpType::Boost:
    case PowerUpType::Drag: BoostOrDragUpdate(); break;
    case PowerUpType::Changer: ChangerUpdate(); break;
    case PowerUpType::Ramp: RampUpdate(); break;
    case PowerUpType::Box: SpinFloater(); break;
    case PowerUpType::Teleport:
    case PowerUpType::None: break;
    default:
        SpinFloater();
        BobFloater();
        break;
    }
}

void Powerups::SpinFloater() {
    if (floaterTransform) floaterTransform->transform.Rotate(Vector3::Up(), powerupRotationSpeed * FramesAt60Fps());
}

void Powerups::BobFloater() {
    if (!floaterTransform) return;
    // Despite its name, floatingFrequency sets the height of the movement. With a value of 1, a
    // speed multiplier of 2 gives 0.5 m and a multiplier of 4 gives 0.25 m, so faster bobbing is
    // also smaller.
    const float amplitude = floatingFrequency / floatingSpeedMultiplier; // metres
    bobbing.Animate(floaterTransform->transform, amplitude, floatingSpeedMultiplier);
}

// While startBoost is set, boostTimer runs up to boostTime and the manager gets a fresh speed
// fraction in each update. The update after the time has run out ends the push, and so does a
// missing car.
void Powerups::BoostOrDragUpdate() {
    CarControl* car = LocalCar();
    // This clears startBoost, so the first branch below runs in the same update and the cooldown
    // begins.
    if (IsLocalCarRecovering()) EndBoostOrDrag();
    const bool isTimeLeft = boostTimer < boostTime;
    if (!startBoost) {
        // The cooldown advances only while the pad isn't pushing. With a boostTime of 2 s and a
        // cooldownTime of 3 s, the pad is ready again about 5 s after contact, or sooner if the
        // push is cut short.
        cooldownTimer += Time::Delta();
        boostTimer = 0;
    } else if (car && isTimeLeft) {
        boostTimer += Time::Delta();
        ShowPadEffects(*car);
        PowerupManager::instance->boostMultiplier = FractionOfTopSpeed(*car);
    } else {
        EndBoostOrDrag();
    }
    UpdateOpponentsOnPad(boostTime);
}

void Powerups::ShowPadEffects(CarControl& car) {
    // The sign of boostPower decides between drag and boost, not powerupType.
    // BoostOrDragTriggerEnter uses the same test, so the effects match the protection check; a
    // power of 0 counts as a boost.
    const bool isDrag = boostPower < 0;
    SetCameraPushEffect(isDrag ? Push::Drag : Push::Boost);
    if (car.gVfx) {
        if (isDrag) car.gVfx->DraggerVfx();
        else car.gVfx->BoosterVfx(car.speed, car.carSetting.LimitForwardSpeed, true);
    }
}

// Clears state that all pads share, namely the camera flags and boostOrDragStarted, no matter
// which pad set it. It must therefore run before a new push is started, not after. Calling it for
// a pad that isn't pushing is allowed; boostTimer is reset by the next update.
void Powerups::EndBoostOrDrag() {
    SetCameraPushEffect(Push::None);
    const CarControl* car = LocalCar();
    if (car && car->gVfx) car->gVfx->BoosterVfx(car->speed, car->carSetting.LimitForwardSpeed, false);
    startBoost = false;
    PowerupManager::instance->boostOrDragStarted = false;
}

// Ramps have no cooldown. Outside recovery, an idle ramp leaves the shared state alone, so it
// can't end the push of another ramp.
void Powerups::RampUpdate() {
    const CarControl* car = LocalCar();
    const bool isTimeLeft = boostRampTimer < boostRampTime;
    if (IsLocalCarRecovering()) {
        EndRampBoost();
    } else if (startRampBoost && car && isTimeLeft) {
        boostRampTimer += Time::Delta();
        ShowRampEffects(*car);
        PowerupManager::instance->rampMultiplier = FractionOfTopSpeed(*car);
    } else if (startRampBoost) {
        EndRampBoost();
    }
    UpdateOpponentsOnPad(boostRampTime);
}

void Powerups::ShowRampEffects(const CarControl& car) {
    SetCameraPushEffect(Push::Boost);
    if (car.gVfx) car.gVfx->AirborneVfx(car.speed, car.carSetting.LimitForwardSpeed, true);
}

void Powerups::EndRampBoost() {
    SetCameraPushEffect(Push::None);
    const CarControl* car = LocalCar();
    if (car && car->gVfx) car->gVfx->AirborneVfx(car->speed, car->carSetting.LimitForwardSpeed, false);
    startRampBoost = false;
    PowerupManager::instance->rampBoostStarted = false;
    // Must be reset here, because RampUpdate doesn't reset the timer of an idle ramp as
    // BoostOrDragUpdate does for a pad.
    boostRampTimer = 0;
}

void Powerups::ChangerUpdate() {
    for (Powerups* pad : {boost.Get(), drag.Get()}) {
        if (pad && pad->hasStarted) pad->UpdateSwitch(); // the hidden pad may still be pushing a car
    }
    changeTimer += Time::Delta();
    if (changeTimer < changeTime) return;
    // The time beyond changeTime is dropped, not carried over, so each phase lasts up to one frame
    // longer than changeTime.
    changeTimer = 0;
    isBoost = !isBoost;
    ShowActivePad();
}

// Shows exactly one of the two pads. The pad that gets hidden forgets its contact with the car in
// Deactivated.
void Powerups::ShowActivePad() {
    if (boost) boost->object.SetActive(isBoost);
    if (drag) drag->object.SetActive(!isBoost);
}

// ---- taken by the local car ----

bool Powerups::IsPadOrRamp() const { return powerupType == PowerUpType::Boost || powerupType == PowerUpType::Drag || powerupType == PowerUpType::Ramp; }

// The key, the box and the content all carry the same content index, so the type must be checked
// as well. With index 2, the key, the box and the charge all hold 2, but only the charge counts as
// content.
bool Powerups::IsBoxContent() const {
    const bool belongsToBox = mysteryBoxInternalPowerUpIndex != -1;
    return belongsToBox && powerupType != PowerUpType::Key && powerupType != PowerUpType::Box;
}

// Rejects pickups that are already shrinking, further colliders of the same contact, and pads that
// the car is still on. For other types, isTriggered doesn't block a new contact; a bomb that the
// protection card has stopped can be touched again.
bool Powerups::CanBeCollected() const {
    const bool isStillOnPad = IsPadOrRamp() && isTriggered; // true if the local car hasn't left the pad yet
    return isActive && !isCollided && !isStillOnPad;
}

void Powerups::ReportCollectionToServer() const {
    MySocketManager* server = MySocketManager::instance;
    const bool isReported = GameManager::instance->Is_Multiplayer && !IsBoxContent(); // the server already knows the content of a mystery box
    if (server && isReported) server->EmitOnPowerUpCollection(powerupType, positionListIndex, indexInServerList);
}

void Powerups::TriggerEntered(Collider& other) {
    if (other.object.tag != "Player" || !LocalCar() || !PowerupManager::instance) return;
    if (!CanBeCollected()) return;
    // isTriggered is still set from an earlier contact if the pickup wasn't used up, for example a
    // bomb met with the protection card.
    if (!isTriggered) ReportCollectionToServer(); // don't report the same pickup twice
    TriggerEnterSwitch(other);
    // Set even if the handler turned the contact down. A car that enters a pad from behind and
    // turns round on it gets no push until it has left the pad and come back.
    isTriggered = isCollided = true;
    if (GamePlayVFX* effects = LocalCar()->gVfx) effects->ToggleSpecialEffects(true, true);
    // If the routine isn't started, isCollided stays set until Deactivated or PrepareForReuse
    // clears it.
    if (IsRunning()) StartRoutine(ClearCollidedAfterTwoFrames());
}

// The car has several colliders. If they touch the pickup within two frames, this counts as one contact.
Routine Powerups::ClearCollidedAfterTwoFrames() {
    co_await NextFrame();
    co_await NextFrame();
    isCollided = false;
}

void Powerups::TriggerLeft(Collider& other) {
    // Only pads and ramps become ready again when the car leaves. Other pickups keep isTriggered
    // until PrepareForReuse, which prevents a second report to the server.
    if (IsPadOrRamp() && other.object.tag == "Player") isTriggered = false;
}

void Powerups::Deactivated() {
    // The routine that normally clears this flag may not get to finish once the pickup is hidden.
    isCollided = false;
    if (IsPadOrRamp()) isTriggered = false; // a changer can hide its pad while the car is on it; TriggerLeft isn't called in this case
}

void Powerups::TriggerEnterSwitch(Collider& other) {
    switch (powerupType) {
    case PowerUpType::Boost:
    case PowerUpType::Drag: BoostOrDragTriggerEnter(); break;
    case PowerUpType::Ramp: RampTriggerEnter(); break;
    case PowerUpType::Bomb: BombTriggerEnter(other); break;
    case PowerUpType::Key: KeyTriggerEnter(); break;
    case PowerUpType::Box: BoxTriggerEnter(other); break;
    case PowerUpType::Teleport: TeleportTriggerEnter(); break;
    // A changer has no effect of its own; its boost and drag pads handle their own contacts.
    case PowerUpType::Changer:
    case PowerUpType::None: break;
    default: CollectToken(); break;
    }
}

// Stores the rotation difference in angle and returns whether the pickup faces the car to within
// 45° of head-on. With the pickup at a yaw of 10° and the car at 200°, the difference of -190°
// becomes 170°, which counts as facing. With 90° and 80° it is 10°, which doesn't. Returns false
// if there is no car.
bool Powerups::GetAngle() {
    const SceneObject* car = GameManager::instance->carTransform;
    if (!car) return false;
    const auto from0To360 = [](float degrees) { return degrees - 360 * std::floor(degrees / 360); };
    const Vector3 rotationDifference = transform.Euler() - car->transform.Euler();
    angle = {from0To360(rotationDifference.x), from0To360(rotationDifference.y), from0To360(rotationDifference.z)};
    const bool facesCar = angle.y > 135 && angle.y < 225; // the front of a pickup faces the approaching cars
    return facesCar;
}

// Checks the direction of movement as well as the heading, because a car that points the right way
// may be rolling backwards over the pad. A car without a rigid body, or one that is recovering, is
// turned down.
bool Powerups::IsEnteredFromFront() {
    if (IsLocalCarRecovering() || !GetAngle()) return false;
    const CarControl* car = LocalCar();
    if (!car->myRigidbody) return false;
    const bool drivesForwards = car->transform.ToLocalDirection(car->myRigidbody->Velocity()).z > 0;
    return drivesForwards;
}

void Powerups::AnnounceAndCountPickup() {
    const PickupInfo& info = PickupInfoFor(powerupType);
    const bool isUsedUp = !IsPadOrRamp() && powerupType != PowerUpType::Teleport; // true if the pickup disappears as soon as it is taken
    // Bombs and tokens read this to find out whether a box was announced just before them, so
    // BoxTriggerEnter has to announce the box before it hands over the content.
    GameManager::instance->currentPowerupType = powerupType;
    PowerupManager::instance->ShowCurrentPowerupIcon();
    PowerupManager::instance->ResetCurrentState(iconActiveTime, &object, isUsedUp, powerupType);

    const auto& achievements = AchievementsTrackingScript::instance;
    constexpr bool isPick = true, isUse = false;
    if (achievements && info.achievement) achievements->CheckAndUpdateProgressCount(*info.achievement, isPick, 1, isUse, 1);

    if (info.sound != SoundType::None) PlaySoundAtLocalCar(info.sound);
}

void Powerups::BoostOrDragTriggerEnter() {
    const bool isDrag = boostPower < 0;
    // The cooldown applies only to single-player races.
    const bool isCoolingDown = !GameManager::instance->Is_Multiplayer && cooldownTimer < cooldownTime;
    if (isCoolingDown || !IsEnteredFromFront()) return;
    if (isDrag && HasProtectionCard()) return;
    AnnounceAndCountPickup();
    PowerupManager& manager = *PowerupManager::instance;
    // The previous pad must be ended before the flags are set below, because EndBoostOrDrag clears
    // boostOrDragStarted. The previous pad can also be this one, and then startBoost would be lost
    // too.
    if (manager.lastPad) manager.lastPad->EndBoostOrDrag();
    manager.lastPad = this;
    manager.boostOrDragStarted = true;
    startBoost = true;
    boostTimer = cooldownTimer = 0;
}

void Powerups::RampTriggerEnter() {
    if (!IsEnteredFromFront()) return;
    AnnounceAndCountPickup();
    PowerupManager& manager = *PowerupManager::instance;
    // As with pads, the last ramp is ended first, since EndRampBoost clears rampBoostStarted and
    // may be acting on this same ramp.
    if (manager.lastRamp) manager.lastRamp->EndRampBoost();
    manager.lastRamp = this;
    manager.rampBoostStarted = true;
    startRampBoost = true;
    boostRampTimer = 0;
}

// ---- bombs ----

void Powerups::BombTriggerEnter(Collider& /*other*/) {
    // Returns before anything changes, so the bomb stays active and doesn't explode.
    if (HasProtectionCard()) return;
    GameManager& game = *GameManager::instance;
    const CarControl& car = *LocalCar();
    // Don't announce the content of a mystery box, because the box has already been announced. While the icon of the box is shown, all
    // bombs count as its content.
    const bool isBoxIconShown = game.currentPowerupType == PowerUpType::Box;
    if (!isBoxIconShown) AnnounceAndCountPickup();
    if (RigidBody* body = car.myRigidbody) {
        constexpr float liftSpeed = 10;             // m/s
        constexpr float explosionForce = 1'500'000; // N
        constexpr float radius = 10;                // m
        const Vector3 bombPosition = transform.Position();
        const Vector3 hitPosition = BaseBulletHandler::GetHitPosition(car.transform, bombPosition, car.vehicleWidth, car.vehicleLength);
        // Multiplying by the mass gives every car the same upward speed: a car of 1200 kg gets an
        // impulse of 12,000 N·s, which is 10 m/s. Applying it at the point of the hit instead of
        // the centre of mass can also make the car tumble.
        body->AddForceAt(Vector3::Up() * (body->mass * liftSpeed), hitPosition, ForceMode::Impulse);
        body->AddExplosionForce(explosionForce, bombPosition, radius);
    }
    game.carExploded = true;
    if (CameraControls* camera = CameraControls::instance) camera->startLookAt = true;
    Explode();
    PlayAnimation();
    game.bodyDamage += 40;
}

void Powerups::Explode() {
    if (AudioManager* audio = AudioManager::Instance()) audio->ambientGrp.PlayClipAtPoint(SoundType::Bomb, transform);
    if (bombExplosionParticle.value) bombExplosionParticle.value->Instantiate(transform.Position(), {}); // no parent, because the effect must outlive the bomb
}

// ---- tokens ----

void Powerups::CollectToken() {
    GameManager& game = *GameManager::instance;
    // Don't announce the content of a mystery box, because the box has already been announced. While the icon of the box is shown, all
    // tokens except codes count as its content.
    const bool isBoxIconShown = game.currentPowerupType == PowerUpType::Box;
    if (powerupType == PowerUpType::Code || !isBoxIconShown) AnnounceAndCountPickup();
    const bool isGrantedByServer = game.Is_Multiplayer && IsBoxContent(); // OnPlayerCollectPowerUpMultiplayer shows the effect later
    if (isGrantedByServer) return;
    CarControl& car = *LocalCar();
    PlayEffectOnCar(car.gVfx, car.carMaker ? car.carMaker->bodyMat : nullptr);
    if (powerupType == PowerUpType::Repair && car.carMaker) car.carMaker->CleanBodyDamage();
    // In multiplayer the object is kept, so its entry in allPowerups stays valid and the pickup
    // can be used again after PrepareForReuse.
    if (game.Is_Multiplayer) PlayAnimation_Off();
    else PlayAnimation();
}

void Powerups::PlayEffectOnCar(GamePlayVFX* effects, const std::shared_ptr<Material>& bodyMaterial) {
    if (!effects) return;
    switch (powerupType) {
    case PowerUpType::Charge: effects->RechargeVfx(Colour::White()); break;
    case PowerUpType::Repair: effects->RepairVfx(bodyMaterial); break;
    case PowerUpType::ZC: effects->UT(); break;
    case PowerUpType::QP: effects->QP(); break;
    case PowerUpType::Code: effects->ActivationCode(); break;
    default: break;
    }
}

// ---- the mystery box ----

void Powerups::KeyTriggerEnter() {
    AnnounceAndCountPickup();
    SpawnMysteryBox(false);
}

// Creates the box for a key that has been taken. Key, box and content need consecutive entries, so
// a key at index 40 puts its box at 41, and the box puts its content at 42. The key disappears
// even if the box can't be created. For an opponent, only the trail from the key to the box is
// left out.
void Powerups::SpawnMysteryBox(bool forOpponent) {
    PowerupManager& manager = *PowerupManager::instance;
    Powerups* box = spawnPoint ? PowerupManager::InstantiatePickup(PowerUpType::Box, *spawnPoint, true) : nullptr;
    if (box) {
        const int boxIndex = positionListIndex + 1;
        box->AssignPowerUpIndex(boxIndex, 0, 0);
        // Must follow AssignPowerUpIndex, which resets this index to -1; the box would then stay
        // empty.
        box->mysteryBoxInternalPowerUpIndex = mysteryBoxInternalPowerUpIndex;
        manager.FillReservedEntry(size_t(boxIndex), *box);
        GameManager::instance->ShowToastMessage("Mystery Box is Available");
        const auto trail = forOpponent ? nullptr : Template::Load("effects/GameVFXs/KeyTrail.json");
        if (trail) trail->Instantiate(transform.Position(), {}, &box->object);
    }
    PlayAnimation();
}

// Nothing is drawn at random here: the index handed down from the key decides the content. An
// invalid index leaves the box empty.
void Powerups::SetRandomPowerUpsForMysteryBox() {
    const PowerUpType contentType = BoxContentType(mysteryBoxInternalPowerUpIndex);
    if (contentType == PowerUpType::None) return;
    Powerups* content = PowerupManager::InstantiatePickup(contentType, object, true);
    if (!content) return;
    if (content->powerupParticle) content->powerupParticle->SetActive(false);
    const int contentIndex = positionListIndex + 1; // the content is stored after the box
    content->AssignPowerUpIndex(contentIndex, 0, 0);
    content->mysteryBoxInternalPowerUpIndex = mysteryBoxInternalPowerUpIndex;
    PowerupManager::instance->FillReservedEntry(size_t(contentIndex), *content);
}

// Returns the content of this mystery box. It is stored after the box in PowerupManager::allPowerups.
Powerups* Powerups::FindBoxContent() const {
    const auto& allPowerups = PowerupManager::instance->allPowerups;
    const size_t contentIndex = size_t(positionListIndex) + 1;
    // Null if the reserved entry hasn't been filled or the list ends at the box.
    return contentIndex < allPowerups.size() ? allPowerups[contentIndex].Get() : nullptr;
}

void Powerups::BoxTriggerEnter(Collider& other) {
    AnnounceAndCountPickup();
    // Give the content to the car now. A slow car might not reach the content before the box disappears.
    Powerups* content = FindBoxContent();
    // Going through TriggerEntered applies the usual checks to the content, so a later touch by
    // the car can't collect it again while it shrinks. The parent check skips an entry that holds
    // a pickup from outside this box.
    if (content && content->object.IsChildOf(object)) content->TriggerEntered(other);

    const bool isGrantedByServer = GameManager::instance->Is_Multiplayer; // the box is still needed when the server answers, so don't destroy it
    if (isGrantedByServer) PlayAnimation_Off();
    else PlayAnimation();
}

// Shows the effect that CollectToken held back for the content of a box, so it has to be called on
// the box and not on the content. A bomb needs nothing here, because BombTriggerEnter doesn't wait
// for the server.
void Powerups::OnPlayerCollectPowerUpMultiplayer() {
    CarControl* car = LocalCar();
    if (powerupType != PowerUpType::Box || !car || !car->gVfx) return;
    switch (BoxContentType(mysteryBoxInternalPowerUpIndex)) {
    case PowerUpType::QP: car->gVfx->QP(); break;
    case PowerUpType::Charge: car->gVfx->RechargeVfx(Colour::White()); break;
    case PowerUpType::Repair:
        car->gVfx->RepairVfx(car->carMaker ? car->carMaker->bodyMat : nullptr);
        if (car->carMaker) car->carMaker->CleanBodyDamage();
        break;
    case PowerUpType::ZC: car->gVfx->UT(); break;
    default: return;
    }
    PlayAnimation_Off();
}

// ---- removing pickups and using them again ----

void Powerups::PlayAnimation() {
    // Cleared before the animation starts, so that the pickup can't be collected during the 0.1 s
    // in which it shrinks. The object is destroyed at the end, so the pickup must not be used
    // after that.
    isActive = false;
    TweenScale(transform, 0, shrinkingTime).Then([this] { World::Destroy(&object); });
}

void Powerups::PlayAnimation_Off() {
    // Stays false after the object is hidden. Showing the object again isn't enough to make it
    // collectable; PrepareForReuse must run first.
    isActive = false;
    TweenScale(transform, 0, shrinkingTime).Then([this] { object.SetActive(false); });
}

void Powerups::PrepareForReuse() {
    // An animation that is still shrinking the pickup would otherwise work against the scale set
    // below and could hide the pickup again.
    Tweens::StopTweensOf(transform);
    // Finish the teleport of a car that is still passing through. This takes two steps, because the end of the first animation starts the
    // second one.
    while (teleportAnimation) teleportAnimation.Complete();
    transform.SetLocalScale(1);
    if (teleportMesh) teleportMesh->transform.SetLocalScale(1);
    if (teleportParticle) {
        // The normal scale of the particles is 2, unlike that of the pickup and the mesh.
        teleportParticle->transform.SetLocalScale(2);
        teleportParticle->SetActive(true);
    }
    isActive = true;
    // If isTriggered stayed set, the next collection wouldn't be reported to the server, and a pad
    // or ramp couldn't be used at all.
    isTriggered = isCollided = false;
}

} // namespace zento
