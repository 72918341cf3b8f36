#include "engine/render/ogre/UiLayers.h"

#include "engine/render/ogre/Effects.h"

namespace engine::ogre {

namespace {
const char* const uiVertex = R"(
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
const char* const uiPixel = R"(
uniform sampler2D picture;
uniform float leastAlpha;
in vec2 uv;
in vec4 tint;
out vec4 pixel;
void main() {
    pixel = texture(picture, uv) * tint;
    if (pixel.a < leastAlpha) discard;
}
)";

Ogre::StencilState StencilFor(UiPicture::Mask mask, uint32_t depth) {
    using enum UiPicture::Mask;
    Ogre::StencilState state;
    state.enabled = mask != None;
    state.referenceValue = depth;
    state.compareMask = state.writeMask = 0xFF;
    state.stencilFailOp = state.depthFailOp = state.depthStencilPassOp = Ogre::SOP_KEEP;
    state.compareOp = mask == Outside ? Ogre::CMPF_NOT_EQUAL : Ogre::CMPF_EQUAL;
    // A mask inside a mask counts one further.
    if (mask == Draw) state.depthStencilPassOp = Ogre::SOP_INCREMENT;
    if (mask == Clear) state.depthStencilPassOp = Ogre::SOP_DECREMENT;
    return state;
}
} // namespace

UiLayers::UiLayers() {
    const auto make = [](float leastAlpha) {
        Ogre::MaterialPtr material = MakePass("user interface", uiVertex, uiPixel, {"picture"});
        Ogre::Pass& pass = *material->getTechnique(0)->getPass(0);
        pass.setDepthCheckEnabled(false);
        pass.setSceneBlending(Ogre::SBT_TRANSPARENT_ALPHA);
        pass.getFragmentProgramParameters()->setNamedConstant("leastAlpha", leastAlpha);
        pass.getTextureUnitState(0)->setTexture(TextureFor(nullptr));
        return material;
    };
    drawn = make(0.002f);
    mask = make(0.5f);
    mask->getTechnique(0)->getPass(0)->setColourWriteEnabled(false);
}

void UiLayers::Set(int layer, UiPicture picture) {
    Layer& place = layers[layer];
    place.picture = std::move(picture);
    place.isNew = true;
}

// True when there are others than before.
bool UiLayers::UpdateTextures(Layer& layer) {
    std::vector<Ogre::TexturePtr> textures;
    for (const UiPicture::Batch& batch : layer.picture.batches) textures.push_back(TextureFor(batch.texture.get()));
    return std::exchange(layer.textures, textures) != textures;
}

void UiLayers::Fill(Layer& layer) {
    const UiPicture& picture = layer.picture;
    Shape& shape = *layer.shape;
    if (layer.isNew) shape.buffers->Write(picture.vertices.data(), picture.vertices.size(), picture.indices.data(), picture.indices.size());
    layer.isNew = false;
    shape.ClearParts();
    uint16_t priority = layer.before;
    uint32_t depth = 0; // of masks
    for (size_t i = 0; i < picture.batches.size(); ++i) {
        const UiPicture::Batch& batch = picture.batches[i];
        const bool isMask = batch.mask == UiPicture::Mask::Draw || batch.mask == UiPicture::Mask::Clear;
        if (batch.firstIndex + batch.indexCount > picture.indices.size()) continue;
        Shape::Part& part = shape.AddPart(batch.firstIndex, batch.indexCount, {isMask ? mask : drawn, SolidQueue, ++priority});
        part.UseWindowPixels();
        part.prepare = [texture = layer.textures[i], state = StencilFor(batch.mask, depth)](Ogre::RenderSystem& system) {
            system._setTexture(0, true, texture);
            system.setStencilState(state);
        };
        if (batch.mask == UiPicture::Mask::Draw) ++depth;
        if (batch.mask == UiPicture::Mask::Clear && depth) --depth;
    }
}

void UiLayers::Update(int width, int height, const std::vector<int>& cuts) {
    uint16_t before = 0;
    for (auto& [number, layer] : layers) {
        if (!layer.shape) {
            layer.shape = std::make_unique<Shape>(std::make_shared<Buffers>(Buffers::Layout::Ui, true), *stage->flat);
            layer.shape->SetBoundless();
            layer.shape->hasPlacement = true;
        }
        layer.shape->setVisibilityFlags(UiFlag(size_t(std::count_if(cuts.begin(), cuts.end(), [&](int cut) { return cut < number; }))));
        layer.shape->placement = Ogre::Matrix4(2.0f / float(width), 0, 0, -1, 0, 2.0f / float(height), 0, -1, 0, 0, 1, 0, 0, 0, 0, 1);
        const bool isMoved = std::exchange(layer.before, before) != before;
        if (UpdateTextures(layer) || isMoved || layer.isNew) Fill(layer);
        before += uint16_t(layer.picture.batches.size());
    }
}

} // namespace engine::ogre
