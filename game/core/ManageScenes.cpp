/*
 * Switches between built-in scenes, which SceneLoading loads by name, and content scenes, which
 * AddressableManager loads by key. Apart from a reload, replacing the scenes or choosing the
 * active one first goes through SetCurrentScene(), so the record changes before the engine has
 * finished, or even if the load fails. The state is static and needs no instance, but the stored
 * actions run on scene events only once the component has been created.
 */
#include "game/core/ManageScenes.h"

#include "engine/data/Log.h"
#include "engine/object/SceneLoading.h"
#include "engine/ui/Picture.h"
#include "game/core/content/AddressableManager.h"

namespace zento {

static const RegisterComponent<ManageScenes> manageScenes("ManageScenes");

// The numbers must match the Scenes values, because NameOf() searches by number and its result is
// used as the name of the scene to load.
std::span<const EnumName> NamesOf(Scenes) {
    static constexpr EnumName names[] = {{0, "Skydashrs_X"}, {1, "GarageScene"}, {2, "LoanOrFreeCarSet"}, {8, "Game_Play"}};
    return names;
}

// Scene 2 gives "LoanOrFreeCarSet"; a number that isn't in the table, such as 3, gives an empty
// string.
static std::string NameOf(Scenes scene) {
    for (const EnumName& name : NamesOf(scene))
        if (name.value == int(scene)) return name.name;
    return {};
}

void ManageScenes::Created() {
    // If registration is refused, no handlers are added, so a second component doesn't react to
    // the same scene events.
    if (!RegisterSingleton(*this, instance)) return;
    World::sceneLoaded.Add(this, [](Scene&) { CallOnce(_OnSceneLoaded); });
    World::sceneUnloaded.Add(this, [](Scene&) { CallOnce(_OnSceneUnLoaded); });
}

void ManageScenes::SetCurrentScene(Scenes scene) {
    // The old value must be copied before it is overwritten. Going from scene 0 to 1 leaves
    // PreviousScene at 0 and CurrentScene at 1.
    PreviousScene = CurrentScene;
    CurrentScene = scene;
}

// ---- built-in scenes ----

void ManageScenes::LoadScene(Scenes scene) {
    SetCurrentScene(scene);
    SceneLoading::Load(NameOf(scene));
}

void ManageScenes::LoadScene_GamePlayScene(const std::string& sceneName) {
    SetCurrentScene(Scenes::Game_Play);
    SceneLoading::Load(sceneName);
}

// Both parameters are taken by value because the routine continues after its caller has returned.
// The image is tested again in each frame, since it can be destroyed while the scene loads.
static Routine ShowProgress(SceneLoadOperation sceneLoad, Ref<Picture> progressImage) {
    while (progressImage && !sceneLoad.IsDone()) {
        progressImage->SetFillAmount(sceneLoad.Progress());
        co_await NextFrame();
    }
    // The loop ends without drawing the final state, so the image is filled completely here.
    if (progressImage) progressImage->SetFillAmount(1);
}

void ManageScenes::LoadSceneAsync(Scenes scene, Picture* progressImage) {
    SetCurrentScene(scene);
    const SceneLoadOperation sceneLoad = SceneLoading::LoadInBackground(NameOf(scene));
    if (progressImage) RunRoutine(ShowProgress(sceneLoad, progressImage));
}

void ManageScenes::LoadScene_Additive(Scenes scene) { LoadScene_Additive(scene, NameOf(scene)); }

void ManageScenes::LoadScene_Additive(Scenes scene, const std::string& sceneName) {
    // No load event will follow for a scene that is already current, so the stored action is run
    // directly. Otherwise its caller would wait forever.
    if (scene == CurrentScene) CallOnce(_OnSceneLoaded);
    else SceneLoading::Load(sceneName, SceneMode::Additive);
}

void ManageScenes::UnloadSceneAsync(const std::string& sceneName) { SceneLoading::Unload(sceneName); }

// ---- content scenes ----

static void LoadContentScene(const std::string& key, SceneMode mode, ManageScenes::SceneLoaded onSuccess, ManageScenes::LoadFailed onFail,
                             ManageScenes::LoadProgress onProgress) {
    if (AddressableManager* content = AddressableManager::Instance()) {
        const bool isAdditive = mode == SceneMode::Additive;
        // AddressableManager takes onProgress before onFail, unlike the functions here.
        content->LoadScene(key, std::move(onSuccess), std::move(onProgress), std::move(onFail), isAdditive);
        return;
    }
    LogError("ManageScenes: without an AddressableManager the scene \"", key, "\" cannot be loaded.");
    // This runs before the load function returns, so callers must be ready for an immediate
    // failure.
    if (onFail) onFail("Operation failed, Please try again!");
}

void ManageScenes::LoadScene_Addressables(Scenes scene, const std::string& key, SceneLoaded onSuccess, LoadFailed onFail, LoadProgress onProgress) {
    SetCurrentScene(scene);
    LoadContentScene(key, SceneMode::Single, std::move(onSuccess), std::move(onFail), std::move(onProgress));
}

void ManageScenes::LoadScene_Addressables_Additive(Scenes, const std::string& key, SceneLoaded onSuccess, LoadFailed onFail, LoadProgress onProgress) {
    LoadContentScene(key, SceneMode::Additive, std::move(onSuccess), std::move(onFail), std::move(onProgress));
}

void ManageScenes::ReloadAddressablesScene(const std::string& key, SceneLoaded onSuccess, LoadFailed onFail, LoadProgress onProgress) {
    // Using SetCurrentScene() here would copy CurrentScene into PreviousScene and lose where the
    // player came from.
    LoadContentScene(key, SceneMode::Single, std::move(onSuccess), std::move(onFail), std::move(onProgress));
}

// ---- loaded scenes ----

void ManageScenes::SetAsActiveScene(Scenes scene) {
    SetCurrentScene(scene);
    for (Scene* loadedScene : World::Scenes())
        if (loadedScene->buildIndex == int(scene)) return World::SetActiveScene(*loadedScene);
    LogError("ManageScenes: the scene ", NameOf(scene), " is not loaded and cannot become the active one.");
}

void ManageScenes::SetAsActiveScene_Addressable(Scenes scene, Scene* loadedScene) {
    SetCurrentScene(scene);
    if (loadedScene) World::SetActiveScene(*loadedScene);
    else LogError("ManageScenes: a content scene that is gone cannot become the active one.");
}

void ManageScenes::MoveObjectToScene(SceneObject& root, const std::string& sceneName) { MoveObjectToScene_Addressables(root, World::FindScene(sceneName)); }

void ManageScenes::MoveObjectToScene_Addressables(SceneObject& root, Scene* loadedScene) {
    if (loadedScene) World::MoveToScene(root, *loadedScene);
    else LogError("ManageScenes: ", root.Path(), " cannot move to a scene that is not loaded.");
}

} // namespace zento
