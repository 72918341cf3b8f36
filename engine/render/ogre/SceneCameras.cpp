#include "engine/render/ogre/SceneCameras.h"

#include <cmath>

namespace engine::ogre {

namespace {

// OGRE's version of a Camera.
class SceneCamera : public GpuResource {
public:
    Ogre::Camera* camera = nullptr;
    Ogre::SceneNode* node = nullptr;
    Ogre::RenderTarget* target = nullptr; // where the camera has a viewport
    std::shared_ptr<Texture> texture;     // the texture that `target` belongs to, if any; keeps the target alive

    ~SceneCamera() override { Release(); }
    void Release() override {
        if (!camera || !stage) return;
        RemoveViewport();
        stage->scene->destroyCamera(camera);
        stage->scene->destroySceneNode(node);
        camera = nullptr;
    }

private:
    void RemoveViewport() {
        if (!target) return;
        // Search for the viewport: it may be gone already, and another camera may use the same z-order now.
        for (unsigned short i = 0; i < target->getNumViewports(); ++i) {
            const Ogre::Viewport* viewport = target->getViewport(i);
            if (viewport->getCamera() != camera) continue;
            target->removeViewport(viewport->getZOrder());
            return;
        }
    }
};

SceneCamera& GetSceneCamera(Camera& camera) {
    if (!camera.gpuResource) camera.gpuResource = std::make_unique<SceneCamera>();
    auto& sceneCamera = static_cast<SceneCamera&>(*camera.gpuResource);
    if (!sceneCamera.camera) {
        sceneCamera.camera = stage->scene->createCamera(UniqueName("camera"));
        sceneCamera.node = stage->scene->getRootSceneNode()->createChildSceneNode();
        sceneCamera.node->attachObject(sceneCamera.camera);
    }
    return sceneCamera;
}

void UpdatePositionAndProjection(const SceneCamera& sceneCamera, const Camera& camera) {
    sceneCamera.node->setPosition(ToOgre(camera.transform.Position()));
    sceneCamera.node->setOrientation(ToOgre(camera.transform.Rotation()));

    Ogre::Camera& ogreCamera = *sceneCamera.camera;
    ogreCamera.setNearClipDistance(std::max(camera.nearDistance, 0.01f));
    ogreCamera.setFarClipDistance(std::max(camera.farDistance, camera.nearDistance + 1));
    const Rect rect = camera.PixelRect();
    const float aspectRatio = rect.height > 0 ? rect.width / rect.height : 1;
    ogreCamera.setAspectRatio(aspectRatio);
    if (camera.orthographicSize > 0) {
        ogreCamera.setProjectionType(Ogre::PT_ORTHOGRAPHIC);
        ogreCamera.setOrthoWindow(camera.orthographicSize * 2 * aspectRatio, camera.orthographicSize * 2);
    } else {
        ogreCamera.setProjectionType(Ogre::PT_PERSPECTIVE);
        const float halfHeight = camera.HalfViewHeight();
        ogreCamera.setFOVy(Ogre::Radian(2 * std::atan(halfHeight)));
        ogreCamera.setFrustumOffset(2 * camera.shift * aspectRatio * halfHeight); // metres at a distance of 1 m
    }
}

} // namespace

void AddViewport(Camera& camera, Ogre::RenderTarget& target, int zOrder) {
    SceneCamera& sceneCamera = GetSceneCamera(camera);
    sceneCamera.texture = camera.target;
    sceneCamera.target = &target;

    const Rect& area = camera.viewport;
    const float top = 1 - area.y - area.height; // OGRE measures from the upper edge
    Ogre::Viewport& viewport = *target.addViewport(sceneCamera.camera, zOrder, area.x, top, area.width, area.height);
    viewport.setOverlaysEnabled(false);
    viewport.setVisibilityMask(camera.layers);

    const bool keepsImage = camera.keepsPicture || camera.overUiLayer;
    viewport.setClearEveryFrame(true, (keepsImage ? 0 : Ogre::FBT_COLOUR) | Ogre::FBT_DEPTH | Ogre::FBT_STENCIL);
    viewport.setSkiesEnabled(!camera.background && !keepsImage);
    // The image for the window stores in alpha how much each pixel glows. The background doesn't glow.
    const Colour background = camera.background.value_or(Colour::Clear());
    viewport.setBackgroundColour(Ogre::ColourValue(background.r, background.g, background.b, camera.target ? background.a : 0));

    // OGRE would draw the shadow map again for each camera. The window's other cameras use the shadow map of the first one.
    viewport.setShadowsEnabled(camera.target || &camera == Camera::Main());
    UpdatePositionAndProjection(sceneCamera, camera);
}

Ogre::RenderTarget& GetTextureTarget(const Camera& camera) { return *GetGpuTexture(camera.target.get())->getBuffer()->getRenderTarget(); }

std::vector<Camera*> UpdateSceneCameras(Ogre::RenderTarget& sceneTarget) {
    std::vector<Camera*> cameras = Camera::running.All();
    std::ranges::stable_sort(cameras, {}, &Camera::order);

    // Begin without viewports: cameras may have been added, removed or moved to another target.
    sceneTarget.removeAllViewports();
    for (const Camera* camera : cameras)
        if (camera->target) GetTextureTarget(*camera).removeAllViewports();

    std::vector<Camera*> camerasOverUi;
    int zOrder = 0;
    for (Camera* camera : cameras) {
        if (!camera->target && camera->overUiLayer) {
            camerasOverUi.push_back(camera);
            continue;
        }
        AddViewport(*camera, camera->target ? GetTextureTarget(*camera) : sceneTarget, zOrder);
        ++zOrder;
    }
    std::ranges::stable_sort(camerasOverUi, {}, [](const Camera* camera) { return *camera->overUiLayer; });
    return camerasOverUi;
}

void DrawCameraTextures() {
    for (const Camera* camera : Camera::running.All())
        if (camera->target) GetTextureTarget(*camera).update();
}

} // namespace engine::ogre
