#pragma once
#include "engine/data/Fields.h"
#include "engine/object/Ref.h"
#include "engine/object/StepLists.h"
#include "engine/time/Routine.h"

#include <functional>
#include <memory>
#include <string>
#include <type_traits>
#include <typeinfo>
#include <vector>

namespace engine {

class SceneObject;
class Transform;
struct ComponentType;

// A piece of behaviour on a scene object. Override the steps that are needed, and keep them public.
//
// Created      once, when the object is first active in the hierarchy (also when the component is disabled)
// Activated    each time the component becomes enabled and active; Deactivated each time it no longer is
// FirstFrame   once, before the first frame or fixed step after the first Activated; not if it is to be destroyed by then
// FixedStep    before each physics step;  Frame  once a frame;  LateFrame  after all routines and tweens
// Destroyed    once, if Created has run
//
// Within a step, components run by their type's `frameOrder` (0 unless declared), then by when they became active.
class Component : public Object {
public:
    Component();
    ~Component() override;

    SceneObject& object;
    Transform& transform;

    virtual void Created() {}
    virtual void Activated() {}
    virtual void FirstFrame() {}
    virtual void FixedStep() {}
    virtual void Frame() {}
    virtual void LateFrame() {}
    virtual void Deactivated() {}
    virtual void Destroyed() {}
    virtual void ApplicationPaused(bool /*paused*/) {}
    virtual void ApplicationQuit() {}
    virtual void RectSizeChanged() {}                      // of the UiRect on the same object
    virtual void ParentChanged(bool /*keptWorldPlace*/) {} // of the own object; also while inactive

    // The fields that templates set and copies take over. Derived classes call their base's first.
    virtual void Describe(Fields& fields);

    bool IsEnabled() const { return isEnabled; }
    void SetEnabled(bool enabled);
    bool IsRunning() const { return isRunning; } // enabled, on an active object
    const std::string& TypeName() const;
    const ComponentType* Type() const { return type; }

    // Routines run at once to their first wait, and end when the object becomes inactive or this component is destroyed.
    RoutineHandle StartRoutine(Routine routine);
    void StopRoutines();
    // Calls back after game time, also while inactive, unless this component is destroyed before.
    RoutineHandle CallAfter(float seconds, std::function<void()> action);

    // Runs an operation from Describe by its name. False, with an error in the log, when there is none.
    bool CallOperation(const std::string& name, const Value& argument = {});

private:
    friend class World;
    friend class SceneObject;
    friend class StepLists;
    void Wake();
    void Sleep();
    void RunLastSteps();
    RoutineHandle StartListed(Routine routine, std::vector<RoutineHandle>& list);

    const ComponentType* type = nullptr;
    std::vector<RoutineHandle> routines, delayedCalls;
    size_t stepPlaces[StepLists::StepCount] = {};
    bool isEnabled = true;
    bool isCreated = false;
    bool isRunning = false;
    bool hasHadFirstFrame = false;
    bool isDoomed = false; // at the end of the frame
    bool isDestroyed = false;
};

// ---- component types ----

struct ComponentType {
    std::string name;
    std::unique_ptr<Component> (*make)();
    int frameOrder = 0;
    bool hasFrame = false, hasLateFrame = false, hasFixedStep = false;
};

std::string ReadableTypeName(const char* compilerName);

template <class T> ComponentType DescribeComponentType() {
    ComponentType type;
    type.name = ReadableTypeName(typeid(T).name());
    type.make = [] { return std::unique_ptr<Component>(std::make_unique<T>()); };
    if constexpr (requires { T::frameOrder; }) type.frameOrder = T::frameOrder;
    // Only components that override a step are called for it.
    type.hasFrame = !std::is_same_v<decltype(&T::Frame), void (Component::*)()>;
    type.hasLateFrame = !std::is_same_v<decltype(&T::LateFrame), void (Component::*)()>;
    type.hasFixedStep = !std::is_same_v<decltype(&T::FixedStep), void (Component::*)()>;
    return type;
}
template <class T> ComponentType& ComponentTypeOf() {
    static ComponentType type = DescribeComponentType<T>();
    return type;
}

const ComponentType* FindComponentType(const std::string& name);
void AddComponentType(ComponentType& type, const char* name);

// Lets templates name a component type. In its source file: `static const RegisterComponent<Spinner> spinner("Spinner");`
template <class T> struct RegisterComponent {
    explicit RegisterComponent(const char* name) { AddComponentType(ComponentTypeOf<T>(), name); }
};

} // namespace engine
