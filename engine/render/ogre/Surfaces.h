#pragma once
#include "engine/render/Material.h"
#include "engine/render/ogre/Stage.h"

namespace engine::ogre {

class Look;

// The techniques of a surface's material; where no shadow can fall, looking for one is left out.
inline constexpr unsigned short inShadows = 0, outOfShadows = 1;

// The card's copy of a material, brought up to date.
struct Surface {
    Ogre::MaterialPtr material;
    uint8_t queue = SolidQueue;
    uint16_t priority = 100;
    uint32_t tint = 0xFFFFFFFFu; // the base colour, for its look's vertices
    std::shared_ptr<Look> look;  // what it can be drawn together with
    uint32_t stamp = 0;          // another one whenever something of it changed
};
const Surface& SurfaceFor(const Material& material);
const Surface& MovingSurfaceFor(const Material& material); // with its look, once it has one

Ogre::MaterialPtr ShadowCaster();

// A material of one pass for everything that is no surface: sky, effects, user interface.
// `samplers`: one texture unit each, in order.
Ogre::MaterialPtr MakePass(const std::string& name, const std::string& vertexSource, const std::string& fragmentSource,
                           const std::vector<std::string>& samplers = {});
void SetBlending(Ogre::Pass& pass, Material::Blend blend);

} // namespace engine::ogre
