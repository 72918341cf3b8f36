#pragma once
#include "engine/render/DynamicMesh.h"
#include "game/vehicle/CarData.h"

namespace zento {

// The skid marks of one car, drawn as a single mesh. New marks replace the oldest ones.
class Skidmarks : public Component {
public:
    int maxMarks = 1024;        // maximum number of sections
    float markWidth = 0.275f;   // m
    float groundOffset = 0.02f; // m above the ground
    bool skidmake = false;      // true: the wheels don't leave marks by themselves
    Colour sandSkidColor{0.44f, 0.30f, 0.17f, 1};
    float driftIntensity = 0; // if this is greater than 0, all wheels leave marks, even without sliding

    void Initialize(std::span<const WheelComponent> wheels);
    void UpdateFloorType(FloorType floor); // changes the colour of the marks; on unknown ground, no new marks are added
    // Adds a section that continues the section `lastIndex`. If that is -1, a new trail begins. Returns the index of the new section, or -1 if
    // none was added.
    int AddSkidMark(Vector3 position, Vector3 normal, float intensity, int lastIndex);

    void Describe(Fields& fields) override;
    void LateFrame() override;

private:
    struct markSection {
        Vector3 pos, normal;
        Vector3 posl, posr; // the left and right edge
        float intensity = 0;
        int lastIndex = -1; // the section that this one continues; -1 at the start of a trail
    };
    // Returns false if there is no previous section to connect to, or if it has been replaced.
    bool IsDrawn(const markSection& section) const { return section.lastIndex != -1 && section.lastIndex > numMarks - maxMarks; }
    void AddQuad(const markSection& start, const markSection& end); // adds the mark between two sections to the mesh

    std::vector<markSection> skidmarks; // ring buffer: section i is at i % maxMarks
    int numMarks = 0;                   // number of sections added so far, including replaced ones
    bool updated = false;               // true if sections were added since the mesh was last built
    Ref<DynamicMesh> mesh;
    std::shared_ptr<Material> skidMat;
    FloorType _floorType = FloorType::Road;
};

// Leaves skid marks while a tyre slides. This component belongs to a wheel collider.
class WheelSkidmarks : public Component {
public:
    float startSlipValue = 0.2f; // sideways slip in radians from which the tyre leaves marks
    void AssignSkidMarksScriptReference(Skidmarks* owner) { skidmarks = owner; }
    void FirstFrame() override { wheel_col = object.Get<WheelCollider>(); }
    void FixedStep() override;

private:
    Ref<Skidmarks> skidmarks;
    Ref<WheelCollider> wheel_col;
    int lastSkidmark = -1; // index of the last section of the current trail; -1 while the tyre leaves no marks
};

} // namespace zento
