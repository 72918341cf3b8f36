#pragma once
#include "engine/math/Vector.h"
#include "engine/render/DynamicMesh.h"

#include <span>

namespace engine {

// A point on the centre line of a ribbon. A ribbon is a flat band that faces the main camera. Trail and Beam draw ribbons.
struct RibbonPoint {
    Vector3 position;   // in the world
    float width = 0.1f; // metres
    Colour colour;
    // Texture coordinate along the ribbon. If it is 0.5 everywhere, the default material is only soft at the sides and not at the ends.
    float textureV = 0.5f;
};
// Replaces the content of a mesh with a ribbon. The mesh becomes empty if there are fewer than two points or no main camera.
void UpdateRibbon(DynamicMesh& mesh, std::span<const RibbonPoint> points);

// Returns the object's DynamicMesh and sets its material. Adds a DynamicMesh if the object has none. Without a material, a soft one is used.
DynamicMesh& GetOrAddRibbonMesh(SceneObject& object, const Asset<Material>& material);

} // namespace engine
