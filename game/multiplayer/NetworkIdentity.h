#pragma once
#include "engine/ui/WorldText.h"
#include "game/combat/BaseWeaponHandler.h"
#include "game/combat/HealthBarHandler.h"
#include "game/race/ScoreManager.h"
#include "game/vehicle/CarControlBase.h"

namespace zento {

class CarMaker;
class Skidmarks;

// One racer in a multiplayer race: the car and, for an opponent, how it moves between the position records that the client receives.
struct NetworkIdentity {
    static constexpr float OPP_CAR_MOVEMENT_DELAY_FACTOR = 1.4f;

    // ---- the car ----
    std::string pid; // player id
    std::shared_ptr<CarMaker> _carMaker;
    Ref<SceneObject> _car;
    Ref<BaseWeaponHandler> baseWeaponHandler;
    Ref<HealthBarHandler> healthBarHandler;
    Ref<SceneObject> shieldGO;
    bool canEnableWeaponHandler = false; // there is a `baseWeaponHandler`, and it is still disabled

    // ---- opponents only ----
    Ref<CarControlBase> _carControlBase;
    Ref<Skidmarks> skidMarks;
    Ref<SceneObject> _nameTransform; // name plate above the car
    Ref<WorldText> _rank3DText;      // the racer's rank on the name plate
    WheelReferences _wheelReferences;
    std::vector<WheelComponent> _wheelComponents;
    float wheelCircumference = 2.2f; // m

    // ---- the latest position record ----
    Vector3 _pos, _rot;       // m, degrees
    double startTime = 0;     // real time when the record arrived; 0: the next record places the car at once instead of moving it there
    float _actualSpeed = 0;   // km/h
    Vector3 heading, turning; // velocity in m/s and rotation in degrees per second, used to predict the movement until the next record
    Vector3 steadyPos;        // `_pos`, corrected for records that arrived early or late

    void SetPlace(Vector3 position, Vector3 rotation); // also stops all movement
    Vector3 ExpectedPosition(float sinceRecord) const;
    Vector3 ExpectedRotation(float sinceRecord) const;
    PerfectRacerScript::Movement MovementAfter(float sinceRecord) const;

    // ---- smooth movement to the predicted position ----
    Vector3 _vel, _rotVel;
    float smoothTime = 0; // s
    float opponentCarMovementSyncExtraDelayFactor = OPP_CAR_MOVEMENT_DELAY_FACTOR;
    float driftIntensity = 0, targetSteer = 0;

    // ---- ghost mode: the car is transparent while it is close to the local car ----
    struct GhostMaterial {
        std::shared_ptr<Material> material;
        Colour colour;
        Material::Blend blend;
        // Keeps the material's current colour instead of `colour`, since the paint may have changed.
        void SetAlpha(float alpha) const { material->SetColour("_BaseColor", material->GetColour("_BaseColor").WithAlpha(alpha)); }
    };
    std::vector<GhostMaterial> _rendMats;
    bool _ghostMode = false;
    void SetToGhostModeShaders(); // prepares the materials; call this when the car is complete
    void StartGhostMode();
    void EndGhostMode();
    bool isInvisible = false; // has the invisibility accessory, which has its own fading effect
};

} // namespace zento
