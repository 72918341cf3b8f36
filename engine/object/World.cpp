#include "engine/object/World.h"

#include "engine/data/Log.h"
#include "engine/object/StepLists.h"
#include "engine/time/Tween.h"

#include <algorithm>
#include <memory>
#include <unordered_map>

namespace engine {

Event<Scene&> World::sceneLoaded;
Event<Scene&> World::sceneUnloaded;

namespace {

struct WorldState {
    std::vector<std::unique_ptr<Scene>> scenes; // the first one is the kept scene, see KeptScene()
    Ref<Scene> activeScene;

    // All objects and components that aren't destroyed.
    std::unordered_map<const Object*, std::unique_ptr<Object>> ownedObjects;
    // Objects, components and scenes that were destroyed in this frame. They are deleted at its end, because their functions may still be
    // running.
    std::vector<std::unique_ptr<Object>> destroyedObjects;

    // Objects and components that `Destroy` was called for in this frame.
    std::vector<Ref<SceneObject>> objectsToDestroy;
    std::vector<Ref<Component>> componentsToDestroy;

    std::vector<Ref<SceneObject>> objectsUnderConstruction; // created during a ConstructionScope
};

WorldState& State() {
    static WorldState state;
    return state;
}

} // namespace

// Returns the scene for objects that are kept across scenes. Creates it if necessary. This scene is never the active one.
static Scene& KeptScene() {
    if (State().scenes.empty()) World::AddScene("Kept");
    return *State().scenes.front();
}

// ---- creating objects ----

SceneObject& World::CreateObject(std::string name, SceneObject* parent) {
    struct ConstructibleObject : SceneObject {}; // the constructor of SceneObject is protected
    SceneObject& object = TakeOwnership<SceneObject>(std::make_unique<ConstructibleObject>());
    object.name = std::move(name);
    object.isUnderConstruction = constructionScopeCount > 0;
    if (object.isUnderConstruction) State().objectsUnderConstruction.push_back(&object);

    if (parent) object.AttachTo(*parent);
    else object.AttachTo(ActiveScene());
    object.isActiveInWorld = object.ShouldBeActive();
    object.hasStartedComponents = object.isActiveInWorld && !object.isUnderConstruction;

    if (parent && parent->isDestroyed) {
        LogError(parent->Path(), ": is destroyed; \"", object.name, "\" cannot live below it");
        DestroyNow(&object);
    }
    return object;
}

void World::StartConstructedObjects() {
    const std::vector<Ref<SceneObject>> objects = std::exchange(State().objectsUnderConstruction, {});
    for (const Ref<SceneObject>& object : objects)
        if (object) object->isUnderConstruction = false;
    // Parents come first in this list, and also start the components of their children.
    for (const Ref<SceneObject>& object : objects)
        if (object && object->IsActive() && !object->hasStartedComponents) object->StartComponentsInTree();
}

// ---- copying objects ----

namespace {

class Copier {
public:
    // Copies an object, its children and the types of their components. The fields are copied later, when all objects that they may refer
    // to exist.
    SceneObject& CopyTree(SceneObject& original, SceneObject* parent) {
        // Get the children first, because the copy may become one of them.
        const std::vector<SceneObject*> children = original.Children();
        SceneObject& copy = World::CreateObject(original.name, parent);
        if (!rootCopy) rootCopy = &copy;
        CopyProperties(original, copy);
        for (Component* component : original.Components()) AddComponentOfSameType(*component, copy);
        for (SceneObject* child : children)
            if (child != rootCopy && child->isCopiedWithParent) CopyTree(*child, &copy);
        return copy;
    }

    void CopyComponentFields() const {
        for (const ComponentPair& pair : componentPairs) {
            const auto describeOriginal = [&pair](Fields& fields) { pair.original->Describe(fields); };
            const auto describeCopy = [&pair](Fields& fields) { pair.copy->Describe(fields); };
            CopyFields(describeOriginal, describeCopy, copies);
        }
    }

private:
    struct ComponentPair {
        Component* original;
        Component* copy;
    };

    void CopyProperties(SceneObject& original, SceneObject& copy) {
        copies[&original] = &copy;
        copies[&original.transform] = &copy.transform;
        copy.tag = original.tag;
        copy.layer = original.layer;
        copy.transform.SetLocalPosition(original.transform.LocalPosition());
        copy.transform.SetLocalRotation(original.transform.LocalRotation());
        copy.transform.SetLocalScale(original.transform.LocalScale());
        copy.SetActive(original.IsActiveSelf());
    }

    void AddComponentOfSameType(Component& original, SceneObject& object) {
        Component* copy = object.Add(*original.Type());
        copies[&original] = copy;
        componentPairs.push_back({&original, copy});
    }

    SceneObject* rootCopy = nullptr; // the copy of the object that was passed to World::Copy
    ObjectCopies copies;             // the copy of each original object, component and transform
    std::vector<ComponentPair> componentPairs;
};

} // namespace

SceneObject& World::Copy(SceneObject& original, SceneObject* parent) {
    const ConstructionScope construction;
    Copier copier;
    SceneObject& copy = copier.CopyTree(original, parent);
    copier.CopyComponentFields();
    return copy;
}

// ---- destroying objects ----

void World::StoreOwned(std::unique_ptr<Object> newObject) {
    const Object* address = newObject.get();
    State().ownedObjects.emplace(address, std::move(newObject));
}

void World::DeleteAtEndOfFrame(Object& object) {
    auto entry = State().ownedObjects.extract(&object);
    if (entry) State().destroyedObjects.push_back(std::move(entry.mapped()));
}

void World::Destroy(SceneObject* object) {
    if (!object) return;
    object->isToBeDestroyed = true;
    State().objectsToDestroy.push_back(object);
}

void World::Destroy(Component* component) {
    if (!component) return;
    component->isToBeDestroyed = true;
    State().componentsToDestroy.push_back(component);
}

void World::DestroyNow(SceneObject* object) {
    if (!object || object->isDestroyed) return;
    object->DestroyTree();
    // Only remove the object from the list of its siblings. Its own `parent` and `scene` can still be used until the end of the frame.
    std::erase(object->SiblingList(), object);
}

void World::DestroyNow(Component* component) {
    if (!component || component->isDestroyed) return;
    component->Shutdown();
    std::erase(component->object.components, component);
    DeleteAtEndOfFrame(*component);
}

void World::DestroyPending() {
    // Components may destroy further objects when they are destroyed themselves.
    while (!State().componentsToDestroy.empty() || !State().objectsToDestroy.empty()) {
        const auto components = std::exchange(State().componentsToDestroy, {});
        for (const Ref<Component>& component : components) DestroyNow(component.Get());
        const auto objects = std::exchange(State().objectsToDestroy, {});
        for (const Ref<SceneObject>& object : objects) DestroyNow(object.Get());
    }
    // The destructors of these objects may also destroy further objects.
    while (!State().destroyedObjects.empty()) {
        auto deletedObjects = std::exchange(State().destroyedObjects, {});
        deletedObjects.clear();
    }
}

// ---- finding objects ----

SceneObject* Scene::Find(std::string_view path) const {
    const size_t slash = path.find('/');
    const std::string_view rootName = path.substr(0, slash);
    const std::string_view pathFromRoot = slash == std::string_view::npos ? std::string_view{} : path.substr(slash + 1);
    for (SceneObject* root : roots) {
        if (root->name != rootName) continue;
        if (SceneObject* found = root->Find(pathFromRoot)) return found;
    }
    return nullptr;
}

template <class Predicate> static SceneObject* FindInTrees(const std::vector<SceneObject*>& objects, const Predicate& isWanted) {
    for (SceneObject* object : objects) {
        if (isWanted(*object)) return object;
        if (SceneObject* found = FindInTrees(object->Children(), isWanted)) return found;
    }
    return nullptr;
}

template <class Predicate> static SceneObject* FindInAllScenes(const Predicate& isWanted) {
    for (const auto& scene : State().scenes)
        if (SceneObject* found = FindInTrees(scene->Roots(), isWanted)) return found;
    return nullptr;
}

SceneObject* World::Find(std::string_view path) {
    if (path.starts_with('/')) path.remove_prefix(1);
    for (const auto& scene : State().scenes)
        if (SceneObject* found = scene->Find(path)) return found;
    const bool isName = path.find('/') == std::string_view::npos;
    if (!isName) return nullptr;
    return FindInAllScenes([&](const SceneObject& object) { return object.name == path; });
}

SceneObject* World::FindByTag(std::string_view tag) {
    return FindInAllScenes([&](const SceneObject& object) { return object.IsActive() && object.tag == tag; });
}

// ---- scenes ----

Scene& World::AddScene(std::string name, int buildIndex) {
    if (State().scenes.empty() && name != "Kept") AddScene("Kept"); // the kept scene must be the first in the list
    auto scene = std::make_unique<Scene>();
    scene->name = std::move(name);
    scene->buildIndex = buildIndex;
    State().scenes.push_back(std::move(scene));
    return *State().scenes.back();
}

void World::RemoveScene(Scene& scene) {
    if (&scene == &KeptScene() || scene.isEnding) return;
    scene.isEnding = true; // from now on, new objects go to another scene
    DestroyObjectsOf(scene);
    const auto isThisScene = [&](const std::unique_ptr<Scene>& candidate) { return candidate.get() == &scene; };
    const auto entry = std::find_if(State().scenes.begin(), State().scenes.end(), isThisScene);
    State().destroyedObjects.push_back(std::move(*entry));
    State().scenes.erase(entry);
    scene.InvalidateReferences();
    if (!scene.isLoading) sceneUnloaded.Raise(scene); // for a scene that couldn't be loaded, sceneLoaded wasn't raised either
}

void World::DestroyObjectsOf(Scene& scene) {
    // Continue until the scene is empty, because components may add objects while they are destroyed.
    std::vector<SceneObject*> remainingRoots = scene.roots;
    while (!remainingRoots.empty()) {
        // Destroy the last object first, because objects may need those that were created before them.
        for (size_t i = remainingRoots.size(); i-- > 0;) {
            SceneObject* root = remainingRoots[i];
            const bool isStillInScene = root->scene == &scene;
            if (isStillInScene) DestroyNow(root);
        }
        remainingRoots = scene.roots;
        // A destroyed object is still in the list if this function was called by one of its own components.
        std::erase_if(remainingRoots, [](const SceneObject* root) { return root->isDestroyed; });
    }
}

void World::MoveToScene(SceneObject& object, Scene& scene) {
    if (object.parent) object.SetParent(nullptr);
    if (object.scene == &scene) return;
    object.Detach();
    object.AttachTo(scene);
}

void World::KeepAcrossScenes(SceneObject& object) { MoveToScene(object, KeptScene()); }
bool World::IsKeptAcrossScenes(const SceneObject& object) { return &object.GetScene() == &KeptScene(); }

std::vector<Scene*> World::Scenes() {
    std::vector<Scene*> scenes;
    for (const auto& scene : State().scenes) scenes.push_back(scene.get());
    return scenes;
}

Scene* World::FindScene(std::string_view name) {
    for (const auto& scene : State().scenes)
        if (scene->name == name) return scene.get();
    return nullptr;
}

Scene& World::ActiveScene() {
    Ref<Scene>& active = State().activeScene;
    if (active && !active->isEnding) return *active;

    KeptScene(); // makes sure that the list isn't empty
    const auto sceneAfterKept = State().scenes.begin() + 1;
    const auto nextScene = std::find_if(sceneAfterKept, State().scenes.end(), [](const auto& scene) { return !scene->isEnding; });
    Scene& newActiveScene = nextScene == State().scenes.end() ? AddScene("Main") : **nextScene;
    active = &newActiveScene;
    return newActiveScene;
}

void World::SetActiveScene(Scene& scene) { State().activeScene = &scene; }

// ---- steps of a frame ----

void World::RunFirstFrames() {
    // The list can grow in this loop: a component that is activated in another component's FirstFrame gets its own FirstFrame in the same loop.
    std::vector<Component*>& components = StepLists::awaitingFirstFrame;
    for (size_t i = 0; i < components.size(); ++i) {
        Component* component = components[i];
        if (!component || component->hasHadFirstFrame) continue;
        if (component->isToBeDestroyed || component->object.IsToBeDestroyed()) continue;
        component->hasHadFirstFrame = true;
        component->FirstFrame();
    }
    components.clear();
}

void World::RunFixedSteps() {
    StepLists::fixedStep.ForEach([](Component& component) {
        if (component.hasHadFirstFrame) component.FixedStep();
    });
}

void World::RunFrames() {
    StepLists::frame.ForEach([](Component& component) {
        if (component.hasHadFirstFrame) component.Frame();
    });
}

void World::RunLateFrames() {
    StepLists::lateFrame.ForEach([](Component& component) {
        if (component.hasHadFirstFrame) component.LateFrame();
    });
}

template <class Action> static void ForEachRunningComponent(Action action) {
    std::vector<Ref<Component>> components;
    for (Component* component : World::FindComponents<Component>()) components.push_back(component);
    for (const Ref<Component>& component : components)
        if (component && component->IsRunning()) action(*component);
}

void World::NotifyPaused(bool isPaused) {
    ForEachRunningComponent([&](Component& component) { component.ApplicationPaused(isPaused); });
}

void World::NotifyQuit() {
    ForEachRunningComponent([](Component& component) { component.ApplicationQuit(); });
}

void World::Clear() {
    while (State().scenes.size() > 1) RemoveScene(*State().scenes.back());
    DestroyObjectsOf(KeptScene());
    DestroyPending();
    State().scenes.clear();
    Routines::StopAll();
    Tweens::Clear();
}

} // namespace engine
