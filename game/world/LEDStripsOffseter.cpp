#include "game/world/LEDStripsOffseter.h"

#include "engine/render/MeshView.h"
#include "engine/time/Time.h"

namespace zento {

static const RegisterComponent<LEDStripsOffseter> ledStripsOffseter("LEDStripsOffseter");

void LEDStripsOffseter::Frame() {
    const MeshView* strip = object.Get<MeshView>();
    // Not a copy: all strips that show this material run together. A car that is seen through has another one.
    const auto material = strip ? std::const_pointer_cast<Material>(strip->CurrentMaterial()) : nullptr;
    if (!material) return;
    material->SetTextureOffset({offsetX, 0});
    offsetX -= offsetValue * Time::Delta();
    if (offsetX < -100) offsetX = 0;
}

} // namespace zento
