#include "engine/render/Material.h"

#include "engine/content/Assets.h"
#include "engine/data/Log.h"
#include "engine/render/Shaders.h"

#include <algorithm>

namespace engine {

// Some properties have two names.
static const std::string& CommonName(const std::string& name) {
    static const std::map<std::string, std::string> others = {{"_Color", "_BaseColor"}, {"_MainTex", "_BaseMap"}, {"_Glossiness", "_Smoothness"}};
    const auto other = others.find(name);
    return other == others.end() ? name : other->second;
}

std::shared_ptr<Material> Material::Make(const std::string& shader, Colour baseColour) {
    const std::shared_ptr<Material> material(new Material);
    material->SetShader(shader);
    material->SetColour("_BaseColor", baseColour);
    return material;
}

std::shared_ptr<const Material> Material::Default() {
    static const std::shared_ptr<const Material> plain = Make();
    return plain;
}

std::shared_ptr<Material> Material::Copy() const {
    const std::shared_ptr<Material> copy(new Material);
    copy->shader = shader;
    copy->colours = colours;
    copy->floats = floats;
    copy->textures = textures;
    copy->keywords = keywords;
    copy->textureOffset = textureOffset;
    copy->textureScale = textureScale;
    copy->blend = blend;
    copy->isDoubleSided = isDoubleSided;
    copy->queue = queue;
    return copy;
}

bool Material::IsLike(const Material& other) const {
    const auto isSame = [](const auto& mine, const auto& others) {
        return mine.first == others.first && (mine.first == "_BaseColor" || mine.second == others.second);
    };
    const auto rest = [](const Material& material) {
        return std::tie(material.shader, material.floats, material.textures, material.keywords, material.textureOffset, material.textureScale, material.blend,
                        material.isDoubleSided, material.queue);
    };
    return rest(*this) == rest(other) && std::ranges::equal(colours, other.colours, isSame);
}

std::shared_ptr<Material> Material::FromAsset(const std::string& path, const std::string& bytes) {
    const ParsedJson json = ParseJson(bytes);
    if (!json || !json.value.IsObject()) {
        LogError(path, ": ", json ? "a material is an object" : json.error);
        return nullptr;
    }
    const std::shared_ptr<Material> material = Make();
    FieldReader reader(path);
    for (const auto& [key, value] : json.value.Entries()) {
        reader.EnterMember(key.c_str());
        if (key == "shader") {
            if (!FindShader(value.ToText())) reader.Fail("there is no shader \"" + value.ToText() + "\"");
            else material->SetShader(value.ToText());
        } else if (key == "keywords") {
            for (const Value& keyword : value.Items()) material->SetKeyword(keyword.ToText(), true);
        } else if (key == "blend") {
            static const std::map<std::string, Blend> blends = {
                {"opaque", Blend::Opaque}, {"alpha", Blend::Alpha}, {"add", Blend::Add}, {"multiply", Blend::Multiply}};
            const auto known = blends.find(value.ToText());
            if (known == blends.end()) reader.Fail("there is no blend \"" + value.ToText() + "\"");
            else material->SetBlend(known->second);
        } else if (key == "doubleSided") {
            material->SetDoubleSided(value.ToBool());
        } else if (key == "queue") {
            material->SetRenderQueue(value.ToInt(material->queue));
        } else if (key == "textureOffset" || key == "textureScale") {
            Vector2 pair;
            reader.Read(value, pair);
            key == "textureOffset" ? material->SetTextureOffset(pair) : material->SetTextureScale(pair);
        } else if (key.empty() || key[0] != '_') {
            reader.Fail("there is no such member");
        } else if (value.IsNumber()) {
            material->SetFloat(key, value.ToFloat());
        } else if (value.IsList() || (value.IsText() && value.ToText().starts_with("#"))) {
            Colour colour;
            reader.Read(value, colour);
            material->SetColour(key, colour);
        } else {
            Asset<Texture> texture;
            reader.Read(value, texture);
            material->SetTexture(key, texture.value);
        }
        reader.LeaveMember();
    }
    LogReadErrors(reader);
    return material;
}

bool Material::SetShader(const std::string& name) {
    const ShaderKind* kind = FindShader(name);
    if (!kind) {
        LogError("Material: there is no shader \"", name, "\".");
        return false;
    }
    if (name == shader) return true;
    shader = name;
    if (kind->isSeeThrough && blend == Blend::Opaque) SetBlend(Blend::Alpha);
    ++version, ++shapeVersion;
    return true;
}

bool Material::HasProperty(const std::string& name) const {
    const std::string& common = CommonName(name);
    return colours.count(common) || floats.count(common) || textures.count(common);
}

Colour Material::GetColour(const std::string& name) const {
    const auto found = colours.find(CommonName(name));
    return found == colours.end() ? Colour::White() : found->second;
}

void Material::SetColour(const std::string& name, const Colour& colour) {
    colours[CommonName(name)] = colour;
    ++version;
}

float Material::GetFloat(const std::string& name) const {
    const auto found = floats.find(CommonName(name));
    return found == floats.end() ? 0 : found->second;
}

void Material::SetFloat(const std::string& name, float value) {
    floats[CommonName(name)] = value;
    ++version;
    if (name == "_DepthBias" || name == "_ZWrite") ++shapeVersion;
    if (name == "_Surface") SetBlend(value >= 0.5f ? Blend::Alpha : Blend::Opaque);
}

std::shared_ptr<const Texture> Material::GetTexture(const std::string& name) const {
    const auto found = textures.find(CommonName(name));
    return found == textures.end() ? nullptr : found->second;
}

void Material::SetTexture(const std::string& name, std::shared_ptr<const Texture> texture) {
    std::shared_ptr<const Texture>& place = textures[CommonName(name)];
    if (place == texture) return;
    place = std::move(texture);
    ++version, ++shapeVersion;
}

void Material::SetTextureOffset(Vector2 offset) {
    textureOffset = offset;
    ++version;
}

void Material::SetTextureScale(Vector2 scale) {
    textureScale = scale;
    ++version;
}

void Material::SetKeyword(const std::string& name, bool on) {
    if (on == HasKeyword(name)) return;
    if (on) keywords.insert(name);
    else keywords.erase(name);
    ++version, ++shapeVersion;
}

void Material::SetBlend(Blend newBlend) {
    if (newBlend == blend) return;
    const bool wasTransparent = IsTransparent();
    blend = newBlend;
    if (wasTransparent != IsTransparent()) queue = IsTransparent() ? std::max(queue, 3000) : std::min(queue, 2000);
    ++version, ++shapeVersion;
}

void Material::SetDoubleSided(bool doubleSided) {
    if (doubleSided == isDoubleSided) return;
    isDoubleSided = doubleSided;
    ++version, ++shapeVersion;
}

void Material::SetRenderQueue(int newQueue) {
    queue = newQueue;
    ++version, ++shapeVersion;
}

} // namespace engine
