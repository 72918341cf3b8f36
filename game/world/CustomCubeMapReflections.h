#pragma once
#include "engine/render/Texture.h"
#include "game/Game.h"

#include <map>

namespace zento {

// What paint and glass mirror, and the colour of the light from all around, on a map at a time of day.
struct CubemapReflection {
    Asset<Texture> cubemap; // as Environment has it; none: what stands about
    float intensityReflections = 1;
    Colour color;
    void Describe(Fields& fields);
};

// The built-in "CustomCubeMap".
struct CustomCubeMapReflections : DataAsset<CustomCubeMapReflections> {
    std::map<std::string, int> sceneDict; // place in the list, by "CITY_NOON" and the like
    std::vector<CubemapReflection> cubeMapList;
    void CustomizeCubeMap() const; // for the current map
    void Describe(Fields& fields);
};

} // namespace zento
