#include "engine/ui/Toggle.h"

#include "engine/math/Scalar.h"
#include "engine/time/Time.h"

namespace engine {

static const RegisterComponent<ToggleGroup> toggleGroup("ToggleGroup");
static const RegisterComponent<Toggle> toggle("Toggle");

// ---- groups ----

std::vector<Toggle*> ToggleGroup::Members() const {
    std::vector<Toggle*> living;
    for (const Ref<Toggle>& member : members)
        if (member && member->IsRunning() && member->group == this) living.push_back(member);
    return living;
}

Toggle* ToggleGroup::Chosen() const {
    for (Toggle* member : Members())
        if (member->isOn) return member;
    return nullptr;
}

void ToggleGroup::Describe(Fields& fields) {
    Component::Describe(fields);
    fields("allowsNone", allowsNone);
}

// ---- toggles ----

void Toggle::Set(bool on, bool notifies) {
    if (on == isOn) return;
    isOn = on;
    if (IsRunning()) ShowState();
    if (on && group && IsRunning())
        for (Toggle* other : group->Members())
            if (other != this) other->Set(false, notifies);
    if (notifies) changed.Raise(on);
}

void Toggle::SetGroup(ToggleGroup* newGroup) {
    if (group) std::erase_if(group->members, [this](const Ref<Toggle>& member) { return !member || member == this; });
    group = newGroup;
    if (group && IsRunning()) group->members.push_back(this);
}

void Toggle::OnPointerClick(PointerEvent&) { OnSubmit(); }

void Toggle::OnSubmit() {
    const bool staysOn = isOn && group && !group->allowsNone;
    if (TakesInput() && !staysOn) SetOn(!isOn);
}

void Toggle::Activated() {
    Selectable::Activated();
    if (group) SetGroup(group);
    ShowState();
    if (knob) PutKnob(isOn ? 1.0f : 0.0f);
}

void Toggle::Deactivated() {
    Selectable::Deactivated();
    if (group) std::erase_if(group->members, [this](const Ref<Toggle>& member) { return !member || member == this; });
}

void Toggle::ShowState() {
    if (onObject) onObject->SetActive(isOn);
    if (offObject) offObject->SetActive(!isOn);
}

void Toggle::LateFrame() {
    Selectable::LateFrame();
    const float wanted = isOn ? 1.0f : 0.0f;
    if (!knob || knob->AnchorMin().x == wanted) return;
    constexpr float slideSeconds = 0.12f;
    PutKnob(MoveTowards(knob->AnchorMin().x, wanted, Time::RealDelta() / slideSeconds));
}

void Toggle::PutKnob(float place) {
    knob->SetAnchors({place, knob->AnchorMin().y}, {place, knob->AnchorMax().y});
    knob->SetPivot({place, knob->Pivot().y});
}

void Toggle::Describe(Fields& fields) {
    Selectable::Describe(fields);
    fields("isOn", isOn)("group", group)("onObject", onObject)("offObject", offObject)("knob", knob)("onChange", changed);
    fields.Operation("SetOn", &Toggle::SetOn, this);
}

} // namespace engine
