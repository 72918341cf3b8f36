#pragma once
#include "engine/render/DynamicMesh.h"

namespace engine {

// A line of light through two or more points, seen from any side: a laser, a rope.
class Beam : public Component {
public:
    static constexpr int frameOrder = 200; // after whoever moves the object or the camera

    std::vector<Vector3> points{{0, 0, 0}, {0, 0, 1}};
    bool isInWorld = false;              // the points; otherwise they move with the object
    float width = 0.1f, endWidth = 0.1f; // m
    Colour colour, endColour;
    Asset<Material> material; // none: soft at its sides

    void Describe(Fields& fields) override;
    void Activated() override;
    void LateFrame() override;

private:
    Ref<DynamicMesh> mesh;
};

} // namespace engine
