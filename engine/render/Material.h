#pragma once
#include "engine/math/Vector.h"
#include "engine/render/GpuResource.h"
#include "engine/render/Texture.h"

#include <map>
#include <memory>
#include <set>
#include <string>

namespace engine {

class FieldReader;
class Value;

// Describes how a surface looks. An example of a material file:
//
//     {"shader": "paint", "_BaseColor": "#FF6B2C", "_Smoothness": 0.9, "_BaseMap": "textures/stripes.png",
//      "keywords": ["_EMISSION"], "blend": "alpha", "doubleSided": true, "queue": 3000}
//
// Shaders (defined in Shaders.h):
//   "flat"               lit surface without reflections; the fastest lit shader
//   "paint", "Standard"  lit surface that reflects its surroundings
//   "glass"              like "paint", but transparent
//   "facade"             wall of a house with windows
//   "unlit"              plain colour or texture without lighting
//   "soft"               unlit round spot; _Smoothness is the width of its soft edge, from 0 to 1
//   "ghost"              lit surface that fades out while _Value goes from 0 to 1
//   "Shader Graphs/PearlescentShader"  like "paint", but the hue depends on the viewing angle; dissolves while _Value goes from 0 to 1
//   "Shader Graphs/InvisibleShader"    almost invisible shell that reflects at its edges; fades out while _Value goes from 0 to 1
//
// Properties (the names in brackets also work):
//   _BaseColor (_Color)         colour; multiplied with the texture and with the vertex colours
//   _BaseMap (_MainTex)         texture; its alpha only matters for transparent materials, for "facade" and for _ALPHATEST_ON
//   _DetailAlbedoMap            second texture that brightens or darkens the first; needs the keyword _DETAIL_MULX2
//   _EmissionColor, _EmissionMap  light that the surface emits; needs the keyword _EMISSION
//   _Smoothness (_Glossiness)   0: no reflections, 1: clear reflections; the default is 0.7
//   _Metallic                   0 to 1; higher values make reflections stronger and more colourful
//   _GlossyReflections          brightness of the reflected surroundings; 0 leaves only the highlights of the sun and the lamps
//   _Surface                    1 makes the material transparent
//   _ZWrite                     1: writes to the depth buffer, even if the material is transparent
//   _DepthBias                  1: for surfaces that lie directly on other surfaces, such as skid marks
//   _Value                      progress of fading or dissolving, see the shaders
//
// Keywords:
//   _ALPHATEST_ON               cuts out pixels with an alpha below 0.5
//   _GLOSSYREFLECTIONS_OFF      the same as _GlossyReflections 0
//   FACETED                     faster; only for meshes whose triangles each have a single normal and colour
//   NO_SHADOW                   static meshes with this material cast no shadow
//   GROUND                      for roads: softer shadows and a shine in the distance. A SpotLight doesn't light it; cars use a Decal instead.
//   STANDS_STILL                for windows and water: no reflections of street lamps. These are only approximate, and look right on moving cars.
//   IN_FRONT                    visible even behind other objects
//
// Other names can be stored and read back, but don't change the look.
class Material : public std::enable_shared_from_this<Material> {
public:
    enum class Blend { Opaque, Alpha, Add, Multiply };

    static std::shared_ptr<Material> FromAsset(const std::string& path, const std::string& bytes);
    static std::shared_ptr<Material> Make(const std::string& shader = "flat", Colour baseColour = {});
    static std::shared_ptr<const Material> Default(); // white, with the shader "flat"
    std::shared_ptr<Material> Copy() const;
    bool DiffersOnlyInBaseColour(const Material& other) const; // also returns true if both are equal

    const std::string& Shader() const { return shader; }
    bool SetShader(const std::string& name); // returns false and logs an error if there is no such shader

    bool HasProperty(const std::string& name) const;
    Colour GetColour(const std::string& name) const; // returns white if the colour isn't set
    void SetColour(const std::string& name, const Colour& colour);
    float GetFloat(const std::string& name) const; // returns 0 if the number isn't set
    void SetFloat(const std::string& name, float value);
    std::shared_ptr<const Texture> GetTexture(const std::string& name) const; // returns null if the texture isn't set
    void SetTexture(const std::string& name, std::shared_ptr<const Texture> texture);

    // Offset and scale of the texture coordinates, for all textures of the material.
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
    int RenderQueue() const { return queue; } // higher values are drawn later; usually 2000 for opaque and 3000 for transparent materials
    void SetRenderQueue(int newQueue);

    int Version() const { return version; } // increases with each change
    // Increases when the renderer has to choose the shader program, the textures or the blending again.
    int SetupVersion() const { return setupVersion; }
    mutable std::unique_ptr<GpuResource> gpuResource;

private:
    Material() = default;
    void ReadMember(const std::string& key, const Value& value, FieldReader& reader);
    void ReadProperty(const std::string& name, const Value& value, FieldReader& reader);
    void MarkSetupChanged();

    std::string shader = "flat";
    std::map<std::string, Colour> colours;
    std::map<std::string, float> floats;
    std::map<std::string, std::shared_ptr<const Texture>> textures;
    std::set<std::string> keywords;
    Vector2 textureOffset, textureScale{1, 1};
    Blend blend = Blend::Opaque;
    bool isDoubleSided = false;
    int queue = 2000;
    int version = 0, setupVersion = 0;
};

} // namespace engine
