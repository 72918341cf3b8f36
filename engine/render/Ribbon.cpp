/*
 * Builds a camera-facing band of triangles from a line of points and supplies the mesh that holds
 * it. Points arrive in world space, and the vertices are stored in the mesh's local space. Because
 * the shape depends on the camera position, it is only right for the view it was computed from.
 */
#include "engine/render/Ribbon.h"

#include "engine/render/Camera.h"

namespace engine {

void UpdateRibbon(DynamicMesh& mesh, std::span<const RibbonPoint> points) {
    mesh.vertices.clear();
    mesh.indices.clear();
    // This comes before the early return, so that a mesh that has just been emptied is marked as
    // well.
    mesh.MarkChanged();
    const Camera* camera = Camera::Main();
    if (points.size() < 2 || !camera) return;

    const Vector3 cameraPosition = camera->transform.Position();
    const size_t last = points.size() - 1;
    Vector3 previousToEdge;
    for (size_t i = 0; i <= last; ++i) {
        const RibbonPoint& point = points[i];
        const RibbonPoint& previous = points[i > 0 ? i - 1 : 0];
        const RibbonPoint& next = points[std::min(i + 1, last)];
        const Vector3 alongRibbon = next.position - previous.position;
        const Vector3 towardsCamera = cameraPosition - point.position;
        // The cross product is at right angles to both the ribbon and the view. A width of 0.1
        // puts the edges 0.05 to either side.
        Vector3 toEdge = Cross(alongRibbon, towardsCamera).Normalized() * (point.width / 2);
        if (Dot(toEdge, previousToEdge) < 0) toEdge = -toEdge; // where the ribbon turns back, it must not be twisted
        previousToEdge = toEdge;

        // Each point adds a vertex at both edges. Two triangles connect them with the vertices of the next point.
        const uint32_t firstVertex = uint32_t(mesh.vertices.size());
        const Vector3 normal = mesh.transform.ToLocalDirection(towardsCamera.Normalized());
        const uint32_t colour = point.colour.ToBytes();
        mesh.vertices.push_back({mesh.transform.ToLocalPoint(point.position - toEdge), normal, {0, point.textureV}, colour});
        mesh.vertices.push_back({mesh.transform.ToLocalPoint(point.position + toEdge), normal, {1, point.textureV}, colour});
        // The last point has no successor to connect to. Three points give 6 vertices and 12
        // indices; the second point adds the triangles 2, 3, 4 and 3, 5, 4.
        if (i < last)
            for (const uint32_t offset : {0u, 1u, 2u, 1u, 3u, 2u}) mesh.indices.push_back(firstVertex + offset);
    }
}

static std::shared_ptr<const Material> CreateSoftMaterial() {
    const std::shared_ptr<Material> material = Material::Make("soft");
    material->SetFloat("_Smoothness", 1);
    material->SetDoubleSided(true);
    return material;
}

DynamicMesh& GetOrAddRibbonMesh(SceneObject& object, const Asset<Material>& material) {
    // Created at the first call and then shared by all ribbons without their own material.
    static const std::shared_ptr<const Material> softMaterial = CreateSoftMaterial();
    DynamicMesh* mesh = object.Get<DynamicMesh>();
    if (!mesh) mesh = &object.Add<DynamicMesh>();
    mesh->material = material ? material : Asset<Material>(softMaterial);
    return *mesh;
}

} // namespace engine
