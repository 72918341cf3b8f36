#pragma once
#include <cstddef>
#include <cstdint>
#include <functional>
#include <type_traits>
#include <utility>

namespace engine {

// Whatever can be pointed at by a Ref: scene objects, components, transforms.
class Object {
public:
    Object();
    virtual ~Object();
    Object(const Object&) = delete;
    Object& operator=(const Object&) = delete;

    int InstanceId() const { return int(slot); } // unique among the living

protected:
    void InvalidateReferences(); // from now on every Ref to this reads as none

private:
    template <class> friend class Ref;
    uint32_t slot = 0;
    uint32_t generation = 0;
};

bool IsAlive(uint32_t slot, uint32_t generation);

// A reference that reads as none once its target is destroyed. The only way to keep an object across frames.
template <class T> class Ref {
public:
    Ref() = default;
    Ref(std::nullptr_t) {}
    Ref(T* target) { Set(target); }
    template <class Derived>
    requires std::is_convertible_v<Derived*, T*> Ref(const Ref<Derived>& other) { Set(other.Get()); }

    T* Get() const { return pointer && IsAlive(slot, generation) ? pointer : nullptr; }
    T* operator->() const { return Get(); }
    T& operator*() const { return *Get(); }
    explicit operator bool() const { return Get() != nullptr; }
    operator T*() const { return Get(); }

private:
    void Set(T* target) {
        // An interface that a component also implements can be referred to as well.
        const Object* object = nullptr;
        if constexpr (std::is_convertible_v<T*, const Object*>) object = target;
        else object = dynamic_cast<const Object*>(target);
        if (!object || !IsAlive(object->slot, object->generation)) return;
        pointer = target;
        slot = object->slot;
        generation = object->generation;
    }
    T* pointer = nullptr;
    uint32_t slot = 0;
    uint32_t generation = 0;
};

// The action for as long as its owner is there; afterwards it does nothing. For whatever calls back later.
template <class Owner, class F> auto WhileAlive(Owner* owner, F action) {
    return [owner = Ref<Owner>(owner), action = std::move(action)](auto&&... arguments) {
        if (owner) action(std::forward<decltype(arguments)>(arguments)...);
    };
}
// One that was not given stays none.
template <class Owner, class... Args> std::function<void(Args...)> WhileAlive(Owner* owner, std::function<void(Args...)> action) {
    if (!action) return nullptr;
    return [owner = Ref<Owner>(owner), action = std::move(action)](Args... arguments) {
        if (owner) action(std::forward<Args>(arguments)...);
    };
}

} // namespace engine
