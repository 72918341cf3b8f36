#pragma once
#include "engine/ui/Graphic.h"
#include "engine/ui/Layout.h"
#include "engine/ui/Sprite.h"

#include <optional>

namespace engine {

// An image, or a plain shape, or an image cut to a shape.
class Picture : public Graphic, public LayoutSource {
public:
    enum class Fill { Whole, Horizontal, Vertical, Radial };

    // What a shape looks like; lengths are in canvas units. Everything is as opaque as the colour.
    struct Shape {
        float radius = 0;               // of the corners
        std::vector<float> corners;     // how much of the radius each has: top left, top right, bottom right, bottom left
        float slant = 0;                // how far the upper edge leans to the right
        std::optional<Colour> gradient; // the colour at the lower end, or at the right
        bool isGradientHorizontal = false;
        float outline = 0; // inside the edge
        Colour outlineColour;
        bool isHollow = false; // only the outline
        float shadow = 0;      // how soft it is
        Colour shadowColour{0, 0, 0, 0.35f};
        Vector2 shadowOffset;
        void Describe(Fields& fields);
        bool IsPlain() const { return radius == 0 && slant == 0 && outline == 0 && shadow == 0 && !gradient && !isHollow; }
    };

    const std::shared_ptr<const Sprite>& ShownSprite() const { return overrideSprite ? overrideSprite : sprite.value; }
    void SetSprite(std::shared_ptr<const Sprite> newSprite);
    const std::shared_ptr<const Sprite>& GetSprite() const { return sprite.value; }
    void SetOverrideSprite(std::shared_ptr<const Sprite> newSprite); // shown in place of the own one until it is none again
    void SetTexture(std::shared_ptr<const Texture> texture) { SetSprite(Sprite::FromTexture(std::move(texture))); }
    void SetNativeSize(); // the rectangle becomes as large as the image

    float FillAmount() const { return fillAmount; }
    void SetFillAmount(float amount); // 0 to 1

    // Pointers pass through where the image is less opaque than this.
    float hitThreshold = 0;

    void Paint(UiPainter& painter) override;
    bool IsHit(Vector2 local) const override;
    LayoutSize Measure(int axis) override;
    void Describe(Fields& fields) override;

private:
    Rect ImageArea() const; // the rectangle, or what the image needs of it
    struct ShapeMeshes {
        UiMesh shadow, body, line; // from back to front; only the body has the image
        uint32_t changeCount = 0;  // of the picture they were made for,
        float pixel = 0;           // at this size of a pixel
    };
    ShapeMeshes ShapeMesh(const Rect& area, float pixel) const;
    UiMesh ImageMesh(const Rect& area) const;
    UiMesh Filled(UiMesh mesh, const Rect& area) const;

    Asset<Sprite> sprite;
    std::shared_ptr<const Sprite> overrideSprite;
    bool keepsAspect = false;
    Fill fill = Fill::Whole;
    float fillAmount = 1;
    bool isFillReversed = false; // from the right, from the top, or counter-clockwise
    float fillStart = 0;         // radial: degrees clockwise from the top
    float fillSpan = 360;        // radial: what the whole amount covers
    Shape shape;
    ShapeMeshes meshes;
};
std::span<const EnumName> NamesOf(Picture::Fill);

} // namespace engine
