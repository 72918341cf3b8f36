#include "engine/render/ogre/SceneMeshes.h"

#include "engine/render/Camera.h"
#include "engine/render/MeshView.h"
#include "engine/render/ogre/Drawable.h"
#include "engine/render/ogre/Scenery.h"

#include <cmath>

namespace engine::ogre {

namespace {

// What OGRE's scene contains for a MeshView. Static meshes are part of the Scenery. All others have their own Drawable.
class SceneMesh : public GpuResource {
public:
    std::vector<std::unique_ptr<Scenery::PieceHandle>> sceneryPieces; // one for each part of a static mesh
    std::unique_ptr<Drawable> drawable;                               // null for a static mesh
    std::vector<std::shared_ptr<const Material>> materials;           // one for each part of the mesh

    // The state of the MeshView at the last update.
    int version = -1;
    uint32_t poseVersion = 0;
    bool isStatic = false;
    std::shared_ptr<const MeshView::LodRange> lodRange;

    void Release() override {
        drawable.reset();
        sceneryPieces.clear();
        lodRange.reset();
        version = -1;
    }
};

void CreateDrawable(SceneMesh& sceneMesh, const MeshView& view) {
    const std::shared_ptr<GpuMesh> gpuMesh = GetGpuMesh(view.Mesh());
    sceneMesh.drawable = std::make_unique<Drawable>(gpuMesh, *stage->scene);
    size_t firstIndex = 0;
    for (size_t i = 0; i < sceneMesh.materials.size(); ++i) {
        const size_t indexCount = view.Mesh()->parts[i].indices.size();
        Drawable::Part& part = sceneMesh.drawable->AddPart(firstIndex, indexCount, GetSurface(*sceneMesh.materials[i]));
        part.batchGeometry = &gpuMesh->batchGeometry[i];
        firstIndex += indexCount;
    }
    sceneMesh.drawable->SetBounds(view.Mesh()->bounds);
}

void AddToScenery(SceneMesh& sceneMesh, const MeshView& view) {
    for (size_t i = 0; i < sceneMesh.materials.size(); ++i) {
        Scenery::Piece piece;
        piece.mesh = view.Mesh();
        piece.part = i;
        piece.position = view.transform.Position();
        piece.scale = view.transform.Scale();
        piece.rotation = view.transform.Rotation();
        sceneMesh.sceneryPieces.push_back(Scenery::Add(std::move(piece), view, sceneMesh.materials[i]));
    }
}

void RecreateSceneMesh(SceneMesh& sceneMesh, const MeshView& view, bool isStatic) {
    sceneMesh.Release();
    sceneMesh.materials.clear();
    sceneMesh.version = view.Version();
    sceneMesh.isStatic = isStatic;
    sceneMesh.poseVersion = isStatic ? view.transform.PoseVersion() : 0;
    if (!view.Mesh() || view.Mesh()->vertices.empty()) return;
    for (int i = 0; i < view.MaterialCount(); ++i) sceneMesh.materials.push_back(view.CurrentMaterial(i));
    if (isStatic) AddToScenery(sceneMesh, view);
    else CreateDrawable(sceneMesh, view);
}

// ---- levels of detail ----

// Returns how high the whole object appears, as a fraction of the image's height. `halfViewHeight` is Camera::HalfViewHeight.
float HeightInImage(const MeshView::LodRange& lodRange, float distance, float halfViewHeight) {
    return lodRange.size / (2 * std::max(distance, 0.01f) * halfViewHeight);
}

// A simpler level is good enough for a shadow, so use a smaller height. But the shadow must not disappear earlier than the object.
float HeightForShadow(const MeshView::LodRange& lodRange, float heightInImage) {
    return std::max(heightInImage * 0.2f, std::min(heightInImage, lodRange.hiddenBelow));
}

bool IsInLodRange(const MeshView::LodRange& lodRange, float height) { return height >= lodRange.minHeight && height < lodRange.maxHeight; }

bool IsInLodRangeOfAnyCamera(const MeshView::LodRange& lodRange) {
    return std::ranges::any_of(Camera::running.All(), [&lodRange](const Camera* camera) {
        if (camera->orthographicSize > 0) return true;
        const float distance = Distance(camera->transform.Position(), lodRange.centre);
        const float height = HeightInImage(lodRange, distance, camera->HalfViewHeight());
        return IsInLodRange(lodRange, height) || IsInLodRange(lodRange, HeightForShadow(lodRange, height));
    });
}

void SetLodRange(SceneMesh& sceneMesh, const std::shared_ptr<const MeshView::LodRange>& lodRange) {
    if (sceneMesh.lodRange == lodRange) return;
    sceneMesh.lodRange = lodRange;
    sceneMesh.drawable->isDrawnFor = nullptr;
    if (!lodRange) return;
    sceneMesh.drawable->isDrawnFor = [lodRange](const Ogre::Camera& camera, bool isShadowPass) {
        const float distance = float((camera.getDerivedPosition() - ToOgre(lodRange->centre)).length());
        const float halfViewHeight = std::tan(float(camera.getFOVy().valueRadians()) / 2);
        const float height = HeightInImage(*lodRange, distance, halfViewHeight);
        return IsInLodRange(*lodRange, isShadowPass ? HeightForShadow(*lodRange, height) : height);
    };
}

// ---- updates ----

void UpdateSurfaces(SceneMesh& sceneMesh, const MeshView& view) {
    const bool hasLodRangeChanged = sceneMesh.lodRange != view.lodRange;
    for (size_t i = 0; i < sceneMesh.materials.size(); ++i) {
        Surface& surface = sceneMesh.drawable->Parts()[i]->surface;
        const Surface& currentSurface = GetBatchedSurface(*sceneMesh.materials[i]);
        if (surface.revision == currentSurface.revision && !hasLodRangeChanged) continue;
        surface = currentSurface;
        if (view.lodRange && surface.queue == OpaqueQueue) surface.queue = LodQueue;
    }
}

void UpdateSceneMesh(MeshView& view) {
    if (!view.gpuResource) view.gpuResource = std::make_unique<SceneMesh>();
    auto& sceneMesh = static_cast<SceneMesh&>(*view.gpuResource);

    const bool isStatic = view.isStatic && !view.lodRange;
    const uint32_t poseVersion = view.transform.PoseVersion();
    const bool hasStaticMeshMoved = isStatic && sceneMesh.poseVersion != poseVersion;
    if (sceneMesh.version != view.Version() || sceneMesh.isStatic != isStatic || hasStaticMeshMoved) RecreateSceneMesh(sceneMesh, view, isStatic);
    if (!sceneMesh.drawable) return;

    // Usually, cameras need only one of an object's levels of detail. The others cost no time while they are outside the scene.
    Drawable& drawable = *sceneMesh.drawable;
    drawable.SetInScene(!view.lodRange || IsInLodRangeOfAnyCamera(*view.lodRange));
    if (!drawable.IsInScene()) return;

    UpdateSurfaces(sceneMesh, view); // has to come before SetLodRange to notice a changed LOD range
    SetLodRange(sceneMesh, view.lodRange);
    drawable.setCastShadows(view.castsShadows);
    drawable.receivesShadows = view.receivesShadows;
    drawable.setVisibilityFlags(1u << view.object.layer);
    if (sceneMesh.poseVersion != poseVersion) drawable.SetTransform(view.transform);
    sceneMesh.poseVersion = poseVersion;
}

} // namespace

void UpdateSceneMeshes() {
    for (MeshView* view : MeshView::running.All()) UpdateSceneMesh(*view);
    Scenery::Update();
}

} // namespace engine::ogre
