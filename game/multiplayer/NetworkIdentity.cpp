#include "game/multiplayer/NetworkIdentity.h"

#include "game/vehicle/CarMaker.h"

namespace zento {

// ---- where it is ----

void NetworkIdentity::SetPlace(Vector3 position, Vector3 rotation) {
    _pos = steadyPos = position;
    _rot = rotation;
    heading = turning = _vel = _rotVel = {};
    smoothTime = 0;
}

// When nothing more is heard it comes to a stop, not to the other end of the track.
static constexpr float longestGuess = 0.35f; // s

Vector3 NetworkIdentity::ExpectedPosition(float sinceRecord) const { return steadyPos + heading * std::min(sinceRecord, longestGuess); }
Vector3 NetworkIdentity::ExpectedRotation(float sinceRecord) const { return _rot + turning * std::min(sinceRecord, longestGuess); }

// ---- seen through ----

void NetworkIdentity::SetToGhostModeShaders() {
    if (isInvisible) return;
    EndGhostMode();
    _rendMats.clear();
    _carMaker->GetGhostObjectsAndMat([this](Material& material, int) {
        _rendMats.push_back({material.shared_from_this(), material.GetColour("_BaseColor"), material.GetBlend()});
    });
}

void NetworkIdentity::StartGhostMode() {
    if (std::exchange(_ghostMode, true)) return;
    for (const GhostMaterial& part : _rendMats) {
        part.material->SetFloat("_ZWrite", 1); // the body still hides what is inside
        part.material->SetBlend(Material::Blend::Alpha);
    }
}

void NetworkIdentity::EndGhostMode() {
    if (!std::exchange(_ghostMode, false)) return;
    for (const GhostMaterial& part : _rendMats) {
        part.material->SetFloat("_ZWrite", 0);
        part.material->SetBlend(part.blend);
        part.material->SetColour("_BaseColor", part.colour);
    }
}

} // namespace zento
