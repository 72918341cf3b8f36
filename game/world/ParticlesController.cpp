/*
 * Makes, tunes and switches the particle effects around a vehicle. Make and its helpers turn a
 * template key into an effect held in a Ref; calls with a status then change settings and go
 * through SetPlaying, which acts only on a change of state, so they can be repeated each frame.
 * InstantiateTyreSmoke must run before the tyre smoke, burnout, brake and sand calls, and
 * InstantiateCarTrails before CarTrails, as those only work on what is already linked. Car numbers
 * pick shapes when an effect is made, not on later calls.
 */
#include "game/world/ParticlesController.h"

#include "engine/math/Scalar.h"
#include "engine/render/ParticleEffect.h"
#include "engine/time/Time.h"
#include "engine/time/Tween.h"
#include "game/combat/PowerupManager.h"
#include "game/core/GameDataManager.h"
#include "game/core/GameManager.h"
#include "game/multiplayer/MySocketManager.h"
#include "game/vehicle/CarControl.h"
#include "game/vehicle/CarMaker.h"
#include "game/vehicle/CarSettings.h"
#include "game/vehicle/InputController.h"

#include <algorithm>

namespace zento {

static const RegisterComponent<ParticlesController> particlesController("ParticlesController");

// ---- making effects ----

SceneObject* ParticlesController::Make(const std::string& key, SceneObject* parent) {
    // try_emplace adds an empty entry only for a new key, so each template is loaded at most once,
    // and a failed load is remembered as null.
    const auto [known, isNew] = templates.try_emplace(key);
    if (isNew) known->second = Template::Load("effects/" + key + ".json");
    SceneObject* made = known->second ? known->second->Instantiate(parent) : nullptr;
    // A template that cannot be instantiated is dropped as well. The entry stays in the map as
    // null, so later calls for this key return null at once without another load.
    if (!made) known->second.reset();
    return made;
}

// Null passes through: a missing object, child or component gives null, so callers can use this
// directly on the result of a failed Make.
static ParticleEffect* EffectOfChild(SceneObject* object, int child) {
    SceneObject* part = object ? object->Child(child) : nullptr;
    return part ? part->Get<ParticleEffect>() : nullptr;
}

// With the default child of -1 the effect is taken from the root of the made object; 0 or more
// takes it from that child. The whole object is instantiated in either case, and the child hangs
// on it.
Ref<ParticleEffect> ParticlesController::MakeEffect(const std::string& key, SceneObject* parent, int child) {
    SceneObject* made = Make(key, parent);
    if (!made) return {};
    return child < 0 ? made->Get<ParticleEffect>() : EffectOfChild(made, child);
}

static bool IsOneOf(int car, std::initializer_list<int> cars) { return std::find(cars.begin(), cars.end(), car) != cars.end(); }

// Cars 4, 6, 7 and 13 keep the shape at unit scale; the others get it 1.8 wide and 1.65 high.
static void SetLineShape(ParticleEffect* effect, int car) {
    if (effect) effect->settings.shape.scale = IsOneOf(car, {4, 6, 7, 13}) ? Vector3{1, 1, 1} : Vector3{1.8f, 1.65f, 1};
}

// Height and scale are chosen separately. Car 7 is low and flat (y -0.2, scale 1.2 by 0.45), car 5
// is low with the common scale (1 by 0.5), and car 9 sits at y 0 with 1.2 by 1.
static void SetNitrousShape(ParticleEffect* effect, int car) {
    if (!effect) return;
    ParticleSettings::Shape& shape = effect->settings.shape;
    const bool isLow = IsOneOf(car, {4, 5, 6, 7, 12, 13});
    shape.position = {0, isLow ? -0.2f : 0, -0.3f};
    if (IsOneOf(car, {7, 13})) shape.scale = {1.2f, 0.45f, 1};
    else if (car == 9) shape.scale = {1.2f, 1, 1};
    else shape.scale = {1, 0.5f, 1};
}

// Compares with IsEmitting first, so asking again for the present state does not restart the
// effect. Null is ignored, which spares callers a check for effects that could not be made.
static void SetPlaying(ParticleEffect* effect, bool isPlaying) {
    if (!effect || effect->IsEmitting() == isPlaying) return;
    if (isPlaying) effect->Play();
    else effect->Stop();
}

static void Restart(ParticleEffect& effect) { // what is in the air lives on
    effect.Stop();
    effect.Play();
}

// ---- crashes and landings ----

void ParticlesController::ObstacleCrash(SceneObject* parent, Vector3 position, const Quaternion& rotation) {
    if (!vfxgraph_ObstacleCrash) {
        vfxgraph_ObstacleCrash = MakeEffect("GameVfxGraph/HitSparks", parent);
        // The rotation is taken only when the effect is made; later crashes move it but leave its
        // rotation alone. CrashInContact and ArrowCrash do the same.
        if (vfxgraph_ObstacleCrash) vfxgraph_ObstacleCrash->transform.SetRotation(rotation);
    }
    if (!vfxgraph_ObstacleCrash) return;
    vfxgraph_ObstacleCrash->transform.SetPosition(position);
    // SetPlaying would ignore a second hit while the first is still emitting; restarting shows
    // each one.
    Restart(*vfxgraph_ObstacleCrash);
}

void ParticlesController::CrashInContact(SceneObject* parent, Vector3 position, const Quaternion& rotation, bool inContact) {
    if (!vfxfraph_crashInContact) {
        vfxfraph_crashInContact = MakeEffect("GameVfxGraph/LoopSparks", parent);
        if (vfxfraph_crashInContact) vfxfraph_crashInContact->transform.SetRotation(rotation);
    }
    if (!vfxfraph_crashInContact) return;
    vfxfraph_crashInContact->transform.SetPosition(position);
    // These sparks loop for as long as the contact lasts, so the caller must also report its end
    // with inContact false.
    SetPlaying(vfxfraph_crashInContact, inContact);
}

void ParticlesController::ArrowCrash(SceneObject* parent, Vector3 position, const Quaternion& rotation) {
    if (!vfx_ArrowCrash) {
        vfx_ArrowCrash = MakeEffect("GameVFXs/ArrowHit", parent);
        if (vfx_ArrowCrash) vfx_ArrowCrash->transform.SetRotation(rotation);
    }
    if (!vfx_ArrowCrash) return;
    vfx_ArrowCrash->transform.SetPosition(position);
    vfx_ArrowCrash->Play();
}

void ParticlesController::Landing(SceneObject* parent, Vector3 position, float intensity, FloorType floor) {
    if (!vfx_Landing) {
        vfx_Landing = MakeEffect("GameVFXs/CrashLand", parent);
        // The parts are found by their place in the template: child 0 is car parts, 2 sparks, 3
        // smoke. Their order must not change without changing these numbers.
        SceneObject* whole = vfx_Landing ? &vfx_Landing->object : nullptr;
        vfx_CL_CarParts = EffectOfChild(whole, 0);
        vfx_CL_Sparks = EffectOfChild(whole, 2);
        vfx_CL_Smoke = EffectOfChild(whole, 3);
    }
    if (!vfx_Landing) return;
    vfx_Landing->transform.SetPosition(position);
    vfx_Landing->transform.SetLocalRotation({});
    // While a landing still plays, another one only moves it; its bursts and colours stay as they
    // were set.
    if (vfx_Landing->IsPlaying()) return;

    // A negative intensity would give negative burst counts and rates.
    intensity = std::max(intensity, 0.0f);
    // Counts grow with intensity and are cut to whole numbers: at 0.5, car parts get 7 to 8, smoke
    // 15 to 20 and sparks 8 to 10.
    const auto burst = [&](ParticleEffect* effect, float least, float most) {
        if (effect) effect->settings.emission.bursts = {{0, int(least * intensity), int(most * intensity), 1, 0.01f}};
    };
    burst(vfx_CL_CarParts, 14, 16);
    burst(vfx_CL_Smoke, 30, 40);
    burst(vfx_CL_Sparks, 16, 20);
    if (vfx_CL_Sparks) vfx_CL_Sparks->settings.emission.rate = 30 * intensity;
    // On other floors the smoke keeps the colour it has, be it the template's or that of an
    // earlier landing.
    if (vfx_CL_Smoke && (floor == FloorType::Sand || floor == FloorType::Road))
        vfx_CL_Smoke->settings.colours = {(floor == FloorType::Sand ? sandSmokeColor : roadSmokeColor).WithAlpha(0.1f)};
    vfx_Landing->Play();
}

// ---- tyres ----

bool ParticlesController::HasFlames() const {
    // An object with a CarControl takes the details of the car selected in GameDataManager; any
    // other takes them from the maker named in its CarSettings. If a link in either chain is
    // missing, car stays null and the answer is no flames.
    std::shared_ptr<const CarDetails> car;
    if (object.Get<CarControl>()) {
        if (GameDataManager::instance) car = GameDataManager::instance->selectedCarDetails;
    } else if (const CarSettings* settings = object.Get<CarSettings>()) {
        // The maker is held weakly and may be gone; the lock keeps it alive while its details are
        // fetched.
        if (const std::shared_ptr<const CarMaker> maker = settings->carMaker.lock()) car = maker->carDetails;
    }
    return car && car->flames == 1;
}

void ParticlesController::InstantiateTyreSmoke(SceneObject* parent, const std::array<Vector3, 2>& frontTyres, const std::array<Vector3, 2>& backTyres) {
    if (!parent) return;
    // Read once here and kept for DriftSmoke, so a change of car shows only after this method has
    // run again.
    hasFlames = HasFlames();
    const auto make = [&](const char* key, Vector3 position, Vector3 degrees) {
        const Ref<ParticleEffect> effect = MakeEffect(key, parent);
        // Positions are in the world, but the degrees are relative to the parent, so its rotation
        // is multiplied in.
        if (effect) effect->transform.SetPose(position, parent->transform.Rotation() * Quaternion::FromEuler(degrees));
        return effect;
    };
    for (size_t side = 0; side < 2; ++side) {
        vfx_Burnout[side] = make("GameVFXs/BurnOutSmoke", backTyres[side], {side == 0 ? 0 : -150.0f, -90, 0});
        SceneObject* burnout = vfx_Burnout[side] ? &vfx_Burnout[side]->object : nullptr;
        // The sand clouds are children 0 and 1 of the burnout effect. They are linked here for
        // SandSmoke and stay empty if the burnout could not be made.
        vfx_sandSmoke1[side] = EffectOfChild(burnout, 0);
        vfx_sandSmoke2[side] = EffectOfChild(burnout, 1);
        vfx_TyreSmokeFront[side] = make("GameVFXs/TyreSmoke_Final", frontTyres[side], {});
        vfx_TyreSmokeBack[side] = make("GameVFXs/TyreSmoke_Final", backTyres[side], {});
        vfx_BrakeSmoke[side] = make("GameVFXs/TyreSmoke_Brake", backTyres[side], {0, -90, 0});
        // They run silently until TyreSmoke lets them emit.
        for (ParticleEffect* smoke : {vfx_TyreSmokeFront[side].Get(), vfx_TyreSmokeBack[side].Get()}) {
            if (!smoke) continue;
            smoke->settings.emission.isOn = false;
            smoke->Play();
        }
    }
}

// For the car that GameManager holds as its own, the input is read directly; other cars use the
// steer value of their control. Without a control it is 0, as for going straight on.
float ParticlesController::Steering() const {
    const bool isPlayer = carcontrol && GameManager::instance && GameManager::instance->carControl == carcontrol;
    if (isPlayer && InputController::instance) return InputController::instance->currentSteerVector;
    return carcontrol ? carcontrol->steer : 0;
}

void ParticlesController::TyreSmoke(FloorType floor, float intensity, float carCurrentSpeedFactor, TyreSmokeKind smokeType) {
    // Burnout smoke is switched by BurnOut; drift and brake are treated alike from here on.
    if (smokeType == TyreSmokeKind::burnOut) return;
    const Colour* colour = floor == FloorType::Road     ? &roadSmokeColor
                           : floor == FloorType::Ground ? &groundSmokeColor
                           : floor == FloorType::Sand   ? &sandSmokeColor
                                                        : nullptr;
    // On any other floor nothing is touched, so the smoke keeps its last settings rather than
    // being turned off.
    if (!colour) return;
    const float steering = Steering();
    // Front tyres smoke half as densely as the back ones: intensity 1 gives alpha 0.5 in front and
    // 1 behind, and from 2 upwards both are at 1.
    for (ParticleEffect* smoke : vfx_TyreSmokeFront) DriftSmoke(smoke, *colour, Clamp01(intensity / 2), carCurrentSpeedFactor, steering);
    for (ParticleEffect* smoke : vfx_TyreSmokeBack) DriftSmoke(smoke, *colour, Clamp01(intensity), carCurrentSpeedFactor, steering);
}

void ParticlesController::DriftSmoke(ParticleEffect* smoke, const Colour& colour, float alpha, float speedFactor, float steering) const {
    if (!smoke) return;
    constexpr float emission = 30, cap = 30; // at top speed
    ParticleSettings& settings = smoke->settings;
    // The exact comparison works because Clamp01 turns every intensity of 0 or below into 0. The
    // smoke is then held back by a particle cap of 0, not by Stop, so the effect keeps running and
    // can return without another Play.
    if (alpha == 0) {
        if (settings.maximum != 0) {
            settings.maximum = 0;
            settings.simulationSpeed = 1;
        }
    } else {
        settings.velocity.linear.x = steering * 4.5f;
        if (hasFlames) {
            // A car with flames shows no drift smoke; the cap of 0 suppresses it while the
            // sideways velocity is still kept up to date.
            settings.maximum = 0;
        } else {
            // The share of the remaining way covered in each step: with steps of 0.02 s it is
            // 0.04, so rate and colour drift towards their targets instead of jumping.
            const float ease = Clamp01(2 * Time::FixedDelta());
            // At half of the top speed 15 particles are allowed. A negative speed factor would
            // give a negative cap, hence the lower bound.
            settings.maximum = std::max(int(cap * speedFactor), 0);
            // Ranges from 0.51 at a fifth of the top speed or less to 2.55 at full speed, so slow
            // drifts still move.
            settings.simulationSpeed = Clamp(speedFactor, 0.2f, 1.0f) * 2.55f;
            settings.lifetime = 1;
            settings.size = 0.25f;
            settings.emission.rate = Lerp(settings.emission.rate, Clamp(speedFactor, 0.15f, 1.0f) * emission, ease);
            // With no colour set yet, the blend starts from the floor's own colour at alpha 0, so
            // the smoke fades in without passing through a foreign tint.
            const Colour current = settings.colours.empty() ? colour.WithAlpha(0) : settings.colours.front();
            settings.colours = {Lerp(current, colour.WithAlpha(alpha), ease)};
            settings.shape.radius = 0.01f;
            settings.gravity = -0.05f;
            settings.speed = 0;
        }
    }
    // Set in both cases, since InstantiateTyreSmoke left it off; from here on the particle cap
    // decides whether anything is seen.
    settings.emission.isOn = true;
}

void ParticlesController::SandSmoke(FloorType floor, bool status) {
    for (size_t side = 0; side < 2; ++side) {
        if (!vfx_Burnout[side]) continue;
        // A false status stops the smoke on any floor. A true one takes effect only on sand;
        // elsewhere it leaves the pair as it is.
        if (!status) vfx_Burnout[side]->Stop();
        if (!status || floor != FloorType::Sand) continue;
        vfx_Burnout[side]->settings.colours = {sandSmokeColor};
        const std::pair<ParticleEffect*, float> clouds[] = {{vfx_sandSmoke1[side], 2.0f}, {vfx_sandSmoke2[side], 3.0f}};
        for (const auto& [cloud, rate] : clouds) {
            if (!cloud) continue;
            cloud->settings.colours = {sandSmokeColor.WithAlpha(0.6f)};
            cloud->settings.emission.rate = rate;
        }
        // Started after the colours and rates are set, so the first particles already have them.
        SetPlaying(vfx_Burnout[side], true);
    }
}

// Drives the same pair as SandSmoke, so a false status here ends sand smoke too.
void ParticlesController::BurnOut(bool status) {
    for (ParticleEffect* smoke : vfx_Burnout) SetPlaying(smoke, status);
}

void ParticlesController::TyreSmokeBrake(bool status) {
    for (ParticleEffect* smoke : vfx_BrakeSmoke) SetPlaying(smoke, status);
}

// Sent in multiplayer only. RoadFlames calls this when the flames start or go out, not each frame,
// which keeps the number of messages low.
static void ReportRoadFlames(bool areBurning) {
    if (GameManager::instance && GameManager::instance->Is_Multiplayer && MySocketManager::instance)
        MySocketManager::instance->EmitICarFX(1, areBurning ? 1 : 0);
}

// To be called every frame, also with intensity 0, because the time until the flames go out is
// counted here. The wheelFlame list is only checked for being empty; the effects switched are
// those in wheelSmoke.
void ParticlesController::RoadFlames(const std::vector<Ref<ParticleEffect>>& wheelSmoke, const std::vector<Ref<ParticleEffect>>& wheelFlame, float intensity) {
    if (wheelFlame.empty()) return;
    const auto burns = [](const Ref<ParticleEffect>& smoke) { return smoke && smoke->IsEmitting(); };
    // Taken before anything is switched, so that both branches can tell a change from a state that
    // merely goes on.
    const bool wereBurning = std::any_of(wheelSmoke.begin(), wheelSmoke.end(), burns);
    if (intensity != 0) {
        // Any drift starts the count afresh, so a pause of up to half a second does not interrupt
        // the flames.
        driftCheckTimer = 0;
        for (ParticleEffect* smoke : wheelSmoke) {
            if (!smoke) continue;
            smoke->settings.maximum = 100;
            smoke->settings.emission.rate = 20 * intensity;
            smoke->Play();
        }
        // Looks again after Play, so nothing is reported if no wheel actually began to emit.
        if (!wereBurning && std::any_of(wheelSmoke.begin(), wheelSmoke.end(), burns)) ReportRoadFlames(true);
        return;
    }
    constexpr float afterburn = 0.5f; // s
    // Counts only until the limit is passed, so it does not grow without end on a long straight.
    // With frames of 0.2 s it reads 0.2, 0.4, 0.6, and the flames go out on the third call.
    if (driftCheckTimer <= afterburn) driftCheckTimer += Time::Delta();
    if (driftCheckTimer <= afterburn || !wereBurning) return;
    for (ParticleEffect* smoke : wheelSmoke) {
        if (!smoke) continue;
        smoke->settings.maximum = 0;
        smoke->StopAndClear(false);
    }
    driftCheckTimer = 0;
    ReportRoadFlames(false);
}

void ParticlesController::RoadFlamesOpponent(const std::vector<Ref<ParticleEffect>>& wheelSmoke, const std::vector<Ref<ParticleEffect>>& wheelFlame,
                                             bool isActive) {
    // Follows isActive at once: unlike RoadFlames it has no afterburn and reports nothing to the
    // network.
    if (wheelFlame.empty()) return;
    for (ParticleEffect* smoke : wheelSmoke) {
        if (smoke) smoke->settings.maximum = isActive ? 100 : 0;
        SetPlaying(smoke, isActive);
    }
}

void ParticlesController::RoadFlameDirection(ParticleEffect* wheelFlame, float intensity, int i) {
    if (!wheelFlame) return;
    Vector3& velocity = wheelFlame->settings.velocity.linear;
    velocity.z = intensity;
    // Even and odd wheels lean opposite ways: steering 0.5 gives x -0.05 for an even i and 0.05
    // for an odd one.
    velocity.x = Steering() * (i % 2 == 0 ? -0.1f : 0.1f);
}

// ---- speed ----

void ParticlesController::InstantiateCarTrails(int carId, ParticleEffect* carTrails) {
    if (!carTrails) return;
    // Makes nothing of its own: the effect given is adopted and shaped for the car. Until then
    // CarTrails has no effect, since SetPlaying ignores null.
    vfx_CarTrails = carTrails;
    struct Trail {
        Vector3 scale;
        float height;
    };
    const Trail trail = carId == 4   ? Trail{{1.5f, 1, 1}, 0.5f}
                        : carId == 6 ? Trail{{1.8f, 1, 1}, 0.5f}
                        : carId == 7 ? Trail{{2, 1, 1}, 0.5f}
                        : carId == 9 ? Trail{{2.2f, 2, 1}, 0.6f}
                                     : Trail{{1.8f, 1, 1}, 0.6f};
    carTrails->settings.shape.scale = trail.scale;
    carTrails->transform.SetLocalPosition({0, trail.height, -1.4f});
}

void ParticlesController::CarTrails(bool status) { SetPlaying(vfx_CarTrails, status); }

void ParticlesController::DustParticles(FloorType floor, SceneObject* parent, float percent, bool status) {
    if (!vfx_DustParticles) vfx_DustParticles = MakeEffect("GameVFXs/DustParticles", parent);
    if (!vfx_DustParticles) return;
    // At percent 0.5 this gives a rate of 15 on sand and 5 elsewhere, with a particle speed of 30.
    vfx_DustParticles->settings.emission.rate = (floor == FloorType::Sand ? 30.0f : 10.0f) * percent;
    vfx_DustParticles->settings.speed = 60 * percent;
    SetPlaying(vfx_DustParticles, status);
}

void ParticlesController::SpeedLines(SceneObject* parent, float percent, bool status) {
    if (!vfx_SpeedLines) {
        vfx_SpeedLines = MakeEffect("GameVFXs/SpeedLines", parent);
        vfx_speedSmoke = EffectOfChild(vfx_SpeedLines ? &vfx_SpeedLines->object : nullptr, 0);
    }
    if (!vfx_SpeedLines) return;
    // The smoke gets a tenth of the rate of the lines: percent 80 gives 40 and 4.
    vfx_SpeedLines->settings.emission.rate = percent / 2;
    if (vfx_speedSmoke) vfx_speedSmoke->settings.emission.rate = percent / 20;
    SetPlaying(vfx_SpeedLines, status);
}

void ParticlesController::Boost(SceneObject* parent, int carName, float carSpeed, bool status) {
    if (!vfx_Booster) {
        vfx_Booster = MakeEffect("GameVFXs/Booster", parent);
        vfx_BoosterChild = EffectOfChild(vfx_Booster ? &vfx_Booster->object : nullptr, 0);
        SetLineShape(vfx_BoosterChild, carName);
    }
    if (!vfx_Booster) return;
    vfx_Booster->settings.emission.rate = 30 * carSpeed;
    // Boost and drag exclude each other. The dragger is stopped whatever the status, so Boost with
    // false ends both.
    SetPlaying(vfx_Dragger, false);
    SetPlaying(vfx_Booster, status);
}

// Has no status of its own: it switches the drag effect on, and Boost is the method here that
// switches it off.
void ParticlesController::Drag(SceneObject* parent, int carName) {
    if (!vfx_Dragger) {
        vfx_Dragger = MakeEffect("GameVFXs/Dragger", parent, 0);
        SetLineShape(vfx_Dragger, carName);
    }
    SetPlaying(vfx_Booster, false);
    SetPlaying(vfx_Dragger, true);
}

void ParticlesController::AirBorne(SceneObject* parent, int carName, bool status, float carSpeed) {
    if (!vfx_Ramp) {
        vfx_Ramp = MakeEffect("GameVFXs/RampBoost", parent, 0);
        SetLineShape(vfx_Ramp, carName);
    }
    if (!vfx_Ramp) return;
    vfx_Ramp->settings.emission.rate = 20 * carSpeed;
    SetPlaying(vfx_Ramp, status);
}

// One jet for each pipe: where the car's pipe ends, and as far on the other side.
static void PlaceJets(SceneObject& nitrous, SceneObject& carParticles) {
    // Looks for the exhaust beside the particles' object. Without one, the jets keep the places
    // they have in the template.
    const SceneObject* exhaust = carParticles.Find("../Exhaust");
    if (!exhaust) return;
    const Vector3 pipe = exhaust->transform.LocalPosition();
    // The pipe's x goes to the jets and not to the whole, which stays centred. A pipe at {0.4,
    // 0.3, -2} puts the whole at {0, 0.3, -2}, the left jet at x -0.4 and the right one at 0.4.
    nitrous.transform.SetLocalPosition({0, pipe.y, pipe.z});
    for (const auto& [name, side] : {std::pair{"Left", -1.0f}, {"Right", 1.0f}})
        if (SceneObject* jet = nitrous.Child(0) ? nitrous.Child(0)->Find(name) : nullptr) jet->transform.SetLocalPosition({pipe.x * side, 0, 0});
}

void ParticlesController::Nitrous(Ref<SceneObject>& whole, Ref<ParticleEffect>& part, const std::string& key, SceneObject* parent, int carName, bool status) {
    // Tests the whole object and not its effect, so a template without an effect on child 0 is not
    // made again on each call. Shape and jets are set once, right here.
    if (!whole) {
        whole = Make(key, parent);
        part = EffectOfChild(whole, 0);
        SetNitrousShape(part, carName);
        if (whole && parent) PlaceJets(*whole, *parent);
    }
    SetPlaying(part, status);
}

void ParticlesController::NitrousMin(SceneObject* parent, int carName, bool status) {
    Nitrous(vfx_NitrousMin_transform, vfx_nitrousMinExtras, "GameVfxGraph/NitrousMin", parent, carName, status);
}

void ParticlesController::NitrousMax(SceneObject* parent, int carName, bool status) {
    Nitrous(vfx_NitrousMax_transform, vfx_nitrousMaxExtras, "GameVfxGraph/NitrousMax", parent, carName, status);
}

// ---- pickups ----

void ParticlesController::PlayPickup(Ref<ParticleEffect>& effect, const std::string& key, SceneObject* parent) {
    if (!effect) effect = MakeEffect(key, parent, 0);
    // A pickup that comes while the effect still emits lets it run on.
    SetPlaying(effect, true);
}

void ParticlesController::Recharge(SceneObject* parent, int carName, Colour colour) {
    if (!vfx_Recharge) {
        vfx_Recharge = MakeEffect("GameVFXs/Recharge", parent, 0);
        if (vfx_Recharge) vfx_Recharge->settings.shape.scale = carName >= 4 && carName <= 7 ? Vector3{2.2f, 1, 4.45f} : Vector3{1.8f, 1.55f, 4.45f};
    }
    if (!vfx_Recharge) return;
    // The caller's alpha is ignored, so a see-through colour still gives a fully visible effect.
    vfx_Recharge->settings.colours = {colour.WithAlpha(1)};
    vfx_Recharge->Play();
}

void ParticlesController::RepairPickup(SceneObject* parent) { PlayPickup(vfx_Repair, "GameVFXs/Repair", parent); }
void ParticlesController::UTPickup(SceneObject* parent) { PlayPickup(vfx_UT, "GameVFXs/UT", parent); }
void ParticlesController::QPPickup(SceneObject* parent) { PlayPickup(vfx_QP, "GameVFXs/QP", parent); }
void ParticlesController::CodePickup(SceneObject* parent) { PlayPickup(vfx_Activation, "GameVFXs/ActivationCode", parent); }

void ParticlesController::Repair(const std::shared_ptr<Material>& bodyMat) {
    // Glow uses the material without a check, so null has to be stopped here.
    if (bodyMat) StartRoutine(Glow(bodyMat));
}

// The material is taken by value: the routine pauses, and its own shared pointer keeps the
// material alive until it goes on.
Routine ParticlesController::Glow(std::shared_ptr<Material> material) {
    const auto glowTo = [this, material](Colour colour, float seconds) {
        TweenBetween(
            material->GetColour("_EmissionColor"), colour, seconds, [material](Colour shown) { material->SetColour("_EmissionColor", shown); }, this);
    };
    // If emission was off, the stored colour has not been showing. Black first, then the keyword,
    // lets the glow rise from nothing instead of flashing up.
    if (!material->HasKeyword("_EMISSION")) material->SetColour("_EmissionColor", Colour::Black());
    material->SetKeyword("_EMISSION", true);
    glowTo(repairEmission * 2, 0.8f);
    // Covers the rise of 0.8 s and holds the full glow for 0.2 s more. The fade then starts from
    // the colour shown at that time, and the keyword stays on with black.
    co_await Seconds(1);
    glowTo(Colour::Black(), 0.4f);
}

void ParticlesController::OpponentTeleportPickUp(SceneObject* parent) {
    if (!parent) return;
    // Both effects are made without a parent, so they stay where they are put while the car moves
    // on.
    if (!vfx_teleport) vfx_teleport = MakeEffect("GameVFXs/TeleportIn", nullptr, 0);
    if (!teleportExit) teleportExit = MakeEffect("GameVFXs/TeleportOut", nullptr, 0);
    const auto playAt = [](ParticleEffect* effect, Vector3 position, const Quaternion& rotation) {
        if (!effect) return;
        // The effect is child 0 of what was made, so it has a parent; moving that parent moves the
        // whole.
        effect->object.Parent()->transform.SetPose(position, rotation);
        Restart(*effect);
    };
    const Transform& car = parent->transform;
    // The offset is turned into the car's own directions, so the effect appears 5 along its z axis
    // and 1.1 up, whichever way it faces.
    playAt(vfx_teleport, car.Position() + car.ToWorldDirection({0, 1.1f, 5}), car.Rotation());
    if (const PowerupManager* powerups = PowerupManager::instance)
        playAt(teleportExit, powerups->teleportExitPosition + Vector3{0, 1.1f, 0}, Quaternion::FromEuler(powerups->teleportExitRotation + Vector3{0, 180, 0}));
}

// ---- start and finish ----

static std::string CelebrationKey(const std::string& moment) {
    const GameManager* game = GameManager::instance;
    if (!game || game->map_name == "CITY") return "GameVFXs/CelebrationPoppersCity" + moment;
    // Track numbers in the names start at 1: trackID 2 with moment "Start" gives
    // "GameVFXs/CelebrationPoppersDesertStart_Track_3". Without a GameManager the city's name is
    // used.
    return "GameVFXs/CelebrationPoppersDesert" + moment + "_Track_" + std::to_string(game->trackID + 1);
}

static void PlaceInCity(SceneObject* celebration, Vector3 position, const Quaternion& rotation) {
    const GameManager* game = GameManager::instance; // desert tracks have places of their own for it
    if (celebration && (!game || game->map_name == "CITY")) celebration->transform.SetPose(position, rotation);
}

void ParticlesController::Celebration(Vector3 position, const Quaternion& rotation) {
    vfx_popper = Make(CelebrationKey(""), nullptr);
    PlaceInCity(vfx_popper, position, rotation);
    // Missing children leave empty entries, which PlayPoppers passes over.
    for (size_t i = 0; i < vfx_Celebrations.size(); ++i) vfx_Celebrations[i] = EffectOfChild(vfx_popper, int(i));
    StartRoutine(PlayPoppers());
}

Routine ParticlesController::PlayPoppers() {
    // A negative curCount becomes 0 before the cast, as it would otherwise turn into a huge index
    // and skip the loop. From 0 the six poppers go off at about 0.3, 0.6 and so on to 1.8 s; from
    // 4 only the last two do.
    for (size_t i = size_t(std::max(curCount, 0)); i < vfx_Celebrations.size(); ++i) {
        co_await Seconds(0.3f);
        SetPlaying(vfx_Celebrations[i], true);
    }
}

void ParticlesController::StartCelebration(Vector3 position, const Quaternion& rotation) {
    // The object is not kept, and nothing here calls Play on it.
    PlaceInCity(Make(CelebrationKey("Start"), nullptr), position, rotation);
}

} // namespace zento
