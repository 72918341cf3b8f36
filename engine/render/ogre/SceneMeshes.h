#pragma once

namespace engine::ogre {

// Brings OGRE's scene up to date with all running MeshViews.
void UpdateSceneMeshes();

} // namespace engine::ogre
