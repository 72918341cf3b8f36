#pragma once
#include "engine/math/Vector.h"
#include "engine/render/UiGeometry.h"
#include "engine/ui/Font.h"

#include <memory>
#include <span>
#include <vector>

namespace engine {

class Transform;

// Triangles of a graphic. Positions are in canvas units, relative to the pivot of the graphic's UiRect.
struct UiMesh {
    struct Vertex {
        Vector2 position, uv;
        Colour colour;
    };
    std::vector<Vertex> vertices;
    std::vector<uint32_t> indices;

    void AddQuad(const Rect& area, Vector2 uvLowerLeft, Vector2 uvUpperRight, const Colour& colour);
    // Returns the part of the mesh that lies to the left of a straight line. The line runs through `point` in `direction`.
    UiMesh CutToLeftOf(Vector2 point, Vector2 direction) const;
    void Append(const UiMesh& other);
};

// A part of the window, given by the positions of its edges in pixels. By default, it contains everything.
struct PixelArea {
    float left = -1e9f, bottom = -1e9f, right = 1e9f, top = 1e9f;

    void ShrinkTo(const Rect& area); // removes everything outside `area`
    bool Contains(Vector2 point) const { return point.x >= left && point.y >= bottom && point.x < right && point.y < top; }
};

// Collects the triangles of a canvas. Glyphs and plain shapes use the same texture, the glyph atlas, so that most of a screen can be drawn in
// one batch.
class UiPainter {
public:
    struct State {
        float alpha = 1;
        PixelArea clip; // nothing is drawn outside this area
        UiGeometry::Mask mask = UiGeometry::Mask::None;
    };
    State state; // applies to everything that is added from now on

    // Graphics set this to true if they were drawn with less detail because their scale is changing. The canvas is then painted again in the
    // next frame.
    bool needsRepaint = false;

    void SetTransform(const Transform& transform); // sets the object whose local positions are passed to the functions below
    float PixelsPerUnit() const { return pixelsPerUnit; }

    void Add(const UiMesh& mesh, const std::shared_ptr<const Texture>& texture = nullptr); // without a texture, only the colours are drawn

    struct GlyphStyle {
        float size = 0; // canvas units
        Colour colour;
        float outline = 0;      // canvas units by which the glyph is thickened on each side
        bool isScaling = false; // true while the text grows or shrinks; avoids drawing a new image of the glyph for every size
    };
    void AddGlyph(const Font::Glyph& glyph, Vector2 pen, const GlyphStyle& style); // `pen` is the left end of the glyph on the baseline

    size_t TriangleCount() const { return geometry.indices.size() / 3; }
    UiGeometry Finish(); // returns the triangles for the renderer; call this once, at the end

private:
    Vector2 ToPixels(Vector2 localPosition) const { return origin + axisX * localPosition.x + axisY * localPosition.y; }
    bool CouldBeVisible(Vector2 position, float radius) const;
    void StartBatchIfNecessary(const std::shared_ptr<const Texture>& texture); // starts a new batch if the texture or the mask has changed

    // Draws the image of a glyph. `right` and `up` are the distances in the window that correspond to one pixel of the image.
    void AddGlyphImage(const GlyphAtlas::Image& image, Vector2 pen, Vector2 right, Vector2 up, const Colour& colour);

    // Both functions add triangles to the current batch. Positions are in window pixels.
    void AddClipped(std::span<const UiMesh::Vertex> vertices, std::span<const uint32_t> indices);
    void AddUnclipped(std::span<const UiMesh::Vertex> vertices, std::span<const uint32_t> indices);

    UiGeometry geometry;                       // until Finish is called, a null texture stands for the glyph atlas
    std::vector<UiMesh::Vertex> pixelVertices; // used only by Add; a member to avoid allocating memory for each mesh
    Vector2 origin;                            // the object's position in window pixels
    Vector2 axisX{1, 0}, axisY{0, 1};          // the distances in window pixels that correspond to one local unit to the right and upwards
    float pixelsPerUnit = 1;
    bool isPixelAligned = true; // true if the object isn't rotated, mirrored or stretched; glyphs can then be drawn pixel by pixel
};

} // namespace engine
