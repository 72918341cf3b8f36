#pragma once

namespace engine::ogre {

// What gets new triangles while playing: particles, decals, dynamic meshes.
void UpdateLooseViews();

} // namespace engine::ogre
