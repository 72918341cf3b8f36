#pragma once
#include "engine/content/Assets.h"
#include "engine/object/Template.h"
#include "engine/render/Texture.h"

namespace zento {

// Returns an asset that is built into the game and doesn't have to be downloaded. The path is relative to content/resources and has no file extension,
// for example "Countdown/CountDown". Returns null and logs an error if the asset is missing.
template <class T> std::shared_ptr<const T> LoadBuiltIn(const std::string& path) {
    return engine::LoadAsset<T>("resources/" + path + (std::is_same_v<T, engine::Texture> ? ".png" : ".json"));
}

} // namespace zento
