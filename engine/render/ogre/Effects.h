#pragma once
#include "engine/render/Camera.h"
#include "engine/render/ColourLayer.h"
#include "engine/render/ogre/Stage.h"

namespace engine::ogre {

// Visibility in the flat scene: each pass has its own, and each section of the user interface.
inline uint32_t UiFlag(size_t section) { return 1u << std::min<size_t>(8 + section, 31); }

// Takes the 3D picture to the window: scaled up, with bloom, vignette and a colour look.
class Effects {
public:
    Effects();
    ~Effects();
    Ogre::RenderTexture& ScenePicture(int width, int height); // of this size from now on
    void SetEdgeSamples(int count);                           // of each pixel; 0: edges stay as they are
    // The passes before the window's own, then the window's viewport shows the result.
    void Run(const Camera& camera, const ColourLook& look);
    uint32_t WindowFlag() const;

private:
    struct Pass;
    void MakeTargets(int width, int height);
    void DropTargets();
    void Blur(const ImageBlur& blur); // the scene into `softened`
    int edgeSamples = 0;
    bool isStretched = false;
    Ogre::TexturePtr scene, small, smallOther;
    Ogre::TexturePtr soft, softOther, softened; // while there is a blur
    std::unique_ptr<Pass> bright, across, down, final, stretched;
    std::unique_ptr<Pass> box, gauss, besideSharp;
};

Ogre::Camera& FlatCamera();

} // namespace engine::ogre
