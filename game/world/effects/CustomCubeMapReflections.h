#pragma once
#include "engine/render/Texture.h"
#include "game/Game.h"

#include <map>

namespace zento {

// The reflections and the ambient light on one map at one time of day.
struct CubemapReflection {
    // The texture that car paint and glass reflect. If it is empty, they reflect the surroundings. EnvironmentSettings::reflections describes the format.
    Asset<Texture> cubemap;
    float intensityReflections = 1;
    Colour color; // ambient light
    void Describe(Fields& fields);
};

// The reflections for all maps and times of day. They are stored in the built-in asset "CustomCubeMap".
struct CustomCubeMapReflections : DataAsset<CustomCubeMapReflections> {
    std::map<std::string, int> sceneDict; // index in `cubeMapList` for each base map, for example "CITY_NOON"
    std::vector<CubemapReflection> cubeMapList;
    void CustomizeCubeMap() const; // applies the reflections for the current base map to the scene
    void Describe(Fields& fields);
};

} // namespace zento
