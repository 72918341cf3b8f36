#include "engine/render/Renderer.h"

#include "engine/app/Window.h"
#include "engine/data/Log.h"
#include "engine/device/Device.h"
#include "engine/render/LodGroup.h"
#include "engine/render/ParticleEffect.h"
#include "engine/render/ogre/Effects.h"
#include "engine/render/ogre/LooseViews.h"
#include "engine/render/ogre/Scenery.h"
#include "engine/render/ogre/Sky.h"
#include "engine/render/ogre/Surroundings.h"
#include "engine/render/ogre/UiLayers.h"
#include "engine/render/ogre/Views.h"
#include "engine/time/Time.h"

#include <fstream>

namespace engine {

using namespace ogre;

namespace {
struct Parts {
    Sky sky;
    Surroundings surroundings;
    Effects effects;
    UiLayers ui;
};
std::unique_ptr<Parts> parts;
float sceneScale = 1;
int framesCovered = -1; // -1: the scene is seen

void UpdateScene() {
    parts->sky.Update();
    UpdateMeshViews();
    UpdateLooseViews();
}

void AddFlatViewport(int place, uint32_t flags) {
    Ogre::Viewport* viewport = stage->window->addViewport(&FlatCamera(), place);
    viewport->setOverlaysEnabled(false);
    viewport->setShadowsEnabled(false);
    viewport->setVisibilityMask(flags);
    viewport->setBackgroundColour(Ogre::ColourValue(0x12 / 255.0f, 0x16 / 255.0f, 0x2E / 255.0f));
    viewport->setClearEveryFrame(true, place == 0 ? Ogre::FBT_COLOUR | Ogre::FBT_DEPTH | Ogre::FBT_STENCIL : Ogre::FBT_DEPTH | Ogre::FBT_STENCIL);
}

// The scene's picture, then the user interface, with cameras between its sections.
void FillWindow(bool hasScene, const std::vector<Camera*>& overUi) {
    stage->window->removeAllViewports();
    AddFlatViewport(0, UiFlag(0) | (hasScene ? parts->effects.WindowFlag() : 0));
    for (size_t i = 0; i < overUi.size(); ++i) {
        PutOverUi(*overUi[i], *stage->window, int(i) * 2 + 1);
        AddFlatViewport(int(i) * 2 + 2, UiFlag(i + 1));
    }
}
// Surfaces and textures have to be ready when a covered scene is seen again.
bool IsSceneDrawn() {
    constexpr int every = 12;
    return framesCovered < 0 || framesCovered++ % every == every - 1;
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
    parts = std::make_unique<Parts>();
    return true;
}

void Renderer::Stop() {
    if (!stage) return;
    GpuResource::ReleaseAll();
    Scenery::Clear();
    ForgetMeshes();
    parts.reset();
    CloseStage();
}

bool Renderer::IsRunning() { return stage != nullptr; }

void Renderer::Draw() {
    ParticleEffect::AdvanceAll(Time::Delta());
    LodGroup::UpdateAll();
    MeshView::RaiseVisibility();
    if (!stage) return;
    const int width = Window::Width(), height = Window::Height();
    if (int(stage->window->getWidth()) != width || int(stage->window->getHeight()) != height) stage->window->resize(unsigned(width), unsigned(height));

    stage->root->_fireFrameStarted();
    UpdateScene();
    Ogre::RenderTexture& picture = parts->effects.ScenePicture(std::max(int(float(width) * sceneScale), 1), std::max(int(float(height) * sceneScale), 1));
    const std::vector<Camera*> overUi = UpdateCameras(picture);
    std::vector<int> cuts;
    for (const Camera* camera : overUi) cuts.push_back(*camera->overUiLayer);
    parts->ui.Update(width, height, cuts);

    const Camera* main = IsSceneDrawn() ? Camera::Main() : nullptr;
    parts->sky.SetGlowInAlpha(false);
    if (main) parts->surroundings.Update();
    DrawCameraTextures();
    parts->sky.SetGlowInAlpha(true);
    if (main) {
        picture.update();
        parts->effects.Run(*main, ColourLayer::Current());
    }
    FillWindow(main != nullptr, overUi);
    stage->window->update();
    stage->root->_fireFrameRenderingQueued();
    stage->root->_fireFrameEnded();
}

std::shared_ptr<Texture> Renderer::DrawCamera(Camera& camera) {
    const auto empty = [&] {
        return Texture::FromPixels(
            {camera.target->Width(), camera.target->Height(), std::vector<uint32_t>(size_t(camera.target->Width()) * size_t(camera.target->Height()))});
    };
    if (!stage) return empty();
    if (!camera.IsRunning()) {
        LogError(camera.object.Path(), ": a camera that is switched off takes no picture.");
        return empty();
    }
    UpdateScene();
    UpdateCameras(parts->effects.ScenePicture(Window::Width(), Window::Height()));
    parts->sky.SetGlowInAlpha(false);
    parts->surroundings.Update();
    Ogre::RenderTarget& target = *TextureFor(camera.target.get())->getBuffer()->getRenderTarget();
    target.update();
    return ReadTarget(target, true);
}

void Renderer::SetUiPicture(int layer, UiPicture picture) {
    if (parts) parts->ui.Set(layer, std::move(picture));
}

void Renderer::SetSceneScale(float scale) { sceneScale = Clamp(scale, 0.25f, 1.0f); }
void Renderer::SetSceneCovered(bool isCovered) { framesCovered = isCovered ? 0 : -1; }

void Renderer::SetQualityLevel(int level) {
    if (!parts) return;
    LodGroup::bias = level >= 8 ? 1 : 0.6f;
    parts->sky.SetShadowPixels(level <= 1 ? 512 : level <= 6 ? 1024 : 2048);
    // Where the processor draws the picture, smooth edges cost half of the frames.
    const std::string device = stage->root->getRenderSystem()->getCapabilities()->getDeviceName();
    parts->effects.SetEdgeSamples(level >= 8 && device.find("llvmpipe") == std::string::npos ? 4 : 0);
}

std::shared_ptr<Texture> Renderer::ReadScreen() {
    if (stage) return ReadTarget(*stage->window, false);
    return Texture::FromPixels({Window::Width(), Window::Height(), std::vector<uint32_t>(size_t(Window::Width()) * size_t(Window::Height()), 0xFF000000u)});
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
