#include "game/world/effects/SirenOffset.h"

#include "engine/render/MeshView.h"

#include <cmath>

namespace zento {

static const RegisterComponent<SirenOffset> sirenOffset("SirenOffset");

Routine SirenOffset::Flash() {
    const MeshView* view = object.Get<MeshView>();
    if (!view) co_return;
    // All police cars share this material, so each of them must set the same offset. The offset therefore only depends on the game time.
    const auto material = std::const_pointer_cast<Material>(view->CurrentMaterial());
    constexpr float flashDuration = 0.25f; // seconds
    while (material) {
        const bool showsFirstHalf = std::fmod(Time::Now(), 2 * flashDuration) < flashDuration;
        offsetX = showsFirstHalf ? 0 : 0.5f;
        material->SetTextureOffset({offsetX, 0});
        co_await Seconds(flashDuration);
    }
}

} // namespace zento
