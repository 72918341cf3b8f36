#include "game/vehicle/appearance/LEDStripsOffseter.h"

#include "engine/render/MeshView.h"
#include "engine/time/Time.h"

namespace zento {

static const RegisterComponent<LEDStripsOffseter> ledStripsOffseter("LEDStripsOffseter");

void LEDStripsOffseter::Frame() {
    const MeshView* strip = object.Get<MeshView>();
    // Get the material in each frame, because a see-through car has a different one. Change the shared material and not a copy, so that the
    // lights of all strips run together.
    const auto material = strip ? std::const_pointer_cast<Material>(strip->CurrentMaterial()) : nullptr;
    if (!material) return;
    material->SetTextureOffset({offsetX, 0});
    offsetX -= offsetValue * Time::Delta();
    if (offsetX < -100) offsetX = 0;
}

} // namespace zento
