#include "engine/render/Renderer.h"

#include "engine/app/Window.h"
#include "engine/data/Log.h"
#include "engine/device/Device.h"
#include "engine/render/LodGroup.h"
#include "engine/render/ParticleEffect.h"
#include "engine/render/ogre/DynamicGeometry.h"
#include "engine/render/ogre/PostEffects.h"
#include "engine/render/ogre/ReflectionProbe.h"
#include "engine/render/ogre/SceneCameras.h"
#include "engine/render/ogre/SceneLighting.h"
#include "engine/render/ogre/SceneMeshes.h"
#include "engine/render/ogre/Scenery.h"
#include "engine/render/ogre/UiLayers.h"
#include "engine/time/Time.h"

#include <fstream>

namespace engine {

using namespace ogre;

namespace {
// The parts of the renderer. They exist while it runs.
struct RendererParts {
    SceneLighting lighting;
    ReflectionProbe reflectionProbe;
    PostEffects postEffects;
    UiLayers uiLayers;
};
std::unique_ptr<RendererParts> parts;

float sceneScale = 1;
bool isSceneCovered = false;
int coveredFrameCount = 0; // frames since the scene was covered

void UpdateScene() {
    parts->lighting.Update();
    UpdateSceneMeshes();
    UpdateDynamicGeometry();
}

// A covered scene is still drawn from time to time, so that its textures and shaders are ready when it becomes visible.
bool ShouldDrawScene() {
    constexpr int interval = 12; // frames
    return !isSceneCovered || coveredFrameCount % interval == interval - 1;
}

// Lets the window draw the objects of the flat scene that have one of the visibility flags.
void AddFlatViewport(int zOrder, uint32_t visibilityFlags) {
    Ogre::Viewport* viewport = stage->window->addViewport(&GetFlatCamera(), zOrder);
    viewport->setOverlaysEnabled(false);
    viewport->setShadowsEnabled(false);
    viewport->setVisibilityMask(visibilityFlags);
    viewport->setBackgroundColour(Ogre::ColourValue(0x12 / 255.0f, 0x16 / 255.0f, 0x2E / 255.0f));
    const bool isFirst = zOrder == 0; // only the first viewport clears the previous frame
    viewport->setClearEveryFrame(true, (isFirst ? Ogre::FBT_COLOUR : 0) | Ogre::FBT_DEPTH | Ogre::FBT_STENCIL);
}

// Cameras that draw over the user interface divide its layers into sections. The window first shows the 3D scene and the lowest section. Then
// the first of these cameras draws, then the next section, and so on.
void AddWindowViewports(bool showsScene, const std::vector<Camera*>& camerasOverUi) {
    stage->window->removeAllViewports();
    const uint32_t sceneFlag = showsScene ? parts->postEffects.LastPassFlag() : 0;
    AddFlatViewport(0, sceneFlag | UiVisibilityFlag(0));
    int zOrder = 1;
    for (size_t i = 0; i < camerasOverUi.size(); ++i) {
        AddViewport(*camerasOverUi[i], *stage->window, zOrder);
        AddFlatViewport(zOrder + 1, UiVisibilityFlag(i + 1));
        zOrder += 2;
    }
}
} // namespace

bool Renderer::Start() {
    if (stage) return true;
    if (!Window::IsOpen()) {
        LogError("The renderer needs an open window.");
        return false;
    }
    if (!OpenStage(Window::NativeHandle(), Window::Width(), Window::Height())) return false;
    Device::SetGraphicsName(stage->root->getRenderSystem()->getCapabilities()->getDeviceName());
    parts = std::make_unique<RendererParts>();
    return true;
}

void Renderer::Stop() {
    if (!stage) return;
    // Everything that uses OGRE has to be destroyed before OGRE itself.
    GpuResource::ReleaseAll();
    Scenery::Clear();
    ClearGpuMeshes();
    parts.reset();
    CloseStage();
}

bool Renderer::IsRunning() { return stage != nullptr; }

void Renderer::Draw() {
    // The game depends on these steps, so they also happen without a running renderer.
    ParticleEffect::AdvanceAll(Time::Delta());
    LodGroup::UpdateAll();
    MeshView::RaiseVisibilityEvents();
    if (!stage || Window::IsPaused()) return;

    const int width = Window::Width(), height = Window::Height();
    const bool hasNewSize = int(stage->window->getWidth()) != width || int(stage->window->getHeight()) != height;
    if (hasNewSize) stage->window->resize(unsigned(width), unsigned(height));
    stage->root->_fireFrameStarted();

    // Bring OGRE's scenes up to date.
    UpdateScene();
    const int sceneWidth = std::max(int(float(width) * sceneScale), 1);
    const int sceneHeight = std::max(int(float(height) * sceneScale), 1);
    Ogre::RenderTexture& sceneTarget = parts->postEffects.GetSceneTarget(sceneWidth, sceneHeight);
    const std::vector<Camera*> camerasOverUi = UpdateSceneCameras(sceneTarget);
    std::vector<int> layersBelowCameras;
    for (const Camera* camera : camerasOverUi) layersBelowCameras.push_back(*camera->overUiLayer);
    parts->uiLayers.Update(width, height, layersBelowCameras);

    // Draw textures first, because the scene and the user interface show them.
    const Camera* mainCamera = ShouldDrawScene() ? Camera::Main() : nullptr;
    if (isSceneCovered) ++coveredFrameCount;
    parts->lighting.SetGlowInAlpha(false);
    if (mainCamera) parts->reflectionProbe.Update();
    DrawCameraTextures();

    parts->lighting.SetGlowInAlpha(true);
    if (mainCamera) {
        sceneTarget.update();
        parts->postEffects.Apply(*mainCamera, ColourLayer::Current());
    }
    AddWindowViewports(mainCamera != nullptr, camerasOverUi);
    stage->window->update();
    stage->root->_fireFrameRenderingQueued();
    stage->root->_fireFrameEnded();
}

static std::shared_ptr<Texture> CreateTransparentTexture(int width, int height) {
    return Texture::FromPixels({width, height, std::vector<uint32_t>(size_t(width) * size_t(height))});
}

std::shared_ptr<Texture> Renderer::DrawCamera(Camera& camera) {
    if (!stage) return CreateTransparentTexture(camera.target->Width(), camera.target->Height());
    if (!camera.IsRunning()) {
        LogError(camera.object.Path(), ": a camera that is switched off takes no picture.");
        return CreateTransparentTexture(camera.target->Width(), camera.target->Height());
    }
    UpdateScene();
    UpdateSceneCameras(parts->postEffects.GetSceneTarget(Window::Width(), Window::Height()));
    parts->lighting.SetGlowInAlpha(false);
    parts->reflectionProbe.Update();
    Ogre::RenderTarget& target = GetTextureTarget(camera);
    target.update();
    return ReadPixels(target);
}

void Renderer::SetUiGeometry(int layer, UiGeometry geometry) {
    if (parts) parts->uiLayers.SetGeometry(layer, std::move(geometry));
}

void Renderer::SetSceneScale(float scale) { sceneScale = Clamp(scale, 0.25f, 1.0f); }

void Renderer::SetSceneCovered(bool isCovered) {
    isSceneCovered = isCovered;
    coveredFrameCount = 0;
}

static int ShadowResolutionFor(int qualityLevel) {
    if (qualityLevel <= 1) return 512;
    return qualityLevel <= 6 ? 1024 : 2048;
}

void Renderer::SetQualityLevel(int level) {
    if (!parts) return;
    LodGroup::bias = level >= 8 ? 1 : 0.6f;
    parts->lighting.SetShadowResolution(ShadowResolutionFor(level));
    // Without a GPU, several samples per pixel would halve the frame rate.
    const std::string deviceName = stage->root->getRenderSystem()->getCapabilities()->getDeviceName();
    const bool isSoftwareRenderer = deviceName.find("llvmpipe") != std::string::npos;
    parts->postEffects.SetSamplesPerPixel(level >= 8 && !isSoftwareRenderer ? 4 : 0);
}

std::shared_ptr<Texture> Renderer::ReadScreen() {
    if (stage) return ReadOpaquePixels(*stage->window);
    constexpr uint32_t black = 0xFF000000u;
    return Texture::FromPixels({Window::Width(), Window::Height(), std::vector<uint32_t>(size_t(Window::Width()) * size_t(Window::Height()), black)});
}

bool Renderer::SaveScreenshot(const std::string& path) {
    if (!stage) {
        LogError("There is no picture to save as ", path, ": the renderer doesn't run.");
        return false;
    }
    std::ofstream file(path, std::ios::binary);
    const std::string png = ReadScreen()->ToPng();
    file.write(png.data(), std::streamsize(png.size()));
    file.close();
    if (!file) LogError("The screenshot cannot be written to ", path, ".");
    return bool(file);
}

} // namespace engine
