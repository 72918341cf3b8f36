#pragma once
#include "engine/object/Event.h"
#include "engine/object/SceneObject.h"

#include <string>
#include <string_view>
#include <vector>

namespace engine {

// A set of root objects that are loaded and unloaded together.
class Scene : public Object {
public:
    std::string name;
    int buildIndex = -1;    // of a built-in scene
    bool isLoading = false; // its creation steps have not run yet; nobody has been told of it
    const std::vector<SceneObject*>& Roots() const { return roots; }
    SceneObject* Find(std::string_view path) const; // "Root/Child"; inactive ones are found too

private:
    friend class World;
    friend class SceneObject;
    std::vector<SceneObject*> roots;
    bool isEnding = false;
};

// All scenes and their objects, and the steps of a frame.
class World {
public:
    // ---- objects ----
    // New root objects go to the active scene.
    static SceneObject& CreateObject(std::string name, SceneObject* parent = nullptr);
    // At the end of the frame; until then the target is as alive as before.
    static void Destroy(SceneObject* object);
    static void Destroy(Component* component);
    // The last steps run inside the call, and references read none after it.
    static void DestroyNow(SceneObject* object);
    static void DestroyNow(Component* component);
    // A copy of a living tree with its described fields; references inside the tree point into the copy.
    static SceneObject& Copy(SceneObject& original, SceneObject* parent = nullptr);
    static void MoveToScene(SceneObject& root, Scene& scene);
    static void KeepAcrossScenes(SceneObject& root); // it then outlives every scene
    static bool IsKeptAcrossScenes(const SceneObject& object);

    // While one of these lives, the steps of new objects wait, so that a tree can be put together first.
    class ConstructionScope {
    public:
        ConstructionScope() { ++World::heldConstructions; }
        ~ConstructionScope() {
            if (--World::heldConstructions == 0) World::ReleaseConstruction();
        }
        ConstructionScope(const ConstructionScope&) = delete;
        ConstructionScope& operator=(const ConstructionScope&) = delete;
    };

    // ---- finding ----
    static SceneObject* Find(std::string_view path);     // over all scenes; a path or a name, inactive ones too
    static SceneObject* FindByTag(std::string_view tag); // active ones
    template <class T> static T* FindComponent(bool includeInactive = false) {
        for (Scene* scene : Scenes())
            for (SceneObject* root : scene->Roots())
                if (T* found = root->GetInChildren<T>(includeInactive)) return found;
        return nullptr;
    }
    template <class T> static std::vector<T*> FindComponents(bool includeInactive = false) {
        std::vector<T*> all;
        for (Scene* scene : Scenes())
            for (SceneObject* root : scene->Roots()) {
                const std::vector<T*> found = root->GetAllInChildren<T>(includeInactive);
                all.insert(all.end(), found.begin(), found.end());
            }
        return all;
    }

    // ---- scenes ----  (loading them from data: SceneLoading.h)
    static Scene& AddScene(std::string name, int buildIndex = -1);
    static void RemoveScene(Scene& scene); // with its objects, now
    static std::vector<Scene*> Scenes();   // the kept objects' scene is the first
    static Scene* FindScene(std::string_view name);
    static Scene& ActiveScene();
    static void SetActiveScene(Scene& scene);
    static Event<Scene&> sceneLoaded;   // after the creation steps, before the first frame of its objects
    static Event<Scene&> sceneUnloaded; // when its objects are gone

    // ---- steps, called by the frame loop ----
    static void RunFirstFrames();
    static void RunFixedSteps();
    static void RunFrames();
    static void RunLateFrames();
    static void DestroyPending();
    static void SetPaused(bool paused);
    static void Quit();
    static void Clear(); // everything goes; for the end of the program and of tests

private:
    friend class Component;
    friend class SceneObject;
    static void ReleaseConstruction();
    static void EndObjects(Scene& scene);
    template <class T> static T& Own(std::unique_ptr<T> made) {
        T& object = *made;
        Keep(std::move(made));
        return object;
    }
    static void Keep(std::unique_ptr<Object> made);
    static void Release(Object& object); // its memory goes at the end of the frame: it may be in the middle of a step
    static inline int heldConstructions = 0;
};

} // namespace engine
