#include "game/multiplayer/NetworkIdentity.h"

#include "engine/render/MeshView.h"
#include "game/vehicle/appearance/CarMaker.h"

#include <cmath>
#include <map>

namespace zento {

// ---- prediction ----

void NetworkIdentity::ResetToStandstill(Vector3 position, Vector3 rotation) {
    _pos = predictionStart = position;
    _rot = rotation;
    predictedVelocity = predictedTurnRate = {};
    _vel = _rotVel = {};
    smoothTime = 0;
}

// After a record, the car first drives straight on. If no new record arrives, it then follows the track and slows down.
static constexpr float straightDuration = 0.35f; // seconds
static constexpr float slowDownTime = 1;         // seconds until the speed has fallen to 37 %

// Returns how far the car has moved and turned since `straightDuration` has passed.
PerfectRacerScript::Movement NetworkIdentity::MovementAfterStraightPart(float secondsSinceRecord) const {
    // The time in which the car would have covered the same distance without slowing down.
    const float secondsAtFullSpeed = slowDownTime * (1 - std::exp((straightDuration - secondsSinceRecord) / slowDownTime));
    if (secondsAtFullSpeed <= 0) return {};
    const Vector3 straightMovement = predictedVelocity * secondsAtFullSpeed;
    const PerfectRacerScript* track = ScoreManager::instance ? ScoreManager::instance->racerScript.Get() : nullptr;
    if (!track) return {straightMovement};

    const Vector3 start = predictionStart + predictedVelocity * straightDuration;
    const PerfectRacerScript::Movement trackMovement = track->MovementAlongTrack(start, predictedVelocity.Length() * secondsAtFullSpeed);
    const bool isDrivingAlongTrack = Dot(trackMovement.trackOffset.Normalized(), predictedVelocity.Normalized()) > 0.7f;
    return isDrivingAlongTrack ? trackMovement : PerfectRacerScript::Movement{straightMovement};
}

Vector3 NetworkIdentity::PredictedPosition(float secondsSinceRecord) const {
    const float straightTime = std::min(secondsSinceRecord, straightDuration);
    return predictionStart + predictedVelocity * straightTime + MovementAfterStraightPart(secondsSinceRecord).trackOffset;
}
Vector3 NetworkIdentity::PredictedRotation(float secondsSinceRecord) const {
    const float straightTime = std::min(secondsSinceRecord, straightDuration);
    return _rot + predictedTurnRate * straightTime + Vector3{0, MovementAfterStraightPart(secondsSinceRecord).turn, 0};
}

// ---- brake lights ----

void NetworkIdentity::SwitchBrakeLight(bool isOn) {
    if (!tailLight || isBrakeLightOn == isOn) return;
    isBrakeLightOn = isOn;
    constexpr float brakeLightIntensity = 2.5f; // as a multiple of the tail light's
    tailLight->SetColour("_EmissionColor", tailLightColour * (isOn ? brakeLightIntensity : 1));
}

// ---- ghost mode ----

void NetworkIdentity::SetToGhostModeShaders() {
    if (isInvisible) return;
    EndGhostMode();
    SwitchBrakeLight(false);
    _rendMats.clear();
    std::map<const Material*, std::shared_ptr<Material>> ownMaterials; // by the material that each of them replaces
    const auto addMaterial = [&](const Material& replaced, const std::shared_ptr<Material>& material) {
        ownMaterials[&replaced] = material;
        _rendMats.push_back({material, material->GetColour("_BaseColor"), material->GetBlend()});
    };
    _carMaker->GetGhostObjectsAndMat([&](Material& material, int) { addMaterial(material, material.shared_from_this()); });

    // All cars share the materials of some parts, such as lamps and mirrors. Give this car its own copies. Otherwise, the other cars would fade, too.
    for (MeshView* view : _car->GetAllInChildren<MeshView>()) {
        if (WorldText* text = view->object.Get<WorldText>()) {
            text->SetOnOpaqueSurface(false); // in ghost mode, the number plate is transparent and would cover the text
            continue;
        }
        for (int i = 0; i < view->MaterialCount(); ++i) {
            const std::shared_ptr<const Material> material = view->CurrentMaterial(i);
            if (!material) continue;
            if (!ownMaterials.contains(material.get())) addMaterial(*material, material->Copy());
            view->SetMaterial(ownMaterials[material.get()], i);
            const bool isTailLight = &view->object == _carMaker->tailLightEmissionGO.Get();
            if (isTailLight) {
                tailLight = ownMaterials[material.get()];
                tailLightColour = tailLight->GetColour("_EmissionColor");
            }
        }
    }
}

void NetworkIdentity::StartGhostMode() {
    if (_ghostMode) return;
    _ghostMode = true;
    for (const GhostMaterial& part : _rendMats) {
        if (part.blend != Material::Blend::Opaque) continue;
        part.material->SetFloat("_ZWrite", 1); // the transparent body still hides the interior
        part.material->SetBlend(Material::Blend::Alpha);
    }
}

void NetworkIdentity::EndGhostMode() {
    if (!_ghostMode) return;
    _ghostMode = false;
    for (const GhostMaterial& part : _rendMats) {
        part.material->SetFloat("_ZWrite", 0);
        part.material->SetBlend(part.blend);
        part.SetAlpha(part.colour.a);
    }
}

} // namespace zento
