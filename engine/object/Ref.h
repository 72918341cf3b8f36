#pragma once
#include <cstddef>
#include <cstdint>
#include <functional>
#include <type_traits>
#include <utility>

namespace engine {

// Base class of everything that a Ref can point to: scene objects, components, transforms and scenes.
class Object {
public:
    Object();
    virtual ~Object();
    Object(const Object&) = delete;
    Object& operator=(const Object&) = delete;

    // Returns a number that no other existing object has. A new object can get the number of a destroyed one.
    int InstanceId() const { return int(slot); }

protected:
    void InvalidateReferences(); // makes every Ref to this object null

private:
    template <class> friend class Ref;
    static bool IsAlive(uint32_t slot, uint32_t generation);

    // Each object occupies a slot. When the object is destroyed, the slot's generation is incremented. A Ref with an older generation is
    // null.
    uint32_t slot = 0;
    uint32_t generation = 0;
};

// A pointer that becomes null when its target is destroyed. Use it to remember an object or component until a later frame, and check it
// before each use. An ordinary pointer would become invalid.
template <class T> class Ref {
public:
    Ref() = default;
    Ref(std::nullptr_t) {}
    Ref(T* target) { Set(target); }
    template <class Derived>
    requires std::is_convertible_v<Derived*, T*> Ref(const Ref<Derived>& other) { Set(other.Get()); }

    T* Get() const { return pointer && Object::IsAlive(slot, generation) ? pointer : nullptr; }
    T* operator->() const { return Get(); }
    T& operator*() const { return *Get(); }
    explicit operator bool() const { return Get() != nullptr; }
    operator T*() const { return Get(); }

private:
    void Set(T* target) {
        const Object* object = nullptr;
        if constexpr (std::is_convertible_v<T*, const Object*>) object = target;
        else object = dynamic_cast<const Object*>(target); // T is an interface that a component implements
        if (!object || !Object::IsAlive(object->slot, object->generation)) return;
        pointer = target;
        slot = object->slot;
        generation = object->generation;
    }
    T* pointer = nullptr;
    uint32_t slot = 0;
    uint32_t generation = 0;
};

// Wraps a callback so that it does nothing after its owner was destroyed. Use it for everything that is called later, such as the reply to
// a request:
//
//     request.onReply = WhileAlive(this, [this] { ShowReply(); });
template <class Owner, class F> auto WhileAlive(Owner* owner, F action) {
    return [owner = Ref<Owner>(owner), action = std::move(action)](auto&&... arguments) {
        if (owner) action(std::forward<decltype(arguments)>(arguments)...);
    };
}
// Returns null if `action` is null.
template <class Owner, class... Args> std::function<void(Args...)> WhileAlive(Owner* owner, std::function<void(Args...)> action) {
    if (!action) return nullptr;
    return [owner = Ref<Owner>(owner), action = std::move(action)](Args... arguments) {
        if (owner) action(std::forward<Args>(arguments)...);
    };
}

} // namespace engine
