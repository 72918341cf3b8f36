#include "game/multiplayer/NetworkIdentity.h"

#include "engine/render/MeshView.h"
#include "game/vehicle/CarMaker.h"

#include <map>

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
    std::map<const Material*, std::shared_ptr<Material>> own; // in place of which
    const auto add = [&](const Material& instead, const std::shared_ptr<Material>& material) {
        own[&instead] = material;
        _rendMats.push_back({material, material->GetColour("_BaseColor"), material->GetBlend()});
    };
    _carMaker->GetGhostObjectsAndMat([&](Material& material, int) { add(material, material.shared_from_this()); });
    // Lamps, mirrors and the like look the same on all cars, which share their materials.
    for (MeshView* view : _car->GetAllInChildren<MeshView>()) {
        if (view->object.Get<WorldText>()) continue;
        for (int i = 0; i < view->MaterialCount(); ++i) {
            const std::shared_ptr<const Material> shared = view->SharedMaterial(i);
            if (!shared) continue;
            if (!own.contains(shared.get())) add(*shared, shared->Copy());
            view->SetMaterial(own[shared.get()], i);
        }
    }
}

void NetworkIdentity::StartGhostMode() {
    if (std::exchange(_ghostMode, true)) return;
    for (const GhostMaterial& part : _rendMats) {
        if (part.blend != Material::Blend::Opaque) continue;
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
