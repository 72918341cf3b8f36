#include "engine/ui/WorldText.h"

#include "engine/render/Camera.h"

#include <algorithm>
#include <cmath>

namespace engine {

static const RegisterComponent<WorldText> worldText("WorldText");

void WorldText::Describe(Fields& fields) {
    Component::Describe(fields);
    fields("text", text)("font", font)("height", height)("width", width)("align", align)("colour", colour)("outline", outline)("outlineColour", outlineColour);
    fields("hasMarkup", hasMarkup)("facesCamera", facesCamera)("isInFront", isInFront)("steadyWithin", steadyWithin);
    fields.Operation("SetText", &WorldText::SetText, this);
}

void WorldText::SetText(const std::string& newText) {
    isStale = isStale || text != newText;
    text = newText;
}

void WorldText::SetMarkup(bool on) {
    isStale = isStale || hasMarkup != on;
    hasMarkup = on;
}

void WorldText::SetColour(const Colour& newColour) {
    isStale = isStale || !(colour == newColour);
    colour = newColour;
}

void WorldText::SetHeight(float metres) {
    isStale = isStale || height != metres;
    height = metres;
}

void WorldText::Activated() {
    if (!view) {
        MeshView* copied = object.Get<MeshView>();
        view = copied ? copied : &object.Add<MeshView>();
        view->castsShadows = view->receivesShadows = false;
    }
    view->SetEnabled(true);
    isStale = true;
}

void WorldText::Deactivated() {
    if (view) view->SetEnabled(false);
}

// All texts share a material, those in front another, and it the atlas of the user interface.
static std::shared_ptr<const Material> GlyphMaterial(bool isInFront) {
    constexpr int afterGlass = 3500;
    static std::weak_ptr<Material> materials[2];
    std::weak_ptr<Material>& shared = materials[isInFront];
    std::shared_ptr<Material> material = shared.lock();
    if (!material) {
        material = Material::Make("unlit");
        material->SetBlend(Material::Blend::Alpha);
        material->SetDoubleSided(true);
        material->SetKeyword("IN_FRONT", isInFront);
        if (isInFront) material->SetRenderQueue(afterGlass);
        shared = material;
    }
    const std::shared_ptr<const Texture> glyphs = GlyphAtlas::Picture();
    if (material->GetTexture("_BaseMap") != glyphs) material->SetTexture("_BaseMap", glyphs);
    return material;
}

void WorldText::Build() {
    constexpr float pixelSize = 64; // a line; enough for a car's length of distance
    TextLayout::Style style;
    style.font = font ? font.value.get() : &Font::Default();
    style.size = height;
    style.align = align;
    style.hasMarkup = hasMarkup;
    style.isWrapped = false;
    TextLayout layout = TextLayout::Make(text, style);
    layout = TextLayout::Make(text, style, layout.size.x); // aligned among its own lines
    const Vector2 corner{-layout.size.x / 2, layout.size.y / 2};

    auto mesh = std::make_shared<MeshData>();
    mesh->parts.push_back({"text", {}});
    const auto add = [&](float thickness, const Colour* forced) {
        for (const TextLayout::Glyph& glyph : layout.glyphs) {
            const float pixels = pixelSize * glyph.size / height, unit = glyph.size / pixels;
            const GlyphAtlas::Image& image = GlyphAtlas::Get(glyph.glyph, pixels, 0, thickness * pixelSize);
            if (image.width <= 0) continue;
            Colour shade = forced ? *forced : glyph.hasOwnColour ? glyph.colour : colour;
            if (forced || glyph.hasOwnColour) shade.a *= colour.a;
            if (!forced && glyph.glyph.isColoured) shade = Colour::White().WithAlpha(shade.a);
            const uint32_t first = uint32_t(mesh->vertices.size()), packed = shade.ToBytes();
            const float left = corner.x + glyph.x + glyph.offset.x + image.left * unit, top = corner.y + glyph.y + glyph.offset.y + image.top * unit;
            const float right = left + image.width * unit, bottom = top - image.height * unit;
            const Vector3 towardsReader{0, 0, -1};
            mesh->vertices.push_back({{left, bottom, 0}, towardsReader, {image.uvMin.x, image.uvMax.y}, packed});
            mesh->vertices.push_back({{left, top, 0}, towardsReader, image.uvMin, packed});
            mesh->vertices.push_back({{right, top, 0}, towardsReader, {image.uvMax.x, image.uvMin.y}, packed});
            mesh->vertices.push_back({{right, bottom, 0}, towardsReader, image.uvMax, packed});
            for (const uint32_t index : {0u, 1u, 2u, 0u, 2u, 3u}) mesh->parts[0].indices.push_back(first + index);
        }
    };
    if (outline > 0) add(outline, &outlineColour);
    add(0, nullptr);
    if (const float share = width / std::max(layout.size.x, 1e-3f); width > 0 && share < 1)
        for (MeshData::Vertex& vertex : mesh->vertices)
            vertex.position = {vertex.position.x * share, vertex.position.y * std::sqrt(share), 0}; // narrow, rather than tiny
    mesh->UpdateBounds();
    view->SetMesh(mesh->vertices.empty() ? nullptr : mesh);
    view->SetAllMaterials(GlyphMaterial(isInFront));
}

void WorldText::LateFrame() {
    if (!view) return;
    // The atlas may lose its places while the text is set; then once more.
    for (int attempt = 0; attempt < 3 && (isStale || glyphGeneration != GlyphAtlas::Generation()); ++attempt) {
        isStale = false;
        glyphGeneration = GlyphAtlas::Generation();
        Build();
    }
    const Camera* camera = facesCamera ? Camera::Main() : nullptr;
    if (!camera) return;
    transform.SetRotation(camera->transform.Rotation());
    if (steadyWithin > 0) transform.SetLocalScale(std::min(Distance(transform.Position(), camera->transform.Position()) / steadyWithin, 1.0f));
}

} // namespace engine
