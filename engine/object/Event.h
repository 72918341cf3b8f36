#pragma once
#include "engine/data/Fields.h"
#include "engine/object/Component.h"

#include <algorithm>
#include <cstring>
#include <functional>
#include <memory>
#include <string>
#include <vector>

namespace engine {

// One call that a template writes: {"target": "../Panel", "component": "PauseMenu", "call": "Close", "argument": 3}.
// Without "component" the first one with such an operation is meant; "SetActive" works on every object.
struct TemplateCall {
    Ref<SceneObject> target;
    std::string component;
    std::string call;
    std::optional<Value> argument; // none: what the event passes
    void Describe(Fields& fields);
    void Run(const Value& passed) const;
};
void ReadCalls(const Value& value, std::vector<TemplateCall>& calls, FieldReader& reader);

// Calls everyone who asked for it. Listeners may be added and removed while it is raised: new ones hear the next
// raise, removed ones hear no more. Those of a destroyed owner fall silent by themselves.
template <class... Args> class Event {
public:
    using Listener = std::function<void(Args...)>;

    Event() = default;
    Event(const Event& other) : templateCalls(other.templateCalls) {} // a copied component keeps only what was authored
    Event& operator=(const Event& other) {
        templateCalls = other.templateCalls;
        return *this;
    }

    int Add(Listener listener) { return Insert({}, false, nullptr, {}, std::move(listener)); }
    int Add(const Object* owner, Listener listener) { return Insert(const_cast<Object*>(owner), true, owner, {}, std::move(listener)); }
    template <class C, class Self> int Add(Self* owner, void (C::*method)(Args...)) {
        return Insert(owner, true, owner, Identity(method), [owner, method](Args... args) { (owner->*method)(std::forward<Args>(args)...); });
    }
    void Remove(int id) {
        RemoveWhere([&](const Entry& entry) { return entry.id == id; });
    }
    void Remove(const Object* owner) {
        RemoveWhere([&](const Entry& entry) { return entry.ownerAddress == owner; });
    }
    template <class C, class Self> void Remove(Self* owner, void (C::*method)(Args...)) {
        const std::string identity = Identity(method);
        RemoveWhere([&](const Entry& entry) { return entry.ownerAddress == owner && entry.method == identity; });
    }
    void Clear() {
        RemoveWhere([](const Entry&) { return true; });
    }
    bool HasListeners() const {
        return !templateCalls.empty() || std::any_of(entries.begin(), entries.end(), [](const auto& entry) { return entry->IsAlive(); });
    }

    void Raise(Args... args) {
        // Held by value: a listener may destroy the event's own component.
        const auto calls = templateCalls;
        const auto listeners = entries;
        if (!calls.empty()) {
            Value passed;
            if constexpr (sizeof...(Args) == 1) passed = FirstAsValue(args...);
            for (const TemplateCall& call : calls) call.Run(passed);
        }
        for (const auto& entry : listeners)
            if (entry->IsAlive()) entry->listener(args...);
    }

    std::vector<TemplateCall> templateCalls;

private:
    struct Entry {
        int id;
        Ref<Object> owner;
        bool hasOwner;
        const Object* ownerAddress;
        std::string method;
        Listener listener;
        bool isRemoved = false;
        bool IsAlive() const { return !isRemoved && (!hasOwner || owner); }
    };

    int Insert(Ref<Object> owner, bool hasOwner, const Object* address, std::string method, Listener listener) {
        std::erase_if(entries, [](const auto& entry) { return !entry->IsAlive(); });
        entries.push_back(std::make_shared<Entry>(Entry{nextId, owner, hasOwner, address, std::move(method), std::move(listener)}));
        return nextId++;
    }
    template <class Predicate> void RemoveWhere(Predicate fits) {
        std::erase_if(entries, [&](const auto& entry) {
            if (!fits(*entry)) return false;
            entry->isRemoved = true; // a raise that is under way skips it
            return true;
        });
    }
    template <class Method> static std::string Identity(Method method) {
        std::string bytes(sizeof method, '\0');
        std::memcpy(bytes.data(), &method, sizeof method);
        return bytes;
    }
    template <class T> static Value FirstAsValue(const T& first) {
        if constexpr (std::is_constructible_v<Value, const T&>) return Value(first);
        else return {};
    }

    std::vector<std::shared_ptr<Entry>> entries;
    int nextId = 1;
};

template <class... Args> struct FieldCodec<Event<Args...>> {
    static void Read(const Value& value, Event<Args...>& target, FieldReader& reader) { ReadCalls(value, target.templateCalls, reader); }
    static Value Write(const Event<Args...>&) { return {}; }
    static void Remap(Event<Args...>& value, const ObjectCopies& copies) { RemapReferences(value.templateCalls, copies); }
};

} // namespace engine
