#pragma once
#include "engine/render/DynamicMesh.h"
#include "game/vehicle/CarData.h"

namespace zento {

// The tyre marks of one car: a ring of sections, drawn as one mesh.
class Skidmarks : public Component {
public:
    int maxMarks = 1024;
    float markWidth = 0.275f;   // m
    float groundOffset = 0.02f; // m above the ground
    bool skidmake = false;      // attaches nothing to the wheels
    Colour sandSkidColor{0.44f, 0.30f, 0.17f, 1};
    float driftIntensity = 0; // above 0 every wheel marks, sliding or not

    void Initialize(std::span<const WheelComponent> wheels);
    void UpdateFloorType(FloorType floor);
    int AddSkidMark(Vector3 position, Vector3 normal, float intensity, int lastIndex); // the section's number, or -1

    void Describe(Fields& fields) override;
    void LateFrame() override;

private:
    struct markSection {
        Vector3 pos, normal, posl, posr; // the middle, and the left and right edge
        float intensity = 0;
        int lastIndex = -1; // the section that this one continues; -1: a new trail
    };
    bool IsDrawn(const markSection& section) const { return section.lastIndex != -1 && section.lastIndex > numMarks - maxMarks; }

    std::vector<markSection> skidmarks; // section n stands at n modulo their number
    int numMarks = 0;                   // so far
    bool updated = false;               // the mesh is behind
    Ref<DynamicMesh> mesh;
    std::shared_ptr<Material> skidMat;
    FloorType _floorType = FloorType::Road;
};

// On a wheel collider: leaves marks while the tyre slides.
class WheelSkidmarks : public Component {
public:
    float startSlipValue = 0.2f; // radians
    void AssignSkidMarksScriptReference(Skidmarks* owner) { skidmarks = owner; }
    void FirstFrame() override { wheel_col = object.Get<WheelCollider>(); }
    void FixedStep() override;

private:
    Ref<Skidmarks> skidmarks;
    Ref<WheelCollider> wheel_col;
    int lastSkidmark = -1;
};

} // namespace zento
