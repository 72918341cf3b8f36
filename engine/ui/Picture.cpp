#include "engine/ui/Picture.h"

#include "engine/math/Scalar.h"
#include "engine/render/Texture.h"

#include <algorithm>
#include <cmath>

namespace engine {

static const RegisterComponent<Picture> picture("Picture");

std::span<const EnumName> NamesOf(Picture::Fill) {
    static constexpr EnumName names[] = {{0, "whole"}, {1, "horizontal"}, {2, "vertical"}, {3, "radial"}};
    return names;
}

void Picture::Shape::Describe(Fields& fields) {
    fields("radius", radius)("corners", corners)("slant", slant)("gradient", gradient)("isGradientHorizontal", isGradientHorizontal);
    fields("outline", outline)("outlineColour", outlineColour)("isHollow", isHollow);
    fields("shadow", shadow)("shadowColour", shadowColour)("shadowOffset", shadowOffset);
}

void Picture::Describe(Fields& fields) {
    Graphic::Describe(fields);
    fields("sprite", sprite)("keepsAspect", keepsAspect)("hitThreshold", hitThreshold);
    fields("fill", fill)("fillAmount", fillAmount)("isFillReversed", isFillReversed)("fillStart", fillStart)("fillSpan", fillSpan);
    shape.Describe(fields);
    fields.Operation("SetFillAmount", &Picture::SetFillAmount, this);
}

void Picture::SetSprite(std::shared_ptr<const Sprite> newSprite) {
    if (sprite.value == newSprite) return;
    sprite = Asset<Sprite>(std::move(newSprite));
    MarkChanged();
}

void Picture::SetOverrideSprite(std::shared_ptr<const Sprite> newSprite) {
    if (overrideSprite == newSprite) return;
    overrideSprite = std::move(newSprite);
    MarkChanged();
}

void Picture::SetNativeSize() {
    if (ShownSprite()) GetUiRect().SetSize(ShownSprite()->NativeSize());
}

void Picture::SetFillAmount(float amount) {
    amount = Clamp01(amount);
    if (fillAmount == amount) return;
    fillAmount = amount;
    MarkChanged();
}

LayoutSize Picture::Measure(int axis) { return {0, ShownSprite() ? AxisValue(ShownSprite()->NativeSize(), axis) : 0, -1}; }

Rect Picture::ImageArea() const {
    Rect area = GetUiRect().LocalRect();
    if (!keepsAspect || !ShownSprite()) return area;
    const Vector2 native = ShownSprite()->NativeSize();
    if (native.x <= 0 || native.y <= 0) return area;
    const float scale = std::min(area.width / native.x, area.height / native.y);
    const Vector2 size = native * scale;
    return {area.x + (area.width - size.x) * GetUiRect().Pivot().x, area.y + (area.height - size.y) * GetUiRect().Pivot().y, size.x, size.y};
}

bool Picture::IsHit(Vector2 local) const {
    const Sprite* shown = ShownSprite().get();
    if (hitThreshold <= 0 || !shown || !shown->texture) return true;
    const Rect area = ImageArea();
    if (!area.Contains(local)) return false;
    const Vector2 uv = shown->TextureAt({(local.x - area.x) / area.width, (local.y - area.y) / area.height});
    return shown->texture->AlphaAt(uv.x, uv.y) >= hitThreshold;
}

// ---- shapes ----

namespace {

// The outline of a rounded, slanted rectangle, with the same number of points for every inset, so that two of them
// make a ring.
class Contour {
public:
    Contour(const Rect& area, const Picture::Shape& shape, float pixel) : area(area) {
        const float lean = Clamp(shape.slant, -area.width, area.width);
        slope = area.height > 0 ? lean / area.height : 0;
        this->area.x += std::abs(lean) / 2;
        this->area.width -= std::abs(lean);
        radius = std::min({shape.radius, this->area.width / 2, area.height / 2});
        for (size_t i = 0; i < 4; ++i) corners[i] = i < shape.corners.size() ? shape.corners[i] : 1;
        segments = std::clamp(int(std::sqrt(std::max(radius, shape.shadow) / pixel) * 1.3f), 3, 16);
    }

    std::vector<Vector2> Points(float inset, Vector2 offset = {}) const {
        const float insetX = inset * std::sqrt(1 + slope * slope);
        const Vector2 centre = area.Centre() + offset;
        const float halfWidth = std::max(0.0f, area.width / 2 - insetX), halfHeight = std::max(0.0f, area.height / 2 - inset);
        std::vector<Vector2> points;
        points.reserve(size_t(4 * (segments + 1)));
        for (int corner = 0; corner < 4; ++corner) { // clockwise from the top left
            const float round = std::clamp(radius * corners[size_t(corner)] - inset, 0.0f, std::min(halfWidth, halfHeight));
            const Vector2 side{corner == 1 || corner == 2 ? 1.0f : -1.0f, corner < 2 ? 1.0f : -1.0f};
            const Vector2 middle{side.x * (halfWidth - round), side.y * (halfHeight - round)};
            for (int i = 0; i <= segments; ++i) {
                const float angle = (float(corner) - 1 + float(i) / float(segments)) * pi / 2; // from the left, over the top
                const Vector2 point = middle + Vector2{std::sin(angle), std::cos(angle)} * round;
                points.push_back(centre + Vector2{point.x + point.y * slope, point.y});
            }
        }
        return points;
    }

private:
    Rect area;
    float slope = 0, radius = 0;
    std::array<float, 4> corners{};
    int segments = 3;
};

template <class Vertex>
void AddRing(UiMesh& mesh, const std::vector<Vector2>& outer, const std::vector<Vector2>& inner, Vertex outerVertex, Vertex innerVertex) {
    const uint32_t first = uint32_t(mesh.vertices.size()), count = uint32_t(outer.size());
    for (uint32_t i = 0; i < count; ++i) {
        mesh.vertices.push_back(outerVertex(outer[i]));
        mesh.vertices.push_back(innerVertex(inner[i]));
    }
    for (uint32_t i = 0; i < count; ++i) {
        const uint32_t a = first + 2 * i, b = first + 2 * ((i + 1) % count);
        for (const uint32_t index : {a, b, a + 1, a + 1, b, b + 1}) mesh.indices.push_back(index);
    }
}

template <class Vertex> void AddFan(UiMesh& mesh, const std::vector<Vector2>& points, Vector2 centre, Vertex vertex) {
    const uint32_t first = uint32_t(mesh.vertices.size()), count = uint32_t(points.size());
    mesh.vertices.push_back(vertex(centre));
    for (const Vector2 point : points) mesh.vertices.push_back(vertex(point));
    for (uint32_t i = 0; i < count; ++i)
        for (const uint32_t index : {0u, 1 + i, 1 + (i + 1) % count}) mesh.indices.push_back(first + index);
}

} // namespace

Picture::ShapeMeshes Picture::ShapeMesh(const Rect& whole, float pixel) const {
    Rect area = whole;
    if (fill == Fill::Horizontal) {
        // The cut leans with the shape.
        const float lean = std::min(std::abs(shape.slant), whole.width);
        area.width = lean + (whole.width - lean) * fillAmount;
        if (isFillReversed) area.x = whole.x + whole.width - area.width;
    } else if (fill == Fill::Vertical) {
        area.height = whole.height * fillAmount;
        if (isFillReversed) area.y = whole.y + whole.height - area.height;
    }
    ShapeMeshes meshes;
    const bool isEmpty = fill != Fill::Whole && fillAmount <= 0;
    if (isEmpty || area.width <= 0 || area.height <= 0) return meshes;

    const Contour contour(area, shape, pixel);
    const Colour top = ShownColour(colour), bottom = shape.gradient ? ShownColour(shape.gradient->WithAlpha(shape.gradient->a * colour.a)) : top;
    const Sprite* image = ShownSprite().get();
    const auto vertexOf = [&](Vector2 point, float alpha) {
        const Vector2 fraction{(point.x - whole.x) / whole.width, (point.y - whole.y) / whole.height};
        Colour shade = shape.gradient ? Lerp(top, bottom, shape.isGradientHorizontal ? fraction.x : 1 - fraction.y) : top;
        shade.a *= alpha;
        return UiMesh::Vertex{point, image ? image->TextureAt(fraction) : Vector2{}, shade};
    };
    const float edge = pixel / 2; // colours fade over one pixel, for smooth edges

    if (shape.shadow > 0 || shape.shadowOffset != Vector2{}) {
        const Colour shade = shape.shadowColour.WithAlpha(shape.shadowColour.a * colour.a * StateTint().a);
        const float softness = std::max(shape.shadow, edge);
        const auto shadowVertex = [&](float alpha) {
            return [shade, alpha](Vector2 point) { return UiMesh::Vertex{point, {}, shade.WithAlpha(shade.a * alpha)}; };
        };
        constexpr int rings = 6;
        const auto alphaAt = [](int ring) {
            const float t = float(ring) / rings;
            return t * t * (3 - 2 * t);
        };
        for (int ring = 0; ring < rings; ++ring)
            AddRing(meshes.shadow, contour.Points(softness * (2 * float(ring) / rings - 1), shape.shadowOffset),
                    contour.Points(softness * (2 * float(ring + 1) / rings - 1), shape.shadowOffset), shadowVertex(alphaAt(ring)),
                    shadowVertex(alphaAt(ring + 1)));
        if (!shape.isHollow) AddFan(meshes.shadow, contour.Points(softness, shape.shadowOffset), area.Centre() + shape.shadowOffset, shadowVertex(1));
    }
    const auto solid = [&](float alpha) { return [&vertexOf, alpha](Vector2 point) { return vertexOf(point, alpha); }; };
    if (!shape.isHollow) {
        const float start = shape.outline;
        AddRing(meshes.body, contour.Points(start - edge), contour.Points(start + edge), solid(0), solid(1));
        AddFan(meshes.body, contour.Points(start + edge), area.Centre(), solid(1));
    }
    if (shape.outline > 0) {
        const Colour line = shape.isHollow ? top : ShownColour(shape.outlineColour.WithAlpha(shape.outlineColour.a * colour.a));
        const auto lineVertex = [&](float alpha) { return [line, alpha](Vector2 point) { return UiMesh::Vertex{point, {}, line.WithAlpha(line.a * alpha)}; }; };
        AddRing(meshes.line, contour.Points(-edge), contour.Points(edge), lineVertex(0), lineVertex(1));
        AddRing(meshes.line, contour.Points(edge), contour.Points(shape.outline - edge), lineVertex(1), lineVertex(1));
        AddRing(meshes.line, contour.Points(shape.outline - edge), contour.Points(shape.outline + edge), lineVertex(1), lineVertex(0));
    }
    return meshes;
}

// ---- images ----

UiMesh Picture::ImageMesh(const Rect& area) const {
    UiMesh mesh;
    const Sprite& image = *ShownSprite();
    const Colour shade = ShownColour(colour);
    const Vector2 native = image.NativeSize();
    if (!image.HasBorder() || native.x <= 0 || native.y <= 0) {
        mesh.AddQuad(area, image.TextureAt({0, 0}), image.TextureAt({1, 1}), shade);
        return mesh;
    }
    // Nine parts. Borders that need more room than there is shrink together.
    const float shrink = std::min({1.0f, area.width / std::max(1.0f, image.left + image.right), area.height / std::max(1.0f, image.top + image.bottom)});
    const float xs[] = {area.x, area.x + image.left * shrink, area.x + area.width - image.right * shrink, area.x + area.width};
    const float ys[] = {area.y, area.y + image.bottom * shrink, area.y + area.height - image.top * shrink, area.y + area.height};
    const float us[] = {0, image.left / native.x, 1 - image.right / native.x, 1};
    const float vs[] = {0, image.bottom / native.y, 1 - image.top / native.y, 1};
    for (int x = 0; x < 3; ++x)
        for (int y = 0; y < 3; ++y)
            if (xs[x + 1] > xs[x] && ys[y + 1] > ys[y])
                mesh.AddQuad({xs[x], ys[y], xs[x + 1] - xs[x], ys[y + 1] - ys[y]}, image.TextureAt({us[x], vs[y]}), image.TextureAt({us[x + 1], vs[y + 1]}),
                             shade);
    return mesh;
}

static Vector2 ClockDirection(float degrees) { return {std::sin(degrees * degreesToRadians), std::cos(degrees * degreesToRadians)}; }

UiMesh Picture::Filled(UiMesh mesh, const Rect& area) const {
    if (fill == Fill::Whole || fillAmount >= 1) {
        if (fill != Fill::Radial || fillSpan >= 360) return mesh;
    }
    if (fillAmount <= 0) return {};
    const Vector2 centre = area.Centre();
    if (fill == Fill::Horizontal) {
        const float x = isFillReversed ? area.x + area.width * (1 - fillAmount) : area.x + area.width * fillAmount;
        return mesh.CutAlong({x, centre.y}, {0, isFillReversed ? -1.0f : 1.0f});
    }
    if (fill == Fill::Vertical) {
        const float y = isFillReversed ? area.y + area.height * (1 - fillAmount) : area.y + area.height * fillAmount;
        return mesh.CutAlong({centre.x, y}, {isFillReversed ? 1.0f : -1.0f, 0});
    }
    const float turn = fillSpan * fillAmount;
    const float start = isFillReversed ? fillStart - turn : fillStart;
    const UiMesh firstHalf = mesh.CutAlong(centre, -ClockDirection(start));
    if (turn <= 180) return firstHalf.CutAlong(centre, ClockDirection(start + turn));
    UiMesh result = mesh.CutAlong(centre, ClockDirection(start)).CutAlong(centre, ClockDirection(start + turn));
    result.Append(firstHalf);
    return result;
}

void Picture::Paint(UiPainter& painter) {
    const Sprite* image = ShownSprite().get();
    const Rect area = ImageArea();
    if (area.width <= 0 || area.height <= 0) return;
    const bool isMaskShape = painter.state.mask == UiPicture::Mask::Draw || painter.state.mask == UiPicture::Mask::Clear;
    if (colour.a <= 0 && !shape.gradient && !isMaskShape) return; // it only catches pointers
    if (image && image->font) {
        const float size = std::min(area.width, area.height);
        const Font::Glyph& glyph = image->font->Find(image->glyph);
        const Vector2 pen = area.Centre() - Vector2{glyph.advance, image->font->ascent - image->font->descent} * (size / 2);
        const float pixel = painter.PixelsPerUnit() > 0 ? 1 / painter.PixelsPerUnit() : 1;
        const bool isGrowing = meshes.pixel != 0 && std::abs(pixel - meshes.pixel) > 1e-4f * pixel;
        meshes.pixel = pixel;
        if (isGrowing) painter.wantsAnotherPass = true; // sharp again as soon as it rests
        painter.AddGlyph(glyph, pen, size, ShownColour(colour), image->weight * size, isGrowing);
        return;
    }
    const float pixel = painter.PixelsPerUnit() > 0 ? 1 / painter.PixelsPerUnit() : 1;
    const std::shared_ptr<const Texture> texture = image ? image->texture : nullptr;
    if (shape.IsPlain()) {
        UiMesh mesh;
        if (image) mesh = ImageMesh(area);
        else mesh.AddQuad(area, {}, {}, ShownColour(colour));
        painter.Add(Filled(std::move(mesh), area), texture);
        return;
    }
    if (meshes.changeCount != changeCount || meshes.pixel != pixel) {
        meshes = ShapeMesh(area, pixel);
        meshes.changeCount = changeCount;
        meshes.pixel = pixel;
        if (fill == Fill::Radial)
            for (UiMesh* mesh : {&meshes.shadow, &meshes.body, &meshes.line}) *mesh = Filled(std::move(*mesh), area);
    }
    painter.Add(meshes.shadow);
    painter.Add(meshes.body, texture);
    painter.Add(meshes.line);
}

} // namespace engine
