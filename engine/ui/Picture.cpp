/*
 * Paints an icon, a plain rectangle or a shape, whichever the sprite and the shape settings call
 * for. Paint calculates the area and picks one of the three routes. Rectangles are rebuilt on each
 * paint, while the meshes of a shape are kept until changeCount or the size of a pixel differs.
 * The setters therefore call MarkChanged, but only if the value is really a new one. A partial
 * fill cuts the triangles of a rectangle, whereas a shape is shortened before its meshes are built
 * and is only cut for a radial fill. Icons ignore the fill.
 */
#include "engine/ui/Picture.h"

#include "engine/math/Scalar.h"
#include "engine/render/Texture.h"

#include <algorithm>
#include <cmath>

namespace engine {

static const RegisterComponent<Picture> picture("Picture");

std::span<const EnumName> NamesOf(Picture::Fill) {
    // The numbers are the values of the enumerators of Fill, so a change to the order there must
    // be repeated here.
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
    // The fields of the shape join the same list as those of the picture, so their names must
    // differ from the ones above.
    shape.Describe(fields);
    fields.Operation("SetFillAmount", &Picture::SetFillAmount, this);
}

void Picture::SetSprite(std::shared_ptr<const Sprite> newSprite) {
    // Compares pointers, not contents: another Sprite object with the same image counts as a
    // change.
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
    // Clamping comes before the comparison, so that a value such as 1.3 changes nothing if the
    // picture is already full.
    amount = Clamp01(amount);
    if (fillAmount == amount) return;
    fillAmount = amount;
    MarkChanged();
}

LayoutSize Picture::Measure(int axis) { return {0, ShownSprite() ? AxisValue(ShownSprite()->NativeSize(), axis) : 0, -1}; }

Rect Picture::PaintedArea() const {
    const Rect area = GetUiRect().LocalRect();
    if (!keepsAspect || !ShownSprite()) return area;
    const Vector2 nativeSize = ShownSprite()->NativeSize();
    if (nativeSize.x <= 0 || nativeSize.y <= 0) return area;
    // The smaller scale makes the whole image fit. An image of 50 x 50 in an area of 200 x 100
    // gets the scale 2 and covers 100 x 100. With a pivot of 0.5, the remaining width of 100 is
    // split into 50 on either side.
    const float scale = std::min(area.width / nativeSize.x, area.height / nativeSize.y);
    const Vector2 size = nativeSize * scale;
    const Vector2 pivot = GetUiRect().Pivot(); // also decides where the image lies if there is space around it
    return {area.x + (area.width - size.x) * pivot.x, area.y + (area.height - size.y) * pivot.y, size.x, size.y};
}

bool Picture::IsHit(Vector2 localPoint) const {
    const Sprite* image = ShownSprite().get();
    // Without a threshold or a texture there is no opacity to test, so every point counts as a
    // hit. Otherwise the space that keepsAspect leaves empty is no hit either.
    if (hitThreshold <= 0 || !image || !image->texture) return true;
    const Rect area = PaintedArea();
    if (!area.Contains(localPoint)) return false;
    const Vector2 uv = image->UvAt({(localPoint.x - area.x) / area.width, (localPoint.y - area.y) / area.height});
    return image->texture->AlphaAt(uv.x, uv.y) >= hitThreshold;
}

// ---- shapes ----

namespace {

// Calculates points along the edge of a rectangle with round corners and leaning sides. The number of points is always the same, so that the points of an
// outer and an inner edge can be connected to a ring.
class ShapeEdge {
public:
    // Narrows the rectangle by the slant, so that the leaning shape still fits into `area`. With a
    // width of 100, a height of 50 and a slant of 20, the slope is 0.4 and the rectangle is 80
    // wide. Points then shifts its upper edge by 10 to the right and its lower edge by 10 to the
    // left, which fills the 100 again.
    ShapeEdge(const Rect& area, const Picture::Shape& shape, float pixelSize) : unslantedArea(area) {
        const float slant = Clamp(shape.slant, -area.width, area.width);
        slope = area.height > 0 ? slant / area.height : 0;
        unslantedArea.x += std::abs(slant) / 2;
        unslantedArea.width -= std::abs(slant);
        // With at most half of the shorter side, two corners always fit next to each other.
        radius = std::min({shape.radius, unslantedArea.width / 2, unslantedArea.height / 2});
        for (size_t corner = 0; corner < 4; ++corner) radiusFractions[corner] = corner < shape.corners.size() ? shape.corners[corner] : 1;

        // The shadow counts too, because its outer rings have wider curves than the shape itself.
        // The gap between an arc and its straight segments grows with the radius and shrinks with
        // the square of the segment count, so the square root keeps it about equal for all sizes.
        // A curve of 100 pixels gets 13 segments, one of 4 pixels gets the minimum of 3.
        const float largestCurveInPixels = std::max(radius, shape.shadow) / pixelSize;
        constexpr int minSegments = 3, maxSegments = 16;
        segmentsPerCorner = std::clamp(int(std::sqrt(largestCurveInPixels) * 1.3f), minSegments, maxSegments);
    }

    // Returns the points clockwise, starting at the left end of the top left corner. They lie inside the shape's edge by the distance `inset`, or outside if
    // it is negative.
    std::vector<Vector2> Points(float inset, Vector2 offset = {}) const {
        // Moving a leaning side by `inset` at a right angle to itself takes a larger horizontal
        // shift. With a slope of 0.75 the factor is 1.25, so an inset of 4 becomes 5.
        const float horizontalInset = inset * std::sqrt(1 + slope * slope);
        const Vector2 centre = unslantedArea.Centre() + offset;
        // An inset beyond the middle collapses the shape to a line or a point instead of turning
        // it inside out.
        const float halfWidth = std::max(0.0f, unslantedArea.width / 2 - horizontalInset);
        const float halfHeight = std::max(0.0f, unslantedArea.height / 2 - inset);
        std::vector<Vector2> points;
        points.reserve(size_t(4 * (segmentsPerCorner + 1)));
        for (int corner = 0; corner < 4; ++corner) {
            const bool isRight = corner == 1 || corner == 2, isTop = corner < 2;
            const Vector2 side{isRight ? 1.0f : -1.0f, isTop ? 1.0f : -1.0f};
            // The radius shrinks with the inset, so that the arcs of all contours share a centre.
            // A radius of 10 becomes 6 for an inset of 4, and 15 for an inset of -5. At 0, all
            // points of the corner coincide, but they are still added to keep the number of points
            // the same.
            const float cornerRadius = std::clamp(radius * radiusFractions[size_t(corner)] - inset, 0.0f, std::min(halfWidth, halfHeight));
            const Vector2 centreOfArc{side.x * (halfWidth - cornerRadius), side.y * (halfHeight - cornerRadius)};
            for (int i = 0; i <= segmentsPerCorner; ++i) {
                // The top left corner runs from -1 (left) to 0 (top), the top right corner from 0
                // to 1 (right), and so on.
                const float quarterTurns = float(corner) - 1 + float(i) / float(segmentsPerCorner); // clockwise from the top
                const float angle = quarterTurns * pi / 2;
                const Vector2 point = centreOfArc + Vector2{std::sin(angle), std::cos(angle)} * cornerRadius;
                // The slant is applied last, so the round corners lean together with the sides.
                points.push_back(centre + Vector2{point.x + point.y * slope, point.y});
            }
        }
        return points;
    }

private:
    Rect unslantedArea; // the rectangle before it is slanted
    float slope = 0;    // horizontal shift for each unit of height
    float radius = 0;
    std::array<float, 4> radiusFractions{};
    int segmentsPerCorner = 3;
};

// Points along an edge, and the opacity of the shape there.
struct Contour {
    std::vector<Vector2> points;
    float alpha = 1;
};

// The last parameter of the following functions is a function that returns the vertex for a point and an opacity.

template <class CreateVertex> void AddRing(UiMesh& mesh, const Contour& outer, const Contour& inner, const CreateVertex& createVertex) {
    // Both contours must have the same number of points, since point i of one is joined to point i
    // of the other. Outer and inner vertices alternate, so the inner vertex follows directly after
    // its outer one.
    const uint32_t firstIndex = uint32_t(mesh.vertices.size()), pointCount = uint32_t(outer.points.size());
    for (uint32_t i = 0; i < pointCount; ++i) {
        mesh.vertices.push_back(createVertex(outer.points[i], outer.alpha));
        mesh.vertices.push_back(createVertex(inner.points[i], inner.alpha));
    }
    for (uint32_t i = 0; i < pointCount; ++i) {
        const uint32_t outerIndex = firstIndex + 2 * i, innerIndex = outerIndex + 1;
        // The remainder leads from the last point back to the first and so closes the ring.
        const uint32_t nextOuterIndex = firstIndex + 2 * ((i + 1) % pointCount), nextInnerIndex = nextOuterIndex + 1;
        for (const uint32_t index : {outerIndex, nextOuterIndex, innerIndex, innerIndex, nextOuterIndex, nextInnerIndex}) mesh.indices.push_back(index);
    }
}

template <class CreateVertex> void AddArea(UiMesh& mesh, const std::vector<Vector2>& edge, Vector2 centre, const CreateVertex& createVertex) {
    // Builds a fan of triangles from the centre to each side of the edge. This works because the
    // shapes have no inward bends, so straight lines from the centre reach every edge point
    // without leaving the shape.
    const uint32_t centreIndex = uint32_t(mesh.vertices.size()), pointCount = uint32_t(edge.size());
    mesh.vertices.push_back(createVertex(centre, 1.0f));
    for (const Vector2 point : edge) mesh.vertices.push_back(createVertex(point, 1.0f));
    for (uint32_t i = 0; i < pointCount; ++i) {
        const uint32_t index = centreIndex + 1 + i, nextIndex = centreIndex + 1 + (i + 1) % pointCount;
        for (const uint32_t corner : {centreIndex, index, nextIndex}) mesh.indices.push_back(corner);
    }
}

UiMesh CreateShadowMesh(const ShapeEdge& shapeEdge, const Picture::Shape& shape, Vector2 centre, const Colour& colour, float minSoftness) {
    const auto createVertex = [&](Vector2 point, float alpha) { return UiMesh::Vertex{point, {}, colour.WithAlpha(colour.a * alpha)}; };
    // The soft edge consists of several rings. The opacity increases smoothly from the outermost to the innermost.
    constexpr int ringCount = 6;
    // The minimum gives a shadow that has only an offset a smooth edge as well.
    const float softness = std::max(shape.shadow, minSoftness);
    const auto contourAt = [&](int ring) {
        const float fraction = float(ring) / ringCount;
        // The rings run from `softness` outside the edge to `softness` inside it. With a softness
        // of 6, ring 0 lies at -6 with opacity 0, ring 3 on the edge with 0.5, and ring 6 at 6
        // with 1.
        const float inset = softness * (2 * float(ring) / ringCount - 1);
        return Contour{shapeEdge.Points(inset, shape.shadowOffset), fraction * fraction * (3 - 2 * fraction)};
    };
    UiMesh mesh;
    for (int ring = 0; ring < ringCount; ++ring) AddRing(mesh, contourAt(ring), contourAt(ring + 1), createVertex);
    if (!shape.isHollow) AddArea(mesh, shapeEdge.Points(softness, shape.shadowOffset), centre + shape.shadowOffset, createVertex);
    return mesh;
}

// `blur` is half the distance over which the edges of the outline fade.
UiMesh CreateOutlineMesh(const ShapeEdge& shapeEdge, float width, const Colour& colour, float blur) {
    const auto createVertex = [&](Vector2 point, float alpha) { return UiMesh::Vertex{point, {}, colour.WithAlpha(colour.a * alpha)}; };
    // Four contours give three rings: fade in, solid, fade out. With a width of 4 and a blur of
    // 0.5, they lie at -0.5, 0.5, 3.5 and 4.5 from the edge.
    const Contour outside{shapeEdge.Points(-blur), 0}, solidFrom{shapeEdge.Points(blur), 1};
    const Contour solidTo{shapeEdge.Points(width - blur), 1}, inside{shapeEdge.Points(width + blur), 0};
    UiMesh mesh;
    AddRing(mesh, outside, solidFrom, createVertex);
    AddRing(mesh, solidFrom, solidTo, createVertex);
    AddRing(mesh, solidTo, inside, createVertex);
    return mesh;
}

} // namespace

// A horizontal or vertical fill makes a shape shorter instead of cutting it off, so that it always has complete corners and sides.
Rect Picture::ShortenToFillAmount(const Rect& area) const {
    Rect shortened = area;
    if (fill == Fill::Horizontal) {
        // The slanted part is never shortened, because the sides need that width to lean. With a
        // width of 100, a slant of 20 and a fill amount of 0.5, the result is 20 + 80 * 0.5 = 60.
        const float slantedWidth = std::min(std::abs(shape.slant), area.width);
        shortened.width = slantedWidth + (area.width - slantedWidth) * fillAmount;
        if (isFillReversed) shortened.x = area.x + area.width - shortened.width;
    } else if (fill == Fill::Vertical) {
        shortened.height = area.height * fillAmount;
        if (isFillReversed) shortened.y = area.y + area.height - shortened.height;
    }
    return shortened;
}

// Returns a vertex with the colour and the part of the image that belong to a point of the shape.
UiMesh::Vertex Picture::CreateBodyVertex(const Rect& area, Vector2 point, float alpha) const {
    // `area` is the full area, not the shortened one, so the image and the gradient stay in place
    // while the fill amount changes. Its size can't be 0 here, because Paint returns early in that
    // case.
    const Vector2 fraction{(point.x - area.x) / area.width, (point.y - area.y) / area.height};
    Colour vertexColour = Tinted(colour);
    if (shape.gradient) {
        const Colour endColour = Tinted(shape.gradient->WithAlpha(shape.gradient->a * colour.a));
        // y grows upwards, so 1 - y makes the gradient start at the top.
        const float gradientPosition = shape.isGradientHorizontal ? fraction.x : 1 - fraction.y;
        vertexColour = Lerp(vertexColour, endColour, gradientPosition);
    }
    vertexColour.a *= alpha;
    const Sprite* image = ShownSprite().get();
    return {point, image ? image->UvAt(fraction) : Vector2{}, vertexColour};
}

Picture::ShapeMeshes Picture::CreateShapeMeshes(const Rect& area, float pixelSize) const {
    ShapeMeshes newMeshes;
    // Set before the early return, so that an empty result is also kept and not calculated again
    // on each paint.
    newMeshes.changeCount = changeCount;
    newMeshes.pixelSize = pixelSize;
    const Rect filledArea = ShortenToFillAmount(area);
    // The size alone doesn't show this, since a slanted shape keeps the width of its slant even at
    // a fill amount of 0.
    const bool isEmpty = fill != Fill::Whole && fillAmount <= 0;
    if (isEmpty || filledArea.width <= 0 || filledArea.height <= 0) return newMeshes;

    const ShapeEdge shapeEdge(filledArea, shape, pixelSize);
    const Vector2 centre = filledArea.Centre();
    const float blur = pixelSize / 2; // edges fade over one pixel, so that they look smooth

    const bool hasShadow = shape.shadow > 0 || shape.shadowOffset != Vector2{};
    if (hasShadow) {
        // Only the opacity of the state's tint affects the shadow, not its colour.
        const Colour shadowColour = shape.shadowColour.WithAlpha(shape.shadowColour.a * colour.a * StateTint().a);
        newMeshes.shadow = CreateShadowMesh(shapeEdge, shape, centre, shadowColour, blur);
    }

    if (!shape.isHollow) {
        const auto createVertex = [&](Vector2 point, float alpha) { return CreateBodyVertex(area, point, alpha); };
        // The body fades in across the same band in which the outline fades out, so there is no
        // hard seam between them. Without an outline, the fade is centred on the edge of the
        // shape.
        const Contour outside{shapeEdge.Points(shape.outline - blur), 0}, inside{shapeEdge.Points(shape.outline + blur), 1};
        AddRing(newMeshes.body, outside, inside, createVertex);
        AddArea(newMeshes.body, inside.points, centre, createVertex);
    }

    if (shape.outline > 0) {
        const Colour outlineColour = shape.isHollow ? Tinted(colour) : Tinted(shape.outlineColour.WithAlpha(shape.outlineColour.a * colour.a));
        newMeshes.outline = CreateOutlineMesh(shapeEdge, shape.outline, outlineColour, blur);
    }
    return newMeshes;
}

// ---- images ----

UiMesh Picture::CreateImageMesh(const Rect& area) const {
    UiMesh mesh;
    // The caller must make sure that there is a sprite, as PaintRectangle does.
    const Sprite& image = *ShownSprite();
    const Colour tintedColour = Tinted(colour);
    const Vector2 nativeSize = image.NativeSize();
    if (!image.HasBorder() || nativeSize.x <= 0 || nativeSize.y <= 0) {
        mesh.AddQuad(area, image.UvAt({0, 0}), image.UvAt({1, 1}), tintedColour);
        return mesh;
    }
    // Divide the image into nine parts: four corners, four edges and the middle. If the area is too small for the border, the border shrinks.
    const float scaleToFitWidth = area.width / std::max(1.0f, image.left + image.right);
    const float scaleToFitHeight = area.height / std::max(1.0f, image.top + image.bottom);
    const float borderScale = std::min({1.0f, scaleToFitWidth, scaleToFitHeight});
    const float x[] = {area.x, area.x + image.left * borderScale, area.x + area.width - image.right * borderScale, area.x + area.width};
    const float y[] = {area.y, area.y + image.bottom * borderScale, area.y + area.height - image.top * borderScale, area.y + area.height};
    // These use the full border even if it has been shrunk above, so a small picture still shows
    // its complete corners.
    const float imageX[] = {0, image.left / nativeSize.x, 1 - image.right / nativeSize.x, 1}; // as fractions of the image
    const float imageY[] = {0, image.bottom / nativeSize.y, 1 - image.top / nativeSize.y, 1};
    for (int column = 0; column < 3; ++column)
        for (int row = 0; row < 3; ++row) {
            const Rect part{x[column], y[row], x[column + 1] - x[column], y[row + 1] - y[row]};
            const bool isEmpty = x[column + 1] <= x[column] || y[row + 1] <= y[row];
            if (isEmpty) continue;
            mesh.AddQuad(part, image.UvAt({imageX[column], imageY[row]}), image.UvAt({imageX[column + 1], imageY[row + 1]}), tintedColour);
        }
    return mesh;
}

UiMesh Picture::CutToFillAmount(const UiMesh& mesh, const Rect& area) const {
    const bool isPartOfCircle = fill == Fill::Radial && fillSpan < 360; // a part is cut off even if the fill amount is 1
    const bool isFullyVisible = fill == Fill::Whole || (fillAmount >= 1 && !isPartOfCircle);
    if (isFullyVisible) return mesh;
    if (fillAmount <= 0) return {};

    // A reversed fill of 0.3 puts the cut at 0.7 and keeps what lies beyond it. The direction of
    // the cutting line selects the side: left of a line pointing up is the left part, left of one
    // pointing down is the right part.
    const float visibleFraction = isFillReversed ? 1 - fillAmount : fillAmount; // where the cut is, from the left or from the bottom
    const Vector2 up{0, 1}, down{0, -1}, left{-1, 0}, right{1, 0};
    if (fill == Fill::Horizontal) return mesh.CutToLeftOf({area.x + area.width * visibleFraction, area.Centre().y}, isFillReversed ? down : up);
    if (fill == Fill::Vertical) return mesh.CutToLeftOf({area.Centre().x, area.y + area.height * visibleFraction}, isFillReversed ? right : left);
    return CutToSector(mesh, area.Centre());
}

static Vector2 DirectionFromTop(float clockwiseDegrees) {
    return {std::sin(clockwiseDegrees * degreesToRadians), std::cos(clockwiseDegrees * degreesToRadians)};
}

// Returns the part of the mesh that a radial fill shows. This is a sector of the circle around `centre`.
UiMesh Picture::CutToSector(const UiMesh& mesh, Vector2 centre) const {
    const float angle = fillSpan * fillAmount;
    // A reversed fill ends at fillStart instead of beginning there. The sector itself is still
    // described clockwise.
    const float startAngle = isFillReversed ? fillStart - angle : fillStart;
    const Vector2 start = DirectionFromTop(startAngle), end = DirectionFromTop(startAngle + angle);
    // Keeps the half that follows clockwise after the start. For a start at the top and an angle
    // of 90, this is the right half, and the cut along `end` leaves its upper quarter.
    const UiMesh first180Degrees = mesh.CutToLeftOf(centre, -start);
    if (angle <= 180) return first180Degrees.CutToLeftOf(centre, end);
    // Two cuts in a row can't leave more than half a circle, so a wider sector is put together
    // from two pieces. For 270 degrees from the top, these are the right half and the lower left
    // quarter.
    UiMesh sector = mesh.CutToLeftOf(centre, start).CutToLeftOf(centre, end); // the part beyond the first 180 degrees
    sector.Append(first180Degrees);
    return sector;
}

// ---- painting ----

void Picture::Paint(UiPainter& painter) {
    const Rect area = PaintedArea();
    if (area.width <= 0 || area.height <= 0) return;
    // A mask needs the picture's geometry even if its colour is fully transparent.
    const bool isMaskShape = painter.state.mask == UiGeometry::Mask::Draw || painter.state.mask == UiGeometry::Mask::Clear;
    const bool isInvisible = colour.a <= 0 && !shape.gradient;
    if (isInvisible && !isMaskShape) return; // such a picture only catches pointers

    const float pixelSize = painter.PixelsPerUnit() > 0 ? 1 / painter.PixelsPerUnit() : 1; // size of a window pixel in canvas units
    const Sprite* image = ShownSprite().get();
    const bool isIcon = image && image->font;
    if (isIcon) PaintIcon(*image, area, pixelSize, painter);
    else if (shape.IsPlainRectangle()) PaintRectangle(area, painter);
    else PaintShape(area, pixelSize, painter);
}

void Picture::PaintIcon(const Sprite& icon, const Rect& area, float pixelSize, UiPainter& painter) {
    const float size = std::min(area.width, area.height);
    const Font::Glyph& glyph = icon.font->FindGlyph(icon.glyph);
    // The glyph's measurements are multiples of the font size. With a size of 32 and an advance of
    // 1, the pen starts 16 to the left of the centre.
    const Vector2 pen = area.Centre() - Vector2{glyph.advance, icon.font->ascent - icon.font->descent} * (size / 2);

    // 0 means that no icon has been painted yet, so the first paint never counts as scaling.
    // Later, the size of a pixel must differ by more than a ten-thousandth, which ignores rounding
    // errors.
    const bool isScaling = lastIconPixelSize != 0 && std::abs(pixelSize - lastIconPixelSize) > 1e-4f * pixelSize;
    lastIconPixelSize = pixelSize;
    // Requests another paint, so that the icon is painted without isScaling once the size has
    // settled.
    if (isScaling) painter.needsRepaint = true;
    painter.AddGlyph(glyph, pen, {.size = size, .colour = Tinted(colour), .outline = icon.weight * size, .isScaling = isScaling});
}

void Picture::PaintRectangle(const Rect& area, UiPainter& painter) const {
    const Sprite* image = ShownSprite().get();
    UiMesh mesh;
    if (image) mesh = CreateImageMesh(area);
    else mesh.AddQuad(area, {}, {}, Tinted(colour));
    painter.Add(CutToFillAmount(mesh, area), image ? image->texture : nullptr);
}

void Picture::PaintShape(const Rect& area, float pixelSize, UiPainter& painter) {
    // A new ShapeMeshes has the pixel size 0, which Paint never passes, so the first paint always
    // builds the meshes. `area` isn't compared: a new size only takes effect here if changeCount
    // changes with it.
    const bool areMeshesOutdated = meshes.changeCount != changeCount || meshes.pixelSize != pixelSize;
    if (areMeshesOutdated) {
        meshes = CreateShapeMeshes(area, pixelSize);
        // Horizontal and vertical fills were already applied by ShortenToFillAmount, and cutting
        // again would shorten the shape twice.
        if (fill == Fill::Radial)
            for (UiMesh* mesh : {&meshes.shadow, &meshes.body, &meshes.outline}) *mesh = CutToFillAmount(*mesh, area);
    }
    const Sprite* image = ShownSprite().get();
    // The order matters, as later meshes cover earlier ones. Only the body shows the image.
    painter.Add(meshes.shadow);
    painter.Add(meshes.body, image ? image->texture : nullptr);
    painter.Add(meshes.outline);
}

} // namespace engine
