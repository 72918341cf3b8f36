#pragma once
#include "engine/object/Component.h"
#include "engine/object/Transform.h"

#include <functional>
#include <memory>
#include <string>
#include <string_view>
#include <vector>

namespace engine {

class Scene;

// An object in a scene, such as a car, a lamp or a button. What it does and how it looks is up to its components. It can have child
// objects, which move and disappear together with it.
//
// `World::CreateObject` and `Template::Instantiate` create objects, and `World::Destroy` destroys them.
class SceneObject : public Object {
public:
    std::string name;
    std::string tag;
    int layer = 0; // see Layers.h
    Transform transform{*this};

    // ---- activity ----
    // An inactive object is invisible, and its components don't run. The same is true for all objects below it.

    // Calls Activated or Deactivated of the components before it returns. If a parent is inactive, Activated is only called when the parent becomes
    // active. These functions may call `SetActive` again, so check `IsActive` afterwards if it matters.
    void SetActive(bool active);
    bool IsActiveSelf() const { return isActiveSelf; } // returns what `SetActive` has set, even if a parent is inactive
    bool IsActive() const { return isActiveInWorld; }  // returns true if the object and all its parents are active

    // ---- hierarchy ----
    SceneObject* Parent() const { return parent; } // null if this is a root object
    Scene& GetScene() const;
    // What stays the same when an object gets another parent: its pose in the world, or its pose relative to the parent.
    enum class KeepPose { World, Local };
    void SetParent(SceneObject* newParent, KeepPose keep = KeepPose::World); // null makes this a root object
    const std::vector<SceneObject*>& Children() const { return children; }
    int ChildCount() const { return int(children.size()); }
    SceneObject* Child(int index) const;                // returns null if there is no such child
    void SetSiblingIndex(int index);                    // sets the object's position in its parent's list of children
    void MoveToFront() { SetSiblingIndex(0x7FFFFFFF); } // makes this the last child; in the user interface, it is then drawn over its siblings
    bool IsChildOf(const SceneObject& other) const;     // returns true for children at any depth, and also if `other` is this object
    SceneObject* Root();

    // Finds an object by its path from this one: "Child/Grandchild", ".." for the parent, "." for this object. Also finds inactive objects.
    // Returns null if there is none.
    SceneObject* Find(std::string_view path);
    std::string Path() const; // returns the path from the root object, such as "/Car/Body"
    // Calls the action for this object, its children, their children and so on. Parents come before their children.
    void ForEachDescendant(const std::function<void(SceneObject&)>& action);

    // Set this to false for an object that a component creates. The object is then left out when its parent is copied, because the copy of the
    // component creates its own object.
    bool isCopiedWithParent = true;

    // ---- components ----
    template <class T> T& Add();
    Component* Add(const ComponentType& type);
    const std::vector<Component*>& Components() const { return components; }

    // These functions find components of the class T or of classes that are derived from it. T can also be an interface. The functions that
    // return one component return the first one, or null if there is none.
    template <class T> T* Get() const;
    template <class T> std::vector<T*> GetAll() const;
    // These functions search this object first, then its children at any depth.
    template <class T> T* GetInChildren(bool includeInactive = true);
    template <class T> std::vector<T*> GetAllInChildren(bool includeInactive = true);
    // Searches this object first, then its parents.
    template <class T> T* GetInParents();

protected:
    SceneObject() = default; // only `World::CreateObject` creates objects

private:
    friend class World;
    friend class Component;

    bool ShouldBeActive() const;
    // To activate an object, call `MarkTreeActive` before `StartComponentsInTree`. When the components start, `IsActive` is then already
    // correct for all objects.
    void MarkTreeActive();
    void StartComponentsInTree();
    void ActivateAfterMove(); // called when the object gets an active parent; does nothing if its components are already running
    void Deactivate();
    void DestroyTree(); // destroys this object and all objects below it
    bool IsToBeDestroyed() const;
    void Detach(); // removes the object from its parent or scene; call `AttachTo` afterwards
    void AttachTo(SceneObject& newParent);
    void AttachTo(Scene& newScene);
    std::vector<SceneObject*>& SiblingList(); // returns the list that contains this object and its siblings

    SceneObject* parent = nullptr;
    Scene* scene = nullptr; // only set for root objects
    std::vector<SceneObject*> children;
    std::vector<Component*> components; // World owns all objects and components
    bool isActiveSelf = true;
    bool isActiveInWorld = false;
    bool hasStartedComponents = false; // true if StartComponentsInTree was called since the object became active
    bool isToBeDestroyed = false;      // true if the object will be destroyed at the end of the frame
    bool isDestroyed = false;
    bool isUnderConstruction = true; // true while a World::ConstructionScope delays the steps of the components
};

template <class T> T& SceneObject::Add() { return static_cast<T&>(*Add(ComponentTypeOf<T>())); }

template <class T> T* SceneObject::Get() const {
    for (Component* component : components)
        if (T* found = dynamic_cast<T*>(component)) return found;
    return nullptr;
}

template <class T> std::vector<T*> SceneObject::GetAll() const {
    std::vector<T*> result;
    for (Component* component : components)
        if (T* found = dynamic_cast<T*>(component)) result.push_back(found);
    return result;
}

template <class T> T* SceneObject::GetInChildren(bool includeInactive) {
    if (!includeInactive && !IsActive()) return nullptr;
    if (T* found = Get<T>()) return found;
    for (SceneObject* child : children)
        if (T* found = child->GetInChildren<T>(includeInactive)) return found;
    return nullptr;
}

template <class T> std::vector<T*> SceneObject::GetAllInChildren(bool includeInactive) {
    std::vector<T*> result;
    ForEachDescendant([&](SceneObject& object) {
        if (!includeInactive && !object.IsActive()) return;
        const std::vector<T*> found = object.GetAll<T>();
        result.insert(result.end(), found.begin(), found.end());
    });
    return result;
}

template <class T> T* SceneObject::GetInParents() {
    for (SceneObject* object = this; object; object = object->Parent())
        if (T* found = object->Get<T>()) return found;
    return nullptr;
}

} // namespace engine
