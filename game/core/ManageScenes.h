#pragma once
#include "game/Game.h"

#include <cstdint>
#include <span>

namespace zento {

// The names are those of the built-in scenes, except for the last, which is a content scene.
enum class Scenes : uint8_t {
    Skydashrs_X = 0, // landing scene: main menu and podium
    GarageScene = 1, // on top of the landing scene
    LoanOrFreeCarSet = 2,
    Game_Play = 8,
};
std::span<const EnumName> NamesOf(Scenes);

// Switches scenes, and knows which is current and which came before. Callers that act on a scene's end or start
// register for it first, and load then.
class ManageScenes : public Component {
public:
    static inline Ref<ManageScenes> instance;
    static inline Scenes CurrentScene = Scenes::Skydashrs_X;
    static inline Scenes PreviousScene = Scenes::Skydashrs_X;

    using SceneLoaded = std::function<void(Scene&)>;
    using LoadFailed = std::function<void(const std::string& message)>;
    using LoadProgress = std::function<void(int64_t totalBytes, int64_t downloadedBytes, float percent)>;

    // These record the scene as the current one, and replace all scenes.
    static void LoadScene(Scenes scene);
    static void LoadScene_GamePlayScene(const std::string& sceneName);
    static void LoadSceneAsync(Scenes scene, Picture* progressImage = nullptr); // whose fill shows the progress
    static void LoadScene_Addressables(Scenes scene, const std::string& key, SceneLoaded onSuccess, LoadFailed onFail, LoadProgress onProgress);
    // These leave the record as it is.
    static void LoadScene_Additive(Scenes scene); // when it is current already, only the registered action runs
    static void LoadScene_Additive(Scenes scene, const std::string& sceneName);
    static void LoadScene_Addressables_Additive(Scenes scene, const std::string& key, SceneLoaded onSuccess, LoadFailed onFail, LoadProgress onProgress);
    static void ReloadAddressablesScene(const std::string& key, SceneLoaded onSuccess, LoadFailed onFail, LoadProgress onProgress);

    static void SetAsActiveScene(Scenes scene); // recorded; new objects go there
    static void SetAsActiveScene_Addressable(Scenes scene, Scene* loaded);
    static void SetDummyCurrentScene(Scenes scene) { CurrentScene = scene; }
    static void MoveObjectToScene(SceneObject& root, const std::string& sceneName);
    static void MoveObjectToScene_Addressables(SceneObject& root, Scene* loaded);
    static void UnloadSceneAsync(const std::string& sceneName);

    // Run once, after the next load or unload of any scene. A later action replaces one that still waits.
    static void RegisterSceneLoadedCallBack(Action action) { _OnSceneLoaded = std::move(action); }
    static void RegisterSceneUnLoadedCallBack(Action action) { _OnSceneUnLoaded = std::move(action); }

    void Created() override;

private:
    static void Record(Scenes scene);
    void OnSceneLoaded();
    static inline Action _OnSceneLoaded, _OnSceneUnLoaded;
};

} // namespace zento
