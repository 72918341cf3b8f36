#include "engine/render/ogre/UiLayers.h"

#include "engine/render/ogre/PostEffects.h"

namespace engine::ogre {

namespace {
const char* const uiVertexShader = R"(
uniform mat4 worldViewProj;
in vec4 vertex; in vec2 uv0; in vec4 colour;
out vec2 uv;
out vec4 tint;
void main() {
    gl_Position = worldViewProj * vec4(vertex.xy, 0.0, 1.0);
    uv = uv0;
    tint = colour;
}
)";
const char* const uiFragmentShader = R"(
uniform sampler2D image;
uniform float minAlpha;
in vec2 uv;
in vec4 tint;
out vec4 pixel;
void main() {
    pixel = texture(image, uv) * tint;
    if (pixel.a < minAlpha) discard;
}
)";

Ogre::MaterialPtr CreateUiMaterial(float minAlpha) {
    Ogre::MaterialPtr material = CreateMaterial("user interface", uiVertexShader, uiFragmentShader, {"image"});
    Ogre::Pass& pass = FirstPass(material);
    pass.setDepthCheckEnabled(false);
    pass.setSceneBlending(Ogre::SBT_TRANSPARENT_ALPHA);
    pass.getFragmentProgramParameters()->setNamedConstant("minAlpha", minAlpha);
    pass.getTextureUnitState(0)->setTexture(GetGpuTexture(nullptr));
    return material;
}

// Converts pixels from the lower left corner of the window to OGRE's clip space, which goes from -1 to 1.
Ogre::Matrix4 PixelsToClipSpace(int windowWidth, int windowHeight) {
    Ogre::Matrix4 matrix = Ogre::Matrix4::IDENTITY;
    matrix[0][0] = 2.0f / float(windowWidth);
    matrix[1][1] = 2.0f / float(windowHeight);
    matrix[0][3] = matrix[1][3] = -1;
    return matrix;
}

// The stencil buffer counts for each pixel how many masks cover it. A pixel is inside all open masks if that number equals `openMasks`.
Ogre::StencilState StencilStateFor(UiGeometry::Mask mask, uint32_t openMasks) {
    using enum UiGeometry::Mask;
    Ogre::StencilState state;
    state.enabled = mask != None;
    state.referenceValue = openMasks;
    state.compareMask = state.writeMask = 0xFF;
    state.compareOp = mask == Outside ? Ogre::CMPF_NOT_EQUAL : Ogre::CMPF_EQUAL;
    state.stencilFailOp = state.depthFailOp = state.depthStencilPassOp = Ogre::SOP_KEEP;
    if (mask == Draw) state.depthStencilPassOp = Ogre::SOP_INCREMENT;
    if (mask == Clear) state.depthStencilPassOp = Ogre::SOP_DECREMENT;
    return state;
}

// Returns the texture of each batch. Call this in each frame, because it also uploads changed pixels, such as new letters of a font.
std::vector<Ogre::TexturePtr> GetGpuTextures(const UiGeometry& geometry) {
    std::vector<Ogre::TexturePtr> textures;
    for (const UiGeometry::Batch& batch : geometry.batches) textures.push_back(GetGpuTexture(batch.texture.get()));
    return textures;
}
} // namespace

UiLayers::UiLayers() : material(CreateUiMaterial(0.002f)), maskMaterial(CreateUiMaterial(0.5f)) { FirstPass(maskMaterial).setColourWriteEnabled(false); }

void UiLayers::SetGeometry(int layer, UiGeometry geometry) {
    Layer& changedLayer = layers[layer];
    changedLayer.geometry = std::move(geometry);
    changedLayer.isGeometryNew = true;
}

// Uploads new geometry to the GPU, and creates a part for each batch.
void UiLayers::UpdateDrawable(Layer& layer) {
    const UiGeometry& geometry = layer.geometry;
    Drawable& drawable = *layer.drawable;
    if (layer.isGeometryNew) drawable.mesh->Write(geometry.vertices, geometry.indices);
    layer.isGeometryNew = false;

    drawable.ClearParts();
    uint32_t openMasks = 0;
    Surface surface;
    surface.priority = layer.batchesBelow; // OGRE draws the parts in the order of their priority
    for (size_t i = 0; i < geometry.batches.size(); ++i) {
        const UiGeometry::Batch& batch = geometry.batches[i];
        if (batch.firstIndex + batch.indexCount > geometry.indices.size()) continue;
        const bool beginsMask = batch.mask == UiGeometry::Mask::Draw;
        const bool endsMask = batch.mask == UiGeometry::Mask::Clear;
        surface.material = beginsMask || endsMask ? maskMaterial : material;
        ++surface.priority;
        Drawable::Part& part = drawable.AddPart(batch.firstIndex, batch.indexCount, surface);
        part.IgnoreCamera();
        // All batches share a material. Switching the texture and the stencil here is faster than a material for each batch.
        part.beforeDraw = [texture = layer.textures[i], stencilState = StencilStateFor(batch.mask, openMasks)](Ogre::RenderSystem& system) {
            system._setTexture(0, true, texture);
            system.setStencilState(stencilState);
        };
        if (beginsMask) ++openMasks;
        if (endsMask && openMasks > 0) --openMasks;
    }
}

void UiLayers::Update(int windowWidth, int windowHeight, const std::vector<int>& layersBelowCameras) {
    const Ogre::Matrix4 pixelsToClipSpace = PixelsToClipSpace(windowWidth, windowHeight);
    uint16_t batchCount = 0;
    for (auto& [layerNumber, layer] : layers) {
        if (!layer.drawable) {
            const auto gpuMesh = std::make_shared<GpuMesh>(GpuMesh::VertexLayout::Ui, GpuMesh::Usage::Dynamic);
            layer.drawable = std::make_unique<Drawable>(gpuMesh, *stage->flatScene);
            layer.drawable->SetInfiniteBounds();
        }
        layer.drawable->uiTransform = pixelsToClipSpace;
        const auto camerasBelow = std::ranges::count_if(layersBelowCameras, [number = layerNumber](int layerBelow) { return layerBelow < number; });
        layer.drawable->setVisibilityFlags(UiVisibilityFlag(size_t(camerasBelow)));

        std::vector<Ogre::TexturePtr> textures = GetGpuTextures(layer.geometry);
        const bool needsUpdate = layer.isGeometryNew || layer.textures != textures || layer.batchesBelow != batchCount;
        layer.textures = std::move(textures);
        layer.batchesBelow = batchCount;
        if (needsUpdate) UpdateDrawable(layer);
        batchCount += uint16_t(layer.geometry.batches.size());
    }
}

} // namespace engine::ogre
