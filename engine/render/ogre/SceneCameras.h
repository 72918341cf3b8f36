#pragma once
#include "engine/render/Camera.h"
#include "engine/render/ogre/Stage.h"

namespace engine::ogre {

// Lets all running cameras draw into their textures or into the target of the 3D scene. Cameras that draw over the user interface need a viewport of
// the window instead. The function returns these cameras, sorted by their layer.
std::vector<Camera*> UpdateSceneCameras(Ogre::RenderTarget& sceneTarget);

// Lets a camera draw into a target. If there are several viewports, those with a lower zOrder are drawn first.
void AddViewport(Camera& camera, Ogre::RenderTarget& target, int zOrder);

// Returns the render target of the texture that the camera draws into. The camera must have one.
Ogre::RenderTarget& GetTextureTarget(const Camera& camera);
// Draws the images of all cameras that have a texture.
void DrawCameraTextures();

} // namespace engine::ogre
