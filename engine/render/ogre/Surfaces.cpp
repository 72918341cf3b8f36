#include "engine/render/ogre/Surfaces.h"

#include "engine/math/Scalar.h"

namespace engine::ogre {

namespace {

// Flat shading needs one sum per corner, so light is worked out there; the pixel adds shadow and haze only.
const char* const surfaceVertex = R"(
uniform mat4 worldViewProj, world, shadowView;
uniform vec4 baseColour, textureArea;
uniform vec3 emission;
uniform vec3 sunDirection, sunInSky, sunLight, skyAmbient, groundAmbient, eye, horizon, sunGlow;
in vec4 vertex; in vec3 normal; in vec4 colour; in vec2 uv0;
out vec3 shade, haze;
#if defined(SEE_THROUGH) || defined(CUT_OUT)
out float opacity;
#endif
#ifdef LIT
out vec3 sunlit, shadowPlace;
#endif
#if defined(TEXTURED) || defined(SOFT)
out vec2 uv;
#endif
#ifdef MIRRORS
out vec3 worldNormal, fromEye;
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
    float towardsSun = max(dot(normalize(view), sunInSky), 0.0);
    towardsSun *= towardsSun;
    haze = mix(horizon, sunGlow, towardsSun * towardsSun);
#ifdef LIT
    vec3 n = normalize(mat3(world) * normal);
    shade = albedo.rgb * mix(groundAmbient, skyAmbient, n.y * 0.5 + 0.5) + emission;
    sunlit = albedo.rgb * sunLight * max(dot(n, sunDirection), 0.0);
    shadowPlace = (shadowView * place).xyz;
    shadowPlace.z = shadowPlace.z * 0.5 + 0.498;
#else
    shade = albedo.rgb + emission;
#endif
#if defined(TEXTURED) || defined(SOFT)
    uv = uv0 * textureArea.zw + textureArea.xy;
#endif
#ifdef MIRRORS
    worldNormal = n;
    fromEye = view;
#endif
}
)";

const char* const surfacePixel = R"(
uniform vec4 fog;
uniform vec4 look; // smoothness, metallic, value, glow
uniform float receivesShadows;
uniform vec3 sunDirection, sunLight, zenith, horizon, groundAmbient;
in vec3 shade, haze;
#if defined(SEE_THROUGH) || defined(CUT_OUT)
in float opacity;
#else
const float opacity = 1.0;
#endif
out vec4 pixel;
#ifdef LIT
in vec3 sunlit, shadowPlace;
uniform sampler2DShadow shadowMap;
#endif
#if defined(TEXTURED) || defined(SOFT)
in vec2 uv;
#endif
#ifdef TEXTURED
uniform sampler2D baseMap;
#endif
#ifdef MIRRORS
in vec3 worldNormal, fromEye;
#endif
void main() {
    float alpha = opacity;
    vec3 light = shade;
#ifdef LIT
    float sun = max(texture(shadowMap, shadowPlace), 1.0 - receivesShadows);
    light += sunlit * sun;
#endif
#ifdef TEXTURED
    vec4 texel = texture(baseMap, uv);
    light *= texel.rgb * texel.rgb;
    alpha *= texel.a;
#ifdef CUT_OUT
    if (alpha < 0.5) discard;
#endif
#endif
#ifdef SOFT
    alpha *= clamp((1.0 - length(uv * 2.0 - 1.0)) / max(look.x, 0.04), 0.0, 1.0);
#endif
#ifdef MIRRORS
    vec3 n = normalize(worldNormal), view = normalize(fromEye);
    vec3 mirrored = reflect(view, n);
    float grazing = 1.0 + dot(view, n);
    grazing = clamp(grazing, 0.0, 1.0);
    grazing *= grazing * grazing;
    float share = look.x * mix(mix(0.06, 0.5, look.y), 1.0, grazing * 0.75);
    float height = mirrored.y;
    vec3 reflection = height > 0.0 ? mix(horizon, zenith, sqrt(height)) : mix(horizon * 0.35, groundAmbient * 0.5, min(-height * 4.0, 1.0));
    float glint = max(dot(mirrored, sunDirection), 0.0);
    glint *= glint; glint *= glint; glint *= glint; glint *= glint; glint *= glint;
    vec3 sparkle = sunLight * (glint * look.x * sun);
    light = light * (1.0 - share * 0.6) + reflection * share + sparkle;
#ifdef GLASS
    alpha = clamp(alpha + share + glint, 0.0, 1.0);
#endif
#endif
#ifdef GHOST
    alpha *= 1.0 - look.z;
#endif
    float far = clamp((1.0 / gl_FragCoord.w - fog.x) * fog.y, 0.0, 1.0);
    light = mix(light, haze, far * fog.z);
    pixel.rgb = sqrt(light);
#ifdef SEE_THROUGH
    pixel.a = alpha;
#else
    pixel.a = mix(1.0, look.w, fog.w);
#endif
}
)";

class MaterialOnCard : public OnCard {
public:
    Surface surface;
    int version = -1, shapeVersion = -1;
    ~MaterialOnCard() override { Release(); }
    void Release() override {
        if (stage && surface.material) Ogre::MaterialManager::getSingleton().remove(surface.material);
        surface.material.reset();
        version = shapeVersion = -1;
    }
};

bool IsLit(const Material& material) { return material.Shader() != "unlit" && material.Shader() != "soft"; }

std::string Defines(const Material& material) {
    std::string defines;
    const std::string& shader = material.Shader();
    const auto define = [&](bool needed, const char* name) {
        if (needed) defines += std::string("#define ") + name + "\n";
    };
    define(IsLit(material), "LIT");
    define(shader == "paint" || shader == "glass", "MIRRORS");
    define(shader == "glass", "GLASS");
    define(shader == "ghost", "GHOST");
    define(shader == "soft", "SOFT");
    define(material.GetTexture("_BaseMap") != nullptr, "TEXTURED");
    define(material.HasKeyword("_ALPHATEST_ON"), "CUT_OUT");
    define(material.IsTransparent(), "SEE_THROUGH");
    return defines;
}

std::string NameOf(const std::string& defines) { return std::to_string(std::hash<std::string>()(defines)); }

Ogre::MaterialPtr MakeMaterial() {
    Ogre::MaterialPtr material = Ogre::MaterialManager::getSingleton().create(UniqueName("material"), group);
    material->load();
    return material;
}

void SetUpPass(Ogre::Pass& pass, const Material& material) {
    const std::string defines = Defines(material);
    pass.setVertexProgram(VertexProgram("surface vertex " + NameOf(defines), defines + surfaceVertex)->getName());
    pass.setFragmentProgram(FragmentProgram("surface pixel " + NameOf(defines), defines + surfacePixel)->getName());

    const auto vertex = pass.getVertexProgramParameters(), pixel = pass.getFragmentProgramParameters();
    for (const auto& parameters : {vertex, pixel}) {
        parameters->setIgnoreMissingParams(true);
        parameters->addSharedParameters(stage->light);
    }
    vertex->setNamedAutoConstant("worldViewProj", Ogre::GpuProgramParameters::ACT_WORLDVIEWPROJ_MATRIX);
    vertex->setNamedAutoConstant("world", Ogre::GpuProgramParameters::ACT_WORLD_MATRIX);
    vertex->setNamedAutoConstant("eye", Ogre::GpuProgramParameters::ACT_CAMERA_POSITION);
    vertex->setNamedAutoConstant("shadowView", Ogre::GpuProgramParameters::ACT_TEXTURE_VIEWPROJ_MATRIX, 0);
    pixel->setNamedAutoConstant("receivesShadows", Ogre::GpuProgramParameters::ACT_CUSTOM, receivesShadowsParameter);

    pass.removeAllTextureUnitStates();
    int unit = 0;
    if (IsLit(material)) {
        Ogre::TextureUnitState* shadow = pass.createTextureUnitState();
        shadow->setContentType(Ogre::TextureUnitState::CONTENT_SHADOW);
        shadow->setTextureAddressingMode(Ogre::TextureUnitState::TAM_BORDER);
        shadow->setTextureBorderColour(Ogre::ColourValue::White);
        shadow->setTextureCompareEnabled(true);
        shadow->setTextureCompareFunction(Ogre::CMPF_LESS_EQUAL);
        shadow->setTextureFiltering(Ogre::TFO_BILINEAR);
        pixel->setNamedConstant("shadowMap", unit++);
    }
    if (const auto texture = material.GetTexture("_BaseMap")) {
        pass.createTextureUnitState()->setTexture(TextureFor(texture.get()));
        pixel->setNamedConstant("baseMap", unit++);
    }
    SetBlending(pass, material.GetBlend());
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

    const auto vertex = pass.getVertexProgramParameters();
    vertex->setNamedConstant("baseColour", Ogre::Vector4(base.r, base.g, base.b, base.a));
    vertex->setNamedConstant("emission", glows ? ToLight(emission) : Ogre::Vector3::ZERO);
    vertex->setNamedConstant("textureArea", Ogre::Vector4(offset.x, offset.y, scale.x, scale.y));
    pass.getFragmentProgramParameters()->setNamedConstant("look", Ogre::Vector4(smoothness, material.GetFloat("_Metallic"), material.GetFloat("_Value"), strength));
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

Surface SurfaceFor(const Material& material) {
    if (!material.card) material.card = std::make_unique<MaterialOnCard>();
    auto& card = static_cast<MaterialOnCard&>(*material.card);
    if (card.version == material.Version()) return card.surface;
    if (!card.surface.material) card.surface.material = MakeMaterial();
    Ogre::Pass& pass = *card.surface.material->getTechnique(0)->getPass(0);
    if (card.shapeVersion != material.ShapeVersion()) SetUpPass(pass, material);
    SetNumbers(pass, material);
    const bool liesOnGround = material.GetFloat("_DepthBias") > 0;
    card.surface.queue = !material.IsTransparent() ? SolidQueue : liesOnGround ? MarkQueue : TransparentQueue;
    card.surface.priority = uint16_t(Clamp(material.RenderQueue(), 0, 60000));
    card.version = material.Version();
    card.shapeVersion = material.ShapeVersion();
    return card.surface;
}

Ogre::MaterialPtr MakePass(const std::string& name, const std::string& vertexSource, const std::string& fragmentSource, const std::vector<std::string>& samplers) {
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
)", R"(
out vec4 pixel;
void main() { pixel = vec4(0.0); }
)");
    Ogre::Pass& pass = *material->getTechnique(0)->getPass(0);
    pass.setDepthWriteEnabled(true);
    pass.setCullingMode(Ogre::CULL_CLOCKWISE);
    return material;
}

} // namespace engine::ogre
