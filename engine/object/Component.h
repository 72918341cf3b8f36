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

// Everything in the game is made of these classes:
//
// SceneObject   has a name, a position, children and components
// Component     gives its object a behaviour or a look. Most of the game's own classes are components
// Scene         a tree of scene objects that are loaded together
// World         creates, finds and destroys objects, and calls all components in each frame
//
// Objects are usually not created in code, but described in JSON files: see Template.h and SceneLoading.h. `Ref` is a pointer to an object
// that can be destroyed, and `Event` calls functions that were registered for it. `App::Frame` shows the order of everything that happens
// in a frame.
namespace engine {

class SceneObject;
class Transform;
struct ComponentType;

// Base class of all components. A component runs while it is enabled, and while its object and all parents of this object are active.
//
// A derived class overrides the steps that it needs. The overriding functions must be public.
//
// Created      is called once, when the object becomes active for the first time, even if the component is disabled
// Activated    is called each time the component starts running
// FirstFrame   is called once, after the first Activated and before the first Frame or FixedStep
// FixedStep    is called before each physics step
// Frame        is called once in each frame
// LateFrame    is called once in each frame, after all routines and tweens
// Deactivated  is called each time the component stops running
// Destroyed    is called once, but only if Created was called
//
// In FixedStep, Frame and LateFrame, components with a lower `frameOrder` are called first. It is 0, unless the class declares
// `static constexpr int frameOrder`. Components with the same value are called in the order in which they were activated.
class Component : public Object {
public:
    Component();
    ~Component() override;

    SceneObject& object; // the object that has this component
    Transform& transform;

    virtual void Created() {}
    virtual void Activated() {}
    virtual void FirstFrame() {}
    virtual void FixedStep() {}
    virtual void Frame() {}
    virtual void LateFrame() {}
    virtual void Deactivated() {}
    virtual void Destroyed() {}

    // ---- notifications ----
    virtual void ApplicationPaused(bool /*paused*/) {} // called when the app goes to the background or comes back
    virtual void ApplicationQuit() {}
    virtual void RectSizeChanged() {}                     // called when the UiRect of the same object has a new size
    virtual void ParentChanged(bool /*keptWorldPose*/) {} // called when the object gets another parent, even while it is inactive

    // Names the fields that templates can set, and the operations that they can call. Copies of the component get the same values.
    // An override calls the function of its base class first.
    virtual void Describe(Fields& fields);

    bool IsEnabled() const { return isEnabled; }
    void SetEnabled(bool enabled);
    bool IsRunning() const { return isRunning; }
    const std::string& TypeName() const;
    const ComponentType* Type() const { return type; }

    // Runs the routine immediately up to its first wait. The routine ends early if the object becomes inactive or this component is
    // destroyed, but not if the component is disabled.
    RoutineHandle StartRoutine(Routine routine);
    void StopRoutines();
    // Calls the action after some seconds of game time, even if the object is inactive by then. Doesn't call the action if this component
    // was destroyed.
    RoutineHandle CallAfter(float seconds, std::function<void()> action);

    // Calls an operation that `Describe` names. Returns false and logs an error if there is none with this name.
    bool CallOperation(const std::string& name, const Value& argument = {});

private:
    friend class World;
    friend class SceneObject;
    friend class StepLists;
    void StartRunning(); // calls Created and Activated if they are due
    void StopRunning();  // calls Deactivated if it is due
    void Shutdown();     // calls Deactivated and Destroyed if they are due, and ends all routines
    RoutineHandle StartAndAddTo(std::vector<RoutineHandle>& list, Routine routine);

    const ComponentType* type = nullptr;
    std::vector<RoutineHandle> routines;
    std::vector<RoutineHandle> delayedCalls;           // started by CallAfter
    size_t stepListIndices[StepLists::StepCount] = {}; // the position of this component in each list of StepLists
    bool isEnabled = true;
    bool isCreated = false; // true if Created was called
    bool isRunning = false;
    bool hasHadFirstFrame = false;
    bool isToBeDestroyed = false; // true if the component will be destroyed at the end of the frame
    bool isDestroyed = false;
};

// ---- component types ----

// Allows templates to create components of type T. Put this into the source file of T:
//
//     static const RegisterComponent<Spinner> spinner("Spinner");
template <class T> struct RegisterComponent { explicit RegisterComponent(const char* name); };

// What the engine knows about a class that is derived from Component.
struct ComponentType {
    std::string name; // the name that templates use; the name of the class if it isn't registered
    std::unique_ptr<Component> (*create)();
    int frameOrder = 0;
    bool hasFrame = false, hasLateFrame = false, hasFixedStep = false; // true if the class overrides this step; otherwise the step isn't called
};

const ComponentType* FindComponentType(const std::string& name); // returns null if no type is registered with this name
void RegisterComponentType(ComponentType& type, const char* name);
std::string ReadableTypeName(const char* compilerName); // converts the result of `typeid(T).name()` into the name of the class

template <class T> ComponentType DescribeComponentType() {
    ComponentType type;
    type.name = ReadableTypeName(typeid(T).name());
    type.create = [] { return std::unique_ptr<Component>(std::make_unique<T>()); };
    if constexpr (requires { T::frameOrder; }) type.frameOrder = T::frameOrder;
    type.hasFrame = !std::is_same_v<decltype(&T::Frame), void (Component::*)()>;
    type.hasLateFrame = !std::is_same_v<decltype(&T::LateFrame), void (Component::*)()>;
    type.hasFixedStep = !std::is_same_v<decltype(&T::FixedStep), void (Component::*)()>;
    return type;
}

template <class T> ComponentType& ComponentTypeOf() {
    static ComponentType type = DescribeComponentType<T>();
    return type;
}

template <class T> RegisterComponent<T>::RegisterComponent(const char* name) { RegisterComponentType(ComponentTypeOf<T>(), name); }

} // namespace engine
