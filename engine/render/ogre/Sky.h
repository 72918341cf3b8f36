#pragma once
#include "engine/render/ogre/Shape.h"

namespace engine::ogre {

// The light of the scene as its components say, handed to all surfaces, and the sky behind everything.
class Sky {
public:
    Sky();
    ~Sky();
    void Update();
    void SetShadowPixels(int pixels); // of each side of the shadow's picture
    // For the bloom; otherwise alpha says where something is.
    void SetGlowInAlpha(bool glow);

private:
    void UpdateSpot();
    std::unique_ptr<Shape> dome, stars;
    Ogre::Vector4 fog;
    Ogre::Light* sun = nullptr;
    Ogre::SceneNode* sunNode = nullptr;
};

} // namespace engine::ogre
