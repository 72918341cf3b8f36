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

// A node of the scene: a name, a place, children and components. It belongs to its parent, or to its scene.
// Creation, destruction and scenes: World.h. Objects from data: Template.h.
class SceneObject : public Object {
public:
    std::string name;
    std::string tag;
    int layer = 0; // Layers.h
    Transform transform{*this};

    // ---- activity ----
    // Components live only while their object and all its parents are active. Activating runs their creation
    // steps inside the call; one of them may deactivate the object again.
    void SetActive(bool active);
    bool IsActiveSelf() const { return isActiveSelf; }
    bool IsActive() const { return isActiveInWorld; }

    // ---- hierarchy ----
    SceneObject* Parent() const { return parent; }
    Scene& GetScene() const;
    enum class KeepPose { World, Local }; // which placement stays when the parent changes
    void SetParent(SceneObject* newParent, KeepPose keep = KeepPose::World);
    const std::vector<SceneObject*>& Children() const { return children; }
    int ChildCount() const { return int(children.size()); }
    SceneObject* Child(int index) const; // none when there is no such child
    void SetSiblingIndex(int index);
    void MoveToFront() { SetSiblingIndex(0x7FFFFFFF); } // last sibling: drawn over the others
    bool IsChildOf(const SceneObject& other) const;     // also of itself
    SceneObject* Root();
    // "Child/Grandchild", with ".." for the parent and "." for itself; inactive ones are found too.
    SceneObject* Find(std::string_view path);
    std::string Path() const;                                                // from the top: "/Car/Body"
    void ForEachDescendant(const std::function<void(SceneObject&)>& action); // depth first, itself first

    bool isCopied = true; // with its parent; false for what a component makes while it runs, since its copy makes its own

    // ---- components ----
    template <class T> T& Add();
    Component* Add(const ComponentType& type);
    const std::vector<Component*>& Components() const { return components; }
    // The first component of a type, which may be an interface. Inactive ones are found unless said otherwise.
    template <class T> T* Get() const;
    template <class T> std::vector<T*> GetAll() const;
    template <class T> T* GetInChildren(bool includeInactive = true);
    template <class T> std::vector<T*> GetAllInChildren(bool includeInactive = true);
    template <class T> T* GetInParents();

protected:
    SceneObject() = default; // World::CreateObject makes them

private:
    friend class World;
    friend class Component;
    friend class Scene;

    void MarkActive();     // the whole tree first,
    void WakeComponents(); // then the steps
    void BecomeInactive();
    void DestroyTree();    // runs the last steps; references read none afterwards
    bool IsDoomed() const; // itself or with a parent
    bool Attach(SceneObject* newParent, Scene* newScene);
    void Detach();

    SceneObject* parent = nullptr;
    Scene* scene = nullptr;             // of a root object; children ask their root
    std::vector<SceneObject*> children; // the world owns objects and components; these only order them
    std::vector<Component*> components;
    bool isActiveSelf = true;
    bool isActiveInWorld = false;
    bool isAwake = false;  // its components have been told that it is active
    bool isDoomed = false; // at the end of the frame
    bool isDestroyed = false;
    bool isHeld = true; // under construction: no steps run yet
};

template <class T> T& SceneObject::Add() { return static_cast<T&>(*Add(ComponentTypeOf<T>())); }

template <class T> T* SceneObject::Get() const {
    for (Component* component : components)
        if (T* found = dynamic_cast<T*>(component)) return found;
    return nullptr;
}

template <class T> std::vector<T*> SceneObject::GetAll() const {
    std::vector<T*> all;
    for (Component* component : components)
        if (T* found = dynamic_cast<T*>(component)) all.push_back(found);
    return all;
}

template <class T> T* SceneObject::GetInChildren(bool includeInactive) {
    if (!includeInactive && !IsActive()) return nullptr;
    if (T* found = Get<T>()) return found;
    for (SceneObject* child : children)
        if (T* found = child->GetInChildren<T>(includeInactive)) return found;
    return nullptr;
}

template <class T> std::vector<T*> SceneObject::GetAllInChildren(bool includeInactive) {
    std::vector<T*> all;
    ForEachDescendant([&](SceneObject& object) {
        if (!includeInactive && !object.IsActive()) return;
        const std::vector<T*> found = object.GetAll<T>();
        all.insert(all.end(), found.begin(), found.end());
    });
    return all;
}

template <class T> T* SceneObject::GetInParents() {
    for (SceneObject* object = this; object; object = object->Parent())
        if (T* found = object->Get<T>()) return found;
    return nullptr;
}

} // namespace engine
