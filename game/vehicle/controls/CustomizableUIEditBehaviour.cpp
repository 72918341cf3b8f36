/*
 * Lets the player drag one touch control while a layout is being edited. ShowInLayout receives the
 * layout's record and shows the control accordingly; changes then stay in the scene objects until
 * SaveToLayout writes them into that same record. A drag remembers its starting position in
 * OnDragPossible, moves the control in OnDrag, and is accepted or undone in OnEndDrag. These three
 * steps do nothing without a handler.
 */
#include "game/vehicle/controls/CustomizableUIEditBehaviour.h"

#include "engine/math/Scalar.h"
#include "engine/ui/UiTweens.h"
#include "game/vehicle/controls/CustomizableUIScreen.h"

namespace zento {

static const RegisterComponent<CustomizableUIEditBehaviour> customizableUIEditBehaviour("CustomizableUIEditBehaviour");

void CustomizableUIEditBehaviour::Describe(Fields& fields) {
    Component::Describe(fields);
    fields("hitAreaVisualGO", hitAreaVisualGO)("highlightImg", highlightImg)("highlightClr", highlightClr);
    fields("DefaultSize", DefaultSize)("DefaultPosition", DefaultPosition);
}

void CustomizableUIEditBehaviour::Created() {
    // Read before any highlighting, because removing the highlight restores this colour.
    if (highlightImg) defaultClr = highlightImg->GetColour();
}

void CustomizableUIEditBehaviour::ShowInLayout(int mode, std::shared_ptr<UIRectData> data) {
    uIRectData = std::move(data);
    SetHighlighted(false);
    // Without a record, the control stays at these defaults. Otherwise the record's values replace
    // them.
    ResetToDefaults();
    if (uIRectData) Control().OnInputTypeChange(mode, *uIRectData);
    BlinkHitArea();
}

void CustomizableUIEditBehaviour::ResetToDefaults() {
    transform.SetLocalScale({DefaultSize.x, DefaultSize.y, 1});
    Control().Group().SetAlpha(1);
    Control().Area().SetAnchoredPosition(DefaultPosition);
}

void CustomizableUIEditBehaviour::SaveToLayout() const {
    if (!uIRectData) return;
    // Exact halves go to the even neighbour: 0.125 becomes 12.5, then 12, and is stored as 0.12.
    const auto roundToTwoDecimals = [](float value) { return float(RoundHalfToEven(double(value) * 100) * 0.01); };
    const Vector2 position = Control().Area().AnchoredPosition();
    uIRectData->Size = roundToTwoDecimals(transform.LocalScale().x);
    uIRectData->PosX = roundToTwoDecimals(position.x);
    uIRectData->PosY = roundToTwoDecimals(position.y);
    uIRectData->Alpha = Control().Group().GetAlpha();
}

void CustomizableUIEditBehaviour::AcceptPosition() {
    Control().KeepInPanel();
    // The accepted place becomes the new starting position, against which later movement is
    // compared.
    cacheLastStartPos = transform.LocalPosition();
}

void CustomizableUIEditBehaviour::SetHighlighted(bool isHighlighted) {
    if (highlightImg) highlightImg->SetColour(isHighlighted ? highlightClr : defaultClr);
}

void CustomizableUIEditBehaviour::ToggleHitArea(bool isShown) {
    // A blink that kept running would hide the area at its end, even during a drag. It may also
    // have stopped halfway through a fade, so the opacity is set back to 1 below.
    blink.Stop();
    if (!hitAreaVisualGO) return;
    hitAreaVisualGO->SetActive(isShown);
    if (Picture* picture = hitAreaVisualGO->Get<Picture>()) picture->SetAlpha(1);
}

void CustomizableUIEditBehaviour::BlinkHitArea() {
    ToggleHitArea(true);
    Picture* picture = hitAreaVisualGO ? hitAreaVisualGO->Get<Picture>() : nullptr;
    if (!picture) return;
    constexpr int fadeCount = 3;
    constexpr float fadeSeconds = 0.2f;
    // ToggleHitArea has just set the opacity to 1, from where a fade to 1 would show nothing.
    picture->SetAlpha(0);
    blink = TweenSequence(this);
    // Yoyo reverses every second fade, so the opacity goes from 0 to 1, to 0 and to 1 again in 0.6
    // seconds before the area is hidden.
    blink.Append(TweenAlpha(*picture, 1, fadeSeconds).Repeat(fadeCount, Loop::Yoyo));
    blink.Call([this] { hitAreaVisualGO->SetActive(false); });
}

// ---- dragging ----

void CustomizableUIEditBehaviour::OnDragPossible(PointerEvent&) {
    if (!handler) return;
    handler->OnAnyDragAction.Raise(true);
    handler->Select(*this);
    SetHighlighted(true);
    ToggleHitArea(true);
    if (SceneObject* holder = object.Parent()) holder->MoveToFront(); // each control has its own holder
    cacheLastStartPos = transform.LocalPosition();
    cacheLastScaleValue = transform.LocalScale().x;
}

void CustomizableUIEditBehaviour::OnDrag(PointerEvent& event) {
    if (!handler) return;
    // The centre is tested where it would be after the step. A step that leaves the edit area is
    // dropped, while the control's edges may stick out until AcceptPosition pulls them in.
    const Vector2 newCentre = WorldRect(Control().Area()).Centre() + event.delta;
    if (handler->IsInEditArea(newCentre)) transform.Move({event.delta.x, event.delta.y, 0});
}

void CustomizableUIEditBehaviour::OnEndDrag(PointerEvent&) {
    if (!handler) return;
    handler->OnAnyDragAction.Raise(false);
    // A drag that ends exactly where it began needs neither the overlap check nor a new starting
    // position.
    const bool hasMoved = transform.LocalPosition() != cacheLastStartPos;
    if (!hasMoved) return;
    if (handler->CheckOverlap(*this)) transform.SetLocalPosition(cacheLastStartPos);
    else AcceptPosition();
}

void CustomizableUIEditBehaviour::OnPointerUp(PointerEvent&) {
    if (handler) handler->OnAnyDragAction.Raise(false); // OnEndDrag isn't called if the player only touched the control
}

} // namespace zento
