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
#include "game/vehicle/CameraControls.h"
#include "game/vehicle/CarControl.h"
#include "game/vehicle/CarMaker.h"
#include "game/vehicle/CarNitrous.h"
#include "game/vehicle/CarSoundController.h"
#include "game/world/GamePlayVFX.h"

#include <algorithm>
#include <cmath>

// What is heard and seen of how the car drives.
namespace zento {

// ---- sounds ----

void CarControl::SetAudioSources() {
    if (!carSounds.carSoundsTemplate) return;
    carSounds.sounds = carSounds.carSoundsTemplate->Instantiate(transform.Position(), transform.Rotation(), &object);
    if (!carSounds.sounds) return;
    const AudioManager* audio = AudioManager::Instance();
    const struct {
        const char* name;
        Ref<AudioSource>& source;
    } sources[] = {{"Brake", carSounds.brakeAudio},         {"Horn", carSounds.hornAudio},         {"CollisionStay", carSounds.collisionStayAudio},
                   {"NitroHigh", carSounds.nitroHighAudio}, {"NitroGas", carSounds.nitrogasAudio}, {"NitroLow", carSounds.nitroLowAudio}};
    for (const auto& [name, source] : sources) {
        SceneObject* child = carSounds.sounds->Find(name);
        source = child ? child->Get<AudioSource>() : nullptr;
        if (source && audio) source->output = audio->ambientGrp.CarEngineMixerGroup();
    }
    carSounds.acceleration = carSounds.sounds->Find("AccelSound");
    carSounds.engineSound = carSounds.sounds->Find("EngineSound");
    const auto setPitch = [](SceneObject* voice, float multiplier) {
        if (auto* controller = voice ? voice->Get<CarSoundController>() : nullptr) controller->pitchMultiplier = multiplier;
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
        if (source->loop) source->Play(); // nobody else would start it again
    }
}

void CarControl::PlaySound(SoundType type) {
    constexpr float oneBlow = 0.25f; // s: a car that hits something touches it several times
    if (Time::Now() - soundStart < oneBlow) return;
    soundStart = Time::Now();
    AudioManager* audio = AudioManager::Instance();
    sound = audio ? audio->ambientGrp.GetSoundEffectFor(type, object) : nullptr;
    if (!sound) return;
    sound->Play(WhileAlive(this, [this](SoundEffect&) { sound = nullptr; }));
}

void CarControl::CombustionEngineSoundFeeder() {
    if (!res) return;
    const bool isOn = GameDataManager::instance && GameDataManager::instance->userSettings->engineSound;
    const bool hasStopped = GameManager::_gameStatus == GameStatus::WaitingForResult && speed < 1;
    constexpr float highestRpm = 8700;
    res->rpm = isOn && !hasStopped ? carSetting.curve.At(ShareOfTopSpeed()) * highestRpm : 0;
    res->load = Clamp01(accel);
}

void CarControl::BrakeAudio(const WheelComponent& w, const WheelContact& contact) {
    AudioSource* audio = carSounds.brakeAudio;
    if (!IsRear(w.wheelSide) || !audio) return;
    // Both rear wheels share one sound: the second chooses it only while the first is in the air.
    const WheelComponent& first = wheels.front();
    const bool isFirstOnGround = first.collider && first.collider->IsGrounded();
    if (isFirstOnGround != (&w == &first)) return;
    const bool screeches = brake || IsSliding(), moves = speed > 1 && contact.collider;
    for (const HitGround& ground : hitGround) {
        if (!contact.collider || contact.collider->object.tag != ground.tag) continue;
        if (screeches && moves) audio->clip = ground.brakeSound;
        else if (!audio->IsPlaying()) audio->clip = ground.groundSound;
    }
    const bool isAudible = moves && (brake || (carWheels.setting.handBrake && steer != 0));
    if (!isAudible) {
        audio->volume = Lerp(audio->volume, 0, 10 * Time::Delta());
    } else if (screeches) {
        if (!audio->IsPlaying()) audio->Play();
        audio->volume = 0.3f;
    }
}

void CarControl::LandingSound() {
    const float flight = std::exchange(airborneTimer, 0.0f);
    if (flight > 0) prevAirBorneTime = flight;
    if (flight > 1) PlaySound(SoundType::Landing1);
    else if (flight > 0.1f && flight < 1) PlaySound(SoundType::Landing2);
}

// ---- collisions ----

// Beside the road, also high over it, where cars fly against.
static bool IsRoadside(const std::string& tag) { return tag == "Walls" || tag == "TopWalls"; }

// Of any kind: what stands fast beside the car, not under it.
static bool IsWall(const Contact& contact) {
    constexpr float steepest = 0.5f;
    return !contact.other.Body() && std::abs(contact.Normal().y) <= steepest;
}

void CarControl::ContactEntered(const Contact& contact) {
    if (!isReady) return;
    if (IsWall(contact)) {
        wallTouched = Time::Now();
        TurnAlongObstacle(contact);
    }
    constexpr float forceOfOne = 100000; // N
    const float impact = contact.impulse.Length() / Time::FixedDelta() / forceOfOne;
    const std::string& tag = contact.other.object.tag;
    const auto playEither = [this](SoundType first, SoundType second) { PlaySound(Random::Fraction() > 0.5f ? first : second); };
    if (IsRoadside(tag)) {
        SoftenTurn();
        playEither(SoundType::CarCrashWall1, SoundType::CarCrashWall2);
        constexpr float spoilsScore = 3;
        const ScoreManager* scores = ScoreManager::instance;
        if (impact > spoilsScore && scores && scores->racerScript) scores->racerScript->NearMissed();
    } else if (tag == "AIVehicle") {
        playEither(SoundType::OtherCarCrash1, SoundType::OtherCarCrash2);
        TouchedVehicle(contact.other);
    } else if (tag == "Arrows") {
        playEither(SoundType::ArrowHit1, SoundType::ArrowHit2);
    }
    if (tag == "Road" || tag == "Sand" || tag == "RoadRamp") LandingSound();
    else if (!IsBodyProtected()) CarDamage(impact);
    if (CameraControls* camera = CameraControls::instance) camera->CrashCamera(impact);
}

void CarControl::ContactStayed(const Contact& contact) {
    if (!isReady) return;
    if (IsWall(contact)) {
        wallTouched = Time::Now();
        TurnAlongObstacle(contact);
    }
    const std::string& tag = contact.other.object.tag;
    if (tag == "AIVehicle") return TouchedVehicle(contact.other);
    if (IsRoadside(tag)) SoftenTurn();
    AudioSource* scrape = carSounds.collisionStayAudio;
    if (!IsRoadside(tag) || !scrape) return;
    const bool isHeard = speed > 30;
    if (scrape->IsPlaying() != isHeard) isHeard ? scrape->Play() : scrape->Stop();
}

void CarControl::ContactLeft(const Contact&) {
    if (carSounds.collisionStayAudio) carSounds.collisionStayAudio->Stop();
}

// A wall turns the car along itself, but no quicker than its driver can follow.
void CarControl::SoftenTurn() {
    constexpr float fastest = 2.5f; // radians a second
    Vector3 turn = myRigidbody->AngularVelocity();
    turn.y = Clamp(turn.y, -fastest, fastest);
    myRigidbody->SetAngularVelocity(turn);
}

// Whoever keeps driving against a wall means to go on, and has no thumb free to think of the reverse gear: the car turns
// to where the steering points, or else to where the track leads.
void CarControl::TurnAlongObstacle(const Contact& contact) {
    constexpr float slow = 30, blunt = 0.3f;     // km/h; share of a right angle
    constexpr float turn = 2.5f, release = 0.8f; // radians a second; m/s
    const Vector3 normal = contact.Normal(), forward = transform.Forward();
    const bool isStuck = accel > 0 && speed < slow && Dot(forward, normal) < -blunt;
    if (!isStuck || GameManager::_gameStatus != GameStatus::Race) return;
    const Vector3 way = steer != 0 ? transform.Right() * steer : WayOfTrack();
    const Vector3 along{normal.z, 0, -normal.x};
    const float side = Dot(along, way) * Dot(along, transform.Right()) < 0 ? -1 : 1;
    myRigidbody->SetAngularVelocity({0, side * turn, 0});
    const float leaves = Dot(myRigidbody->Velocity(), normal);
    if (leaves < release) myRigidbody->SetVelocity(myRigidbody->Velocity() + normal * (release - leaves));
}

// No near miss then.
void CarControl::TouchedVehicle(const Collider& other) {
    if (!nearMissCheck) return;
    const auto& near = nearMissCheck->nearColliders;
    const auto index = size_t(std::find(near.begin(), near.end(), &other) - near.begin());
    if (index < nearMissCheck->objectCollided.size()) nearMissCheck->objectCollided[index] = true;
}

// ---- lights ----

void CarControl::LightEmission() {
    const bool brakes = brake || (carLocalVelocity.z < 0 && accel < 0);
    if (carMaker) carMaker->SetTailLightActive(brakes);
    if (std::exchange(forLightBrake, brakes) == brakes || !emissionLights.brakeLight) return;
    const float raised = isNightMap ? emissionLights.tailLightIntensityMultiplier : emissionLights.tailLightIntensityDayMultiplier;
    emissionLights.brakeLight->SetColour("_EmissionColor", tailLightEmissionColor * (tailLightIntensity * (brakes ? raised : 1)));
}

// ---- wheels and body ----

void CarControl::WheelVisualRotator(WheelComponent& w, const WheelCollider& col) {
    const float seconds = Time::Delta();
    const bool isLeft = IsLeft(w.wheelSide);
    if (!carWheels.setting.isDrifting) w.rotation2 += (col.steerAngle - w.rotation2) * 0.1f;
    else if (!IsRear(w.wheelSide) && speed > 20) w.rotation2 += (-w.rotation2 - steer * tempMaxSteer) * 0.03f; // into the slide
    else if (w.wheel) w.rotation2 = MoveTowards(w.rotation2, w.wheel->transform.LocalRotation().y, 10 * seconds);

    const size_t index = size_t(currentRotationWheel);
    constexpr float fastest = 3;                                                            // turns a second: beyond it a wheel seems to turn backwards
    const float turns = Clamp(col.Rpm() / 60, -fastest, fastest) * (isLeft ? 1.0f : -1.0f); // the models on the right are turned round
    if (SceneObject* rim = carWheels.wheelReferences.rotatingObjects[index]) rim->transform.Rotate({turns * 360 * seconds, 0, 0});
    const bool isUpsideDown = w.wheelSide == WheelSide::BackRight || w.wheelSide == WheelSide::FrontLeft;
    if (SceneObject* holder = carWheels.wheelReferences.parent[index])
        holder->transform.SetLocalEuler({isUpsideDown ? 180.0f : 0.0f, w.rotation2 + (isLeft ? 0.0f : 180.0f), 0});
}

void CarControl::CarVisualSuspension() {
    const float seconds = Time::Delta();
    float xSpeed = carSuspension.xMoveSpeed;
    const bool rollsForward = carLocalVelocity.z >= 0;

    accelPrevious = std::exchange(accelCurrent, accel);
    accelDirection = accelCurrent - accelPrevious;
    if (rollsForward && ((accel > 0 && accelDirection > 0) || (accelDirection == 0 && accel == 1))) {
        xBackTimer += seconds;
        xFrontTimer = 0;
        xTarget = carSuspension.xAxisBack * carSuspension.xAxisBackCurve.At(xBackTimer);
    } else if (rollsForward && ((accel < 0 && accelDirection < 0) || (accelDirection == 0 && accel == -1))) {
        xFrontTimer += seconds;
        xBackTimer = 0;
        xTarget = carSuspension.xAxisFront * carSuspension.xAxisFrontCurve.At(xFrontTimer);
    } else {
        xBackTimer = xFrontTimer = xTarget = 0;
        xSpeed *= 0.3f;
    }

    steerPrevious = std::exchange(steerCurrent, steer);
    steerDirection = steerCurrent - steerPrevious;
    const float strength = Clamp(speed / 50, 0.5f, 1.0f);
    const bool moves = std::abs(carLocalVelocity.z) > 2;
    isSuspensionHappening = true;
    if (moves && ((steer > 0 && steerDirection > 0) || (steerDirection == 0 && steer == 1))) {
        zLeftTimer += seconds;
        zRightTimer = 0;
        zTarget = carSuspension.zAxisLeft * carSuspension.zAxisLeftCurve.At(Clamp01(zLeftTimer)) * strength;
    } else if (moves && ((steer < 0 && steerDirection < 0) || (steerDirection == 0 && steer == -1))) {
        zRightTimer += seconds;
        zLeftTimer = 0;
        zTarget = carSuspension.zAxisRight * carSuspension.zAxisRightCurve.At(Clamp01(zRightTimer)) * strength;
    } else {
        zLeftTimer = zRightTimer = zTarget = 0;
        xSpeed *= 0.5f;
        isSuspensionHappening = false;
    }

    finalCarSuspensionAngle = {MoveTowards(finalCarSuspensionAngle.x, xTarget, xSpeed * seconds), 0,
                               MoveTowards(finalCarSuspensionAngle.z, zTarget, carSuspension.zMoveSpeed * seconds)};
    if (!carSuspension.carBody) return;
    carSuspension.carBody->transform.SetLocalEuler(finalCarSuspensionAngle);
    originalSuspensionAngle = carSuspension.carBody->transform.LocalEuler();
    if (accel > 0 && !isSuspensionHappening) CarVisualSuspensionJitter();
}

void CarControl::CarVisualSuspensionJitter() {
    const Vector3 shake = Random::InUnitBall() * Clamp01(speed / 50);
    const auto strength = [](float lean) { return std::min(std::abs(lean) * 0.1f, 0.12f); };
    carSuspension.carBody->transform.SetLocalEuler(originalSuspensionAngle +
                                                   Vector3{shake.x * strength(carSuspension.xAxisFront), 0, shake.z * strength(carSuspension.zAxisLeft)});
}

// ---- picture and effects ----

// The corners darken with the speed.
void CarControl::AssignVignetteMainScale() {
    constexpr float initialVignetteScale = 0.1f, vignetteMultiplier = 2.5f, strengthOfOne = 0.16f;
    const float vignetteSpeed = speed > 15 ? Clamp(speed / 50, 0.3f, 1.0f) : 0.1f;
    vignetteScale = Lerp(vignetteScale, initialVignetteScale + vignetteSpeed * vignetteMultiplier, 5 * Time::Delta());
    const ScreensManager* screens = ScreensManager::instance;
    if (screens && screens->vignette_Single) screens->vignette_Single->vignette = vignetteScale * strengthOfOne;
}

void CarControl::CarSpeedLines() {
    const bool isOver = GameManager::_gameStatus == GameStatus::Result || GameManager::_gameStatus == GameStatus::WaitingForResult;
    gVfx->SpeedLines(isOver ? 0 : speed);
}

void CarControl::ShowDriftEffects(bool isShown) {
    if (!gVfx) return;
    gVfx->TyreSmoke(floor, isShown ? smokeIntensity : 0, TyreSmokeKind::drift, currentSpeedFactor);
    if (!carMaker) return;
    gVfx->UnderGlowEffects(carMaker->glowLight, isShown ? 1 : 0, carMaker->ug_id);
    gVfx->LedEffects(carMaker->ledLightGlow, isShown ? 2 : 0, carMaker->ledLightMat, carMaker->ledOffseter);
}

void CarControl::RoadFlameDirection(int wheel) {
    if (!gVfx || !carMaker || size_t(wheel) >= carMaker->wheelFlames.size()) return;
    constexpr float lean = 0.003f;
    gVfx->RoadFlameDirection(carMaker->wheelFlames[size_t(wheel)], speed * (wheel < 2 ? -lean : lean), wheel);
}

void CarControl::ImmortalCarFX() {
    if (!gVfx || !carMaker || !carMaker->carDetails || carMaker->carDetails->flames <= 0) return;
    gVfx->RoadFlame(carMaker->roadSmoke, carMaker->wheelFlames, isDrifting ? 1 : 0);
}

void CarControl::InvisibleCarEffects() {
    if (gVfx) gVfx->ToggleSpecialEffects(isDrifting || (carNitrous && carNitrous->NitrousActive()) || isRecovering || isAirborne, false);
}

} // namespace zento
