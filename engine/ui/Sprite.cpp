#include "engine/ui/Sprite.h"

#include "engine/data/Log.h"
#include "engine/render/Texture.h"

namespace engine {

namespace {
struct SpriteFile {
    std::string texture, font;
    std::vector<float> area, border;
    Vector2 pivot{0.5f, 0.5f};
    int glyph = 0;
    float weight = 0, size = 64;
    void Describe(Fields& fields) {
        fields("texture", texture)("area", area)("border", border)("pivot", pivot)("font", font)("glyph", glyph)("weight", weight)("size", size);
    }
};
} // namespace

std::shared_ptr<const Sprite> Sprite::FromTexture(std::shared_ptr<const Texture> texture) {
    if (!texture) return nullptr;
    auto sprite = std::make_shared<Sprite>();
    sprite->area = {0, 0, float(texture->Width()), float(texture->Height())};
    sprite->texture = std::move(texture);
    return sprite;
}

std::shared_ptr<const Sprite> Sprite::FromAsset(const std::string& path, const std::string& bytes) {
    if (!path.ends_with(".json")) return FromTexture(LoadAsset<Texture>(path));
    const ParsedJson json = ParseJson(bytes);
    SpriteFile file;
    if (!json) LogError(path, ": ", json.error);
    if (!json || !ReadRecord(json.value, file, path)) return nullptr;
    auto sprite = std::make_shared<Sprite>();
    if (!file.font.empty()) {
        sprite->font = LoadAsset<Font>(file.font);
        sprite->glyph = char32_t(file.glyph);
        sprite->weight = file.weight;
        sprite->area = {0, 0, file.size, file.size};
    } else if (const auto whole = FromTexture(LoadAsset<Texture>(file.texture))) {
        *sprite = *whole;
        if (file.area.size() == 4) sprite->area = {file.area[0], file.area[1], file.area[2], file.area[3]};
        if (file.border.size() == 4) {
            sprite->left = file.border[0];
            sprite->top = file.border[1];
            sprite->right = file.border[2];
            sprite->bottom = file.border[3];
        }
    }
    sprite->pivot = file.pivot;
    return sprite->font || sprite->texture ? sprite : nullptr;
}

Vector2 Sprite::TextureAt(Vector2 fraction) const {
    if (!texture || texture->Width() == 0 || texture->Height() == 0) return {};
    return {(area.x + fraction.x * area.width) / float(texture->Width()), (area.y + (1 - fraction.y) * area.height) / float(texture->Height())};
}

} // namespace engine
