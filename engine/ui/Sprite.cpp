/*
 * Builds sprites from image files or JSON descriptions, and converts points on a sprite to texture
 * coordinates. FromAsset loads an image path as a texture and wraps it whole; for JSON it fills a
 * SpriteFile, which one of two helpers turns into an icon or a textured sprite. The result is null
 * if the JSON can't be read or there is no texture or font.
 */
#include "engine/ui/Sprite.h"

#include "engine/data/Log.h"
#include "engine/render/Texture.h"

namespace engine {

namespace {
// The content of a JSON file that describes a sprite.
struct SpriteFile {
    std::string texture;
    std::vector<float> area;   // x, y, width, height; if empty, the whole texture is shown
    std::vector<float> border; // left, top, right, bottom; if empty, there is no border

    std::string font; // if set, the sprite is an icon from this font
    int glyph = 0;
    float weight = 0;
    float size = 64; // native width and height of the icon

    Vector2 pivot{0.5f, 0.5f};

    void Describe(Fields& fields) {
        fields("texture", texture)("area", area)("border", border)("pivot", pivot)("font", font)("glyph", glyph)("weight", weight)("size", size);
    }
};
} // namespace

std::shared_ptr<const Sprite> Sprite::FromTexture(std::shared_ptr<const Texture> texture) {
    if (!texture) return nullptr;
    auto sprite = std::make_shared<Sprite>();
    // The size must be read before the next line moves the pointer away.
    sprite->area = {0, 0, float(texture->Width()), float(texture->Height())};
    sprite->texture = std::move(texture);
    return sprite;
}

static std::shared_ptr<Sprite> CreateIcon(const SpriteFile& file) {
    auto sprite = std::make_shared<Sprite>();
    sprite->font = LoadAsset<Font>(file.font);
    sprite->glyph = char32_t(file.glyph);
    sprite->weight = file.weight;
    // NativeSize reads the area, so an icon is 64 by 64 unless the file sets another size.
    sprite->area = {0, 0, file.size, file.size};
    return sprite->font ? sprite : nullptr;
}

static std::shared_ptr<Sprite> CreateTexturedSprite(const SpriteFile& file) {
    const std::shared_ptr<const Sprite> wholeTexture = Sprite::FromTexture(LoadAsset<Texture>(file.texture));
    if (!wholeTexture) return nullptr;
    // Copied because FromTexture returns a const sprite. The copy shows the whole texture unless
    // `area` has exactly four numbers.
    auto sprite = std::make_shared<Sprite>(*wholeTexture);
    if (file.area.size() == 4) sprite->area = {file.area[0], file.area[1], file.area[2], file.area[3]};
    if (file.border.size() == 4) {
        sprite->left = file.border[0];
        sprite->top = file.border[1];
        sprite->right = file.border[2];
        sprite->bottom = file.border[3];
    }
    return sprite;
}

std::shared_ptr<const Sprite> Sprite::FromAsset(const std::string& path, const std::string& bytes) {
    const bool isImage = !path.ends_with(".json");
    if (isImage) return FromTexture(LoadAsset<Texture>(path));

    const ParsedJson json = ParseJson(bytes);
    if (!json) LogError(path, ": ", json.error);
    SpriteFile file;
    if (!json || !ReadRecord(json.value, file, path)) return nullptr;
    const bool isIcon = !file.font.empty();
    const std::shared_ptr<Sprite> sprite = isIcon ? CreateIcon(file) : CreateTexturedSprite(file);
    if (sprite) sprite->pivot = file.pivot;
    return sprite;
}

Vector2 Sprite::UvAt(Vector2 fraction) const {
    // Icons have no texture and get {0, 0}.
    if (!texture || texture->Width() == 0 || texture->Height() == 0) return {};
    const float pixelX = area.x + fraction.x * area.width;
    // Fractions count upwards but pixels downwards. With area.y 0 and height 64 in a texture 128
    // high, fraction 0 gives pixel 64, so 0.5; fraction 1 gives 0.
    const float pixelY = area.y + (1 - fraction.y) * area.height;
    return {pixelX / float(texture->Width()), pixelY / float(texture->Height())};
}

} // namespace engine
