#pragma once
#include "engine/object/Template.h"
#include "engine/object/World.h"
#include "engine/time/Routine.h"

#include <functional>
#include <memory>
#include <string>

namespace engine {

enum class SceneMode {
    Single,   // removes all other scenes; only objects that are kept across scenes stay
    Additive, // keeps the other scenes
};

// The progress and the result of loading a scene. A routine can wait for it with `co_await`. Copies refer to the same operation.
class SceneLoadOperation {
public:
    bool IsDone() const { return state && state->isDone; }
    float Progress() const { return state ? state->progress : 0; } // from 0 to 1
    // Returns null if the scene isn't loaded yet, couldn't be loaded, or was removed again.
    Scene* Result() const { return state ? state->scene.Get() : nullptr; }

private:
    friend class SceneLoading;
    struct State {
        bool isDone = false;
        float progress = 0;
        Ref<Scene> scene;
    };
    std::shared_ptr<State> state;
};

// Loads scenes from files:
//
//     {"name": "Garage", "buildIndex": 1, "objects": [ templates, see Template.h ]}
//
// In a field, "/Root/Child" refers to an object anywhere in the file. The functions take the path of the file ("scenes/Garage.json") or
// only its name ("Garage"). If the file is missing or wrong, they log an error, and all scenes stay as they are.
//
// `World::sceneLoaded` is raised when all objects have been created, before the first frame of their components.
class SceneLoading {
public:
    // Loads the scene at the end of this frame. A component can therefore call this function even if its own scene will be removed.
    static SceneLoadOperation Load(const std::string& nameOrPath, SceneMode mode = SceneMode::Single);
    // Spreads the work over several frames, so that the picture doesn't freeze. Only the last step happens in a single frame: it creates all
    // objects.
    static SceneLoadOperation LoadInBackground(const std::string& nameOrPath, SceneMode mode = SceneMode::Single);
    // Loads the scene before the function returns. Returns null if this fails. Use this function when the game starts and in tests, but not in
    // components.
    static Scene* LoadNow(const std::string& nameOrPath, SceneMode mode = SceneMode::Single);

    // Removes the scene at the end of this frame, then calls `whenDone`. If there is no such scene, logs a warning and still calls
    // `whenDone`.
    static void Unload(const std::string& nameOrPath, std::function<void()> whenDone = {});
    static void Unload(Scene& scene, std::function<void()> whenDone = {});

private:
    static Routine LoadAtEndOfFrame(std::string nameOrPath, SceneMode mode, std::shared_ptr<SceneLoadOperation::State> state);
    static Routine LoadOverSeveralFrames(std::string nameOrPath, SceneMode mode, std::shared_ptr<SceneLoadOperation::State> state);
};

} // namespace engine
