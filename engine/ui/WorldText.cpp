/*
 * Turns a string into a mesh of textured quads and shows it through a MeshView on the same object.
 * The setters only mark the mesh as outdated; LateFrame then picks a resolution, lays out the
 * text, adds the glyphs and hands mesh and material to the view. Glyph images come from the shared
 * GlyphAtlas, so a change of its generation also makes a text build its mesh again. Turning
 * towards the camera changes only the transform.
 */
#include "engine/ui/WorldText.h"

#include "engine/render/Camera.h"

#include <algorithm>
#include <cmath>
#include <map>

namespace engine {

static const RegisterComponent<WorldText> worldText("WorldText");

void WorldText::Describe(Fields& fields) {
    Component::Describe(fields);
    fields("text", text)("font", font)("height", height)("width", width)("align", align)("colour", colour)("outline", outline)("outlineColour", outlineColour);
    fields("hasMarkup", hasMarkup)("facesCamera", facesCamera)("isInFront", isInFront)("isOnOpaqueSurface", isOnOpaqueSurface);
    fields("steadyWithin", steadyWithin);
    fields.Operation("SetText", &WorldText::SetText, this);
}

void WorldText::SetText(const std::string& newText) {
    if (text == newText) return;
    text = newText;
    isMeshOutdated = true;
}

void WorldText::SetMarkupEnabled(bool isOn) {
    if (hasMarkup == isOn) return;
    hasMarkup = isOn;
    isMeshOutdated = true;
}

void WorldText::SetColour(const Colour& newColour) {
    if (colour == newColour) return;
    colour = newColour;
    isMeshOutdated = true;
}

void WorldText::SetHeight(float metres) {
    if (height == metres) return;
    height = metres;
    isMeshOutdated = true;
}

void WorldText::SetOnOpaqueSurface(bool isOn) {
    if (isOnOpaqueSurface == isOn) return;
    isOnOpaqueSurface = isOn;
    // The vertices stay the same, but UpdateMesh is also the place where the material of the
    // render queue is assigned.
    isMeshOutdated = true;
}

void WorldText::Activated() {
    if (!view) {
        MeshView* existingView = object.Get<MeshView>(); // exists if this object was copied
        view = existingView ? existingView : &object.Add<MeshView>();
        view->castsShadows = view->receivesShadows = false;
    }
    view->SetEnabled(true);
    // Fields such as `width` and `outline` have no setter, so this picks up the values they have
    // by now.
    isMeshOutdated = true;
}

void WorldText::Deactivated() {
    if (view) view->SetEnabled(false);
}

// ---- the mesh ----

// Render queues. Higher values are drawn later.
constexpr int queueBeforeTransparentObjects = 2900;
constexpr int queueOfTransparentObjects = 3000;
constexpr int queueAfterTransparentObjects = 3500;

int WorldText::RenderQueue() const {
    if (isInFront) return queueAfterTransparentObjects;
    return isOnOpaqueSurface ? queueBeforeTransparentObjects : queueOfTransparentObjects;
}

static std::shared_ptr<Material> CreateGlyphMaterial(int renderQueue) {
    const std::shared_ptr<Material> material = Material::Make("unlit");
    material->SetBlend(Material::Blend::Alpha);
    // The keyword depends on the queue alone, so the queue is enough to identify a shared
    // material.
    material->SetKeyword("IN_FRONT", renderQueue == queueAfterTransparentObjects);
    material->SetRenderQueue(renderQueue);
    return material;
}

// Returns the material that all texts in this render queue share.
static std::shared_ptr<const Material> GlyphMaterial(int renderQueue) {
    // The map keeps no material alive. Once the last owner is gone, lock() returns null and a new
    // material is made.
    static std::map<int, std::weak_ptr<Material>> materials; // by render queue
    std::weak_ptr<Material>& sharedMaterial = materials[renderQueue];
    std::shared_ptr<Material> material = sharedMaterial.lock();
    if (!material) {
        material = CreateGlyphMaterial(renderQueue);
        sharedMaterial = material;
    }
    // UpdateMesh calls this after adding its glyphs, so that the texture can include them.
    const std::shared_ptr<const Texture> glyphTexture = GlyphAtlas::UpdateTexture();
    if (material->GetTexture("_BaseMap") != glyphTexture) material->SetTexture("_BaseMap", glyphTexture);
    return material;
}

TextLayout WorldText::CreateLayout() const {
    TextLayout::Style style;
    style.font = font ? font.value.get() : &Font::Default();
    style.size = height;
    style.align = align;
    style.hasMarkup = hasMarkup;
    style.isWrapped = false;
    const float widthOfLongestLine = TextLayout::Make(text, style).size.x;
    return TextLayout::Make(text, style, widthOfLongestLine); // aligns shorter lines with the longest
}

Colour WorldText::ColourOf(const TextLayout::Glyph& glyph, const GlyphLayer& layer) const {
    // The outline fades with the text: if both have alpha 0.5, the outline is drawn with 0.25.
    if (layer.colour) return layer.colour->WithAlpha(layer.colour->a * colour.a);
    const Colour textColour = glyph.hasOwnColour ? glyph.colour.WithAlpha(glyph.colour.a * colour.a) : colour;
    const bool isEmoji = glyph.glyph.isColoured;
    return isEmoji ? Colour::White().WithAlpha(textColour.a) : textColour; // emoji keep their own colours
}

void WorldText::AddGlyphs(const TextLayout& layout, const GlyphLayer& layer, MeshData& mesh) const {
    const Vector2 origin{-layout.size.x / 2, layout.size.y / 2};
    for (const TextLayout::Glyph& glyph : layout.glyphs) {
        // Markup can change the size of single glyphs. With resolution 64 and height 0.5, a glyph
        // of size 0.25 is drawn at 32 pixels. The outline stays 0.06 * 64 = 3.84 pixels wide for
        // glyphs of every size.
        const float pixelSize = resolution * glyph.size / height;
        const GlyphAtlas::Image& image = GlyphAtlas::FindOrDraw(glyph.glyph, pixelSize, 0, layer.outline * resolution);
        if (image.width <= 0) continue;
        const float metresPerPixel = glyph.size / pixelSize;
        const float left = origin.x + glyph.x + glyph.offset.x + image.left * metresPerPixel;
        const float top = origin.y + glyph.y + glyph.offset.y + image.top * metresPerPixel;
        const float right = left + image.width * metresPerPixel, bottom = top - image.height * metresPerPixel;

        // Points against the forward direction, towards a camera that sees the text from the
        // front.
        const Vector3 normal{0, 0, -1};
        const uint32_t glyphColour = ColourOf(glyph, layer).ToBytes();
        const uint32_t firstIndex = uint32_t(mesh.vertices.size());
        // Positions grow upwards but texture coordinates grow downwards, so the bottom corners use
        // uvMax.y.
        mesh.vertices.push_back({{left, bottom, 0}, normal, {image.uvMin.x, image.uvMax.y}, glyphColour});
        mesh.vertices.push_back({{left, top, 0}, normal, image.uvMin, glyphColour});
        mesh.vertices.push_back({{right, top, 0}, normal, {image.uvMax.x, image.uvMin.y}, glyphColour});
        mesh.vertices.push_back({{right, bottom, 0}, normal, image.uvMax, glyphColour});
        for (const uint32_t corner : {0u, 1u, 2u, 0u, 2u, 3u}) mesh.parts[0].indices.push_back(firstIndex + corner);
    }
}

void WorldText::UpdateMesh() {
    const TextLayout layout = CreateLayout();
    auto mesh = std::make_shared<MeshData>();
    // AddGlyphs appends to parts[0], so this part must exist first.
    mesh->parts.push_back({"text", {}});
    // Both layers lie in the same plane and share one part. The outline is added first so that the
    // text is drawn over it.
    if (outline > 0) AddGlyphs(layout, {.outline = outline, .colour = outlineColour}, *mesh);
    AddGlyphs(layout, {}, *mesh);

    // A text 4 m wide with a limit of 1 m gets a width factor of 0.25 and a height factor of 0.5.
    // The lower bound prevents a division by zero for an empty layout.
    const float widthFactor = width / std::max(layout.size.x, 1e-3f);
    const bool isTooWide = width > 0 && widthFactor < 1;
    if (isTooWide) {
        const float heightFactor = std::sqrt(widthFactor); // reduce the height less than the width, because the text would become too small to read
        for (MeshData::Vertex& vertex : mesh->vertices) vertex.position = {vertex.position.x * widthFactor, vertex.position.y * heightFactor, 0};
    }
    mesh->UpdateBounds();
    view->SetMesh(mesh->vertices.empty() ? nullptr : mesh);
    view->SetAllMaterials(GlyphMaterial(RenderQueue()));
}

// ---- each frame ----

void WorldText::LateFrame() {
    if (!view) return;
    // Must run before the loop, because it can mark the mesh as outdated.
    UpdateResolution();
    // If the glyph atlas becomes full while the mesh is created, it is cleared, and the mesh must be created again.
    constexpr int maxAttempts = 3;
    for (int attempt = 0; attempt < maxAttempts; ++attempt) {
        const bool hasAtlasChanged = glyphGeneration != GlyphAtlas::Generation();
        if (!isMeshOutdated && !hasAtlasChanged) break;
        isMeshOutdated = false;
        // Stored before UpdateMesh, so that clearing the atlas during the update shows up as a
        // difference in the next pass. If the last attempt fails too, the next frame tries again.
        glyphGeneration = GlyphAtlas::Generation();
        UpdateMesh();
    }
    if (facesCamera) FaceCamera();
}

// Returns the lowest resolution at which a text of this height on the screen looks sharp.
static float LowestSharpResolution(float pixelsOnScreen) {
    for (const float resolution : {8, 12, 18, 28, 42})
        if (resolution >= pixelsOnScreen) return resolution;
    return WorldText::maxResolution;
}

// Uses smaller glyph images while the text is small on the screen. Large images would flicker, because the texture has no mipmaps.
void WorldText::UpdateResolution() {
    const Camera* camera = Camera::Main();
    // With an orthographic camera, the size on the screen doesn't depend on the distance, so the
    // resolution is left as it is.
    if (!camera || camera->orthographicSize > 0) return;
    const float distance = std::max(Distance(transform.Position(), camera->transform.Position()), camera->nearDistance);
    // The visible height at this distance is 2 * distance * HalfViewHeight. For 1080 pixels, 10 m
    // and a half height of 0.5, a metre covers 108 pixels, and a text of 0.5 m covers 54.
    const float pixelsPerMetre = camera->PixelRect().height / (2 * distance * camera->HalfViewHeight());
    const float pixelsOnScreen = height * transform.Scale().y * pixelsPerMetre;

    // Only reduce the resolution when the text is clearly smaller. Otherwise, tiny movements could change it back and forth.
    const float lowest = LowestSharpResolution(pixelsOnScreen);
    // At 27 pixels, the range is 28 to 42, so both values are kept. A text at 42 only drops to 28
    // once 1.1 times its size is at most 28, which is below about 25.5 pixels. Increases happen at
    // once.
    const float highest = LowestSharpResolution(pixelsOnScreen * 1.1f);
    const float newResolution = std::clamp(resolution, lowest, highest);
    if (newResolution == resolution) return;
    resolution = newResolution;
    isMeshOutdated = true;
}

void WorldText::FaceCamera() {
    const Camera* camera = Camera::Main();
    if (!camera) return;
    // Copying the rotation keeps the text parallel to the screen, even at its edges.
    transform.SetRotation(camera->transform.Rotation());
    if (steadyWithin <= 0) return;
    const float distance = Distance(transform.Position(), camera->transform.Position());
    // With steadyWithin 10, a camera at 4 m gives a scale of 0.4, and the text looks as large as
    // at 10 m. This replaces any other local scale in each frame.
    transform.SetLocalScale(std::min(distance / steadyWithin, 1.0f));
}

} // namespace engine
