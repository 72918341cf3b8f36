#pragma once
#include "engine/object/Event.h"
#include "engine/object/SceneObject.h"

#include <string>
#include <string_view>
#include <vector>

namespace engine {

// A set of objects that are loaded and removed together, such as a race track. Several scenes can be loaded at the same time.
// SceneLoading.h loads scenes from files.
class Scene : public Object {
public:
    std::string name;
    int buildIndex = -1;    // the number that the scene's file gives it; -1 if it has none
    bool isLoading = false; // true until all objects are created and World::sceneLoaded is raised

    const std::vector<SceneObject*>& Roots() const { return roots; } // the objects without a parent
    SceneObject* Find(std::string_view path) const;                  // "Root/Child"; also finds inactive objects; returns null if there is none

private:
    friend class World;
    friend class SceneObject;
    std::vector<SceneObject*> roots;
    bool isEnding = false; // true while the scene is being removed
};

// Owns all scenes, objects and components. Creates, finds and destroys them, and calls the steps of the components in each frame.
class World {
public:
    // ---- objects ----

    // Creates an object without components. Without a parent, it becomes a root object of the active scene.
    static SceneObject& CreateObject(std::string name, SceneObject* parent = nullptr);
    // Copies an object with its components and children. A reference to an object inside the original becomes a reference to the copy of
    // that object.
    static SceneObject& Copy(SceneObject& original, SceneObject* parent = nullptr);

    // Destroys the target at the end of the frame. Until then, it keeps running. Does nothing if the target is null.
    static void Destroy(SceneObject* object);
    static void Destroy(Component* component);
    // Destroys the target before the function returns. References to it are null from then on. Does nothing if the target is null.
    static void DestroyNow(SceneObject* object);
    static void DestroyNow(Component* component);

    static void MoveToScene(SceneObject& object, Scene& scene); // makes the object a root object of the scene
    static void KeepAcrossScenes(SceneObject& object);          // keeps the object when other scenes are loaded, and makes it a root object
    static bool IsKeptAcrossScenes(const SceneObject& object);

    // While a ConstructionScope exists, no steps of new components are called. This allows a function to create several objects and connect
    // them with each other first. At the end of the last scope, Created and Activated are called for all new components.
    class ConstructionScope {
    public:
        ConstructionScope() { ++World::constructionScopeCount; }
        ~ConstructionScope() {
            --World::constructionScopeCount;
            if (World::constructionScopeCount == 0) World::StartConstructedObjects();
        }
        ConstructionScope(const ConstructionScope&) = delete;
        ConstructionScope& operator=(const ConstructionScope&) = delete;
    };

    // ---- finding objects in all scenes ----
    // These functions return the first match, or null if there is none.

    // Finds an object by its path from a root object ("/Root/Child") or only by its name. Also finds inactive objects.
    static SceneObject* Find(std::string_view path);
    static SceneObject* FindByTag(std::string_view tag); // only finds active objects
    // T is a component class or an interface.
    template <class T> static T* FindComponent(bool includeInactive = false) {
        for (Scene* scene : Scenes())
            for (SceneObject* root : scene->Roots())
                if (T* found = root->GetInChildren<T>(includeInactive)) return found;
        return nullptr;
    }
    template <class T> static std::vector<T*> FindComponents(bool includeInactive = false) {
        std::vector<T*> result;
        for (Scene* scene : Scenes())
            for (SceneObject* root : scene->Roots()) {
                const std::vector<T*> found = root->GetAllInChildren<T>(includeInactive);
                result.insert(result.end(), found.begin(), found.end());
            }
        return result;
    }

    // ---- scenes ----
    static Scene& AddScene(std::string name, int buildIndex = -1);
    static void RemoveScene(Scene& scene);          // destroys all its objects before the function returns
    static std::vector<Scene*> Scenes();            // the first scene has the objects that are kept across scenes
    static Scene* FindScene(std::string_view name); // returns null if there is none
    static Scene& ActiveScene();                    // the scene for new objects; creates a scene if there is none
    static void SetActiveScene(Scene& scene);
    static Event<Scene&> sceneLoaded;   // raised when all objects of a scene are created, before their first frame
    static Event<Scene&> sceneUnloaded; // raised when all objects of a scene are destroyed

    // ---- for App and tests ----
    static void RunFirstFrames();
    static void RunFixedSteps();
    static void RunFrames();
    static void RunLateFrames();
    static void DestroyPending();            // destroys everything that `Destroy` was called for
    static void NotifyPaused(bool isPaused); // calls ApplicationPaused of all running components
    static void NotifyQuit();                // calls ApplicationQuit of all running components
    static void Clear();                     // removes all scenes, routines and tweens

private:
    friend class Component;
    friend class SceneObject;

    static void StartConstructedObjects();
    static void DestroyObjectsOf(Scene& scene);

    template <class T> static T& TakeOwnership(std::unique_ptr<T> newObject) {
        T& object = *newObject;
        StoreOwned(std::move(newObject));
        return object;
    }
    static void StoreOwned(std::unique_ptr<Object> newObject);
    static void DeleteAtEndOfFrame(Object& object); // one of the object's functions may still be running, so it can't be deleted now

    static inline int constructionScopeCount = 0;
};

} // namespace engine
