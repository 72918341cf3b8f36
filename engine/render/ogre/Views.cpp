#include "engine/render/ogre/Views.h"

namespace engine::ogre {

// ---- meshes ----

namespace {

class MeshOnCard : public OnCard {
public:
    std::unique_ptr<Shape> shape;
    int version = -1;
    uint32_t poseVersion = 0;
    std::vector<std::shared_ptr<const Material>> materials;
    void Release() override {
        shape.reset();
        version = -1;
    }
};

void Make(MeshOnCard& card, const MeshView& view) {
    card.shape.reset();
    card.materials.clear();
    card.version = view.Version();
    card.poseVersion = 0;
    if (!view.Mesh() || view.Mesh()->vertices.empty()) return;
    card.shape = std::make_unique<Shape>(BuffersOf(view.Mesh()), *stage->scene);
    size_t first = 0;
    for (int i = 0; i < view.MaterialCount(); ++i) {
        const size_t count = view.Mesh()->parts[size_t(i)].indices.size();
        card.materials.push_back(view.SharedMaterial(i));
        card.shape->AddPart(first, count, SurfaceFor(*card.materials.back()));
        first += count;
    }
    card.shape->SetBounds(view.Mesh()->bounds);
}

void Update(MeshView& view) {
    if (!view.card) view.card = std::make_unique<MeshOnCard>();
    auto& card = static_cast<MeshOnCard&>(*view.card);
    if (card.version != view.Version()) Make(card, view);
    if (!card.shape) return;
    for (size_t i = 0; i < card.materials.size(); ++i) card.shape->Parts()[i]->surface = SurfaceFor(*card.materials[i]);
    if (card.shape->getCastShadows() != view.castsShadows) card.shape->setCastShadows(view.castsShadows);
    card.shape->SetReceivesShadows(view.receivesShadows);
    card.shape->setVisibilityFlags(1u << view.object.layer);
    const uint32_t poseVersion = view.transform.Version();
    if (poseVersion == card.poseVersion) return;
    card.poseVersion = poseVersion;
    const Vector3 scale = view.transform.Scale();
    card.shape->node->setPosition(ToOgre(view.transform.Position()));
    card.shape->node->setOrientation(ToOgre(view.transform.Rotation()));
    card.shape->node->setScale(scale.x, scale.y, scale.z);
}

} // namespace

void UpdateMeshViews() {
    for (MeshView* view : MeshView::running.All()) Update(*view);
}

// ---- cameras ----

namespace {

class CameraOnCard : public OnCard {
public:
    Ogre::Camera* camera = nullptr;
    Ogre::SceneNode* node = nullptr;
    Ogre::RenderTarget* target = nullptr;
    std::shared_ptr<Texture> texture; // kept while it is drawn into
    Ogre::Viewport* viewport = nullptr;
    int order = 0;

    ~CameraOnCard() override { Release(); }
    void Release() override {
        if (!camera || !stage) return;
        LeaveTarget();
        stage->scene->destroyCamera(camera);
        stage->scene->destroySceneNode(node);
        camera = nullptr;
    }
    void LeaveTarget() {
        if (viewport) target->removeViewport(viewport->getZOrder());
        viewport = nullptr;
    }
};

void Place(CameraOnCard& card, const Camera& camera) {
    card.node->setPosition(ToOgre(camera.transform.Position()));
    card.node->setOrientation(ToOgre(camera.transform.Rotation()));
    card.camera->setNearClipDistance(std::max(camera.nearDistance, 0.01f));
    card.camera->setFarClipDistance(std::max(camera.farDistance, camera.nearDistance + 1));
    const Rect rect = camera.PixelRect();
    const float aspect = rect.height > 0 ? rect.width / rect.height : 1;
    card.camera->setAspectRatio(aspect);
    if (camera.orthographicSize > 0) {
        card.camera->setProjectionType(Ogre::PT_ORTHOGRAPHIC);
        card.camera->setOrthoWindow(camera.orthographicSize * 2 * aspect, camera.orthographicSize * 2);
    } else {
        card.camera->setProjectionType(Ogre::PT_PERSPECTIVE);
        card.camera->setFOVy(Ogre::Degree(Clamp(camera.fieldOfView, 1.0f, 179.0f)));
    }
}

void Update(Camera& camera, Ogre::RenderTarget& scenePicture, int place) {
    if (!camera.card) camera.card = std::make_unique<CameraOnCard>();
    auto& card = static_cast<CameraOnCard&>(*camera.card);
    if (!card.camera) {
        card.camera = stage->scene->createCamera(UniqueName("camera"));
        card.node = stage->scene->getRootSceneNode()->createChildSceneNode();
        card.node->attachObject(card.camera);
    }
    Ogre::RenderTarget* target = camera.target ? TextureFor(camera.target.get())->getBuffer()->getRenderTarget() : &scenePicture;
    card.texture = camera.target;
    card.target = target;
    card.viewport = target->addViewport(card.camera, place, camera.viewport.x, 1 - camera.viewport.y - camera.viewport.height, camera.viewport.width, camera.viewport.height);
    card.viewport->setOverlaysEnabled(false);
    card.viewport->setVisibilityMask(camera.layers);
    card.viewport->setClearEveryFrame(true, camera.keepsPicture ? Ogre::FBT_DEPTH : Ogre::FBT_DEPTH | Ogre::FBT_COLOUR);
    const Colour back = camera.background.value_or(Colour::Clear());
    card.viewport->setBackgroundColour(Ogre::ColourValue(back.r, back.g, back.b, camera.target ? back.a : 0));
    card.viewport->setSkiesEnabled(!camera.background && !camera.keepsPicture);
    Place(card, camera);
}

} // namespace

void UpdateCameras(Ogre::RenderTarget& scenePicture) {
    std::vector<Camera*> cameras = Camera::running.All();
    std::stable_sort(cameras.begin(), cameras.end(), [](const Camera* a, const Camera* b) { return a->order < b->order; });
    scenePicture.removeAllViewports();
    for (Camera* camera : cameras)
        if (camera->target) TextureFor(camera->target.get())->getBuffer()->getRenderTarget()->removeAllViewports();
    int place = 0;
    for (Camera* camera : cameras) Update(*camera, scenePicture, place++);
}

void DrawCameraTextures() {
    for (Camera* camera : Camera::running.All())
        if (camera->target) static_cast<CameraOnCard&>(*camera->card).target->update();
}

} // namespace engine::ogre
