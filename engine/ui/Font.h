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

// A typeface: a font file, or a JSON file that puts several together, the first one with a character being used:
// {"files": ["ui/fonts/a.woff", "ui/fonts/b.woff"], "bold": "ui/fonts/bold.json", "italic": ..., "lineHeight": 1.2}
//
// Other scripts and emoji come from the files in ui/fonts/fallback.json, each opened when a text first needs it.
class Font {
public:
    static std::shared_ptr<const Font> FromAsset(const std::string& path, const std::string& bytes);
    static const Font& Default(); // for labels that name none

    // All measures are for size 1.
    float ascent = 0.9f, descent = 0.3f; // both above zero
    float lineHeight = 1.2f;
    std::shared_ptr<const Font> bold, italic;

    struct Face;
    struct Glyph {
        const Face* face = nullptr;
        uint32_t index = 0;
        float advance = 0;
        bool isMissing = true;
        bool isColoured = false; // keeps its own colours
    };
    const Glyph& Find(char32_t character) const; // a replacement when no file has it
    static Glyph FindInFallback(char32_t character);

private:
    std::vector<std::shared_ptr<Face>> faces;
    mutable std::unordered_map<char32_t, Glyph> found;
};

// Pictures of glyphs, drawn when first needed at the very size they are shown, in one texture for everything.
// It also holds a white spot, so that plain shapes and text are drawn together.
class GlyphAtlas {
public:
    struct Image {
        float left = 0, top = 0, width = 0, height = 0; // pixels from the pen's place; top is above the baseline
        Vector2 uvMin, uvMax;
    };
    // `phase` is the quarter of a pixel the pen stands at; `outline` thickens the glyph by so many pixels.
    static const Image& Get(const Font::Glyph& glyph, float pixelSize, int phase, float outline = 0);
    static Vector2 WhiteSpot();
    static std::shared_ptr<const Texture> Picture(); // with everything that was drawn up to now
    static uint32_t Generation();                    // changes when the places of all glyphs do
};

std::u32string DecodeUtf8(std::string_view text); // broken bytes become U+FFFD
std::string EncodeUtf8(std::u32string_view text);

} // namespace engine
