/*
 * Makes the tab's label, icon and toggle available to templates by name; the tab itself has no
 * behaviour beyond holding these references.
 */
#include "game/menus/LbEventsReference.h"

#include "engine/ui/Label.h"
#include "engine/ui/Picture.h"
#include "game/core/ui/CustomToggle.h"

namespace zento {

static const RegisterComponent<LbEventsReference> lbEventsReference("LbEventsReference");

void LbEventsReference::Describe(Fields& fields) {
    Component::Describe(fields);
    fields("event_Text", event_Text)("eventIcon_Image", eventIcon_Image)("_LbEventsRefContainerPrefab", _LbEventsRefContainerPrefab);
}

} // namespace zento
