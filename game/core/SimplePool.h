#pragma once
#include "game/Game.h"

#include <map>
#include <type_traits>

namespace zento {

// Says how SimplePool stores, copies and destroys objects of type T. Scene objects and components are stored as Ref, and all other objects as
// shared_ptr.
template <class T> struct PoolItem {
    static constexpr bool isSceneItem = std::is_base_of_v<Object, T>;
    using Pointer = std::conditional_t<isSceneItem, Ref<T>, std::shared_ptr<T>>;

    static Pointer Copy(const Pointer& original) {
        if constexpr (std::is_same_v<T, SceneObject>) return original ? &World::Copy(*original) : nullptr;
        else if constexpr (std::is_same_v<T, Transform>) return original ? &World::Copy(original->object).transform : nullptr;
        else if constexpr (isSceneItem) return original ? World::Copy(original->object).template Get<T>() : nullptr;
        else return nullptr; // other objects can't be copied; they need a CreateFunction
    }
    static void Destroy(const Pointer& item) {
        if constexpr (std::is_same_v<T, SceneObject>) World::Destroy(item);
        else if constexpr (isSceneItem) World::Destroy(&item->object);
    }
};

// Keeps idle objects, so that they can be used again instead of being created anew. Take an object with Pop() and return it with Push(). The
// object that was returned last is taken first.
template <class T> class SimplePool {
public:
    using Pointer = typename PoolItem<T>::Pointer;
    using Create = std::function<Pointer(const Pointer& blueprint)>;
    using Callback = std::function<void(const Pointer&)>;

    Pointer Blueprint;     // new objects are copies of this object, unless CreateFunction is set
    Create CreateFunction; // creates new objects; can be empty
    Callback OnPush;       // called with each object that is returned
    Callback OnPop;        // called with each object that is taken; the object can be null

    explicit SimplePool(Create create = nullptr, Callback onPush = nullptr, Callback onPop = nullptr)
        : CreateFunction(std::move(create)), OnPush(std::move(onPush)), OnPop(std::move(onPop)) {}
    explicit SimplePool(Pointer blueprint, Create create = nullptr, Callback onPush = nullptr, Callback onPop = nullptr)
        : Blueprint(std::move(blueprint)), CreateFunction(std::move(create)), OnPush(std::move(onPush)), OnPop(std::move(onPop)) {}

    // Creates idle objects. Returns false if no object can be created.
    bool Populate(int count) { return Populate(Blueprint, count); }
    bool Populate(const Pointer& blueprint, int count) {
        if (count <= 0) return true;
        const Pointer firstItem = CreateItem(blueprint);
        if (!firstItem) return false;
        Push(firstItem);
        for (int i = 1; i < count; ++i) Push(CreateItem(blueprint));
        return true;
    }

    // Takes an idle object, or creates a new one. Returns null if no object can be created.
    Pointer Pop() {
        Pointer item{};
        while (!item && !idleItems.empty()) { // skips idle objects that were destroyed, for example with their scene
            item = std::move(idleItems.back());
            idleItems.pop_back();
        }
        if (!item) item = CreateItem(Blueprint);
        if (OnPop) OnPop(item);
        return item;
    }
    std::vector<Pointer> Pop(int count) {
        std::vector<Pointer> items;
        for (int i = 0; i < count; ++i) items.push_back(Pop());
        return items;
    }

    void Push(const Pointer& item) {
        if (!item) return;
        if (OnPush) OnPush(item);
        idleItems.push_back(item);
    }
    void Push(const std::vector<Pointer>& items) {
        for (const Pointer& item : items) Push(item);
    }

    // Removes the idle objects from the pool. Objects that are in use aren't affected.
    void Clear(bool destroyObjects = true) {
        const std::vector<Pointer> items = std::exchange(idleItems, {});
        if (!destroyObjects) return;
        for (const Pointer& item : items)
            if (item) PoolItem<T>::Destroy(item);
    }
    int IdleCount() const { return int(idleItems.size()); }

private:
    Pointer CreateItem(const Pointer& blueprint) { return CreateFunction ? CreateFunction(blueprint) : PoolItem<T>::Copy(blueprint); }
    std::vector<Pointer> idleItems;
};

// Gives access to shared pools. A pool is identified by the type of its objects and a name, and is created when it is first used.
class SimplePoolHelper {
public:
    template <class T> static SimplePool<T>& GetPool(const std::string& name = {}) {
        static std::map<std::string, SimplePool<T>> pools;
        return pools[name];
    }
    template <class T> static auto Pop(const std::string& name = {}) { return GetPool<T>(name).Pop(); }
    template <class T> static void Push(const typename SimplePool<T>::Pointer& item, const std::string& name = {}) { GetPool<T>(name).Push(item); }
    template <class T> static void Pool(const typename SimplePool<T>::Pointer& item, const std::string& name = {}) { GetPool<T>(name).Push(item); }
};

} // namespace zento
