/*
 * Puts a control where its stored rectangle says and holds it inside a panel. OnInputTypeChange
 * applies the rectangle and then calls KeepInPanel. That compares the world rectangles of control
 * and panel and moves the control by what MoveInto finds for each axis.
 */
#include "game/vehicle/CustomizableUIBehaviour.h"

#include "engine/math/Scalar.h"

namespace zento {

static const RegisterComponent<CustomizableUIBehaviour> customizableUIBehaviour("CustomizableUIBehaviour");

Rect WorldRect(const UiRect& rect) {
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

// The parent goes first because the anchored position counts from it, and KeepInPanel goes last
// because it measures the result.
void CustomizableUIBehaviour::OnInputTypeChange(int mode, const UIRectData& data) {
    for (const ParentChange& change : parentChanger)
        if (change.inputType == mode && change.parentTrans) object.SetParent(change.parentTrans, SceneObject::KeepPose::Local);
    transform.SetLocalScale(data.Size);
    Group().SetAlpha(data.Alpha);
    Area().SetAnchoredPosition({data.PosX, data.PosY});
    KeepInPanel();
}

// By the least way. Too large a control covers the panel instead of leaving it.
static float MoveInto(float start, float size, float areaStart, float areaSize) {
    // A control from 90 to 110 in a panel from 0 to 100 gives -90 and -10, and 0 clamped between
    // them is -10.
    const float toStart = areaStart - start, toEnd = areaStart + areaSize - start - size;
    return Clamp(0.0f, std::min(toStart, toEnd), std::max(toStart, toEnd));
}

void CustomizableUIBehaviour::KeepInPanel() {
    if (!panelRect) return;
    const Rect panel = WorldRect(*panelRect), own = WorldRect(Area());
    transform.Move({MoveInto(own.x, own.width, panel.x, panel.width), MoveInto(own.y, own.height, panel.y, panel.height), 0});
}

} // namespace zento
