#include "game/world/SirenOffset.h"

#include "engine/render/MeshView.h"

#include <cmath>

namespace zento {

static const RegisterComponent<SirenOffset> sirenOffset("SirenOffset");

Routine SirenOffset::Flash() {
    const MeshView* view = object.Get<MeshView>();
    if (!view) co_return;
    // Not a copy: all sirens flash as one, by the same clock.
    const auto material = std::const_pointer_cast<Material>(view->CurrentMaterial());
    constexpr float shown = 0.25f; // s
    while (material) {
        offsetX = std::fmod(Time::Now(), 2 * shown) < shown ? 0 : 0.5f;
        material->SetTextureOffset({offsetX, 0});
        co_await Seconds(shown);
    }
}

} // namespace zento
