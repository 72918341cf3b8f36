#pragma once
#include "engine/content/Assets.h"
#include "engine/object/Template.h"
#include "engine/render/Texture.h"

namespace zento {

// Content that is always on the device, by its path in content/resources without an ending: "Countdown/CountDown".
// It is there at once. None, with an error in the log, when it is missing.
template <class T> std::shared_ptr<const T> LoadBuiltIn(const std::string& path) {
    return engine::LoadAsset<T>("resources/" + path + (std::is_same_v<T, engine::Texture> ? ".png" : ".json"));
}

} // namespace zento
