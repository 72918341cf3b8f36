#include "engine/audio/EngineSound.h"
#include "engine/math/Random.h"
#include "engine/time/Time.h"
#include "game/core/GameDataManager.h"
#include "game/core/GameManager.h"
#include "game/core/audio/AudioManager.h"
#include "game/core/audio/SoundEffect.h"
#include "game/core/ui/ScreensManager.h"
#include "game/race/NearMissCheck.h"
#include "game/race/ScoreManager.h"
#include "game/vehicle/CarControl.h"
#include "game/vehicle/CarNitrous.h"
#include "game/vehicle/appearance/CarMaker.h"
#include "game/vehicle/camera/CameraControls.h"
#include "game/vehicle/effects/GamePlayVFX.h"
#include "game/vehicle/sound/CarSoundController.h"

#include <algorithm>
#include <cmath>

// The sounds and visible effects of the local player's car.
namespace zento {

// ---- sounds ----

void CarControl::SetAudioSources() {
    if (!carSounds.carSoundsTemplate) return;
    carSounds.sounds = carSounds.carSoundsTemplate->Instantiate(transform.Position(), transform.Rotation(), &object);
    if (!carSounds.sounds) return;
    const AudioManager* audio = AudioManager::Instance();
    const struct {
        const char* childName;
        Ref<AudioSource>& source;
    } sources[] = {{"Brake", carSounds.brakeAudio},         {"Horn", carSounds.hornAudio},         {"CollisionStay", carSounds.collisionStayAudio},
                   {"NitroHigh", carSounds.nitroHighAudio}, {"NitroGas", carSounds.nitrogasAudio}, {"NitroLow", carSounds.nitroLowAudio}};
    for (const auto& [childName, source] : sources) {
        SceneObject* child = carSounds.sounds->Find(childName);
        source = child ? child->Get<AudioSource>() : nullptr;
        if (source && audio) source->output = audio->ambientGrp.CarEngineMixerGroup();
    }
    carSounds.acceleration = carSounds.sounds->Find("AccelSound");
    carSounds.engineSound = carSounds.sounds->Find("EngineSound");
    const auto setPitch = [](SceneObject* sound, float multiplier) {
        if (auto* controller = sound ? sound->Get<CarSoundController>() : nullptr) controller->pitchMultiplier = multiplier;
    };
    setPitch(carSounds.acceleration, carSounds.accelPitchMultiplier);
    setPitch(carSounds.engineSound, carSounds.enginePitchMultiplier);
}

void CarControl::OnAudioConfigurationChanged(bool deviceWasChanged) {
    if (deviceWasChanged) return;
    for (AudioSource* source : {carSounds.brakeAudio.Get(), carSounds.hornAudio.Get(), carSounds.collisionStayAudio.Get(), carSounds.nitroHighAudio.Get(),
                                carSounds.nitroLowAudio.Get(), carSounds.nitrogasAudio.Get()}) {
        if (!source || !source->IsPlaying()) continue;
        source->Stop();
        if (source->loop) source->Play();
    }
}

void CarControl::PlayImpactSound(SoundType type, float volume) {
    // In one crash, a car touches the obstacle several times. Only a harder contact then makes another sound.
    constexpr float minSecondsBetweenSounds = 0.25f;
    const bool isSameCrash = Time::Now() - lastImpactSoundTime < minSecondsBetweenSounds;
    if (isSameCrash && volume <= lastImpactVolume) return;
    lastImpactSoundTime = Time::Now();
    lastImpactVolume = volume;

    AudioManager* audio = AudioManager::Instance();
    const auto soundData = audio ? audio->ambientGrp.GetAudioDataFor(type) : nullptr;
    if (!soundData) return;
    const auto scaledData = std::make_shared<AudioData>(*soundData);
    scaledData->volumeScale *= volume;
    sound = audio->ambientGrp.GetSoundEffectFor(scaledData, object);
    if (!sound) return;
    sound->Play(WhileAlive(this, [this](SoundEffect&) { sound = nullptr; }));
}

void CarControl::PlayRandomImpactSound(SoundType first, SoundType second, float volume) {
    const bool isFirst = Random::Fraction() > 0.5f;
    PlayImpactSound(isFirst ? first : second, volume);
}

void CarControl::CombustionEngineSoundFeeder() {
    if (!res) return;
    const bool isSoundEnabled = GameDataManager::instance && GameDataManager::instance->userSettings->engineSound;
    const bool hasStopped = GameManager::_gameStatus == GameStatus::WaitingForResult && speed < 1;
    constexpr float maxEngineRpm = 8700;
    res->rpm = isSoundEnabled && !hasStopped ? carSetting.curve.At(FractionOfTopSpeed()) * maxEngineRpm : 0;
    res->load = Clamp01(accel);
}

void CarControl::BrakeAudio(const WheelComponent& wheel, const WheelContact& contact) {
    AudioSource* audio = carSounds.brakeAudio;
    if (!IsRear(wheel.wheelSide) || !audio) return;
    // Both rear wheels share one audio source. The right wheel controls it. While the right wheel is in the air, the left wheel does.
    const WheelComponent& rightWheel = wheels.front();
    const bool isRightWheelOnGround = rightWheel.collider && rightWheel.collider->IsGrounded();
    const WheelSide controllingSide = isRightWheelOnGround ? WheelSide::BackRight : WheelSide::BackLeft;
    if (wheel.wheelSide != controllingSide) return;

    const bool isScreeching = brake || IsWheelSliding();
    const bool isRolling = speed > 1 && contact.collider;
    for (const HitGround& ground : hitGround) {
        if (!contact.collider || contact.collider->object.tag != ground.tag) continue;
        if (isScreeching && isRolling) audio->clip = ground.brakeSound;
        else if (!audio->IsPlaying()) audio->clip = ground.groundSound;
    }
    const bool isAudible = isRolling && (brake || (carWheels.setting.handBrake && steer != 0));
    if (!isAudible) {
        audio->volume = Lerp(audio->volume, 0, 10 * Time::Delta());
    } else if (isScreeching) {
        if (!audio->IsPlaying()) audio->Play();
        audio->volume = 0.3f;
    }
}

void CarControl::LandingSound() {
    const float jumpSeconds = airborneTimer;
    airborneTimer = 0;
    if (jumpSeconds > 0) prevAirBorneTime = jumpSeconds;
    if (jumpSeconds > 1) PlayImpactSound(SoundType::Landing1);
    else if (jumpSeconds > 0.1f && jumpSeconds < 1) PlayImpactSound(SoundType::Landing2);
}

// ---- collisions ----

// Returns true for the walls beside the road ("Walls") and the invisible walls above them ("TopWalls"), which stop flying cars.
static bool IsTrackWall(const std::string& tag) { return tag == "Walls" || tag == "TopWalls"; }

// Returns true for traffic, police cars, opponents in training races, and parked cars.
static bool IsVehicle(const std::string& tag) { return tag == "AIVehicle" || tag == "Bot" || tag == "Static_Vehicles"; }

// Returns true for anything that can't move and stands beside the car, not under it.
static bool IsObstacleBesideCar(const Contact& contact) {
    constexpr float maxNormalHeight = 0.5f;
    const bool canMove = contact.other.Body() != nullptr;
    return !canMove && std::abs(contact.Normal().y) <= maxNormalHeight;
}

// Returns the volume of a crash, from 0.1 for a light touch to 1. It depends on how much the contact changes the car's velocity.
static float CrashVolume(const Contact& contact, float carMass) {
    constexpr float changeAtFullVolume = 10; // m/s
    const float change = contact.impulse.Length() / carMass;
    return Clamp(change / changeAtFullVolume, 0.1f, 1.0f);
}

void CarControl::ContactEntered(const Contact& contact) {
    if (!isReady) return;
    if (IsObstacleBesideCar(contact)) TouchWall(contact);
    constexpr float newtonsPerImpact = 100000;
    const float impact = contact.impulse.Length() / Time::FixedDelta() / newtonsPerImpact;
    const std::string& tag = contact.other.object.tag;
    if (IsTrackWall(tag)) {
        LimitYawSpeed();
        PlayRandomImpactSound(SoundType::CarCrashWall1, SoundType::CarCrashWall2, CrashVolume(contact, myRigidbody->mass));
        constexpr float minImpactForPenalty = 3;
        const ScoreManager* scores = ScoreManager::instance;
        if (impact > minImpactForPenalty && scores && scores->racerScript) scores->racerScript->NearMissed(); // lowers the near-miss score
    } else if (IsVehicle(tag)) {
        PlayRandomImpactSound(SoundType::OtherCarCrash1, SoundType::OtherCarCrash2, CrashVolume(contact, myRigidbody->mass));
        CancelNearMiss(contact.other);
    } else if (tag == "Arrows") {
        PlayRandomImpactSound(SoundType::ArrowHit1, SoundType::ArrowHit2);
    }
    const bool isGround = tag == "Road" || tag == "Sand" || tag == "RoadRamp";
    if (isGround) LandingSound();
    else if (!IsBodyProtected()) CarDamage(impact);
    if (CameraControls* camera = CameraControls::instance) camera->CrashCamera(impact);
}

void CarControl::ContactStayed(const Contact& contact) {
    if (!isReady) return;
    if (IsObstacleBesideCar(contact)) TouchWall(contact);
    const std::string& tag = contact.other.object.tag;
    if (tag == "AIVehicle") {
        CancelNearMiss(contact.other);
    } else if (IsTrackWall(tag)) {
        LimitYawSpeed();
        UpdateScrapeSound();
    }
}

void CarControl::ContactLeft(const Contact&) {
    if (carSounds.collisionStayAudio) carSounds.collisionStayAudio->Stop();
}

void CarControl::UpdateScrapeSound() {
    AudioSource* scrape = carSounds.collisionStayAudio;
    if (!scrape) return;
    const bool shouldPlay = speed > 30;
    if (scrape->IsPlaying() == shouldPlay) return;
    if (shouldPlay) scrape->Play();
    else scrape->Stop();
}

void CarControl::TouchWall(const Contact& contact) {
    lastWallContactTime = Time::Now();
    TurnAlongWallIfStuck(contact);
}

// A collision with a wall turns the car. The driver must be able to follow that turn.
void CarControl::LimitYawSpeed() {
    constexpr float maxYawSpeed = 2.5f; // radians per second
    Vector3 angularVelocity = myRigidbody->AngularVelocity();
    angularVelocity.y = Clamp(angularVelocity.y, -maxYawSpeed, maxYawSpeed);
    myRigidbody->SetAngularVelocity(angularVelocity);
}

// Frees a car that is driven straight against a wall, so that the player doesn't have to reverse. The car turns to the side that the player
// steers to. If they don't steer, it turns along the track, or in free roam to the side that is nearer. It is also pushed off the wall.
void CarControl::TurnAlongWallIfStuck(const Contact& contact) {
    constexpr float maxStuckSpeed = 30;  // km/h
    constexpr float minHeadOn = 0.3f;    // 0 if the car drives along the wall, 1 if it drives straight against it
    constexpr float yawSpeed = 2.5f;     // radians per second
    constexpr float pushOffSpeed = 0.8f; // m/s
    const Vector3 wallNormal = contact.Normal();
    const bool isStuck = accel > 0 && speed < maxStuckSpeed && Dot(transform.Forward(), wallNormal) < -minHeadOn;
    if (!isStuck || GameManager::_gameStatus != GameStatus::Race) return;

    const Vector3 wantedDirection = steer != 0 ? transform.Right() * steer : WantedDirection();
    const Vector3 alongWall{wallNormal.z, 0, -wallNormal.x};
    const bool isWantedToLeft = Dot(alongWall, wantedDirection) * Dot(alongWall, transform.Right()) < 0;
    const float yawSign = isWantedToLeft ? -1 : 1;
    myRigidbody->SetAngularVelocity({0, yawSign * yawSpeed, 0});

    const float speedAwayFromWall = Dot(myRigidbody->Velocity(), wallNormal);
    if (speedAwayFromWall < pushOffSpeed) myRigidbody->SetVelocity(myRigidbody->Velocity() + wallNormal * (pushOffSpeed - speedAwayFromWall));
}

// A vehicle that was touched doesn't count as a near miss.
void CarControl::CancelNearMiss(const Collider& vehicle) {
    if (!nearMissCheck) return;
    const auto& nearColliders = nearMissCheck->nearColliders;
    const auto index = size_t(std::find(nearColliders.begin(), nearColliders.end(), &vehicle) - nearColliders.begin());
    if (index < nearMissCheck->objectCollided.size()) nearMissCheck->objectCollided[index] = true;
}

// ---- lights ----

// Switches the brake lights on or off.
void CarControl::LightEmission() {
    const bool isReversing = carLocalVelocity.z < 0 && accel < 0;
    const bool isLit = brake || isReversing;
    if (carMaker) carMaker->SetTailLightActive(isLit);
    const bool hasChanged = isLit != forLightBrake;
    forLightBrake = isLit;
    if (!hasChanged || !emissionLights.brakeLight) return;
    const float brakeMultiplier = isNightMap ? emissionLights.tailLightIntensityMultiplier : emissionLights.tailLightIntensityDayMultiplier;
    emissionLights.brakeLight->SetColour("_EmissionColor", tailLightEmissionColor * (tailLightIntensity * (isLit ? brakeMultiplier : 1)));
}

// ---- wheels ----

// Steers and spins the wheel model.
void CarControl::WheelVisualRotator(WheelComponent& wheel, const WheelCollider& collider) {
    const float seconds = Time::Delta();
    const bool isLeft = IsLeft(wheel.wheelSide);
    const bool isCounterSteering = !IsRear(wheel.wheelSide) && speed > 20;
    if (!carWheels.setting.isDrifting) {
        wheel.rotation2 += (collider.steerAngle - wheel.rotation2) * 0.1f;
    } else if (isCounterSteering) {
        wheel.rotation2 += (-wheel.rotation2 - steer * tempMaxSteer) * 0.03f;
    } else if (wheel.wheel) {
        const float nearlyZero = wheel.wheel->transform.LocalRotation().y; // a component of the quaternion, not an angle
        wheel.rotation2 = MoveTowards(wheel.rotation2, nearlyZero, 10 * seconds);
    }

    const size_t index = size_t(currentRotationWheel);
    constexpr float maxTurnsPerSecond = 3;             // a faster wheel would seem to turn backwards
    const float spinDirection = isLeft ? 1.0f : -1.0f; // the models on the right are turned around
    const float turnsPerSecond = Clamp(collider.Rpm() / 60, -maxTurnsPerSecond, maxTurnsPerSecond) * spinDirection;
    if (SceneObject* rim = carWheels.wheelReferences.rotatingObjects[index]) rim->transform.Rotate({turnsPerSecond * 360 * seconds, 0, 0});
    const bool isUpsideDown = wheel.wheelSide == WheelSide::BackRight || wheel.wheelSide == WheelSide::FrontLeft;
    if (SceneObject* model = carWheels.wheelReferences.parent[index])
        model->transform.SetLocalEuler({isUpsideDown ? 180.0f : 0.0f, wheel.rotation2 + (isLeft ? 0.0f : 180.0f), 0});
}

// ---- the leaning body ----

// Returns true while an input from 0 to 1 increases, or stays at 1.
static bool IsPressedHarder(float input, float change) { return (input > 0 && change > 0) || (change == 0 && input == 1); }

void CarControl::CarVisualSuspension() {
    const bool isPitching = UpdatePitchTarget();
    isSuspensionHappening = UpdateRollTarget();
    float pitchSpeed = carSuspension.xMoveSpeed;
    if (!isPitching) pitchSpeed *= 0.3f;
    if (!isSuspensionHappening) pitchSpeed *= 0.5f;

    const float seconds = Time::Delta();
    finalCarSuspensionAngle = {MoveTowards(finalCarSuspensionAngle.x, xTarget, pitchSpeed * seconds), 0,
                               MoveTowards(finalCarSuspensionAngle.z, zTarget, carSuspension.zMoveSpeed * seconds)};
    if (!carSuspension.carBody) return;
    carSuspension.carBody->transform.SetLocalEuler(finalCarSuspensionAngle);
    originalSuspensionAngle = carSuspension.carBody->transform.LocalEuler();
    if (accel > 0 && !isSuspensionHappening) CarVisualSuspensionJitter();
}

// Sets xTarget. Returns false if the body returns to its level position.
bool CarControl::UpdatePitchTarget() {
    accelPrevious = accelCurrent;
    accelCurrent = accel;
    accelDirection = accelCurrent - accelPrevious;
    const bool rollsForward = carLocalVelocity.z >= 0;
    if (rollsForward && IsPressedHarder(accel, accelDirection)) {
        xBackTimer += Time::Delta();
        xFrontTimer = 0;
        xTarget = carSuspension.xAxisBack * carSuspension.xAxisBackCurve.At(xBackTimer);
        return true;
    }
    if (rollsForward && IsPressedHarder(-accel, -accelDirection)) {
        xFrontTimer += Time::Delta();
        xBackTimer = 0;
        xTarget = carSuspension.xAxisFront * carSuspension.xAxisFrontCurve.At(xFrontTimer);
        return true;
    }
    xBackTimer = xFrontTimer = xTarget = 0;
    return false;
}

// Sets zTarget. Returns false if the body returns to its level position.
bool CarControl::UpdateRollTarget() {
    steerPrevious = steerCurrent;
    steerCurrent = steer;
    steerDirection = steerCurrent - steerPrevious;
    const float strength = Clamp(speed / 50, 0.5f, 1.0f);
    const bool isMoving = std::abs(carLocalVelocity.z) > 2;
    if (isMoving && IsPressedHarder(steer, steerDirection)) {
        zLeftTimer += Time::Delta();
        zRightTimer = 0;
        zTarget = carSuspension.zAxisLeft * carSuspension.zAxisLeftCurve.At(Clamp01(zLeftTimer)) * strength;
        return true;
    }
    if (isMoving && IsPressedHarder(-steer, -steerDirection)) {
        zRightTimer += Time::Delta();
        zLeftTimer = 0;
        zTarget = carSuspension.zAxisRight * carSuspension.zAxisRightCurve.At(Clamp01(zRightTimer)) * strength;
        return true;
    }
    zLeftTimer = zRightTimer = zTarget = 0;
    return false;
}

void CarControl::CarVisualSuspensionJitter() {
    const Vector3 shake = Random::InUnitBall() * Clamp01(speed / 50);
    const auto shakeStrength = [](float maxLean) { return std::min(std::abs(maxLean) * 0.1f, 0.12f); };
    const Vector3 shakeAngle{shake.x * shakeStrength(carSuspension.xAxisFront), 0, shake.z * shakeStrength(carSuspension.zAxisLeft)};
    carSuspension.carBody->transform.SetLocalEuler(originalSuspensionAngle + shakeAngle);
}

// ---- screen and effects ----

// Darkens the corners of the screen. The faster the car, the darker they are.
void CarControl::AssignVignetteMainScale() {
    constexpr float initialVignetteScale = 0.1f, vignetteMultiplier = 2.5f;
    constexpr float cameraVignettePerScale = 0.16f;
    const float vignetteSpeed = speed > 15 ? Clamp(speed / 50, 0.3f, 1.0f) : 0.1f;
    vignetteScale = Lerp(vignetteScale, initialVignetteScale + vignetteSpeed * vignetteMultiplier, 5 * Time::Delta());
    const ScreensManager* screens = ScreensManager::instance;
    if (screens && screens->vignette_Single) screens->vignette_Single->vignette = vignetteScale * cameraVignettePerScale;
}

void CarControl::CarSpeedLines() {
    const bool isRaceOver = GameManager::_gameStatus == GameStatus::Result || GameManager::_gameStatus == GameStatus::WaitingForResult;
    gVfx->SpeedLines(isRaceOver ? 0 : speed);
}

void CarControl::SetDriftEffectsActive(bool isActive) {
    if (!gVfx) return;
    gVfx->TyreSmoke(floor, isActive ? smokeIntensity : 0, TyreSmokeKind::drift, currentSpeedFactor);
    if (!carMaker) return;
    constexpr int noEffect = 0, blinkingGlow = 1, fastLeds = 2;
    gVfx->UnderGlowEffects(carMaker->glowLight, isActive ? blinkingGlow : noEffect, carMaker->ug_id);
    gVfx->LedEffects(carMaker->ledLightGlow, isActive ? fastLeds : noEffect, carMaker->ledLightMat, carMaker->ledOffseter);
}

// Makes the flames on a wheel lean more, the faster the car drives.
void CarControl::RoadFlameDirection(int wheel) {
    if (!gVfx || !carMaker || size_t(wheel) >= carMaker->wheelFlames.size()) return;
    constexpr float leanPerSpeed = 0.003f;
    const bool isRear = wheel < 2;
    gVfx->RoadFlameDirection(carMaker->wheelFlames[size_t(wheel)], speed * (isRear ? -leanPerSpeed : leanPerSpeed), wheel);
}

// Burning wheels are an extra that some cars have. They smoke while the car drifts.
void CarControl::ImmortalCarFX() {
    if (!gVfx || !carMaker || !carMaker->carDetails || carMaker->carDetails->flames <= 0) return;
    gVfx->RoadFlame(carMaker->roadSmoke, carMaker->wheelFlames, isDrifting ? 1 : 0);
}

// An invisible car shows itself during stunts, nitrous and respawns.
void CarControl::InvisibleCarEffects() {
    if (!gVfx) return;
    const bool usesNitrous = carNitrous && carNitrous->NitrousActive();
    gVfx->ToggleSpecialEffects(isDrifting || usesNitrous || isRecovering || isAirborne, false);
}

} // namespace zento
