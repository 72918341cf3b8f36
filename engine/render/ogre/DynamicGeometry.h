#pragma once

namespace engine::ogre {

// Brings OGRE's scene up to date with all running components whose triangles change while the game runs: DynamicMesh, ParticleEffect and Decal.
void UpdateDynamicGeometry();

} // namespace engine::ogre
