#include "engine/object/SceneObject.h"

#include "engine/data/Log.h"
#include "engine/object/World.h"

#include <algorithm>

namespace engine {

Scene& SceneObject::GetScene() const {
    const SceneObject* top = this;
    while (top->parent) top = top->parent;
    return *top->scene;
}

void SceneObject::SetActive(bool active) {
    if (isActiveSelf == active || isDestroyed) return;
    isActiveSelf = active;
    if (!active) {
        if (isActiveInWorld) BecomeInactive();
    } else if (!parent || parent->isActiveInWorld) {
        MarkActive();
        if (!isHeld) WakeComponents();
    }
}

void SceneObject::MarkActive() {
    isActiveInWorld = true;
    for (SceneObject* child : children)
        if (child->isActiveSelf) child->MarkActive();
}

void SceneObject::WakeComponents() {
    isAwake = true;
    // A step may deactivate, destroy, add or move anything, so each is asked again before its turn.
    const std::vector<Ref<Component>> own(components.begin(), components.end());
    for (const Ref<Component>& component : own) {
        if (!isActiveInWorld) return;
        if (component) component->Wake();
    }
    const std::vector<Ref<SceneObject>> below(children.begin(), children.end());
    for (const Ref<SceneObject>& child : below) {
        if (!isActiveInWorld) return;
        if (child && child->isActiveInWorld && !child->isHeld) child->WakeComponents();
    }
}

void SceneObject::BecomeInactive() {
    if (!isActiveInWorld) return;
    isActiveInWorld = isAwake = false;
    const std::vector<Ref<Component>> own(components.begin(), components.end());
    for (const Ref<Component>& component : own) {
        if (!component || isActiveInWorld) continue;
        component->Sleep();
        if (component) component->StopRoutines();
    }
    const std::vector<Ref<SceneObject>> below(children.begin(), children.end());
    for (const Ref<SceneObject>& child : below)
        if (child && !isActiveInWorld) child->BecomeInactive();
}

bool SceneObject::IsDoomed() const { return isDoomed || isDestroyed || (parent && parent->IsDoomed()); }

void SceneObject::DestroyTree() {
    if (isDestroyed) return;
    isDestroyed = true; // from now on nothing can activate it or move below it
    isActiveSelf = false;
    BecomeInactive();
    const std::vector<Component*> own = components;
    for (Component* component : own) {
        component->RunLastSteps();
        World::Release(*component);
    }
    const std::vector<SceneObject*> below = children;
    for (SceneObject* child : below)
        if (child->parent == this) child->DestroyTree(); // unless a last step has moved it to safety
    transform.InvalidateReferences();
    InvalidateReferences();
    World::Release(*this);
}

void SceneObject::Detach() {
    std::vector<SceneObject*>& siblings = parent ? parent->children : scene->roots;
    std::erase(siblings, this);
    parent = nullptr;
    scene = nullptr;
}

bool SceneObject::Attach(SceneObject* newParent, Scene* newScene) {
    parent = newParent;
    scene = newParent ? nullptr : newScene;
    (newParent ? newParent->children : newScene->roots).push_back(this);
    return isActiveSelf && (!newParent || newParent->isActiveInWorld);
}

void SceneObject::SetParent(SceneObject* newParent, KeepPose keep) {
    if (newParent == parent || isDestroyed) return;
    if (newParent && (newParent->isDestroyed || newParent->IsChildOf(*this))) {
        LogError(Path(), ": cannot move below ", newParent->Path());
        return;
    }
    const Vector3 position = transform.Position(), scale = transform.Scale();
    const Quaternion rotation = transform.Rotation();
    Scene& oldScene = GetScene();
    Detach();
    const bool shallBeActive = Attach(newParent, &oldScene);
    transform.Invalidate();
    if (keep == KeepPose::World) {
        transform.SetPose(position, rotation);
        const Vector3 above = newParent ? newParent->transform.Scale() : Vector3::One();
        const auto divide = [](float a, float b) { return b == 0 ? a : a / b; };
        transform.SetLocalScale({divide(scale.x, above.x), divide(scale.y, above.y), divide(scale.z, above.z)});
    }
    for (const Ref<Component>& component : std::vector<Ref<Component>>(components.begin(), components.end()))
        if (component) component->ParentChanged(keep == KeepPose::World);
    if (!shallBeActive) return BecomeInactive();
    if (!isActiveInWorld) MarkActive();
    // It may also have been moved just before its turn to wake below its old parent.
    if (!isAwake && !isHeld) WakeComponents();
}

SceneObject* SceneObject::Child(int index) const { return index >= 0 && index < ChildCount() ? children[size_t(index)] : nullptr; }

void SceneObject::SetSiblingIndex(int index) {
    std::vector<SceneObject*>& siblings = parent ? parent->children : scene->roots;
    std::erase(siblings, this);
    siblings.insert(siblings.begin() + std::clamp(index, 0, int(siblings.size())), this);
}

bool SceneObject::IsChildOf(const SceneObject& other) const {
    for (const SceneObject* object = this; object; object = object->parent)
        if (object == &other) return true;
    return false;
}

SceneObject* SceneObject::Root() {
    SceneObject* top = this;
    while (top->parent) top = top->parent;
    return top;
}

SceneObject* SceneObject::Find(std::string_view path) {
    SceneObject* place = this;
    while (!path.empty() && place) {
        const size_t slash = path.find('/');
        const std::string_view step = path.substr(0, slash);
        path = slash == std::string_view::npos ? std::string_view{} : path.substr(slash + 1);
        if (step == "..") {
            place = place->parent;
        } else if (step != "." && !step.empty()) {
            const auto found = std::find_if(place->children.begin(), place->children.end(), [&](SceneObject* child) { return child->name == step; });
            place = found == place->children.end() ? nullptr : *found;
        }
    }
    return place;
}

std::string SceneObject::Path() const { return (parent ? parent->Path() : std::string()) + "/" + name; }

void SceneObject::ForEachDescendant(const std::function<void(SceneObject&)>& action) {
    action(*this);
    for (size_t i = 0; i < children.size(); ++i) children[i]->ForEachDescendant(action);
}

} // namespace engine
