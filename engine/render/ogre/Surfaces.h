#pragma once
#include "engine/render/Material.h"
#include "engine/render/ogre/Stage.h"

namespace engine::ogre {

class DynamicBatcher;

// Each surface has two techniques. The one without shadows is faster and is used where no shadow can fall.
inline constexpr unsigned short techniqueWithShadows = 0, techniqueWithoutShadows = 1;

// OGRE's version of a Material.
struct Surface {
    Ogre::MaterialPtr material;
    uint8_t queue = OpaqueQueue;
    uint16_t priority = 100;                 // order within the queue; lower values are drawn first
    uint32_t tint = 0xFFFFFFFFu;             // base colour; a DynamicBatcher stores it in the vertices
    std::shared_ptr<DynamicBatcher> batcher; // null if objects with this material are drawn one by one
    uint32_t revision = 0;                   // gets a new value whenever the surface changes; no two surfaces have the same value
};
// Returns the surface for a material. If the material has changed, the surface is updated first.
const Surface& GetSurface(const Material& material);
// Like GetSurface, but for moving objects. If the material hasn't changed for some frames, its surface gets a DynamicBatcher.
const Surface& GetBatchedSurface(const Material& material);

Ogre::MaterialPtr CreateShadowCasterMaterial();

// Creates a material with its own shaders, for the sky, the post effects and the user interface. Each sampler gets a texture unit, in the
// order of the list.
Ogre::MaterialPtr CreateMaterial(const std::string& name, const std::string& vertexSource, const std::string& fragmentSource,
                                 const std::vector<std::string>& samplers = {});
inline Ogre::Pass& FirstPass(const Ogre::MaterialPtr& material) { return *material->getTechnique(0)->getPass(0); }
void SetBlending(Ogre::Pass& pass, Material::Blend blend);

} // namespace engine::ogre
