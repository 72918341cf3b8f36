/*
 * Lays tyre marks as linked sections in a ring and draws them as one mesh. In each physics step
 * WheelSkidmarks looks at its wheel's contact and slip and passes AddSkidMark the number of its
 * previous section; -1 starts a new trail. LateFrame rebuilds the mesh only after a section was
 * added. Initialize has to come first, since it sizes the ring, and an empty ring refuses every
 * mark.
 */
#include "game/vehicle/Skidmarks.h"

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
    // maxMarks is the divisor that finds a section's slot, so it must not be 0.
    maxMarks = std::max(maxMarks, 1);
    skidmarks.assign(size_t(maxMarks), {});
    numMarks = 0;
    mesh = object.Get<DynamicMesh>();
    if (!mesh) {
        mesh = &object.Add<DynamicMesh>();
        mesh->material = Asset<Material>("materials/skid-mark.json");
    }
    // A copy, because UpdateFloorType recolours it and the asset must keep its own colour.
    skidMat = mesh->material ? mesh->material->Copy() : Material::Make("unlit", Colour::Black());
    skidMat->SetColour("_BaseColor", Colour::Black());
    mesh->material = Asset<Material>(std::shared_ptr<const Material>(skidMat));
    for (const WheelComponent& wheel : wheels) {
        if (skidmake || !wheel.collider) continue;
        WheelSkidmarks* emitter = wheel.collider->object.Get<WheelSkidmarks>();
        // An emitter already there is used again, so a second Initialize does not make a wheel
        // mark twice.
        if (!emitter) emitter = &wheel.collider->object.Add<WheelSkidmarks>();
        emitter->AssignSkidMarksScriptReference(this);
    }
    transform.SetPose({}, {}); // marks stay where they are in the world
}

void Skidmarks::UpdateFloorType(FloorType floor) {
    if (floor == _floorType) return;
    _floorType = floor;
    if (!skidMat) return;
    // All sections share this material, so marks already laid change colour too. Floor types not
    // named here keep the last colour.
    if (floor == FloorType::Ground || floor == FloorType::Sand) skidMat->SetColour("_BaseColor", sandSkidColor);
    if (floor == FloorType::Road) skidMat->SetColour("_BaseColor", Colour::Black());
}

int Skidmarks::AddSkidMark(Vector3 position, Vector3 normal, float intensity, int lastIndex) {
    if (_floorType == FloorType::None || intensity < 0 || skidmarks.empty()) return -1;
    // Numbers keep growing while slots repeat: with 1024 slots, section 1024 overwrites section 0.
    markSection& section = skidmarks[size_t(numMarks % maxMarks)];
    section = {position + normal * groundOffset, normal};
    section.intensity = std::min(intensity, 1.0f);
    section.lastIndex = lastIndex;
    if (lastIndex != -1) {
        markSection& previous = skidmarks[size_t(lastIndex % maxMarks)];
        const Vector3 side = Cross(section.pos - previous.pos, normal).Normalized() * (markWidth / 2);
        section.posl = section.pos + side;
        section.posr = section.pos - side;
        // The first section of a trail has no direction yet, so it borrows the second's edges. The
        // piece between the two has no area; the trail shows from the third section on.
        if (previous.lastIndex == -1) {
            previous.posl = section.posl;
            previous.posr = section.posr;
        }
    }
    updated = true;
    return numMarks++;
}

void Skidmarks::LateFrame() {
    if (!std::exchange(updated, false) || !mesh) return;
    mesh->vertices.clear();
    mesh->indices.clear();
    for (int i = 0; i < std::min(numMarks, maxMarks); ++i) {
        const markSection& section = skidmarks[size_t(i)];
        // With 1030 sections laid in a ring of 1024, 6 to 1029 remain, and only those that
        // continue a number above 6 are drawn. Others could stretch a piece to a slot that now
        // belongs to another trail.
        if (!IsDrawn(section)) continue;
        const markSection& previous = skidmarks[size_t(section.lastIndex % maxMarks)];
        const uint32_t first = uint32_t(mesh->vertices.size());
        // White, so that the material's colour shows; the alpha is the strength.
        const uint32_t start = Colour::White().WithAlpha(previous.intensity).ToBytes(), end = Colour::White().WithAlpha(section.intensity).ToBytes();
        mesh->vertices.push_back({previous.posl, previous.normal, {0, 0}, start});
        mesh->vertices.push_back({previous.posr, previous.normal, {1, 0}, start});
        mesh->vertices.push_back({section.posl, section.normal, {0, 1}, end});
        mesh->vertices.push_back({section.posr, section.normal, {1, 1}, end});
        // Two triangles that share the edge between corners 1 and 2.
        for (const uint32_t corner : {0u, 2u, 1u, 2u, 3u, 1u}) mesh->indices.push_back(first + corner);
    }
    mesh->MarkChanged();
}

void WheelSkidmarks::FixedStep() {
    const WheelContact* contact = wheel_col && wheel_col->GroundContact() ? &*wheel_col->GroundContact() : nullptr;
    const float slip = contact ? std::abs(contact->sidewaysSlip) : 0;
    const float drift = skidmarks ? skidmarks->driftIntensity : 0;
    if (!skidmarks || !contact || (slip <= startSlipValue && drift <= 0)) {
        // Breaks the trail, so that the next mark is not joined to this one across a jump or a
        // stretch of grip.
        lastSkidmark = -1;
        return;
    }
    // Where the wheel is when the picture is drawn.
    const Vector3 ahead = wheel_col->Body() ? wheel_col->Body()->Velocity() * (2 * Time::Delta()) : Vector3{};
    // Drift takes the place of slip: a drift of 3 gives 0.6, while a slip of 0.3 without drift
    // gives 0.15. AddSkidMark caps the strength at 1.
    lastSkidmark = skidmarks->AddSkidMark(contact->point + ahead, contact->normal, drift > 0 ? drift * 0.2f : slip / 2, lastSkidmark);
}

} // namespace zento
