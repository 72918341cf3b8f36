/*
 * Finds and runs the calls that templates attach to events. `ReadCalls` and `TemplateCall::Run`
 * share one lookup: the first only tests that the operation exists, while the second repeats the
 * search on each raise, so it works with the components that the target has at that moment.
 */
#include "engine/object/Event.h"

#include "engine/data/Log.h"
#include "engine/object/SceneObject.h"

namespace engine {

using Operation = std::function<void(const Value& argument)>;

void TemplateCall::Describe(Fields& fields) { fields("target", target)("component", component)("call", call)("argument", argument); }

// Returns null if the target doesn't have the operation.
static Operation FindCalledOperation(const TemplateCall& call) {
    // Both callers check `target` first, since a null reference would be dereferenced here.
    SceneObject& target = *call.target;
    const bool isComponentGiven = !call.component.empty();
    // This comes before the search, so a component's own "SetActive" is only reached if the call
    // names that component.
    if (!isComponentGiven && call.call == "SetActive") return [&target](const Value& argument) { target.SetActive(argument.ToBool(true)); };
    for (Component* component : target.Components()) {
        if (isComponentGiven && component->TypeName() != call.component) continue;
        Operation operation = FindOperation(call.call, [&](Fields& fields) { component->Describe(fields); });
        if (operation) return operation;
    }
    return {};
}

void TemplateCall::Run(const Value& eventArgument) const {
    if (!target) {
        LogError("The action \"", call, "\" has lost its target.");
        return;
    }
    const Operation operation = FindCalledOperation(*this);
    // An argument from the template wins: with 3 there, an event raised with 7 still passes 3.
    if (operation) operation(argument ? *argument : eventArgument);
    else LogError(target->Path(), ": no component has the operation \"", call, "\"");
}

void ReadCalls(const Value& value, std::vector<TemplateCall>& calls, FieldReader& reader) {
    reader.Read(value, calls);
    for (const TemplateCall& call : calls) {
        if (!call.target) continue; // `reader.Read` has already reported that the target is missing
        if (FindCalledOperation(call)) continue;
        const std::string component = call.component.empty() ? "no component" : "no \"" + call.component + "\"";
        reader.Fail(component + " of " + call.target->Path() + " has the operation \"" + call.call + "\"");
    }
}

} // namespace engine
