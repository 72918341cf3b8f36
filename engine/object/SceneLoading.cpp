#include "engine/object/SceneLoading.h"

#include "engine/content/Assets.h"
#include "engine/data/Log.h"

#include <chrono>
#include <filesystem>

namespace engine {

namespace {

constexpr std::chrono::milliseconds preparationTimePerFrame{5}; // when a scene is loaded in the background

std::string ScenePath(const std::string& nameOrPath) { return nameOrPath.ends_with(".json") ? nameOrPath : "scenes/" + nameOrPath + ".json"; }

// Turns a scene file into a scene. Call Read first, then PrepareNextObject until IsPrepared returns true, and finally CreateScene.
// If a function fails, it logs an error and returns false or null.
class SceneFile {
public:
    explicit SceneFile(const std::string& nameOrPath) : path(ScenePath(nameOrPath)) {}

    bool Read() {
        const auto bytes = AssetFiles::Read(path);
        if (!bytes) return Fail("there is no such scene");
        ParsedJson json = ParseJson(*bytes);
        if (!json) return Fail(json.error);
        if (!json.value["objects"].IsList()) return Fail("a scene needs a list of \"objects\"");
        const std::string fileName = std::filesystem::path(path).stem().string();
        name = json.value["name"].ToText(fileName);
        buildIndex = json.value["buildIndex"].ToInt(-1);
        objects = std::move(json.value.Find("objects")->Items());
        return true;
    }

    // Reads the templates that the next object includes.
    bool PrepareNextObject() {
        Value& object = objects[preparedCount];
        const auto objectTemplate = Template::FromTree(object, path);
        if (!objectTemplate) return false;
        object = objectTemplate->Tree();
        ++preparedCount;
        return true;
    }
    // Prepares as many objects as fit into the time for one frame.
    bool PrepareObjectsForOneFrame() {
        const auto end = std::chrono::steady_clock::now() + preparationTimePerFrame;
        while (!IsPrepared() && std::chrono::steady_clock::now() < end)
            if (!PrepareNextObject()) return false;
        return true;
    }
    bool IsPrepared() const { return preparedCount == objects.size(); }
    float PreparedFraction() const { return objects.empty() ? 1 : float(preparedCount) / float(objects.size()); }

    Scene* CreateScene(SceneMode mode) {
        // If there is only the scene for kept objects, don't call World::ActiveScene, because it would create another scene.
        const Ref<Scene> previousScene = World::Scenes().size() > 1 ? &World::ActiveScene() : nullptr;
        Scene& scene = World::AddScene(name, buildIndex);
        scene.isLoading = true;
        World::SetActiveScene(scene);
        if (!FillScene(scene, mode, previousScene)) return nullptr;
        scene.isLoading = false;
        World::sceneLoaded.Raise(scene);
        return &scene;
    }

private:
    bool Fail(const std::string& reason) const {
        LogError(path, ": ", reason);
        return false;
    }

    // Creates the objects and removes the scenes that this scene replaces. If this fails, removes the scene itself.
    bool FillScene(Scene& scene, SceneMode mode, const Ref<Scene>& previousScene) {
        // The components of the new objects start at the end of this function, when all other scenes have been removed.
        const World::ConstructionScope construction;
        const bool isCreated = CreateObjects(scene);
        const bool staysActive = isCreated && mode == SceneMode::Single;
        if (!staysActive && previousScene) World::SetActiveScene(*previousScene);
        if (!isCreated) {
            World::RemoveScene(scene);
            return false;
        }
        if (mode == SceneMode::Single) RemoveOtherScenes(scene);
        return true;
    }

    bool CreateObjects(Scene& scene) {
        // References are resolved within one tree. So create all objects below a temporary parent, then make them root objects of the
        // scene.
        Value tree = Value::MakeObject();
        tree.Set("name", name);
        tree.Set("children", Value(std::move(objects)));
        SceneObject* temporaryParent = Template::FromExpandedTree(std::move(tree), path)->Instantiate();
        if (!temporaryParent) return false;
        const std::vector<SceneObject*> roots = temporaryParent->Children();
        for (SceneObject* root : roots) {
            root->SetParent(nullptr, SceneObject::KeepPose::Local);
            World::MoveToScene(*root, scene);
        }
        World::DestroyNow(temporaryParent);
        return true;
    }

    static void RemoveOtherScenes(const Scene& scene) {
        const std::vector<Scene*> scenes = World::Scenes();
        for (size_t i = 1; i < scenes.size(); ++i) // the first scene has the objects that are kept
            if (scenes[i] != &scene) World::RemoveScene(*scenes[i]);
    }

    std::string path, name;
    int buildIndex = -1;
    Value::List objects;
    size_t preparedCount = 0; // objects whose templates have been read
};

} // namespace

// ---- loading ----

Scene* SceneLoading::LoadNow(const std::string& nameOrPath, SceneMode mode) {
    SceneFile file(nameOrPath);
    if (!file.Read()) return nullptr;
    while (!file.IsPrepared())
        if (!file.PrepareNextObject()) return nullptr;
    return file.CreateScene(mode);
}

Routine SceneLoading::LoadAtEndOfFrame(std::string nameOrPath, SceneMode mode, std::shared_ptr<SceneLoadOperation::State> state) {
    co_await EndOfFrame{};
    state->scene = LoadNow(nameOrPath, mode);
    state->progress = 1;
    state->isDone = true;
}

SceneLoadOperation SceneLoading::Load(const std::string& nameOrPath, SceneMode mode) {
    SceneLoadOperation operation;
    operation.state = std::make_shared<SceneLoadOperation::State>();
    RunRoutine(LoadAtEndOfFrame(nameOrPath, mode, operation.state));
    return operation;
}

static constexpr float progressWhenPrepared = 0.9f; // the remaining 10 % stand for the creation of the objects

Routine SceneLoading::LoadOverSeveralFrames(std::string nameOrPath, SceneMode mode, std::shared_ptr<SceneLoadOperation::State> state) {
    co_await EndOfFrame{};
    SceneFile file(nameOrPath);
    bool isSuccessful = file.Read();
    while (isSuccessful && !file.IsPrepared()) {
        isSuccessful = file.PrepareObjectsForOneFrame();
        state->progress = progressWhenPrepared * file.PreparedFraction();
        co_await NextFrame{};
        co_await EndOfFrame{};
    }
    if (isSuccessful) state->scene = file.CreateScene(mode);
    state->progress = 1;
    state->isDone = true;
}

SceneLoadOperation SceneLoading::LoadInBackground(const std::string& nameOrPath, SceneMode mode) {
    SceneLoadOperation operation;
    operation.state = std::make_shared<SceneLoadOperation::State>();
    RunRoutine(LoadOverSeveralFrames(nameOrPath, mode, operation.state));
    return operation;
}

// ---- unloading ----

static Routine UnloadAtEndOfFrame(Ref<Scene> scene, std::function<void()> whenDone) {
    co_await EndOfFrame{};
    if (scene) World::RemoveScene(*scene);
    if (whenDone) whenDone();
}

void SceneLoading::Unload(Scene& scene, std::function<void()> whenDone) { RunRoutine(UnloadAtEndOfFrame(&scene, std::move(whenDone))); }

void SceneLoading::Unload(const std::string& nameOrPath, std::function<void()> whenDone) {
    const bool isPath = nameOrPath.ends_with(".json");
    const std::string name = isPath ? std::filesystem::path(nameOrPath).stem().string() : nameOrPath;
    Scene* scene = World::FindScene(name);
    if (!scene) LogWarning("The scene \"", nameOrPath, "\" cannot be unloaded: it is not loaded.");
    RunRoutine(UnloadAtEndOfFrame(scene, std::move(whenDone)));
}

} // namespace engine
