/*
 * Registers two components that hold data and have no behaviour of their own. Each adds its lists
 * of start and end points to the fields described by the base class.
 */
#include "game/world/flying/FlyingVehicleSlots.h"

namespace zento {

static const RegisterComponent<BlimpSlotReference> blimpSlots("BlimpSlotReference");
static const RegisterComponent<AirBallonSlotReference> balloonSlots("AirBallonSlotReference");

void BlimpSlotReference::Describe(Fields& fields) {
    Component::Describe(fields);
    fields("blimpStartPos", blimpStartPos)("blimpEndPos", blimpEndPos);
}

void AirBallonSlotReference::Describe(Fields& fields) {
    Component::Describe(fields);
    fields("airBallonStartPos", airBallonStartPos)("airBallonEndPos", airBallonEndPos);
}

} // namespace zento
