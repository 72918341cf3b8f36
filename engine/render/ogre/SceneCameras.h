#pragma once
#include "engine/render/Camera.h"
#include "engine/render/ogre/Stage.h"

namespace engine::ogre {

// Adds viewports for all running cameras to their textures or to the target of the 3D scene. Cameras that draw over the user interface get no
// viewport yet. They are returned, sorted by their layer.
std::vector<Camera*> UpdateSceneCameras(Ogre::RenderTarget& sceneTarget);

// Lets a camera draw into a target. If there are several viewports, those with a lower zOrder are drawn first.
void AddViewport(Camera& camera, Ogre::RenderTarget& target, int zOrder);

// Returns the render target of the texture that the camera draws into. The camera must have one.
Ogre::RenderTarget& GetTextureTarget(const Camera& camera);
// Draws the images of all cameras that have a texture.
void DrawCameraTextures();

} // namespace engine::ogre
