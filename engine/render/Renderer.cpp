#include "engine/render/Renderer.h"

#include "engine/app/Window.h"
#include "engine/data/Log.h"
#include "engine/render/ogre/Effects.h"
#include "engine/render/ogre/Sky.h"
#include "engine/render/ogre/UiLayers.h"
#include "engine/render/ogre/Views.h"

#include <fstream>

namespace engine {

using namespace ogre;

namespace {
struct Parts {
    Sky sky;
    Effects effects;
    UiLayers ui;
    Ogre::Viewport* window = nullptr;
};
std::unique_ptr<Parts> parts;
float sceneScale = 1;
} // namespace

bool Renderer::Start() {
    if (stage) return true;
    if (!Window::IsOpen()) {
        LogError("The renderer needs an open window.");
        return false;
    }
    if (!OpenStage(Window::NativeHandle(), Window::Width(), Window::Height())) return false;
    parts = std::make_unique<Parts>();
    parts->window = stage->window->addViewport(&FlatCamera());
    parts->window->setOverlaysEnabled(false);
    parts->window->setShadowsEnabled(false);
    parts->window->setBackgroundColour(Ogre::ColourValue(0x12 / 255.0f, 0x16 / 255.0f, 0x2E / 255.0f));
    parts->window->setClearEveryFrame(true, Ogre::FBT_COLOUR | Ogre::FBT_DEPTH | Ogre::FBT_STENCIL);
    return true;
}

void Renderer::Stop() {
    if (!stage) return;
    OnCard::ReleaseAll();
    ForgetMeshes();
    parts.reset();
    CloseStage();
}

bool Renderer::IsRunning() { return stage != nullptr; }

void Renderer::Draw() {
    if (!stage) return;
    const int width = Window::Width(), height = Window::Height();
    if (int(stage->window->getWidth()) != width || int(stage->window->getHeight()) != height) stage->window->resize(unsigned(width), unsigned(height));

    stage->root->_fireFrameStarted();
    parts->sky.Update();
    UpdateMeshViews();
    Ogre::RenderTexture& picture = parts->effects.ScenePicture(std::max(int(float(width) * sceneScale), 1), std::max(int(float(height) * sceneScale), 1));
    UpdateCameras(picture);
    parts->ui.Update(width, height);

    DrawCameraTextures();
    const Camera* main = Camera::Main();
    if (main) {
        picture.update();
        parts->effects.Run(main->bloom, main->vignette);
    }
    parts->window->setVisibilityMask(uiFlag | (main ? parts->effects.WindowFlag() : 0));
    stage->window->update();
    stage->root->_fireFrameRenderingQueued();
    stage->root->_fireFrameEnded();
}

void Renderer::SetUiPicture(int layer, UiPicture picture) {
    if (parts) parts->ui.Set(layer, std::move(picture));
}

void Renderer::SetSceneScale(float scale) { sceneScale = Clamp(scale, 0.25f, 1.0f); }
float Renderer::SceneScale() { return sceneScale; }

std::shared_ptr<Texture> Renderer::ReadScreen() { return stage ? ReadTarget(*stage->window, false) : nullptr; }

bool Renderer::SaveScreenshot(const std::string& path) {
    const std::shared_ptr<Texture> screen = ReadScreen();
    if (!screen) {
        LogError("There is no picture to save as ", path, ": the renderer doesn't run.");
        return false;
    }
    std::ofstream file(path, std::ios::binary);
    const std::string png = screen->ToPng();
    file.write(png.data(), std::streamsize(png.size()));
    file.close();
    if (!file) LogError("The screenshot cannot be written to ", path, ".");
    return bool(file);
}

} // namespace engine
