#include "engine/ui/UiPainter.h"

#include "engine/app/Window.h"
#include "engine/math/Scalar.h"
#include "engine/object/Transform.h"

#include <algorithm>
#include <cmath>

namespace engine {

// ---- meshes ----

void UiMesh::AddQuad(const Rect& area, Vector2 uvLowerLeft, Vector2 uvUpperRight, const Colour& colour) {
    const uint32_t firstIndex = uint32_t(vertices.size());
    vertices.push_back({{area.x, area.y}, uvLowerLeft, colour});
    vertices.push_back({{area.x, area.y + area.height}, {uvLowerLeft.x, uvUpperRight.y}, colour});
    vertices.push_back({{area.x + area.width, area.y + area.height}, uvUpperRight, colour});
    vertices.push_back({{area.x + area.width, area.y}, {uvUpperRight.x, uvLowerLeft.y}, colour});
    for (const uint32_t corner : {0u, 1u, 2u, 0u, 2u, 3u}) indices.push_back(firstIndex + corner);
}

void UiMesh::Append(const UiMesh& other) {
    const uint32_t firstIndex = uint32_t(vertices.size());
    vertices.insert(vertices.end(), other.vertices.begin(), other.vertices.end());
    for (const uint32_t index : other.indices) indices.push_back(firstIndex + index);
}

static UiMesh::Vertex Interpolate(const UiMesh::Vertex& from, const UiMesh::Vertex& to, float fraction) {
    return {Lerp(from.position, to.position, fraction), Lerp(from.uv, to.uv, fraction), Lerp(from.colour, to.colour, fraction)};
}

UiMesh UiMesh::CutToLeftOf(Vector2 point, Vector2 direction) const {
    // Positive to the left of the line, negative to its right.
    const auto signedDistance = [&](const Vertex& vertex) {
        const Vector2 offset = vertex.position - point;
        return direction.x * offset.y - direction.y * offset.x;
    };
    UiMesh remainingMesh;
    for (size_t i = 0; i + 2 < indices.size(); i += 3) {
        const Vertex* triangle[3] = {&vertices[indices[i]], &vertices[indices[i + 1]], &vertices[indices[i + 2]]};
        const uint32_t firstIndex = uint32_t(remainingMesh.vertices.size());
        for (int corner = 0; corner < 3; ++corner) {
            const Vertex &from = *triangle[corner], &to = *triangle[(corner + 1) % 3];
            const float fromDistance = signedDistance(from), toDistance = signedDistance(to);
            const bool crossesLine = (fromDistance >= 0) != (toDistance >= 0);
            if (fromDistance >= 0) remainingMesh.vertices.push_back(from);
            if (crossesLine) remainingMesh.vertices.push_back(Interpolate(from, to, fromDistance / (fromDistance - toDistance)));
        }
        // What is left of the triangle has up to four corners. Split it into triangles again.
        const uint32_t cornerCount = uint32_t(remainingMesh.vertices.size()) - firstIndex;
        for (uint32_t last = 2; last < cornerCount; ++last)
            for (const uint32_t corner : {0u, last - 1, last}) remainingMesh.indices.push_back(firstIndex + corner);
    }
    return remainingMesh;
}

// ---- the painter ----

void PixelArea::ShrinkTo(const Rect& area) {
    left = std::max(left, area.x);
    bottom = std::max(bottom, area.y);
    right = std::min(right, area.x + area.width);
    top = std::min(top, area.y + area.height);
}

void UiPainter::SetTransform(const Transform& transform) {
    const Vector3 position = transform.Position(), scale = transform.Scale();
    const Vector3 right = transform.Right() * scale.x, up = transform.Up() * scale.y;
    origin = {position.x, position.y};
    axisX = {right.x, right.y};
    axisY = {up.x, up.y};
    pixelsPerUnit = std::max(axisX.Length(), axisY.Length());

    constexpr float rotationTolerance = 1e-4f, stretchTolerance = 1e-3f;
    const bool pointsRight = axisX.x > 0;
    const bool isAsWideAsHigh = std::abs(axisX.x - axisY.y) < stretchTolerance * axisX.x;
    const bool isUnrotated = std::abs(axisX.y) < rotationTolerance * axisX.x && std::abs(axisY.x) < rotationTolerance * axisY.y;
    isPixelAligned = pointsRight && isAsWideAsHigh && isUnrotated;
}

void UiPainter::StartBatchIfNecessary(const std::shared_ptr<const Texture>& texture) {
    if (!geometry.batches.empty()) {
        const UiGeometry::Batch& lastBatch = geometry.batches.back();
        if (lastBatch.texture == texture && lastBatch.mask == state.mask) return;
    }
    geometry.batches.push_back({texture, state.mask, uint32_t(geometry.indices.size()), 0});
}

// Packs a colour like Colour::ToBytes, but rounds in a simpler way. This function is called for each vertex, and the exact rounding took half of
// the painting time.
static uint32_t PackColour(const Colour& colour, float alpha) {
    const auto toByte = [](float component) { return uint32_t(std::clamp(component, 0.0f, 1.0f) * 255 + 0.5f); };
    return toByte(colour.r) | toByte(colour.g) << 8 | toByte(colour.b) << 16 | toByte(colour.a * alpha) << 24;
}

static PixelArea BoundsOf(std::span<const UiMesh::Vertex> vertices) {
    constexpr float huge = 1e9f;
    PixelArea bounds{.left = huge, .bottom = huge, .right = -huge, .top = -huge};
    for (const UiMesh::Vertex& vertex : vertices) {
        bounds.left = std::min(bounds.left, vertex.position.x);
        bounds.bottom = std::min(bounds.bottom, vertex.position.y);
        bounds.right = std::max(bounds.right, vertex.position.x);
        bounds.top = std::max(bounds.top, vertex.position.y);
    }
    return bounds;
}

void UiPainter::AddClipped(std::span<const UiMesh::Vertex> vertices, std::span<const uint32_t> indices) {
    const PixelArea& clip = state.clip;
    const PixelArea bounds = BoundsOf(vertices);
    const bool isOutside = bounds.right <= clip.left || bounds.top <= clip.bottom || bounds.left >= clip.right || bounds.bottom >= clip.top;
    if (isOutside) return;
    const bool isInside = bounds.left >= clip.left && bounds.bottom >= clip.bottom && bounds.right <= clip.right && bounds.top <= clip.top;
    if (isInside) {
        AddUnclipped(vertices, indices);
        return;
    }
    // Cut off the hidden parts here. If the renderer had to discard their pixels, they would take as much time as visible ones.
    UiMesh mesh{{vertices.begin(), vertices.end()}, {indices.begin(), indices.end()}};
    mesh = mesh.CutToLeftOf({clip.left, clip.bottom}, {1, 0});
    mesh = mesh.CutToLeftOf({clip.right, clip.bottom}, {0, 1});
    mesh = mesh.CutToLeftOf({clip.right, clip.top}, {-1, 0});
    mesh = mesh.CutToLeftOf({clip.left, clip.top}, {0, -1});
    AddUnclipped(mesh.vertices, mesh.indices);
}

void UiPainter::AddUnclipped(std::span<const UiMesh::Vertex> vertices, std::span<const uint32_t> indices) {
    const uint32_t firstIndex = uint32_t(geometry.vertices.size());
    for (const UiMesh::Vertex& vertex : vertices) geometry.vertices.push_back({vertex.position, vertex.uv, PackColour(vertex.colour, state.alpha)});
    for (const uint32_t index : indices) geometry.indices.push_back(firstIndex + index);
    geometry.batches.back().indexCount += uint32_t(indices.size());
}

void UiPainter::Add(const UiMesh& mesh, const std::shared_ptr<const Texture>& texture) {
    if (mesh.indices.empty() || state.alpha <= 0) return;
    StartBatchIfNecessary(texture);
    const Vector2 whiteUv = GlyphAtlas::WhiteUv();
    pixelVertices.clear();
    for (const UiMesh::Vertex& vertex : mesh.vertices) {
        const Vector2 uv = texture ? vertex.uv : whiteUv;
        pixelVertices.push_back({ToPixels(vertex.position), uv, vertex.colour});
    }
    AddClipped(pixelVertices, mesh.indices);
}

// ---- glyphs ----

// Returns true if something within `radius` pixels of a position could be visible.
bool UiPainter::CouldBeVisible(Vector2 position, float radius) const {
    PixelArea visibleArea = state.clip;
    visibleArea.ShrinkTo({0, 0, float(Window::Width()), float(Window::Height())});
    return position.x + radius > visibleArea.left && position.y + radius > visibleArea.bottom && position.x - radius < visibleArea.right &&
           position.y - radius < visibleArea.top;
}

// Returns the size in pixels at which a glyph is drawn into the atlas. If it differs from the shown size, the image is stretched.
static float ImageSizeFor(float shownSize, bool isScaling) {
    constexpr float maxImageSize = 300;
    if (!isScaling) return std::min(shownSize, maxImageSize);
    // Round up to one of a few sizes. Otherwise the atlas would fill up with an image for every frame.
    const float stepsPerDoubling = 2;
    const float roundedSize = std::exp2(std::ceil(std::log2(shownSize) * stepsPerDoubling) / stepsPerDoubling);
    return std::min(roundedSize, maxImageSize);
}

namespace {
struct PixelPen {
    Vector2 position;     // window pixels
    int quarterPixel = 0; // the glyph is drawn this many quarters of a pixel farther right
};
} // namespace

// Moves a pen position to whole pixels, so that the glyph looks sharp. Small text is only moved to quarters of a pixel horizontally, because
// its letters would otherwise be spaced unevenly.
static PixelPen SnapToPixels(Vector2 pen, float pixelSize) {
    constexpr float maxSmallText = 32; // pixels
    const float y = std::round(pen.y);
    if (pixelSize > maxSmallText) return {{std::round(pen.x), y}, 0};
    const float quarters = std::floor(pen.x * 4 + 0.5f);
    const float x = std::floor(quarters / 4);
    return {{x, y}, int(quarters - x * 4)};
}

void UiPainter::AddGlyph(const Font::Glyph& glyph, Vector2 pen, const GlyphStyle& style) {
    if (!glyph.face || state.alpha <= 0 || style.colour.a <= 0) return;
    const float shownSize = style.size * pixelsPerUnit;
    if (shownSize < 1) return;
    const Vector2 exactPosition = ToPixels(pen);
    const float maxGlyphExtent = 4 * shownSize;
    if (!CouldBeVisible(exactPosition, maxGlyphExtent)) return; // saves much time in long texts, most of which is scrolled out of view

    const float imageSize = ImageSizeFor(shownSize, style.isScaling);
    const float stretch = shownSize / imageSize;
    const bool isShownPixelByPixel = isPixelAligned && stretch == 1;
    const PixelPen pixelPen = isShownPixelByPixel ? SnapToPixels(exactPosition, imageSize) : PixelPen{exactPosition};
    const float outlineInPixels = style.outline * imageSize / style.size;
    const GlyphAtlas::Image& image = GlyphAtlas::FindOrDraw(glyph, imageSize, pixelPen.quarterPixel, outlineInPixels);
    if (image.width <= 0) return;

    const float unitsPerImagePixel = 1 / pixelsPerUnit * stretch;
    const Vector2 right = isShownPixelByPixel ? Vector2{1, 0} : axisX * unitsPerImagePixel;
    const Vector2 up = isShownPixelByPixel ? Vector2{0, 1} : axisY * unitsPerImagePixel;
    AddGlyphImage(image, pixelPen.position, right, up, style.colour);
}

void UiPainter::AddGlyphImage(const GlyphAtlas::Image& image, Vector2 pen, Vector2 right, Vector2 up, const Colour& colour) {
    const float bottom = image.top - image.height;
    const Vector2 lowerLeft = pen + right * image.left + up * bottom;
    const Vector2 width = right * image.width, height = up * image.height;
    const UiMesh::Vertex corners[] = {{lowerLeft, {image.uvMin.x, image.uvMax.y}, colour},
                                      {lowerLeft + height, image.uvMin, colour},
                                      {lowerLeft + height + width, {image.uvMax.x, image.uvMin.y}, colour},
                                      {lowerLeft + width, image.uvMax, colour}};
    static constexpr uint32_t indices[] = {0, 1, 2, 0, 2, 3};
    StartBatchIfNecessary(nullptr); // glyphs use the atlas
    AddClipped(corners, indices);
}

UiGeometry UiPainter::Finish() {
    const std::shared_ptr<const Texture> glyphTexture = geometry.vertices.empty() ? nullptr : GlyphAtlas::UpdateTexture();
    for (UiGeometry::Batch& batch : geometry.batches)
        if (!batch.texture) batch.texture = glyphTexture;
    return std::move(geometry);
}

} // namespace engine
