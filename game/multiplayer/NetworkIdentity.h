#pragma once
#include "engine/ui/WorldText.h"
#include "game/combat/BaseWeaponHandler.h"
#include "game/combat/HealthBarHandler.h"
#include "game/race/ScoreManager.h"
#include "game/vehicle/CarControlBase.h"

namespace zento {

class CarMaker;
class Skidmarks;

// A racer of a race against others, as this client has them: the car and, for an opponent, what was last heard of it.
struct NetworkIdentity {
    static constexpr float OPP_CAR_MOVEMENT_DELAY_FACTOR = 1.4f;

    // ---- the car ----
    std::string pid; // of the player
    std::shared_ptr<CarMaker> _carMaker;
    Ref<SceneObject> _car;
    Ref<BaseWeaponHandler> baseWeaponHandler;
    Ref<HealthBarHandler> healthBarHandler;
    Ref<SceneObject> shieldGO;
    bool canEnableWeaponHandler = false; // it has one that is still off

    // ---- only of opponents ----
    Ref<CarControlBase> _carControlBase;
    Ref<Skidmarks> skidMarks;
    Ref<SceneObject> _nameTransform; // over the car
    Ref<WorldText> _rank3DText;      // its place, there
    WheelReferences _wheelReferences;
    std::vector<WheelComponent> _wheelComponents;
    float wheelCircumference = 2.2f; // m

    // ---- where it was last said to be ----
    Vector3 _pos, _rot;       // m, degrees
    double startTime = 0;     // when, in real time; 0: the next record puts the car there at once
    float _actualSpeed = 0;   // km/h
    Vector3 heading, turning; // where it goes, m/s and degrees a second: it is taken to go on like that until the next record
    Vector3 steadyPos;        // `_pos` where it would be, had every record taken equally long

    void SetPlace(Vector3 position, Vector3 rotation); // and standing there
    Vector3 ExpectedPosition(float sinceRecord) const;
    Vector3 ExpectedRotation(float sinceRecord) const;
    PerfectRacerScript::Course CourseAfter(float sinceRecord) const;

    // ---- how the car gets there ----
    Vector3 _vel, _rotVel;
    float smoothTime = 0; // s
    float opponentCarMovementSyncExtraDelayFactor = OPP_CAR_MOVEMENT_DELAY_FACTOR;
    float driftIntensity = 0, targetSteer = 0;

    // ---- seen through while it is close to the local car ----
    struct GhostMaterial {
        std::shared_ptr<Material> material;
        Colour colour;
        Material::Blend blend;
        void SetAlpha(float alpha) const { material->SetColour("_BaseColor", material->GetColour("_BaseColor").WithAlpha(alpha)); } // paint may change meanwhile
    };
    std::vector<GhostMaterial> _rendMats;
    bool _ghostMode = false;
    void SetToGhostModeShaders(); // to be called once the car is complete
    void StartGhostMode();
    void EndGhostMode();
    bool isInvisible = false; // has that accessory, and its own way to fade
};

} // namespace zento
