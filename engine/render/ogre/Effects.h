#pragma once
#include "engine/render/ogre/Stage.h"

namespace engine::ogre {

// Visibility in the flat scene: each pass has its own, and each section of the user interface.
inline uint32_t UiFlag(size_t section) { return 1u << std::min<size_t>(8 + section, 31); }

// Takes the 3D picture to the window: scaled up, with bloom and vignette.
class Effects {
public:
    Effects();
    ~Effects();
    Ogre::RenderTexture& ScenePicture(int width, int height); // of this size from now on
    // The passes before the window's own, then the window's viewport shows the result.
    void Run(float bloom, float vignette);
    uint32_t WindowFlag() const;

private:
    struct Pass;
    void MakeTargets(int width, int height);
    Ogre::TexturePtr scene, small, smallOther;
    std::unique_ptr<Pass> bright, across, down, final;
};

Ogre::Camera& FlatCamera();

} // namespace engine::ogre
