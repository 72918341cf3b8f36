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

// Most of the game only points at these.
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

// Calls an action once: it is taken out first, so that it may set the next one.
template <class... Args> void CallOnce(std::function<void(Args...)>& action, std::type_identity_t<Args>... args) {
    if (const auto taken = std::exchange(action, nullptr)) taken(std::forward<Args>(args)...);
}

// For the creation step of a manager: the first one stays for the whole run. A later copy ends here, and gets false;
// it must do nothing more then. Its last step runs too, so that one tests `instance == this`.
template <class T> bool RegisterSingleton(T& manager, Ref<T>& instance) {
    if (instance) {
        World::DestroyNow(&manager.object);
        return false;
    }
    instance = &manager;
    World::KeepAcrossScenes(manager.object);
    return true;
}

// One value of any kind, for messages between screens.
class Parameter {
public:
    Parameter() = default;
    Parameter(std::nullptr_t) {}
    Parameter(const char* text) : value(std::string(text)) {}
    template <class T>
    requires(!std::is_same_v<std::decay_t<T>, Parameter>) Parameter(T&& any) : value(std::forward<T>(any)) {}

    bool IsEmpty() const { return !value.has_value(); }
    template <class T> const T* Get() const { return std::any_cast<T>(&value); } // none when it is of another kind

private:
    std::any value;
};
using Parameters = std::vector<Parameter>;

// The parameter at a place, or the fallback when it is missing or of another kind.
template <class T> T ParameterAt(const Parameters& parameters, size_t place, T fallback = {}) {
    const T* value = place < parameters.size() ? parameters[place].template Get<T>() : nullptr;
    return value ? *value : fallback;
}

} // namespace zento
