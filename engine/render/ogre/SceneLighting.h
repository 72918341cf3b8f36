#pragma once
#include "engine/render/ogre/Drawable.h"

namespace engine::ogre {

class ShadowArea;

// Passes the settings of SunLight, SpotLight and Environment on to the shaders. Also contains the sky.
class SceneLighting {
public:
    SceneLighting();
    void Update();
    void SetShadowResolution(int pixels); // width and height of the shadow map
    // Decides what opaque surfaces write into the alpha of the image. True: how much they glow, for the bloom. False: 1, so that only the background
    // of the image is transparent.
    void SetGlowInAlpha(bool isGlowInAlpha);

private:
    void UpdateSpotLight();
    std::unique_ptr<Drawable> skyDome, stars;
    std::shared_ptr<ShadowArea> shadowArea;
    Ogre::Light* sun = nullptr;
    Ogre::SceneNode* sunNode = nullptr;
    Ogre::Vector4 fog; // value of the shader parameter "fog"
};

} // namespace engine::ogre
