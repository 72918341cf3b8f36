#include "engine/object/Event.h"

#include "engine/data/Log.h"
#include "engine/object/SceneObject.h"

namespace engine {

void AuthoredCall::Describe(Fields& fields) { fields("target", target)("component", component)("call", call)("argument", argument); }

void AuthoredCall::Run(const Value& passed) const {
    if (!target) {
        LogError("The action \"", call, "\" has lost its target.");
        return;
    }
    const Value& value = argument ? *argument : passed;
    if (component.empty() && call == "SetActive") return target->SetActive(value.ToBool(true));
    for (Component* candidate : target->Components()) {
        if (!component.empty() && candidate->TypeName() != component) continue;
        const auto operation = FindOperation(call, [&](Fields& fields) { candidate->Describe(fields); });
        if (operation) return operation(value);
    }
    LogError(target->Path(), ": no component has the operation \"", call, "\"");
}

} // namespace engine
