#include "engine/ui/Font.h"

#include "engine/data/Log.h"
#include "engine/render/Texture.h"

#include <ft2build.h>
#include FT_FREETYPE_H
#include FT_GLYPH_H
#include FT_OUTLINE_H
#include FT_STROKER_H

#include <algorithm>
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

struct Font::Face {
    std::string bytes; // the library reads from them as long as the face lives
    FT_Face face = nullptr;
    int number = 0;

    static std::shared_ptr<Face> Open(const std::string& path, std::string bytes) {
        static int count = 0;
        auto made = std::make_shared<Face>();
        made->bytes = std::move(bytes);
        made->number = ++count;
        if (FT_New_Memory_Face(Library(), reinterpret_cast<const FT_Byte*>(made->bytes.data()), FT_Long(made->bytes.size()), 0, &made->face) != 0) {
            LogError(path, ": this is no usable font");
            return nullptr;
        }
        return made;
    }
    Face() = default;
    Face(const Face&) = delete;
    ~Face() {
        if (face) FT_Done_Face(face);
    }
};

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
            else if (auto face = Face::Open(file, *content)) font->faces.push_back(std::move(face));
        }
        if (!description.bold.empty()) font->bold = LoadAsset<Font>(description.bold);
        if (!description.italic.empty()) font->italic = LoadAsset<Font>(description.italic);
    } else if (auto face = Face::Open(path, bytes)) {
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

const Font::Glyph& Font::Find(char32_t character) const {
    const auto known = found.find(character);
    if (known != found.end()) return known->second;
    Glyph glyph;
    glyph.advance = 0.5f;
    const auto take = [&](char32_t wanted) {
        for (const auto& face : faces) {
            const FT_UInt index = FT_Get_Char_Index(face->face, wanted);
            if (!index || FT_Load_Glyph(face->face, index, FT_LOAD_NO_SCALE) != 0) continue;
            glyph = {face.get(), index, float(face->face->glyph->metrics.horiAdvance) / float(face->face->units_per_EM), false};
            return true;
        }
        return false;
    };
    // Common stand-ins, before the box that says "unknown".
    static const std::map<char32_t, char32_t> standIns{{0xA0, ' '}, {0x202F, ' '}, {0x2011, '-'}, {0x2212, '-'}, {0x2032, '\''}};
    const auto standIn = standIns.find(character);
    const bool isInvisible = character < 0x20 || (character >= 0x200B && character <= 0x200F) || character == 0xFEFF || (character >= 0xFE00 && character <= 0xFE0F);
    if (isInvisible) glyph.advance = 0;
    else if (!take(character) && !(standIn != standIns.end() && take(standIn->second)) && !take(0x25A1) && !take('?')) glyph.advance = 0.5f;
    return found.emplace(character, glyph).first->second;
}

// ---- the atlas ----

namespace {

constexpr int firstAtlasSize = 1024, largestAtlasSize = 4096;
constexpr int gap = 1; // between glyphs, so that filtering does not mix them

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

// The outline as a picture; the caller releases the glyph.
FT_Glyph Render(const Font::Glyph& glyph, int size64, int phase, int outline64) {
    const FT_Face face = glyph.face->face;
    if (FT_Set_Char_Size(face, 0, size64, 72, 72) != 0) return nullptr;
    // Small text gains from stems on whole pixel rows; the widths stay as designed.
    const FT_Int32 hinting = size64 < 40 * 64 ? FT_LOAD_TARGET_LIGHT | FT_LOAD_FORCE_AUTOHINT : FT_LOAD_NO_HINTING;
    FT_Glyph image = nullptr;
    if (FT_Load_Glyph(face, glyph.index, FT_LOAD_NO_BITMAP | hinting) != 0 || FT_Get_Glyph(face->glyph, &image) != 0) return nullptr;
    if (outline64 > 0) {
        FT_Stroker stroker = nullptr;
        if (FT_Stroker_New(Library(), &stroker) == 0) {
            FT_Stroker_Set(stroker, outline64, FT_STROKER_LINECAP_ROUND, FT_STROKER_LINEJOIN_ROUND, 0);
            FT_Glyph_StrokeBorder(&image, stroker, false, true);
            FT_Stroker_Done(stroker);
        }
    }
    FT_Vector shift{phase * 16, 0};
    if (FT_Glyph_To_Bitmap(&image, FT_RENDER_MODE_NORMAL, &shift, true) != 0) {
        FT_Done_Glyph(image);
        return nullptr;
    }
    return image;
}

} // namespace

const GlyphAtlas::Image& GlyphAtlas::Get(const Font::Glyph& glyph, float pixelSize, int phase, float outline) {
    static const Image empty;
    if (!glyph.face || pixelSize < 1) return empty;
    Atlas& atlas = TheAtlas();
    const int size64 = int(std::min(pixelSize, 600.0f) * 64 + 0.5f), outline64 = int(outline * 64 + 0.5f);
    const std::tuple key{glyph.face->number, glyph.index, size64, phase, outline64};
    const auto known = atlas.images.find(key);
    if (known != atlas.images.end()) return known->second;

    const FT_Glyph rendered = Render(glyph, size64, phase, outline64);
    if (!rendered) return atlas.images[key];
    const FT_BitmapGlyph bitmap = reinterpret_cast<FT_BitmapGlyph>(rendered);
    const int width = int(bitmap->bitmap.width), height = int(bitmap->bitmap.rows);
    Image image;
    if (width > 0 && height > 0) {
        int x = 0, y = 0;
        if (!atlas.Place(width, height, x, y)) {
            // Everything on the screen is drawn anew after this, and takes only what it still needs.
            atlas.size = std::min(atlas.size * 2, largestAtlasSize);
            atlas.Clear();
            if (!atlas.Place(width, height, x, y)) {
                FT_Done_Glyph(rendered);
                return atlas.images[key];
            }
        }
        for (int row = 0; row < height; ++row)
            for (int column = 0; column < width; ++column)
                atlas.pixels[size_t((y + row) * atlas.size + x + column)] = 0x00FFFFFFu | uint32_t(bitmap->bitmap.buffer[row * bitmap->bitmap.pitch + column]) << 24;
        atlas.dirtyTop = atlas.dirtyBottom > atlas.dirtyTop ? std::min(atlas.dirtyTop, y) : y;
        atlas.dirtyBottom = std::max(atlas.dirtyBottom, y + height);
        const float unit = 1.0f / float(atlas.size);
        image = {float(bitmap->left), float(bitmap->top), float(width), float(height), {float(x) * unit, float(y) * unit},
                 {float(x + width) * unit, float(y + height) * unit}};
    }
    FT_Done_Glyph(rendered);
    return atlas.images[key] = image;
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
        if (length && taken < length) character = 0xFFFD;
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
