/*
 * Starts and stops OGRE and keeps its objects in the global stage, which the rest of the renderer
 * reaches through that pointer. OpenStage has to succeed before programs or textures are
 * requested. Programs are cached in OGRE's manager by name, while each texture carries its own GPU
 * copy, which GetGpuTexture creates on first use and refreshes when the version changes.
 * CloseStage sets the pointer to null, and GPU textures released after that leave OGRE alone.
 */
#include "engine/render/ogre/Stage.h"

#include "engine/data/Log.h"
#include "engine/render/ChangedRows.h"

#include <OgreGpuProgramManager.h>
#include <OgreHighLevelGpuProgramManager.h>
#include <X11/Xlib.h>

namespace engine::ogre {

std::unique_ptr<Stage> stage;

// ---- starting and stopping OGRE ----

namespace {

// Forwards OGRE's warnings and errors to our log, and drops all other messages.
class WarningForwarder : public Ogre::LogListener {
    void messageLogged(const Ogre::String& message, Ogre::LogMessageLevel level, bool, const Ogre::String&, bool& skip) override {
        skip = true; // OGRE writes no log of its own
        // OGRE checks each shader program before we assign its texture units, so this warning means nothing.
        if (message.find("same texture image unit") != std::string::npos) return;
        // Critical is the higher level, so it has to be tested first. Otherwise, errors would be
        // logged as mere warnings.
        if (level >= Ogre::LML_CRITICAL) LogError("Renderer: ", message);
        else if (level >= Ogre::LML_WARNING) LogWarning("Renderer: ", message);
    }
};

// Keeps decals on the ground from being drawn over cars. Decals are drawn slightly in front of the ground, which can put them in front of the
// tyres, too. The stencil buffer therefore marks the pixels that show objects of LodQueue, and decals skip these pixels.
class GroundDecalStencil : public Ogre::RenderQueueListener {
    void renderQueueStarted(uint8_t queue, const Ogre::String&, bool&) override {
        const bool isShadowPass = stage->scene->_getCurrentRenderStage() == Ogre::SceneManager::IRS_RENDER_TO_TEXTURE;
        if (isShadowPass) return;
        constexpr uint32_t marked = 1, unmarked = 0;
        // The stencil test is off in a new state, so queues that aren't handled below are drawn
        // without it.
        Ogre::StencilState state;
        if (queue == LodQueue || queue == OpaqueQueue) {
            state.enabled = true;
            state.compareOp = Ogre::CMPF_ALWAYS_PASS;
            // Replaces the value only where the depth test passes, too. An opaque object in front
            // of a car therefore sets its pixels back to unmarked, and one behind the car leaves
            // the mark.
            state.depthStencilPassOp = Ogre::SOP_REPLACE;
            state.referenceValue = queue == LodQueue ? marked : unmarked;
        } else if (queue == GroundDecalQueue) {
            state.enabled = true;
            state.compareOp = Ogre::CMPF_NOT_EQUAL;
            // Decals leave the marks as they are, so that overlapping decals all skip the same
            // pixels.
            state.depthStencilPassOp = Ogre::SOP_KEEP;
            state.referenceValue = marked;
        }
        stage->root->getRenderSystem()->setStencilState(state);
    }
    void renderQueueEnded(uint8_t, const Ogre::String&, bool&) override { stage->root->getRenderSystem()->setStencilCheckEnabled(false); }
};

// SceneLighting sets the values of these parameters.
void DeclareSharedParameters(Ogre::GpuSharedParameters& parameters) {
    const auto declare = [&parameters](Ogre::GpuConstantType type, std::initializer_list<const char*> names) {
        for (const char* name : names) parameters.addConstantDefinition(name, type);
    };
    // Names and types have to match the uniforms in the shaders: a vec3 there is GCT_FLOAT3 here,
    // and a float is GCT_FLOAT1.
    declare(Ogre::GCT_FLOAT3, {"sunDirection", "visibleSunDirection", "sunLight", "skyAmbient", "groundAmbient"});
    declare(Ogre::GCT_FLOAT3, {"zenith", "horizon", "sunGlow", "lampLight", "spotLight"});
    declare(Ogre::GCT_FLOAT4, {"fog", "spotPosition", "spotDirection"});
    declare(Ogre::GCT_FLOAT2, {"sunDisc"});
    declare(Ogre::GCT_FLOAT1, {"starBrightness", "windowLight", "shadowFadePerMetre", "reflectionIntensity"});
}

// Keeps the picture in OGRE's window while the player drags the edge of our window. X11 would clear it each time the size changes.
void KeepPictureWhileResizing() {
    Display* display = nullptr;
    ::Window window = 0;
    stage->window->getCustomAttribute("XDISPLAY", &display);
    stage->window->getCustomAttribute("WINDOW", &window);
    XSetWindowAttributes attributes{};
    // Without a background, the X server doesn't paint over the window when it grows. The gravity
    // below keeps the old pixels at the top left, where they would otherwise be discarded. Only
    // attributes named in the mask of XChangeWindowAttributes take effect.
    attributes.background_pixmap = None;
    attributes.bit_gravity = NorthWestGravity;
    XChangeWindowAttributes(display, window, CWBackPixmap | CWBitGravity, &attributes);
}

// OGRE draws into a child window of our window.
void OpenWindow(unsigned long parentHandle, int width, int height) {
    Ogre::NameValuePairList options;
    options["parentWindowHandle"] = std::to_string(parentHandle);
    options["vsync"] = "true";
    constexpr bool isFullScreen = false;
    stage->window = stage->root->createRenderWindow("Zento", unsigned(width), unsigned(height), isFullScreen, &options);
    // OGRE's update of all targets skips this window from now on, so it has to be updated
    // explicitly.
    stage->window->setAutoUpdated(false);
    stage->window->setDeactivateOnFocusChange(false);
    KeepPictureWhileResizing();
}

} // namespace

bool OpenStage(unsigned long windowHandle, int width, int height) {
    stage = std::make_unique<Stage>();
    try {
        // The log has to exist before Root, which would otherwise create a log of its own. The
        // listener is attached first, too, so that it receives the messages of the start.
        stage->log = std::make_unique<Ogre::LogManager>();
        stage->logListener = std::make_unique<WarningForwarder>();
        constexpr bool isDefaultLog = true, writesToConsole = false, writesNoFile = true;
        stage->log->createLog("renderer", isDefaultLog, writesToConsole, writesNoFile)->addListener(stage->logListener.get());
        stage->root = std::make_unique<Ogre::Root>("", "", "");
        // The plugin registers the render system that the next line picks. Without it, the list of
        // renderers would be empty and front() invalid.
        stage->root->loadPlugin(ZENTO_OGRE_PLUGINS "/RenderSystem_GL3Plus.so.1.12.10");
        stage->root->setRenderSystem(stage->root->getAvailableRenderers().front());
        // Otherwise, OGRE's queues keep an entry for every material that was ever drawn, and go through all of them several times in each frame.
        stage->root->setRemoveRenderQueueStructuresOnClear(true);
        constexpr bool createsWindow = false; // OpenWindow does that
        stage->root->initialise(createsWindow);
        // The first window brings the OpenGL context with it, so it has to come before anything
        // that creates programs or textures.
        OpenWindow(windowHandle, width, height);

        // OGRE needs the shaders in this folder for all kinds of shadows.
        auto& resources = Ogre::ResourceGroupManager::getSingleton();
        resources.addResourceLocation(ZENTO_OGRE_MEDIA "/ShadowVolume", "FileSystem", Ogre::RGN_INTERNAL);
        resources.initialiseAllResourceGroups();

        stage->scene = stage->root->createSceneManager();
        stage->groundDecalStencil = std::make_unique<GroundDecalStencil>();
        stage->scene->addRenderQueueListener(stage->groundDecalStencil.get());
        stage->flatScene = stage->root->createSceneManager();
        stage->sharedParameters = Ogre::GpuProgramManager::getSingleton().createSharedParameters("shared");
        DeclareSharedParameters(*stage->sharedParameters);
    } catch (const std::exception& error) {
        LogError("The picture cannot be drawn: ", error.what());
        // Works for a half-built stage as well: CloseStage checks the root and both scene managers
        // for null.
        CloseStage();
        return false;
    }
    return true;
}

// Does nothing if the stage is already closed, for example after OpenStage has failed.
void CloseStage() {
    if (!stage) return;
    // OGRE's objects have to be destroyed in this order.
    stage->sharedParameters.reset();
    if (stage->root) {
        for (Ogre::SceneManager* manager : {stage->scene, stage->flatScene})
            if (manager) stage->root->destroySceneManager(manager);
        stage->root.reset();
    }
    // The log goes after the root, which still writes messages while it shuts down. The listeners
    // belong to the stage and go last, when nothing can call them any more.
    stage->log.reset();
    stage.reset();
}

std::string UniqueName(const char* prefix) {
    // All prefixes share this counter, so "target" and then "texture" give target1 and texture2.
    // It isn't set back when the stage closes.
    static int lastNumber = 0;
    ++lastNumber;
    return prefix + std::to_string(lastNumber);
}

// ---- shader programs ----

static Ogre::GpuProgramPtr GetProgram(const std::string& name, const std::string& source, Ogre::GpuProgramType type) {
    auto& manager = Ogre::HighLevelGpuProgramManager::getSingleton();
    // An existing program wins and the source is ignored, so a changed source needs a new name.
    // The type isn't compared either: a vertex and a fragment program must not share a name.
    if (Ogre::HighLevelGpuProgramPtr existingProgram = manager.getByName(name, resourceGroup)) return existingProgram;
    const Ogre::HighLevelGpuProgramPtr program = manager.createProgram(name, resourceGroup, "glsl", type);
    // GLSL wants the version before all other code, so the sources must not contain a version line
    // themselves.
    program->setSource("#version 330\n" + source);
    program->load();
    // A program with errors is still returned and stays registered. Later calls find it by name
    // and don't log the error again.
    if (program->hasCompileError()) LogError("Renderer: the program ", name, " does not compile.");
    return program;
}
Ogre::GpuProgramPtr GetVertexProgram(const std::string& name, const std::string& source) { return GetProgram(name, source, Ogre::GPT_VERTEX_PROGRAM); }
Ogre::GpuProgramPtr GetFragmentProgram(const std::string& name, const std::string& source) { return GetProgram(name, source, Ogre::GPT_FRAGMENT_PROGRAM); }

// ---- textures ----

void DestroyTexture(Ogre::TexturePtr& texture) {
    // The manager holds a reference of its own. Resetting the pointer alone would keep the texture
    // in memory.
    if (texture) Ogre::TextureManager::getSingleton().remove(texture);
    texture.reset();
}

Ogre::TexturePtr CreateTargetTexture(int width, int height, int samplesPerPixel) {
    constexpr int mipmapCount = 0;
    constexpr bool usesHardwareGamma = false;
    Ogre::TexturePtr texture = Ogre::TextureManager::getSingleton().createManual(UniqueName("target"), resourceGroup, Ogre::TEX_TYPE_2D, unsigned(width),
                                                                                 unsigned(height), mipmapCount, Ogre::PF_BYTE_RGBA, Ogre::TU_RENDERTARGET,
                                                                                 nullptr, usesHardwareGamma, unsigned(samplesPerPixel));
    // As with the window, nothing is drawn into this texture until someone updates its target.
    texture->getBuffer()->getRenderTarget()->setAutoUpdated(false);
    return texture;
}

namespace {

// The GPU's copy of one Texture. The base class ChangedRows says which rows have to be uploaded
// again.
class GpuTexture : public GpuResource, public ChangedRows {
public:
    Ogre::TexturePtr texture;
    int version = 0; // Texture::Version at the time of the last upload
    ~GpuTexture() override { Release(); }
    void Release() override {
        // A texture can outlive the stage. OGRE's manager is gone then, and only the pointer is
        // left to clear.
        if (stage) DestroyTexture(texture);
        texture.reset();
    }
};

// Lets OGRE read or write the pixels without a copy.
Ogre::PixelBox ToPixelBox(const Texture::Pixels& pixels) {
    // OGRE's box takes a pointer that isn't const. Uploads only read through it, but CopyPixels
    // has OGRE write to it. The box is valid only as long as the pixels exist and aren't resized.
    return {uint32_t(pixels.width), uint32_t(pixels.height), 1, Ogre::PF_BYTE_RGBA, const_cast<uint32_t*>(pixels.rgba.data())};
}

Ogre::TexturePtr CreateGpuTexture(const Texture& source) {
    // Render targets get their content by drawing, so no pixels are uploaded for them.
    if (source.IsRenderTarget()) return CreateTargetTexture(source.Width(), source.Height());
    const int mipmapCount = source.HasMipmaps() ? Ogre::MIP_DEFAULT : 0;
    // Only the full-size image is uploaded below. TU_AUTOMIPMAP makes the smaller levels from it.
    const int usage = source.HasMipmaps() ? Ogre::TU_STATIC_WRITE_ONLY | Ogre::TU_AUTOMIPMAP : Ogre::TU_STATIC_WRITE_ONLY;
    Ogre::TexturePtr texture = Ogre::TextureManager::getSingleton().createManual(
        UniqueName("texture"), resourceGroup, Ogre::TEX_TYPE_2D, unsigned(source.Width()), unsigned(source.Height()), mipmapCount, Ogre::PF_BYTE_RGBA, usage);
    texture->getBuffer()->blitFromMemory(ToPixelBox(source.Image()));
    return texture;
}

void UploadRows(const Texture& source, const ChangedRows& rows, Ogre::Texture& target) {
    // The bottom row is excluded: top 10 and bottom 13 upload the rows 10, 11 and 12. The same box
    // selects the source and the target area, so the rows keep their place.
    const Ogre::Box area(0, uint32_t(rows.top), uint32_t(source.Width()), uint32_t(rows.bottom));
    target.getBuffer()->blitFromMemory(ToPixelBox(source.Image()).getSubVolume(area), area);
}

const Texture& WhiteTexture() {
    static const std::shared_ptr<const Texture> white = Texture::FromPixels({1, 1, {0xFFFFFFFFu}}, false);
    return *white;
}

} // namespace

Ogre::TexturePtr GetGpuTexture(const Texture* texture) {
    const Texture& source = texture ? *texture : WhiteTexture();
    if (!source.gpuResource) source.gpuResource = std::make_unique<GpuTexture>();
    // The cast relies on gpuResource of a Texture holding nothing but a GpuTexture.
    auto& gpuTexture = static_cast<GpuTexture&>(*source.gpuResource);
    // After Release, the pointer is null and the whole image is uploaded again, whatever the
    // version says.
    if (!gpuTexture.texture) gpuTexture.texture = CreateGpuTexture(source);
    else if (gpuTexture.version != source.Version()) UploadRows(source, gpuTexture, *gpuTexture.texture);
    gpuTexture.version = source.Version();
    // Has to follow the upload, because UploadRows reads these rows.
    gpuTexture.Clear();
    return gpuTexture.texture;
}

static Texture::Pixels CopyPixels(Ogre::RenderTarget& target) {
    Texture::Pixels pixels{int(target.getWidth()), int(target.getHeight()), {}};
    // Makes room before OGRE writes through the box, which points straight into this vector. The
    // factors are converted first, so that the product isn't limited to the range of int.
    pixels.rgba.resize(size_t(pixels.width) * size_t(pixels.height));
    target.copyContentsToMemory(Ogre::Box(0, 0, target.getWidth(), target.getHeight()), ToPixelBox(pixels), Ogre::RenderTarget::FB_AUTO);
    return pixels;
}

std::shared_ptr<Texture> ReadPixels(Ogre::RenderTarget& target) { return Texture::FromPixels(CopyPixels(target)); }

std::shared_ptr<Texture> ReadOpaquePixels(Ogre::RenderTarget& target) {
    Texture::Pixels pixels = CopyPixels(target);
    // Alpha is the highest byte: 0x00336699 becomes 0xFF336699. The target's alpha may hold how
    // much a pixel glows instead of its opacity.
    for (uint32_t& pixel : pixels.rgba) pixel |= 0xFF000000u;
    return Texture::FromPixels(std::move(pixels));
}

} // namespace engine::ogre
