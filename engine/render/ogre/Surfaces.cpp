#include "engine/render/ogre/Surfaces.h"

#include "engine/math/Scalar.h"
#include "engine/render/Shaders.h"
#include "engine/render/ogre/Looks.h"
#include "engine/render/ogre/Surroundings.h"

#include <sstream>

namespace engine::ogre {

namespace {

// Flat shading needs one sum per corner, so light is worked out there; the pixel adds shadow and haze only.
const char* const surfaceVertex = R"(
uniform mat4 worldViewProj, world, shadowView;
uniform vec4 baseColour, textureArea;
uniform vec3 emission;
uniform vec3 sunDirection, sunInSky, sunLight, skyAmbient, groundAmbient, eye, horizon, sunGlow;
in vec4 vertex; in vec3 normal; in vec4 colour; in vec2 uv0;
SAME_ALL_OVER out vec3 shade;
out vec3 haze;
#if defined(SEE_THROUGH) || defined(CUT_OUT)
out float opacity;
#endif
#ifdef SHADED
SAME_ALL_OVER out vec3 sunlit;
out vec3 shadowPlace;
#endif
#ifdef LAMPS
uniform vec3 lampLight, spotLight;
uniform vec4 spotPlace, spotWay;
out vec3 lamplit;
#endif
#ifdef HAS_UV
out vec2 uv;
#endif
#ifdef MIRRORS
out vec3 worldNormal, fromEye;
#endif
#ifdef FACADE
SAME_ALL_OVER out vec3 wall, front;
out vec3 mirrored;
#endif
void main() {
    gl_Position = worldViewProj * vertex;
    vec4 place = world * vertex;
    vec3 view = place.xyz - eye;
    vec4 albedo = colour * baseColour;
    albedo.rgb *= albedo.rgb;
#if defined(SEE_THROUGH) || defined(CUT_OUT)
    opacity = albedo.a;
#endif
#ifdef FACADE
    wall = albedo.rgb;
    albedo.rgb = vec3(1.0);
#endif
    float towardsSun = max(dot(normalize(view), sunInSky), 0.0);
    towardsSun *= towardsSun;
    haze = mix(horizon, sunGlow, towardsSun * towardsSun);
#ifdef LIT
    vec3 n = normalize(mat3(world) * normal);
    shade = albedo.rgb * mix(groundAmbient, skyAmbient, n.y * 0.5 + 0.5);
    vec3 fromSun = albedo.rgb * sunLight * max(dot(n, sunDirection), 0.0);
#ifdef SHADED
    sunlit = fromSun;
    shadowPlace = (shadowView * place).xyz;
    shadowPlace.z = shadowPlace.z * 0.5 + 0.498;
#else
    shade += fromSun;
#endif
#ifdef LAMPS
    lamplit = lampLight * (1.0 - colour.a);
#ifdef MIRRORS
    lamplit += lampLight * (0.2 + 0.2 * n.y); // a car passes one lamp after the other
#endif
#ifndef GROUND
    vec3 fromSpot = place.xyz - spotPlace.xyz;
    float reached = length(fromSpot);
    fromSpot /= reached;
    reached = max(1.0 - reached * spotPlace.w, 0.0);
    float beam = clamp((dot(fromSpot, spotWay.xyz) - spotWay.w) / (1.0 - spotWay.w) * 2.0, 0.0, 1.0);
    lamplit += spotLight * (beam * reached * reached * max(0.15 - dot(n, fromSpot), 0.0));
#endif
    lamplit *= albedo.rgb;
#endif
#else
    shade = albedo.rgb;
#endif
#ifndef TEXTURED
    shade += emission;
#endif
#ifdef HAS_UV
    uv = uv0 * textureArea.zw + textureArea.xy;
#endif
#ifdef MIRRORS
    worldNormal = n;
    fromEye = view;
#endif
#ifdef FACADE
    mirrored = reflect(view, n); // on a plane it can be worked out at the corners
    front = n;
#endif
}
)";

const char* const surfacePixel = R"(
uniform vec4 fog;
uniform vec4 look; // smoothness, metallic, value, glow
uniform float mirroring;
uniform vec3 sunDirection, sunLight;
SAME_ALL_OVER in vec3 shade;
in vec3 haze;
#if defined(SEE_THROUGH) || defined(CUT_OUT)
in float opacity;
#else
const float opacity = 1.0;
#endif
out vec4 pixel;
#ifdef SHADED
SAME_ALL_OVER in vec3 sunlit;
in vec3 shadowPlace;
uniform sampler2DShadow shadowMap;
uniform float shadowFade;
#endif
#ifdef LAMPS
in vec3 lamplit;
#endif
#ifdef HAS_UV
in vec2 uv;
#endif
#ifdef BASE_MAP
uniform sampler2D baseMap;
#endif
#ifdef DETAIL_MAP
uniform sampler2D detailMap;
#endif
#ifdef EMISSION_MAP
uniform sampler2D emissionMap;
#endif
#ifdef TEXTURED
uniform vec3 emission;
#endif
#ifdef MIRRORS
in vec3 worldNormal, fromEye;
uniform samplerCube surroundings;
uniform float reflectionIntensity, roughest;
uniform vec3 eye;
#ifdef LAMPS
uniform vec3 lampLight;
#endif
#endif
#ifdef FACADE
SAME_ALL_OVER in vec3 wall, front;
in vec3 mirrored;
uniform samplerCube surroundings;
uniform float reflectionIntensity, windowLight;
#endif
void main() {
#ifdef DISSOLVES
    // Grain by grain, so that it stays solid and hides what is behind it.
    if (look.z > 0.0 && fract(52.9829189 * fract(dot(floor(gl_FragCoord.xy), vec2(0.06711056, 0.00583715)))) < look.z) discard;
#endif
    float alpha = opacity;
    float glow = look.w;
    vec3 light = shade;
#ifdef SHADED
#ifdef GROUND
    // Where shadows are looked at closely: softened along both axes.
    const vec3 aside = vec3(0.6, 0.35, 0.0) / 1024.0;
    float sun = (texture(shadowMap, shadowPlace + aside) + texture(shadowMap, shadowPlace - aside)) * 0.5;
#else
    float sun = texture(shadowMap, shadowPlace);
#endif
#ifndef MIRRORS
    sun = max(sun, clamp(shadowFade / gl_FragCoord.w - 1.35, 0.0, 1.0)); // fades before the shadow map ends
#endif
    light += sunlit * sun;
#else
    const float sun = 1.0;
#endif
#ifdef LAMPS
    light += lamplit;
#endif
#ifdef FACADE
    vec4 texel = texture(baseMap, uv);
    vec3 seen = texel.rgb * texel.rgb, what = clamp(texel.a * 3.0 - vec3(0.0, 1.0, 2.0), 0.0, 1.0); // not paint, glass, light
    vec3 sky = textureLod(surroundings, mirrored, 0.0).rgb;
    light *= seen * mix(wall, vec3(1.0), what.x);
    float across = 1.0 - dot(mirrored, front) * inversesqrt(dot(mirrored, mirrored)); // from the side glass mirrors more
    light = mix(light, light * 0.6 + sky * sky * ((0.1 + 0.6 * across * across) * reflectionIntensity), what.y) + seen * (what.z * windowLight);
    glow = what.z * windowLight * 0.35;
#elif defined(BASE_MAP)
    vec4 texel = texture(baseMap, uv);
    light *= texel.rgb * texel.rgb;
    alpha *= texel.a;
#ifdef CUT_OUT
    if (alpha < 0.5) discard;
#endif
#endif
#ifdef DETAIL_MAP
    vec3 detail = texture(detailMap, uv).rgb;
    light *= detail * detail * 4.0;
#endif
#ifdef EMISSION_MAP
    vec3 lamp = texture(emissionMap, uv).rgb;
    light += emission * lamp * lamp;
    glow *= max(max(lamp.r, lamp.g), lamp.b);
#elif defined(TEXTURED)
    light += emission;
#endif
#ifdef SOFT
    alpha *= clamp((1.0 - length(uv * 2.0 - 1.0)) / max(look.x, 0.04), 0.0, 1.0);
#endif
#ifdef MIRRORS
    vec3 n = normalize(worldNormal), view = normalize(fromEye);
    vec3 mirrored = reflect(view, n);
    float grazing = 1.0 + dot(view, n);
    grazing = clamp(grazing, 0.0, 1.0);
#ifdef PEARL
    // Turns the hue about the grey axis, most at the sides.
    float turn = 1.9 * grazing;
    vec3 across = cross(vec3(0.57735), light);
    light = max(light * cos(turn) + across * sin(turn) + vec3(dot(light, vec3(0.33333)) * (1.0 - cos(turn))), 0.0);
#endif
    grazing *= grazing * grazing;
    float share = look.x * mix(mix(0.1, 0.5, look.y), 1.0, grazing * 0.85);
    // Soft, as small windows would become stripes on a round body, and with a clear horizon, which shows its curves.
    vec3 reflection = textureLod(surroundings, mirrored, 2.0 + (1.0 - look.x) * roughest).rgb;
    reflection *= reflection * (reflectionIntensity * (0.3 + 2.8 * clamp(mirrored.y * 6.0 + 0.4, 0.0, 1.0)));
    // What stands beside the road and over it goes by: gaps between houses on the sides, lamps on the bonnet.
    vec3 place = fromEye + eye;
    vec2 wall = (place.xz + mirrored.xz * 9.0) * 0.3;
    float gap = clamp(sin(wall.x) * sin(wall.y) * 5.0 + 0.5, 0.0, 1.0);
    reflection *= 1.0 + (gap - 0.5) * 0.5 * look.x * clamp(1.0 - mirrored.y * mirrored.y * 2.0, 0.0, 1.0);
    // Lacquer takes on the colour beneath it: a blue sky doesn't make orange pink.
    vec3 paint = light / max(max(max(light.r, light.g), light.b), 0.01);
    reflection = mix(vec3(reflection.g), reflection, max(look.y, 0.4)) * (0.6 + 0.4 * paint);
    light = mix(light, light * (1.0 - share * 0.6) + reflection * share, mirroring);
    // Much light makes paint brighter, not paler: its colours keep their proportions.
    light /= 1.0 + 0.65 * max(max(max(light.r, light.g), light.b) - 0.5, 0.0);
    float glint = max(dot(mirrored, sunDirection), 0.0);
    glint *= glint; glint *= glint; glint *= glint; glint *= glint; glint *= glint;
    float spark = glint * glint; spark *= spark; spark *= spark;
    light += sunLight * ((glint * 0.35 + spark) * look.x * sun);
#ifdef LAMPS
    vec2 streetLamp = fract((place.xz + mirrored.xz * (7.0 / max(mirrored.y, 0.1))) / 16.0) - 0.5;
    light += lampLight * (look.x * clamp(1.3 - dot(streetLamp, streetLamp) * 60.0, 0.0, 1.0) * clamp(mirrored.y * 3.0, 0.0, 1.0) * 0.8);
#endif
#ifdef GLASS
    alpha = clamp(alpha + share + glint, 0.0, 1.0);
#endif
#ifdef SHELL
    alpha *= clamp(0.08 + grazing + glint, 0.0, 1.0);
#endif
#endif
#ifdef GHOST
    alpha *= 1.0 - look.z;
#endif
#if defined(LIT) && !defined(MIRRORS)
    // What stands in full sunlight keeps its colour, as paint does.
    light /= 1.0 + 0.6 * max(max(max(light.r, light.g), light.b) - 0.55, 0.0);
#endif
#if !defined(SOFT) || defined(ADDS)
    float far = clamp((1.0 / gl_FragCoord.w - fog.x) * fog.y, 0.0, 1.0);
#ifdef GROUND
    // It mirrors the low sky the more, the flatter it is seen: the further off.
    const float eyeHeight = 2.2; // m, of a camera that follows a car
    float grazing = clamp(1.0 - eyeHeight * gl_FragCoord.w, 0.0, 1.0);
    grazing *= grazing; grazing *= grazing;
    light += haze * (grazing * (0.07 + 0.13 * sun));
#endif
#ifdef ADDS
    light *= 1.0 - far * fog.z;
#else
    light = mix(light, haze, far * fog.z);
#endif
#endif
    pixel.rgb = sqrt(light);
#ifdef SEE_THROUGH
    pixel.a = alpha;
#else
    pixel.a = mix(1.0, glow, fog.w);
#endif
}
)";

uint32_t lastStamp = 0;

class MaterialOnCard : public GpuResource {
public:
    Surface surface;
    int version = -1, shapeVersion = -1;
    bool hasLamps = false;
    int steadyFor = 0; // times that it was asked for since it changed
    ~MaterialOnCard() override { Release(); }
    void Release() override {
        if (stage && surface.material) Ogre::MaterialManager::getSingleton().remove(surface.material);
        surface = {};
        version = shapeVersion = -1;
    }
};

// Textures of a surface, the part of the program that each needs, and its sampler there.
struct Layer {
    const char *property, *part, *sampler, *keyword;
};
constexpr Layer layers[] = {{"_BaseMap", "BASE_MAP", "baseMap", nullptr},
                            {"_DetailAlbedoMap", "DETAIL_MAP", "detailMap", "_DETAIL_MULX2"},
                            {"_EmissionMap", "EMISSION_MAP", "emissionMap", "_EMISSION"}};
bool Has(const Material& material, const Layer& layer) {
    const bool isNeeded = material.Shader() == "facade" && layer.property == layers[0].property; // white for none
    return isNeeded || (material.GetTexture(layer.property) && (!layer.keyword || material.HasKeyword(layer.keyword)));
}

std::string Defines(const Material& material) {
    std::string defines;
    const auto define = [&](bool needed, const std::string& name) {
        if (needed) defines += "#define " + name + "\n";
    };
    std::istringstream parts{std::string(FindShader(material.Shader())->parts)};
    for (std::string part; parts >> part;) define(true, part);
    bool isTextured = false;
    for (const Layer& layer : layers) {
        define(Has(material, layer), layer.part);
        isTextured = isTextured || Has(material, layer);
    }
    define(true, material.HasKeyword("FACETED") ? "SAME_ALL_OVER flat" : "SAME_ALL_OVER");
    define(isTextured, "TEXTURED");
    define(isTextured || material.Shader() == "soft", "HAS_UV");
    define(material.HasKeyword("GROUND"), "GROUND");
    define(material.HasKeyword("_ALPHATEST_ON"), "CUT_OUT");
    define(material.IsTransparent(), "SEE_THROUGH");
    define(material.GetBlend() == Material::Blend::Add, "ADDS");
    define(stage->hasLamps && defines.find(" LIT\n") != std::string::npos && !material.IsTransparent() && !material.HasKeyword("_ALPHATEST_ON"), "LAMPS");
    return defines;
}

std::string NameOf(const std::string& defines) { return std::to_string(std::hash<std::string>()(defines)); }

Ogre::MaterialPtr MakeMaterial() {
    Ogre::MaterialPtr material = Ogre::MaterialManager::getSingleton().create(UniqueName("material"), group);
    material->createTechnique()->createPass();
    material->load();
    return material;
}

void SetUpPass(Ogre::Pass& pass, const Material& material, bool takesShadows) {
    std::string defines = Defines(material);
    const bool isShaded = takesShadows && defines.find(" LIT\n") != std::string::npos;
    if (isShaded) defines += "#define SHADED\n";
    pass.setVertexProgram(VertexProgram("surface vertex " + NameOf(defines), defines + surfaceVertex)->getName());
    pass.setFragmentProgram(FragmentProgram("surface pixel " + NameOf(defines), defines + surfacePixel)->getName());

    const auto vertex = pass.getVertexProgramParameters(), pixel = pass.getFragmentProgramParameters();
    for (const auto& parameters : {vertex, pixel}) {
        parameters->setIgnoreMissingParams(true);
        parameters->addSharedParameters(stage->light);
    }
    vertex->setNamedAutoConstant("worldViewProj", Ogre::GpuProgramParameters::ACT_WORLDVIEWPROJ_MATRIX);
    vertex->setNamedAutoConstant("world", Ogre::GpuProgramParameters::ACT_WORLD_MATRIX);
    for (const auto& parameters : {vertex, pixel}) parameters->setNamedAutoConstant("eye", Ogre::GpuProgramParameters::ACT_CAMERA_POSITION);
    vertex->setNamedAutoConstant("shadowView", Ogre::GpuProgramParameters::ACT_TEXTURE_VIEWPROJ_MATRIX, 0);

    pass.removeAllTextureUnitStates();
    int unit = 0;
    if (isShaded) {
        Ogre::TextureUnitState* shadow = pass.createTextureUnitState();
        shadow->setContentType(Ogre::TextureUnitState::CONTENT_SHADOW);
        shadow->setTextureAddressingMode(Ogre::TextureUnitState::TAM_BORDER);
        shadow->setTextureBorderColour(Ogre::ColourValue::White);
        shadow->setTextureCompareEnabled(true);
        shadow->setTextureCompareFunction(Ogre::CMPF_LESS_EQUAL);
        shadow->setTextureFiltering(Ogre::TFO_BILINEAR);
        pixel->setNamedConstant("shadowMap", unit++);
    }
    for (const Layer& layer : layers) {
        if (!Has(material, layer)) continue;
        pass.createTextureUnitState()->setTexture(TextureFor(material.GetTexture(layer.property).get()));
        pixel->setNamedConstant(layer.sampler, unit++);
    }
    if (defines.find(" MIRRORS\n") != std::string::npos || defines.find(" FACADE\n") != std::string::npos) {
        Ogre::TextureUnitState* surroundings = pass.createTextureUnitState();
        surroundings->setTexture(Ogre::TextureManager::getSingleton().getByName(surroundingsTexture, group));
        surroundings->setTextureAddressingMode(Ogre::TextureUnitState::TAM_CLAMP);
        pixel->setNamedConstant("surroundings", unit++);
        pixel->setNamedConstant("roughest", float(roughestLevel));
    }
    SetBlending(pass, material.GetBlend());
    if (material.GetFloat("_ZWrite") > 0) pass.setDepthWriteEnabled(true);
    pass.setDepthCheckEnabled(!material.HasKeyword("IN_FRONT"));
    const float bias = material.GetFloat("_DepthBias") * 2;
    pass.setDepthBias(bias, bias);
    pass.setCullingMode(material.IsDoubleSided() ? Ogre::CULL_NONE : Ogre::CULL_CLOCKWISE);
}

void SetNumbers(Ogre::Pass& pass, const Material& material) {
    const Colour base = material.GetColour("_BaseColor"), emission = material.GetColour("_EmissionColor");
    const bool glows = material.HasKeyword("_EMISSION") && material.HasProperty("_EmissionColor");
    const float strength = glows ? Clamp01(std::max({emission.r, emission.g, emission.b})) : 0;
    const Vector2 offset = material.TextureOffset(), scale = material.TextureScale();
    const float smoothness = material.HasProperty("_Smoothness") ? material.GetFloat("_Smoothness") : 0.7f;

    const bool mirrors = !material.HasKeyword("_GLOSSYREFLECTIONS_OFF");
    const float mirroring = !mirrors ? 0 : material.HasProperty("_GlossyReflections") ? material.GetFloat("_GlossyReflections") : 1;

    const auto vertex = pass.getVertexProgramParameters(), pixel = pass.getFragmentProgramParameters();
    vertex->setNamedConstant("baseColour", Ogre::Vector4(base.r, base.g, base.b, base.a));
    for (const auto& parameters : {vertex, pixel}) parameters->setNamedConstant("emission", glows ? ToLight(emission) : Ogre::Vector3::ZERO);
    vertex->setNamedConstant("textureArea", Ogre::Vector4(offset.x, offset.y, scale.x, scale.y));
    pixel->setNamedConstant("mirroring", mirroring);
    pixel->setNamedConstant("look", Ogre::Vector4(smoothness, material.GetFloat("_Metallic"), material.GetFloat("_Value"), strength));
}

} // namespace

void SetBlending(Ogre::Pass& pass, Material::Blend blend) {
    using enum Ogre::SceneBlendFactor;
    // The alpha of the picture carries its glow, which see-through things leave alone.
    switch (blend) {
    case Material::Blend::Opaque: pass.setSceneBlending(SBF_ONE, SBF_ZERO); break;
    case Material::Blend::Alpha: pass.setSeparateSceneBlending(SBF_SOURCE_ALPHA, SBF_ONE_MINUS_SOURCE_ALPHA, SBF_ZERO, SBF_ONE); break;
    case Material::Blend::Add: pass.setSeparateSceneBlending(SBF_SOURCE_ALPHA, SBF_ONE, SBF_ONE, SBF_ONE); break;
    case Material::Blend::Multiply: pass.setSeparateSceneBlending(SBF_DEST_COLOUR, SBF_ZERO, SBF_ZERO, SBF_ONE); break;
    }
    pass.setDepthWriteEnabled(blend == Material::Blend::Opaque);
}

const Surface& SurfaceFor(const Material& material) {
    if (!material.gpuResource) material.gpuResource = std::make_unique<MaterialOnCard>();
    auto& card = static_cast<MaterialOnCard&>(*material.gpuResource);
    if (card.hasLamps != stage->hasLamps) card.version = card.shapeVersion = -1;
    card.hasLamps = stage->hasLamps;
    if (card.version == material.Version()) return card.surface;
    if (!card.surface.material) card.surface.material = MakeMaterial();
    for (const auto technique : {inShadows, outOfShadows}) {
        Ogre::Pass& pass = *card.surface.material->getTechnique(technique)->getPass(0);
        if (card.shapeVersion != material.ShapeVersion()) SetUpPass(pass, material, technique == inShadows);
        SetNumbers(pass, material);
    }
    const bool liesOnGround = material.GetFloat("_DepthBias") > 0;
    card.surface.queue = !material.IsTransparent() ? SolidQueue : liesOnGround ? MarkQueue : TransparentQueue;
    card.surface.priority = uint16_t(Clamp(material.RenderQueue(), 0, 60000));
    card.surface.tint = material.GetColour("_BaseColor").ToBytes();
    card.surface.look.reset();
    card.surface.stamp = ++lastStamp;
    card.steadyFor = 0;
    card.version = material.Version();
    card.shapeVersion = material.ShapeVersion();
    return card.surface;
}

const Surface& MovingSurfaceFor(const Material& material) {
    const Surface& surface = SurfaceFor(material);
    auto& card = static_cast<MaterialOnCard&>(*material.gpuResource);
    constexpr int steady = 10; // one that keeps changing is like no other for long
    if (surface.look || material.IsTransparent() || ++card.steadyFor < steady) return surface;
    card.surface.look = LookOf(material);
    card.surface.stamp = ++lastStamp;
    return card.surface;
}

Ogre::MaterialPtr MakePass(const std::string& name, const std::string& vertexSource, const std::string& fragmentSource,
                           const std::vector<std::string>& samplers) {
    Ogre::MaterialPtr material = Ogre::MaterialManager::getSingleton().create(UniqueName(name.c_str()), group);
    Ogre::Pass& pass = *material->getTechnique(0)->getPass(0);
    pass.setVertexProgram(VertexProgram(name + " vertex", vertexSource)->getName());
    pass.setFragmentProgram(FragmentProgram(name + " pixel", fragmentSource)->getName());
    for (const auto& parameters : {pass.getVertexProgramParameters(), pass.getFragmentProgramParameters()}) {
        parameters->setIgnoreMissingParams(true);
        parameters->addSharedParameters(stage->light);
    }
    pass.getVertexProgramParameters()->setNamedAutoConstant("worldViewProj", Ogre::GpuProgramParameters::ACT_WORLDVIEWPROJ_MATRIX);
    for (size_t i = 0; i < samplers.size(); ++i) {
        Ogre::TextureUnitState* unit = pass.createTextureUnitState();
        unit->setTextureAddressingMode(Ogre::TextureUnitState::TAM_CLAMP);
        unit->setTextureFiltering(Ogre::TFO_BILINEAR);
        pass.getFragmentProgramParameters()->setNamedConstant(samplers[i], int(i));
    }
    pass.setCullingMode(Ogre::CULL_NONE);
    pass.setDepthWriteEnabled(false);
    material->load();
    return material;
}

Ogre::MaterialPtr ShadowCaster() {
    Ogre::MaterialPtr material = MakePass("shadow caster", R"(
uniform mat4 worldViewProj;
in vec4 vertex;
void main() { gl_Position = worldViewProj * vertex; }
)",
                                          R"(
out vec4 pixel;
void main() { pixel = vec4(0.0); }
)");
    Ogre::Pass& pass = *material->getTechnique(0)->getPass(0);
    pass.setDepthWriteEnabled(true);
    pass.setCullingMode(Ogre::CULL_CLOCKWISE);
    return material;
}

} // namespace engine::ogre
