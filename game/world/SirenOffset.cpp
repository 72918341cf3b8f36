#include "game/world/SirenOffset.h"

#include "engine/render/MeshView.h"

namespace zento {

static const RegisterComponent<SirenOffset> sirenOffset("SirenOffset");

Routine SirenOffset::Flash() {
    const MeshView* view = object.Get<MeshView>();
    if (!view) co_return;
    // Not a copy: all sirens flash as one.
    const auto material = std::const_pointer_cast<Material>(view->SharedMaterial());
    while (material) {
        material->SetTextureOffset({offsetX, 0});
        offsetX += 0.5f;
        co_await Seconds(0.25f);
        if (offsetX == 1) offsetX = 0;
    }
}

} // namespace zento
