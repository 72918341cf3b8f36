/*
 * Turns a Material into an OGRE material and keeps the result with the Material, so that the work
 * is repeated only after a change. GetSurface compares version numbers and calls UpdateSurface,
 * which rebuilds programs, texture units and render states for a new setup version and otherwise
 * sets just the shader parameters. One set of preprocessor symbols drives both programs and
 * texture units, so the two must be set up together. GetBatchedSurface adds a batcher once a
 * material stays unchanged. The global stage matters too: its lamp light affects the choice of
 * shader.
 */
#include "engine/render/ogre/Surfaces.h"

#include "engine/math/Scalar.h"
#include "engine/render/Shaders.h"
#include "engine/render/ogre/DynamicBatcher.h"
#include "engine/render/ogre/ReflectionProbe.h"
#include "engine/render/ogre/SurfaceShader.h"

#include <set>
#include <sstream>

namespace engine::ogre {

namespace {

// Owned by the Material through its gpuResource. The versions start at -1 and return to it in
// Release, so the next GetSurface builds everything again.
class GpuMaterial : public GpuResource {
public:
    Surface surface;
    int version = -1, setupVersion = -1; // of the Material at the last update; -1: needs an update
    bool hadLampLight = false;           // at the last update
    int unchangedCalls = 0;              // how often GetBatchedSurface was called since the last change
    ~GpuMaterial() override { Release(); }
    void Release() override {
        // Without a stage, the material manager isn't touched and only the pointer is dropped.
        if (stage && surface.material) Ogre::MaterialManager::getSingleton().remove(surface.material);
        surface = {};
        version = setupVersion = -1;
    }
};

// ---- shaders ----

// A texture that a surface can have, and how the shader refers to it.
struct TextureSlot {
    const char* property; // name in Material
    const char* symbol;   // preprocessor symbol that switches the texture on
    const char* sampler;
    const char* keyword; // keyword that the material needs for this texture; can be null
};
constexpr TextureSlot baseMap{"_BaseMap", "BASE_MAP", "baseMap", nullptr};
constexpr TextureSlot detailMap{"_DetailAlbedoMap", "DETAIL_MAP", "detailMap", "_DETAIL_MULX2"};
constexpr TextureSlot emissionMap{"_EmissionMap", "EMISSION_MAP", "emissionMap", "_EMISSION"};

// PreprocessorSymbolsFor and SetUpTextures both call this, so the symbols in the shader and the
// samplers that get a unit always agree. The order of the slots is also the order of the texture
// units.
std::vector<TextureSlot> UsedTextureSlots(const Material& material) {
    std::vector<TextureSlot> usedSlots;
    for (const TextureSlot& slot : {baseMap, detailMap, emissionMap}) {
        // A texture whose keyword is off is ignored: an _EmissionMap without _EMISSION takes up no
        // unit.
        const bool hasTexture = material.GetTexture(slot.property) && (!slot.keyword || material.HasKeyword(slot.keyword));
        const bool needsTexture = material.Shader() == "facade" && slot.symbol == std::string_view("BASE_MAP"); // white if the material has none
        if (hasTexture || needsTexture) usedSlots.push_back(slot);
    }
    return usedSlots;
}

// The preprocessor symbols that SurfaceShader.h describes.
using Symbols = std::set<std::string>;

// The result depends on the material, on canReceiveShadows and on the stage's lamp light. The
// first two differ by technique or setup version; GetSurface has to watch the third itself.
Symbols PreprocessorSymbolsFor(const Material& material, bool canReceiveShadows) {
    Symbols symbols;
    // The defines are separated by white space, so "LIT REFLECTIVE" gives two symbols. FindShader
    // must know the shader, because its result is dereferenced at once.
    std::istringstream shaderSymbols{std::string(FindShader(material.Shader())->defines)};
    for (std::string symbol; shaderSymbols >> symbol;) symbols.insert(symbol);

    const std::vector<TextureSlot> textures = UsedTextureSlots(material);
    for (const TextureSlot& texture : textures) symbols.insert(texture.symbol);
    if (!textures.empty()) symbols.insert("TEXTURED");
    if (!textures.empty() || material.Shader() == "soft") symbols.insert("HAS_UV");

    const bool isAlphaTested = material.HasKeyword("_ALPHATEST_ON");
    if (isAlphaTested) symbols.insert("ALPHA_TEST");
    if (material.IsTransparent()) symbols.insert("TRANSPARENT");
    if (material.GetBlend() == Material::Blend::Add) symbols.insert("ADDITIVE");
    for (const char* keyword : {"GROUND", "STANDS_STILL", "NO_SHADOW"})
        if (material.HasKeyword(keyword)) symbols.insert(keyword);
    // With FACETED, the entry holds a name and a value and becomes "#define INTERPOLATION flat".
    // Otherwise the macro is defined as empty. A search for "INTERPOLATION" alone therefore fails
    // for faceted materials.
    symbols.insert(material.HasKeyword("FACETED") ? "INTERPOLATION flat" : "INTERPOLATION");

    // LIT isn't added above by name; it comes from the shader's own defines, so this test has to
    // follow their insertion.
    const bool isLit = symbols.contains("LIT");
    if (isLit && canReceiveShadows) symbols.insert("SHADOWED");
    if (isLit && stage->hasLampLight && !material.IsTransparent() && !isAlphaTested) symbols.insert("LAMP_LIGHT");
    return symbols;
}

// Sets the programs first and the automatic parameters second, because OGRE gives a pass new
// parameters along with a new program. For the same reason, SetShaderParameters has to run again
// afterwards.
void SetUpPrograms(Ogre::Pass& pass, const Symbols& symbols) {
    std::string defines;
    // A set is sorted, so equal symbols always give the same text, the same hash and the same
    // program name, in whatever order they were inserted.
    for (const std::string& symbol : symbols) defines += "#define " + symbol + "\n";
    const std::string programId = std::to_string(std::hash<std::string>()(defines));
    pass.setVertexProgram(GetVertexProgram("surface vertex " + programId, defines + surfaceVertexShader)->getName());
    pass.setFragmentProgram(GetFragmentProgram("surface pixel " + programId, defines + surfaceFragmentShader)->getName());

    using Parameters = Ogre::GpuProgramParameters;
    const auto vertexParameters = pass.getVertexProgramParameters(), fragmentParameters = pass.getFragmentProgramParameters();
    for (const auto& parameters : {vertexParameters, fragmentParameters}) {
        parameters->setIgnoreMissingParams(true); // the preprocessor may have removed a parameter
        parameters->addSharedParameters(stage->sharedParameters);
        parameters->setNamedAutoConstant("eye", Parameters::ACT_CAMERA_POSITION);
    }
    vertexParameters->setNamedAutoConstant("worldViewProj", Parameters::ACT_WORLDVIEWPROJ_MATRIX);
    vertexParameters->setNamedAutoConstant("world", Parameters::ACT_WORLD_MATRIX);
    // The 0 is the index of the light whose shadow projection is wanted.
    vertexParameters->setNamedAutoConstant("shadowView", Parameters::ACT_TEXTURE_VIEWPROJ_MATRIX, 0);
}

// ---- textures and render states ----

void SetUpShadowMap(Ogre::TextureUnitState& unit) {
    // OGRE puts the current shadow texture into this unit while rendering, so no texture is set
    // here.
    unit.setContentType(Ogre::TextureUnitState::CONTENT_SHADOW);
    // Outside the shadow map, nothing is in shadow.
    unit.setTextureAddressingMode(Ogre::TextureUnitState::TAM_BORDER);
    // White means the greatest depth, 1, so the comparison below succeeds everywhere on the
    // border.
    unit.setTextureBorderColour(Ogre::ColourValue::White);
    unit.setTextureCompareEnabled(true);
    unit.setTextureCompareFunction(Ogre::CMPF_LESS_EQUAL);
    // With the comparison switched on, the filter blends the results of neighbouring comparisons
    // instead of their depths, which softens the edge of a shadow.
    unit.setTextureFiltering(Ogre::TFO_BILINEAR);
}

// Needs the same symbols that SetUpPrograms got, and has to run after it, since the sampler
// indices are stored in the parameters of the new program. For a shadowed material with a base map
// and an emission map, shadowMap gets 0, baseMap 1 and emissionMap 2; in the technique without
// shadows, baseMap gets 0 and emissionMap 1.
void SetUpTextures(Ogre::Pass& pass, const Material& material, const Symbols& symbols) {
    const auto parameters = pass.getFragmentProgramParameters();
    // Units are appended below. If the old ones stayed after a change of setup, the indices
    // counted from 0 would point at them.
    pass.removeAllTextureUnitStates();
    // OGRE doesn't connect samplers with texture units. Each sampler needs the index of its unit.
    int unitCount = 0;
    const auto addUnit = [&](const char* sampler) -> Ogre::TextureUnitState& {
        parameters->setNamedConstant(sampler, unitCount);
        ++unitCount;
        return *pass.createTextureUnitState();
    };

    if (symbols.contains("SHADOWED")) SetUpShadowMap(addUnit("shadowMap"));
    for (const TextureSlot& slot : UsedTextureSlots(material)) {
        const std::shared_ptr<const Texture> texture = material.GetTexture(slot.property);
        // The texture is null only for a facade without a base map, which UsedTextureSlots lists
        // all the same.
        addUnit(slot.sampler).setTexture(GetGpuTexture(texture.get()));
    }
    if (symbols.contains("REFLECTIVE") || symbols.contains("FACADE")) {
        Ogre::TextureUnitState& surroundings = addUnit("surroundings");
        surroundings.setTexture(Ogre::TextureManager::getSingleton().getByName(reflectionTextureName, resourceGroup));
        surroundings.setTextureAddressingMode(Ogre::TextureUnitState::TAM_CLAMP);
        // The cast picks the overload for a float; an int would be stored as an integer constant.
        parameters->setNamedConstant("roughestMipmap", float(roughestReflectionMipmap));
    }
}

void SetUpRenderStates(Ogre::Pass& pass, const Material& material) {
    // Has to come first, because SetBlending also decides about writing depth, and the next lines
    // make an exception to that.
    SetBlending(pass, material.GetBlend());
    const bool isTransparentWithDepth = material.IsTransparent() && material.GetFloat("_ZWrite") > 0;
    if (isTransparentWithDepth) pass.setDepthWriteEnabled(true);
    // Draw these surfaces in order of distance, like other transparent ones. By default, OGRE would draw them first, and they would hide the
    // transparent objects behind them.
    pass.setTransparentSortingForced(isTransparentWithDepth);
    pass.setDepthCheckEnabled(!material.HasKeyword("IN_FRONT"));
    const float depthBias = material.GetFloat("_DepthBias") * 2;
    // The first value is a constant offset, the second grows with the slope of the surface. A
    // positive bias brings the surface nearer to the camera, so that it wins against the one it
    // lies on. A _DepthBias of 1 gives 2 for both.
    pass.setDepthBias(depthBias, depthBias);
    pass.setCullingMode(material.IsDoubleSided() ? Ogre::CULL_NONE : Ogre::CULL_CLOCKWISE);
}

// Sets the colours and numbers of a material. That is much faster than setting up the whole pass.
void SetShaderParameters(Ogre::Pass& pass, const Material& material) {
    // The base colour is passed on as it is stored, whereas the emission goes through ToLinear.
    const Colour baseColour = material.GetColour("_BaseColor");
    const Vector2 textureOffset = material.TextureOffset(), textureScale = material.TextureScale();

    const bool hasEmission = material.HasKeyword("_EMISSION") && material.HasProperty("_EmissionColor");
    const Colour emissionColour = material.GetColour("_EmissionColor");
    const Ogre::Vector3 emission = hasEmission ? ToLinear(emissionColour) : Ogre::Vector3::ZERO;
    // The brightest channel of the unconverted colour, limited to 1: (0.2, 0.9, 0.4) gives 0.9 and
    // (3, 1, 0) gives 1.
    const float glow = hasEmission ? Clamp01(std::max({emissionColour.r, emissionColour.g, emissionColour.b})) : 0;

    const float smoothness = material.HasProperty("_Smoothness") ? material.GetFloat("_Smoothness") : 0.7f;
    float reflectionStrength = material.HasProperty("_GlossyReflections") ? material.GetFloat("_GlossyReflections") : 1;
    // The keyword wins over the number, even if _GlossyReflections is 1.
    if (material.HasKeyword("_GLOSSYREFLECTIONS_OFF")) reflectionStrength = 0;

    const auto vertexParameters = pass.getVertexProgramParameters(), fragmentParameters = pass.getFragmentProgramParameters();
    vertexParameters->setNamedConstant("baseColour", Ogre::Vector4(baseColour.r, baseColour.g, baseColour.b, baseColour.a));
    vertexParameters->setNamedConstant("textureArea", Ogre::Vector4(textureOffset.x, textureOffset.y, textureScale.x, textureScale.y));
    // Both programs are offered the emission. A program without such a parameter ignores it,
    // because SetUpPrograms allows missing ones.
    vertexParameters->setNamedConstant("emission", emission);
    fragmentParameters->setNamedConstant("emission", emission);
    fragmentParameters->setNamedConstant("reflectionStrength", reflectionStrength);
    // Four numbers share one vector, so their order has to match the way the fragment shader reads
    // them.
    fragmentParameters->setNamedConstant("materialValues", Ogre::Vector4(smoothness, material.GetFloat("_Metallic"), material.GetFloat("_Value"), glow));
}

// ---- surfaces ----

uint32_t NextRevision() {
    // The first value handed out is 1. A surface that was never updated has 0 and so differs from
    // each updated one.
    static uint32_t lastRevision = 0;
    ++lastRevision;
    return lastRevision;
}

// The two techniques match the indices techniqueWithShadows and techniqueWithoutShadows. The name
// must be unique, since OGRE refuses to create a second material with the same name in a group.
Ogre::MaterialPtr CreateMaterialWithTwoTechniques() {
    Ogre::MaterialPtr material = Ogre::MaterialManager::getSingleton().create(UniqueName("material"), resourceGroup);
    material->createTechnique()->createPass(); // the second technique; OGRE has already created the first one
    material->load();
    return material;
}

Queue QueueFor(const Material& material) {
    if (!material.IsTransparent()) return OpaqueQueue;
    // The bias only matters for transparent materials; an opaque one with a bias stays in the
    // opaque queue.
    const bool liesOnSurface = material.GetFloat("_DepthBias") > 0;
    return liesOnSurface ? OverlayQueue : TransparentQueue;
}

void UpdateSurface(GpuMaterial& gpuMaterial, const Material& material) {
    Surface& surface = gpuMaterial.surface;
    // Created once and then changed in place, so the pointer stays the same until Release.
    if (!surface.material) surface.material = CreateMaterialWithTwoTechniques();
    for (const auto technique : {techniqueWithShadows, techniqueWithoutShadows}) {
        Ogre::Pass& pass = *surface.material->getTechnique(technique)->getPass(0);
        // True for both techniques or for neither, because setupVersion is stored only after the
        // loop. Storing it inside would leave the second technique with its old programs.
        if (gpuMaterial.setupVersion != material.SetupVersion()) {
            const Symbols symbols = PreprocessorSymbolsFor(material, technique == techniqueWithShadows);
            SetUpPrograms(pass, symbols);
            SetUpTextures(pass, material, symbols);
            SetUpRenderStates(pass, material);
        }
        SetShaderParameters(pass, material);
    }
    surface.queue = QueueFor(material);
    // Clamped before the cast, as 16 bits end at 65535 and larger numbers would wrap: 70000
    // becomes 60000 and -5 becomes 0.
    surface.priority = uint16_t(Clamp(material.RenderQueue(), 0, 60000));
    surface.tint = material.GetColour("_BaseColor").ToBytes();
    // The batcher was fetched for the material's earlier state. GetBatchedSurface has to earn a
    // new one from a count of 0.
    surface.batcher.reset();
    surface.revision = NextRevision();
    gpuMaterial.unchangedCalls = 0;
    gpuMaterial.version = material.Version();
    gpuMaterial.setupVersion = material.SetupVersion();
}

GpuMaterial& GetGpuMaterial(const Material& material) {
    // Created on first use, even though the Material is const. The cast below is valid only as
    // long as nothing but a GpuMaterial is stored in gpuResource.
    if (!material.gpuResource) material.gpuResource = std::make_unique<GpuMaterial>();
    return static_cast<GpuMaterial&>(*material.gpuResource);
}

} // namespace

const Surface& GetSurface(const Material& material) {
    GpuMaterial& gpuMaterial = GetGpuMaterial(material);
    const bool needsOtherShader = gpuMaterial.hadLampLight != stage->hasLampLight;
    // Lamp light changes the preprocessor symbols but not the Material's versions. Resetting both
    // numbers forces new programs and not just new parameters.
    if (needsOtherShader) gpuMaterial.version = gpuMaterial.setupVersion = -1;
    gpuMaterial.hadLampLight = stage->hasLampLight;
    // SetupVersion isn't compared here, so a change of setup is noticed only if Version changes
    // along with it.
    if (gpuMaterial.version != material.Version()) UpdateSurface(gpuMaterial, material);
    return gpuMaterial.surface;
}

const Surface& GetBatchedSurface(const Material& material) {
    const Surface& surface = GetSurface(material);
    if (surface.batcher || material.IsTransparent()) return surface;

    // A material that changes all the time, for example in a tween, would need a new batcher in each frame.
    constexpr int minUnchangedCalls = 10;
    GpuMaterial& gpuMaterial = GetGpuMaterial(material);
    // Counts calls, not frames: ten objects that share a material reach the limit within one
    // frame. The call that updates the surface counts as the first, and the tenth one attaches the
    // batcher.
    ++gpuMaterial.unchangedCalls;
    if (gpuMaterial.unchangedCalls < minUnchangedCalls) return surface;
    gpuMaterial.surface.batcher = GetDynamicBatcher(material);
    // Whoever remembers the revision can tell that the surface now has a batcher.
    gpuMaterial.surface.revision = NextRevision();
    return gpuMaterial.surface;
}

// ---- other materials ----

void SetBlending(Ogre::Pass& pass, Material::Blend blend) {
    using enum Ogre::SceneBlendFactor;
    // The alpha of the scene's image stores how much each pixel glows. Transparent surfaces don't change it; additive ones add to it.
    switch (blend) {
    // Replaces the alpha too, so an opaque surface sets the glow of its pixels.
    case Material::Blend::Opaque: pass.setSceneBlending(SBF_ONE, SBF_ZERO); break;
    // An alpha of 0.25 mixes a quarter of the new colour with three quarters of the old one. The
    // factors for alpha, zero and one, keep the stored glow.
    case Material::Blend::Alpha: pass.setSeparateSceneBlending(SBF_SOURCE_ALPHA, SBF_ONE_MINUS_SOURCE_ALPHA, SBF_ZERO, SBF_ONE); break;
    case Material::Blend::Add: pass.setSeparateSceneBlending(SBF_SOURCE_ALPHA, SBF_ONE, SBF_ONE, SBF_ONE); break;
    // The new colour times the old one: 0.5 on 0.8 gives 0.4.
    case Material::Blend::Multiply: pass.setSeparateSceneBlending(SBF_DEST_COLOUR, SBF_ZERO, SBF_ZERO, SBF_ONE); break;
    }
    // A caller that wants something else has to set it after SetBlending, as SetUpRenderStates
    // does.
    pass.setDepthWriteEnabled(blend == Material::Blend::Opaque);
}

// The material gets a unique name, but the programs are named after the plain one, so a name
// should stand for just one pair of sources.
Ogre::MaterialPtr CreateMaterial(const std::string& name, const std::string& vertexSource, const std::string& fragmentSource,
                                 const std::vector<std::string>& samplers) {
    Ogre::MaterialPtr material = Ogre::MaterialManager::getSingleton().create(UniqueName(name.c_str()), resourceGroup);
    Ogre::Pass& pass = FirstPass(material);
    pass.setVertexProgram(GetVertexProgram(name + " vertex", vertexSource)->getName());
    pass.setFragmentProgram(GetFragmentProgram(name + " pixel", fragmentSource)->getName());
    for (const auto& parameters : {pass.getVertexProgramParameters(), pass.getFragmentProgramParameters()}) {
        parameters->setIgnoreMissingParams(true);
        parameters->addSharedParameters(stage->sharedParameters);
    }
    pass.getVertexProgramParameters()->setNamedAutoConstant("worldViewProj", Ogre::GpuProgramParameters::ACT_WORLDVIEWPROJ_MATRIX);
    for (size_t i = 0; i < samplers.size(); ++i) {
        Ogre::TextureUnitState* unit = pass.createTextureUnitState();
        unit->setTextureAddressingMode(Ogre::TextureUnitState::TAM_CLAMP);
        unit->setTextureFiltering(Ogre::TFO_BILINEAR);
        // A new material has no units yet, so the position in the list is also the index of the
        // unit just created.
        pass.getFragmentProgramParameters()->setNamedConstant(samplers[i], int(i));
    }
    pass.setCullingMode(Ogre::CULL_NONE);
    pass.setDepthWriteEnabled(false);
    material->load();
    return material;
}

Ogre::MaterialPtr CreateShadowCasterMaterial() {
    // Only the depth matters, so the colour is always black.
    const char* const vertexShader = R"(
uniform mat4 worldViewProj;
in vec4 vertex;
void main() { gl_Position = worldViewProj * vertex; }
)";
    const char* const fragmentShader = R"(
out vec4 pixel;
void main() { pixel = vec4(0.0); }
)";
    Ogre::MaterialPtr material = CreateMaterial("shadow caster", vertexShader, fragmentShader);
    Ogre::Pass& pass = FirstPass(material);
    // CreateMaterial switches depth writing and culling off. A shadow map consists of depth, so
    // without this line it would stay empty.
    pass.setDepthWriteEnabled(true);
    pass.setCullingMode(Ogre::CULL_CLOCKWISE);
    return material;
}

} // namespace engine::ogre
