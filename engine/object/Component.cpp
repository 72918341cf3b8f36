#include "engine/object/Component.h"

#include "engine/data/Log.h"
#include "engine/object/SceneObject.h"
#include "engine/object/StepLists.h"
#include "engine/object/World.h"

#include <cxxabi.h>

#include <cstdlib>
#include <map>

namespace engine {

// ---- creation ----

// The object that a component is being created for. The constructor of Component reads it, so that derived classes don't need a
// constructor.
static SceneObject* ownerOfNewComponent = nullptr;

static SceneObject& OwnerOfNewComponent() {
    if (!ownerOfNewComponent) {
        LogError("A component can only be made through SceneObject::Add.");
        std::abort();
    }
    return *ownerOfNewComponent;
}

Component::Component() : object(OwnerOfNewComponent()), transform(object.transform) {}
Component::~Component() = default;

Component* SceneObject::Add(const ComponentType& type) {
    SceneObject* const previousOwner = ownerOfNewComponent; // not null if the constructor of another component calls this function
    ownerOfNewComponent = this;
    Component* component = &World::TakeOwnership(type.create());
    ownerOfNewComponent = previousOwner;
    component->type = &type;

    if (isDestroyed) {
        // The caller can still use the new component. It is deleted at the end of the frame, together with its object.
        World::DeleteAtEndOfFrame(*component);
        return component;
    }
    components.push_back(component);
    if (IsActive() && !isUnderConstruction) component->StartRunning();
    return component;
}

// ---- running ----

void Component::SetEnabled(bool enabled) {
    if (isEnabled == enabled) return;
    isEnabled = enabled;
    if (!enabled) StopRunning();
    else if (object.IsActive() && !object.isUnderConstruction) StartRunning();
}

void Component::StartRunning() {
    if (isDestroyed) return;
    if (!isCreated) {
        isCreated = true;
        Created();
    }
    // `Created` may have disabled or destroyed the component, or may have deactivated its object.
    if (isRunning || !isEnabled || isDestroyed || !object.IsActive()) return;
    isRunning = true;
    StepLists::Add(*this, *type, !hasHadFirstFrame);
    Activated();
}

void Component::StopRunning() {
    if (!isRunning) return;
    isRunning = false;
    StepLists::Remove(*this, *type);
    Deactivated();
}

void Component::Shutdown() {
    if (isDestroyed) return;
    StopRunning();
    isDestroyed = true;
    StopRoutines();
    for (RoutineHandle& call : std::exchange(delayedCalls, {})) call.Stop();
    if (isCreated) Destroyed();
    InvalidateReferences();
}

// ---- routines ----

RoutineHandle Component::StartAndAddTo(std::vector<RoutineHandle>& list, Routine routine) {
    if (isDestroyed) return {};
    std::erase_if(list, [](const RoutineHandle& handle) { return handle.IsDone(); });
    const RoutineHandle started = Routines::Add(std::move(routine));
    // Add the handle to the list before the routine runs. The routine may destroy this component, which must then stop it.
    list.push_back(started);
    Routines::RunToFirstWait(started);
    return started;
}

RoutineHandle Component::StartRoutine(Routine routine) {
    if (!object.IsActive() || isDestroyed) {
        LogError(object.Path(), ": a routine cannot start on an inactive object");
        return {};
    }
    return StartAndAddTo(routines, std::move(routine));
}

void Component::StopRoutines() {
    for (RoutineHandle& routine : std::exchange(routines, {})) routine.Stop();
}

static Routine WaitAndCall(float seconds, std::function<void()> action) {
    co_await Seconds(seconds);
    action();
}

RoutineHandle Component::CallAfter(float seconds, std::function<void()> action) { return StartAndAddTo(delayedCalls, WaitAndCall(seconds, std::move(action))); }

// ---- fields and operations ----

void Component::Describe(Fields& fields) {
    fields.Property(
        "enabled", [this] { return isEnabled; }, [this](bool enabled) { SetEnabled(enabled); });
}

bool Component::CallOperation(const std::string& name, const Value& argument) {
    const auto operation = FindOperation(name, [this](Fields& fields) { Describe(fields); });
    if (!operation) {
        LogError(object.Path(), ": ", TypeName(), " has no operation \"", name, "\"");
        return false;
    }
    operation(argument);
    return true;
}

// ---- component types ----

const std::string& Component::TypeName() const { return type->name; }

static std::map<std::string, ComponentType*>& TypesByName() {
    static std::map<std::string, ComponentType*> types;
    return types;
}

void RegisterComponentType(ComponentType& type, const char* name) {
    type.name = name;
    const bool isNewName = TypesByName().emplace(name, &type).second;
    if (!isNewName) LogError("Two component types are called \"", name, "\".");
}

const ComponentType* FindComponentType(const std::string& name) {
    const auto found = TypesByName().find(name);
    return found == TypesByName().end() ? nullptr : found->second;
}

std::string ReadableTypeName(const char* compilerName) {
    int status = 0;
    const std::unique_ptr<char, decltype(&std::free)> demangledName(abi::__cxa_demangle(compilerName, nullptr, nullptr, &status), &std::free);
    const std::string name = demangledName ? demangledName.get() : compilerName;
    const size_t namespaceEnd = name.rfind("::");
    return namespaceEnd == std::string::npos ? name : name.substr(namespaceEnd + 2);
}

} // namespace engine
