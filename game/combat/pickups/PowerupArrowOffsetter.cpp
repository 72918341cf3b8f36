/*
 * Scrolls a texture in steps by lowering its horizontal offset whenever more than timeDelay has
 * passed.
 */
#include "game/combat/pickups/PowerupArrowOffsetter.h"

#include "engine/render/MeshView.h"
#include "engine/time/Time.h"

namespace zento {

static const RegisterComponent<PowerupArrowOffsetter> powerupArrowOffsetter("PowerupArrowOffsetter");

void PowerupArrowOffsetter::Describe(Fields& fields) {
    Component::Describe(fields);
    fields("offsetValue", offsetValue)("timeDelay", timeDelay);
}

void PowerupArrowOffsetter::Created() {
    if (MeshView* arrow = object.Get<MeshView>()) material = arrow->OwnMaterial().shared_from_this();
}

void PowerupArrowOffsetter::UpdateMethod() {
    if (!material) return;
    material->SetTextureOffset({offsetX, 0});
    timer += Time::Delta();
    if (timer <= timeDelay) return;
    timer = 0;
    // The new offset reaches the material in the next frame. With the default step, the offsets
    // are 0, -1.15, -2.3 and so on.
    offsetX -= offsetValue;
}

} // namespace zento
