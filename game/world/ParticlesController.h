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

// The particles of one vehicle. Each effect is made from its template when it is first needed, and kept.
// Pairs are left, then right. Positions are in the world; `parent` is what a new effect hangs on.
class ParticlesController : public Component {
public:
    using Pair = std::array<Ref<ParticleEffect>, 2>;

    Ref<CarControlBase> carcontrol; // none on traffic and bots
    Colour groundSmokeColor{80 / 255.0f, 86 / 255.0f, 83 / 255.0f, 0.7f};
    Colour roadSmokeColor{220 / 255.0f, 220 / 255.0f, 220 / 255.0f, 0.7f};
    Colour sandSmokeColor{173 / 255.0f, 141 / 255.0f, 108 / 255.0f, 0.9f};
    Colour repairEmission{0x6D / 255.0f, 0xFA / 255.0f, 0x4A / 255.0f, 1}; // glow of a body that is being repaired
    float driftCheckTimer = 0;                                             // s since the end of the drift, until the road flames go out
    int curCount = 0;                                                      // popper that a celebration begins with

    Ref<ParticleEffect> vfxgraph_ObstacleCrash, vfxfraph_crashInContact;
    Ref<ParticleEffect> vfx_Landing, vfx_CL_CarParts, vfx_CL_Smoke, vfx_CL_Sparks;
    Ref<ParticleEffect> vfx_ArrowCrash, vfx_DustParticles, vfx_SpeedLines, vfx_speedSmoke;
    Ref<ParticleEffect> vfx_Booster, vfx_BoosterChild, vfx_Dragger, vfx_Ramp;
    Ref<ParticleEffect> vfx_Recharge, vfx_Repair, vfx_UT, vfx_QP, vfx_Activation, vfx_teleport;
    Ref<SceneObject> vfx_NitrousMin_transform, vfx_NitrousMax_transform;
    Ref<ParticleEffect> vfx_nitrousMinExtras, vfx_nitrousMaxExtras;
    Pair vfx_TyreSmokeFront, vfx_TyreSmokeBack, vfx_Burnout, vfx_BrakeSmoke, vfx_sandSmoke1, vfx_sandSmoke2;
    Ref<ParticleEffect> vfx_CarTrails; // the car builder's
    Ref<SceneObject> vfx_popper;
    std::array<Ref<ParticleEffect>, 6> vfx_Celebrations;

    // ---- crashes and landings ----
    void ObstacleCrash(SceneObject* parent, Vector3 position, const Quaternion& rotation);
    void CrashInContact(SceneObject* parent, Vector3 position, const Quaternion& rotation, bool inContact);
    void ArrowCrash(SceneObject* parent, Vector3 position, const Quaternion& rotation);
    void Landing(SceneObject* parent, Vector3 position, float intensity, FloorType floor);

    // ---- tyres ----
    void InstantiateTyreSmoke(SceneObject* parent, const std::array<Vector3, 2>& frontTyres, const std::array<Vector3, 2>& backTyres);
    // In every physics step. `intensity` 0: none; `carCurrentSpeedFactor`: share of the top speed.
    void TyreSmoke(FloorType floor, float intensity, float carCurrentSpeedFactor, TyreSmokeKind smokeType);
    void SandSmoke(FloorType floor, bool status);
    void BurnOut(bool status);
    void TyreSmokeBrake(bool status);
    void RoadFlames(const std::vector<Ref<ParticleEffect>>& wheelSmoke, const std::vector<Ref<ParticleEffect>>& wheelFlame, float intensity);
    void RoadFlamesOpponent(const std::vector<Ref<ParticleEffect>>& wheelSmoke, const std::vector<Ref<ParticleEffect>>& wheelFlame, bool isActive);
    void RoadFlameDirection(ParticleEffect* wheelFlame, float intensity, int i);

    // ---- speed ----
    void InstantiateCarTrails(int carId, ParticleEffect* carTrails);
    void CarTrails(bool status);
    void DustParticles(FloorType floor, SceneObject* parent, float percent, bool status);
    void SpeedLines(SceneObject* parent, float percent, bool status);
    void Boost(SceneObject* parent, int carName, float carSpeed, bool status); // speeds as shares of the top speed
    void Drag(SceneObject* parent, int carName);
    void AirBorne(SceneObject* parent, int carName, bool status, float carSpeed);
    void NitrousMin(SceneObject* parent, int carName, bool status);
    void NitrousMax(SceneObject* parent, int carName, bool status);

    // ---- pickups ----
    void Recharge(SceneObject* parent, int carName, Colour colour);
    void RepairPickup(SceneObject* parent);
    void Repair(const std::shared_ptr<Material>& bodyMat);
    void UTPickup(SceneObject* parent);
    void QPPickup(SceneObject* parent);
    void CodePickup(SceneObject* parent);
    void OpponentTeleportPickUp(SceneObject* parent);

    // ---- start and finish ----
    void Celebration(Vector3 position, const Quaternion& rotation);
    void StartCelebration(Vector3 position, const Quaternion& rotation);

private:
    SceneObject* Make(const std::string& key, SceneObject* parent);
    Ref<ParticleEffect> MakeEffect(const std::string& key, SceneObject* parent, int child = -1);
    void PlayPickup(Ref<ParticleEffect>& effect, const std::string& key, SceneObject* parent);
    void Nitrous(Ref<SceneObject>& whole, Ref<ParticleEffect>& part, const std::string& key, SceneObject* parent, int carName, bool status);
    void DriftSmoke(ParticleEffect* smoke, const Colour& colour, float alpha, float speedFactor, float steering) const;
    float Steering() const;
    bool HasFlames() const;
    Routine Glow(std::shared_ptr<Material> material);
    Routine PlayPoppers();

    std::map<std::string, std::shared_ptr<const Template>> templates; // none: missing or broken, which has been told
    Ref<ParticleEffect> teleportExit;
    bool hasFlames = false; // they take the place of drift smoke
};

} // namespace zento
