/*
 * Moves the texture of the object's own material by half a length per second. The beam is looked
 * up once on creation, and each frame then does the parts for which a material or a beam was
 * found.
 */
#include "game/world/props/TextureScroller.h"

#include "engine/render/MeshView.h"
#include "engine/time/Time.h"
#include "game/core/GameManager.h"

namespace zento {

static const RegisterComponent<ArrowMovements> arrowMovements("ArrowMovements");
static const RegisterComponent<EVTrackTrailEffect> evTrackTrailEffect("EVTrackTrailEffect");

void TextureScroller::Created() {
    if (const MeshView* view = object.Get<MeshView>()) material = std::const_pointer_cast<Material>(view->CurrentMaterial());
    if (!GameManager::instance || GameManager::instance->base_map != "CITY_NIGHT") return;
    lightThrough = World::Find("Light House Light");
    canRotate = bool(lightThrough);
}

void TextureScroller::Frame() {
    constexpr float scrollSpeed = 0.5f; // texture lengths per second
    constexpr float beamSpeed = 2;      // degrees per second
    if (material) material->SetTextureOffset({offsetX, 0});
    offsetX -= scrollSpeed * Time::Delta();
    // The turns of all scrollers add up: with three of them, the beam turns by 3 * 2 = 6 degrees
    // per second.
    if (canRotate && lightThrough) lightThrough->transform.Rotate({0, beamSpeed * Time::Delta(), 0});
}

} // namespace zento
