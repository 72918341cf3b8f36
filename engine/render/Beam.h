#pragma once
#include "engine/render/DynamicMesh.h"

namespace engine {

// Draws a band through two or more points, such as a laser beam or a rope. The band always faces the main camera.
class Beam : public Component {
public:
    static constexpr int frameOrder = 200; // runs after the components that move the object or the camera

    std::vector<Vector3> points{{0, 0, 0}, {0, 0, 1}};
    bool isInWorld = false;   // true if the points are world positions; otherwise they are relative to the object
    float width = 0.1f;       // metres, at the first point
    float endWidth = 0.1f;    // metres, at the last point
    Colour colour;            // at the first point
    Colour endColour;         // at the last point
    Asset<Material> material; // null: plain colour with soft edges

    void Describe(Fields& fields) override;
    void Activated() override;
    void LateFrame() override;

private:
    Ref<DynamicMesh> mesh;
};

} // namespace engine
