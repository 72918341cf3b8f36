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

std::string MeshView::SlotName(int index) const { return mesh && index >= 0 && index < MaterialCount() ? mesh->parts[size_t(index)].slot : std::string(); }

std::shared_ptr<const Material> MeshView::SharedMaterial(int index) const {
    const std::string slot = SlotName(index);
    if (const auto mine = own.bySlot.find(slot); mine != own.bySlot.end()) return mine->second;
    if (const auto named = materials.find(slot); named != materials.end() && named->second) return named->second.value;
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
    if (const auto mine = own.bySlot.find(slot); mine != own.bySlot.end()) return *mine->second;
    ++version;
    return *(own.bySlot[slot] = SharedMaterial(index)->Copy());
}

Bounds MeshView::WorldBounds() const {
    if (!mesh) return {transform.Position(), {}};
    const Vector3 scale = transform.Scale();
    const Quaternion rotation = transform.Rotation();
    const Vector3 half = mesh->bounds.extents * scale;
    const Vector3 x = rotation * Vector3{half.x, 0, 0}, y = rotation * Vector3{0, half.y, 0}, z = rotation * Vector3{0, 0, half.z};
    return {transform.ToWorldPoint(mesh->bounds.centre),
            {std::abs(x.x) + std::abs(y.x) + std::abs(z.x), std::abs(x.y) + std::abs(y.y) + std::abs(z.y), std::abs(x.z) + std::abs(y.z) + std::abs(z.z)}};
}

bool MeshView::IsVisible() const { return IsRunning() && Camera::AnyCanSee(WorldBounds(), object.layer); }

void MeshView::RaiseVisibility() {
    std::vector<Ref<MeshView>> changed;
    for (MeshView* view : running.All())
        if (view->visibilityChanged.HasListeners() && view->IsVisible() != view->wasVisible) changed.push_back(view);
    for (const Ref<MeshView>& view : changed)
        if (view && view->IsRunning()) {
            view->wasVisible = !view->wasVisible;
            view->visibilityChanged.Raise(view->wasVisible);
        }
}

} // namespace engine
