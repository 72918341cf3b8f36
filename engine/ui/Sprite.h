#pragma once
#include "engine/ui/Font.h"

namespace engine {

// An image that a Picture can show: a texture, a part of a texture, or an icon from a font. Icons are sharp at every size.
// A sprite is loaded from an image file, or from a JSON file such as these:
//   {"texture": "ui/frame.png", "area": [0, 0, 64, 64], "border": [16, 16, 16, 16], "pivot": [0.5, 0.5]}
//   {"font": "ui/fonts/icons.ttf", "glyph": 57601, "weight": 0.01}
class Sprite {
public:
    std::shared_ptr<const Texture> texture; // null for an icon
    // The part of the texture that is shown, in pixels. Unlike in other rectangles, x and y are the upper left corner, and y increases downwards.
    Rect area;
    float left = 0, top = 0, right = 0, bottom = 0; // widths of a border in pixels; if the image is stretched, the border keeps its width
    Vector2 pivot{0.5f, 0.5f};

    std::shared_ptr<const Font> font; // null unless the sprite is an icon
    char32_t glyph = 0;               // the icon's character in the font
    float weight = 0;                 // makes the lines of the icon thicker; a fraction of the icon's size

    Vector2 NativeSize() const { return {area.width, area.height}; } // canvas units; a texture is shown with one pixel per unit
    bool HasBorder() const { return left + top + right + bottom > 0; }
    Vector2 UvAt(Vector2 fraction) const; // the texture coordinates of a point; {0, 0} is the lower left corner of the sprite

    static std::shared_ptr<const Sprite> FromAsset(const std::string& path, const std::string& bytes);
    static std::shared_ptr<const Sprite> FromTexture(std::shared_ptr<const Texture> texture);
};

} // namespace engine
