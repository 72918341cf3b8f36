#pragma once
#include "engine/render/ogre/Stage.h"

namespace engine::ogre {

// Creates the cube map that paint and glass reflect. It shows the sky and the scenery around the main camera, but nothing that moves. Drawing it
// takes time, so it is only drawn once for each scene.
class ReflectionProbe {
public:
    ReflectionProbe();
    ~ReflectionProbe();
    // Draws the cube map again if there is another Environment, if much scenery was added, or after Environment::RedrawReflections.
    void Update();

private:
    void DrawCubeMap();
    Ogre::Camera* camera = nullptr;
    Ogre::SceneNode* node = nullptr;
    Ogre::TexturePtr sideImage; // render target for one side of the cube

    // What the present cube map was created from. These pointers are only compared.
    const void* drawnEnvironment = nullptr;
    const void* drawnImage = nullptr;
    int drawnVersion = -1; // Environment::ReflectionVersion; -1 before the first time
    size_t drawnBlockCount = 0;

    size_t lastBlockCount = 0; // size of the scenery in the previous frame
};

// OGRE's name of the cube map. Its mipmaps are smaller and more blurred. The rougher a surface is, the more blurred is its reflection. Only the windows
// of houses reflect the sharp image.
inline constexpr const char* reflectionTextureName = "surroundings";
inline constexpr int roughestReflectionMipmap = 4;

} // namespace engine::ogre
