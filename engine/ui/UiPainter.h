#pragma once
#include "engine/math/Vector.h"
#include "engine/render/UiPicture.h"
#include "engine/ui/Font.h"

#include <memory>
#include <span>
#include <vector>

namespace engine {

class Transform;

// Triangles in the units of a UiRect, seen from its pivot.
struct UiMesh {
    struct Vertex {
        Vector2 position, uv;
        Colour colour;
    };
    std::vector<Vertex> vertices;
    std::vector<uint32_t> indices;

    void AddQuad(const Rect& area, Vector2 uvLowerLeft, Vector2 uvUpperRight, const Colour& colour);
    // Keeps what lies on the left of the line from a point into a direction.
    UiMesh CutAlong(Vector2 point, Vector2 direction) const;
    void Append(const UiMesh& other);
};

// Gathers the picture of a canvas. Glyphs and plain shapes share a texture, so that most of a screen is one batch.
class UiPainter {
public:
    struct State {
        float alpha = 1;
        float clip[4] = {-1e9f, -1e9f, 1e9f, 1e9f}; // left, bottom, right, top; nothing is drawn outside
        UiPicture::Mask mask = UiPicture::Mask::None;
    };
    State state;
    bool wantsAnotherPass = false; // something was drawn coarsely because it moves; draw again in the next frame

    void SetPlace(const Transform& transform);
    float PixelsPerUnit() const { return pixelsPerUnit; }
    Vector2 ToPixels(Vector2 local) const { return origin + axisX * local.x + axisY * local.y; }

    // Without a texture, the mesh's uvs are ignored.
    void Add(const UiMesh& mesh, const std::shared_ptr<const Texture>& texture = nullptr);
    // At a pen place in local units, drawn at the real size.
    void AddGlyph(const Font::Glyph& glyph, Vector2 pen, float size, const Colour& colour, float outline = 0, bool isCoarse = false);
    UiPicture Finish();

private:
    void UseTexture(const std::shared_ptr<const Texture>& texture);
    void AddTriangles(std::span<const UiMesh::Vertex> corners, std::span<const uint32_t> order); // in pixels

    UiPicture picture;                    // a batch without texture is one of the glyph atlas until the end
    std::vector<UiMesh::Vertex> inPixels; // of the mesh that is added, kept for its room
    Vector2 origin, axisX{1, 0}, axisY{0, 1};
    float pixelsPerUnit = 1;
    bool isUpright = true;
};

} // namespace engine
