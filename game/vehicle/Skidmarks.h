#pragma once
#include "engine/render/DynamicMesh.h"
#include "game/vehicle/CarData.h"

namespace zento {

// The tyre marks of one car: a ring of sections, drawn as one mesh.
class Skidmarks : public Component {
public:
    int maxMarks = 1024;
    float markWidth = 0.275f;    // m
    float groundOffset = 0.02f;  // m above the ground
    bool skidmake = false;       // attaches nothing to the wheels
    Colour sandSkidColor{0.44f, 0.30f, 0.17f, 1};
    float driftIntensity = 0;    // above 0 every wheel marks, sliding or not

    void Initialize(std::span<const WheelComponent> wheels);
    void UpdateFloorType(FloorType floor);
    int AddSkidMark(Vector3 position, Vector3 normal, float intensity, int lastIndex); // the section's number, or -1

    void Describe(Fields& fields) override;
    void LateFrame() override;

private:
};

} // namespace zento
