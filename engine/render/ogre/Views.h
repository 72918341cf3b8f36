#pragma once
#include "engine/render/Camera.h"
#include "engine/render/MeshView.h"
#include "engine/render/ogre/Shape.h"

namespace engine::ogre {

void UpdateMeshViews();
// Brings the cameras' twins up to date. Those of the window draw into `scenePicture`.
void UpdateCameras(Ogre::RenderTarget& scenePicture);
void DrawCameraTextures();

} // namespace engine::ogre
