#include "engine/object/Component.h"

#include "engine/data/Log.h"
#include "engine/object/SceneObject.h"
#include "engine/object/StepLists.h"
#include "engine/object/World.h"

#include <cxxabi.h>

#include <cstdlib>
#include <map>

namespace engine {

static SceneObject* constructionSite = nullptr; // whose component is being made

static SceneObject& TakeConstructionSite() {
    if (!constructionSite) {
        LogError("A component can only be made through SceneObject::Add.");
        std::abort();
    }
    return *constructionSite;
}

Component::Component() : object(TakeConstructionSite()), transform(object.transform) {}
Component::~Component() = default;

void Component::Describe(Fields& fields) {
    fields.Property(
        "enabled", [this] { return isEnabled; }, [this](bool enabled) { SetEnabled(enabled); });
}

const std::string& Component::TypeName() const { return type->name; }

void Component::SetEnabled(bool enabled) {
    if (isEnabled == enabled) return;
    isEnabled = enabled;
    if (enabled && object.IsActive() && !object.isHeld) Wake();
    else if (!enabled) Sleep();
}

void Component::Wake() {
    if (isDestroyed) return;
    if (!isCreated) {
        isCreated = true;
        Created();
    }
    if (isRunning || !isEnabled || isDestroyed || !object.IsActive()) return;
    isRunning = true;
    StepLists::Add(*this, *type, !hasHadFirstFrame);
    Activated();
}

void Component::Sleep() {
    if (!isRunning) return;
    isRunning = false;
    StepLists::Remove(*this, *type);
    Deactivated();
}

void Component::RunLastSteps() {
    if (isDestroyed) return;
    Sleep();
    isDestroyed = true;
    StopRoutines();
    for (RoutineHandle& call : std::exchange(delayedCalls, {})) call.Stop();
    if (isCreated) Destroyed();
    InvalidateReferences();
}

// Listed first: its first steps may already end it together with its owner.
RoutineHandle Component::StartListed(Routine routine, std::vector<RoutineHandle>& list) {
    if (isDestroyed) return {};
    std::erase_if(list, [](const RoutineHandle& known) { return known.IsDone(); });
    const RoutineHandle started = Routines::Add(std::move(routine));
    list.push_back(started);
    Routines::RunToFirstWait(started);
    return started;
}

RoutineHandle Component::StartRoutine(Routine routine) {
    if (!object.IsActive() || isDestroyed) {
        LogError(object.Path(), ": a routine cannot start on an inactive object");
        return {};
    }
    return StartListed(std::move(routine), routines);
}

void Component::StopRoutines() {
    for (RoutineHandle& routine : std::exchange(routines, {})) routine.Stop();
}

static Routine CallLater(float seconds, std::function<void()> action) {
    co_await Seconds(seconds);
    action();
}

RoutineHandle Component::CallAfter(float seconds, std::function<void()> action) { return StartListed(CallLater(seconds, std::move(action)), delayedCalls); }

bool Component::CallOperation(const std::string& name, const Value& argument) {
    const auto operation = FindOperation(name, [this](Fields& fields) { Describe(fields); });
    if (!operation) {
        LogError(object.Path(), ": ", TypeName(), " has no operation \"", name, "\"");
        return false;
    }
    operation(argument);
    return true;
}

Component* SceneObject::Add(const ComponentType& type) {
    SceneObject* const outer = std::exchange(constructionSite, this);
    Component* component = &World::Own(type.make());
    constructionSite = outer;
    component->type = &type;
    if (isDestroyed) { // usable until the frame ends, like its object
        World::Release(*component);
        return component;
    }
    components.push_back(component);
    if (IsActive() && !isHeld) component->Wake();
    return component;
}

static std::map<std::string, ComponentType*>& TypesByName() {
    static std::map<std::string, ComponentType*> types;
    return types;
}

void AddComponentType(ComponentType& type, const char* name) {
    type.name = name;
    if (!TypesByName().emplace(name, &type).second) LogError("Two component types are called \"", name, "\".");
}

const ComponentType* FindComponentType(const std::string& name) {
    const auto found = TypesByName().find(name);
    return found == TypesByName().end() ? nullptr : found->second;
}

std::string ReadableTypeName(const char* compilerName) {
    int status = 0;
    const std::unique_ptr<char, decltype(&std::free)> text(abi::__cxa_demangle(compilerName, nullptr, nullptr, &status), &std::free);
    std::string name = text ? text.get() : compilerName;
    const size_t colon = name.rfind("::");
    return colon == std::string::npos ? name : name.substr(colon + 2);
}

} // namespace engine
