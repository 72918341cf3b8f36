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
#include <map>
#include <tuple>

namespace engine {

static FT_Library Library() {
    static FT_Library library = [] {
        FT_Library made = nullptr;
        if (FT_Init_FreeType(&made) != 0) LogError("The font library does not start.");
        return made;
    }();
    return library;
}

std::shared_ptr<Font::Face> Font::Face::Open(const std::string& path, std::shared_ptr<const std::string> bytes, int index) {
    static int count = 0;
    auto made = std::make_shared<Face>();
    made->bytes = std::move(bytes);
    made->number = ++count;
    if (FT_New_Memory_Face(Library(), reinterpret_cast<const FT_Byte*>(made->bytes->data()), FT_Long(made->bytes->size()), index, &made->face) != 0) {
        LogError(path, ": this is no usable font");
        return nullptr;
    }
    made->isColoured = FT_HAS_COLOR(made->face) && !FT_IS_SCALABLE(made->face);
    return made;
}

Font::Face::~Face() {
    if (face) FT_Done_Face(face);
}

namespace {
struct FontFile {
    std::vector<std::string> files;
    std::string bold, italic;
    float lineHeight = 0;
    void Describe(Fields& fields) { fields("files", files)("bold", bold)("italic", italic)("lineHeight", lineHeight); }
};
} // namespace

std::shared_ptr<const Font> Font::FromAsset(const std::string& path, const std::string& bytes) {
    FontFile description;
    auto font = std::make_shared<Font>();
    if (path.ends_with(".json")) {
        const ParsedJson json = ParseJson(bytes);
        if (!json) LogError(path, ": ", json.error);
        if (!json || !ReadRecord(json.value, description, path)) return nullptr;
        for (const std::string& file : description.files) {
            const auto content = AssetFiles::Read(file);
            if (!content) LogError(path, ": there is no font file \"", file, "\"");
            else if (auto face = Face::Open(file, content)) font->faces.push_back(std::move(face));
        }
        if (!description.bold.empty()) font->bold = LoadAsset<Font>(description.bold);
        if (!description.italic.empty()) font->italic = LoadAsset<Font>(description.italic);
    } else if (auto face = Face::Open(path, std::make_shared<const std::string>(bytes))) {
        font->faces.push_back(std::move(face));
    }
    if (font->faces.empty()) return nullptr;
    const FT_Face first = font->faces.front()->face;
    const float unit = first->units_per_EM ? 1.0f / first->units_per_EM : 0.001f;
    font->ascent = first->ascender * unit;
    font->descent = -first->descender * unit;
    font->lineHeight = description.lineHeight > 0 ? description.lineHeight : std::max(first->height * unit, font->ascent + font->descent);
    return font;
}

const Font& Font::Default() {
    static const Font none; // measures like a font, and draws nothing
    static std::shared_ptr<const Font> font;
    if (!font && AssetFiles::Exists("ui/fonts/text.json")) font = LoadAsset<Font>("ui/fonts/text.json");
    return font ? *font : none;
}

static Font::Glyph GlyphIn(const Font::Face& face, char32_t character) {
    const FT_UInt index = FT_Get_Char_Index(face.face, character);
    FT_Fixed advance = 0; // in the font's own units
    if (!index || FT_Get_Advance(face.face, index, FT_LOAD_NO_SCALE, &advance) != 0) return {};
    return {&face, index, float(advance) / float(face.face->units_per_EM), false, face.isColoured};
}

namespace {
struct FallbackFile {
    std::string file;
    int index = 0;           // in a collection
    std::vector<int> ranges; // of characters it is asked for: the first and the last of each
    std::shared_ptr<Font::Face> face;
    bool isOpened = false;

    void Describe(Fields& fields) { fields("file", file)("index", index)("ranges", ranges); }
    bool Covers(char32_t character) const {
        for (size_t i = 0; i + 1 < ranges.size(); i += 2)
            if (int(character) >= ranges[i] && int(character) <= ranges[i + 1]) return true;
        return false;
    }
    const Font::Face* Open() {
        if (!std::exchange(isOpened, true)) {
            Log("A text needs the font ", file); // large ones take a moment
            if (const auto content = AssetFiles::Read(file)) face = Font::Face::Open(file, content, index);
            else LogError("There is no font file \"", file, "\".");
        }
        return face.get();
    }
};
struct FallbackFiles {
    std::vector<FallbackFile> fonts;
    void Describe(Fields& fields) { fields("fonts", fonts); }
};
} // namespace

Font::Glyph Font::FindInFallback(char32_t character) {
    constexpr const char* list = "ui/fonts/fallback.json";
    static std::vector<FallbackFile> files;
    if (files.empty()) {
        const auto content = AssetFiles::Read(list);
        FallbackFiles described;
        if (content && ReadRecord(ParseJson(*content).value, described, list)) files = std::move(described.fonts);
    }
    for (FallbackFile& file : files) {
        const Face* face = file.Covers(character) ? file.Open() : nullptr;
        const Glyph glyph = face ? GlyphIn(*face, character) : Glyph{};
        if (glyph.face) return glyph;
    }
    return {};
}

const Font::Glyph& Font::Find(char32_t character) const {
    const auto known = found.find(character);
    if (known != found.end()) return known->second;
    Glyph glyph;
    const auto take = [&](char32_t wanted) {
        for (const auto& face : faces)
            if (!glyph.face) glyph = GlyphIn(*face, wanted);
        return glyph.face != nullptr;
    };
    // Common stand-ins, before the box that says "unknown".
    static const std::map<char32_t, char32_t> standIns{{0xA0, ' '}, {0x202F, ' '}, {0x2011, '-'}, {0x2212, '-'}, {0x2032, '\''}};
    const auto standIn = standIns.find(character);
    const bool isInvisible = character < 0x20 || (character >= 0x200B && character <= 0x200F) || (character >= 0x202A && character <= 0x202E) ||
                             (character >= 0x2060 && character <= 0x206F) || character == 0xFEFF || (character >= 0xFE00 && character <= 0xFE0F);
    if (!isInvisible && !take(character) && !(standIn != standIns.end() && take(standIn->second))) {
        if (!faces.empty()) glyph = FindInFallback(character);
        if (!glyph.face && !take(0x25A1) && !take('?')) glyph.advance = 0.5f;
    }
    return found.emplace(character, glyph).first->second;
}

// ---- the atlas ----

namespace {

constexpr int firstAtlasSize = 2048, largestAtlasSize = 4096; // drawing all of it anew takes many frames' time
constexpr int gap = 1;                                        // between glyphs, so that filtering does not mix them

struct Shelf {
    int y, height, x;
};

struct Atlas {
    int size = firstAtlasSize;
    std::vector<uint32_t> pixels;
    std::vector<Shelf> shelves;
    std::map<std::tuple<int, uint32_t, int, int, int>, GlyphAtlas::Image> images;
    std::shared_ptr<Texture> texture;
    uint32_t generation = 1;
    int dirtyTop = 0, dirtyBottom = 0; // rows that the texture lacks

    Atlas() { Clear(); }

    void Clear() {
        pixels.assign(size_t(size) * size_t(size), 0x00FFFFFF);
        shelves.clear();
        images.clear();
        texture = nullptr;
        ++generation;
        for (int y = 0; y < 4; ++y)
            for (int x = 0; x < 4; ++x) pixels[size_t(y * size + x)] = 0xFFFFFFFF;
        shelves.push_back({0, 4, 4 + gap});
        dirtyTop = 0;
        dirtyBottom = size;
    }

    bool Place(int width, int height, int& x, int& y) {
        Shelf* best = nullptr;
        for (Shelf& shelf : shelves)
            if (shelf.height >= height && shelf.height <= height + height / 4 + 3 && shelf.x + width + gap <= size && (!best || shelf.height < best->height))
                best = &shelf;
        if (!best) {
            const int top = shelves.back().y + shelves.back().height + gap;
            if (top + height + gap > size || width + gap > size) return false;
            shelves.push_back({top, height, gap});
            best = &shelves.back();
        }
        x = best->x;
        y = best->y;
        best->x += width + gap;
        return true;
    }
};

Atlas& TheAtlas() {
    static Atlas atlas;
    return atlas;
}

struct Drawing {
    GlyphAtlas::Image image; // without its place in the atlas
    int width = 0, height = 0;
    std::vector<uint32_t> pixels;
};

Drawing DrawOutline(const Font::Glyph& glyph, int size64, int phase, int outline64) {
    const FT_Face face = glyph.face->face;
    if (FT_Set_Char_Size(face, 0, size64, 72, 72) != 0) return {};
    // Small text gains from stems on whole pixel rows; the widths stay as designed.
    const FT_Int32 hinting = size64 < 40 * 64 ? FT_LOAD_TARGET_LIGHT | FT_LOAD_FORCE_AUTOHINT : FT_LOAD_NO_HINTING;
    FT_Glyph image = nullptr;
    if (FT_Load_Glyph(face, glyph.index, FT_LOAD_NO_BITMAP | hinting) != 0 || FT_Get_Glyph(face->glyph, &image) != 0) return {};
    if (outline64 > 0) {
        FT_Stroker stroker = nullptr;
        if (FT_Stroker_New(Library(), &stroker) == 0) {
            FT_Stroker_Set(stroker, outline64, FT_STROKER_LINECAP_ROUND, FT_STROKER_LINEJOIN_ROUND, 0);
            FT_Glyph_StrokeBorder(&image, stroker, false, true);
            FT_Stroker_Done(stroker);
        }
    }
    FT_Vector shift{phase * 16, 0};
    Drawing drawing;
    if (FT_Glyph_To_Bitmap(&image, FT_RENDER_MODE_NORMAL, &shift, true) == 0) {
        const FT_BitmapGlyph drawn = reinterpret_cast<FT_BitmapGlyph>(image);
        const FT_Bitmap& bitmap = drawn->bitmap;
        drawing.width = int(bitmap.width);
        drawing.height = int(bitmap.rows);
        drawing.image = {float(drawn->left), float(drawn->top), float(bitmap.width), float(bitmap.rows), {}, {}};
        drawing.pixels.reserve(size_t(drawing.width) * size_t(drawing.height));
        for (int row = 0; row < drawing.height; ++row)
            for (int column = 0; column < drawing.width; ++column)
                drawing.pixels.push_back(0x00FFFFFFu | uint32_t(bitmap.buffer[row * bitmap.pitch + column]) << 24);
    }
    FT_Done_Glyph(image);
    return drawing;
}

// The font has pictures of one size. Larger ones are stretched when they are shown, smaller ones averaged here.
Drawing DrawPicture(const Font::Glyph& glyph, float pixelSize) {
    const FT_Face face = glyph.face->face;
    if (face->num_fixed_sizes == 0 || FT_Select_Size(face, 0) != 0 || FT_Load_Glyph(face, glyph.index, FT_LOAD_COLOR) != 0) return {};
    const FT_Bitmap& bitmap = face->glyph->bitmap;
    if (bitmap.pixel_mode != FT_PIXEL_MODE_BGRA || bitmap.width == 0 || bitmap.rows == 0) return {};
    const float scale = pixelSize / (float(face->available_sizes[0].y_ppem) / 64);
    Drawing drawing;
    drawing.image = {
        float(face->glyph->bitmap_left) * scale, float(face->glyph->bitmap_top) * scale, float(bitmap.width) * scale, float(bitmap.rows) * scale, {}, {}};
    const auto shrunk = [&](unsigned length) { return std::max(1, int(std::ceil(float(length) * std::min(scale, 1.0f)))); };
    drawing.width = shrunk(bitmap.width);
    drawing.height = shrunk(bitmap.rows);
    for (int y = 0; y < drawing.height; ++y)
        for (int x = 0; x < drawing.width; ++x) {
            const int left = x * int(bitmap.width) / drawing.width, right = std::max(left + 1, (x + 1) * int(bitmap.width) / drawing.width);
            const int top = y * int(bitmap.rows) / drawing.height, bottom = std::max(top + 1, (y + 1) * int(bitmap.rows) / drawing.height);
            uint32_t blue = 0, green = 0, red = 0, alpha = 0; // each colour times its alpha
            for (int row = top; row < bottom; ++row)
                for (int column = left; column < right; ++column) {
                    const uint8_t* pixel = bitmap.buffer + row * bitmap.pitch + column * 4;
                    blue += pixel[0];
                    green += pixel[1];
                    red += pixel[2];
                    alpha += pixel[3];
                }
            const auto plain = [&](uint32_t sum) { return alpha ? std::min(255u, sum * 255 / alpha) : 255u; };
            drawing.pixels.push_back(plain(red) | plain(green) << 8 | plain(blue) << 16 | alpha / uint32_t((right - left) * (bottom - top)) << 24);
        }
    return drawing;
}

} // namespace

const GlyphAtlas::Image& GlyphAtlas::Get(const Font::Glyph& glyph, float pixelSize, int phase, float outline) {
    static const Image empty;
    if (!glyph.face || pixelSize < 1) return empty;
    Atlas& atlas = TheAtlas();
    if (glyph.isColoured) phase = 0, outline = 0;
    const int size64 = int(std::min(pixelSize, 600.0f) * 64 + 0.5f), outline64 = int(outline * 64 + 0.5f);
    const std::tuple key{glyph.face->number, glyph.index, size64, phase, outline64};
    const auto known = atlas.images.find(key);
    if (known != atlas.images.end()) return known->second;

    Drawing drawing = glyph.isColoured ? DrawPicture(glyph, float(size64) / 64) : DrawOutline(glyph, size64, phase, outline64);
    if (drawing.pixels.empty()) return atlas.images[key];
    int x = 0, y = 0;
    if (!atlas.Place(drawing.width, drawing.height, x, y)) {
        // Everything on the screen is drawn anew after this, and takes only what it still needs.
        atlas.size = std::min(atlas.size * 2, largestAtlasSize);
        atlas.Clear();
        if (!atlas.Place(drawing.width, drawing.height, x, y)) return atlas.images[key];
    }
    for (int row = 0; row < drawing.height; ++row)
        std::copy_n(drawing.pixels.begin() + std::ptrdiff_t(row) * drawing.width, drawing.width,
                    atlas.pixels.begin() + std::ptrdiff_t(y + row) * atlas.size + x);
    atlas.dirtyTop = atlas.dirtyBottom > atlas.dirtyTop ? std::min(atlas.dirtyTop, y) : y;
    atlas.dirtyBottom = std::max(atlas.dirtyBottom, y + drawing.height);
    const float unit = 1.0f / float(atlas.size);
    drawing.image.uvMin = {float(x) * unit, float(y) * unit};
    drawing.image.uvMax = {float(x + drawing.width) * unit, float(y + drawing.height) * unit};
    return atlas.images[key] = drawing.image;
}

Vector2 GlyphAtlas::WhiteSpot() { return {2.0f / float(TheAtlas().size), 2.0f / float(TheAtlas().size)}; }
uint32_t GlyphAtlas::Generation() { return TheAtlas().generation; }

std::shared_ptr<const Texture> GlyphAtlas::Picture() {
    Atlas& atlas = TheAtlas();
    if (!atlas.texture) {
        atlas.texture = Texture::FromPixels({atlas.size, atlas.size, atlas.pixels});
    } else if (atlas.dirtyBottom > atlas.dirtyTop) {
        const auto row = [&](int y) { return atlas.pixels.begin() + std::ptrdiff_t(y) * atlas.size; };
        atlas.texture->Update(0, atlas.dirtyTop, atlas.size, atlas.dirtyBottom - atlas.dirtyTop, {row(atlas.dirtyTop), row(atlas.dirtyBottom)});
    }
    atlas.dirtyTop = atlas.dirtyBottom = 0;
    return atlas.texture;
}

// ---- UTF-8 ----

std::u32string DecodeUtf8(std::string_view text) {
    std::u32string result;
    result.reserve(text.size());
    for (size_t i = 0; i < text.size();) {
        const uint8_t first = uint8_t(text[i]);
        const int length = first < 0x80 ? 1 : first >= 0xC2 && first < 0xE0 ? 2 : first >= 0xE0 && first < 0xF0 ? 3 : first >= 0xF0 && first < 0xF5 ? 4 : 0;
        char32_t character = length == 1 ? first : length ? first & (0xFF >> (length + 1)) : 0xFFFD;
        int taken = 1;
        for (; taken < length && i + size_t(taken) < text.size() && (uint8_t(text[i + size_t(taken)]) & 0xC0) == 0x80; ++taken)
            character = character << 6 | (uint8_t(text[i + size_t(taken)]) & 0x3F);
        const bool isHalfPair = character >= 0xD800 && character < 0xE000;
        if ((length && taken < length) || isHalfPair || character > 0x10FFFF) character = 0xFFFD;
        result.push_back(character);
        i += size_t(taken);
    }
    return result;
}

std::string EncodeUtf8(std::u32string_view text) {
    std::string result;
    for (const char32_t c : text) {
        if (c < 0x80) result += char(c);
        else if (c < 0x800) (result += char(0xC0 | c >> 6)) += char(0x80 | (c & 0x3F));
        else if (c < 0x10000) ((result += char(0xE0 | c >> 12)) += char(0x80 | (c >> 6 & 0x3F))) += char(0x80 | (c & 0x3F));
        else (((result += char(0xF0 | c >> 18)) += char(0x80 | (c >> 12 & 0x3F))) += char(0x80 | (c >> 6 & 0x3F))) += char(0x80 | (c & 0x3F));
    }
    return result;
}

} // namespace engine
