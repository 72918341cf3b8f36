#include "engine/ui/FontFace.h"

#include "engine/data/Log.h"
#include "engine/render/Texture.h"

#include <ft2build.h>
#include FT_ADVANCES_H
#include FT_FREETYPE_H
#include FT_GLYPH_H
#include FT_OUTLINE_H
#include FT_STROKER_H

#include <algorithm>
#include <cmath>
#include <compare>
#include <map>
#include <optional>

namespace engine {

// ---- font files ----

static FT_Library FreeTypeLibrary() {
    static FT_Library library = [] {
        FT_Library newLibrary = nullptr;
        if (FT_Init_FreeType(&newLibrary) != 0) LogError("The font library does not start.");
        return newLibrary;
    }();
    return library;
}

std::shared_ptr<Font::Face> Font::Face::Open(const std::string& path, std::shared_ptr<const std::string> bytes, int index) {
    static int openedCount = 0;
    ++openedCount;
    auto opened = std::make_shared<Face>();
    opened->number = openedCount;
    opened->bytes = std::move(bytes);
    const auto* data = reinterpret_cast<const FT_Byte*>(opened->bytes->data());
    if (FT_New_Memory_Face(FreeTypeLibrary(), data, FT_Long(opened->bytes->size()), index, &opened->face) != 0) {
        LogError(path, ": this is no usable font");
        return nullptr;
    }
    opened->isColoured = FT_HAS_COLOR(opened->face) && !FT_IS_SCALABLE(opened->face);
    return opened;
}

Font::Face::~Face() {
    if (face) FT_Done_Face(face);
}

namespace {
// The content of a JSON file that describes a font.
struct FontFile {
    std::vector<std::string> files;
    std::string bold, italic;
    float lineHeight = 0; // 0: the line height from the first font file
    void Describe(Fields& fields) { fields("files", files)("bold", bold)("italic", italic)("lineHeight", lineHeight); }
};
} // namespace

static std::vector<std::shared_ptr<Font::Face>> OpenFontFiles(const std::vector<std::string>& files, const std::string& descriptionPath) {
    std::vector<std::shared_ptr<Font::Face>> faces;
    for (const std::string& file : files) {
        const auto content = AssetFiles::Read(file);
        if (!content) LogError(descriptionPath, ": there is no font file \"", file, "\"");
        else if (auto face = Font::Face::Open(file, content)) faces.push_back(std::move(face));
    }
    return faces;
}

std::shared_ptr<const Font> Font::FromAsset(const std::string& path, const std::string& bytes) {
    FontFile description;
    auto font = std::make_shared<Font>();
    if (path.ends_with(".json")) {
        const ParsedJson json = ParseJson(bytes);
        if (!json) LogError(path, ": ", json.error);
        if (!json || !ReadRecord(json.value, description, path)) return nullptr;
        font->faces = OpenFontFiles(description.files, path);
        if (!description.bold.empty()) font->bold = LoadAsset<Font>(description.bold);
        if (!description.italic.empty()) font->italic = LoadAsset<Font>(description.italic);
    } else if (auto face = Face::Open(path, std::make_shared<const std::string>(bytes))) {
        font->faces.push_back(std::move(face));
    }
    if (font->faces.empty()) return nullptr;
    font->ReadMeasurements();
    if (description.lineHeight > 0) font->lineHeight = description.lineHeight;
    return font;
}

void Font::ReadMeasurements() {
    const FT_Face firstFace = faces.front()->face;
    const float sizeOfUnit = firstFace->units_per_EM ? 1.0f / firstFace->units_per_EM : 0.001f;
    ascent = firstFace->ascender * sizeOfUnit;
    descent = -firstFace->descender * sizeOfUnit;
    lineHeight = std::max(firstFace->height * sizeOfUnit, ascent + descent);
}

const Font& Font::Default() {
    static const Font emptyFont; // has measurements, but no glyphs; used while the content is missing
    static std::shared_ptr<const Font> font;
    if (!font && AssetFiles::Exists("ui/fonts/text.json")) font = LoadAsset<Font>("ui/fonts/text.json");
    return font ? *font : emptyFont;
}

// ---- glyphs ----

// Returns a glyph without a face if the font file doesn't contain the character.
static Font::Glyph FindGlyphInFace(const Font::Face& face, char32_t character) {
    const FT_UInt index = FT_Get_Char_Index(face.face, character);
    FT_Fixed advance = 0; // in font units
    if (index == 0 || FT_Get_Advance(face.face, index, FT_LOAD_NO_SCALE, &advance) != 0) return {};
    return {.face = &face, .index = index, .advance = float(advance) / float(face.face->units_per_EM), .isColoured = face.isColoured};
}

namespace {

struct FallbackFont {
    std::string file;
    int index = 0;           // selects a face if the file contains several
    std::vector<int> ranges; // characters for which this font is used: the first and last character of each range
    std::shared_ptr<Font::Face> face;
    bool hasTriedToOpen = false;

    void Describe(Fields& fields) { fields("file", file)("index", index)("ranges", ranges); }

    bool IsUsedFor(char32_t character) const {
        for (size_t i = 0; i + 1 < ranges.size(); i += 2)
            if (int(character) >= ranges[i] && int(character) <= ranges[i + 1]) return true;
        return false;
    }

    void Open() {
        hasTriedToOpen = true;
        Log("A text needs the font ", file); // some of these files are large; the log then explains the short delay
        if (const auto content = AssetFiles::Read(file)) face = Font::Face::Open(file, content, index);
        else LogError("There is no font file \"", file, "\".");
    }
};

struct FallbackFontList {
    std::vector<FallbackFont> fonts;
    void Describe(Fields& fields) { fields("fonts", fonts); }
};

} // namespace

static std::vector<FallbackFont>& FallbackFonts() {
    constexpr const char* path = "ui/fonts/fallback.json";
    static std::vector<FallbackFont> fonts;
    if (fonts.empty()) {
        const auto content = AssetFiles::Read(path);
        FallbackFontList list;
        if (content && ReadRecord(ParseJson(*content).value, list, path)) fonts = std::move(list.fonts);
    }
    return fonts;
}

Font::Glyph Font::FindFallbackGlyph(char32_t character) {
    for (FallbackFont& font : FallbackFonts()) {
        if (!font.IsUsedFor(character)) continue;
        if (!font.hasTriedToOpen) font.Open();
        const Glyph glyph = font.face ? FindGlyphInFace(*font.face, character) : Glyph{};
        if (glyph.face) return glyph;
    }
    return {};
}

Font::Glyph Font::FindGlyphInOwnFiles(char32_t character) const {
    for (const std::shared_ptr<Face>& face : faces) {
        const Glyph glyph = FindGlyphInFace(*face, character);
        if (glyph.face) return glyph;
    }
    return {};
}

// Returns true for control characters, zero-width characters, direction marks and variation selectors.
static bool IsInvisible(char32_t c) {
    return c < 0x20 || (c >= 0x200B && c <= 0x200F) || (c >= 0x202A && c <= 0x202E) || (c >= 0x2060 && c <= 0x206F) || c == 0xFEFF ||
           (c >= 0xFE00 && c <= 0xFE0F);
}

Font::Glyph Font::FindGlyphOrReplacement(char32_t character) const {
    if (IsInvisible(character)) return {};
    Glyph glyph = FindGlyphInOwnFiles(character);
    if (glyph.face) return glyph;

    // No-break spaces, the no-break hyphen, the minus sign and the prime can be replaced by common characters that look the same.
    static const std::map<char32_t, char32_t> lookalikes{{0xA0, ' '}, {0x202F, ' '}, {0x2011, '-'}, {0x2212, '-'}, {0x2032, '\''}};
    const auto lookalike = lookalikes.find(character);
    if (lookalike != lookalikes.end()) glyph = FindGlyphInOwnFiles(lookalike->second);
    if (glyph.face) return glyph;

    const bool isEmptyFont = faces.empty();
    if (!isEmptyFont) glyph = FindFallbackGlyph(character);
    if (glyph.face) return glyph;

    constexpr char32_t emptyBox = 0x25A1;
    for (const char32_t replacement : {emptyBox, U'?'}) {
        glyph = FindGlyphInOwnFiles(replacement);
        if (glyph.face) return glyph;
    }
    return {.advance = 0.5f};
}

const Font::Glyph& Font::FindGlyph(char32_t character) const {
    const auto cached = glyphCache.find(character);
    if (cached != glyphCache.end()) return cached->second;
    return glyphCache.emplace(character, FindGlyphOrReplacement(character)).first->second;
}

// ---- the glyph atlas ----

namespace {

constexpr int firstAtlasSize = 2048, maxAtlasSize = 4096; // pixels; a larger atlas would take too long to fill again after it was cleared
constexpr int gap = 1;                                    // pixels between two images, so that they don't blend when the texture is filtered
constexpr int whiteSpotSize = 4;                          // pixels

// A row of images with similar heights.
struct Shelf {
    int top = 0, height = 0;
    int usedWidth = 0;
};

struct AtlasPosition {
    int x = 0, y = 0;
};

struct ImageKey {
    int faceNumber = 0;
    uint32_t glyphIndex = 0;
    int size64 = 0; // in 1/64 pixels, as FreeType expects it
    int quarterPixel = 0;
    int outline64 = 0; // in 1/64 pixels
    auto operator<=>(const ImageKey&) const = default;
};

struct Atlas {
    int size = firstAtlasSize;    // width and height in pixels
    std::vector<uint32_t> pixels; // red in the lowest byte; the first row is the top one
    std::vector<Shelf> shelves;
    std::map<ImageKey, GlyphAtlas::Image> images;
    std::shared_ptr<Texture> texture;      // null until it is first needed after the atlas was cleared
    uint32_t generation = 1;               // see GlyphAtlas::Generation
    int changedTop = 0, changedBottom = 0; // the rows from `changedTop` up to, but not including, `changedBottom` are not yet in the texture

    Atlas() { Clear(); }

    void Clear() {
        constexpr uint32_t transparentWhite = 0x00FFFFFF, white = 0xFFFFFFFF;
        pixels.assign(size_t(size) * size_t(size), transparentWhite);
        shelves.clear();
        images.clear();
        texture = nullptr;
        ++generation;
        for (int y = 0; y < whiteSpotSize; ++y)
            for (int x = 0; x < whiteSpotSize; ++x) pixels[size_t(y * size + x)] = white;
        shelves.push_back({.top = 0, .height = whiteSpotSize, .usedWidth = whiteSpotSize + gap});
        changedTop = 0;
        changedBottom = size;
    }

    // Returns the smallest shelf with enough room for an image, or null.
    Shelf* FindShelf(int width, int height) {
        const int maxHeight = height + height / 4 + 3; // higher shelves would waste too much space
        Shelf* smallest = nullptr;
        for (Shelf& shelf : shelves) {
            const bool fits = shelf.height >= height && shelf.height <= maxHeight && shelf.usedWidth + width + gap <= size;
            if (fits && (!smallest || shelf.height < smallest->height)) smallest = &shelf;
        }
        return smallest;
    }

    // Reserves space for an image. Returns nothing if the atlas is full.
    std::optional<AtlasPosition> Reserve(int width, int height) {
        Shelf* shelf = FindShelf(width, height);
        if (!shelf) {
            const int top = shelves.back().top + shelves.back().height + gap;
            if (top + height + gap > size || width + gap > size) return std::nullopt;
            shelves.push_back({.top = top, .height = height, .usedWidth = gap});
            shelf = &shelves.back();
        }
        const AtlasPosition position{shelf->usedWidth, shelf->top};
        shelf->usedWidth += width + gap;
        return position;
    }

    // Reserves space for an image. If the atlas is full, it is cleared first. The generation then changes, so that everything visible is painted again and
    // adds the glyphs that it still needs. Returns nothing if the image is larger than the whole atlas.
    std::optional<AtlasPosition> ReserveOrClear(int width, int height) {
        const std::optional<AtlasPosition> position = Reserve(width, height);
        if (position) return position;
        size = std::min(size * 2, maxAtlasSize);
        Clear();
        return Reserve(width, height);
    }

    void CopyPixels(const std::vector<uint32_t>& source, int width, int height, AtlasPosition position) {
        for (int row = 0; row < height; ++row) {
            const auto sourceRow = source.begin() + std::ptrdiff_t(row) * width;
            std::copy_n(sourceRow, width, pixels.begin() + std::ptrdiff_t(position.y + row) * size + position.x);
        }
        const bool hasChangedRows = changedBottom > changedTop;
        changedTop = hasChangedRows ? std::min(changedTop, position.y) : position.y;
        changedBottom = std::max(changedBottom, position.y + height);
    }
};

Atlas& TheAtlas() {
    static Atlas atlas;
    return atlas;
}

// ---- drawing glyphs ----

struct DrawnGlyph {
    GlyphAtlas::Image image;      // without its texture coordinates, because it isn't in the atlas yet
    int width = 0, height = 0;    // size of `pixels`; for large text, the image of an emoji is stretched
    std::vector<uint32_t> pixels; // empty if the glyph is invisible or can't be drawn
};

void ThickenOutline(FT_Glyph& glyph, int outline64) {
    FT_Stroker stroker = nullptr;
    if (FT_Stroker_New(FreeTypeLibrary(), &stroker) != 0) return;
    FT_Stroker_Set(stroker, outline64, FT_STROKER_LINECAP_ROUND, FT_STROKER_LINEJOIN_ROUND, 0);
    const FT_Bool useInnerBorder = false, replacesGlyph = true;
    FT_Glyph_StrokeBorder(&glyph, stroker, useInnerBorder, replacesGlyph);
    FT_Stroker_Done(stroker);
}

DrawnGlyph CopyBitmap(const FT_BitmapGlyph source) {
    const FT_Bitmap& bitmap = source->bitmap;
    DrawnGlyph drawn;
    drawn.width = int(bitmap.width);
    drawn.height = int(bitmap.rows);
    drawn.image = {.left = float(source->left), .top = float(source->top), .width = float(bitmap.width), .height = float(bitmap.rows)};
    drawn.pixels.reserve(size_t(drawn.width) * size_t(drawn.height));
    for (int row = 0; row < drawn.height; ++row)
        for (int column = 0; column < drawn.width; ++column) {
            const uint32_t alpha = bitmap.buffer[row * bitmap.pitch + column];
            drawn.pixels.push_back(0x00FFFFFFu | alpha << 24);
        }
    return drawn;
}

DrawnGlyph DrawPlainGlyph(const Font::Glyph& glyph, const ImageKey& key) {
    const FT_Face face = glyph.face->face;
    constexpr FT_UInt dotsPerInch = 72; // with this value, one point is one pixel
    if (FT_Set_Char_Size(face, 0, key.size64, dotsPerInch, dotsPerInch) != 0) return {};

    // Light hinting moves the horizontal strokes of small letters to whole pixels, which makes them sharper. The widths don't change.
    constexpr int maxHintedSize = 40; // pixels
    const bool isHinted = key.size64 < maxHintedSize * 64;
    const FT_Int32 hinting = isHinted ? FT_LOAD_TARGET_LIGHT | FT_LOAD_FORCE_AUTOHINT : FT_LOAD_NO_HINTING;
    FT_Glyph outlineGlyph = nullptr;
    if (FT_Load_Glyph(face, glyph.index, FT_LOAD_NO_BITMAP | hinting) != 0 || FT_Get_Glyph(face->glyph, &outlineGlyph) != 0) return {};

    if (key.outline64 > 0) ThickenOutline(outlineGlyph, key.outline64);
    DrawnGlyph drawn;
    FT_Vector shift{key.quarterPixel * 64 / 4, 0};
    const FT_Bool replacesGlyph = true;
    if (FT_Glyph_To_Bitmap(&outlineGlyph, FT_RENDER_MODE_NORMAL, &shift, replacesGlyph) == 0)
        drawn = CopyBitmap(reinterpret_cast<FT_BitmapGlyph>(outlineGlyph));
    FT_Done_Glyph(outlineGlyph);
    return drawn;
}

struct PixelBlock {
    int left = 0, right = 0, top = 0, bottom = 0; // the right column and the bottom row are excluded
};

// Returns the average colour of the pixels in a block of a coloured bitmap, with red in the lowest byte.
uint32_t AverageColour(const FT_Bitmap& bitmap, const PixelBlock& block) {
    uint32_t blue = 0, green = 0, red = 0, alpha = 0; // sums; the bitmap's colours are already multiplied by their alpha
    for (int row = block.top; row < block.bottom; ++row)
        for (int column = block.left; column < block.right; ++column) {
            const uint8_t* pixel = bitmap.buffer + row * bitmap.pitch + column * 4;
            blue += pixel[0];
            green += pixel[1];
            red += pixel[2];
            alpha += pixel[3];
        }
    const auto withoutAlpha = [&](uint32_t sum) { return alpha ? std::min(255u, sum * 255 / alpha) : 255u; };
    const uint32_t pixelCount = uint32_t((block.right - block.left) * (block.bottom - block.top));
    return withoutAlpha(red) | withoutAlpha(green) << 8 | withoutAlpha(blue) << 16 | alpha / pixelCount << 24;
}

// An emoji font contains images of a single size. For smaller text, they are scaled down here. For larger text, they are stretched when the text is painted.
DrawnGlyph DrawColouredGlyph(const Font::Glyph& glyph, float pixelSize) {
    const FT_Face face = glyph.face->face;
    if (face->num_fixed_sizes == 0 || FT_Select_Size(face, 0) != 0 || FT_Load_Glyph(face, glyph.index, FT_LOAD_COLOR) != 0) return {};
    const FT_Bitmap& bitmap = face->glyph->bitmap;
    if (bitmap.pixel_mode != FT_PIXEL_MODE_BGRA || bitmap.width == 0 || bitmap.rows == 0) return {};

    const float sizeInFont = float(face->available_sizes[0].y_ppem) / 64;
    const float scale = pixelSize / sizeInFont;
    DrawnGlyph drawn;
    drawn.image.left = float(face->glyph->bitmap_left) * scale;
    drawn.image.top = float(face->glyph->bitmap_top) * scale;
    drawn.image.width = float(bitmap.width) * scale;
    drawn.image.height = float(bitmap.rows) * scale;
    const auto scaledDown = [&](unsigned length) { return std::max(1, int(std::ceil(float(length) * std::min(scale, 1.0f)))); };
    drawn.width = scaledDown(bitmap.width);
    drawn.height = scaledDown(bitmap.rows);
    for (int y = 0; y < drawn.height; ++y)
        for (int x = 0; x < drawn.width; ++x) {
            PixelBlock block; // the part of the bitmap that this pixel represents
            block.left = x * int(bitmap.width) / drawn.width;
            block.right = std::max(block.left + 1, (x + 1) * int(bitmap.width) / drawn.width);
            block.top = y * int(bitmap.rows) / drawn.height;
            block.bottom = std::max(block.top + 1, (y + 1) * int(bitmap.rows) / drawn.height);
            drawn.pixels.push_back(AverageColour(bitmap, block));
        }
    return drawn;
}

} // namespace

const GlyphAtlas::Image& GlyphAtlas::FindOrDraw(const Font::Glyph& glyph, float pixelSize, int quarterPixel, float outline) {
    static const Image empty;
    if (!glyph.face || pixelSize < 1) return empty;
    constexpr float maxPixelSize = 600;
    ImageKey key{.faceNumber = glyph.face->number, .glyphIndex = glyph.index, .size64 = int(std::min(pixelSize, maxPixelSize) * 64 + 0.5f)};
    if (!glyph.isColoured) {
        key.quarterPixel = quarterPixel;
        key.outline64 = int(outline * 64 + 0.5f);
    }
    Atlas& atlas = TheAtlas();
    const auto existing = atlas.images.find(key);
    if (existing != atlas.images.end()) return existing->second;

    DrawnGlyph drawn = glyph.isColoured ? DrawColouredGlyph(glyph, float(key.size64) / 64) : DrawPlainGlyph(glyph, key);
    if (drawn.pixels.empty()) return atlas.images[key]; // stores an empty image, so that the glyph isn't drawn again

    const std::optional<AtlasPosition> position = atlas.ReserveOrClear(drawn.width, drawn.height);
    if (!position) return atlas.images[key]; // also stores an empty image
    atlas.CopyPixels(drawn.pixels, drawn.width, drawn.height, *position);
    const float uvPerPixel = 1.0f / float(atlas.size);
    drawn.image.uvMin = {float(position->x) * uvPerPixel, float(position->y) * uvPerPixel};
    drawn.image.uvMax = {float(position->x + drawn.width) * uvPerPixel, float(position->y + drawn.height) * uvPerPixel};
    Image& storedImage = atlas.images[key];
    storedImage = drawn.image;
    return storedImage;
}

Vector2 GlyphAtlas::WhiteUv() {
    const float centreOfSpot = float(whiteSpotSize) / 2 / float(TheAtlas().size);
    return {centreOfSpot, centreOfSpot};
}

uint32_t GlyphAtlas::Generation() { return TheAtlas().generation; }

std::shared_ptr<const Texture> GlyphAtlas::UpdateTexture() {
    Atlas& atlas = TheAtlas();
    const int changedRows = atlas.changedBottom - atlas.changedTop;
    if (!atlas.texture) {
        atlas.texture = Texture::FromPixels({atlas.size, atlas.size, atlas.pixels});
    } else if (changedRows > 0) {
        const auto firstPixel = atlas.pixels.begin() + std::ptrdiff_t(atlas.changedTop) * atlas.size;
        atlas.texture->Update(0, atlas.changedTop, atlas.size, changedRows, {firstPixel, firstPixel + std::ptrdiff_t(changedRows) * atlas.size});
    }
    atlas.changedTop = atlas.changedBottom = 0;
    return atlas.texture;
}

// ---- UTF-8 ----

// Returns the number of bytes of the character that starts with this byte, or 0 if no character can start with it.
static int Utf8Length(uint8_t firstByte) {
    if (firstByte < 0x80) return 1;
    if (firstByte >= 0xC2 && firstByte < 0xE0) return 2;
    if (firstByte >= 0xE0 && firstByte < 0xF0) return 3;
    if (firstByte >= 0xF0 && firstByte < 0xF5) return 4;
    return 0;
}

namespace {
struct DecodedCharacter {
    char32_t character = 0xFFFD; // the replacement character, unless the bytes are valid
    size_t end = 0;              // position after the last byte
};
} // namespace

static DecodedCharacter DecodeCharacter(std::string_view text, size_t start) {
    const uint8_t firstByte = uint8_t(text[start]);
    const int length = Utf8Length(firstByte);
    const auto isContinuation = [&](size_t position) { return position < text.size() && (uint8_t(text[position]) & 0xC0) == 0x80; };
    char32_t character = length == 1 ? firstByte : firstByte & (0xFF >> (length + 1));
    size_t end = start + 1;
    while (end < start + size_t(length) && isContinuation(end)) {
        character = character << 6 | (uint8_t(text[end]) & 0x3F);
        ++end;
    }
    const bool isComplete = length > 0 && end == start + size_t(length);
    const bool isSurrogate = character >= 0xD800 && character < 0xE000;   // half of a UTF-16 pair
    constexpr char32_t smallestOfLength[] = {0, 0, 0x80, 0x800, 0x10000}; // by the number of bytes; smaller characters must use fewer bytes
    const bool isTooLong = character < smallestOfLength[length];
    const bool isValid = isComplete && !isTooLong && !isSurrogate && character <= 0x10FFFF;
    if (!isValid) return {.end = end};
    return {.character = character, .end = end};
}

std::u32string DecodeUtf8(std::string_view text) {
    std::u32string characters;
    characters.reserve(text.size());
    for (size_t position = 0; position < text.size();) {
        const DecodedCharacter decoded = DecodeCharacter(text, position);
        characters.push_back(decoded.character);
        position = decoded.end;
    }
    return characters;
}

std::string EncodeUtf8(std::u32string_view text) {
    std::string bytes;
    for (const char32_t c : text) {
        const auto appendContinuation = [&](int shift) { bytes += char(0x80 | (c >> shift & 0x3F)); };
        if (c < 0x80) {
            bytes += char(c);
        } else if (c < 0x800) {
            bytes += char(0xC0 | c >> 6);
            appendContinuation(0);
        } else if (c < 0x10000) {
            bytes += char(0xE0 | c >> 12);
            appendContinuation(6);
            appendContinuation(0);
        } else {
            bytes += char(0xF0 | c >> 18);
            appendContinuation(12);
            appendContinuation(6);
            appendContinuation(0);
        }
    }
    return bytes;
}

} // namespace engine
