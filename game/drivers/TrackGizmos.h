#pragma once
#include "engine/render/Beam.h"
#include "game/Game.h"

namespace zento {

// Draws lines and points in the 3D world for track designers. They are children of the owner, and replace the owner's earlier drawing.
class TrackGizmos {
public:
    explicit TrackGizmos(SceneObject& owner);
    static void Clear(SceneObject& owner);

    Beam& DrawLine(std::vector<Vector3> points, Colour colour, float width = 0.4f);
    void DrawLoop(std::vector<Vector3> points, Colour lineColour, Colour pointColour); // also connects the last point with the first one

private:
    SceneObject* root;
};

} // namespace zento
