/*
 * Stores the properties of a surface in maps by name and counts the changes to them. Material
 * files pass through FromAsset, ReadMember and ReadProperty, which end in the same public setters
 * that other code calls, so both ways follow the same rules. Colours, most numbers and texture
 * coordinates raise only version; shader, textures, keywords, blending, sides and queue also raise
 * setupVersion. Shader, blend and queue are coupled: SetShader and SetFloat can call SetBlend,
 * which can move the queue.
 */
#include "engine/render/Material.h"

#include "engine/content/Assets.h"
#include "engine/data/Log.h"
#include "engine/render/Shaders.h"

#include <algorithm>

namespace engine {

// Some properties have a second name. Returns the name that the value is stored under.
static const std::string& StoredName(const std::string& name) {
    static const std::map<std::string, std::string> storedNames = {{"_Color", "_BaseColor"}, {"_MainTex", "_BaseMap"}, {"_Glossiness", "_Smoothness"}};
    const auto stored = storedNames.find(name);
    // This may be a reference to the argument itself, so it must not outlive the argument.
    return stored == storedNames.end() ? name : stored->second;
}

std::shared_ptr<Material> Material::Make(const std::string& shader, Colour baseColour) {
    // std::make_shared can't reach the private constructor.
    const std::shared_ptr<Material> material(new Material);
    material->SetShader(shader);
    material->SetColour("_BaseColor", baseColour);
    return material;
}

std::shared_ptr<const Material> Material::Default() {
    static const std::shared_ptr<const Material> defaultMaterial = Make();
    return defaultMaterial;
}

// Copies field by field, so a new field must be added here, too. The textures themselves are
// shared. The copy gets no GPU data and counts its versions from 0.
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

bool Material::DiffersOnlyInBaseColour(const Material& other) const {
    const auto allButColours = [](const Material& material) {
        // A new field that affects the look belongs in this list; otherwise, materials that differ
        // in it would count as equal.
        return std::tie(material.shader, material.floats, material.textures, material.keywords, material.textureOffset, material.textureScale, material.blend,
                        material.isDoubleSided, material.queue);
    };
    const auto isSameColour = [](const auto& colour, const auto& otherColour) {
        const bool isBaseColour = colour.first == "_BaseColor";
        // The names must match even for the base colour: a material that has _BaseColor and one
        // that lacks it are different. With equal names, red and blue base colours pass, but two
        // different values of _EmissionColor don't.
        return colour.first == otherColour.first && (isBaseColour || colour.second == otherColour.second);
    };
    return allButColours(*this) == allButColours(other) && std::ranges::equal(colours, other.colours, isSameColour);
}

std::shared_ptr<Material> Material::FromAsset(const std::string& path, const std::string& bytes) {
    const ParsedJson json = ParseJson(bytes);
    if (!json || !json.value.IsObject()) {
        LogError(path, ": ", json ? "a material is an object" : json.error);
        return nullptr;
    }
    // Members that the file leaves out keep the values from Make. The others are applied one after
    // the other, so their order can matter: a queue of 2500 followed by the blend "alpha" ends at
    // 3000, while the reverse order ends at 2500.
    const std::shared_ptr<Material> material = Make();
    FieldReader reader(path);
    for (const auto& [key, value] : json.value.Entries()) {
        reader.EnterMember(key.c_str());
        material->ReadMember(key, value, reader);
        reader.LeaveMember();
    }
    LogReadErrors(reader);
    return material;
}

// Sets the part of the material that one member of a material file describes.
void Material::ReadMember(const std::string& key, const Value& value, FieldReader& reader) {
    static const std::map<std::string, Blend> blendsByName = {
        {"opaque", Blend::Opaque}, {"alpha", Blend::Alpha}, {"add", Blend::Add}, {"multiply", Blend::Multiply}};

    if (key == "shader") {
        // Checked here first, so that an unknown shader is reported through the reader, and the
        // material keeps its present shader.
        if (FindShader(value.ToText())) SetShader(value.ToText());
        else reader.Fail("there is no shader \"" + value.ToText() + "\"");
    } else if (key == "keywords") {
        for (const Value& keyword : value.Items()) SetKeyword(keyword.ToText(), true);
    } else if (key == "blend") {
        const auto namedBlend = blendsByName.find(value.ToText());
        if (namedBlend != blendsByName.end()) SetBlend(namedBlend->second);
        else reader.Fail("there is no blend \"" + value.ToText() + "\"");
    } else if (key == "doubleSided") {
        SetDoubleSided(value.ToBool());
    } else if (key == "queue") {
        SetRenderQueue(value.ToInt(queue));
    } else if (key == "textureOffset") {
        Vector2 offset;
        reader.Read(value, offset);
        SetTextureOffset(offset);
    } else if (key == "textureScale") {
        Vector2 scale;
        reader.Read(value, scale);
        SetTextureScale(scale);
    } else if (key.starts_with("_")) {
        ReadProperty(key, value, reader);
    } else {
        reader.Fail("there is no such member");
    }
}

// Sets a property of the shader. The value tells whether it is a number, a colour or a texture.
void Material::ReadProperty(const std::string& name, const Value& value, FieldReader& reader) {
    // Text is a colour only if it starts with "#"; other text is read as a texture.
    const bool isColour = value.IsList() || (value.IsText() && value.ToText().starts_with("#"));
    if (value.IsNumber()) {
        SetFloat(name, value.ToFloat());
    } else if (isColour) {
        Colour colour;
        reader.Read(value, colour);
        SetColour(name, colour);
    } else {
        Asset<Texture> texture;
        reader.Read(value, texture);
        SetTexture(name, texture.value);
    }
}

// A changed setup is also a change, so version must rise with setupVersion. Code that only watches
// version would miss it otherwise.
void Material::MarkSetupChanged() {
    ++version;
    ++setupVersion;
}

bool Material::SetShader(const std::string& name) {
    const ShaderKind* kind = FindShader(name);
    if (!kind) {
        LogError("Material: there is no shader \"", name, "\".");
        return false;
    }
    if (name == shader) return true;
    shader = name;
    // Only an opaque blend is replaced, so a material that already uses Add keeps it. Going back
    // to an opaque shader doesn't undo the blend.
    if (kind->isTransparent && blend == Blend::Opaque) SetBlend(Blend::Alpha);
    MarkSetupChanged();
    return true;
}

bool Material::HasProperty(const std::string& name) const {
    const std::string& storedName = StoredName(name);
    return colours.count(storedName) || floats.count(storedName) || textures.count(storedName);
}

Colour Material::GetColour(const std::string& name) const {
    const auto found = colours.find(StoredName(name));
    return found == colours.end() ? Colour::White() : found->second;
}

void Material::SetColour(const std::string& name, const Colour& colour) {
    // Stored under one name, so a value set as "_Color" is found as "_BaseColor". The version
    // rises even if the colour is the same.
    colours[StoredName(name)] = colour;
    ++version;
}

float Material::GetFloat(const std::string& name) const {
    const auto found = floats.find(StoredName(name));
    return found == floats.end() ? 0 : found->second;
}

void Material::SetFloat(const std::string& name, float value) {
    floats[StoredName(name)] = value;
    ++version;
    // These two numbers affect the setup, unlike the others, which can change in each frame of a
    // tween without a new setup.
    if (name == "_DepthBias" || name == "_ZWrite") ++setupVersion;
    // The number is stored and also sets the blend: 0.5 or more gives Alpha, less gives Opaque.
    // Either one replaces Add or Multiply.
    if (name == "_Surface") SetBlend(value >= 0.5f ? Blend::Alpha : Blend::Opaque);
}

std::shared_ptr<const Texture> Material::GetTexture(const std::string& name) const {
    const auto found = textures.find(StoredName(name));
    return found == textures.end() ? nullptr : found->second;
}

void Material::SetTexture(const std::string& name, std::shared_ptr<const Texture> texture) {
    std::shared_ptr<const Texture>& storedTexture = textures[StoredName(name)];
    // Compares the pointers, not the pixels. Setting the same texture again costs no new setup.
    if (storedTexture == texture) return;
    storedTexture = std::move(texture);
    MarkSetupChanged();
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
    MarkSetupChanged();
}

void Material::SetBlend(Blend newBlend) {
    if (newBlend == blend) return;
    // Must be read before blend changes, because IsTransparent depends on it.
    const bool wasTransparent = IsTransparent();
    blend = newBlend;
    // Transparent materials are drawn after all opaque ones.
    constexpr int opaqueQueue = 2000, transparentQueue = 3000;
    // Moves the queue only when transparency changes, so Alpha to Add leaves it alone. A queue of
    // 2000 rises to 3000, while 3100 stays.
    if (IsTransparent() && !wasTransparent) queue = std::max(queue, transparentQueue);
    // The way back isn't an exact reversal: 2500 becomes 3000 with Alpha and then 2000 with
    // Opaque.
    if (!IsTransparent() && wasTransparent) queue = std::min(queue, opaqueQueue);
    MarkSetupChanged();
}

void Material::SetDoubleSided(bool doubleSided) {
    if (doubleSided == isDoubleSided) return;
    isDoubleSided = doubleSided;
    MarkSetupChanged();
}

void Material::SetRenderQueue(int newQueue) {
    // Accepts any value and doesn't adjust the blend. A later SetBlend can still move it, so set a
    // special queue last.
    queue = newQueue;
    MarkSetupChanged();
}

} // namespace engine
