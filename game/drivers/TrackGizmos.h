#pragma once
#include "engine/render/Beam.h"
#include "game/Game.h"

namespace zento {

// Lines and points that only who lays out a track sees. They hang below the object that they are about, in place of what
// was drawn there before.
class TrackGizmos {
public:
    explicit TrackGizmos(SceneObject& owner);
    static void Clear(SceneObject& owner);

    Beam& DrawLine(std::vector<Vector3> points, Colour colour, float width = 0.4f);
    void DrawLoop(std::vector<Vector3> points, Colour line, Colour point); // from the last point back to the first

private:
    SceneObject* root;
};

} // namespace zento
