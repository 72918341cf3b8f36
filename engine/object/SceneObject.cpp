/*
 * Keeps the tree of scene objects and works out from it which components run. `isActiveInWorld`
 * stores the result of an object's own flag combined with its parent's, so changes of a flag or a
 * parent have to be passed down the tree. `SetActive` and `SetParent` end in one of two paths:
 * `MarkTreeActive` followed by `StartComponentsInTree`, or `Deactivate`, which `DestroyTree` uses
 * too. Components are called in the middle of these walks and may change the tree, so the loops
 * check the state again before each entry.
 */
#include "engine/object/SceneObject.h"

#include "engine/data/Log.h"
#include "engine/object/World.h"

#include <algorithm>

namespace engine {

// When a component is activated or deactivated, it may destroy, move or add any object or component. Loops that call such functions therefore
// go through a copy of the list. An entry of the copy is null if the object or component was destroyed.
template <class T> static std::vector<Ref<T>> CopyAsRefs(const std::vector<T*>& list) { return std::vector<Ref<T>>(list.begin(), list.end()); }

// ---- activity ----

bool SceneObject::ShouldBeActive() const { return isActiveSelf && (!parent || parent->isActiveInWorld); }

void SceneObject::SetActive(bool active) {
    if (isActiveSelf == active || isDestroyed) return;
    isActiveSelf = active;
    if (!active) {
        Deactivate();
        return;
    }
    // Below an inactive parent, only the flag is stored. `MarkTreeActive` reads it when the parent
    // becomes active.
    if (!ShouldBeActive()) return;
    MarkTreeActive();
    if (!isUnderConstruction) StartComponentsInTree();
}

void SceneObject::MarkTreeActive() {
    isActiveInWorld = true;
    // No component runs in this loop, so it needs no copy of the list. A child that is switched
    // off itself ends the descent, and everything below it stays inactive.
    for (SceneObject* child : children)
        if (child->isActiveSelf) child->MarkTreeActive();
}

void SceneObject::StartComponentsInTree() {
    // Set before the first component starts. If that component moves the object,
    // `ActivateAfterMove` then doesn't start the components a second time.
    hasStartedComponents = true;
    for (const Ref<Component>& component : CopyAsRefs(components)) {
        // An earlier component may have deactivated the object. Starting the others now would
        // leave them running in an inactive object.
        if (!isActiveInWorld) return;
        if (component) component->StartRunning();
    }
    for (const Ref<SceneObject>& child : CopyAsRefs(children)) {
        if (!isActiveInWorld) return;
        if (child && child->isActiveInWorld && !child->isUnderConstruction) child->StartComponentsInTree();
    }
}

void SceneObject::Deactivate() {
    if (!isActiveInWorld) return;
    // Cleared before the components stop, so that `IsActive` already returns false for them and a
    // nested call returns at once.
    isActiveInWorld = false;
    hasStartedComponents = false;
    for (const Ref<Component>& component : CopyAsRefs(components)) {
        // If a component activates the object again while it stops, the remaining components are
        // left alone.
        if (!component || isActiveInWorld) continue;
        component->StopRunning();
        // Checked again, because `StopRunning` may have destroyed the component.
        if (component) component->StopRoutines();
    }
    for (const Ref<SceneObject>& child : CopyAsRefs(children))
        if (child && !isActiveInWorld) child->Deactivate();
}

// ---- destruction ----

bool SceneObject::IsToBeDestroyed() const { return isToBeDestroyed || isDestroyed || (parent && parent->IsToBeDestroyed()); }

void SceneObject::DestroyTree() {
    if (isDestroyed) return;
    isDestroyed = true; // from now on, the object can't be activated, and no other object can be moved below it
    isActiveSelf = false;
    // Comes before the loop below, so that the components stop running before their `Shutdown`.
    Deactivate();
    const std::vector<Component*> destroyedComponents = components;
    for (Component* component : destroyedComponents) {
        component->Shutdown();
        World::DeleteAtEndOfFrame(*component);
    }
    const std::vector<SceneObject*> previousChildren = children;
    for (SceneObject* child : previousChildren) {
        const bool isStillChild = child->parent == this; // a component may have moved the child to another parent to save it
        if (isStillChild) child->DestroyTree();
    }
    // From here on, a `Ref` to this object is null, although its memory stays until the end of the
    // frame.
    transform.InvalidateReferences();
    InvalidateReferences();
    World::DeleteAtEndOfFrame(*this);
}

// ---- hierarchy ----

Scene& SceneObject::GetScene() const {
    // Only root objects store their scene, so moving a tree to another scene doesn't have to
    // update the objects below the root.
    const SceneObject* root = this;
    while (root->parent) root = root->parent;
    return *root->scene;
}

std::vector<SceneObject*>& SceneObject::SiblingList() { return parent ? parent->children : scene->roots; }

void SceneObject::Detach() {
    // Must come first, because `SiblingList` uses `parent` and `scene` to find the list.
    std::erase(SiblingList(), this);
    parent = nullptr;
    scene = nullptr;
}

void SceneObject::AttachTo(SceneObject& newParent) {
    parent = &newParent;
    newParent.children.push_back(this);
}

void SceneObject::AttachTo(Scene& newScene) {
    scene = &newScene;
    newScene.roots.push_back(this);
}

// Returns the local scale that gives an object this scale in the world.
static Vector3 LocalScaleFor(Vector3 worldScale, const SceneObject* parent) {
    const Vector3 parentScale = parent ? parent->transform.Scale() : Vector3::One();
    // A world scale of 6 below a parent scale of 2 gives 3. If the parent's scale is 0, no local
    // scale can give the wanted result, so the value is kept instead of dividing by zero.
    const auto divide = [](float value, float divisor) { return divisor == 0 ? value : value / divisor; };
    return {divide(worldScale.x, parentScale.x), divide(worldScale.y, parentScale.y), divide(worldScale.z, parentScale.z)};
}

void SceneObject::SetParent(SceneObject* newParent, KeepPose keep) {
    if (newParent == parent || isDestroyed) return;
    // `IsChildOf` also returns true for the object itself. This check keeps the tree free of
    // cycles, in which the loops that walk up to the root would never end.
    if (newParent && (newParent->isDestroyed || newParent->IsChildOf(*this))) {
        LogError(Path(), ": cannot move below ", newParent->Path());
        return;
    }
    // The world pose depends on the old parent, so it is read before `Detach`.
    const Vector3 position = transform.Position();
    const Quaternion rotation = transform.Rotation();
    const Vector3 scale = transform.Scale();

    // Also needed before `Detach`, which clears the pointers that lead to the scene.
    Scene& currentScene = GetScene();
    Detach();
    if (newParent) AttachTo(*newParent);
    else AttachTo(currentScene);
    const bool shouldBeActive = ShouldBeActive();

    // Needed for `KeepPose::Local` too: the local values stay, but the pose in the world changes
    // with the parent.
    transform.Invalidate();
    if (keep == KeepPose::World) {
        transform.SetPose(position, rotation);
        transform.SetLocalScale(LocalScaleFor(scale, newParent));
    }
    for (const Ref<Component>& component : CopyAsRefs(components))
        if (component) component->ParentChanged(keep == KeepPose::World);

    if (shouldBeActive) ActivateAfterMove();
    else Deactivate();
}

void SceneObject::ActivateAfterMove() {
    if (!isActiveInWorld) MarkTreeActive();
    // The components of an active object may not be running yet. This happens if the object is moved while its previous parent is being
    // activated.
    if (!hasStartedComponents && !isUnderConstruction) StartComponentsInTree();
}

SceneObject* SceneObject::Child(int index) const {
    const bool exists = index >= 0 && index < ChildCount();
    return exists ? children[size_t(index)] : nullptr;
}

void SceneObject::SetSiblingIndex(int index) {
    std::vector<SceneObject*>& siblings = SiblingList();
    std::erase(siblings, this);
    // The limit is the size without this object. In A, B, C, moving A to index 2 leaves B, C and
    // then gives B, C, A. Larger values also mean the end, and negative ones the start.
    siblings.insert(siblings.begin() + std::clamp(index, 0, int(siblings.size())), this);
}

bool SceneObject::IsChildOf(const SceneObject& other) const {
    for (const SceneObject* object = this; object; object = object->parent)
        if (object == &other) return true;
    return false;
}

SceneObject* SceneObject::Root() {
    SceneObject* root = this;
    while (root->parent) root = root->parent;
    return root;
}

// If several children have the same name, the first one is found.
static SceneObject* FindChild(const SceneObject& parent, std::string_view name) {
    for (SceneObject* child : parent.Children())
        if (child->name == name) return child;
    return nullptr;
}

SceneObject* SceneObject::Find(std::string_view path) {
    SceneObject* object = this;
    while (!path.empty() && object) {
        const size_t slash = path.find('/');
        const std::string_view name = path.substr(0, slash);
        path = slash == std::string_view::npos ? std::string_view{} : path.substr(slash + 1);
        // Above a root object, ".." gives null, which ends the loop. Empty names are skipped, so
        // "/Body" and "Body" find the same child, and an empty path returns this object.
        if (name == "..") object = object->parent;
        else if (name != "." && !name.empty()) object = FindChild(*object, name);
    }
    return object;
}

std::string SceneObject::Path() const { return (parent ? parent->Path() : std::string()) + "/" + name; }

void SceneObject::ForEachDescendant(const std::function<void(SceneObject&)>& action) {
    action(*this);
    // The size is read again in each pass, so children that the action appends here are visited
    // too.
    for (size_t i = 0; i < children.size(); ++i) children[i]->ForEachDescendant(action); // by index, because the action may add children
}

} // namespace engine
