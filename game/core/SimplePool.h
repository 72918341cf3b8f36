#pragma once
#include "game/Game.h"

#include <map>
#include <type_traits>

namespace zento {

// How objects of one kind are pooled: scene objects and components are held by Ref, all else by shared_ptr.
template <class T> struct PoolItem {
    static constexpr bool isSceneItem = std::is_base_of_v<Object, T>;
    using Pointer = std::conditional_t<isSceneItem, Ref<T>, std::shared_ptr<T>>;

    static Pointer Copy(const Pointer& original) {
        if constexpr (std::is_same_v<T, SceneObject>) return original ? &World::Copy(*original) : nullptr;
        else if constexpr (std::is_same_v<T, Transform>) return original ? &World::Copy(original->object).transform : nullptr;
        else if constexpr (isSceneItem) return original ? World::Copy(original->object).template Get<T>() : nullptr;
        else return nullptr; // only scene items can be copied without a factory
    }
    static void Destroy(const Pointer& item) {
        if constexpr (std::is_same_v<T, SceneObject>) World::Destroy(item);
        else if constexpr (isSceneItem) World::Destroy(&item->object);
    }
};

// Objects that are used again. What was returned last is taken first.
template <class T> class SimplePool {
public:
    using Pointer = typename PoolItem<T>::Pointer;
    using Create = std::function<Pointer(const Pointer& blueprint)>;
    using Callback = std::function<void(const Pointer&)>;

    Pointer Blueprint;     // copied for a new object when there is no factory
    Create CreateFunction; // makes every new object
    Callback OnPush, OnPop;

    explicit SimplePool(Create create = nullptr, Callback onPush = nullptr, Callback onPop = nullptr)
        : CreateFunction(std::move(create)), OnPush(std::move(onPush)), OnPop(std::move(onPop)) {}
    explicit SimplePool(Pointer blueprint, Create create = nullptr, Callback onPush = nullptr, Callback onPop = nullptr)
        : Blueprint(std::move(blueprint)), CreateFunction(std::move(create)), OnPush(std::move(onPush)), OnPop(std::move(onPop)) {}

    // False when not one object can be made.
    bool Populate(int count) { return Populate(Blueprint, count); }
    bool Populate(const Pointer& blueprint, int count) {
        if (count <= 0) return true;
        Pointer item = Make(blueprint);
        if (!item) return false;
        Push(item);
        for (int i = 1; i < count; ++i) Push(Make(blueprint));
        return true;
    }

    // None when the pool is empty and nothing can be made.
    Pointer Pop() {
        Pointer item{};
        while (!item && !pool.empty()) { // some may have been destroyed meanwhile
            item = std::move(pool.back());
            pool.pop_back();
        }
        if (!item) item = Make(Blueprint);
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
        pool.push_back(item);
    }
    void Push(const std::vector<Pointer>& items) {
        for (const Pointer& item : items) Push(item);
    }

    // The idle objects; those that are in use stay.
    void Clear(bool destroyObjects = true) {
        const std::vector<Pointer> items = std::exchange(pool, {});
        if (!destroyObjects) return;
        for (const Pointer& item : items)
            if (item) PoolItem<T>::Destroy(item);
    }
    int IdleCount() const { return int(pool.size()); }

private:
    Pointer Make(const Pointer& blueprint) { return CreateFunction ? CreateFunction(blueprint) : PoolItem<T>::Copy(blueprint); }
    std::vector<Pointer> pool;
};

// Pools that everyone can reach, by the type of their objects and a name; made when first asked for.
class SimplePoolHelper {
public:
    template <class T> static SimplePool<T>& GetPool(const std::string& name = {}) {
        static std::map<std::string, SimplePool<T>> pools; // "" is the type's default
        return pools[name];
    }
    template <class T> static auto Pop(const std::string& name = {}) { return GetPool<T>(name).Pop(); }
    template <class T> static void Push(const typename SimplePool<T>::Pointer& item, const std::string& name = {}) { GetPool<T>(name).Push(item); }
    template <class T> static void Pool(const typename SimplePool<T>::Pointer& item, const std::string& name = {}) { GetPool<T>(name).Push(item); }
};

} // namespace zento
