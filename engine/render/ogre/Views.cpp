/*
 * Keeps an OGRE twin for each running mesh view and camera, stored in its `gpuResource` and
 * created at the first update. A mesh view becomes either a shape with its own scene node or a set
 * of memberships in the scenery. Cameras get new viewports on each pass: all targets are emptied
 * first, then filled in drawing order. Cameras over the user interface are only returned, and the
 * caller places them with `PutOverUi`. Textures can be drawn once their cameras have viewports.
 */
#include "engine/render/ogre/Views.h"

#include "engine/render/ogre/Scenery.h"

#include <cmath>

namespace engine::ogre {

// ---- meshes ----

namespace {

// Holds a shape or memberships, never both, because `Make` releases the old ones first. Both are
// empty if the view has no mesh or no vertices.
class MeshOnCard : public GpuResource {
public:
    std::unique_ptr<Shape> shape; // or, when it is static,
    std::vector<std::unique_ptr<Scenery::Membership>> memberships;
    std::vector<std::shared_ptr<const Material>> materials;
    // The levels for which `shape->fits` was set, compared by pointer.
    std::shared_ptr<const MeshView::Detail> detail;
    int version = -1;
    // For scenery, the pose with which it joined. For a shape, the pose last written to its node.
    uint32_t poseVersion = 0;
    bool isStatic = false;
    void Release() override {
        shape.reset();
        memberships.clear();
        detail.reset();
        version = -1;
    }
};

// The parts lie one after another in the index buffer. With parts of 36 and 12 indices, the second
// starts at 36.
void MakeShape(MeshOnCard& card, const MeshView& view) {
    card.shape = std::make_unique<Shape>(BuffersOf(view.Mesh()), *stage->scene);
    size_t first = 0;
    for (size_t i = 0; i < card.materials.size(); ++i) {
        const size_t count = view.Mesh()->parts[i].indices.size();
        card.shape->AddPart(first, count, SurfaceFor(*card.materials[i])).piece = &card.shape->buffers->pieces[i];
        first += count;
    }
    card.shape->SetBounds(view.Mesh()->bounds);
}

// The pose is handed over once, so `Update` has to make a static mesh anew when it moves.
void JoinScenery(MeshOnCard& card, const MeshView& view) {
    const Transform& place = view.transform;
    for (size_t i = 0; i < card.materials.size(); ++i)
        card.memberships.push_back(Scenery::Add({view.Mesh(), i, place.Position(), place.Scale(), place.Rotation()}, view, card.materials[i]));
}

// The version is stored before the early return, so an empty mesh isn't tried again until the view
// changes.
void Make(MeshOnCard& card, const MeshView& view, bool isStatic) {
    card.Release();
    card.materials.clear();
    card.version = view.Version();
    card.isStatic = isStatic;
    card.poseVersion = isStatic ? view.transform.PoseVersion() : 0;
    if (!view.Mesh() || view.Mesh()->vertices.empty()) return;
    for (int i = 0; i < view.MaterialCount(); ++i) card.materials.push_back(view.SharedMaterial(i));
    isStatic ? JoinScenery(card, view) : MakeShape(card, view);
}

// For a camera at this distance that sees so much up and down from its middle at 1 m.
bool IsLevelFor(const MeshView::Detail& detail, float distance, float halfHeight, bool isShadow) {
    // The share of the picture's height that the object fills: size 2 at 10 m with a half height
    // of 0.5 gives 2 / 10 = 0.2. For a shadow this shrinks to 0.4 times, but not past `end`: with
    // an `end` of 0.1, 0.2 becomes 0.1 and not 0.08.
    float height = detail.size / (2 * std::max(distance, 0.01f) * halfHeight);
    // A coarser level does for a shadow.
    if (isShadow) height = std::max(height * 0.4f, std::min(height, detail.end));
    // The upper limit is excluded, so two levels that meet at a limit never both fit.
    return height >= detail.least && height < detail.most;
}

// Needs a shape. The function holds its own reference to the levels, so they live as long as it
// can be called.
void SetDetail(MeshOnCard& card, const std::shared_ptr<const MeshView::Detail>& detail) {
    if (card.detail == detail) return;
    card.detail = detail;
    card.shape->fits = nullptr;
    if (!detail) return;
    card.shape->fits = [detail](const Ogre::Camera& camera, bool isShadow) {
        return IsLevelFor(*detail, float((camera.getDerivedPosition() - ToOgre(detail->centre)).length()), std::tan(float(camera.getFOVy().valueRadians()) / 2),
                          isShadow);
    };
}

// An orthographic camera accepts every level. For others the shadow is tested too, because it can
// need a level that the picture doesn't.
bool IsLevelForAnyCamera(const MeshView::Detail& detail) {
    return std::ranges::any_of(Camera::running.All(), [&](const Camera* camera) {
        const float distance = Distance(camera->transform.Position(), detail.centre), halfHeight = camera->HalfHeight();
        return camera->orthographicSize > 0 || IsLevelFor(detail, distance, halfHeight, false) || IsLevelFor(detail, distance, halfHeight, true);
    });
}

void Update(MeshView& view) {
    if (!view.gpuResource) view.gpuResource = std::make_unique<MeshOnCard>();
    auto& card = static_cast<MeshOnCard&>(*view.gpuResource);
    // A view with levels gets a shape even when it is static, because the choice of level hangs on
    // the shape.
    const bool isStatic = view.isStatic && !view.detail;
    const uint32_t poseVersion = view.transform.PoseVersion();
    // A moved shape isn't made anew; only its node changes, further down.
    if (card.version != view.Version() || card.isStatic != isStatic || (isStatic && card.poseVersion != poseVersion)) Make(card, view, isStatic);
    if (!card.shape) return;
    // Most of what has levels is another one's: it is spared until its turn comes.
    card.shape->SetInScene(!view.detail || IsLevelForAnyCamera(*view.detail));
    // Nothing is lost by leaving here: the stamps and the pose version stay old, so the changes
    // are caught up once the shape is back in the scene.
    if (!card.shape->IsInScene()) return;
    for (size_t i = 0; i < card.materials.size(); ++i) {
        Surface& surface = card.shape->Parts()[i]->surface;
        const Surface& current = MovingSurfaceFor(*card.materials[i]);
        // Compares the old detail, so this loop must run before `SetDetail` replaces it. Gaining
        // or losing levels changes the queue even if the stamp is the same.
        if (surface.stamp == current.stamp && card.detail == view.detail) continue;
        surface = current;
        if (view.detail && surface.queue == SolidQueue) surface.queue = DetailedQueue;
    }
    SetDetail(card, view.detail);
    card.shape->setCastShadows(view.castsShadows);
    card.shape->receivesShadows = view.receivesShadows;
    // Layer 3 becomes bit 8, which is tested against the camera's `layers` mask.
    card.shape->setVisibilityFlags(1u << view.object.layer);
    if (poseVersion == card.poseVersion) return;
    card.poseVersion = poseVersion;
    const Vector3 scale = view.transform.Scale();
    card.shape->node->setPosition(ToOgre(view.transform.Position()));
    card.shape->node->setOrientation(ToOgre(view.transform.Rotation()));
    card.shape->node->setScale(scale.x, scale.y, scale.z);
}

} // namespace

// The scenery comes last, so that it already knows the memberships that the views have just added
// or dropped.
void UpdateMeshViews() {
    for (MeshView* view : MeshView::running.All()) Update(*view);
    Scenery::Update();
}

// ---- cameras ----

namespace {

class CameraOnCard : public GpuResource {
public:
    Ogre::Camera* camera = nullptr;
    Ogre::SceneNode* node = nullptr;
    Ogre::RenderTarget* target = nullptr;
    std::shared_ptr<Texture> texture; // kept while it is drawn into
    Ogre::Viewport* viewport = nullptr;
    int order = 0;

    ~CameraOnCard() override { Release(); }
    void Release() override {
        // Does nothing the second time, or when the stage, through which the scene is reached, is
        // gone.
        if (!camera || !stage) return;
        // The viewport refers to the camera, so it has to go first.
        LeaveTarget();
        stage->scene->destroyCamera(camera);
        stage->scene->destroySceneNode(node);
        camera = nullptr;
    }
    void LeaveTarget() {
        // Another camera may have taken the place since.
        for (unsigned short i = 0; target && i < target->getNumViewports(); ++i)
            if (target->getViewport(i)->getCamera() == camera) return target->removeViewport(target->getViewport(i)->getZOrder());
    }
};

void Place(CameraOnCard& card, const Camera& camera) {
    card.node->setPosition(ToOgre(camera.transform.Position()));
    card.node->setOrientation(ToOgre(camera.transform.Rotation()));
    card.camera->setNearClipDistance(std::max(camera.nearDistance, 0.01f));
    // Keeps the far plane at least 1 m behind the near distance: near 0.3 and far 0.5 give 1.3.
    card.camera->setFarClipDistance(std::max(camera.farDistance, camera.nearDistance + 1));
    const Rect rect = camera.PixelRect();
    const float aspect = rect.height > 0 ? rect.width / rect.height : 1;
    card.camera->setAspectRatio(aspect);
    if (camera.orthographicSize > 0) {
        card.camera->setProjectionType(Ogre::PT_ORTHOGRAPHIC);
        // The size is half the height: 5 with an aspect of 2 gives a window of 20 by 10.
        card.camera->setOrthoWindow(camera.orthographicSize * 2 * aspect, camera.orthographicSize * 2);
    } else {
        card.camera->setProjectionType(Ogre::PT_PERSPECTIVE);
        const float halfHeight = camera.HalfHeight();
        card.camera->setFOVy(Ogre::Radian(2 * std::atan(halfHeight)));
        // The shift is a fraction of the picture's width. With an aspect of 2 and a half height of
        // 0.5 the width is 2, so a shift of 0.5 moves it by 1.
        card.camera->setFrustumOffset(2 * camera.shift * aspect * halfHeight); // at a distance of 1 m
    }
}

// `place` is the viewport's Z order. It must be free in this target, because OGRE refuses a second
// viewport with the same one.
void Update(Camera& camera, Ogre::RenderTarget& target, int place) {
    if (!camera.gpuResource) camera.gpuResource = std::make_unique<CameraOnCard>();
    auto& card = static_cast<CameraOnCard&>(*camera.gpuResource);
    if (!card.camera) {
        card.camera = stage->scene->createCamera(UniqueName("camera"));
        card.node = stage->scene->getRootSceneNode()->createChildSceneNode();
        card.node->attachObject(card.camera);
    }
    card.texture = camera.target;
    card.target = &target;
    // OGRE measures from the top: a viewport at y 0 with height 0.25 starts at 0.75.
    card.viewport = target.addViewport(card.camera, place, camera.viewport.x, 1 - camera.viewport.y - camera.viewport.height, camera.viewport.width,
                                       camera.viewport.height);
    card.viewport->setOverlaysEnabled(false);
    card.viewport->setVisibilityMask(camera.layers);
    const bool keepsPicture = camera.keepsPicture || camera.overUiLayer;
    // Depth is cleared even when the colours stay, so that what was drawn before can't hide this
    // camera's objects.
    card.viewport->setClearEveryFrame(true, (keepsPicture ? 0 : Ogre::FBT_COLOUR) | Ogre::FBT_DEPTH | Ogre::FBT_STENCIL);
    const Colour back = camera.background.value_or(Colour::Clear());
    card.viewport->setBackgroundColour(Ogre::ColourValue(back.r, back.g, back.b, camera.target ? back.a : 0));
    card.viewport->setSkiesEnabled(!camera.background && !keepsPicture);
    // A second picture of the same place uses the shadows of the first.
    card.viewport->setShadowsEnabled(camera.target || &camera == Camera::Main());
    Place(card, camera);
}

// Callers check first that the camera has a target.
Ogre::RenderTarget& TargetOf(const Camera& camera) { return *TextureFor(camera.target.get())->getBuffer()->getRenderTarget(); }

} // namespace

std::vector<Camera*> UpdateCameras(Ogre::RenderTarget& scenePicture) {
    std::vector<Camera*> cameras = Camera::running.All(), overUi;
    std::stable_sort(cameras.begin(), cameras.end(), [](const Camera* a, const Camera* b) { return a->order < b->order; });
    scenePicture.removeAllViewports();
    // Cameras can share a texture, so all targets are emptied before the first viewport is added.
    // Doing it in the loop below would remove viewports just made.
    for (const Camera* camera : cameras)
        if (camera->target) TargetOf(*camera).removeAllViewports();
    // Counts across all targets. Gaps within one target don't matter, only the order.
    int place = 0;
    for (Camera* camera : cameras) {
        if (camera->target) Update(*camera, TargetOf(*camera), place++);
        else if (camera->overUiLayer) overUi.push_back(camera);
        else Update(*camera, scenePicture, place++);
    }
    // Cameras over the same layer keep their sorting by `order`, because the sort is stable.
    std::stable_sort(overUi.begin(), overUi.end(), [](const Camera* a, const Camera* b) { return *a->overUiLayer < *b->overUiLayer; });
    return overUi;
}

// Removes no viewports, so the caller must have freed this place in the window.
void PutOverUi(Camera& camera, Ogre::RenderTarget& window, int place) { Update(camera, window, place); }

// Draws the viewports that `UpdateCameras` has added, so that must run first.
void DrawCameraTextures() {
    for (const Camera* camera : Camera::running.All())
        if (camera->target) TargetOf(*camera).update();
}

} // namespace engine::ogre
