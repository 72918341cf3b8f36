/*
 * Turns the blades around their local y axis by speed times frame time, so the spin doesn't depend
 * on the frame rate.
 */
#include "game/combat/ArmourBlades.h"

#include "engine/time/Time.h"

namespace zento {

static const RegisterComponent<ArmourBlades> armourBlades("ArmourBlades");

static std::span<const EnumName> NamesOf(BladeType) {
    // The numbers must match the values of BladeType.
    static const EnumName names[] = {{0, "Front"}, {1, "Side"}, {2, "Back"}};
    return names;
}

void ArmourBlades::BladeRotation() {
    if (bladeType == BladeType::Front) return;
    float spinDirection = invertRotation ? -1.0f : 1.0f;
    for (const Ref<SceneObject>& blade : bladeTransforms) {
        const Vector3 rotationStep{0, spinDirection * rotationSpeed * Time::Delta(), 0};
        if (blade) blade->transform.SetLocalEuler(blade->transform.LocalEuler() + rotationStep);
        // Also flips after a null blade, so the others keep their directions. At 10 degrees per
        // second, a frame of 0.02 s turns three blades by 0.2, -0.2 and 0.2 degrees.
        spinDirection = -spinDirection;
    }
}

void ArmourBlades::Describe(Fields& fields) {
    Component::Describe(fields);
    fields("bladeType", bladeType)("bladeTransforms", bladeTransforms)("rotationSpeed", rotationSpeed)("invertRotation", invertRotation);
}

} // namespace zento
