#pragma once
#include "engine/ui/Font.h"

namespace engine {

// What a Picture shows: a texture or a part of it, or an icon out of a font, which is sharp at every size.
// An image file by its own name, or a JSON file:
//   {"texture": "ui/frame.png", "area": [0, 0, 64, 64], "border": [16, 16, 16, 16], "pivot": [0.5, 0.5]}
//   {"font": "ui/fonts/icons.ttf", "glyph": 57601, "weight": 0.01}
class Sprite {
public:
    std::shared_ptr<const Texture> texture;
    Rect area;                                      // pixels; counted from the upper left, unlike other rectangles
    float left = 0, top = 0, right = 0, bottom = 0; // border that keeps its width when the rest is stretched, pixels
    Vector2 pivot{0.5f, 0.5f};

    std::shared_ptr<const Font> font; // of an icon
    char32_t glyph = 0;
    float weight = 0; // thickens the lines, as a part of the size

    Vector2 NativeSize() const { return {area.width, area.height}; }
    bool HasBorder() const { return left + top + right + bottom > 0; }
    // From the lower left of the picture, 0 to 1.
    Vector2 TextureAt(Vector2 fraction) const;

    static std::shared_ptr<const Sprite> FromAsset(const std::string& path, const std::string& bytes);
    static std::shared_ptr<const Sprite> FromTexture(std::shared_ptr<const Texture> texture);
};

} // namespace engine
