#pragma once
#include "engine/ui/WorldText.h"
#include "game/combat/BaseWeaponHandler.h"
#include "game/combat/HealthBarHandler.h"
#include "game/multiplayer/OpponentPrediction.h"
#include "game/vehicle/CarControlBase.h"

namespace zento {

class CarMaker;
class Skidmarks;

// One racer's car in a multiplayer race.
//
// An opponent's client sends a position record about seven times a second. OpponentPrediction moves the opponent's car to where it probably is now.
struct NetworkIdentity {
    static constexpr float OPP_CAR_MOVEMENT_DELAY_FACTOR = 1.4f; // usual value of `opponentCarMovementSyncExtraDelayFactor`

    // ---- the car ----
    std::string pid; // player ID
    std::shared_ptr<CarMaker> _carMaker;
    Ref<SceneObject> _car;
    Ref<BaseWeaponHandler> baseWeaponHandler;
    Ref<HealthBarHandler> healthBarHandler;
    Ref<SceneObject> shieldGO;
    bool canEnableWeaponHandler = false; // true if there is a `baseWeaponHandler` that has not been enabled yet

    // ---- only for opponents: parts of the car ----
    Ref<CarControlBase> _carControlBase;
    Ref<Skidmarks> skidMarks;
    Ref<SceneObject> _nameTransform; // name plate above the car
    Ref<WorldText> _rank3DText;      // the racer's rank on the name plate
    WheelReferences _wheelReferences;
    std::vector<WheelComponent> _wheelComponents;
    float wheelCircumference = 2.2f; // metres

    // ---- the latest position record ----
    Vector3 _pos, _rot;     // metres, degrees
    double startTime = 0;   // real time when the record arrived; 0: the next record places the car at once instead of moving it there
    float _actualSpeed = 0; // km/h

    void ResetToStandstill(Vector3 position, Vector3 rotation); // treats this pose as the latest record, and predicts no movement

    // ---- the shown car ----
    OpponentPrediction prediction;
    Vector3 _vel, _rotVel;                                                         // m/s, degrees per second
    float smoothTime = 0;                                                          // seconds in which the car corrects most of a wrong prediction
    float opponentCarMovementSyncExtraDelayFactor = OPP_CAR_MOVEMENT_DELAY_FACTOR; // `smoothTime` as a multiple of the time between two records
    float driftIntensity = 0;                                                      // 0: not drifting
    float targetSteer = 0;                                                         // -1 to 1

    // ---- brake lights ----
    std::shared_ptr<Material> tailLight; // only this car uses this material; null if the car has no tail lights, or is invisible
    Colour tailLightColour;              // while the car doesn't brake
    bool isBrakeLightOn = false;
    void SwitchBrakeLight(bool isOn);

    // ---- ghost mode: the car is transparent while it is close to the car that the camera follows ----
    struct GhostMaterial {
        std::shared_ptr<Material> material;
        Colour colour;         // original colour
        Material::Blend blend; // original blend mode
        // Only changes the alpha, since the paint may have another colour than `colour` by now.
        void SetAlpha(float alpha) const { material->SetColour("_BaseColor", material->GetColour("_BaseColor").WithAlpha(alpha)); }
    };
    std::vector<GhostMaterial> _rendMats;
    bool _ghostMode = false;
    void SetToGhostModeShaders(); // prepares the materials; call this when the car is complete
    void StartGhostMode();
    void EndGhostMode();
    bool isInvisible = false; // true if the car has the invisibility accessory; it has an effect of its own instead of the ghost mode
};

} // namespace zento
