#pragma once
#include "engine/render/ogre/Stage.h"

namespace engine::ogre {

// What paint and glass mirror: one cube picture of the scenery and the sky, drawn once a scene.
class Surroundings {
public:
    Surroundings();
    ~Surroundings();
    void Update(); // draws it when the scene is another, has grown much, or Environment::RedrawReflections was called

private:
    void Draw();
    Ogre::Camera* camera = nullptr;
    Ogre::SceneNode* node = nullptr;
    Ogre::TexturePtr face;
    const void* environment = nullptr; // whose picture it is
    const void* picture = nullptr;
    int version = -1;
    size_t drawnScenery = 0, lastScenery = 0; // blocks
};

// For a texture unit of materials that mirror. Rougher surfaces take a smaller level, at most this one.
inline constexpr const char* surroundingsTexture = "surroundings";
inline constexpr int roughestLevel = 4;

} // namespace engine::ogre
