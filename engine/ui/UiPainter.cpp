#include "engine/ui/UiPainter.h"

#include "engine/app/Window.h"
#include "engine/object/Transform.h"

#include <algorithm>
#include <cmath>

namespace engine {

// ---- meshes ----

void UiMesh::AddQuad(const Rect& area, Vector2 uvLowerLeft, Vector2 uvUpperRight, const Colour& colour) {
    const uint32_t first = uint32_t(vertices.size());
    vertices.push_back({{area.x, area.y}, uvLowerLeft, colour});
    vertices.push_back({{area.x, area.y + area.height}, {uvLowerLeft.x, uvUpperRight.y}, colour});
    vertices.push_back({{area.x + area.width, area.y + area.height}, uvUpperRight, colour});
    vertices.push_back({{area.x + area.width, area.y}, {uvUpperRight.x, uvLowerLeft.y}, colour});
    for (const uint32_t corner : {0u, 1u, 2u, 0u, 2u, 3u}) indices.push_back(first + corner);
}

void UiMesh::Append(const UiMesh& other) {
    const uint32_t first = uint32_t(vertices.size());
    vertices.insert(vertices.end(), other.vertices.begin(), other.vertices.end());
    for (const uint32_t index : other.indices) indices.push_back(first + index);
}

static UiMesh::Vertex FloatRange(const UiMesh::Vertex& a, const UiMesh::Vertex& b, float fraction) {
    const auto mix = [&](float from, float to) { return from + (to - from) * fraction; };
    return {a.position + (b.position - a.position) * fraction,
            a.uv + (b.uv - a.uv) * fraction,
            {mix(a.colour.r, b.colour.r), mix(a.colour.g, b.colour.g), mix(a.colour.b, b.colour.b), mix(a.colour.a, b.colour.a)}};
}

UiMesh UiMesh::CutAlong(Vector2 point, Vector2 direction) const {
    UiMesh result;
    const auto side = [&](const Vertex& vertex) {
        const Vector2 away = vertex.position - point;
        return direction.x * away.y - direction.y * away.x;
    };
    for (size_t i = 0; i + 2 < indices.size(); i += 3) {
        const Vertex* corners[3] = {&vertices[indices[i]], &vertices[indices[i + 1]], &vertices[indices[i + 2]]};
        const uint32_t first = uint32_t(result.vertices.size());
        for (int c = 0; c < 3; ++c) {
            const Vertex &from = *corners[c], &to = *corners[(c + 1) % 3];
            const float sideFrom = side(from), sideTo = side(to);
            if (sideFrom >= 0) result.vertices.push_back(from);
            if ((sideFrom >= 0) != (sideTo >= 0)) result.vertices.push_back(FloatRange(from, to, sideFrom / (sideFrom - sideTo)));
        }
        const uint32_t count = uint32_t(result.vertices.size()) - first;
        for (uint32_t c = 2; c < count; ++c)
            for (const uint32_t corner : {0u, c - 1, c}) result.indices.push_back(first + corner);
    }
    return result;
}

// ---- the painter ----

void UiPainter::SetPlace(const Transform& transform) {
    const Vector3 place = transform.Position(), scale = transform.Scale();
    const Vector3 right = transform.Right() * scale.x, up = transform.Up() * scale.y;
    origin = {place.x, place.y};
    axisX = {right.x, right.y};
    axisY = {up.x, up.y};
    pixelsPerUnit = std::max(axisX.Length(), axisY.Length());
    constexpr float hardlyTurned = 1e-4f;
    // Also as wide as it is high: sharp glyphs are not stretched.
    isUpright = axisX.x > 0 && std::abs(axisX.x - axisY.y) < 1e-3f * axisX.x && std::abs(axisX.y) < hardlyTurned * axisX.x &&
                std::abs(axisY.x) < hardlyTurned * axisY.y;
}

void UiPainter::UseTexture(const std::shared_ptr<const Texture>& texture) {
    if (!picture.batches.empty()) {
        const UiPicture::Batch& last = picture.batches.back();
        if (last.texture == texture && last.mask == state.mask) return;
    }
    picture.batches.push_back({texture, state.mask, uint32_t(picture.indices.size()), 0});
}

// Half of the time of drawing anew went into rounding colours with all the care of Colour::ToBytes.
static uint32_t PackColour(const Colour& colour, float alpha) {
    const auto byte = [](float part) { return uint32_t(std::clamp(part, 0.0f, 1.0f) * 255 + 0.5f); };
    return byte(colour.r) | byte(colour.g) << 8 | byte(colour.b) << 16 | byte(colour.a * alpha) << 24;
}

// What lies outside the clip is cut off here: pixels that are thrown away later cost as much as those that are seen.
void UiPainter::AddTriangles(std::span<const UiMesh::Vertex> corners, std::span<const uint32_t> order) {
    constexpr float huge = 1e9f;
    Vector2 low{huge, huge}, high{-huge, -huge};
    for (const auto& [place, uv, colour] : corners) {
        low = {std::min(low.x, place.x), std::min(low.y, place.y)};
        high = {std::max(high.x, place.x), std::max(high.y, place.y)};
    }
    const auto [left, bottom, right, top] = state.clip;
    if (high.x <= left || high.y <= bottom || low.x >= right || low.y >= top) return;
    UiMesh cut;
    if (low.x < left || low.y < bottom || high.x > right || high.y > top) {
        cut = {{corners.begin(), corners.end()}, {order.begin(), order.end()}};
        cut = cut.CutAlong({left, bottom}, {1, 0}).CutAlong({right, bottom}, {0, 1}).CutAlong({right, top}, {-1, 0}).CutAlong({left, top}, {0, -1});
        corners = cut.vertices;
        order = cut.indices;
    }
    const uint32_t first = uint32_t(picture.vertices.size());
    for (const auto& [place, uv, colour] : corners) picture.vertices.push_back({place, uv, PackColour(colour, state.alpha)});
    for (const uint32_t corner : order) picture.indices.push_back(first + corner);
    picture.batches.back().indexCount += uint32_t(order.size());
}

void UiPainter::Add(const UiMesh& mesh, const std::shared_ptr<const Texture>& texture) {
    if (mesh.indices.empty() || state.alpha <= 0) return;
    UseTexture(texture);
    const Vector2 white = GlyphAtlas::WhiteSpot();
    inPixels.clear();
    for (const UiMesh::Vertex& vertex : mesh.vertices) inPixels.push_back({ToPixels(vertex.position), texture ? vertex.uv : white, vertex.colour});
    AddTriangles(inPixels, mesh.indices);
}

static bool IsInSight(const float* clip, Vector2 place, float reach) {
    const float right = std::min(clip[2], float(Window::Width())), top = std::min(clip[3], float(Window::Height()));
    return place.x + reach > std::max(clip[0], 0.0f) && place.y + reach > std::max(clip[1], 0.0f) && place.x - reach < right && place.y - reach < top;
}

void UiPainter::AddGlyph(const Font::Glyph& glyph, Vector2 pen, float size, const Colour& colour, float outline, bool isCoarse) {
    if (!glyph.face || state.alpha <= 0 || colour.a <= 0) return;
    float pixelSize = size * pixelsPerUnit;
    if (pixelSize < 1) return;
    const float wanted = pixelSize;
    // Text that grows or shrinks takes one of a few sizes, stretched; so does very large text.
    if (isCoarse) pixelSize = std::exp2(std::ceil(std::log2(pixelSize) * 2) / 2);
    constexpr float largest = 300;
    pixelSize = std::min(pixelSize, largest);
    const float stretch = wanted / pixelSize;
    const float unit = 1 / pixelsPerUnit * stretch;

    // Sharp text stands on whole pixel rows; small text keeps its even spacing by quarter pixels.
    Vector2 place = ToPixels(pen);
    // Long texts scroll through a frame, and few of their glyphs are in it.
    if (!IsInSight(state.clip, place, 4 * wanted)) return;
    int phase = 0;
    const bool isSharp = isUpright && stretch == 1;
    if (isSharp) {
        place.y = std::round(place.y);
        constexpr float smallText = 32;
        if (pixelSize <= smallText) {
            const float quarters = std::floor(place.x * 4 + 0.5f);
            place.x = std::floor(quarters / 4);
            phase = int(quarters - place.x * 4);
        } else {
            place.x = std::round(place.x);
        }
    }
    const GlyphAtlas::Image& image = GlyphAtlas::Get(glyph, pixelSize, phase, outline * pixelSize / size);
    if (image.width <= 0) return;
    UseTexture(nullptr);
    const Vector2 right = isSharp ? Vector2{1, 0} : axisX * unit, up = isSharp ? Vector2{0, 1} : axisY * unit;
    const float bottom = image.top - image.height;
    const Vector2 lowerLeft = place + right * image.left + up * bottom, across = right * image.width, upwards = up * image.height;
    const UiMesh::Vertex corners[] = {{lowerLeft, {image.uvMin.x, image.uvMax.y}, colour},
                                      {lowerLeft + upwards, image.uvMin, colour},
                                      {lowerLeft + upwards + across, {image.uvMax.x, image.uvMin.y}, colour},
                                      {lowerLeft + across, image.uvMax, colour}};
    static constexpr uint32_t order[] = {0, 1, 2, 0, 2, 3};
    AddTriangles(corners, order);
}

UiPicture UiPainter::Finish() {
    const std::shared_ptr<const Texture> glyphs = picture.vertices.empty() ? nullptr : GlyphAtlas::Picture();
    for (UiPicture::Batch& batch : picture.batches)
        if (!batch.texture) batch.texture = glyphs;
    return std::move(picture);
}

} // namespace engine
