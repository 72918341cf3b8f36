/*
 * Places a touch control as a saved layout describes and then pushes it back into its panel. The
 * limit is checked in world coordinates, because the control and the panel can have different
 * parents and scales. OnInputTypeChange does both steps, and KeepInPanel can also be called alone
 * after a move.
 */
#include "game/vehicle/controls/CustomizableUIBehaviour.h"

#include "engine/math/Scalar.h"

namespace zento {

static const RegisterComponent<CustomizableUIBehaviour> customizableUIBehaviour("CustomizableUIBehaviour");

Rect WorldRect(const UiRect& rect) {
    // Width and height don't include the scale, so it is multiplied in: a width of 200 at scale
    // 0.5 gives 100. This holds for elements that aren't rotated.
    const Vector3 corner = rect.WorldCorners().front(), scale = rect.transform.Scale();
    return {corner.x, corner.y, rect.Width() * scale.x, rect.Height() * scale.y};
}

void CustomizableUIBehaviour::Describe(Fields& fields) {
    Component::Describe(fields);
    fields("controlBtnId", controlBtnId)("panelRect", panelRect)("parentChanger", parentChanger);
}

UiGroup& CustomizableUIBehaviour::Group() const {
    UiGroup* group = object.Get<UiGroup>();
    return group ? *group : object.Add<UiGroup>();
}

void CustomizableUIBehaviour::OnInputTypeChange(int mode, const UIRectData& data) {
    // The parent is set first because the anchored position below is relative to it. KeepInPanel
    // comes last, since it measures the final size and position.
    for (const ParentChange& change : parentChanger)
        if (change.inputType == mode && change.parentTrans) object.SetParent(change.parentTrans, SceneObject::KeepPose::Local);
    transform.SetLocalScale(data.Size);
    Group().SetAlpha(data.Alpha);
    Area().SetAnchoredPosition({data.PosX, data.PosY});
    KeepInPanel();
}

// Returns the shortest movement along one axis that brings a control into the panel. A control that is larger than the panel covers it completely.
static float MovementIntoPanel(float controlStart, float controlSize, float panelStart, float panelSize) {
    const float toPanelStart = panelStart - controlStart;
    const float toPanelEnd = panelStart + panelSize - controlStart - controlSize;
    // For a panel from 0 to 100 and a control of size 20 at 90, the limits are -90 and -10, so the
    // control moves by -10. Inside the panel the limits enclose 0 and nothing moves. A larger
    // control swaps the limits, hence min and max.
    return Clamp(0.0f, std::min(toPanelStart, toPanelEnd), std::max(toPanelStart, toPanelEnd));
}

void CustomizableUIBehaviour::KeepInPanel() {
    if (!panelRect) return;
    const Rect panel = WorldRect(*panelRect), control = WorldRect(Area());
    const float moveX = MovementIntoPanel(control.x, control.width, panel.x, panel.width);
    const float moveY = MovementIntoPanel(control.y, control.height, panel.y, panel.height);
    transform.Move({moveX, moveY, 0});
}

} // namespace zento
