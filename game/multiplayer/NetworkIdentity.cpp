#include "game/multiplayer/NetworkIdentity.h"

#include "engine/render/MeshView.h"
#include "game/vehicle/appearance/CarMaker.h"

#include <map>

namespace zento {

void NetworkIdentity::ResetToStandstill(Vector3 position, Vector3 rotation) {
    _pos = position;
    _rot = rotation;
    _vel = _rotVel = {};
    smoothTime = 0;
    prediction.Restart({.position = position, .rotation = rotation});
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
