#include "game/multiplayer/NetworkIdentity.h"

#include "engine/render/MeshView.h"
#include "game/vehicle/CarMaker.h"

#include <cmath>
#include <map>

namespace zento {

// ---- position ----

void NetworkIdentity::SetPlace(Vector3 position, Vector3 rotation) {
    _pos = steadyPos = position;
    _rot = rotation;
    heading = turning = _vel = _rotVel = {};
    smoothTime = 0;
}

// After a record, the car is first assumed to drive straight on. If no new record arrives, it then follows the track and slows down.
static constexpr float straightOn = 0.35f, slowingDown = 1; // s

PerfectRacerScript::Movement NetworkIdentity::MovementAfter(float sinceRecord) const {
    const PerfectRacerScript* track = ScoreManager::instance ? ScoreManager::instance->racerScript.Get() : nullptr;
    const float seconds = slowingDown * (1 - std::exp((straightOn - sinceRecord) / slowingDown));
    if (seconds <= 0) return {};
    const auto course = track ? track->MovementAlongTrack(steadyPos + heading * straightOn, heading.Length() * seconds) : PerfectRacerScript::Movement{};
    const bool followsTrack = Dot(course.trackOffset.Normalized(), heading.Normalized()) > 0.7f;
    return followsTrack ? course : PerfectRacerScript::Movement{heading * seconds};
}

Vector3 NetworkIdentity::ExpectedPosition(float sinceRecord) const {
    return steadyPos + heading * std::min(sinceRecord, straightOn) + MovementAfter(sinceRecord).trackOffset;
}
Vector3 NetworkIdentity::ExpectedRotation(float sinceRecord) const {
    return _rot + turning * std::min(sinceRecord, straightOn) + Vector3{0, MovementAfter(sinceRecord).turn, 0};
}

// ---- ghost mode ----

void NetworkIdentity::SetToGhostModeShaders() {
    if (isInvisible) return;
    EndGhostMode();
    _rendMats.clear();
    std::map<const Material*, std::shared_ptr<Material>> own; // the car's own materials, by the material that each one replaces
    const auto add = [&](const Material& instead, const std::shared_ptr<Material>& material) {
        own[&instead] = material;
        _rendMats.push_back({material, material->GetColour("_BaseColor"), material->GetBlend()});
    };
    _carMaker->GetGhostObjectsAndMat([&](Material& material, int) { add(material, material.shared_from_this()); });
    // All cars share the materials of lamps, mirrors and the like. This car needs its own copies, so that the others don't fade with it.
    for (MeshView* view : _car->GetAllInChildren<MeshView>()) {
        if (view->object.Get<WorldText>()) continue;
        for (int i = 0; i < view->MaterialCount(); ++i) {
            const std::shared_ptr<const Material> shared = view->CurrentMaterial(i);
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
        part.material->SetFloat("_ZWrite", 1); // the transparent body still hides the interior
        part.material->SetBlend(Material::Blend::Alpha);
    }
}

void NetworkIdentity::EndGhostMode() {
    if (!std::exchange(_ghostMode, false)) return;
    for (const GhostMaterial& part : _rendMats) {
        part.material->SetFloat("_ZWrite", 0);
        part.material->SetBlend(part.blend);
        part.SetAlpha(part.colour.a);
    }
}

} // namespace zento
