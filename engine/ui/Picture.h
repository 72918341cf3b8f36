#pragma once
#include "engine/ui/Graphic.h"
#include "engine/ui/Layout.h"
#include "engine/ui/Sprite.h"

#include <optional>

namespace engine {

// Shows an image, or a coloured shape such as a rounded rectangle, or an image that is cut to a shape.
class Picture : public Graphic, public Measurable {
public:
    enum class Fill {
        Whole,      // all of the picture is visible
        Horizontal, // `fillAmount` of the picture is visible, starting at the left
        Vertical,   // starting at the bottom
        Radial      // starting at the top and continuing clockwise
    };

    // A rectangle that can have round corners, leaning sides, a gradient, an outline and a shadow. Lengths are in canvas units. All colours are also
    // multiplied by the opacity of the picture's own colour.
    struct Shape {
        float radius = 0;           // of the corners
        std::vector<float> corners; // fractions of the radius for the top left, top right, bottom right and bottom left corner; 1 if not set
        float slant = 0;            // distance by which the upper edge is shifted to the right of the lower edge

        std::optional<Colour> gradient;    // if set, the picture's own colour changes to this colour towards the bottom
        bool isGradientHorizontal = false; // if true, the colour changes towards the right instead

        float outline = 0; // width; the outline lies inside the edge
        Colour outlineColour;
        bool isHollow = false; // if true, only the outline is drawn, in the picture's own colour

        float shadow = 0; // width of the shadow's soft edge
        Colour shadowColour{0, 0, 0, 0.35f};
        Vector2 shadowOffset;

        void Describe(Fields& fields);
        bool IsPlainRectangle() const { return radius == 0 && slant == 0 && outline == 0 && shadow == 0 && !gradient && !isHollow; }
    };

    void SetSprite(std::shared_ptr<const Sprite> newSprite);
    const std::shared_ptr<const Sprite>& GetSprite() const { return sprite.value; }
    void SetOverrideSprite(std::shared_ptr<const Sprite> newSprite); // temporarily replaces the sprite; null shows the original sprite again
    const std::shared_ptr<const Sprite>& ShownSprite() const { return overrideSprite ? overrideSprite : sprite.value; }
    void SetTexture(std::shared_ptr<const Texture> texture) { SetSprite(Sprite::FromTexture(std::move(texture))); }
    void SetNativeSize(); // resizes the rectangle to the size of the image

    float FillAmount() const { return fillAmount; }
    void SetFillAmount(float amount); // 0 to 1

    float hitThreshold = 0; // pointers pass through parts of the image whose opacity is lower than this

    void Paint(UiPainter& painter) override;
    bool IsHit(Vector2 localPoint) const override;
    LayoutSize Measure(int axis) override;
    void Describe(Fields& fields) override;

private:
    // The triangles of a shape, from back to front. They are kept until the picture changes.
    struct ShapeMeshes {
        UiMesh shadow, body, outline;
        uint32_t changeCount = 0; // Graphic::changeCount when the meshes were created
        float pixelSize = 0;      // the size of a window pixel in canvas units when the meshes were created
    };

    Rect PaintedArea() const; // the rectangle, or the part of it that the image covers if it keeps its aspect ratio
    void PaintIcon(const Sprite& icon, const Rect& area, float pixelSize, UiPainter& painter);
    void PaintRectangle(const Rect& area, UiPainter& painter) const;
    void PaintShape(const Rect& area, float pixelSize, UiPainter& painter);

    ShapeMeshes CreateShapeMeshes(const Rect& area, float pixelSize) const;
    UiMesh::Vertex CreateBodyVertex(const Rect& area, Vector2 point, float alpha) const;
    Rect ShortenToFillAmount(const Rect& area) const;
    UiMesh CreateImageMesh(const Rect& area) const;
    UiMesh CutToFillAmount(const UiMesh& mesh, const Rect& area) const;
    UiMesh CutToSector(const UiMesh& mesh, Vector2 centre) const;

    Asset<Sprite> sprite;
    std::shared_ptr<const Sprite> overrideSprite;
    bool keepsAspect = false; // if true, the image isn't distorted, and may leave a part of the rectangle empty
    Fill fill = Fill::Whole;
    float fillAmount = 1;
    bool isFillReversed = false; // if true, the fill starts at the right or at the top, or runs counterclockwise
    float fillStart = 0;         // for a radial fill: where it starts, in degrees clockwise from the top
    float fillSpan = 360;        // for a radial fill: the degrees that are visible at a fillAmount of 1
    Shape shape;
    ShapeMeshes meshes;
    float lastIconPixelSize = 0; // pixelSize when an icon was last painted; 0 if there was none yet
};
std::span<const EnumName> NamesOf(Picture::Fill);

} // namespace engine
