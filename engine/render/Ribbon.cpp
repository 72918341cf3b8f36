#include "engine/render/Ribbon.h"

#include "engine/render/Camera.h"

namespace engine {

void DrawRibbon(DynamicMesh& mesh, std::span<const RibbonPoint> points) {
    mesh.vertices.clear();
    mesh.indices.clear();
    mesh.MarkChanged();
    const Camera* camera = Camera::Main();
    if (points.size() < 2 || !camera) return;
    const Vector3 eye = camera->transform.Position();
    for (size_t i = 0; i < points.size(); ++i) {
        const RibbonPoint& point = points[i];
        const Vector3 along = points[std::min(i + 1, points.size() - 1)].place - points[i ? i - 1 : 0].place;
        const Vector3 towardsEye = eye - point.place;
        const Vector3 side = Cross(along, towardsEye).Normalized() * (point.width / 2);
        const Vector3 normal = mesh.transform.ToLocalDirection(towardsEye.Normalized());
        const uint32_t colour = point.colour.ToBytes();
        const uint32_t corner = uint32_t(mesh.vertices.size());
        mesh.vertices.push_back({mesh.transform.ToLocalPoint(point.place - side), normal, {0, point.along}, colour});
        mesh.vertices.push_back({mesh.transform.ToLocalPoint(point.place + side), normal, {1, point.along}, colour});
        if (i + 1 < points.size())
            for (const uint32_t offset : {0u, 1u, 2u, 1u, 3u, 2u}) mesh.indices.push_back(corner + offset);
    }
}

DynamicMesh& RibbonMesh(SceneObject& object, const Asset<Material>& material) {
    static const std::shared_ptr<const Material> soft = [] {
        const std::shared_ptr<Material> made = Material::Make("soft");
        made->SetFloat("_Smoothness", 1);
        made->SetDoubleSided(true);
        return made;
    }();
    DynamicMesh* mesh = object.Get<DynamicMesh>();
    if (!mesh) mesh = &object.Add<DynamicMesh>();
    mesh->material = material ? material : Asset<Material>(soft);
    return *mesh;
}

} // namespace engine
