#pragma once
#include "engine/math/Vector.h"
#include "engine/render/DynamicMesh.h"

#include <span>

namespace engine {

// A flat band through points of the world, turned towards the main camera: what trails and beams are made of.
struct RibbonPoint {
    Vector3 place;
    float width = 0.1f; // m
    Colour colour;
    float along = 0.5f; // the place in the material's picture, along the band; 0.5 throughout: soft at both sides only
};
void DrawRibbon(DynamicMesh& mesh, std::span<const RibbonPoint> points); // none: nothing is drawn

// The mesh that a component draws its ribbon with, on its own object.
DynamicMesh& RibbonMesh(SceneObject& object, const Asset<Material>& material);

} // namespace engine
