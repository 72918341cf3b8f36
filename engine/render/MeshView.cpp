/*
 * Chooses the material for each part of a mesh, works out the box that the mesh fills in the
 * world, and reports when cameras begin or stop seeing it. Materials are looked up by slot name,
 * from the view's own copies down to a default. Replacing the mesh or a material raises `version`.
 * Activated puts a view into `running`, the list that RaiseVisibilityEvents goes through once a
 * frame, and Deactivated takes it out.
 */
#include "engine/render/MeshView.h"

#include "engine/render/Camera.h"

#include <cmath>

namespace engine {

Roster<MeshView> MeshView::running;
static const RegisterComponent<MeshView> registration("MeshView");

void MeshView::Describe(Fields& fields) {
    Component::Describe(fields);
    fields("mesh", mesh)("material", material)("materials", materials)("own", ownMaterials);
    fields("castsShadows", castsShadows)("receivesShadows", receivesShadows)("isStatic", isStatic);
    fields("visibilityChanged", visibilityChanged);
}

void MeshView::Activated() { running.Add(*this); }

void MeshView::Deactivated() {
    running.Remove(*this);
    gpuResource.reset();
    // Deactivation raises no event. Starting from false again means that a view that is in sight
    // after its next activation reports true.
    wasVisible = false;
}

void MeshView::SetMesh(std::shared_ptr<const MeshData> newMesh) {
    mesh = Asset<MeshData>(std::move(newMesh));
    ++version;
}

int MeshView::MaterialCount() const { return mesh ? int(mesh->parts.size()) : 0; }

std::string MeshView::SlotName(int index) const {
    const bool isValid = mesh && index >= 0 && index < MaterialCount();
    return isValid ? mesh->parts[size_t(index)].slot : std::string();
}

std::shared_ptr<const Material> MeshView::CurrentMaterial(int index) const {
    const std::string slot = SlotName(index);
    const auto ownMaterial = ownMaterials.bySlot.find(slot);
    if (ownMaterial != ownMaterials.bySlot.end()) return ownMaterial->second;
    const auto slotMaterial = materials.find(slot);
    // An entry with a null material counts as missing, so setting null for a slot brings back
    // `material`.
    if (slotMaterial != materials.end() && slotMaterial->second) return slotMaterial->second.value;
    return material ? material.value : Material::Default();
}

void MeshView::SetMaterial(std::shared_ptr<const Material> newMaterial, int index) { SetMaterial(std::move(newMaterial), SlotName(index)); }

void MeshView::SetMaterial(std::shared_ptr<const Material> newMaterial, const std::string& slot) {
    // CurrentMaterial looks at the own materials first, so one that stayed here would hide the new
    // material.
    ownMaterials.bySlot.erase(slot);
    materials[slot] = Asset<Material>(std::move(newMaterial));
    ++version;
}

void MeshView::SetAllMaterials(std::shared_ptr<const Material> newMaterial) {
    ownMaterials.bySlot.clear();
    materials.clear();
    material = Asset<Material>(std::move(newMaterial));
    ++version;
}

Material& MeshView::OwnMaterial(int index) {
    const std::string slot = SlotName(index);
    const auto ownMaterial = ownMaterials.bySlot.find(slot);
    if (ownMaterial != ownMaterials.bySlot.end()) return *ownMaterial->second;

    const std::shared_ptr<Material> copy = CurrentMaterial(index)->Copy();
    ownMaterials.bySlot[slot] = copy;
    // Only the copying raises the version. Changes made later through the returned reference
    // don't.
    ++version;
    return *copy;
}

Bounds MeshView::WorldBounds() const {
    if (!mesh) return {transform.Position(), {}};
    const Quaternion rotation = transform.Rotation();
    const Vector3 localExtents = mesh->bounds.extents * transform.Scale();
    // The rotated box has three edge directions. Add up how far half an edge of each direction reaches along the world axes.
    const auto reachAlongAxes = [&rotation](Vector3 halfEdge) {
        const Vector3 rotated = rotation * halfEdge;
        return Vector3{std::abs(rotated.x), std::abs(rotated.y), std::abs(rotated.z)};
    };
    // Example: a cube with half edges of 1, turned by 45° about y, reaches 0.71 + 0.71 = 1.41
    // along x and z, and 1 along y.
    const Vector3 worldExtents = reachAlongAxes({localExtents.x, 0, 0}) + reachAlongAxes({0, localExtents.y, 0}) + reachAlongAxes({0, 0, localExtents.z});
    return {transform.ToWorldPoint(mesh->bounds.centre), worldExtents};
}

bool MeshView::IsVisible() const { return IsRunning() && Camera::AnyCanSee(WorldBounds(), object.layer); }

void MeshView::RaiseVisibilityEvents() {
    // Collect first and raise later, because a listener may change `running`. Views without
    // listeners are skipped and keep their old `wasVisible`.
    std::vector<Ref<MeshView>> changedViews;
    for (MeshView* view : running.All())
        if (view->visibilityChanged.HasListeners() && view->IsVisible() != view->wasVisible) changedViews.push_back(view);
    // A listener may destroy or deactivate other views of this list.
    for (const Ref<MeshView>& view : changedViews)
        if (view && view->IsRunning()) {
            view->wasVisible = !view->wasVisible;
            view->visibilityChanged.Raise(view->wasVisible);
        }
}

} // namespace engine
