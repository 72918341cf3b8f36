#include "game/core/ManageScenes.h"

#include "engine/data/Log.h"
#include "engine/object/SceneLoading.h"
#include "engine/ui/Picture.h"
#include "game/core/content/AddressableManager.h"

namespace zento {

static const RegisterComponent<ManageScenes> manageScenes("ManageScenes");

std::span<const EnumName> NamesOf(Scenes) {
    static constexpr EnumName names[] = {{0, "Skydashrs_X"}, {1, "GarageScene"}, {2, "LoanOrFreeCarSet"}, {8, "Game_Play"}};
    return names;
}

static std::string NameOf(Scenes scene) {
    for (const EnumName& name : NamesOf(scene))
        if (name.value == int(scene)) return name.name;
    return {};
}

void ManageScenes::Created() {
    if (!RegisterSingleton(*this, instance)) return;
    World::sceneLoaded.Add(this, [this](Scene&) { OnSceneLoaded(); });
    World::sceneUnloaded.Add(this, [](Scene&) { CallOnce(_OnSceneUnLoaded); });
}

void ManageScenes::OnSceneLoaded() { CallOnce(_OnSceneLoaded); }

void ManageScenes::Record(Scenes scene) {
    PreviousScene = CurrentScene;
    CurrentScene = scene;
}

// ---- built-in scenes ----

void ManageScenes::LoadScene(Scenes scene) {
    Record(scene);
    SceneLoading::Load(NameOf(scene));
}

void ManageScenes::LoadScene_GamePlayScene(const std::string& sceneName) {
    Record(Scenes::Game_Play);
    SceneLoading::Load(sceneName);
}

static Routine ShowProgress(SceneLoad load, Ref<Picture> image) {
    while (image && !load.IsDone()) {
        image->SetFillAmount(load.Progress());
        co_await NextFrame();
    }
    if (image) image->SetFillAmount(1);
}

void ManageScenes::LoadSceneAsync(Scenes scene, Picture* progressImage) {
    Record(scene);
    const SceneLoad load = SceneLoading::LoadInBackground(NameOf(scene));
    if (progressImage) RunRoutine(ShowProgress(load, progressImage));
}

void ManageScenes::LoadScene_Additive(Scenes scene) { LoadScene_Additive(scene, NameOf(scene)); }

void ManageScenes::LoadScene_Additive(Scenes scene, const std::string& sceneName) {
    if (scene == CurrentScene) CallOnce(_OnSceneLoaded);
    else SceneLoading::Load(sceneName, SceneMode::Additive);
}

void ManageScenes::UnloadSceneAsync(const std::string& sceneName) { SceneLoading::Unload(sceneName); }

// ---- content scenes ----

static void LoadContentScene(const std::string& key, ManageScenes::SceneLoaded onSuccess, ManageScenes::LoadFailed onFail,
                             ManageScenes::LoadProgress onProgress, bool isAdditive) {
    if (AddressableManager* content = AddressableManager::Instance())
        return content->LoadScene(key, std::move(onSuccess), std::move(onProgress), std::move(onFail), isAdditive);
    LogError("ManageScenes: without an AddressableManager the scene \"", key, "\" cannot be loaded.");
    if (onFail) onFail("Operation failed, Please try again!");
}

void ManageScenes::LoadScene_Addressables(Scenes scene, const std::string& key, SceneLoaded onSuccess, LoadFailed onFail, LoadProgress onProgress) {
    Record(scene);
    LoadContentScene(key, std::move(onSuccess), std::move(onFail), std::move(onProgress), false);
}
void ManageScenes::LoadScene_Addressables_Additive(Scenes, const std::string& key, SceneLoaded onSuccess, LoadFailed onFail, LoadProgress onProgress) {
    LoadContentScene(key, std::move(onSuccess), std::move(onFail), std::move(onProgress), true);
}
void ManageScenes::ReloadAddressablesScene(const std::string& key, SceneLoaded onSuccess, LoadFailed onFail, LoadProgress onProgress) {
    LoadContentScene(key, std::move(onSuccess), std::move(onFail), std::move(onProgress), false);
}

// ---- loaded scenes ----

void ManageScenes::SetAsActiveScene(Scenes scene) {
    Record(scene);
    for (Scene* loaded : World::Scenes())
        if (loaded->buildIndex == int(scene)) return World::SetActiveScene(*loaded);
    LogError("ManageScenes: the scene ", NameOf(scene), " is not loaded and cannot become the active one.");
}

void ManageScenes::SetAsActiveScene_Addressable(Scenes scene, Scene* loaded) {
    Record(scene);
    if (loaded) World::SetActiveScene(*loaded);
    else LogError("ManageScenes: a content scene that is gone cannot become the active one.");
}

void ManageScenes::MoveObjectToScene(SceneObject& root, const std::string& sceneName) { MoveObjectToScene_Addressables(root, World::FindScene(sceneName)); }

void ManageScenes::MoveObjectToScene_Addressables(SceneObject& root, Scene* loaded) {
    if (loaded) World::MoveToScene(root, *loaded);
    else LogError("ManageScenes: ", root.Path(), " cannot move to a scene that is not loaded.");
}

} // namespace zento
