#pragma once
#include "engine/render/ogre/Drawable.h"

namespace engine::ogre {

// The sky consists of a dome and of stars. Both surround every camera and are drawn behind everything else. Cameras with a background colour
// don't show them.
std::unique_ptr<Drawable> CreateSkyDome(); // shows the colours of the sky, the sun or moon, and the clouds
std::unique_ptr<Drawable> CreateStars();

void SetClouds(const Drawable& skyObject, const Texture* clouds); // call this for the dome and for the stars; null: no clouds

} // namespace engine::ogre
