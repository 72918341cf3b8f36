#pragma once
#include "engine/render/Camera.h"
#include "engine/render/MeshView.h"
#include "engine/render/ogre/Shape.h"

namespace engine::ogre {

void UpdateMeshViews();
// Brings the cameras' twins up to date. Those of the window draw into `scenePicture`, except those over the user
// interface, which are returned.
std::vector<Camera*> UpdateCameras(Ogre::RenderTarget& scenePicture);
void PutOverUi(Camera& camera, Ogre::RenderTarget& window, int place);
void DrawCameraTextures();

} // namespace engine::ogre
