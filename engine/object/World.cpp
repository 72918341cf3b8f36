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
    std::vector<std::unique_ptr<Scene>> scenes; // the first holds the kept objects
    Ref<Scene> active;
    std::vector<Ref<SceneObject>> doomedObjects; // at the end of the frame
    std::vector<Ref<Component>> doomedComponents;
    std::unordered_map<const Object*, std::unique_ptr<Object>> living;
    std::vector<std::unique_ptr<Object>> dead; // readable until the end of the frame, for steps that are still running
    std::vector<Ref<SceneObject>> heldObjects;
};
WorldState& State() {
    static WorldState state;
    return state;
}
} // namespace

static Scene& KeptScene() {
    if (State().scenes.empty()) World::AddScene("Kept");
    return *State().scenes.front();
}

SceneObject& World::CreateObject(std::string name, SceneObject* parent) {
    struct Constructible : SceneObject {};
    SceneObject& object = Own<SceneObject>(std::make_unique<Constructible>());
    object.name = std::move(name);
    object.isHeld = heldConstructions > 0;
    if (object.isHeld) State().heldObjects.push_back(&object);
    object.isActiveInWorld = object.Attach(parent, parent ? nullptr : &ActiveScene());
    object.isAwake = object.isActiveInWorld && !object.isHeld;
    if (parent && parent->isDestroyed) {
        LogError(parent->Path(), ": is destroyed; \"", object.name, "\" cannot live below it");
        DestroyNow(&object);
    }
    return object;
}

void World::ReleaseConstruction() {
    const std::vector<Ref<SceneObject>> held = std::move(State().heldObjects);
    State().heldObjects.clear();
    for (const Ref<SceneObject>& object : held)
        if (object) object->isHeld = false;
    // Parents come before their children, and wake them.
    for (const Ref<SceneObject>& object : held)
        if (object && object->IsActive() && !object->isAwake) object->WakeComponents();
}

void World::Keep(std::unique_ptr<Object> made) {
    const Object* address = made.get();
    State().living.emplace(address, std::move(made));
}

void World::Release(Object& object) {
    auto owned = State().living.extract(&object);
    if (owned) State().dead.push_back(std::move(owned.mapped()));
}

void World::Destroy(SceneObject* object) {
    if (!object) return;
    object->isDoomed = true;
    State().doomedObjects.push_back(object);
}

void World::Destroy(Component* component) {
    if (!component) return;
    component->isDoomed = true;
    State().doomedComponents.push_back(component);
}

void World::DestroyNow(SceneObject* object) {
    if (!object || object->isDestroyed) return;
    object->DestroyTree();
    // Only out of the list: parent and scene can still be asked for until the frame ends.
    std::erase(object->parent ? object->parent->children : object->scene->roots, object);
}

void World::DestroyNow(Component* component) {
    if (!component || component->isDestroyed) return;
    component->RunLastSteps();
    std::erase(component->object.components, component);
    Release(*component);
}

void World::DestroyPending() {
    // A last step may doom others.
    while (!State().doomedComponents.empty() || !State().doomedObjects.empty()) {
        const auto components = std::exchange(State().doomedComponents, {});
        for (const Ref<Component>& component : components) DestroyNow(component.Get());
        const auto objects = std::exchange(State().doomedObjects, {});
        for (const Ref<SceneObject>& object : objects) DestroyNow(object.Get());
    }
    while (!State().dead.empty()) std::exchange(State().dead, {}).clear(); // a destructor may destroy others
}

void World::MoveToScene(SceneObject& root, Scene& scene) {
    if (root.parent) root.SetParent(nullptr);
    if (root.scene == &scene) return;
    root.Detach();
    root.Attach(nullptr, &scene);
}

void World::KeepAcrossScenes(SceneObject& root) { MoveToScene(root, KeptScene()); }
bool World::IsKeptAcrossScenes(const SceneObject& object) { return &object.GetScene() == &KeptScene(); }

// ---- copying ----

namespace {
class Copier {
public:
    ObjectCopies copies;

    SceneObject& CopyTree(SceneObject& original, SceneObject* parent) {
        const std::vector<SceneObject*> children = original.Children(); // before the copy may join them
        SceneObject& copy = World::CreateObject(original.name, parent);
        if (!top) top = &copy;
        copies[&original] = &copy;
        copies[&original.transform] = &copy.transform;
        copy.tag = original.tag;
        copy.layer = original.layer;
        copy.transform.SetLocalPosition(original.transform.LocalPosition());
        copy.transform.SetLocalRotation(original.transform.LocalRotation());
        copy.transform.SetLocalScale(original.transform.LocalScale());
        copy.SetActive(original.IsActiveSelf());
        for (Component* component : original.Components()) {
            Component* twin = copy.Add(*component->Type());
            copies[component] = twin;
            pairs.emplace_back(component, twin);
        }
        for (SceneObject* child : children)
            if (child != top && child->isCopied) CopyTree(*child, &copy);
        return copy;
    }
    void CopyAllFields() const {
        for (const auto& [from, to] : pairs) CopyFields([&](Fields& fields) { from->Describe(fields); }, [&](Fields& fields) { to->Describe(fields); }, copies);
    }

private:
    SceneObject* top = nullptr;
    std::vector<std::pair<Component*, Component*>> pairs;
};
} // namespace

SceneObject& World::Copy(SceneObject& original, SceneObject* parent) {
    const ConstructionScope construction;
    Copier copier;
    SceneObject& copy = copier.CopyTree(original, parent);
    copier.CopyAllFields();
    return copy;
}

// ---- finding ----

SceneObject* Scene::Find(std::string_view path) const {
    const size_t slash = path.find('/');
    for (SceneObject* root : roots)
        if (root->name == path.substr(0, slash))
            if (SceneObject* found = slash == std::string_view::npos ? root : root->Find(path.substr(slash + 1))) return found;
    return nullptr;
}

template <class Fits> static SceneObject* FindFirst(const std::vector<SceneObject*>& objects, const Fits& fits) {
    for (SceneObject* object : objects) {
        if (fits(*object)) return object;
        if (SceneObject* found = FindFirst(object->Children(), fits)) return found;
    }
    return nullptr;
}

template <class Fits> static SceneObject* FindFirst(const Fits& fits) {
    for (const auto& scene : State().scenes)
        if (SceneObject* found = FindFirst(scene->Roots(), fits)) return found;
    return nullptr;
}

SceneObject* World::Find(std::string_view path) {
    if (path.starts_with('/')) path.remove_prefix(1);
    for (const auto& scene : State().scenes)
        if (SceneObject* found = scene->Find(path)) return found;
    if (path.find('/') != std::string_view::npos) return nullptr;
    return FindFirst([&](const SceneObject& object) { return object.name == path; });
}

SceneObject* World::FindByTag(std::string_view tag) {
    return FindFirst([&](const SceneObject& object) { return object.IsActive() && object.tag == tag; });
}

// ---- scenes ----

Scene& World::AddScene(std::string name, int buildIndex) {
    if (State().scenes.empty() && name != "Kept") AddScene("Kept");
    auto scene = std::make_unique<Scene>();
    scene->name = std::move(name);
    scene->buildIndex = buildIndex;
    State().scenes.push_back(std::move(scene));
    return *State().scenes.back();
}

void World::RemoveScene(Scene& scene) {
    if (&scene == &KeptScene() || scene.isEnding) return;
    scene.isEnding = true; // what its objects make in their last steps goes to another one
    EndObjects(scene);
    const auto place = std::find_if(State().scenes.begin(), State().scenes.end(), [&](const auto& owned) { return owned.get() == &scene; });
    State().dead.push_back(std::move(*place));
    State().scenes.erase(place);
    scene.InvalidateReferences();
    if (!scene.isLoading) sceneUnloaded.Raise(scene);
}

void World::EndObjects(Scene& scene) {
    for (std::vector<SceneObject*> rest = scene.roots; !rest.empty();) {
        for (size_t i = rest.size(); i-- > 0;) // those that came later may need those before them
            if (rest[i]->scene == &scene) DestroyNow(rest[i]);
        rest = scene.roots;
        std::erase_if(rest, [](const SceneObject* root) { return root->isDestroyed; }); // its last steps led here
    }
}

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
    if (State().active && !State().active->isEnding) return *State().active;
    KeptScene(); // which is never the active one
    const auto next = std::find_if(State().scenes.begin() + 1, State().scenes.end(), [](const auto& scene) { return !scene->isEnding; });
    Scene& active = next == State().scenes.end() ? AddScene("Main") : **next;
    State().active = &active;
    return active;
}

void World::SetActiveScene(Scene& scene) { State().active = &scene; }

// ---- steps ----

void World::RunFirstFrames() {
    // Those that a first frame activates are served in the same call, so that everyone is set up before the next step.
    for (size_t i = 0; i < StepLists::firstFrames.size(); ++i) {
        Component* component = StepLists::firstFrames[i];
        if (!component || component->hasHadFirstFrame || component->isDoomed || component->object.IsDoomed()) continue;
        component->hasHadFirstFrame = true;
        component->FirstFrame();
    }
    StepLists::firstFrames.clear();
}

void World::RunFixedSteps() {
    StepLists::fixedStep.Run([](Component& component) {
        if (component.hasHadFirstFrame) component.FixedStep();
    });
}

void World::RunFrames() {
    StepLists::frame.Run([](Component& component) {
        if (component.hasHadFirstFrame) component.Frame();
    });
}

void World::RunLateFrames() {
    StepLists::lateFrame.Run([](Component& component) {
        if (component.hasHadFirstFrame) component.LateFrame();
    });
}

template <class Action> static void ForEachRunning(Action action) {
    std::vector<Ref<Component>> running;
    for (Scene* scene : World::Scenes())
        for (SceneObject* root : scene->Roots())
            for (Component* component : root->GetAllInChildren<Component>(false)) running.push_back(component);
    for (const Ref<Component>& component : running)
        if (component && component->IsRunning()) action(*component);
}

void World::SetPaused(bool paused) {
    ForEachRunning([&](Component& component) { component.ApplicationPaused(paused); });
}

void World::Quit() {
    ForEachRunning([](Component& component) { component.ApplicationQuit(); });
}

void World::Clear() {
    while (State().scenes.size() > 1) RemoveScene(*State().scenes.back());
    EndObjects(KeptScene());
    DestroyPending();
    State().scenes.clear();
    Routines::StopAll();
    Tweens::Clear();
}

} // namespace engine
