#pragma once
#include "engine/math/Vector.h"
#include "engine/render/GpuResource.h"
#include "engine/render/Texture.h"

#include <map>
#include <memory>
#include <set>
#include <string>

namespace engine {

// How a surface looks. As an asset:
//
//     {"shader": "paint", "_BaseColor": "#FF6B2C", "_Smoothness": 0.9, "_BaseMap": "textures/stripes.png",
//      "keywords": ["_EMISSION"], "blend": "alpha", "doubleSided": true, "queue": 3000}
//
// Shaders (the table is in Shaders.h):
//   "flat"      plain matt surfaces, the cheapest lit one
//   "paint", "Standard"   mirror their surroundings by _Smoothness; "glass" is the same, seen through
//   "unlit"; "soft", an unlit round spot over the texture area, _Smoothness 1 soft all through, 0 a disc
//   "ghost"     fades as _Value goes from 0 to 1
//   "Shader Graphs/PearlescentShader"   paint whose hue shifts with the angle of view; _Value 1 dissolves it
//   "Shader Graphs/InvisibleShader"     a faint shell that shows at its rim; _Value fades it too
// Properties; those of a texture are multiplied where it is set:
//   _BaseColor (_Color), _BaseMap (_MainTex): the picture times the colour. A livery is the whole paint of a car, so its
//     base colour is white. Where its alpha is low it shows through if the material is transparent, else it counts not.
//   _DetailAlbedoMap with the keyword _DETAIL_MULX2: a second picture over the first; mid grey leaves it as it is
//   _EmissionColor, _EmissionMap: light of its own, with the keyword _EMISSION; above 1 it shines more
//   _Smoothness (_Glossiness), _Metallic: 0 to 1
//   _GlossyReflections 0, or the keyword _GLOSSYREFLECTIONS_OFF: no surroundings mirrored; the sun still glints
//   _Value, _Surface (1 makes it transparent), _ZWrite (1: it hides what is behind it all the same), _DepthBias (1 lays it on a surface)
// Keywords: _ALPHATEST_ON cuts out what has little alpha; FACETED is faster where each face has one colour and one normal.
// The keyword NO_SHADOW spares scenery the shadow of what lies flat on the ground or on a wall.
// GROUND is for what is driven on: soft shadows, and a shine of the low sky far off. IN_FRONT: nothing hides it.
// Other names are kept, so that their value reads back.
class Material : public std::enable_shared_from_this<Material> {
public:
    enum class Blend { Opaque, Alpha, Add, Multiply };

    static std::shared_ptr<Material> FromAsset(const std::string& path, const std::string& bytes);
    static std::shared_ptr<Material> Make(const std::string& shader = "flat", Colour baseColour = {});
    static std::shared_ptr<const Material> Default();
    std::shared_ptr<Material> Copy() const;
    bool IsLike(const Material& other) const; // the same but for the base colour

    const std::string& Shader() const { return shader; }
    bool SetShader(const std::string& name); // false, with an error, when there is none of that name

    bool HasProperty(const std::string& name) const;
    Colour GetColour(const std::string& name) const; // white when never set
    void SetColour(const std::string& name, const Colour& colour);
    float GetFloat(const std::string& name) const; // 0 when never set
    void SetFloat(const std::string& name, float value);
    std::shared_ptr<const Texture> GetTexture(const std::string& name) const;
    void SetTexture(const std::string& name, std::shared_ptr<const Texture> texture);
    Vector2 TextureOffset() const { return textureOffset; }
    Vector2 TextureScale() const { return textureScale; }
    void SetTextureOffset(Vector2 offset);
    void SetTextureScale(Vector2 scale);

    bool HasKeyword(const std::string& name) const { return keywords.count(name) > 0; }
    void SetKeyword(const std::string& name, bool on);

    Blend GetBlend() const { return blend; }
    void SetBlend(Blend newBlend);
    bool IsTransparent() const { return blend != Blend::Opaque; }
    bool IsDoubleSided() const { return isDoubleSided; }
    void SetDoubleSided(bool doubleSided);
    int RenderQueue() const { return queue; } // 2000 opaque, 3000 transparent; higher ones are drawn later
    void SetRenderQueue(int newQueue);

    int Version() const { return version; }           // grows with each change
    int ShapeVersion() const { return shapeVersion; } // grows when more than numbers changed
    mutable std::unique_ptr<GpuResource> gpuResource;

private:
    Material() = default;
    std::string shader = "flat";
    std::map<std::string, Colour> colours;
    std::map<std::string, float> floats;
    std::map<std::string, std::shared_ptr<const Texture>> textures;
    std::set<std::string> keywords;
    Vector2 textureOffset, textureScale{1, 1};
    Blend blend = Blend::Opaque;
    bool isDoubleSided = false;
    int queue = 2000;
    int version = 0, shapeVersion = 0;
};

} // namespace engine
