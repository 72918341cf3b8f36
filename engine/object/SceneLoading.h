#pragma once
#include "engine/object/Template.h"
#include "engine/object/World.h"
#include "engine/time/Routine.h"

#include <functional>
#include <memory>
#include <string>

namespace engine {

enum class SceneMode {
    Single,   // ends all other scenes; only objects that are kept across scenes stay
    Additive, // joins them
};

// What became of a load. Copies name the same one; a routine can wait for it.
class SceneLoad {
public:
    bool IsDone() const { return state && state->isDone; }
    float Progress() const { return state ? state->progress : 0; }         // 0 to 1
    Scene* Result() const { return state ? state->scene.Get() : nullptr; } // none: failed, or gone since

private:
    friend class SceneLoading;
    struct State {
        bool isDone = false;
        float progress = 0;
        Ref<Scene> scene;
    };
    std::shared_ptr<State> state;
};

// Scenes are files of the content:
//
//     {"name": "Garage", "buildIndex": 1, "objects": [ templates, see Template.h ]}
//
// "/Root/Child" in a field reaches over all objects of the file. A scene is named by its path ("scenes/Garage.json")
// or in short ("Garage"). `World::sceneLoaded` is raised after the creation steps, before any first frame.
// A scene that is broken or absent is an error in the log, and changes nothing.
class SceneLoading {
public:
    // At the end of this frame, so that the caller's step may go on even when its own object ends with the old scene.
    static SceneLoad Load(const std::string& nameOrPath, SceneMode mode = SceneMode::Single);
    // Prepares the scene piece by piece over several frames, so that the picture goes on meanwhile.
    static SceneLoad LoadInBackground(const std::string& nameOrPath, SceneMode mode = SceneMode::Single);
    // Inside the call: for the start of the program and for tests, not for steps of scene objects.
    static Scene* LoadNow(const std::string& nameOrPath, SceneMode mode = SceneMode::Single);

    // At the end of this frame. The action runs in any case, also when there is no such scene.
    static void Unload(const std::string& nameOrPath, std::function<void()> whenDone = {});
    static void Unload(Scene& scene, std::function<void()> whenDone = {});
};

} // namespace engine
