/*
 * Turns the drawn scene into the final picture with optional blur, bloom, vignette and colour
 * grading. Each Pass owns a full-screen quad in the shared flat scene, and a visibility flag picks
 * the one quad that a target shows. GetSceneTarget comes first, as it creates the textures and
 * returns the one to draw the scene into. Apply then runs the blur and bloom passes at once, but
 * only sets up the last pass. LastPassFlag tells which quad the viewport for the final picture has
 * to show.
 */
#include "engine/render/ogre/PostEffects.h"

#include "engine/render/ogre/Drawable.h"

namespace engine::ogre {

// ---- shaders ----

namespace {

// The uv is handed on unchanged, so the fragment shaders see (0, 0) at the upper left corner of
// the quad.
const char* const quadVertexShader = R"(
uniform mat4 worldViewProj;
in vec4 vertex; in vec2 uv0;
out vec2 uv;
void main() {
    gl_Position = worldViewProj * vertex;
    uv = uv0;
}
)";

// The alpha of the scene's image stores how much each pixel glows. Very bright pixels also glow a little.
const char* const brightShader = R"(
uniform sampler2D image;
uniform vec4 texel; // size of a pixel: width, height
in vec2 uv;
out vec4 pixel;
vec3 GlowAt(vec2 position) {
    vec4 colour = texture(image, position);
    float brightness = max(max(colour.r, colour.g), colour.b);
    return colour.rgb * max(colour.a, clamp((brightness - 0.93) * 6.0, 0.0, 0.5));
}
void main() {
    pixel = vec4((GlowAt(uv - texel.xy) + GlowAt(uv + texel.xy) + GlowAt(uv + vec2(texel.x, -texel.y)) + GlowAt(uv + vec2(-texel.x, texel.y))) * 0.25, 1.0);
}
)";

// The weights add up to 1 (0.196 + 2 * 0.297 + 2 * 0.105), so the blur keeps the brightness.
// Offsets of 1.41 and 3.29 lie between pixels: with linear filtering, each such sample mixes two
// of them, and five samples cover nine pixels.
const char* const bloomBlurShader = R"(
uniform sampler2D image;
uniform vec4 texel; // step to the next pixel along the axis of the blur
in vec2 uv;
out vec4 pixel;
void main() {
    vec3 sum = texture(image, uv).rgb * 0.196;
    sum += (texture(image, uv + texel.xy * 1.41).rgb + texture(image, uv - texel.xy * 1.41).rgb) * 0.297;
    sum += (texture(image, uv + texel.xy * 3.29).rgb + texture(image, uv - texel.xy * 3.29).rgb) * 0.105;
    pixel = vec4(sum, 1.0);
}
)";

// Both kinds of ImageBlur work along one axis at a time.
const char* const boxBlurShader = R"(
uniform sampler2D image;
uniform vec4 texel; // step to the next pixel along the axis of the blur
uniform float _Radius; // pixels
in vec2 uv;
out vec4 pixel;
void main() {
    vec4 sum = vec4(0.0);
    for (int i = -5; i <= 5; ++i) sum += texture(image, uv + texel.xy * (_Radius * float(i) / 5.0));
    pixel = sum / 11.0;
}
)";

// Takes 13 samples that are 0.7 radii apart, so it reaches 4.2 radii to each side: 8.4 pixels for
// a radius of 2. The outermost weight is exp(-36 / 14), about 0.08. Dividing by the sum of the
// weights keeps the brightness.
const char* const gaussBlurShader = R"(
uniform sampler2D image;
uniform vec4 texel; // size of a pixel: width, height
uniform vec4 _offsets; // radius in pixels along the axis of the blur
in vec2 uv;
out vec4 pixel;
void main() {
    vec4 sum = vec4(0.0);
    float weightSum = 0.0;
    for (int i = -6; i <= 6; ++i) {
        float weight = exp(float(-i * i) / 14.0);
        sum += texture(image, uv + texel.xy * _offsets.xy * (float(i) * 0.7)) * weight;
        weightSum += weight;
    }
    pixel = sum / weightSum;
}
)";

// The area is given with y upwards while uv.y runs downwards: uv.y = 0.25 becomes 0.75, in the
// upper half. The comparisons are strict, so an area whose edges coincide leaves nothing sharp.
const char* const keepSharpAreaShader = R"(
uniform sampler2D image, blurredImage;
uniform float _IgnoreX1, _IgnoreX2, _IgnoreY1, _IgnoreY2; // edges of the area that stays sharp
in vec2 uv;
out vec4 pixel;
void main() {
    vec2 position = vec2(uv.x, 1.0 - uv.y); // (0, 0) is the lower left corner
    bool isSharp = position.x > _IgnoreX1 && position.x < _IgnoreX2 && position.y > _IgnoreY1 && position.y < _IgnoreY2;
    pixel = isSharp ? texture(image, uv) : texture(blurredImage, uv);
}
)";

// Functions that both final passes use.
const std::string colourFunctions = R"(
uniform vec4 lookShadows, lookLights; // colours of the ColourLook; alpha: its contribution, and the share of the original colours that remains
vec3 ApplyColourLook(vec3 colour) {
    if (lookShadows.a <= 0.0) return colour;
    float brightness = clamp(dot(colour, vec3(0.3, 0.59, 0.11)), 0.0, 1.0);
    return mix(colour, mix(mix(lookShadows.rgb, lookLights.rgb, brightness), colour, lookLights.a), lookShadows.a);
}
// Adds contrast and saturation, then the colour look.
vec3 GradeColour(vec3 colour, float vividness) {
    vec3 contrasted = colour * (1.0 + colour * (0.42 - 0.42 * colour));
    return ApplyColourLook(mix(colour, mix(vec3(dot(contrasted, vec3(0.3, 0.59, 0.11))), contrasted, 1.1), vividness));
}
)";

// Each pixel of the window shows one pixel of the scene. Where the brightness changes, the pixel is mixed with its diagonal neighbours to smooth
// the edge.
const std::string finalShader = colourFunctions + R"(
uniform sampler2D image, bloomImage;
uniform vec4 texel; // size of a pixel: width, height; size of the image in pixels: width, height
uniform vec4 strength; // bloom, vignette, rush, vividness
in vec2 uv;
out vec4 pixel;
void main() {
    ivec2 position = clamp(ivec2(uv * texel.zw), ivec2(1), ivec2(texel.zw) - 2);
    vec3 upperLeft = texelFetch(image, position + ivec2(-1, -1), 0).rgb, upperRight = texelFetch(image, position + ivec2(1, -1), 0).rgb;
    vec3 lowerLeft = texelFetch(image, position + ivec2(-1, 1), 0).rgb, lowerRight = texelFetch(image, position + ivec2(1, 1), 0).rgb;
    // Green is close enough to the brightness.
    vec2 contrast = vec2(lowerLeft.g + lowerRight.g - upperLeft.g - upperRight.g, upperLeft.g + lowerLeft.g - upperRight.g - lowerRight.g);
    float smoothing = clamp((abs(contrast.x) + abs(contrast.y)) * 2.0 - 0.2, 0.0, 0.5);
    vec3 colour = mix(texelFetch(image, position, 0).rgb, (upperLeft + upperRight + lowerLeft + lowerRight) * 0.25, smoothing);
    colour += texture(bloomImage, uv).rgb * strength.x;
    vec2 fromCentre = uv - 0.5;
    float vignette = dot(fromCentre, fromCentre) * 2.0;
    pixel = vec4(GradeColour(colour, strength.w) * (1.0 - strength.y * vignette * vignette), 1.0);
}
)";

// For a scene with another size than the window, and for blurring the edges outwards (rush). Takes four samples around each position. At an edge
// of an object, the samples lie along that edge, which smooths it.
const std::string scaledFinalShader = colourFunctions + R"(
uniform sampler2D image, bloomImage;
uniform vec4 texel; // size of a pixel: width, height; size of the image in pixels: width, height
uniform vec4 strength; // bloom, vignette, rush, vividness
in vec2 uv;
out vec4 pixel;
float BrightnessAt(ivec2 position) { return texelFetch(image, position, 0).g; } // green is close enough, and faster
void main() {
    ivec2 position = clamp(ivec2(uv * texel.zw), ivec2(1), ivec2(texel.zw) - 2);
    float upperLeft = BrightnessAt(position + ivec2(-1, -1)), upperRight = BrightnessAt(position + ivec2(1, -1));
    float lowerLeft = BrightnessAt(position + ivec2(-1, 1)), lowerRight = BrightnessAt(position + ivec2(1, 1));
    vec2 alongEdge = vec2(lowerLeft + lowerRight - upperLeft - upperRight, upperLeft + lowerLeft - upperRight - lowerRight);
    float contrast = abs(alongEdge.x) + abs(alongEdge.y);
    alongEdge *= contrast > 0.12 ? 1.0 / (min(abs(alongEdge.x), abs(alongEdge.y)) + 0.03 * contrast) : 0.0;
    alongEdge = clamp(alongEdge, -6.0, 6.0) * texel.xy * 0.2;
    vec2 fromCentre = uv - 0.5;
    float vignette = dot(fromCentre, fromCentre) * 2.0;
    vec2 outwards = fromCentre * (vignette * strength.z * 0.5); // distance between two samples
    // Neighbouring pixels shift their samples differently. Otherwise, four copies of each text and edge would be visible.
    float shift = float((position.x & 1) * 2 + ((position.x + position.y) & 1)) * 0.25 - 0.375;
    vec2 middle = uv + outwards * shift;
    vec3 colour = (texture(image, middle + alongEdge + outwards * 0.5).rgb + texture(image, middle - alongEdge + outwards * 1.5).rgb +
                   texture(image, middle + alongEdge - outwards * 1.5).rgb + texture(image, middle - alongEdge - outwards * 0.5).rgb) * 0.25 +
                  texture(bloomImage, uv).rgb * strength.x;
    pixel = vec4(GradeColour(colour, strength.w) * (1.0 - strength.y * vignette * vignette), 1.0);
}
)";

} // namespace

// ---- passes ----

Ogre::Camera& GetFlatCamera() {
    // Made at the first call and found by its name afterwards, so the viewports of all targets
    // share one camera.
    const char* const name = "flat";
    if (stage->flatScene->hasCamera(name)) return *stage->flatScene->getCamera(name);
    Ogre::Camera* camera = stage->flatScene->createCamera(name);
    stage->flatScene->getRootSceneNode()->createChildSceneNode()->attachObject(camera);
    return *camera;
}

// The corners are at -1 and 1, the edges of the picture in clip space. They run counterclockwise
// from the upper left, which is the front side by Ogre's default.
static std::shared_ptr<GpuMesh> CreateFullScreenQuad() {
    const MeshData::Vertex corners[] = {{{-1, 1, 0}, {}, {0, 0}}, {{-1, -1, 0}, {}, {0, 1}}, {{1, -1, 0}, {}, {1, 1}}, {{1, 1, 0}, {}, {1, 0}}};
    const uint32_t indices[] = {0, 1, 2, 0, 2, 3};
    const auto quad = std::make_shared<GpuMesh>(GpuMesh::VertexLayout::Mesh, GpuMesh::Usage::Static);
    quad->Write(corners, indices);
    return quad;
}

// Draws a full-screen quad with its own shader.
class PostEffects::Pass {
public:
    // `number` is the bit for the pass's visibility flag, from 0 to 7.
    Pass(int number, const char* name, const std::string& fragmentShader, const std::vector<std::string>& samplers)
        : flag(1u << number), material(CreateMaterial(name, quadVertexShader, fragmentShader, samplers)) {
        // The quad has to cover the whole target, whatever its depth buffer holds.
        OgrePass().setDepthCheckEnabled(false);
        Surface surface;
        surface.material = material;
        surface.queue = Ogre::RENDER_QUEUE_BACKGROUND;
        // Must match the number of indices that CreateFullScreenQuad writes.
        constexpr size_t indexCount = 6;
        quad.AddPart(0, indexCount, surface).IgnoreCamera();
        // Keeps Ogre from culling the quad, whose corners say nothing about a place in the flat
        // scene.
        quad.SetInfiniteBounds();
        quad.setVisibilityFlags(flag);
    }

    // Has to differ between passes, as all their quads are in the same scene and a viewport draws
    // each quad whose flag is in its mask.
    const uint32_t flag; // visibility flag in the flat scene

    // Values set here stay until they are set again. CreateTargets relies on this: it sets the
    // bloom sizes once, not for each picture.
    Ogre::GpuProgramParameters& Parameters() { return *OgrePass().getFragmentProgramParameters(); }
    void SetVector(const char* name, float x, float y) { Parameters().setNamedConstant(name, Ogre::Vector4(x, y, 0, 0)); }
    void SetFloat(const char* name, float value) { Parameters().setNamedConstant(name, value); }
    // The unit is the position in the list of samplers given to the constructor: 0 is image, 1 is
    // bloomImage or blurredImage.
    void SetTexture(int unit, const Ogre::TexturePtr& texture) { OgrePass().getTextureUnitState(unsigned(unit))->setTexture(texture); }

    // Draws at once, so the textures and parameters must be set before the call and may be changed
    // right after it. BlurAlong uses one pass several times in this way. The target must not be a
    // texture that the pass reads, since the result would be undefined.
    void DrawInto(const Ogre::TexturePtr& texture) {
        Ogre::RenderTarget* target = texture->getBuffer()->getRenderTarget();
        // Each new texture starts without a viewport, also after a change of size.
        if (target->getNumViewports() == 0) {
            Ogre::Viewport* viewport = target->addViewport(&GetFlatCamera());
            // Clearing would be wasted work, as the quad covers each pixel.
            viewport->setClearEveryFrame(false);
            viewport->setOverlaysEnabled(false);
            viewport->setShadowsEnabled(false);
        }
        // Set at each draw because passes share targets: the bright pass and the vertical blur
        // both write to bloom, for example.
        target->getViewport(0)->setVisibilityMask(flag);
        target->update();
    }

private:
    Ogre::Pass& OgrePass() { return FirstPass(material); }
    Ogre::MaterialPtr material;
    // Made as the Pass is constructed, so the stage and its flat scene must exist by then.
    Drawable quad{CreateFullScreenQuad(), *stage->flatScene};
};

// The numbers 0 to 7 are each used once, which fills the range that a pass may have. The bloom
// blur has a pass for each direction, so that each can keep its own source and step.
PostEffects::PostEffects() {
    brightPass = std::make_unique<Pass>(0, "bright parts", brightShader, std::vector<std::string>{"image"});
    bloomHorizontalPass = std::make_unique<Pass>(1, "blur", bloomBlurShader, std::vector<std::string>{"image"});
    bloomVerticalPass = std::make_unique<Pass>(2, "blur", bloomBlurShader, std::vector<std::string>{"image"});
    finalPass = std::make_unique<Pass>(3, "final picture", finalShader, std::vector<std::string>{"image", "bloomImage"});
    scaledFinalPass = std::make_unique<Pass>(7, "scaled final picture", scaledFinalShader, std::vector<std::string>{"image", "bloomImage"});
    boxBlurPass = std::make_unique<Pass>(4, "box blur", boxBlurShader, std::vector<std::string>{"image"});
    gaussBlurPass = std::make_unique<Pass>(5, "gauss blur", gaussBlurShader, std::vector<std::string>{"image"});
    keepSharpAreaPass = std::make_unique<Pass>(6, "sharp area", keepSharpAreaShader, std::vector<std::string>{"image", "blurredImage"});
}

PostEffects::~PostEffects() { DestroyTargets(); }

// ---- targets ----

void PostEffects::DestroyTargets() {
    // CreateTargets comes here even before the first targets exist, so these pointers may be
    // empty. They also have to be empty afterwards, because scene and reducedScene are tested to
    // see whether there are targets.
    for (Ogre::TexturePtr* texture : {&scene, &bloom, &bloomTemporary}) DestroyTexture(*texture);
    DestroyBlurTargets();
}

// Separate from the other targets because Apply frees these as soon as the camera has no blur.
void PostEffects::DestroyBlurTargets() {
    for (Ogre::TexturePtr* texture : {&reducedScene, &reducedTemporary, &blurredScene}) DestroyTexture(*texture);
}

// Creates the targets again if their size has changed.
void PostEffects::UpdateBlurTargets(int downSample) {
    const int width = int(scene->getWidth()), height = int(scene->getHeight());
    // Each step of downSample halves the size: 1920 x 1080 with 2 gives 480 x 270. A tiny scene
    // still gets at least one pixel.
    const int reducedWidth = std::max(width >> downSample, 1), reducedHeight = std::max(height >> downSample, 1);
    // Checking the reduced size is enough. Scenes 1920 and 1921 pixels wide both give 480 for a
    // downSample of 2, but CreateTargets has then already destroyed the old blur targets along
    // with the scene.
    const bool hasRightSize = reducedScene && int(reducedScene->getWidth()) == reducedWidth && int(reducedScene->getHeight()) == reducedHeight;
    if (hasRightSize) return;
    DestroyBlurTargets();
    reducedScene = CreateTargetTexture(reducedWidth, reducedHeight);
    reducedTemporary = CreateTargetTexture(reducedWidth, reducedHeight);
    // As large as the scene, since it takes the scene's place in the passes that follow.
    blurredScene = CreateTargetTexture(width, height);
}

// Connects the textures whose role stays the same from picture to picture. The image of the bright
// pass and of the last pass is chosen by Apply, as it may be the blurred one.
void PostEffects::CreateTargets(int width, int height) {
    DestroyTargets();
    // A quarter of the size makes the blur cheap and wide: one pixel here is four pixels of the
    // scene each way.
    const int bloomWidth = std::max(width / 4, 1), bloomHeight = std::max(height / 4, 1);
    scene = CreateTargetTexture(width, height, samplesPerPixel);
    bloom = CreateTargetTexture(bloomWidth, bloomHeight);
    bloomTemporary = CreateTargetTexture(bloomWidth, bloomHeight);

    brightPass->SetTexture(0, scene);
    // The pixel size of the scene, not of the bloom target. With linear filtering, the four
    // diagonal samples then cover the 4 x 4 scene pixels that become one bloom pixel.
    brightPass->SetVector("texel", 1.0f / float(width), 1.0f / float(height));
    // The two blur passes go from bloom to bloomTemporary and back, so the finished glow is in
    // bloom, where the final passes read it.
    bloomHorizontalPass->SetTexture(0, bloom);
    bloomHorizontalPass->SetVector("texel", 1.0f / float(bloomWidth), 0);
    bloomVerticalPass->SetTexture(0, bloomTemporary);
    bloomVerticalPass->SetVector("texel", 0, 1.0f / float(bloomHeight));
    for (Pass* pass : {finalPass.get(), scaledFinalPass.get()}) {
        pass->SetTexture(1, bloom);
        // The last two numbers are the size in pixels, which the shaders need to turn uv into a
        // position for texelFetch.
        pass->Parameters().setNamedConstant("texel", Ogre::Vector4(1.0f / float(width), 1.0f / float(height), float(width), float(height)));
    }
}

// The reference is valid until the targets are created again, so ask for it anew for each picture
// instead of keeping it.
Ogre::RenderTexture& PostEffects::GetSceneTarget(int width, int height) {
    if (!scene || int(scene->getWidth()) != width || int(scene->getHeight()) != height) CreateTargets(width, height);
    return *scene->getBuffer()->getRenderTarget();
}

void PostEffects::SetSamplesPerPixel(int count) {
    if (samplesPerPixel == count) return;
    samplesPerPixel = count;
    // Before the first scene target exists, the count is just stored and CreateTargets uses it
    // later. Afterwards, the new scene texture is empty until the scene is drawn again.
    if (scene) CreateTargets(int(scene->getWidth()), int(scene->getHeight()));
}

// ---- drawing ----

void PostEffects::BlurAlong(Vector2 axis, const ImageBlur& blur, const Ogre::TexturePtr& source, const Ogre::TexturePtr& target) {
    // The axis is (1, 0) or (0, 1), and the radius counts pixels of the source. The two shaders
    // take the axis in different places: the Gauss blur in its offsets, the box blur in its texel.
    // For a radius of 3, Gauss samples are 2.1 pixels apart and box samples 0.6.
    const float texelWidth = 1.0f / float(source->getWidth()), texelHeight = 1.0f / float(source->getHeight());
    const bool isGauss = blur.kernel == ImageBlur::Kernel::Gauss;
    Pass& pass = isGauss ? *gaussBlurPass : *boxBlurPass;
    if (isGauss) {
        pass.SetVector("texel", texelWidth, texelHeight);
        pass.SetVector("_offsets", axis.x * blur.radius, axis.y * blur.radius);
    } else {
        pass.SetVector("texel", axis.x * texelWidth, axis.y * texelHeight);
        pass.SetFloat("_Radius", blur.radius);
    }
    pass.SetTexture(0, source);
    pass.DrawInto(target);
}

void PostEffects::Blur(const ImageBlur& blur) {
    // Has to come first, as it creates the targets that the passes below draw into.
    UpdateBlurTargets(blur.downSample);

    // With a radius of 0, the box blur just copies the image.
    boxBlurPass->SetFloat("_Radius", 0);
    // All eleven samples fall on the same position, so it doesn't matter which texel an earlier
    // blur has left in the pass.
    boxBlurPass->SetTexture(0, scene);
    boxBlurPass->DrawInto(reducedScene);
    // Each round ends in reducedScene, where the next one starts; with 0 iterations, the image is
    // just reduced. As the radius counts reduced pixels, 3 with a downSample of 2 is as wide as 12
    // pixels of the scene.
    for (int i = 0; i < blur.iterations; ++i) {
        BlurAlong({0, 1}, blur, reducedScene, reducedTemporary);
        BlurAlong({1, 0}, blur, reducedTemporary, reducedScene);
    }

    keepSharpAreaPass->SetFloat("_IgnoreX1", blur.sharpFrom.x);
    keepSharpAreaPass->SetFloat("_IgnoreX2", blur.sharpTo.x);
    keepSharpAreaPass->SetFloat("_IgnoreY1", blur.sharpFrom.y);
    keepSharpAreaPass->SetFloat("_IgnoreY2", blur.sharpTo.y);
    keepSharpAreaPass->SetTexture(0, scene);
    keepSharpAreaPass->SetTexture(1, reducedScene);
    // Needs a third target, because the pass reads both the sharp scene and the reduced one.
    keepSharpAreaPass->DrawInto(blurredScene);
}

// Needs the scene drawn into the target from GetSceneTarget. Must run again whenever the camera's
// effects or the look change, as the last pass keeps the parameters set here.
void PostEffects::Apply(const Camera& camera, const ColourLook& look) {
    if (camera.blur) Blur(*camera.blur);
    else DestroyBlurTargets();
    // Bloom and the last pass both start from this image. The blur shaders also blur the alpha, so
    // the glow is still found in the blurred image.
    const Ogre::TexturePtr& image = camera.blur ? blurredScene : scene;

    brightPass->SetTexture(0, image);
    // Without bloom, the texture keeps its old content, but the last pass multiplies it by a
    // strength of 0.
    if (camera.bloom > 0) {
        brightPass->DrawInto(bloom);
        bloomHorizontalPass->DrawInto(bloomTemporary);
        bloomVerticalPass->DrawInto(bloom);
    }

    const bool hasWindowSize = scene->getWidth() == stage->window->getWidth() && scene->getHeight() == stage->window->getHeight();
    // The plain final shader copies pixel for pixel, so it fits only a scene of the window's size,
    // and it leaves out the rush.
    usesScaledFinalPass = camera.rush > 0 || !hasWindowSize;
    Pass& lastPass = usesScaledFinalPass ? *scaledFinalPass : *finalPass;
    lastPass.SetTexture(0, image);
    Ogre::GpuProgramParameters& parameters = lastPass.Parameters();
    // The order must match strength in the shaders. A rush of 1 becomes 0.05, which puts the
    // samples in a corner of the picture 0.0125 of its width apart, or 24 pixels of 1920.
    parameters.setNamedConstant("strength", Ogre::Vector4(camera.bloom, camera.vignette, camera.rush * 0.05f, camera.vividness));
    // The fourth number is the contribution; at 0, ApplyColourLook returns the colour unchanged.
    parameters.setNamedConstant("lookShadows", Ogre::Vector4(look.shadows.r, look.shadows.g, look.shadows.b, look.contribution));
    parameters.setNamedConstant("lookLights", Ogre::Vector4(look.lights.r, look.lights.g, look.lights.b, look.keepsColours));
}

// Follows the choice made by the latest Apply, so ask after it. The viewport that shows the
// picture needs this as its visibility mask.
uint32_t PostEffects::LastPassFlag() const { return usesScaledFinalPass ? scaledFinalPass->flag : finalPass->flag; }

} // namespace engine::ogre
