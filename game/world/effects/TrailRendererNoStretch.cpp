/*
 * Does nothing until the mesh and its material exist, then applies the texture mode and the scale
 * in each frame, so later changes to the fields take effect.
 */
#include "game/world/effects/TrailRendererNoStretch.h"

namespace zento {

static const RegisterComponent<TrailRendererNoStretch> trailRendererNoStretch("TrailRendererNoStretch");

void TrailRendererNoStretch::Frame() {
    DynamicMesh* mesh = tr ? object.Get<DynamicMesh>() : nullptr;
    if (!mesh || !mesh->material) return;
    tr->textureMode = textureMode;
    // Copied only once; scaling a shared material would change it for its other users too.
    if (!material) {
        material = mesh->material->Copy();
        mesh->material = Asset<Material>(material);
    }
    material->SetTextureScale({1, tileAmount}); // the vertical axis of the texture runs along the trail
}

void TrailRendererNoStretch::Describe(Fields& fields) {
    Component::Describe(fields);
    fields("textureMode", textureMode)("tileAmount", tileAmount);
}

} // namespace zento
