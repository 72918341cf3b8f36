/*
 * Runs a single pickup from the moment the local car touches it to its end. TriggerEntered filters
 * the contact, reports it to the server in multiplayer and hands over to the method for the
 * pickup's kind. Pads and ramps then work by timers in UpdateSwitch, which needs FirstFrame to
 * have run; they set flags on the camera and multipliers in PowerupManager, which applies the
 * force. As that state is shared, a new pad ends the former one first. Pickups that work once
 * shrink away and are then destroyed or, if still needed, hidden.
 */
#include "game/combat/Powerups.h"

#include "engine/math/Scalar.h"
#include "engine/physics/Collider.h"
#include "engine/physics/RigidBody.h"
#include "engine/time/Time.h"
#include "game/combat/BaseBulletHandler.h"
#include "game/combat/PowerupManager.h"
#include "game/core/FrameRate.h"
#include "game/core/GameDataManager.h"
#include "game/core/GameManager.h"
#include "game/core/audio/AudioManager.h"
#include "game/core/audio/SoundEffect.h"
#include "game/multiplayer/MySocketManager.h"
#include "game/race/AchievementsTrackingScript.h"
#include "game/vehicle/CameraControls.h"
#include "game/vehicle/CarControl.h"
#include "game/vehicle/CarMaker.h"
#include "game/world/GamePlayVFX.h"

#include <cmath>

namespace zento {

static const RegisterComponent<Powerups> powerupsComponent("Powerups");

namespace {

// What comes of taking each kind, beside its effect.
struct Kind {
    const char* name;
    std::optional<AchievementsTrackingType> measure;
    SoundType sound;
};
// The enum's numeric value is the row, so the rows must keep the enum's order and a new kind needs
// a row of its own; a value past the last row would read outside the table.
const Kind& KindOf(PowerUpType type) {
    using Measure = AchievementsTrackingType;
    static const Kind kinds[] = {
        {"None", {}, SoundType::None},
        {"Boost", Measure::BOOST, SoundType::Booster},
        {"Drag", Measure::DRAG, SoundType::Dragger},
        {"Changer", {}, SoundType::None},
        {"Ramp", Measure::RAMP, SoundType::Booster},
        {"Bomb", Measure::BOMB, SoundType::None}, // it is heard from where it lies
        {"Key", Measure::Key, SoundType::PickUp},
        {"Box", Measure::BOX, SoundType::PickUp},
        {"Charge", Measure::CHARGE, SoundType::Recharge},
        {"Repair", Measure::REPAIR, SoundType::Repair},
        {"Teleport", Measure::TELEPORT, SoundType::Teleport},
        {"ZC", Measure::ZC, SoundType::PickUp},
        {"Code", {}, SoundType::PickUp},
        {"QP", Measure::QP, SoundType::PickUp},
    };
    return kinds[size_t(type)];
}

CarControl* LocalCar() { return GameManager::instance->carControl; }

bool IsProtected() { // by the card "us"
    const GameDataManager* data = GameDataManager::instance;
    return data && data->userSelectedPowerups[3] == 1;
}

bool IsRecovering() {
    const CarControl* car = LocalCar();
    return GameManager::_gameStatus == GameStatus::Recovery || (car && car->isRecovering);
}

void SetForce(bool isBoosted, bool isDragged) {
    if (CameraControls* camera = CameraControls::instance) {
        camera->isBoosted = isBoosted;
        camera->isDragged = isDragged;
    }
}

float SpeedRatio(const CarControl& car) { return car.carSetting.LimitForwardSpeed > 0 ? car.speed / car.carSetting.LimitForwardSpeed : 0; }

constexpr float shrinkingTime = 0.1f; // s

} // namespace

std::span<const EnumName> NamesOf(PowerUpType) {
    static const std::vector<EnumName> names = [] {
        std::vector<EnumName> all;
        // Ends at QP, so a kind added behind it would get no name here.
        for (int type = 0; type <= int(PowerUpType::QP); ++type) all.push_back({type, KindOf(PowerUpType(type)).name});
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

// A changer passes its numbers on to its two pads, so that taking either is reported under the
// changer's place. The content number falls back to -1, so whoever needs it must set it after this
// call.
void Powerups::AssignPowerUpIndex(int index, int spawnIndexInThisSlot, int slotID) {
    positionListIndex = index;
    indexInThisSlot = spawnIndexInThisSlot;
    indexInServerList = slotID;
    mysteryBoxInternalPowerUpIndex = -1;
    for (Powerups* pad : {boost.Get(), drag.Get()})
        if (pad) pad->AssignPowerUpIndex(index, spawnIndexInThisSlot, slotID);
}

// ---- each frame ----

void Powerups::FirstFrame() {
    StartSwitch();
    hasStarted = true;
}

void Powerups::StartSwitch() {
    switch (powerupType) {
    case PowerUpType::Boost:
    case PowerUpType::Drag:
        boostTimer = 0;
        // Begins with the cooldown already over, so the pad works at the first contact.
        cooldownTimer = cooldownTime;
        break;
    case PowerUpType::Changer:
        isBoost = changerID == 0;
        ShowPhase();
        break;
    case PowerUpType::Box: return SetRandomPowerUpsForMysteryBox();
    default: break;
    }
}

void Powerups::UpdateSwitch() {
    switch (powerupType) {
    case PowerUpType::Boost:
    case PowerUpType::Drag: return BoostOrDragUpdate();
    case PowerUpType::Changer: return ChangerUpdate();
    case PowerUpType::Ramp: return RampUpdate();
    case PowerUpType::Box: return Float(false);
    case PowerUpType::Teleport:
    case PowerUpType::None: return;
    default: return Float(true);
    }
}

void Powerups::Float(bool bobs) {
    if (!floaterTransform) return;
    Transform& floater = floaterTransform->transform;
    floater.Rotate(Vector3::Up(), powerupRotationSpeed * UsualFrames());
    if (bobs) bobbing.Step(floater, floatingFrequency, floatingSpeedMultiplier);
}

// The timers take turns: boostTimer runs while the pad pushes, cooldownTimer only when it doesn't.
// With a boostTime of 2 and a cooldownTime of 3, the pad is ready 5 s after it was taken. Outside
// recovery an idle pad leaves the shared flags alone, as another pad may be pushing.
void Powerups::BoostOrDragUpdate() {
    CarControl* car = LocalCar();
    if (IsRecovering()) EndBoost();
    if (!startBoost) {
        cooldownTimer += Time::Delta();
        boostTimer = 0;
    } else if (boostTimer < boostTime && car) {
        boostTimer += Time::Delta();
        // The sign of boostPower, not powerupType, tells a dragger from a booster, here and in
        // BoostOrDragTriggerEnter.
        const bool isDrag = boostPower < 0;
        SetForce(!isDrag, isDrag);
        if (car->gVfx) {
            if (isDrag) car->gVfx->DraggerVfx();
            else car->gVfx->BoosterVfx(car->speed, car->carSetting.LimitForwardSpeed, true);
        }
        PowerupManager::instance->boostMultiplier = SpeedRatio(*car);
    } else {
        EndBoost();
    }
    UpdateRiders(boostTime);
}

// Clears the shared flags whichever pad has set them, so a call on an idle pad also cuts off the
// push of another.
void Powerups::EndBoost() {
    SetForce(false, false);
    if (const CarControl* car = LocalCar(); car && car->gVfx) car->gVfx->BoosterVfx(car->speed, car->carSetting.LimitForwardSpeed, false);
    startBoost = PowerupManager::instance->boostOrDragStarted = false;
}

void Powerups::RampUpdate() {
    CarControl* car = LocalCar();
    if (IsRecovering()) {
        EndRampBoost();
    } else if (startRampBoost && boostRampTimer < boostRampTime && car) {
        boostRampTimer += Time::Delta();
        SetForce(true, false);
        if (car->gVfx) car->gVfx->AirborneVfx(car->speed, car->carSetting.LimitForwardSpeed, true);
        PowerupManager::instance->rampMultiplier = SpeedRatio(*car);
    } else if (startRampBoost) {
        EndRampBoost();
    }
    UpdateRiders(boostRampTime);
}

void Powerups::EndRampBoost() {
    SetForce(false, false);
    if (const CarControl* car = LocalCar(); car && car->gVfx) car->gVfx->AirborneVfx(car->speed, car->carSetting.LimitForwardSpeed, false);
    startRampBoost = PowerupManager::instance->rampBoostStarted = false;
    boostRampTimer = 0;
}

// The two pads aren't in the manager's list and get their frames from here, the hidden one too;
// otherwise its boost and cooldown would stand still after a change of phase.
void Powerups::ChangerUpdate() {
    for (Powerups* pad : {boost.Get(), drag.Get()})
        if (pad && pad->hasStarted) pad->UpdateSwitch();
    changeTimer += Time::Delta();
    if (changeTimer < changeTime) return;
    changeTimer = 0;
    isBoost = !isBoost;
    ShowPhase(); // a boost that runs goes on to its own end
}

void Powerups::ShowPhase() {
    if (boost) boost->object.SetActive(isBoost);
    if (drag) drag->object.SetActive(!isBoost);
}

// ---- taken by the local car ----

bool Powerups::WorksAgain() const { return powerupType == PowerUpType::Boost || powerupType == PowerUpType::Drag || powerupType == PowerUpType::Ramp; }
// Key and box carry the number just to hand it on, so they don't count as content.
bool Powerups::IsBoxContent() const { return mysteryBoxInternalPowerUpIndex != -1 && powerupType != PowerUpType::Key && powerupType != PowerUpType::Box; }

void Powerups::TriggerEntered(Collider& other) {
    // A pad or ramp stays blocked until the car has left it. The kinds that work once are blocked
    // by isActive, which turns false as they vanish.
    const bool isStillOnIt = WorksAgain() && isTriggered;
    if (isCollided || isStillOnIt || !isActive || other.object.tag != "Player" || !LocalCar() || !PowerupManager::instance) return;
    // Content isn't reported, as its box has been and the answer goes to the box. isTriggered
    // prevents a second report of a pickup that stays after contact, such as a bomb that a
    // protected car drives over twice.
    if (MySocketManager* server = MySocketManager::instance; server && !isTriggered && GameManager::instance->Is_Multiplayer && !IsBoxContent())
        server->EmitOnPowerUpCollection(powerupType, positionListIndex, indexInServerList);
    TriggerEnterSwitch(other);
    isTriggered = isCollided = true;
    if (GamePlayVFX* effects = LocalCar()->gVfx) effects->ToggleSpecialEffects(true, true);
    if (IsRunning()) StartRoutine(ClearCollided());
}

// The car has several colliders.
Routine Powerups::ClearCollided() {
    co_await NextFrame();
    co_await NextFrame();
    isCollided = false;
}

void Powerups::TriggerLeft(Collider& other) {
    if (WorksAgain() && other.object.tag == "Player") isTriggered = false;
}

// Nobody is told that the car leaves what is hidden: a changer's pad may go while the car is on it.
void Powerups::Deactivated() {
    isCollided = false;
    if (WorksAgain()) isTriggered = false;
}

void Powerups::TriggerEnterSwitch(Collider& other) {
    switch (powerupType) {
    case PowerUpType::Boost:
    case PowerUpType::Drag: return BoostOrDragTriggerEnter();
    case PowerUpType::Ramp: return RampTriggerEnter();
    case PowerUpType::Bomb: return BombTriggerEnter(other);
    case PowerUpType::Key: return KeyTriggerEnter();
    case PowerUpType::Box: return BoxTriggerEnter(other);
    case PowerUpType::Teleport: return TeleportTriggerEnter();
    case PowerUpType::Changer:
    case PowerUpType::None: return;
    default: return TokenTriggerEnter();
    }
}

// True when car and pad face each other to within 45 degrees. `turn` brings each difference into
// the range from 0 up to 360: a pad at 10 and a car at 200 give -190, which becomes 170 and
// passes, while the raw -190 would not.
bool Powerups::GetAngle() {
    const SceneObject* car = GameManager::instance->carTransform;
    if (!car) return false;
    const auto turn = [](float degrees) { return degrees - 360 * std::floor(degrees / 360); };
    const Vector3 difference = transform.Euler() - car->transform.Euler();
    angle = {turn(difference.x), turn(difference.y), turn(difference.z)};
    return angle.y > 135 && angle.y < 225;
}

bool Powerups::CanDriveOnto() {
    const CarControl* car = LocalCar();
    // The velocity is taken in the car's own axes, where z above 0 means rolling forwards, so
    // backing onto a pad has no effect.
    return !IsRecovering() && GetAngle() && car->myRigidbody && car->transform.ToLocalDirection(car->myRigidbody->Velocity()).z > 0;
}

void Powerups::ShowAsCurrent(bool isTaken) {
    const Kind& kind = KindOf(powerupType);
    // Set first, because ShowCurrentPowerupIcon reads it. The wait started by ResetCurrentState
    // clears it after iconActiveTime, unless another kind has come since.
    GameManager::instance->currentPowerupType = powerupType;
    PowerupManager::instance->ShowCurrentPowerupIcon();
    PowerupManager::instance->ResetCurrentState(iconActiveTime, &object, isTaken, powerupType);
    if (const auto& achievements = AchievementsTrackingScript::instance; achievements && kind.measure)
        achievements->CheckAndUpdateProgressCount(*kind.measure, true, 1, false, 1);
    AudioManager* audio = AudioManager::Instance();
    if (!audio || kind.sound == SoundType::None) return;
    if (SoundEffect* sound = audio->ambientGrp.GetSoundEffectFor(kind.sound, LocalCar()->object)) sound->Play();
}

void Powerups::BoostOrDragTriggerEnter() {
    const bool isDrag = boostPower < 0;
    // The cooldown holds only in a race by oneself; in multiplayer a pad works again as soon as
    // the car has left it.
    const bool isCooling = !GameManager::instance->Is_Multiplayer && cooldownTimer < cooldownTime;
    if (isCooling || !CanDriveOnto() || (isDrag && IsProtected())) return;
    ShowAsCurrent(false);
    PowerupManager& manager = *PowerupManager::instance;
    // The former pad has to end first, or its timer would run out during the new push and clear
    // the shared flags. If it is this same pad, the push starts anew.
    if (manager.pushingPad) manager.pushingPad->EndBoost();
    manager.pushingPad = this;
    startBoost = manager.boostOrDragStarted = true;
    boostTimer = cooldownTimer = 0;
}

void Powerups::RampTriggerEnter() {
    if (!CanDriveOnto()) return;
    ShowAsCurrent(false);
    PowerupManager& manager = *PowerupManager::instance;
    if (manager.pushingRamp) manager.pushingRamp->EndRampBoost();
    manager.pushingRamp = this;
    startRampBoost = manager.rampBoostStarted = true;
    boostRampTimer = 0;
}

// ---- bombs ----

void Powerups::BombTriggerEnter(Collider& /*other*/) {
    if (IsProtected()) return;
    GameManager& game = *GameManager::instance;
    CarControl& car = *LocalCar();
    if (game.currentPowerupType != PowerUpType::Box) ShowAsCurrent(true);
    const Vector3 place = transform.Position();
    if (RigidBody* body = car.myRigidbody) {
        constexpr float lift = 10;                   // m/s for the whole car
        constexpr float force = 1500000, reach = 10; // N, m
        // Mass times 10 m/s: a car of 1200 kg gets an impulse of 12000 N s, so that the lift is
        // the same for light and heavy cars. Away from the centre of mass it turns the car as
        // well.
        body->AddForceAt(Vector3::Up() * (body->mass * lift), BaseBulletHandler::GetHitPosition(car.transform, place, car.vehicleWidth, car.vehicleLength),
                         ForceMode::Impulse);
        body->AddExplosionForce(force, place, reach);
    }
    game.carExploded = true;
    if (CameraControls* camera = CameraControls::instance) camera->startLookAt = true;
    Explode();
    PlayAnimation();
    game.bodyDamage += 40;
}

// The explosion outlasts the bomb.
void Powerups::Explode() {
    if (AudioManager* audio = AudioManager::Instance()) audio->ambientGrp.PlayClipAtPoint(SoundType::Bomb, transform);
    if (bombExplosionParticle.value) bombExplosionParticle.value->Instantiate(transform.Position(), {});
}

// ---- tokens ----

void Powerups::TokenTriggerEnter() {
    GameManager& game = *GameManager::instance;
    if (powerupType == PowerUpType::Code || game.currentPowerupType != PowerUpType::Box) ShowAsCurrent(true);
    // The server's answer goes to the box, whose OnPlayerCollectPowerUpMultiplayer then plays the
    // effect; playing it here too would show it twice. The content vanishes with the box, its
    // parent.
    const bool waitsForServer = game.Is_Multiplayer && IsBoxContent();
    if (waitsForServer) return;
    CarControl& car = *LocalCar();
    ShowEffect(car.gVfx, car.carMaker ? car.carMaker->bodyMat : nullptr);
    if (powerupType == PowerUpType::Repair && car.carMaker) car.carMaker->CleanBodyDamage();
    // In multiplayer the object must survive, since powerUpsPool uses it again when another
    // racer's pickups are shown.
    if (game.Is_Multiplayer) PlayAnimation_Off();
    else PlayAnimation();
}

void Powerups::ShowEffect(GamePlayVFX* effects, const std::shared_ptr<Material>& body) {
    if (!effects) return;
    switch (powerupType) {
    case PowerUpType::Charge: return effects->RechargeVfx(Colour::White());
    case PowerUpType::Repair: return effects->RepairVfx(body);
    case PowerUpType::ZC: return effects->UT();
    case PowerUpType::QP: return effects->QP();
    case PowerUpType::Code: return effects->ActivationCode();
    default: return;
    }
}

// ---- the mystery box ----

void Powerups::KeyTriggerEnter() {
    ShowAsCurrent(true);
    SpawnMysteryBox(false);
}

// Puts the box into the free place right after the key and hands it the content number. That has
// to happen after AssignPowerUpIndex, which resets the number, and before the box's first frame,
// which reads it. Without a spawn point no box appears, but the key goes all the same.
void Powerups::SpawnMysteryBox(bool forOpponent) {
    PowerupManager& manager = *PowerupManager::instance;
    Powerups* box = spawnPoint ? PowerupManager::Instantiate(PowerUpType::Box, *spawnPoint, true) : nullptr;
    if (box) {
        const int place = positionListIndex + 1;
        box->AssignPowerUpIndex(place, 0, 0);
        box->mysteryBoxInternalPowerUpIndex = mysteryBoxInternalPowerUpIndex;
        manager.PutAt(size_t(place), *box);
        GameManager::instance->ShowToastMessage("Mystery Box is Available");
        if (const auto trail = forOpponent ? nullptr : Template::Load("effects/GameVFXs/KeyTrail.json"))
            trail->Instantiate(transform.Position(), {}, &box->object);
    }
    PlayAnimation();
}

// Draws nothing itself: the number comes from whoever placed the key or box and picks the kind
// here, from 0 for the bomb to 4 for ZC. A number outside that range leaves the box empty.
// OnPlayerCollectPowerUpMultiplayer and `bombOrRepair` in PowerupManager count the same way, so
// all three must change together. The content becomes a child of the box and takes the next place
// in the list.
void Powerups::SetRandomPowerUpsForMysteryBox() {
    static constexpr PowerUpType contents[] = {PowerUpType::Bomb, PowerUpType::QP, PowerUpType::Charge, PowerUpType::Repair, PowerUpType::ZC};
    const int drawn = mysteryBoxInternalPowerUpIndex;
    if (drawn < 0 || size_t(drawn) >= std::size(contents)) return;
    Powerups* content = PowerupManager::Instantiate(contents[drawn], object, true);
    if (!content) return;
    if (content->powerupParticle) content->powerupParticle->SetActive(false);
    const int place = positionListIndex + 1;
    content->AssignPowerUpIndex(place, 0, 0);
    content->mysteryBoxInternalPowerUpIndex = drawn;
    PowerupManager::instance->PutAt(size_t(place), *content);
}

void Powerups::BoxTriggerEnter(Collider& other) {
    // Comes before the content is triggered, which finds Box as the current kind and so leaves the
    // box's icon in place.
    ShowAsCurrent(true);
    // The box is gone before a slow car has reached what is in it.
    const auto& all = PowerupManager::instance->allPowerups;
    const size_t place = size_t(positionListIndex) + 1;
    // The next place may be empty or hold something else, hence the check that it is a child of
    // this box. The content passes through its own TriggerEntered with the same collider.
    if (Powerups* content = place < all.size() ? all[place].Get() : nullptr; content && content->object.IsChildOf(object)) content->TriggerEntered(other);
    if (GameManager::instance->Is_Multiplayer) PlayAnimation_Off(); // the server's answer still needs it
    else PlayAnimation();
}

// Gives the car what the box held once the server has granted it. Other kinds have nothing left to
// do here, and neither has a bomb in a box, which works on contact without waiting.
void Powerups::OnPlayerCollectPowerUpMultiplayer() {
    CarControl* car = LocalCar();
    if (powerupType != PowerUpType::Box || !car || !car->gVfx) return;
    enum { bomb, qp, charge, repair, zc };
    switch (mysteryBoxInternalPowerUpIndex) {
    case qp: car->gVfx->QP(); break;
    case charge: car->gVfx->RechargeVfx(Colour::White()); break;
    case repair:
        car->gVfx->RepairVfx(car->carMaker ? car->carMaker->bodyMat : nullptr);
        if (car->carMaker) car->carMaker->CleanBodyDamage();
        break;
    case zc: car->gVfx->UT(); break;
    default: return;
    }
    PlayAnimation_Off();
}

// ---- its end ----

void Powerups::PlayAnimation() {
    // Turned off before the tween starts, so that nothing takes the pickup while it shrinks and
    // CheckDistance passes over it.
    isActive = false;
    TweenScale(transform, 0, shrinkingTime).Then([this] { World::Destroy(&object); });
}

void Powerups::PlayAnimation_Off() {
    isActive = false;
    TweenScale(transform, 0, shrinkingTime).Then([this] { object.SetActive(false); });
}

void Powerups::PlaceAgain() {
    // Comes first, since a shrinking tween still under way would hide the object again at its end.
    Tweens::StopOf(transform);
    while (passage) passage.Complete(); // whoever is on the way through arrives
    transform.SetLocalScale(1);
    if (teleportMesh) teleportMesh->transform.SetLocalScale(1);
    if (teleportParticle) teleportParticle->transform.SetLocalScale(2);
    isActive = true;
    // Leaving a pickup that works once doesn't clear isTriggered, and if it stayed set, the next
    // contact wouldn't be reported to the server.
    isTriggered = isCollided = false;
}

} // namespace zento
