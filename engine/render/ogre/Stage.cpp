#include "engine/render/ogre/Stage.h"

#include "engine/data/Log.h"
#include "engine/render/ChangedRows.h"

#include <OgreGpuProgramManager.h>
#include <OgreHighLevelGpuProgramManager.h>

namespace engine {

GpuResource* GpuResource::first = nullptr;
GpuResource::GpuResource() : next(first) {
    if (next) next->previous = this;
    first = this;
}
GpuResource::~GpuResource() {
    (previous ? previous->next : first) = next;
    if (next) next->previous = previous;
}
void GpuResource::ReleaseAll() {
    for (GpuResource* card = first; card; card = card->next) card->Release();
}

namespace ogre {

std::unique_ptr<Stage> stage;

namespace {

class ComplaintsOnly : public Ogre::LogListener {
    void messageLogged(const Ogre::String& message, Ogre::LogMessageLevel level, bool, const Ogre::String&, bool& skip) override {
        skip = true;
        // Said of every program whose samplers get their units later.
        if (message.find("same texture image unit") != std::string::npos) return;
        if (level >= Ogre::LML_CRITICAL) LogError("Renderer: ", message);
        else if (level >= Ogre::LML_WARNING) LogWarning("Renderer: ", message);
    }
};

// Marks are drawn a little closer to the eye than the ground that they lie on, which would put them over tyres. The
// stencil tells where something detailed is seen.
class MarkGuard : public Ogre::RenderQueueListener {
    void renderQueueStarted(uint8_t queue, const Ogre::String&, bool&) override {
        if (stage->scene->_getCurrentRenderStage() == Ogre::SceneManager::IRS_RENDER_TO_TEXTURE) return; // shadows
        Ogre::StencilState state;
        state.enabled = queue == DetailedQueue || queue == SolidQueue || queue == GroundMarkQueue;
        state.compareOp = queue == GroundMarkQueue ? Ogre::CMPF_NOT_EQUAL : Ogre::CMPF_ALWAYS_PASS;
        state.depthStencilPassOp = queue == GroundMarkQueue ? Ogre::SOP_KEEP : Ogre::SOP_REPLACE;
        state.referenceValue = queue == SolidQueue ? 0 : 1;
        stage->root->getRenderSystem()->setStencilState(state);
    }
    void renderQueueEnded(uint8_t, const Ogre::String&, bool&) override { stage->root->getRenderSystem()->setStencilCheckEnabled(false); }
};

void DeclareLight(Ogre::GpuSharedParameters& light) {
    for (const char* name : {"sunDirection", "sunInSky", "sunLight", "skyAmbient", "groundAmbient", "zenith", "horizon", "sunGlow", "lampLight", "spotLight"})
        light.addConstantDefinition(name, Ogre::GCT_FLOAT3);
    light.addConstantDefinition("fog", Ogre::GCT_FLOAT4);       // start, 1 / length, strength, whether alpha carries the glow
    light.addConstantDefinition("spotPlace", Ogre::GCT_FLOAT4); // and 1 / reach
    light.addConstantDefinition("spotWay", Ogre::GCT_FLOAT4);   // and the cosine of its edge
    light.addConstantDefinition("stars", Ogre::GCT_FLOAT1);
    light.addConstantDefinition("windowLight", Ogre::GCT_FLOAT1);
    light.addConstantDefinition("shadowFade", Ogre::GCT_FLOAT1);
    light.addConstantDefinition("reflectionIntensity", Ogre::GCT_FLOAT1);
    light.addConstantDefinition("sunDisc", Ogre::GCT_FLOAT2); // cosine of its radius, sharpness
}

void OpenWindow(unsigned long handle, int width, int height) {
    Ogre::NameValuePairList options;
    options["parentWindowHandle"] = std::to_string(handle);
    options["vsync"] = "true";
    stage->window = stage->root->createRenderWindow("Zento", unsigned(width), unsigned(height), false, &options);
    stage->window->setAutoUpdated(false);
    stage->window->setDeactivateOnFocusChange(false);
}

} // namespace

bool OpenStage(unsigned long windowHandle, int width, int height) {
    stage = std::make_unique<Stage>();
    try {
        stage->log = std::make_unique<Ogre::LogManager>();
        stage->logListener = std::make_unique<ComplaintsOnly>();
        stage->log->createLog("renderer", true, false, true)->addListener(stage->logListener.get());
        stage->root = std::make_unique<Ogre::Root>("", "", "");
        stage->root->loadPlugin(ZENTO_OGRE_PLUGINS "/RenderSystem_GL3Plus.so.1.12.10");
        stage->root->setRenderSystem(stage->root->getAvailableRenderers().front());
        stage->root->initialise(false);
        OpenWindow(windowHandle, width, height);
        // Programs that the shadow pass asks for, whatever kind of shadow it is.
        Ogre::ResourceGroupManager::getSingleton().addResourceLocation(ZENTO_OGRE_MEDIA "/ShadowVolume", "FileSystem", Ogre::RGN_INTERNAL);
        Ogre::ResourceGroupManager::getSingleton().initialiseAllResourceGroups();
        stage->scene = stage->root->createSceneManager();
        stage->markGuard = std::make_unique<MarkGuard>();
        stage->scene->addRenderQueueListener(stage->markGuard.get());
        stage->flat = stage->root->createSceneManager();
        stage->light = Ogre::GpuProgramManager::getSingleton().createSharedParameters("light");
        DeclareLight(*stage->light);
    } catch (const std::exception& error) {
        LogError("The picture cannot be drawn: ", error.what());
        CloseStage();
        return false;
    }
    return true;
}

void CloseStage() {
    if (!stage) return;
    stage->light.reset();
    if (stage->root) {
        for (Ogre::SceneManager* manager : {stage->scene, stage->flat})
            if (manager) stage->root->destroySceneManager(manager);
        stage->root.reset();
    }
    stage->log.reset();
    stage.reset();
}

std::string UniqueName(const char* what) {
    static int count = 0;
    return std::string(what) + std::to_string(++count);
}

static Ogre::GpuProgramPtr MakeProgram(const std::string& name, const std::string& source, Ogre::GpuProgramType type) {
    auto& manager = Ogre::HighLevelGpuProgramManager::getSingleton();
    if (Ogre::HighLevelGpuProgramPtr known = manager.getByName(name, group)) return known;
    const Ogre::HighLevelGpuProgramPtr program = manager.createProgram(name, group, "glsl", type);
    program->setSource("#version 330\n" + source);
    program->load();
    if (program->hasCompileError()) LogError("Renderer: the program ", name, " does not compile.");
    return program;
}
Ogre::GpuProgramPtr VertexProgram(const std::string& name, const std::string& source) { return MakeProgram(name, source, Ogre::GPT_VERTEX_PROGRAM); }
Ogre::GpuProgramPtr FragmentProgram(const std::string& name, const std::string& source) { return MakeProgram(name, source, Ogre::GPT_FRAGMENT_PROGRAM); }

// ---- textures ----

void DropTexture(Ogre::TexturePtr& texture) {
    if (texture) Ogre::TextureManager::getSingleton().remove(texture);
    texture.reset();
}

Ogre::TexturePtr MakeTarget(int width, int height, Ogre::PixelFormat format, int edgeSamples) {
    Ogre::TexturePtr texture =
        Ogre::TextureManager::getSingleton().createManual(UniqueName("target"), group, Ogre::TEX_TYPE_2D, unsigned(width), unsigned(height), 0, format,
                                                          Ogre::TU_RENDERTARGET, nullptr, false, unsigned(edgeSamples));
    texture->getBuffer()->getRenderTarget()->setAutoUpdated(false);
    return texture;
}

namespace {

class TextureOnCard : public GpuResource, public ChangedRows {
public:
    Ogre::TexturePtr texture;
    int version = 0;
    ~TextureOnCard() override { Release(); }
    void Release() override {
        if (stage) DropTexture(texture);
        texture.reset();
    }
};

Ogre::PixelBox Box(const Texture::Pixels& pixels) {
    return {uint32_t(pixels.width), uint32_t(pixels.height), 1, Ogre::PF_BYTE_RGBA, const_cast<uint32_t*>(pixels.rgba.data())};
}

Ogre::TexturePtr Upload(const Texture& texture) {
    if (texture.IsRenderTarget()) return MakeTarget(texture.Width(), texture.Height());
    const int smaller = texture.IsSmooth() ? Ogre::MIP_DEFAULT : 0;
    Ogre::TexturePtr made = Ogre::TextureManager::getSingleton().createManual(
        UniqueName("texture"), group, Ogre::TEX_TYPE_2D, unsigned(texture.Width()), unsigned(texture.Height()), smaller, Ogre::PF_BYTE_RGBA,
        texture.IsSmooth() ? Ogre::TU_STATIC_WRITE_ONLY | Ogre::TU_AUTOMIPMAP : Ogre::TU_STATIC_WRITE_ONLY);
    made->getBuffer()->blitFromMemory(Box(texture.Image()));
    return made;
}

void SendRows(const Texture& texture, int top, int bottom, Ogre::Texture& onCard) {
    const Ogre::Box rows(0, uint32_t(top), uint32_t(texture.Width()), uint32_t(bottom));
    onCard.getBuffer()->blitFromMemory(Box(texture.Image()).getSubVolume(rows), rows);
}

} // namespace

Ogre::TexturePtr TextureFor(const Texture* texture) {
    if (!texture) {
        static const std::shared_ptr<const Texture> white = Texture::FromPixels({1, 1, {0xFFFFFFFFu}}, false);
        texture = white.get();
    }
    if (!texture->gpuResource) texture->gpuResource = std::make_unique<TextureOnCard>();
    auto& card = static_cast<TextureOnCard&>(*texture->gpuResource);
    if (!card.texture) card.texture = Upload(*texture);
    else if (card.version != texture->Version()) SendRows(*texture, card.top, card.bottom, *card.texture);
    card.version = texture->Version();
    card.top = card.bottom = 0;
    return card.texture;
}

std::shared_ptr<Texture> ReadTarget(Ogre::RenderTarget& target, bool withAlpha) {
    Texture::Pixels pixels{int(target.getWidth()), int(target.getHeight()), {}};
    pixels.rgba.resize(size_t(pixels.width) * size_t(pixels.height));
    target.copyContentsToMemory(Ogre::Box(0, 0, target.getWidth(), target.getHeight()), Box(pixels), Ogre::RenderTarget::FB_AUTO);
    if (!withAlpha)
        for (uint32_t& pixel : pixels.rgba) pixel |= 0xFF000000u;
    return Texture::FromPixels(std::move(pixels));
}

} // namespace ogre
} // namespace engine
