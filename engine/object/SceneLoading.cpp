#include "engine/object/SceneLoading.h"

#include "engine/content/Assets.h"
#include "engine/data/Log.h"

#include <chrono>
#include <filesystem>

namespace engine {

namespace {

constexpr double preparationTime = 0.005; // seconds of a frame that a load in the background may take

std::string ScenePath(const std::string& nameOrPath) { return nameOrPath.ends_with(".json") ? nameOrPath : "scenes/" + nameOrPath + ".json"; }

// A scene file on its way to objects.
class SceneFile {
public:
    explicit SceneFile(const std::string& nameOrPath) : path(ScenePath(nameOrPath)) {}

    bool Read() {
        const auto bytes = AssetFiles::Read(path);
        if (!bytes) return Fail("there is no such scene");
        ParsedJson json = ParseJson(*bytes);
        if (!json) return Fail(json.error);
        if (!json.value["objects"].IsList()) return Fail("a scene needs a list of \"objects\"");
        name = json.value["name"].ToText(std::filesystem::path(path).stem().string());
        buildIndex = json.value["buildIndex"].ToInt(-1);
        objects = std::move(json.value.Find("objects")->Items());
        return true;
    }

    // Reads the templates that the next object includes.
    bool PrepareNext() {
        const auto made = Template::FromTree(objects[prepared], path);
        if (!made) return false;
        objects[prepared++] = made->Tree();
        return true;
    }
    bool IsPrepared() const { return prepared == objects.size(); }
    float Progress() const { return objects.empty() ? 1 : float(prepared) / float(objects.size()); }

    Scene* Build(SceneMode mode) {
        const Ref<Scene> previous = World::Scenes().size() > 1 ? &World::ActiveScene() : nullptr; // asking would make one
        Scene& scene = World::AddScene(name, buildIndex);
        scene.isLoading = true;
        World::SetActiveScene(scene);
        {
            const World::ConstructionScope construction;
            if (!BuildObjects(scene)) {
                if (previous) World::SetActiveScene(*previous);
                World::RemoveScene(scene);
                return nullptr;
            }
            // The old objects take their leave before the new ones look around.
            if (mode == SceneMode::Single) EndOthers(scene);
            else if (previous) World::SetActiveScene(*previous);
        }
        scene.isLoading = false;
        World::sceneLoaded.Raise(scene);
        return &scene;
    }

private:
    bool Fail(const std::string& why) const {
        LogError(path, ": ", why);
        return false;
    }

    // The objects are made below one parent, within which references resolve, and then set free.
    bool BuildObjects(Scene& scene) {
        Value tree = Value::MakeObject();
        tree.Set("name", name);
        tree.Set("children", Value(std::move(objects)));
        SceneObject* top = Template::FromExpandedTree(std::move(tree), path)->Instantiate();
        if (!top) return false;
        const std::vector<SceneObject*> roots = top->Children();
        for (SceneObject* root : roots) {
            root->SetParent(nullptr, SceneObject::KeepPose::Local);
            World::MoveToScene(*root, scene);
        }
        World::DestroyNow(top);
        return true;
    }

    static void EndOthers(Scene& scene) {
        const std::vector<Scene*> scenes = World::Scenes();
        for (size_t i = 1; i < scenes.size(); ++i) // the first holds what is kept
            if (scenes[i] != &scene) World::RemoveScene(*scenes[i]);
    }

    std::string path, name;
    int buildIndex = -1;
    Value::List objects;
    size_t prepared = 0;
};

bool PrepareAll(SceneFile& file) {
    while (!file.IsPrepared())
        if (!file.PrepareNext()) return false;
    return true;
}

double Clock() { return std::chrono::duration<double>(std::chrono::steady_clock::now().time_since_epoch()).count(); }

} // namespace

Scene* SceneLoading::LoadNow(const std::string& nameOrPath, SceneMode mode) {
    SceneFile file(nameOrPath);
    return file.Read() && PrepareAll(file) ? file.Build(mode) : nullptr;
}

SceneLoad SceneLoading::Load(const std::string& nameOrPath, SceneMode mode) {
    SceneLoad load;
    load.state = std::make_shared<SceneLoad::State>();
    RunRoutine([](std::string nameOrPath, SceneMode mode, std::shared_ptr<SceneLoad::State> state) -> Routine {
        co_await EndOfFrame{};
        state->scene = LoadNow(nameOrPath, mode);
        state->progress = 1;
        state->isDone = true;
    }(nameOrPath, mode, load.state));
    return load;
}

SceneLoad SceneLoading::LoadInBackground(const std::string& nameOrPath, SceneMode mode) {
    SceneLoad load;
    load.state = std::make_shared<SceneLoad::State>();
    RunRoutine([](std::string nameOrPath, SceneMode mode, std::shared_ptr<SceneLoad::State> state) -> Routine {
        co_await EndOfFrame{};
        SceneFile file(nameOrPath);
        bool isGood = file.Read();
        while (isGood && !file.IsPrepared()) {
            const double end = Clock() + preparationTime;
            while (isGood && !file.IsPrepared() && Clock() < end) isGood = file.PrepareNext();
            state->progress = 0.9f * file.Progress(); // making the objects is the rest
            co_await NextFrame{};
            co_await EndOfFrame{};
        }
        if (isGood) state->scene = file.Build(mode);
        state->progress = 1;
        state->isDone = true;
    }(nameOrPath, mode, load.state));
    return load;
}

static Routine UnloadLater(Ref<Scene> scene, std::function<void()> whenDone) {
    co_await EndOfFrame{};
    if (scene) World::RemoveScene(*scene);
    if (whenDone) whenDone();
}

void SceneLoading::Unload(Scene& scene, std::function<void()> whenDone) { RunRoutine(UnloadLater(&scene, std::move(whenDone))); }

void SceneLoading::Unload(const std::string& nameOrPath, std::function<void()> whenDone) {
    const std::string name = std::filesystem::path(nameOrPath).stem().string();
    Scene* scene = World::FindScene(nameOrPath.ends_with(".json") ? name : nameOrPath);
    if (!scene) LogWarning("The scene \"", nameOrPath, "\" cannot be unloaded: it is not loaded.");
    RunRoutine(UnloadLater(scene, std::move(whenDone)));
}

} // namespace engine
