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

// A call that a template defines, for example what happens when a button is clicked:
//
//     {"target": "../Panel", "component": "PauseMenu", "call": "Close", "argument": 3}
//
// "call" is an operation that the component's `Describe` names. Without "component", the first component that has the operation is used.
// "SetActive" can be called on every object.
struct TemplateCall {
    Ref<SceneObject> target;
    std::string component;
    std::string call;
    std::optional<Value> argument; // if not set, the argument of the event is used

    void Describe(Fields& fields);
    void Run(const Value& eventArgument) const;
};
// Reads a list of calls. Reports an error if the target doesn't have the operation.
void ReadCalls(const Value& value, std::vector<TemplateCall>& calls, FieldReader& reader);

// Informs other classes that something has happened. `Raise` calls all functions that were registered with `Add`, the listeners. It also
// runs the calls that a template defines for this event.
//
// A listener with an owner is removed when the owner is destroyed. Listeners can be added and removed while the event is being raised: a
// new one is called from the next `Raise` on, and a removed one isn't called any more.
template <class... Args> class Event {
public:
    using Listener = std::function<void(Args...)>;

    Event() = default;
    // A copy only gets the calls from the template. Listeners belong to the original.
    Event(const Event& other) : templateCalls(other.templateCalls) {}
    Event& operator=(const Event& other) {
        templateCalls = other.templateCalls;
        return *this;
    }

    // These functions return an ID, which `Remove` accepts.
    int Add(Listener listener) { return AddEntry({.listener = std::move(listener)}); }
    int Add(const Object* owner, Listener listener) {
        return AddEntry({.hasOwner = true, .owner = const_cast<Object*>(owner), .ownerAddress = owner, .listener = std::move(listener)});
    }
    template <class C, class Self> int Add(Self* owner, void (C::*method)(Args...)) {
        const Listener listener = [owner, method](Args... args) { (owner->*method)(std::forward<Args>(args)...); };
        return AddEntry({.hasOwner = true, .owner = owner, .ownerAddress = owner, .methodId = MethodId(method), .listener = listener});
    }

    void Remove(int id) {
        RemoveWhere([&](const Entry& entry) { return entry.id == id; });
    }
    // Removes all listeners of this owner.
    void Remove(const Object* owner) {
        RemoveWhere([&](const Entry& entry) { return entry.ownerAddress == owner; });
    }
    template <class C, class Self> void Remove(Self* owner, void (C::*method)(Args...)) {
        const std::string methodId = MethodId(method);
        RemoveWhere([&](const Entry& entry) { return entry.ownerAddress == owner && entry.methodId == methodId; });
    }
    // Removes all listeners, but not the calls from the template.
    void Clear() {
        RemoveWhere([](const Entry&) { return true; });
    }
    bool HasListeners() const {
        return !templateCalls.empty() || std::any_of(entries.begin(), entries.end(), [](const auto& entry) { return entry->IsActive(); });
    }

    // Runs the calls from the template, then calls the listeners in the order in which they were added.
    void Raise(Args... args) {
        // Copies, because a listener may destroy the component that has this event.
        const std::vector<TemplateCall> currentCalls = templateCalls;
        const std::vector<std::shared_ptr<Entry>> currentEntries = entries;
        if (!currentCalls.empty()) {
            Value argument;
            if constexpr (sizeof...(Args) == 1) argument = ToValue(args...);
            for (const TemplateCall& call : currentCalls) call.Run(argument);
        }
        for (const std::shared_ptr<Entry>& entry : currentEntries)
            if (entry->IsActive()) entry->listener(args...);
    }

    std::vector<TemplateCall> templateCalls;

private:
    struct Entry {
        int id = 0;
        bool hasOwner = false;
        Ref<Object> owner;                    // null if there is no owner, and after the owner was destroyed
        const Object* ownerAddress = nullptr; // only used for comparisons, because the owner may be destroyed
        std::string methodId;                 // empty if the listener isn't a member function
        Listener listener;
        bool isRemoved = false;

        bool IsActive() const { return !isRemoved && (!hasOwner || owner); }
    };

    int AddEntry(Entry entry) {
        std::erase_if(entries, [](const auto& oldEntry) { return !oldEntry->IsActive(); });
        const int id = nextId;
        ++nextId;
        entry.id = id;
        entries.push_back(std::make_shared<Entry>(std::move(entry)));
        return id;
    }
    template <class Predicate> void RemoveWhere(Predicate isWanted) {
        for (const auto& entry : entries)
            if (isWanted(*entry)) entry->isRemoved = true; // `Raise` may still have a copy of the list, and skips this entry
        std::erase_if(entries, [](const auto& entry) { return entry->isRemoved; });
    }
    // Returns the bytes of the pointer. Pointers to members of different classes can't be compared directly.
    template <class Method> static std::string MethodId(Method method) {
        std::string bytes(sizeof method, '\0');
        std::memcpy(bytes.data(), &method, sizeof method);
        return bytes;
    }
    // Returns null if templates can't use arguments of this type.
    template <class T> static Value ToValue(const T& argument) {
        if constexpr (std::is_constructible_v<Value, const T&>) return Value(argument);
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
