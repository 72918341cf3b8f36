#include "game/multiplayer/NetworkIdentity.h"

#include "engine/physics/Physics.h"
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
    predictedAcceleration = 0;
    heightAboveGround.reset();
    wallAhead.reset();
    _vel = _rotVel = {};
    smoothTime = 0;
}

// After a record, the car first keeps its turn rate and its acceleration. If no new record arrives, it then follows the track and slows down.
static constexpr float firstPartDuration = 0.35f; // seconds
static constexpr float slowDownTime = 1;          // seconds until the speed has fallen to 37 %

// Returns how far the car has moved `seconds` after the record was sent. The maximum is `firstPartDuration`.
Vector3 NetworkIdentity::MovementInFirstPart(float seconds) const {
    const float speed = predictedVelocity.Length(); // m/s
    const bool isBraking = predictedAcceleration < 0;
    const float drivingTime = isBraking ? std::min(seconds, speed / -predictedAcceleration) : seconds; // until the car has stopped
    const float distance = speed * drivingTime + predictedAcceleration * drivingTime * drivingTime / 2;
    const Quaternion averageTurn = Quaternion::FromEuler(0, predictedCourseRate * seconds / 2, 0);
    return averageTurn * predictedVelocity.Normalized() * distance;
}

// Returns how far the car has moved and turned since the end of the first part.
PerfectRacerScript::Movement NetworkIdentity::MovementAfterFirstPart(float seconds) const {
    // The time in which the car would have covered the same distance without slowing down.
    const float secondsAtFullSpeed = slowDownTime * (1 - std::exp((firstPartDuration - seconds) / slowDownTime));
    if (secondsAtFullSpeed <= 0) return {};
    const Vector3 straightMovement = predictedVelocity * secondsAtFullSpeed;
    const PerfectRacerScript* track = ScoreManager::instance ? ScoreManager::instance->racerScript.Get() : nullptr;
    if (!track) return {straightMovement};

    const Vector3 start = predictionStart + MovementInFirstPart(firstPartDuration);
    const PerfectRacerScript::Movement trackMovement = track->MovementAlongTrack(start, predictedVelocity.Length() * secondsAtFullSpeed);
    const bool isDrivingAlongTrack = Dot(trackMovement.trackOffset.Normalized(), predictedVelocity.Normalized()) > 0.7f;
    return isDrivingAlongTrack ? trackMovement : PerfectRacerScript::Movement{straightMovement};
}

std::optional<float> NetworkIdentity::FindGroundHeight(Vector3 position) {
    constexpr float maxDistance = 1; // metres above or below the position
    const Vector3 start = position + Vector3{0, maxDistance, 0};
    const std::optional<CastHit> ground = Physics::RayCast(start, Vector3::Up() * -1, 2 * maxDistance, LayerMaskOf({"Default"}));
    const bool isLooseObject = ground && ground->collider->object.tag.empty(); // such as a cone, which the car knocks over
    return ground && !isLooseObject ? std::optional(ground->point.y) : std::nullopt;
}

void NetworkIdentity::FindWallAhead() {
    constexpr float rayHeight = 0.6f;     // metres above the road
    constexpr float halfCarLength = 2.2f; // metres
    wallAhead.reset();
    const Vector3 movement = MovementInFirstPart(firstPartDuration);
    if (movement == Vector3()) return;
    const Vector3 start = _pos + Vector3{0, rayHeight, 0};
    const auto hit = Physics::RayCast(start, movement.Normalized(), movement.Length() + halfCarLength, LayerMaskOf({"WallCollider"}));
    if (hit) wallAhead = Wall{.point = hit->point, .normal = hit->normal};
}

Vector3 NetworkIdentity::KeepInFrontOfWall(Vector3 position) const {
    if (!wallAhead) return position;
    constexpr float minDistance = 2.7f; // metres between the wall and the middle of the car
    const auto distanceOf = [&](Vector3 point) { return Dot(point - wallAhead->point, wallAhead->normal); };
    const float allowedDistance = std::min(minDistance, distanceOf(_pos));
    return position + wallAhead->normal * std::max(allowedDistance - distanceOf(position), 0.0f);
}

Vector3 NetworkIdentity::PredictedPosition(float secondsSinceRecord) const {
    const float seconds = secondsSinceRecord + recordAge;
    const Vector3 firstMovement = MovementInFirstPart(std::min(seconds, firstPartDuration));
    Vector3 position = KeepInFrontOfWall(predictionStart + firstMovement + MovementAfterFirstPart(seconds).trackOffset);
    const std::optional<float> groundHeight = heightAboveGround ? FindGroundHeight(position) : std::nullopt;
    if (groundHeight) position.y = *groundHeight + *heightAboveGround;
    return position;
}
Vector3 NetworkIdentity::PredictedRotation(float secondsSinceRecord) const {
    const float seconds = secondsSinceRecord + recordAge;
    return _rot + predictedTurnRate * std::min(seconds, firstPartDuration) + Vector3{0, MovementAfterFirstPart(seconds).turn, 0};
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
