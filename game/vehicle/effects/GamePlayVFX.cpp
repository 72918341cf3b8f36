/*
 * Turns the state of a race car, such as its speed, contacts, pickups and the game status, into
 * calls to the ParticlesController on the same object. The limits and permissions are decided
 * here, and the particles are left to that component. InitializePlayerCar or InitializeOpponentCar
 * has to run first, because they set the car, the parents of the effects and the controller.
 * Nitrous and invisibility of the local car are also sent to the other players, while the Opponent
 * variants show the same effects without sending anything. Underglow, LED strip and invisibility
 * each keep a flag, so that repeated calls don't start a change twice.
 */
#include "game/vehicle/effects/GamePlayVFX.h"

#include "engine/input/Input.h"
#include "engine/render/Decal.h"
#include "engine/render/ParticleEffect.h"
#include "game/core/GameDataManager.h"
#include "game/core/GameManager.h"
#include "game/multiplayer/MySocketManager.h"
#include "game/vehicle/CarControl.h"
#include "game/vehicle/appearance/CarMaker.h"
#include "game/vehicle/appearance/LEDStripsOffseter.h"

#include <algorithm>
#include <string_view>

namespace zento {

static const RegisterComponent<GamePlayVFX> gamePlayVFX("GamePlayVFX");

namespace {

// Numbers of the effects in messages to the other players.
enum class SharedEffect { Invisibility = 0, NitrousMin = 2, NitrousMax = 3 };

// Does nothing outside multiplayer or without a socket manager, so callers needn't check that. The
// enum's number itself goes into the message, so it must mean the same to the receiver.
void SendEffectToOtherPlayers(SharedEffect effect, int value) {
    const bool isMultiplayer = GameManager::instance && GameManager::instance->Is_Multiplayer;
    if (isMultiplayer && MySocketManager::instance) MySocketManager::instance->EmitICarFX(int(effect), value);
}

// Arguments of CarMaker::AnimateTransitionForInvisibleCar.
constexpr int visible = 0, invisible = 1;

// A missing manager or missing car details count as a car without the accessory.
bool HasLocalCarInvisibility() {
    const GameDataManager* data = GameDataManager::instance;
    return data && data->selectedCarDetails && data->selectedCarDetails->invisibility == 1;
}

// Returns null while there is no game, no local car or no car maker, so callers have to check the
// result.
CarMaker* LocalCarMaker() {
    const GameManager* game = GameManager::instance;
    return game && game->carControl ? game->carControl->carMaker.get() : nullptr;
}

bool IsOneOf(std::string_view tag, std::initializer_list<std::string_view> tags) { return std::find(tags.begin(), tags.end(), tag) != tags.end(); }

} // namespace

// ---- setting up ----

void GamePlayVFX::Initialize(const ConnectWheel& wheels, int baseCarId, ParticleEffect* carTrails) {
    _carName = baseCarId;
    SceneObject* baseCar = object.Find("BaseCar");
    // Without a BaseCar, the particles are attached to this object, so `carParticleParent` is set
    // in both cases.
    carParticleParent = &World::CreateObject("CarParticles", baseCar ? baseCar : &object);
    // Created without a parent, so that the effects below it don't follow the car.
    gameVfxParent = &World::CreateObject("GameParticles");
    particleController = object.Get<ParticlesController>();
    if (!particleController) particleController = &object.Add<ParticlesController>();
    // The controller needs the car for its steering. Both callers therefore set `carcontrol`
    // before they call Initialize. A car that the controller already has is kept.
    if (!particleController->carcontrol) particleController->carcontrol = carcontrol;
    particleController->InstantiateCarTrails(_carName, carTrails);

    const auto smokePosition = [this](const Ref<SceneObject>& wheel) {
        // A missing wheel is replaced by the position of the car. With the default offset, a wheel
        // centre at a height of 0.35 m puts the smoke at 0.30 m.
        const Vector3 wheelPosition = wheel ? wheel->transform.Position() : transform.Position();
        return wheelPosition - Vector3{0, tyreSmokeOffset, 0};
    };
    particleController->InstantiateTyreSmoke(carParticleParent, {smokePosition(wheels.frontLeft), smokePosition(wheels.frontRight)},
                                             {smokePosition(wheels.backLeft), smokePosition(wheels.backRight)});
}

void GamePlayVFX::InitializePlayerCar(const ConnectWheel& wheels, int carName, ParticleEffect* carTrails) {
    // The GameManager's car is preferred, because Frame compares `carcontrol` with it to recognise
    // the local car.
    if (GameManager::instance) carcontrol = GameManager::instance->carControl;
    if (!carcontrol) carcontrol = object.Get<CarControlBase>();
    Initialize(wheels, carName, carTrails);
    // Has to follow Initialize, because it uses the controller and `carParticleParent` without
    // checking them.
    PreloadCrashEffects();
    CarMaker* carMaker = LocalCarMaker();
    // `isHidden` starts as true. This gives the car the matching look without sending a message.
    if (carMaker && HasLocalCarInvisibility()) carMaker->AnimateTransitionForInvisibleCar(invisible);
}

// Plays the crash effects once where nobody sees them. Otherwise, loading them would delay the frame of the first crash.
void GamePlayVFX::PreloadCrashEffects() {
    const Vector3 farBelowTheTrack{0, -1000, 0};
    particleController->ObstacleCrash(carParticleParent, farBelowTheTrack, {});
    particleController->CrashInContact(carParticleParent, farBelowTheTrack, {}, true);
    // The contact sparks run until they are told to end, so this call ends what the previous one
    // started.
    particleController->CrashInContact(carParticleParent, farBelowTheTrack, {}, false);
    // With an intensity of 0, the bursts would contain no particles.
    particleController->Landing(carParticleParent, farBelowTheTrack, 1, FloorType::Road);
}

void GamePlayVFX::InitializeOpponentCar(RigidBody&, CarControlBase& carControlBase, const ConnectWheel& wheels, int baseCarId, ParticleEffect* carTrails) {
    // The caller supplies the car, because the GameManager only knows the local one.
    carcontrol = &carControlBase;
    Initialize(wheels, baseCarId, carTrails);
}

// ---- speed ----

void GamePlayVFX::DustParticle(FloorType floor, float percent) {
    // The share is passed on in addition to this decision, because it also sets the amount and the
    // speed of the dust.
    const bool isFast = percent >= 0.7f;
    if (particleController) particleController->DustParticles(floor, carParticleParent, percent, isFast);
}

void GamePlayVFX::CarTrails(float percent) {
    // The trails begin later than the dust: at 0.75 of the top speed, a car has dust but no
    // trails.
    const bool isFast = percent >= 0.8f;
    if (particleController) particleController->CarTrails(isFast);
}

void GamePlayVFX::SpeedLines(float speed) {
    constexpr float minDisplayedSpeed = 80; // km/h
    const float displayedSpeed = speed * CarControlBase::SPEEDCONSTANTMULTIPLIER;
    // The limit is compared with the multiplied speed, but the controller receives the original
    // speed and derives the emission rate from it.
    if (particleController) particleController->SpeedLines(carParticleParent, speed, displayedSpeed >= minDisplayedSpeed);
}

// A top speed of 0 gives 0 instead of a division by zero. The result isn't clamped, so it exceeds
// 1 if the car is faster than its top speed.
static float ShareOfTopSpeed(float speed, float topSpeed) { return topSpeed > 0 ? speed / topSpeed : 0; }

void GamePlayVFX::BoosterVfx(float carSpeed, float carMaxSpeed, bool status) {
    if (particleController) particleController->Boost(carParticleParent, _carName, ShareOfTopSpeed(carSpeed, carMaxSpeed), status);
}

void GamePlayVFX::DraggerVfx() {
    if (particleController) particleController->Drag(carParticleParent, _carName);
}

void GamePlayVFX::AirborneVfx(float carSpeed, float carMaxSpeed, bool status) {
    if (particleController) particleController->AirBorne(carParticleParent, _carName, status, ShareOfTopSpeed(carSpeed, carMaxSpeed));
}

void GamePlayVFX::NitrousMinVfx(float speed, bool status) {
    // Only the start is sent. The effect itself is shown by the function for opponents, which
    // sends nothing, so showing an opponent's nitrous never causes a message.
    if (status) SendEffectToOtherPlayers(SharedEffect::NitrousMin, 1);
    OpponentMinNitrous(speed, status);
}

void GamePlayVFX::NitrousMaxVfx(float speed, bool status) {
    if (status) SendEffectToOtherPlayers(SharedEffect::NitrousMax, 1);
    OpponentMaxNitrous(speed, status);
}

void GamePlayVFX::OpponentMinNitrous(float, bool status) {
    if (particleController) particleController->NitrousMin(carParticleParent, _carName, status);
}

void GamePlayVFX::OpponentMaxNitrous(float, bool status) {
    if (particleController) particleController->NitrousMax(carParticleParent, _carName, status);
}

// ---- pickups ----

void GamePlayVFX::RechargeVfx(Colour colour) {
    if (particleController) particleController->Recharge(carParticleParent, _carName, colour);
}

void GamePlayVFX::RepairVfx(const std::shared_ptr<Material>& bodyMat) {
    if (!particleController) return;
    particleController->RepairPickup(carParticleParent);
    // The glow of the body is separate from the particles. Without a material, only the glow is
    // left out.
    particleController->Repair(bodyMat);
}

void GamePlayVFX::UT() {
    if (particleController) particleController->UTPickup(carParticleParent);
}

void GamePlayVFX::QP() {
    if (particleController) particleController->QPPickup(carParticleParent);
}

void GamePlayVFX::ActivationCode() {
    if (particleController) particleController->CodePickup(carParticleParent);
}

void GamePlayVFX::OpponentTeleportVfx() {
    if (particleController) particleController->OpponentTeleportPickUp(carParticleParent);
}

// ---- tyres ----

bool GamePlayVFX::AreTyreEffectsAllowed() {
    using enum GameStatus;
    const GameStatus status = GameManager::_gameStatus;
    // The states after the finish are included, so a car that is still drifting there keeps its
    // smoke. In a state such as the countdown, new smoke and flames are suppressed.
    return status == Race || status == Result || status == WaitingForResult || status == MultiplayerInGameReconnecting;
}

void GamePlayVFX::TyreSmoke(FloorType floor, float intensity, TyreSmokeKind kind, float speedFactor) {
    const bool isEnding = intensity == 0; // always allowed, because the smoke must also end when the car is respawned
    // The controller takes the speed factor before the kind, the reverse of the order in this
    // function.
    if (particleController && (isEnding || AreTyreEffectsAllowed())) particleController->TyreSmoke(floor, intensity, speedFactor, kind);
}

void GamePlayVFX::RoadFlame(const std::vector<Ref<ParticleEffect>>& wheelSmoke, const std::vector<Ref<ParticleEffect>>& wheelFlames, float intensity) {
    if (particleController && AreTyreEffectsAllowed()) particleController->RoadFlames(wheelSmoke, wheelFlames, intensity);
}

void GamePlayVFX::RoadFlameOpponent(int isActive, const CarMaker& carMaker) {
    // Any value except 0 counts as active. The emitters belong to the opponent's own CarMaker, and
    // the game status isn't checked here.
    if (particleController) particleController->RoadFlamesOpponent(carMaker.roadSmoke, carMaker.wheelFlames, isActive != 0);
}

void GamePlayVFX::RoadFlameDirection(ParticleEffect* wheelFlame, float intensity, int i) {
    if (particleController && AreTyreEffectsAllowed()) particleController->RoadFlameDirection(wheelFlame, intensity, i);
}

void GamePlayVFX::SandSmoke(FloorType floor, bool status) {
    constexpr float minSpeed = 30; // km/h
    const bool isFast = carcontrol && carcontrol->speed > minSpeed;
    // A slow car also leads to a call, with false, so that the smoke ends when the car slows down.
    // Exactly 30 km/h still counts as slow, and so does a missing car.
    if (particleController) particleController->SandSmoke(floor, status && isFast);
}

void GamePlayVFX::BurnOutSmoke(FloorType, bool status) {
    if (particleController) particleController->BurnOut(status);
}

void GamePlayVFX::BrakeSmoke(FloorType, bool status) {
    if (particleController) particleController->TyreSmokeBrake(status);
}

// ---- start and finish ----

void GamePlayVFX::Celebration(Vector3 position, const Quaternion& rotation, SceneObject*) {
    if (particleController) particleController->Celebration(position, rotation);
}

void GamePlayVFX::StartCelebration(Vector3 position, const Quaternion& rotation, SceneObject*) {
    if (particleController) particleController->StartCelebration(position, rotation);
}

// ---- contacts ----

void GamePlayVFX::ContactEntered(const Contact& contact) {
    if (!particleController || contact.points.empty()) return;
    const std::string& tag = contact.other.object.tag;
    const bool isObstacle = IsOneOf(tag, {"Walls", "TopWalls", "Obstacle", "Static_Vehicles", "AIVehicle", "Bot"});
    const bool isGround = tag == "Road" || tag == "Sand";
    // Touching the ground with the body is treated as a landing that is not on the wheels.
    // OnCarLand then filters out repeated touches.
    if (isObstacle) particleController->ObstacleCrash(carParticleParent, contact.Point(), transform.Rotation());
    else if (tag == "Arrows") particleController->ArrowCrash(gameVfxParent, contact.Point(), transform.Rotation());
    else if (isGround) OnCarLand(contact.Point(), false);
}

void GamePlayVFX::OnCarLand(Vector3 position, bool isOnWheels) {
    using enum GameStatus;
    const GameStatus status = GameManager::_gameStatus;
    // Returns before `lastLandingAirTime` changes, so landings in these states leave no trace.
    if (status == Intro || status == RaceCountDown || status == Recovery) return;
    constexpr float minAirTime = 0.3f; // seconds

    // The wheels land once per jump, but the body may touch the ground several times. The air time shows whether this is a new jump.
    const float airTime = carcontrol ? carcontrol->prevAirBorneTime : 0;
    // Example: after a jump of 0.8 s, the first touch of the body differs from the stored time and
    // counts. The second touch finds 0.8 stored and is ignored. A landing on the wheels counts
    // regardless of the stored time.
    const bool isNewLanding = isOnWheels || airTime != lastLandingAirTime;
    lastLandingAirTime = airTime;
    // Without a car, `airTime` is 0 and the function returns here, so `carcontrol` can be used
    // below.
    if (airTime < minAirTime || !isNewLanding) return;
    particleController->Landing(carParticleParent, position, airTime, carcontrol->floor);
}

// These are fewer tags than in ContactEntered. An "Obstacle", for example, gives sparks at the
// impact but none while the car keeps touching it.
static bool CausesScrapingSparks(const Contact& contact) { return IsOneOf(contact.other.object.tag, {"Walls", "TopWalls", "AIVehicle"}); }

void GamePlayVFX::ContactStayed(const Contact& contact) {
    if (!particleController || !carcontrol || contact.points.empty() || !CausesScrapingSparks(contact)) return;
    constexpr float minSpeed = 40; // km/h
    // Below this speed the controller is still called, because false ends the sparks that began
    // while the car was faster.
    const bool isFast = carcontrol->speed >= minSpeed;
    const Vector3 position = isFast ? contact.points.back().point : transform.Position();
    particleController->CrashInContact(carParticleParent, position, transform.Rotation(), isFast);
}

void GamePlayVFX::ContactLeft(const Contact& contact) {
    if (!particleController || !carParticleParent || !CausesScrapingSparks(contact)) return;
    // If the car is still scraping along another object fast enough, the next ContactStayed for
    // that object starts the sparks again.
    particleController->CrashInContact(carParticleParent, transform.Position(), carParticleParent->transform.Rotation(), false);
}

void GamePlayVFX::OnBladesCollisionStay(Collider& other, SceneObject& blade, SceneObject& root, bool inContact) {
    // The other object only becomes the parent if the sparks don't exist yet. Existing sparks are
    // just moved.
    if (particleController) particleController->CrashInContact(&other.object, blade.transform.Position(), root.transform.Rotation(), inContact);
}

// ---- lights of the car ----

void GamePlayVFX::UnderGlowEffects(Decal* glowLight, int effect, int id) {
    constexpr int blinkingGlowId = 2; // the only underglow that blinks
    if (id != blinkingGlowId || !glowLight) return;
    // The flag allows only one routine at a time, so repeated calls with 1 don't restart the
    // blinking.
    if (effect == 1 && !isChangedLightGlowEffects) {
        isChangedLightGlowEffects = true;
        Blink = StartRoutine(BlinkLight(glowLight));
    } else if (effect == 0 && isChangedLightGlowEffects) {
        // The blinking may be stopped while the light is off, so the light has to be switched on
        // explicitly.
        glowLight->SetEnabled(true);
        Blink.Stop();
        isChangedLightGlowEffects = false;
    }
}

Routine GamePlayVFX::BlinkLight(Ref<Decal> light) {
    while (light) {
        co_await Seconds(0.2f);
        // The light may have disappeared during the wait, so it is checked again. Each state lasts
        // 0.2 s, so a full cycle takes 0.4 s.
        if (light) light->SetEnabled(!light->IsEnabled());
    }
}

void GamePlayVFX::LedEffects(SceneObject* led, int effect, const std::shared_ptr<Material>& ledMat, LEDStripsOffseter* ledOffseter) {
    if (!led) return;
    // Both changes share one flag. While one of them is active, a request for the other is ignored
    // until effect 0 has restored the strip.
    if (effect == 2 && !isChangedLedEffects) {
        isChangedLedEffects = true;
        if (ledOffseter) ledOffseter->offsetValue = 2;
    } else if (effect == 1 && !isChangedLedEffects) {
        isChangedLedEffects = true;
        if (ledMat) ledMat->SetTextureScale({0, 1});
    } else if (effect == 0 && isChangedLedEffects) {
        isChangedLedEffects = false;
        // The flag doesn't tell which of the two changes was active, so both properties are
        // restored.
        if (ledMat) ledMat->SetTextureScale({1, 1});
        if (ledOffseter) ledOffseter->offsetValue = 0.8f;
    }
}

// ---- invisibility accessory ----

void GamePlayVFX::ToggleSpecialEffects(bool isOn, bool canTransBack) {
    CarMaker* carMaker = LocalCarMaker();
    if (!carMaker || !HasLocalCarInvisibility()) return;
    const bool isVisible = !isHidden;
    // The car is already in the requested state. At first `isHidden` is true, so a call to hide
    // the car returns here and a call to show it continues.
    if (isOn == isVisible) return;

    if (!isOn) {
        carMaker->AnimateTransitionForInvisibleCar(invisible);
        SendEffectToOtherPlayers(SharedEffect::Invisibility, 0);
        isHidden = true;
        return;
    }
    carMaker->AnimateTransitionForInvisibleCar(visible);
    SendEffectToOtherPlayers(SharedEffect::Invisibility, 1);
    // Without this, a second pickup 3 seconds after the first would leave the old delay running,
    // and the car would vanish 2 seconds later instead of 5.
    pendingHide.Stop();
    // With `canTransBack`, `isHidden` stays true during the delay. Calls that hide the car then do nothing, and another pickup restarts the delay.
    if (canTransBack) pendingHide = StartRoutine(HideAfterDelay());
    else isHidden = false;
}

Routine GamePlayVFX::HideAfterDelay() {
    co_await Seconds(5);
    // Looked up again, because the car may no longer exist after the wait.
    if (CarMaker* carMaker = LocalCarMaker()) carMaker->AnimateTransitionForInvisibleCar(invisible);
    isHidden = false; // the next call that hides the car sets this to true again and informs the other players
}

void GamePlayVFX::ToggleSpecialEffectsOpponent(int isOn, CarMaker& carMakerOpp) {
    // Matches the values that ToggleSpecialEffects sends: 1 for visible and 0 for invisible. Any
    // other number also hides the car.
    isHidden = isOn != 1;
    carMakerOpp.AnimateTransitionForInvisibleCar(isHidden ? invisible : visible);
}

void GamePlayVFX::Frame() {
    const GameManager* game = GameManager::instance;
    // ToggleSpecialEffects changes the local car, whichever component calls it. Without this
    // check, the components of the opponents' cars would react to the key as well.
    const bool isLocalCar = game && carcontrol && carcontrol == game->carControl;
    if (isLocalCar && Input::WasKeyPressed("u")) ToggleSpecialEffects(true, true);
}

} // namespace zento
