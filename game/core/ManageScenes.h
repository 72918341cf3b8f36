#pragma once
#include "game/Game.h"

#include <cstdint>
#include <span>

namespace zento {

// The parts of the game that have their own scene. The first three names are also the names of built-in scenes. The numbers are the scenes' build
// indices.
enum class Scenes : uint8_t {
    Skydashrs_X = 0,      // the start scene with the main menu
    GarageScene = 1,      // is loaded in addition to the start scene
    LoanOrFreeCarSet = 2, // shows the offer of a car; is loaded in addition to the start scene
    Game_Play = 8,        // the race; there is a scene for each map, which is downloaded
};
std::span<const EnumName> NamesOf(Scenes);

// Loads scenes, and records which part of the game is current. Built-in scenes are files in content/scenes/. Content scenes are downloaded, and are
// identified by their content key.
class ManageScenes : public Component {
public:
    static inline Ref<ManageScenes> instance;
    static inline Scenes CurrentScene = Scenes::Skydashrs_X;
    static inline Scenes PreviousScene = Scenes::Skydashrs_X;

    using SceneLoaded = std::function<void(Scene&)>;
    using LoadFailed = std::function<void(const std::string& message)>;
    using LoadProgress = std::function<void(int64_t totalBytes, int64_t downloadedBytes, float fraction)>;

    // These functions replace all loaded scenes, and update CurrentScene and PreviousScene immediately.
    static void LoadScene(Scenes scene);
    static void LoadScene_GamePlayScene(const std::string& sceneName);
    static void LoadSceneAsync(Scenes scene, Picture* progressImage = nullptr); // shows the progress by filling the image
    static void LoadScene_Addressables(Scenes scene, const std::string& key, SceneLoaded onSuccess, LoadFailed onFail, LoadProgress onProgress);

    // These functions add a scene to the loaded scenes. They don't change CurrentScene. If `scene` is already the current scene, the first two only
    // run the action that RegisterSceneLoadedCallBack() has stored.
    static void LoadScene_Additive(Scenes scene);
    static void LoadScene_Additive(Scenes scene, const std::string& sceneName);
    static void LoadScene_Addressables_Additive(Scenes scene, const std::string& key, SceneLoaded onSuccess, LoadFailed onFail, LoadProgress onProgress);

    // Replaces all loaded scenes, but doesn't change CurrentScene.
    static void ReloadAddressablesScene(const std::string& key, SceneLoaded onSuccess, LoadFailed onFail, LoadProgress onProgress);

    // These functions make a loaded scene the active scene, which receives new objects. They also update CurrentScene and PreviousScene.
    static void SetAsActiveScene(Scenes scene);
    static void SetAsActiveScene_Addressable(Scenes scene, Scene* loadedScene);

    static void SetDummyCurrentScene(Scenes scene) { CurrentScene = scene; } // doesn't load anything
    static void MoveObjectToScene(SceneObject& root, const std::string& sceneName);
    static void MoveObjectToScene_Addressables(SceneObject& root, Scene* loadedScene);
    static void UnloadSceneAsync(const std::string& sceneName);

    // These functions store an action that runs once, after the next scene was loaded or unloaded. Call them before you load or unload the scene. A new
    // action replaces the stored one.
    static void RegisterSceneLoadedCallBack(Action action) { _OnSceneLoaded = std::move(action); }
    static void RegisterSceneUnLoadedCallBack(Action action) { _OnSceneUnLoaded = std::move(action); }

    void Created() override;

private:
    static void SetCurrentScene(Scenes scene);
    static inline Action _OnSceneLoaded, _OnSceneUnLoaded;
};

} // namespace zento
