#include "engine/object/Event.h"

#include "engine/data/Log.h"
#include "engine/object/SceneObject.h"

namespace engine {

void TemplateCall::Describe(Fields& fields) { fields("target", target)("component", component)("call", call)("argument", argument); }

using Operation = std::function<void(const Value&)>;

static Operation FindAction(const TemplateCall& action) {
    SceneObject& target = *action.target;
    if (action.component.empty() && action.call == "SetActive") return [&target](const Value& value) { target.SetActive(value.ToBool(true)); };
    for (Component* candidate : target.Components()) {
        if (!action.component.empty() && candidate->TypeName() != action.component) continue;
        if (Operation operation = FindOperation(action.call, [&](Fields& fields) { candidate->Describe(fields); })) return operation;
    }
    return {};
}

void TemplateCall::Run(const Value& passed) const {
    if (!target) {
        LogError("The action \"", call, "\" has lost its target.");
        return;
    }
    if (const Operation operation = FindAction(*this)) operation(argument ? *argument : passed);
    else LogError(target->Path(), ": no component has the operation \"", call, "\"");
}

// A wrong name shows when the template is loaded, not when somebody clicks.
void ReadCalls(const Value& value, std::vector<TemplateCall>& calls, FieldReader& reader) {
    reader.Read(value, calls);
    for (const TemplateCall& action : calls) {
        if (!action.target || FindAction(action)) continue;
        reader.Fail((action.component.empty() ? "no component" : "no \"" + action.component + "\"") + " of " + action.target->Path() + " has the operation \"" +
                    action.call + "\"");
    }
}

} // namespace engine
