#pragma once
#include "game/vehicle/CarData.h"

#include <array>
#include <map>

namespace engine {
class ParticleEffect;
}

namespace zento {

class CarControlBase;

enum class TyreSmokeKind : uint8_t { drift = 0, brake = 1, burnOut = 2 };

// Creates and plays the particle effects of one vehicle. Each effect is created when it is first needed, and then used again and again. For race
// cars, GamePlayVFX decides when the effects are shown. For bots and traffic, their drivers decide.
//
// All positions and rotations are in world space. `parent` is the parent of a newly created effect. Where `status` is a parameter, true shows the
// effect and false ends it.
class ParticlesController : public Component {
public:
    using Pair = std::array<Ref<ParticleEffect>, 2>; // left wheel, right wheel

    Ref<CarControlBase> carcontrol; // null for bots and traffic
    Colour groundSmokeColor{80 / 255.0f, 86 / 255.0f, 83 / 255.0f, 0.7f};
    Colour roadSmokeColor{220 / 255.0f, 220 / 255.0f, 220 / 255.0f, 0.7f};
    Colour sandSmokeColor{173 / 255.0f, 141 / 255.0f, 108 / 255.0f, 0.9f};
    Colour repairEmission{0x6D / 255.0f, 0xFA / 255.0f, 0x4A / 255.0f, 1}; // glow of the car's body during a repair
    float driftCheckTimer = 0; // seconds since the end of the last drift; the road flames burn a little longer than the drift
    int curCount = 0;          // index of the first popper that a celebration plays

    // ---- the effects; each is null until it is first needed ----
    Ref<ParticleEffect> vfxgraph_ObstacleCrash, vfxfraph_crashInContact;
    Ref<ParticleEffect> vfx_Landing, vfx_CL_CarParts, vfx_CL_Smoke, vfx_CL_Sparks;
    Ref<ParticleEffect> vfx_ArrowCrash, vfx_DustParticles, vfx_SpeedLines, vfx_speedSmoke;
    Ref<ParticleEffect> vfx_Booster, vfx_BoosterChild, vfx_Dragger, vfx_Ramp;
    Ref<ParticleEffect> vfx_Recharge, vfx_Repair, vfx_UT, vfx_QP, vfx_Activation, vfx_teleport;
    Ref<SceneObject> vfx_NitrousMin_transform, vfx_NitrousMax_transform;
    Ref<ParticleEffect> vfx_nitrousMinExtras, vfx_nitrousMaxExtras;
    Pair vfx_TyreSmokeFront, vfx_TyreSmokeBack, vfx_Burnout, vfx_BrakeSmoke, vfx_sandSmoke1, vfx_sandSmoke2;
    Ref<ParticleEffect> vfx_CarTrails; // created by CarMaker
    Ref<SceneObject> vfx_popper;       // parent of the poppers of the last celebration
    std::array<Ref<ParticleEffect>, 6> vfx_Celebrations;

    // ---- crashes and landings ----
    void ObstacleCrash(SceneObject* parent, Vector3 position, const Quaternion& rotation);
    void CrashInContact(SceneObject* parent, Vector3 position, const Quaternion& rotation, bool inContact); // shows sparks while `inContact` is true
    void ArrowCrash(SceneObject* parent, Vector3 position, const Quaternion& rotation);
    void Landing(SceneObject* parent, Vector3 position, float intensity, FloorType floor); // intensity: duration of the jump in seconds

    // ---- tyres ----
    void InstantiateTyreSmoke(SceneObject* parent, const std::array<Vector3, 2>& frontTyres, const std::array<Vector3, 2>& backTyres);
    // Call this in each physics step. An intensity of 0 ends the smoke. `carCurrentSpeedFactor` is the speed as a share of the top speed.
    void TyreSmoke(FloorType floor, float intensity, float carCurrentSpeedFactor, TyreSmokeKind smokeType);
    void SandSmoke(FloorType floor, bool status);
    void BurnOut(bool status);
    void TyreSmokeBrake(bool status);
    // Call this in each physics step. An intensity of 0 ends the flames after a short delay. Also informs the other players.
    void RoadFlames(const std::vector<Ref<ParticleEffect>>& wheelSmoke, const std::vector<Ref<ParticleEffect>>& wheelFlame, float intensity);
    void RoadFlamesOpponent(const std::vector<Ref<ParticleEffect>>& wheelSmoke, const std::vector<Ref<ParticleEffect>>& wheelFlame, bool isActive);
    void RoadFlameDirection(ParticleEffect* wheelFlame, float intensity, int i); // i: index of the wheel

    // ---- speed ----
    void InstantiateCarTrails(int carId, ParticleEffect* carTrails);
    void CarTrails(bool status);
    void DustParticles(FloorType floor, SceneObject* parent, float percent, bool status); // percent: share of the top speed, from 0 to 1
    void SpeedLines(SceneObject* parent, float percent, bool status);                     // percent: the speed in km/h
    // In Boost and AirBorne, `carSpeed` is a share of the top speed, from 0 to 1.
    void Boost(SceneObject* parent, int carName, float carSpeed, bool status);
    void AirBorne(SceneObject* parent, int carName, bool status, float carSpeed);
    void Drag(SceneObject* parent, int carName);
    void NitrousMin(SceneObject* parent, int carName, bool status);
    void NitrousMax(SceneObject* parent, int carName, bool status);

    // ---- pickups ----
    void Recharge(SceneObject* parent, int carName, Colour colour);
    void RepairPickup(SceneObject* parent);
    void Repair(const std::shared_ptr<Material>& bodyMat); // makes the car's body glow for a moment
    void UTPickup(SceneObject* parent);
    void QPPickup(SceneObject* parent);
    void CodePickup(SceneObject* parent);
    void OpponentTeleportPickUp(SceneObject* parent);

    // ---- start and finish ----
    void Celebration(Vector3 position, const Quaternion& rotation);
    void StartCelebration(Vector3 position, const Quaternion& rotation);

private:
    // Each of these three functions creates an effect from its template. The key is the template's path below effects/, without ".json". The
    // functions return null if the template is missing or broken.
    SceneObject* CreateEffectObject(const std::string& key, SceneObject* parent);
    ParticleEffect* CreateEffect(const std::string& key, SceneObject* parent);
    ParticleEffect* CreateEffectOfFirstChild(const std::string& key, SceneObject* parent); // returns the effect of the template's first child

    void CreateLandingEffect(SceneObject* parent);
    const Colour* SmokeColour(FloorType floor) const; // returns null if the floor causes no smoke
    void UpdateDriftSmoke(ParticleEffect* smoke, const Colour& colour, float alpha, float speedFactor, float steering) const;
    void ShowRoadFlames(const std::vector<Ref<ParticleEffect>>& wheelSmoke, float intensity);
    void EndRoadFlamesAfterDelay(const std::vector<Ref<ParticleEffect>>& wheelSmoke);
    SceneObject* CreateNitrous(const std::string& key, SceneObject* parent);
    void PlayPickup(Ref<ParticleEffect>& effect, const std::string& key, SceneObject* parent); // creates the effect if it is still null
    float Steering() const;                                                                    // -1 (left) to 1 (right)
    bool HasFlamesAccessory() const;
    Routine GlowOnce(std::shared_ptr<Material> material);
    void FadeGlow(const std::shared_ptr<Material>& material, Colour targetColour, float seconds);
    Routine PlayPoppers();

    std::map<std::string, std::shared_ptr<const Template>> templates; // by key; null if the template is missing or broken
    Ref<ParticleEffect> teleportExit;
    bool hasFlames = false; // a car with the flames accessory shows road flames instead of drift smoke
};

} // namespace zento
