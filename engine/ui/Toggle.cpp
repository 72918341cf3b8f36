/*
 * Switches toggles on and off and keeps their groups, state objects and knobs in step. Clicks and
 * submits pass through OnSubmit to Switch, which stores the state, swaps the state objects, turns
 * off the rest of the group and raises the event last. The knob follows separately in LateFrame. A
 * toggle is listed in its group only while it runs: Activated adds it and Deactivated removes it.
 */
#include "engine/ui/Toggle.h"

#include "engine/math/Scalar.h"
#include "engine/time/Time.h"

namespace engine {

static const RegisterComponent<ToggleGroup> toggleGroup("ToggleGroup");
static const RegisterComponent<Toggle> toggle("Toggle");

// ---- groups ----

std::vector<Toggle*> ToggleGroup::Members() const {
    std::vector<Toggle*> runningMembers;
    for (const Ref<Toggle>& member : members)
        if (member && member->IsRunning() && member->group == this) runningMembers.push_back(member);
    return runningMembers;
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

void Toggle::Switch(bool on, Events events) {
    // Setting the current state again raises no event.
    if (on == isOn) return;
    isOn = on;
    if (IsRunning()) ShowStateObject();
    // The others switch with false, so they don't run this loop themselves. Their events come
    // before this toggle's own, when its isOn is already true.
    if (on && group && IsRunning())
        for (Toggle* member : group->Members())
            if (member != this) member->Switch(false, events);
    if (events == Events::Raise) changed.Raise(on);
}

void Toggle::LeaveGroup() {
    // Leaves `group` itself set, so that Activated can join the same group again. Entries of
    // destroyed toggles are removed too.
    if (group) std::erase_if(group->members, [this](const Ref<Toggle>& member) { return !member || member == this; });
}

void Toggle::SetGroup(ToggleGroup* newGroup) {
    LeaveGroup();
    group = newGroup;
    if (group && IsRunning()) group->members.push_back(this);
}

void Toggle::OnPointerClick(PointerEvent&) { OnSubmit(); }

void Toggle::OnSubmit() {
    // Only blocks the player; SetOn(false) can still leave the group without a chosen toggle.
    const bool staysOn = isOn && group && !group->allowsNone;
    if (TakesInput() && !staysOn) SetOn(!isOn);
}

void Toggle::Activated() {
    Selectable::Activated();
    if (group) SetGroup(group); // joins the group that is set in the template
    ShowStateObject();
    // Starts at the final position, without sliding.
    if (knob) PlaceKnob(isOn ? 1.0f : 0.0f);
}

void Toggle::Deactivated() {
    Selectable::Deactivated();
    LeaveGroup();
}

void Toggle::ShowStateObject() {
    if (onObject) onObject->SetActive(isOn);
    if (offObject) offObject->SetActive(!isOn);
}

void Toggle::LateFrame() {
    Selectable::LateFrame();
    if (!knob) return;
    const float position = knob->AnchorMin().x, targetPosition = isOn ? 1.0f : 0.0f;
    if (position == targetPosition) return;
    constexpr float slideSeconds = 0.12f;
    // A frame of 0.03 s allows a step of 0.03 / 0.12 = 0.25 of the track.
    PlaceKnob(MoveTowards(position, targetPosition, Time::RealDelta() / slideSeconds));
}

void Toggle::PlaceKnob(float position) {
    knob->SetAnchors({position, knob->AnchorMin().y}, {position, knob->AnchorMax().y});
    knob->SetPivot({position, knob->Pivot().y}); // keeps the knob inside the track at both ends
}

void Toggle::Describe(Fields& fields) {
    Selectable::Describe(fields);
    fields("isOn", isOn)("group", group)("onObject", onObject)("offObject", offObject)("knob", knob)("onChange", changed);
    fields.Operation("SetOn", &Toggle::SetOn, this);
}

} // namespace engine
