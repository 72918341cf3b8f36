/*
 * Creates, keeps and adjusts the particle effects of one car. Most effects are created from a
 * template at their first use, stored in a member and from then on only moved, adjusted, started
 * and stopped. The tyre smoke is created in advance by InstantiateTyreSmoke, and the trails are
 * handed over to InstantiateCarTrails. CreateEffectObject loads the templates and returns null if
 * one fails, in which case the car simply goes without that effect. SetPlaying ignores requests
 * for the state an effect is already in, so callers can report a state again and again.
 */
#include "game/vehicle/effects/ParticlesController.h"

#include "engine/math/Scalar.h"
#include "engine/render/ParticleEffect.h"
#include "engine/time/Time.h"
#include "engine/time/Tween.h"
#include "game/combat/pickups/PowerupManager.h"
#include "game/core/GameDataManager.h"
#include "game/core/GameManager.h"
#include "game/multiplayer/MySocketManager.h"
#include "game/vehicle/CarControl.h"
#include "game/vehicle/CarSettings.h"
#include "game/vehicle/appearance/CarMaker.h"
#include "game/vehicle/controls/InputController.h"

#include <algorithm>

namespace zento {

static const RegisterComponent<ParticlesController> particlesController("ParticlesController");

// ---- creating effects ----

SceneObject* ParticlesController::CreateEffectObject(const std::string& key, SceneObject* parent) {
    // Tests for the key and not for null, because an entry with null marks a template that has
    // failed before.
    if (!templates.contains(key)) templates[key] = Template::Load("effects/" + key + ".json");
    // This has to be a reference, so that the reset below changes the entry in the map.
    std::shared_ptr<const Template>& effectTemplate = templates[key];
    SceneObject* effectObject = effectTemplate ? effectTemplate->Instantiate(parent) : nullptr;
    if (!effectObject) effectTemplate.reset(); // never try this template again, so that its error is logged only once
    return effectObject;
}

// Returns null if the object, the child or its effect is missing, so calls can be chained without
// checks in between.
static ParticleEffect* EffectOfChild(const SceneObject* object, int childIndex) {
    SceneObject* child = object ? object->Child(childIndex) : nullptr;
    return child ? child->Get<ParticleEffect>() : nullptr;
}

static ParticleEffect* EffectOfChild(const ParticleEffect* parentEffect, int childIndex) {
    return parentEffect ? EffectOfChild(&parentEffect->object, childIndex) : nullptr;
}

ParticleEffect* ParticlesController::CreateEffect(const std::string& key, SceneObject* parent) {
    SceneObject* effectObject = CreateEffectObject(key, parent);
    return effectObject ? effectObject->Get<ParticleEffect>() : nullptr;
}

// For templates whose effect is on the first child of the root object. Code that wants to move the
// whole template has to go through the parent of the returned effect.
ParticleEffect* ParticlesController::CreateEffectOfFirstChild(const std::string& key, SceneObject* parent) {
    return EffectOfChild(CreateEffectObject(key, parent), 0);
}

static bool IsOneOf(int car, std::initializer_list<int> cars) { return std::find(cars.begin(), cars.end(), car) != cars.end(); }

// Starts or ends an effect, unless it is already in that state. Particles that are in the air stay until the end of their life.
static void SetPlaying(ParticleEffect* effect, bool isPlaying) {
    if (!effect || effect->IsEmitting() == isPlaying) return;
    if (isPlaying) effect->Play();
    else effect->Stop();
}

// Starts the effect from the beginning. Particles that are in the air stay until the end of their life.
static void Restart(ParticleEffect& effect) {
    effect.Stop();
    effect.Play();
}

// ---- crashes and landings ----

void ParticlesController::ObstacleCrash(SceneObject* parent, Vector3 position, const Quaternion& rotation) {
    // The parent and the rotation only count when the effect is created. Later crashes reuse the
    // same object and only set its position.
    if (!vfxgraph_ObstacleCrash) {
        vfxgraph_ObstacleCrash = CreateEffect("GameVfxGraph/HitSparks", parent);
        if (vfxgraph_ObstacleCrash) vfxgraph_ObstacleCrash->transform.SetRotation(rotation);
    }
    if (!vfxgraph_ObstacleCrash) return;
    vfxgraph_ObstacleCrash->transform.SetPosition(position);
    // SetPlaying would ignore a second crash while the sparks of the first are still being
    // emitted, so the effect is restarted.
    Restart(*vfxgraph_ObstacleCrash);
}

void ParticlesController::CrashInContact(SceneObject* parent, Vector3 position, const Quaternion& rotation, bool inContact) {
    if (!vfxfraph_crashInContact) {
        vfxfraph_crashInContact = CreateEffect("GameVfxGraph/LoopSparks", parent);
        if (vfxfraph_crashInContact) vfxfraph_crashInContact->transform.SetRotation(rotation);
    }
    if (!vfxfraph_crashInContact) return;
    // Set on each call, so that the sparks follow the point of contact while they keep running.
    vfxfraph_crashInContact->transform.SetPosition(position);
    SetPlaying(vfxfraph_crashInContact, inContact);
}

void ParticlesController::ArrowCrash(SceneObject* parent, Vector3 position, const Quaternion& rotation) {
    if (!vfx_ArrowCrash) {
        vfx_ArrowCrash = CreateEffect("GameVFXs/ArrowHit", parent);
        if (vfx_ArrowCrash) vfx_ArrowCrash->transform.SetRotation(rotation);
    }
    if (!vfx_ArrowCrash) return;
    vfx_ArrowCrash->transform.SetPosition(position);
    vfx_ArrowCrash->Play();
}

void ParticlesController::CreateLandingEffect(SceneObject* parent) {
    vfx_Landing = CreateEffect("GameVFXs/CrashLand", parent);
    // The indices depend on the order of the children in the template. The child with index 1
    // isn't adjusted by this class.
    vfx_CL_CarParts = EffectOfChild(vfx_Landing, 0);
    vfx_CL_Sparks = EffectOfChild(vfx_Landing, 2);
    vfx_CL_Smoke = EffectOfChild(vfx_Landing, 3);
}

static void SetBurst(ParticleEffect* effect, float minParticles, float maxParticles) {
    if (!effect) return;
    // The limits are cut to whole numbers. With a strength of 0.3, the car parts get 4.2 and 4.8,
    // so the burst has exactly 4 particles.
    const ParticleSettings::Burst burst{.time = 0, .minimum = int(minParticles), .maximum = int(maxParticles), .cycles = 1, .interval = 0.01f};
    effect->settings.emission.bursts = {burst};
}

void ParticlesController::Landing(SceneObject* parent, Vector3 position, float intensity, FloorType floor) {
    if (!vfx_Landing) CreateLandingEffect(parent);
    if (!vfx_Landing) return;
    vfx_Landing->transform.SetPosition(position);
    vfx_Landing->transform.SetLocalRotation({});
    // A landing during a running effect only moves it. The amounts and colours below stay as they
    // were for the landing that started it.
    if (vfx_Landing->IsPlaying()) return;

    // GamePlayVFX passes the air time in seconds. A jump of 1.5 s gives 21 to 24 car parts, 45 to
    // 60 smoke particles and a burst of 24 to 30 sparks. Negative values would give negative
    // counts, so they are raised to 0.
    const float strength = std::max(intensity, 0.0f);
    SetBurst(vfx_CL_CarParts, 14 * strength, 16 * strength);
    SetBurst(vfx_CL_Smoke, 30 * strength, 40 * strength);
    SetBurst(vfx_CL_Sparks, 16 * strength, 20 * strength);
    if (vfx_CL_Sparks) vfx_CL_Sparks->settings.emission.rate = 30 * strength;

    constexpr float smokeAlpha = 0.1f;
    // On floors other than sand and road, the smoke keeps the colour of the previous landing, or
    // that of the template if there was none.
    if (vfx_CL_Smoke && floor == FloorType::Sand) vfx_CL_Smoke->settings.colours = {sandSmokeColor.WithAlpha(smokeAlpha)};
    if (vfx_CL_Smoke && floor == FloorType::Road) vfx_CL_Smoke->settings.colours = {roadSmokeColor.WithAlpha(smokeAlpha)};
    vfx_Landing->Play();
}

// ---- tyre smoke ----

bool ParticlesController::HasFlamesAccessory() const {
    std::shared_ptr<const CarDetails> car;
    // Only the local car is expected to have a CarControl on this object. Its details come from
    // the player's selection, those of other cars from their CarMaker.
    const bool isLocalCar = object.Get<CarControl>() != nullptr;
    if (isLocalCar) {
        if (GameDataManager::instance) car = GameDataManager::instance->selectedCarDetails;
    } else if (const CarSettings* settings = object.Get<CarSettings>()) {
        // The settings don't own the CarMaker, so it may already be gone. The car then counts as
        // having no flames.
        if (const std::shared_ptr<const CarMaker> maker = settings->carMaker.lock()) car = maker->carDetails;
    }
    return car && car->flames == 1;
}

void ParticlesController::InstantiateTyreSmoke(SceneObject* parent, const std::array<Vector3, 2>& frontTyres, const std::array<Vector3, 2>& backTyres) {
    if (!parent) return;
    // Read once, so a change of the accessory has no influence on the smoke until this function
    // runs again.
    hasFlames = HasFlamesAccessory();
    const auto createSmoke = [&](const char* key, Vector3 position, Vector3 anglesInParent) {
        ParticleEffect* smoke = CreateEffect(key, parent);
        // The positions are in world space, but the angles are relative to the car. They are
        // combined with the rotation of the parent to get a rotation in world space.
        if (smoke) smoke->transform.SetPose(position, parent->transform.Rotation() * Quaternion::FromEuler(anglesInParent));
        return smoke;
    };
    for (size_t side = 0; side < 2; ++side) {
        // The caller passes the left tyre first, so index 0 is left and index 1 is right in all
        // these arrays.
        const bool isLeft = side == 0;
        vfx_Burnout[side] = createSmoke("GameVFXs/BurnOutSmoke", backTyres[side], {isLeft ? 0 : -150.0f, -90, 0});
        // The two sand clouds are children of the burnout smoke, which is why SandSmoke works with
        // `vfx_Burnout`.
        vfx_sandSmoke1[side] = EffectOfChild(vfx_Burnout[side], 0);
        vfx_sandSmoke2[side] = EffectOfChild(vfx_Burnout[side], 1);
        vfx_TyreSmokeFront[side] = createSmoke("GameVFXs/TyreSmoke_Final", frontTyres[side], {});
        vfx_TyreSmokeBack[side] = createSmoke("GameVFXs/TyreSmoke_Final", backTyres[side], {});
        vfx_BrakeSmoke[side] = createSmoke("GameVFXs/TyreSmoke_Brake", backTyres[side], {0, -90, 0});

        // The drift smoke always plays. TyreSmoke switches its emission on when the car drifts.
        for (ParticleEffect* smoke : {vfx_TyreSmokeFront[side].Get(), vfx_TyreSmokeBack[side].Get()}) {
            if (!smoke) continue;
            // Emission is switched off before the effect plays, so that no smoke appears before
            // the first drift.
            smoke->settings.emission.isOn = false;
            smoke->Play();
        }
    }
}

float ParticlesController::Steering() const {
    // The local car uses the current input of the player. Other cars use the steering value of
    // their own car control, and without one the result is 0.
    const bool isLocalCar = carcontrol && GameManager::instance && GameManager::instance->carControl == carcontrol;
    if (isLocalCar && InputController::instance) return InputController::instance->currentSteerVector;
    return carcontrol ? carcontrol->steer : 0;
}

// Null means that drifting on this floor isn't handled. TyreSmoke then returns without changing
// the smoke.
const Colour* ParticlesController::SmokeColour(FloorType floor) const {
    switch (floor) {
    case FloorType::Road: return &roadSmokeColor;
    case FloorType::Ground: return &groundSmokeColor;
    case FloorType::Sand: return &sandSmokeColor;
    default: return nullptr;
    }
}

void ParticlesController::TyreSmoke(FloorType floor, float intensity, float carCurrentSpeedFactor, TyreSmokeKind smokeType) {
    const Colour* colour = SmokeColour(floor);
    // Smoke of the kind `burnOut` has its own emitters, which BurnOut controls.
    if (!colour || smokeType == TyreSmokeKind::burnOut) return;
    const float steering = Steering();
    // The front tyres get half the opacity. An intensity of 1 gives 0.5 at the front and 1 at the
    // back, and from 2 on both are fully opaque.
    for (ParticleEffect* smoke : vfx_TyreSmokeFront) UpdateDriftSmoke(smoke, *colour, Clamp01(intensity / 2), carCurrentSpeedFactor, steering);
    for (ParticleEffect* smoke : vfx_TyreSmokeBack) UpdateDriftSmoke(smoke, *colour, Clamp01(intensity), carCurrentSpeedFactor, steering);
}

void ParticlesController::UpdateDriftSmoke(ParticleEffect* smoke, const Colour& colour, float alpha, float speedFactor, float steering) const {
    if (!smoke) return;
    ParticleSettings& settings = smoke->settings;
    settings.emission.isOn = true; // stays on; the smoke is hidden by setting `settings.maximum` to 0 particles

    // The exact comparison works because the caller clamps the value, so an intensity of 0 or less
    // gives exactly 0.
    if (alpha == 0) {
        const bool wasVisible = settings.maximum != 0;
        settings.maximum = 0;
        // The speed is only reset when the smoke changes from visible to hidden, not on each
        // further call.
        if (wasVisible) settings.simulationSpeed = 1;
        return;
    }
    settings.velocity.linear.x = steering * 4.5f;
    // Cars with the flames accessory show no drift smoke, so the limit of particles stays at 0.
    if (hasFlames) {
        settings.maximum = 0;
        return;
    }

    constexpr float maxParticlesAtTopSpeed = 30;
    constexpr float emissionRateAtTopSpeed = 30;                 // particles per second
    // With a fixed step of 0.02 s, for example, this is 0.04. An emission rate of 0 with a target
    // of 30 then becomes 1.2 after one call. The speed of the change therefore depends on one call
    // per physics step.
    const float changePerStep = Clamp01(2 * Time::FixedDelta()); // share of the difference to the target value that is applied in each step
    // A speed factor of 0.5 gives at most 15 particles and a target rate of 15 per second. The
    // rate below has a lower limit: with a factor of 0, its target is still 4.5, but the maximum
    // of 0 particles hides the smoke.
    settings.maximum = std::max(int(maxParticlesAtTopSpeed * speedFactor), 0);
    settings.simulationSpeed = Clamp(speedFactor, 0.2f, 1.0f) * 2.55f;
    settings.lifetime = 1;
    settings.size = 0.25f;
    settings.emission.rate = Lerp(settings.emission.rate, Clamp(speedFactor, 0.15f, 1.0f) * emissionRateAtTopSpeed, changePerStep);
    // Smoke without a colour starts with an alpha of 0, so it fades in. If the floor changes, the
    // colour moves gradually from the old one to the new one.
    const Colour currentColour = settings.colours.empty() ? colour.WithAlpha(0) : settings.colours.front();
    settings.colours = {Lerp(currentColour, colour.WithAlpha(alpha), changePerStep)};
    settings.shape.radius = 0.01f;
    settings.gravity = -0.05f;
    settings.speed = 0;
}

static void SetSandCloud(ParticleEffect* cloud, Colour colour, float emissionRate) {
    if (!cloud) return;
    cloud->settings.colours = {colour};
    cloud->settings.emission.rate = emissionRate;
}

void ParticlesController::SandSmoke(FloorType floor, bool status) {
    for (size_t side = 0; side < 2; ++side) {
        ParticleEffect* smoke = vfx_Burnout[side];
        if (!smoke) continue;
        // Ending is possible on each kind of floor, so the smoke also ends after the car has left
        // the sand. Starting requires sand.
        if (!status) {
            smoke->Stop();
            continue;
        }
        if (floor != FloorType::Sand) continue;
        // The colours are set before the start, so that the first particles already have the
        // colour of sand.
        smoke->settings.colours = {sandSmokeColor};
        SetSandCloud(vfx_sandSmoke1[side], sandSmokeColor.WithAlpha(0.6f), 2);
        SetSandCloud(vfx_sandSmoke2[side], sandSmokeColor.WithAlpha(0.6f), 3);
        SetPlaying(smoke, true);
    }
}

void ParticlesController::BurnOut(bool status) {
    // These are the same emitters that SandSmoke uses, so a call with false also ends the smoke on
    // sand.
    for (ParticleEffect* smoke : vfx_Burnout) SetPlaying(smoke, status);
}

void ParticlesController::TyreSmokeBrake(bool status) {
    for (ParticleEffect* smoke : vfx_BrakeSmoke) SetPlaying(smoke, status);
}

// ---- road flames ----

static void SendRoadFlamesToOtherPlayers(bool areBurning) {
    // SharedEffect in GamePlayVFX.cpp numbers the other effects and leaves out 1. The two places
    // have to stay distinct, because both send through EmitICarFX.
    constexpr int roadFlames = 1; // number of this effect in messages to the other players
    const bool isMultiplayer = GameManager::instance && GameManager::instance->Is_Multiplayer;
    if (isMultiplayer && MySocketManager::instance) MySocketManager::instance->EmitICarFX(roadFlames, areBurning ? 1 : 0);
}

static bool IsAnyEmitting(const std::vector<Ref<ParticleEffect>>& effects) {
    return std::any_of(effects.begin(), effects.end(), [](const Ref<ParticleEffect>& effect) { return effect && effect->IsEmitting(); });
}

void ParticlesController::RoadFlames(const std::vector<Ref<ParticleEffect>>& wheelSmoke, const std::vector<Ref<ParticleEffect>>& wheelFlame, float intensity) {
    // The list of flames only shows whether the car has any. The emitters that are started and
    // stopped below are those in `wheelSmoke`.
    if (wheelFlame.empty()) return;
    if (intensity != 0) ShowRoadFlames(wheelSmoke, intensity);
    else EndRoadFlamesAfterDelay(wheelSmoke);
}

void ParticlesController::ShowRoadFlames(const std::vector<Ref<ParticleEffect>>& wheelSmoke, float intensity) {
    // Read before the loop starts the emitters. The comparison after the loop then finds the
    // change, and the message is sent once per drift instead of on each call.
    const bool wereBurning = IsAnyEmitting(wheelSmoke);
    // Each call with some intensity restarts the countdown, so a pause of less than half a second
    // doesn't interrupt the flames.
    driftCheckTimer = 0;
    for (ParticleEffect* smoke : wheelSmoke) {
        if (!smoke) continue;
        smoke->settings.maximum = 100;
        smoke->settings.emission.rate = 20 * intensity;
        smoke->Play();
    }
    // Checks the emitters again, because nothing has started if all entries are null. Then no
    // message may be sent.
    const bool haveStarted = !wereBurning && IsAnyEmitting(wheelSmoke);
    if (haveStarted) SendRoadFlamesToOtherPlayers(true);
}

void ParticlesController::EndRoadFlamesAfterDelay(const std::vector<Ref<ParticleEffect>>& wheelSmoke) {
    constexpr float delay = 0.5f; // seconds
    // The time only advances through calls with an intensity of 0, so these have to continue after
    // the drift. At 50 frames per second, the flames end after about 26 calls.
    if (driftCheckTimer <= delay) driftCheckTimer += Time::Delta();
    const bool isDelayOver = driftCheckTimer > delay;
    // Once nothing burns, further calls stop here, so the end is sent only once.
    if (!isDelayOver || !IsAnyEmitting(wheelSmoke)) return;
    for (ParticleEffect* smoke : wheelSmoke) {
        if (!smoke) continue;
        smoke->settings.maximum = 0;
        constexpr bool withChildren = false;
        // Removes the particles in the air as well, so the flames disappear at once. The children
        // of the emitter are left out.
        smoke->StopAndClear(withChildren);
    }
    driftCheckTimer = 0;
    SendRoadFlamesToOtherPlayers(false);
}

void ParticlesController::RoadFlamesOpponent(const std::vector<Ref<ParticleEffect>>& wheelSmoke, const std::vector<Ref<ParticleEffect>>& wheelFlame,
                                             bool isActive) {
    if (wheelFlame.empty()) return;
    for (ParticleEffect* smoke : wheelSmoke) {
        if (smoke) smoke->settings.maximum = isActive ? 100 : 0;
        // Only shows the state that the caller gives, without the delay and the messages of
        // RoadFlames.
        SetPlaying(smoke, isActive);
    }
}

void ParticlesController::RoadFlameDirection(ParticleEffect* wheelFlame, float intensity, int i) {
    if (!wheelFlame) return;
    const bool isEvenWheel = i % 2 == 0;
    Vector3& velocity = wheelFlame->settings.velocity.linear;
    velocity.z = intensity;
    // Even and odd wheels get opposite signs. With a steering value of 1, wheel 0 gets -0.1 and
    // wheel 1 gets 0.1. Without steering, the flame has no sideways movement.
    velocity.x = Steering() * (isEvenWheel ? -0.1f : 0.1f);
}

// ---- speed ----

struct TrailShape {
    Vector3 scale;
    float height; // metres
};

// Cars that aren't listed get the default shape. The scale is for the area in which the trails are
// emitted, not for the object.
static TrailShape TrailShapeOfCar(int carId) {
    switch (carId) {
    case 4: return {{1.5f, 1, 1}, 0.5f};
    case 6: return {{1.8f, 1, 1}, 0.5f};
    case 7: return {{2, 1, 1}, 0.5f};
    case 9: return {{2.2f, 2, 1}, 0.6f};
    default: return {{1.8f, 1, 1}, 0.6f};
    }
}

void ParticlesController::InstantiateCarTrails(int carId, ParticleEffect* carTrails) {
    if (!carTrails) return;
    // The trails come from the caller and not from a template. Without them, CarTrails does
    // nothing.
    vfx_CarTrails = carTrails;
    const TrailShape shape = TrailShapeOfCar(carId);
    carTrails->settings.shape.scale = shape.scale;
    carTrails->transform.SetLocalPosition({0, shape.height, -1.4f});
}

void ParticlesController::CarTrails(bool status) { SetPlaying(vfx_CarTrails, status); }

void ParticlesController::DustParticles(FloorType floor, SceneObject* parent, float percent, bool status) {
    if (!vfx_DustParticles) vfx_DustParticles = CreateEffect("GameVFXs/DustParticles", parent);
    if (!vfx_DustParticles) return;
    const float emissionRateAtTopSpeed = floor == FloorType::Sand ? 30.0f : 10.0f; // particles per second
    // At 0.8 of the top speed, this gives 24 particles per second on sand and 8 on other floors,
    // each with a speed of 48.
    vfx_DustParticles->settings.emission.rate = emissionRateAtTopSpeed * percent;
    vfx_DustParticles->settings.speed = 60 * percent;
    SetPlaying(vfx_DustParticles, status);
}

void ParticlesController::SpeedLines(SceneObject* parent, float percent, bool status) {
    if (!vfx_SpeedLines) {
        vfx_SpeedLines = CreateEffect("GameVFXs/SpeedLines", parent);
        vfx_speedSmoke = EffectOfChild(vfx_SpeedLines, 0);
    }
    if (!vfx_SpeedLines) return;
    // GamePlayVFX passes the speed itself here, not a share of the top speed. A value of 120 gives
    // 60 lines and 6 smoke particles per second.
    vfx_SpeedLines->settings.emission.rate = percent / 2;
    if (vfx_speedSmoke) vfx_speedSmoke->settings.emission.rate = percent / 20;
    SetPlaying(vfx_SpeedLines, status);
}

// Adapts an effect that consists of lines along the car to the width and height of the car.
static void SetLineShape(ParticleEffect* effect, int car) {
    if (!effect) return;
    const bool isSmallCar = IsOneOf(car, {4, 6, 7, 13});
    effect->settings.shape.scale = isSmallCar ? Vector3{1, 1, 1} : Vector3{1.8f, 1.65f, 1};
}

void ParticlesController::Boost(SceneObject* parent, int carName, float carSpeed, bool status) {
    if (!vfx_Booster) {
        vfx_Booster = CreateEffect("GameVFXs/Booster", parent);
        vfx_BoosterChild = EffectOfChild(vfx_Booster, 0);
        // The shape depends only on the car, so setting it once at creation is enough.
        SetLineShape(vfx_BoosterChild, carName);
    }
    if (!vfx_Booster) return;
    vfx_Booster->settings.emission.rate = 30 * carSpeed;
    // Boost and drag exclude each other. Each call ends the drag lines, even one that ends the
    // boost.
    SetPlaying(vfx_Dragger, false);
    SetPlaying(vfx_Booster, status);
}

void ParticlesController::Drag(SceneObject* parent, int carName) {
    if (!vfx_Dragger) {
        vfx_Dragger = CreateEffectOfFirstChild("GameVFXs/Dragger", parent);
        SetLineShape(vfx_Dragger, carName);
    }
    // Drag has no parameter to end its own lines. A call to Boost does that.
    SetPlaying(vfx_Booster, false);
    SetPlaying(vfx_Dragger, true);
}

void ParticlesController::AirBorne(SceneObject* parent, int carName, bool status, float carSpeed) {
    if (!vfx_Ramp) {
        vfx_Ramp = CreateEffectOfFirstChild("GameVFXs/RampBoost", parent);
        SetLineShape(vfx_Ramp, carName);
    }
    if (!vfx_Ramp) return;
    // `carSpeed` is a share of the top speed, so half the top speed gives 10 particles per second.
    vfx_Ramp->settings.emission.rate = 20 * carSpeed;
    SetPlaying(vfx_Ramp, status);
}

// ---- nitrous ----

static void SetNitrousShape(ParticleEffect* effect, int car) {
    if (!effect) return;
    ParticleSettings::Shape& shape = effect->settings.shape;
    const bool isLowCar = IsOneOf(car, {4, 5, 6, 7, 12, 13});
    // Cars 7 and 13 are also in the list below, so they get both the lower position and the wider
    // shape.
    shape.position = {0, isLowCar ? -0.2f : 0, -0.3f};
    if (IsOneOf(car, {7, 13})) shape.scale = {1.2f, 0.45f, 1};
    else if (car == 9) shape.scale = {1.2f, 1, 1};
    else shape.scale = {1, 0.5f, 1};
}

// Moves the two jets of flame to the car's exhaust pipes. The car only contains the position of one pipe. The other pipe is at the same position on
// the other side.
static void MoveJetsToExhaust(SceneObject& nitrous, SceneObject& carParticles) {
    // The path leads from the parent of the particles up to the car and down to its exhaust. If
    // there is none, the jets keep the positions from their template.
    const SceneObject* exhaust = carParticles.Find("../Exhaust");
    if (!exhaust) return;
    const Vector3 pipePosition = exhaust->transform.LocalPosition();
    // The whole effect takes the height and depth of the pipe but stays in the middle. Only the
    // jets move sideways. A pipe at (0.4, 0.3, -2) puts the effect at (0, 0.3, -2) and the jets at
    // -0.4 and 0.4.
    nitrous.transform.SetLocalPosition({0, pipePosition.y, pipePosition.z});

    SceneObject* jets = nitrous.Child(0);
    if (!jets) return;
    if (SceneObject* leftJet = jets->Find("Left")) leftJet->transform.SetLocalPosition({-pipePosition.x, 0, 0});
    if (SceneObject* rightJet = jets->Find("Right")) rightJet->transform.SetLocalPosition({pipePosition.x, 0, 0});
}

SceneObject* ParticlesController::CreateNitrous(const std::string& key, SceneObject* parent) {
    SceneObject* nitrous = CreateEffectObject(key, parent);
    if (nitrous && parent) MoveJetsToExhaust(*nitrous, *parent);
    return nitrous;
}

void ParticlesController::NitrousMin(SceneObject* parent, int carName, bool status) {
    // Tests the object and not the effect on its child. If the child had no effect, testing that
    // would create another object on each call.
    if (!vfx_NitrousMin_transform) {
        vfx_NitrousMin_transform = CreateNitrous("GameVfxGraph/NitrousMin", parent);
        vfx_nitrousMinExtras = EffectOfChild(vfx_NitrousMin_transform, 0);
        SetNitrousShape(vfx_nitrousMinExtras, carName);
    }
    SetPlaying(vfx_nitrousMinExtras, status);
}

void ParticlesController::NitrousMax(SceneObject* parent, int carName, bool status) {
    if (!vfx_NitrousMax_transform) {
        vfx_NitrousMax_transform = CreateNitrous("GameVfxGraph/NitrousMax", parent);
        vfx_nitrousMaxExtras = EffectOfChild(vfx_NitrousMax_transform, 0);
        SetNitrousShape(vfx_nitrousMaxExtras, carName);
    }
    SetPlaying(vfx_nitrousMaxExtras, status);
}

// ---- pickups ----

void ParticlesController::PlayPickup(Ref<ParticleEffect>& effect, const std::string& key, SceneObject* parent) {
    if (!effect) effect = CreateEffectOfFirstChild(key, parent);
    // A second pickup of the same kind changes nothing while the effect is still being emitted.
    SetPlaying(effect, true);
}

void ParticlesController::Recharge(SceneObject* parent, int carName, Colour colour) {
    if (!vfx_Recharge) {
        vfx_Recharge = CreateEffectOfFirstChild("GameVFXs/Recharge", parent);
        const bool isWideCar = carName >= 4 && carName <= 7;
        // The shape belongs to the car and is set once. The colour below belongs to the pickup and
        // is set each time.
        if (vfx_Recharge) vfx_Recharge->settings.shape.scale = isWideCar ? Vector3{2.2f, 1, 4.45f} : Vector3{1.8f, 1.55f, 4.45f};
    }
    if (!vfx_Recharge) return;
    // The alpha of the given colour is ignored, so a transparent colour is also shown fully
    // opaque.
    vfx_Recharge->settings.colours = {colour.WithAlpha(1)};
    vfx_Recharge->Play();
}

void ParticlesController::RepairPickup(SceneObject* parent) { PlayPickup(vfx_Repair, "GameVFXs/Repair", parent); }
void ParticlesController::UTPickup(SceneObject* parent) { PlayPickup(vfx_UT, "GameVFXs/UT", parent); }
void ParticlesController::QPPickup(SceneObject* parent) { PlayPickup(vfx_QP, "GameVFXs/QP", parent); }
void ParticlesController::CodePickup(SceneObject* parent) { PlayPickup(vfx_Activation, "GameVFXs/ActivationCode", parent); }

void ParticlesController::Repair(const std::shared_ptr<Material>& bodyMat) {
    if (bodyMat) StartRoutine(GlowOnce(bodyMat));
}

// The pointer is passed by value, so that the routine keeps the material alive during its wait. A
// reference could be invalid by then.
Routine ParticlesController::GlowOnce(std::shared_ptr<Material> material) {
    // Has to come before emission is switched on. Otherwise a colour left in the material would
    // light up at once, and the fade would start from it.
    if (!material->HasKeyword("_EMISSION")) material->SetColour("_EmissionColor", Colour::Black());
    material->SetKeyword("_EMISSION", true);
    FadeGlow(material, repairEmission * 2, 0.8f);
    // The glow rises for 0.8 s, holds for 0.2 s and then fades for 0.4 s, 1.4 s in all. Emission
    // stays switched on afterwards, but black adds no light.
    co_await Seconds(1);
    FadeGlow(material, Colour::Black(), 0.4f);
}

void ParticlesController::FadeGlow(const std::shared_ptr<Material>& material, Colour targetColour, float seconds) {
    const auto setGlow = [material](Colour colour) { material->SetColour("_EmissionColor", colour); };
    // Starts from the current colour, so a second repair during the glow continues without a jump.
    // The lambda holds its own pointer to the material for as long as the tween needs it.
    TweenBetween(material->GetColour("_EmissionColor"), targetColour, seconds, setGlow, this);
}

// The effect is on the first child of its template, so its parent has to be moved.
static void PlayTeleportEffectAt(ParticleEffect* effect, Vector3 position, const Quaternion& rotation) {
    if (!effect) return;
    effect->object.Parent()->transform.SetPose(position, rotation);
    Restart(*effect);
}

void ParticlesController::OpponentTeleportPickUp(SceneObject* parent) {
    if (!parent) return;
    // Both effects are created without a parent, so they stay where they are when the car moves
    // away.
    if (!vfx_teleport) vfx_teleport = CreateEffectOfFirstChild("GameVFXs/TeleportIn", nullptr);
    if (!teleportExit) teleportExit = CreateEffectOfFirstChild("GameVFXs/TeleportOut", nullptr);

    const Transform& car = parent->transform;
    // The offset is turned with the car, so the effect appears 5 m in front of it and 1.1 m along
    // its upward axis.
    PlayTeleportEffectAt(vfx_teleport, car.Position() + car.ToWorldDirection({0, 1.1f, 5}), car.Rotation());

    const PowerupManager* powerups = PowerupManager::instance;
    // Only the PowerupManager knows the exit. Without it, the effect at the entrance is still
    // shown.
    if (!powerups) return;
    const Vector3 exitPosition = powerups->teleportExitPosition + Vector3{0, 1.1f, 0};
    // The effect is turned around to face against the stored direction: an angle of 90 degrees
    // becomes 270.
    const Quaternion exitRotation = Quaternion::FromEuler(powerups->teleportExitRotation + Vector3{0, 180, 0});
    PlayTeleportEffectAt(teleportExit, exitPosition, exitRotation);
}

// ---- start and finish ----

static bool IsOnCityMap() {
    const GameManager* game = GameManager::instance;
    // A missing GameManager counts as the city map. CelebrationKey relies on this, because it uses
    // the instance without a check on the other maps.
    return !game || game->map_name == "CITY";
}

// Returns the template's key for the celebration at the finish (`suffix` is empty) or at the start ("Start").
static std::string CelebrationKey(const std::string& suffix) {
    if (IsOnCityMap()) return "GameVFXs/CelebrationPoppersCity" + suffix;
    // The track numbers start at 0, but those in the keys start at 1. Track 0 gives
    // "GameVFXs/CelebrationPoppersDesert_Track_1" at the finish and
    // "GameVFXs/CelebrationPoppersDesertStart_Track_1" at the start.
    return "GameVFXs/CelebrationPoppersDesert" + suffix + "_Track_" + std::to_string(GameManager::instance->trackID + 1);
}

// Moves the poppers to the given place on city maps. On desert maps, the poppers keep the position from their template.
static void MoveIfOnCityMap(SceneObject* poppers, Vector3 position, const Quaternion& rotation) {
    if (poppers && IsOnCityMap()) poppers->transform.SetPose(position, rotation);
}

void ParticlesController::Celebration(Vector3 position, const Quaternion& rotation) {
    vfx_popper = CreateEffectObject(CelebrationKey(""), nullptr);
    MoveIfOnCityMap(vfx_popper, position, rotation);
    // The size of the array determines how many children are used. A missing child gives null,
    // which SetPlaying ignores later.
    for (size_t i = 0; i < vfx_Celebrations.size(); ++i) vfx_Celebrations[i] = EffectOfChild(vfx_popper, int(i));
    StartRoutine(PlayPoppers());
}

Routine ParticlesController::PlayPoppers() {
    // `curCount` is the index of the first popper to play. A negative value would become a huge
    // unsigned number and skip all poppers, so it is raised to 0.
    for (size_t i = size_t(std::max(curCount, 0)); i < vfx_Celebrations.size(); ++i) {
        // The wait comes before each popper. If the first index is 0, the poppers start after 0.3
        // s, 0.6 s and so on.
        co_await Seconds(0.3f);
        SetPlaying(vfx_Celebrations[i], true);
    }
}

void ParticlesController::StartCelebration(Vector3 position, const Quaternion& rotation) {
    // These poppers are only created and placed. Unlike those at the finish, they aren't stored or
    // started here, so whether they play depends on their template.
    SceneObject* poppers = CreateEffectObject(CelebrationKey("Start"), nullptr);
    MoveIfOnCityMap(poppers, position, rotation);
}

} // namespace zento
