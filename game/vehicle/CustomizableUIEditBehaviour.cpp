/*
 * Lets a finger move one control on the edit screen and carries its look to and from a shared
 * record. Load shows a record, dragging changes just the object in the scene, and Store writes the
 * result back. A drag runs from OnDragPossible through OnDrag to OnEndDrag, which keeps the new
 * place or returns to cacheLastStartPos. Without a handler the drag methods do nothing, so the
 * screen must set it first.
 */
#include "game/vehicle/CustomizableUIEditBehaviour.h"

#include "engine/math/Scalar.h"
#include "engine/ui/UiTweens.h"
#include "game/vehicle/CustomizableUIScreen.h"

namespace zento {

static const RegisterComponent<CustomizableUIEditBehaviour> customizableUIEditBehaviour("CustomizableUIEditBehaviour");

void CustomizableUIEditBehaviour::Describe(Fields& fields) {
    Component::Describe(fields);
    fields("hitAreaVisualGO", hitAreaVisualGO)("highlightImg", highlightImg)("highlightClr", highlightClr);
    fields("DefaultSize", DefaultSize)("DefaultPosition", DefaultPosition);
}

void CustomizableUIEditBehaviour::Created() {
    if (highlightImg) defaultClr = highlightImg->GetColour();
}

void CustomizableUIEditBehaviour::Load(int mode, std::shared_ptr<UIRectData> data) {
    uIRectData = std::move(data);
    SetHighlighted(false);
    // The defaults come first, so that a control without a record shows them and not the look of
    // the layout before.
    ResetToDefaults();
    if (uIRectData) Control().OnInputTypeChange(mode, *uIRectData);
    BlinkHitArea();
}

void CustomizableUIEditBehaviour::ResetToDefaults() {
    transform.SetLocalScale({DefaultSize.x, DefaultSize.y, 1});
    Control().Group().SetAlpha(1);
    Control().Area().SetAnchoredPosition(DefaultPosition);
}

void CustomizableUIEditBehaviour::Store() const {
    if (!uIRectData) return;
    // Two decimals are kept: 1.237 becomes 124 and then 1.24.
    const auto rounded = [](float value) { return float(RoundHalfToEven(double(value) * 100) * 0.01); };
    const Vector2 place = Control().Area().AnchoredPosition();
    uIRectData->Size = rounded(transform.LocalScale().x);
    uIRectData->PosX = rounded(place.x);
    uIRectData->PosY = rounded(place.y);
    uIRectData->Alpha = Control().Group().GetAlpha();
}

void CustomizableUIEditBehaviour::Accept() {
    // The place is remembered after the move into the panel, so that a later return also ends
    // inside.
    Control().KeepInPanel();
    cacheLastStartPos = transform.LocalPosition();
}

void CustomizableUIEditBehaviour::SetHighlighted(bool isHighlighted) {
    if (highlightImg) highlightImg->SetColour(isHighlighted ? highlightClr : defaultClr);
}

void CustomizableUIEditBehaviour::ToggleHitArea(bool isShown) {
    // A blink still running would go on changing the alpha and then hide the area.
    blink.Stop();
    if (!hitAreaVisualGO) return;
    hitAreaVisualGO->SetActive(isShown);
    if (Picture* picture = hitAreaVisualGO->Get<Picture>()) picture->SetAlpha(1);
}

void CustomizableUIEditBehaviour::BlinkHitArea() {
    ToggleHitArea(true);
    Picture* picture = hitAreaVisualGO ? hitAreaVisualGO->Get<Picture>() : nullptr;
    if (!picture) return;
    constexpr int times = 3;
    constexpr float seconds = 0.2f;
    picture->SetAlpha(0);
    blink = TweenSequence(this);
    blink.Append(TweenAlpha(*picture, 1, seconds).Repeat(times, Loop::Yoyo)).Call([this] { hitAreaVisualGO->SetActive(false); });
}

// ---- under the finger ----

void CustomizableUIEditBehaviour::OnDragPossible(PointerEvent&) {
    if (!handler) return;
    handler->OnAnyDragAction.Raise(true);
    handler->Select(*this);
    // Select takes the highlight off the control chosen before, which may be this one, so it is
    // put on afterwards.
    SetHighlighted(true);
    ToggleHitArea(true);
    if (SceneObject* place = object.Parent()) place->MoveToFront(); // each control has one of its own
    cacheLastStartPos = transform.LocalPosition();
    cacheLastScaleValue = transform.LocalScale().x;
}

void CustomizableUIEditBehaviour::OnDrag(PointerEvent& event) {
    // A step that would take the centre out of the panel is dropped whole, not shortened.
    if (handler && handler->MayBeCentred(WorldRect(Control().Area()).Centre() + event.delta)) transform.Move({event.delta.x, event.delta.y, 0});
}

void CustomizableUIEditBehaviour::OnEndDrag(PointerEvent&) {
    if (!handler) return;
    // This hides all hit areas and stops their blinking, so it must come before IsOverlapping,
    // which makes the control in the way blink.
    handler->OnAnyDragAction.Raise(false);
    if (transform.LocalPosition() == cacheLastStartPos) return; // only touched
    if (handler->IsOverlapping(*this)) transform.SetLocalPosition(cacheLastStartPos);
    else Accept();
}

void CustomizableUIEditBehaviour::OnPointerUp(PointerEvent&) {
    if (handler) handler->OnAnyDragAction.Raise(false); // it may have been no drag
}

} // namespace zento
