/*
 * Turns tyre slip into dark strips on the ground. In each physics step, a wheel that slides hands
 * its contact point to the one Skidmarks object that the wheels share, and gets back the index of
 * the new mark. It passes that index in with its next mark, which chains the marks into a strip.
 * The marks lie in a ring buffer, from which the mesh is rebuilt at most once a frame. Initialize
 * has to run first, because it creates the buffer and links the wheels.
 */
#include "game/vehicle/effects/Skidmarks.h"

#include "engine/physics/RigidBody.h"
#include "engine/time/Time.h"

#include <algorithm>
#include <cmath>

namespace zento {

static const RegisterComponent<Skidmarks> skidmarksComponent("Skidmarks");
static const RegisterComponent<WheelSkidmarks> wheelSkidmarks("WheelSkidmarks");

void Skidmarks::Describe(Fields& fields) {
    Component::Describe(fields);
    fields("maxMarks", maxMarks)("markWidth", markWidth)("groundOffset", groundOffset)("skidmake", skidmake);
    fields("sandSkidColor", sandSkidColor)("driftIntensity", driftIntensity);
}

void Skidmarks::Initialize(std::span<const WheelComponent> wheels) {
    // AddSkidMark divides by maxMarks to find a slot, so it must not be 0.
    maxMarks = std::max(maxMarks, 1);
    skidmarks.assign(size_t(maxMarks), {});
    numMarks = 0;
    mesh = object.Get<DynamicMesh>();
    if (!mesh) {
        mesh = &object.Add<DynamicMesh>();
        mesh->material = Asset<Material>("materials/skid-mark.json");
    }
    // Works on a copy, so that a change of colour doesn't affect other users of the material.
    skidMat = mesh->material ? mesh->material->Copy() : Material::Make("unlit", Colour::Black());
    skidMat->SetColour("_BaseColor", Colour::Black());
    mesh->material = Asset<Material>(std::shared_ptr<const Material>(skidMat));
    for (const WheelComponent& wheel : wheels) {
        if (skidmake || !wheel.collider) continue;
        WheelSkidmarks* wheelSkidmarks = wheel.collider->object.Get<WheelSkidmarks>();
        if (!wheelSkidmarks) wheelSkidmarks = &wheel.collider->object.Add<WheelSkidmarks>();
        wheelSkidmarks->AssignSkidMarksScriptReference(this);
    }
    transform.SetPose({}, {}); // the mesh uses world coordinates
}

void Skidmarks::UpdateFloorType(FloorType floor) {
    if (floor == _floorType) return;
    _floorType = floor;
    if (!skidMat) return;
    // All marks share this material, so the marks already on the ground change colour too. Other
    // floor types keep the last colour.
    if (floor == FloorType::Ground || floor == FloorType::Sand) skidMat->SetColour("_BaseColor", sandSkidColor);
    if (floor == FloorType::Road) skidMat->SetColour("_BaseColor", Colour::Black());
}

int Skidmarks::AddSkidMark(Vector3 position, Vector3 normal, float intensity, int lastIndex) {
    if (_floorType == FloorType::None || intensity < 0 || skidmarks.empty()) return -1;
    const int index = numMarks;
    ++numMarks;
    // numMarks keeps growing and only the slot wraps: with maxMarks 4, mark 5 overwrites mark 1.
    markSection& section = skidmarks[size_t(index % maxMarks)];
    section = {position + normal * groundOffset, normal};
    section.intensity = std::min(intensity, 1.0f);
    section.lastIndex = lastIndex;
    if (lastIndex != -1) {
        markSection& previous = skidmarks[size_t(lastIndex % maxMarks)];
        // With a step along +z and a normal of +y, this points to -x. A markWidth of 0.3 then puts
        // the edges at x -0.15 and +0.15.
        const Vector3 toLeftEdge = Cross(section.pos - previous.pos, normal).Normalized() * (markWidth / 2);
        section.posl = section.pos + toLeftEdge;
        section.posr = section.pos - toLeftEdge;
        // The first mark of a strip has no direction of its own, so it takes the edges of the
        // second.
        if (previous.lastIndex == -1) {
            previous.posl = section.posl;
            previous.posr = section.posr;
        }
    }
    updated = true;
    return index;
}

void Skidmarks::LateFrame() {
    const bool isMeshOutdated = updated;
    updated = false;
    if (!isMeshOutdated || !mesh) return;
    mesh->vertices.clear();
    mesh->indices.clear();
    for (int i = 0; i < std::min(numMarks, maxMarks); ++i) {
        const markSection& section = skidmarks[size_t(i)];
        if (IsDrawn(section)) AddQuad(skidmarks[size_t(section.lastIndex % maxMarks)], section);
    }
    mesh->MarkChanged();
}

void Skidmarks::AddQuad(const markSection& start, const markSection& end) {
    const uint32_t firstVertex = uint32_t(mesh->vertices.size());
    // The colour comes from the material, so the vertices are white. Their alpha is the intensity.
    const uint32_t startColour = Colour::White().WithAlpha(start.intensity).ToBytes();
    const uint32_t endColour = Colour::White().WithAlpha(end.intensity).ToBytes();
    mesh->vertices.push_back({start.posl, start.normal, {0, 0}, startColour});
    mesh->vertices.push_back({start.posr, start.normal, {1, 0}, startColour});
    mesh->vertices.push_back({end.posl, end.normal, {0, 1}, endColour});
    mesh->vertices.push_back({end.posr, end.normal, {1, 1}, endColour});
    // Corners 0 and 1 are the start's left and right, 2 and 3 the end's. Both triangles wind the
    // same way.
    for (const uint32_t corner : {0u, 2u, 1u, 2u, 3u, 1u}) mesh->indices.push_back(firstVertex + corner);
}

void WheelSkidmarks::FixedStep() {
    const WheelContact* contact = wheel_col && wheel_col->GroundContact() ? &*wheel_col->GroundContact() : nullptr;
    const float slip = contact ? std::abs(contact->sidewaysSlip) : 0;
    const float driftIntensity = skidmarks ? skidmarks->driftIntensity : 0;
    const bool leavesMarks = slip > startSlipValue || driftIntensity > 0;
    if (!skidmarks || !contact || !leavesMarks) {
        // Breaks the chain, so that the next slide starts a new strip instead of being joined to
        // this one.
        lastSkidmark = -1;
        return;
    }
    // Places the mark ahead of the contact, because the car moves on before the mark is drawn.
    const Vector3 offset = wheel_col->Body() ? wheel_col->Body()->Velocity() * (2 * Time::Delta()) : Vector3{};
    // A positive driftIntensity overrides the slip: 0.5 gives 0.1. Otherwise a slip of 0.6 gives
    // 0.3, and AddSkidMark caps the result at 1.
    const float intensity = driftIntensity > 0 ? driftIntensity * 0.2f : slip / 2;
    lastSkidmark = skidmarks->AddSkidMark(contact->point + offset, contact->normal, intensity, lastSkidmark);
}

} // namespace zento
