/*
 * Turns the scene's texture into the window's picture by drawing rectangles in the flat scene,
 * each with its own shader and visibility bit. ScenePicture must come first, as it makes the
 * targets that Run reads. Run blurs the scene if the camera asks for it, gathers the glow at a
 * quarter of the size, then sets the inputs and constants of one of two last passes. That last
 * pass isn't drawn here: WindowFlag names the bit with which the window's viewport shows it.
 * Targets are shared between passes, so the order of the draws matters.
 */
#include "engine/render/ogre/Effects.h"

#include "engine/render/ogre/Shape.h"

namespace engine::ogre {

namespace {

const char* const quadVertex = R"(
uniform mat4 worldViewProj;
in vec4 vertex; in vec2 uv0;
out vec2 uv;
void main() {
    gl_Position = worldViewProj * vertex;
    uv = uv0;
}
)";

// The picture's alpha says what glows; very bright spots add to it.
const char* const brightPixel = R"(
uniform sampler2D picture;
uniform vec4 texel;
in vec2 uv;
out vec4 pixel;
vec3 Glow(vec2 place) {
    vec4 c = texture(picture, place);
    float peak = max(max(c.r, c.g), c.b);
    return c.rgb * max(c.a, clamp((peak - 0.93) * 6.0, 0.0, 0.5));
}
void main() {
    pixel = vec4((Glow(uv - texel.xy) + Glow(uv + texel.xy) + Glow(uv + vec2(texel.x, -texel.y)) + Glow(uv + vec2(-texel.x, texel.y))) * 0.25, 1.0);
}
)";

// The weights add up to one, 0.196 + 2 * 0.297 + 2 * 0.105, so repeated use neither brightens nor
// darkens. One part of texel is zero, which makes this a blur along a single axis. The offsets lie
// between texels, so with linear filtering five reads cover nine texels.
const char* const blurPixel = R"(
uniform sampler2D picture;
uniform vec4 texel;
in vec2 uv;
out vec4 pixel;
void main() {
    vec3 sum = texture(picture, uv).rgb * 0.196;
    sum += (texture(picture, uv + texel.xy * 1.41).rgb + texture(picture, uv - texel.xy * 1.41).rgb) * 0.297;
    sum += (texture(picture, uv + texel.xy * 3.29).rgb + texture(picture, uv - texel.xy * 3.29).rgb) * 0.105;
    pixel = vec4(sum, 1.0);
}
)";

// Both kernels go along one axis at a time, with samples close enough to leave no stripes.
const char* const boxPixel = R"(
uniform sampler2D picture;
uniform vec4 texel; // of the axis
uniform float _Radius;
in vec2 uv;
out vec4 pixel;
void main() {
    vec4 sum = vec4(0.0);
    for (int i = -5; i <= 5; ++i) sum += texture(picture, uv + texel.xy * (_Radius * float(i) / 5.0));
    pixel = sum / 11.0;
}
)";

// The samples reach 6 * 0.7 = 4.2 times the offset to each side, where the weight has fallen to
// exp(-36 / 14), about 0.08. Dividing by the summed weights keeps the brightness, so the weights
// needn't be normalised beforehand.
const char* const gaussPixel = R"(
uniform sampler2D picture;
uniform vec4 texel;
uniform vec4 _offsets; // the axis, times the radius in texels
in vec2 uv;
out vec4 pixel;
void main() {
    vec4 sum = vec4(0.0);
    float weights = 0.0;
    for (int i = -6; i <= 6; ++i) {
        float weight = exp(float(-i * i) / 14.0);
        sum += texture(picture, uv + texel.xy * _offsets.xy * (float(i) * 0.7)) * weight;
        weights += weight;
    }
    pixel = sum / weights;
}
)";

// The sharp area is given with y counted from the other end than uv.y, hence the flip: a uv.y of
// 0.25 is compared as 0.75. The comparisons are strict, so an area whose two corners coincide
// leaves the whole picture soft.
const char* const besideSharpPixel = R"(
uniform sampler2D picture, soft;
uniform float _IgnoreX1, _IgnoreX2, _IgnoreY1, _IgnoreY2;
in vec2 uv;
out vec4 pixel;
void main() {
    vec2 place = vec2(uv.x, 1.0 - uv.y);
    bool isSharp = place.x > _IgnoreX1 && place.x < _IgnoreX2 && place.y > _IgnoreY1 && place.y < _IgnoreY2;
    pixel = isSharp ? texture(picture, uv) : texture(soft, uv);
}
)";

// Both last shaders begin with this text, so Run can set the same constants on either. It has to
// stand above them, because strings at file level are built from top to bottom. The contrast curve
// keeps black and white in place and lifts the middle: 0.5 becomes 0.5 * (1 + 0.5 * 0.21) =
// 0.5525. The mix by 1.1 goes a tenth past the contrasted colour, away from its grey, and a share
// of 0 skips both changes.
const std::string colours = R"(
uniform vec4 lookShadows, lookLights; // the colours; contribution, and how much of the own colours stays
vec3 WithLook(vec3 c) {
    if (lookShadows.a <= 0.0) return c;
    float bright = clamp(dot(c, vec3(0.3, 0.59, 0.11)), 0.0, 1.0);
    return mix(c, mix(mix(lookShadows.rgb, lookLights.rgb, bright), c, lookLights.a), lookShadows.a);
}
// A little more contrast and colour, as film has it.
vec3 Grade(vec3 c, float share) {
    vec3 contrasted = c * (1.0 + c * (0.42 - 0.42 * c));
    return WithLook(mix(c, mix(vec3(dot(contrasted, vec3(0.3, 0.59, 0.11))), contrasted, 1.1), share));
}
)";

// Shows pixel on pixel. Where the corners around one differ in brightness, it takes some of their colour, which smooths
// edges at the price of the plain picture.
const std::string finalPixel = colours + R"(
uniform sampler2D picture, glow;
uniform vec4 texel; // width, height, and the picture's size
uniform vec4 strength; // bloom, vignette, rush, vividness
in vec2 uv;
out vec4 pixel;
void main() {
    ivec2 place = clamp(ivec2(uv * texel.zw), ivec2(1), ivec2(texel.zw) - 2);
    vec3 upperLeft = texelFetch(picture, place + ivec2(-1, -1), 0).rgb, upperRight = texelFetch(picture, place + ivec2(1, -1), 0).rgb;
    vec3 lowerLeft = texelFetch(picture, place + ivec2(-1, 1), 0).rgb, lowerRight = texelFetch(picture, place + ivec2(1, 1), 0).rgb;
    vec2 run = vec2(lowerLeft.g + lowerRight.g - upperLeft.g - upperRight.g, upperLeft.g + lowerLeft.g - upperRight.g - lowerRight.g);
    float share = clamp((abs(run.x) + abs(run.y)) * 2.0 - 0.2, 0.0, 0.5);
    vec3 c = mix(texelFetch(picture, place, 0).rgb, (upperLeft + upperRight + lowerLeft + lowerRight) * 0.25, share);
    c += texture(glow, uv).rgb * strength.x;
    vec2 off = uv - 0.5;
    float edge = dot(off, off) * 2.0;
    pixel = vec4(Grade(c, strength.w) * (1.0 - strength.y * edge * edge), 1.0);
}
)";

// The same between pixels, for a picture of another size, or one whose rim rushes outwards: it is smoothed along edges.
const std::string stretchedPixel = colours + R"(
uniform sampler2D picture, glow;
uniform vec4 texel;
uniform vec4 strength; // bloom, vignette, rush, vividness
in vec2 uv;
out vec4 pixel;
float BrightnessAt(ivec2 place) { return texelFetch(picture, place, 0).g; } // nearly, and at a third of the cost
void main() {
    ivec2 place = clamp(ivec2(uv * texel.zw), ivec2(1), ivec2(texel.zw) - 2);
    float upperLeft = BrightnessAt(place + ivec2(-1, -1)), upperRight = BrightnessAt(place + ivec2(1, -1));
    float lowerLeft = BrightnessAt(place + ivec2(-1, 1)), lowerRight = BrightnessAt(place + ivec2(1, 1));
    vec2 run = vec2(lowerLeft + lowerRight - upperLeft - upperRight, upperLeft + lowerLeft - upperRight - lowerRight);
    float contrast = abs(run.x) + abs(run.y);
    run *= contrast > 0.12 ? 1.0 / (min(abs(run.x), abs(run.y)) + 0.03 * contrast) : 0.0;
    run = clamp(run, -6.0, 6.0) * texel.xy * 0.2;
    vec2 off = uv - 0.5;
    float edge = dot(off, off) * 2.0;
    vec2 rush = off * (edge * strength.z);
    vec3 c = (texture(picture, uv + run + rush * 0.4).rgb + texture(picture, uv - run + rush * 0.8).rgb +
              texture(picture, uv + run - rush * 0.8).rgb + texture(picture, uv - run - rush * 0.4).rgb) * 0.25 + texture(glow, uv).rgb * strength.x;
    pixel = vec4(Grade(c, strength.w) * (1.0 - strength.y * edge * edge), 1.0);
}
)";

} // namespace

// Made on first use and found by name afterwards. The flat scene owns it, so callers must not
// destroy it or keep it longer than that scene.
Ogre::Camera& FlatCamera() {
    const char* const name = "flat";
    if (stage->flat->hasCamera(name)) return *stage->flat->getCamera(name);
    Ogre::Camera* camera = stage->flat->createCamera(name);
    stage->flat->getRootSceneNode()->createChildSceneNode()->attachObject(camera);
    return *camera;
}

// Two triangles that run counterclockwise and together cover -1 to 1 on both axes. The corners at
// y = 1 have v = 0, which the shaders' reading of uv relies on.
static std::shared_ptr<Buffers> WholePicture() {
    const MeshData::Vertex corners[] = {{{-1, 1, 0}, {}, {0, 0}}, {{-1, -1, 0}, {}, {0, 1}}, {{1, -1, 0}, {}, {1, 1}}, {{1, 1, 0}, {}, {1, 0}}};
    const uint32_t indices[] = {0, 1, 2, 0, 2, 3};
    const auto buffers = std::make_shared<Buffers>(Buffers::Layout::Mesh, false);
    buffers->Write(corners, 4, indices, 6);
    return buffers;
}

// One step of the chain: a rectangle, its material and its bit. The rectangles of all passes stay
// in the flat scene together, so the bit alone decides which one a viewport draws.
struct Effects::Pass {
    Shape quad{WholePicture(), *stage->flat};
    Ogre::MaterialPtr material;
    uint32_t flag;

    // The number must be unique among the passes and below 8, since UiFlag hands out the bits from
    // 8 upwards.
    Pass(int number, const char* name, const std::string& pixel, const std::vector<std::string>& samplers) : flag(1u << number) {
        material = MakePass(name, quadVertex, pixel, samplers);
        // The rectangle has to cover its target whatever the depth buffer holds.
        material->getTechnique(0)->getPass(0)->setDepthCheckEnabled(false);
        quad.AddPart(0, 6, {material, Ogre::RENDER_QUEUE_BACKGROUND, 100}).UseWindowPixels();
        quad.SetBoundless();
        quad.setVisibilityFlags(flag);
    }

    Ogre::Pass& Inner() { return *material->getTechnique(0)->getPass(0); }
    // Units count the samplers in the order given to the constructor: 0 is the picture, 1 the glow
    // or the soft picture.
    void SetInput(int unit, const Ogre::TexturePtr& texture) { Inner().getTextureUnitState(unsigned(unit))->setTexture(texture); }
    // Fills a vec4 whose last two parts become 0. The last passes also need the picture's size
    // there, so MakeTargets sets their texel directly.
    void Set(const char* name, float a, float b) { Inner().getFragmentProgramParameters()->setNamedConstant(name, Ogre::Vector4(a, b, 0, 0)); }
    void Set(const char* name, float value) { Inner().getFragmentProgramParameters()->setNamedConstant(name, value); }
    // Draws at once, so the result can be the input of the next pass. The viewport is made on the
    // first draw into a texture and stays with it.
    void DrawInto(const Ogre::TexturePtr& texture) {
        Ogre::RenderTarget* target = texture->getBuffer()->getRenderTarget();
        if (!target->getNumViewports()) {
            Ogre::Viewport* viewport = target->addViewport(&FlatCamera());
            // The rectangle covers every pixel, so clearing first would be wasted work.
            viewport->setClearEveryFrame(false);
            viewport->setOverlaysEnabled(false);
            viewport->setShadowsEnabled(false);
        }
        // Set before each draw because passes share targets: the small one takes the bright parts
        // and then the second half of the blur.
        target->getViewport(0)->setVisibilityMask(flag);
        target->update();
    }
};

// The passes use the bits 0 to 7, each once, which leaves 8 and up to the user interface. The blur
// exists twice because each copy keeps its own input and direction.
Effects::Effects()
    : bright(std::make_unique<Pass>(0, "bright parts", brightPixel, std::vector<std::string>{"picture"})),
      across(std::make_unique<Pass>(1, "blur", blurPixel, std::vector<std::string>{"picture"})),
      down(std::make_unique<Pass>(2, "blur", blurPixel, std::vector<std::string>{"picture"})),
      final(std::make_unique<Pass>(3, "final picture", finalPixel, std::vector<std::string>{"picture", "glow"})),
      stretched(std::make_unique<Pass>(7, "stretched picture", stretchedPixel, std::vector<std::string>{"picture", "glow"})),
      box(std::make_unique<Pass>(4, "box blur", boxPixel, std::vector<std::string>{"picture"})),
      gauss(std::make_unique<Pass>(5, "gauss blur", gaussPixel, std::vector<std::string>{"picture"})),
      besideSharp(std::make_unique<Pass>(6, "blur beside a sharp area", besideSharpPixel, std::vector<std::string>{"picture", "soft"})) {}

Effects::~Effects() { DropTargets(); }

void Effects::DropTargets() {
    for (Ogre::TexturePtr* texture : {&scene, &small, &smallOther, &soft, &softOther, &softened}) DropTexture(*texture);
}

// Run decides this anew for each picture, so ask after Run.
uint32_t Effects::WindowFlag() const { return isStretched ? stretched->flag : final->flag; }

// The glow is made at a quarter of the size, 480 x 270 for 1920 x 1080, and at least one texel
// each way, as a width of 3 would otherwise give 0. The scene alone gets edge samples.
void Effects::MakeTargets(int width, int height) {
    // The blur's targets have to go too. Blur compares just the reduced size, and widths of 1920
    // and 1921 both halve to 960, which would leave a softened picture of the old width.
    DropTargets();
    const int smallWidth = std::max(width / 4, 1), smallHeight = std::max(height / 4, 1);
    scene = MakeTarget(width, height, Ogre::PF_BYTE_RGBA, edgeSamples);
    small = MakeTarget(smallWidth, smallHeight);
    smallOther = MakeTarget(smallWidth, smallHeight);
    bright->SetInput(0, scene);
    bright->Set("texel", 1.0f / float(width), 1.0f / float(height));
    across->SetInput(0, small);
    across->Set("texel", 1.0f / float(smallWidth), 0);
    down->SetInput(0, smallOther);
    down->Set("texel", 0, 1.0f / float(smallHeight));
    // Both are prepared, because Run may switch between them from one picture to the next without
    // a change of size.
    for (Pass* pass : {final.get(), stretched.get()}) {
        pass->SetInput(1, small);
        pass->Inner().getFragmentProgramParameters()->setNamedConstant("texel",
                                                                       Ogre::Vector4(1.0f / float(width), 1.0f / float(height), float(width), float(height)));
    }
}

// The reference holds until the targets are made again, by another size here or another count in
// SetEdgeSamples, so fetch it anew for each picture.
Ogre::RenderTexture& Effects::ScenePicture(int width, int height) {
    if (!scene || int(scene->getWidth()) != width || int(scene->getHeight()) != height) MakeTargets(width, height);
    return *scene->getBuffer()->getRenderTarget();
}

void Effects::SetEdgeSamples(int count) {
    if (edgeSamples == count) return;
    edgeSamples = count;
    // Without a scene the count is just remembered, and the next ScenePicture uses it.
    if (scene) MakeTargets(int(scene->getWidth()), int(scene->getHeight()));
}

// Shrinks the scene, blurs it back and forth between two small targets, then joins it with the
// sharp area at full size. Each step of downSample halves the size: 1920 >> 2 is 480. The scene
// must exist.
void Effects::Blur(const ImageBlur& blur) {
    const int width = int(scene->getWidth()), height = int(scene->getHeight());
    const int softWidth = std::max(width >> blur.downSample, 1), softHeight = std::max(height >> blur.downSample, 1);
    if (!soft || int(soft->getWidth()) != softWidth || int(soft->getHeight()) != softHeight) {
        for (Ogre::TexturePtr* texture : {&soft, &softOther, &softened}) DropTexture(*texture);
        soft = MakeTarget(softWidth, softHeight);
        softOther = MakeTarget(softWidth, softHeight);
        softened = MakeTarget(width, height);
    }
    const float texelWidth = 1.0f / float(softWidth), texelHeight = 1.0f / float(softHeight);
    const auto draw = [](Pass& pass, const Ogre::TexturePtr& from, const Ogre::TexturePtr& into) {
        pass.SetInput(0, from);
        pass.DrawInto(into);
    };
    // With a radius of 0 all eleven samples fall on the same spot, whatever texel still holds from
    // an earlier blur.
    box->Set("_Radius", 0); // a copy
    draw(*box, scene, soft);
    box->Set("_Radius", blur.radius);
    gauss->Set("texel", texelWidth, texelHeight);
    // Each iteration takes two draws, first vertical from soft into softOther, then horizontal
    // back. The even count makes the result end in soft, and with no iterations soft holds the
    // shrunken scene.
    for (int i = 0; i < blur.iterations * 2; ++i) {
        const bool isAcross = i % 2 == 1, isGauss = blur.kernel == ImageBlur::Kernel::Gauss;
        // The kernels take their axis differently: Gauss through the offsets, with texel fixed
        // above, and the box through texel, with the radius fixed.
        if (isGauss) gauss->Set("_offsets", isAcross ? blur.radius : 0, isAcross ? 0 : blur.radius);
        else box->Set("texel", isAcross ? texelWidth : 0, isAcross ? 0 : texelHeight);
        draw(isGauss ? *gauss : *box, isAcross ? softOther : soft, isAcross ? soft : softOther);
    }
    besideSharp->SetInput(1, soft);
    besideSharp->Set("_IgnoreX1", blur.sharpFrom.x);
    besideSharp->Set("_IgnoreX2", blur.sharpTo.x);
    besideSharp->Set("_IgnoreY1", blur.sharpFrom.y);
    besideSharp->Set("_IgnoreY2", blur.sharpTo.y);
    draw(*besideSharp, scene, softened);
}

// The blur comes first, since both the glow and the last pass read its result. The inputs are set
// each time because a blur may have started or ended since the last picture.
void Effects::Run(const Camera& camera, const ColourLook& look) {
    const std::optional<ImageBlur>& blur = camera.blur;
    if (blur) {
        Blur(*blur);
    } else if (soft) {
        for (Ogre::TexturePtr* texture : {&soft, &softOther, &softened}) DropTexture(*texture);
    }
    bright->SetInput(0, blur ? softened : scene);
    // The final pass copies pixel on pixel, which works only if scene and window have the same
    // size and nothing is pulled outwards.
    isStretched = camera.rush > 0 || scene->getWidth() != stage->window->getWidth() || scene->getHeight() != stage->window->getHeight();
    Pass& last = isStretched ? *stretched : *final;
    last.SetInput(0, blur ? softened : scene);
    // Without bloom the small target keeps old content, which does no harm as the last pass
    // multiplies it by 0.
    if (camera.bloom > 0) {
        bright->DrawInto(small);
        across->DrawInto(smallOther);
        down->DrawInto(small);
    }
    const Ogre::GpuProgramParametersSharedPtr parameters = last.Inner().getFragmentProgramParameters();
    // In a corner the shader's edge is 1, so a rush of 1 shifts its outermost samples by 0.5 *
    // 0.05 * 0.8 = 0.02 of the picture on each axis.
    parameters->setNamedConstant("strength", Ogre::Vector4(camera.bloom, camera.vignette, camera.rush * 0.05f, camera.vividness));
    parameters->setNamedConstant("lookShadows", Ogre::Vector4(look.shadows.r, look.shadows.g, look.shadows.b, look.contribution));
    parameters->setNamedConstant("lookLights", Ogre::Vector4(look.lights.r, look.lights.g, look.lights.b, look.keepsColours));
}

} // namespace engine::ogre
