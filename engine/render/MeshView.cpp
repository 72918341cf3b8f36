#include "engine/render/MeshView.h"

#include "engine/render/Camera.h"

#include <cmath>

namespace engine {

Roster<MeshView> MeshView::running;
static const RegisterComponent<MeshView> registration("MeshView");

void MeshView::Describe(Fields& fields) {
    Component::Describe(fields);
    fields("mesh", mesh)("material", material)("materials", materials)("own", own);
    fields("castsShadows", castsShadows)("receivesShadows", receivesShadows)("isStatic", isStatic);
    fields("visibilityChanged", visibilityChanged);
}

void MeshView::Activated() { running.Add(*this); }

void MeshView::Deactivated() {
    running.Remove(*this);
    gpuResource.reset();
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
    const auto ownMaterial = own.bySlot.find(slot);
    if (ownMaterial != own.bySlot.end()) return ownMaterial->second;
    const auto slotMaterial = materials.find(slot);
    if (slotMaterial != materials.end() && slotMaterial->second) return slotMaterial->second.value;
    return material ? material.value : Material::Default();
}

void MeshView::SetMaterial(std::shared_ptr<const Material> newMaterial, int index) { SetMaterial(std::move(newMaterial), SlotName(index)); }

void MeshView::SetMaterial(std::shared_ptr<const Material> newMaterial, const std::string& slot) {
    own.bySlot.erase(slot);
    materials[slot] = Asset<Material>(std::move(newMaterial));
    ++version;
}

void MeshView::SetAllMaterials(std::shared_ptr<const Material> newMaterial) {
    own.bySlot.clear();
    materials.clear();
    material = Asset<Material>(std::move(newMaterial));
    ++version;
}

Material& MeshView::OwnMaterial(int index) {
    const std::string slot = SlotName(index);
    const auto ownMaterial = own.bySlot.find(slot);
    if (ownMaterial != own.bySlot.end()) return *ownMaterial->second;

    const std::shared_ptr<Material> copy = CurrentMaterial(index)->Copy();
    own.bySlot[slot] = copy;
    ++version;
    return *copy;
}

Bounds MeshView::WorldBounds() const {
    if (!mesh) return {transform.Position(), {}};
    const Quaternion rotation = transform.Rotation();
    const Vector3 half = mesh->bounds.extents * transform.Scale();
    // Half the edges of the rotated box. Their sizes along each world axis add up to the extents.
    const Vector3 x = rotation * Vector3{half.x, 0, 0};
    const Vector3 y = rotation * Vector3{0, half.y, 0};
    const Vector3 z = rotation * Vector3{0, 0, half.z};
    const Vector3 extents{std::abs(x.x) + std::abs(y.x) + std::abs(z.x), std::abs(x.y) + std::abs(y.y) + std::abs(z.y),
                          std::abs(x.z) + std::abs(y.z) + std::abs(z.z)};
    return {transform.ToWorldPoint(mesh->bounds.centre), extents};
}

bool MeshView::IsVisible() const { return IsRunning() && Camera::AnyCanSee(WorldBounds(), object.layer); }

void MeshView::RaiseVisibilityEvents() {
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
