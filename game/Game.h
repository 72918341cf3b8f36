#pragma once
#include "engine/content/Assets.h"
#include "engine/object/Event.h"
#include "engine/object/World.h"

#include <any>
#include <functional>
#include <memory>
#include <string>
#include <utility>
#include <vector>

// Basic includes and helpers for all headers of the game. To get to know the game, start with game/core/GameManager.h.

// Engine classes that the game's headers mention only by pointer or reference.
namespace engine {
class AspectFitter;
class AudioClip;
class AudioSource;
class Button;
class Camera;
class Canvas;
class Graphic;
class InputField;
class Label;
class Material;
class Picture;
class ScrollBar;
class ScrollView;
class Selectable;
class Slider;
class Sprite;
class Texture;
class Toggle;
class ToggleGroup;
class UiGroup;
class UiRect;
} // namespace engine

namespace zento {

using namespace engine;

using Action = std::function<void()>;
using SpriteAsset = std::shared_ptr<const Sprite>;

// Calls the action and removes it from the variable. The variable is cleared before the call, because the call can store a new action in it. Does
// nothing if the action is empty.
template <class... Args> void CallOnce(std::function<void(Args...)>& action, std::type_identity_t<Args>... args) {
    const auto currentAction = std::exchange(action, nullptr);
    if (currentAction) currentAction(std::forward<Args>(args)...);
}

// Makes a new manager the only instance of its class and keeps it when the scene changes. Managers call this from Created().
// If an instance already exists, destroys the new manager and returns false. Created() must then return at once.
// Destroyed() also runs for a manager that was destroyed here, so it must check whether `instance` is `this`.
template <class T> bool RegisterSingleton(T& manager, Ref<T>& instance) {
    if (instance) {
        World::DestroyNow(&manager.object);
        return false;
    }
    instance = &manager;
    World::KeepAcrossScenes(manager.object);
    return true;
}

// A value of any type. Screens and list cells receive their data as parameters.
class Parameter {
public:
    Parameter() = default;
    Parameter(std::nullptr_t) {}
    Parameter(const char* text) : value(std::string(text)) {}
    template <class T>
    requires(!std::is_same_v<std::decay_t<T>, Parameter>) Parameter(T&& newValue) : value(std::forward<T>(newValue)) {}

    bool IsEmpty() const { return !value.has_value(); }
    template <class T> const T* Get() const { return std::any_cast<T>(&value); } // returns null if the value has another type

private:
    std::any value;
};
using Parameters = std::vector<Parameter>;

// Returns the parameter at `index`, or `fallback` if the parameter is missing or has another type.
template <class T> T ParameterAt(const Parameters& parameters, size_t index, T fallback = {}) {
    const T* value = index < parameters.size() ? parameters[index].template Get<T>() : nullptr;
    return value ? *value : fallback;
}

} // namespace zento
