#pragma once
#include "engine/content/Assets.h"
#include "engine/math/Vector.h"

#include <cstdint>
#include <memory>
#include <string>
#include <unordered_map>
#include <vector>

namespace engine {

class Texture;

// A typeface. It is loaded from a font file, or from a JSON file that combines several font files:
//   {"files": ["ui/fonts/a.woff", "ui/fonts/b.woff"], "bold": "ui/fonts/bold.json", "italic": "ui/fonts/italic.json", "lineHeight": 1.2}
// Each character is drawn with the first of these files that contains it. Characters that none of them contains, such as emoji, are drawn with the
// fallback fonts. These are listed in ui/fonts/fallback.json, and each is opened when a text first needs it.
class Font {
public:
    static std::shared_ptr<const Font> FromAsset(const std::string& path, const std::string& bytes);
    static const Font& Default(); // the font of texts that don't set one

    // All measurements are fractions of the font size.
    float ascent = 0.9f;  // height above the baseline
    float descent = 0.3f; // depth below the baseline; positive
    float lineHeight = 1.2f;
    std::shared_ptr<const Font> bold, italic; // null if the font has no such variant

    struct Face;
    struct Glyph {
        const Face* face = nullptr; // null: nothing is drawn
        uint32_t index = 0;         // number of the glyph in its font file
        float advance = 0;          // distance to the next glyph, as a fraction of the font size
        bool isColoured = false;    // true for emoji, which keep their own colours
    };
    const Glyph& FindGlyph(char32_t character) const;   // returns a box or a question mark if no font contains the character
    static Glyph FindFallbackGlyph(char32_t character); // searches only the fallback fonts; the result has no face if none contains the character

private:
    void ReadMeasurements(); // sets ascent, descent and lineHeight from the first font file
    Glyph FindGlyphInOwnFiles(char32_t character) const;
    Glyph FindGlyphOrReplacement(char32_t character) const;

    std::vector<std::shared_ptr<Face>> faces;
    mutable std::unordered_map<char32_t, Glyph> glyphCache;
};

// A texture with the images of all glyphs that are in use. A glyph is drawn into it when it is first needed at a certain size. The texture also contains
// a white spot, so that texts and plain shapes can be drawn in one batch.
class GlyphAtlas {
public:
    struct Image {
        float left = 0, top = 0;     // pixels from the pen position to the left and upper edges; top is positive above the baseline
        float width = 0, height = 0; // pixels
        Vector2 uvMin, uvMax;        // upper left and lower right corners in the texture
    };
    // Returns the image of a glyph for a font size in pixels. The glyph is shifted to the right by `quarterPixel` quarters of a pixel (0 to 3), and
    // thickened by `outline` pixels on each side. The reference is valid until the generation changes.
    static const Image& FindOrDraw(const Font::Glyph& glyph, float pixelSize, int quarterPixel, float outline = 0);

    static Vector2 WhiteUv();                              // the position of the white spot in the texture
    static std::shared_ptr<const Texture> UpdateTexture(); // adds the newly drawn glyphs to the texture and returns it

    // The generation changes when the atlas was full and had to be cleared. All images from before are then invalid.
    static uint32_t Generation();
};

std::u32string DecodeUtf8(std::string_view text); // replaces invalid bytes by U+FFFD
std::string EncodeUtf8(std::u32string_view text);

} // namespace engine
