/*
 * Gives the running environment the reflections and ambient light listed for the current map.
 * GameManager must exist by then.
 */
#include "game/world/CustomCubeMapReflections.h"

#include "engine/render/Environment.h"
#include "game/core/GameManager.h"

namespace zento {

void CubemapReflection::Describe(Fields& fields) { fields("cubemap", cubemap)("intensityReflections", intensityReflections)("color", color); }

void CustomCubeMapReflections::Describe(Fields& fields) { fields("sceneDict", sceneDict)("cubeMapList", cubeMapList); }

void CustomCubeMapReflections::CustomizeCubeMap() const {
    const auto place = sceneDict.find(GameManager::instance->base_map);
    // An unlisted map, a place outside the list or no running Environment leaves the sky as it
    // was.
    if (place == sceneDict.end() || place->second < 0 || size_t(place->second) >= cubeMapList.size() || Environment::running.All().empty()) return;
    const CubemapReflection& look = cubeMapList[size_t(place->second)];
    // Of several running environments only the last one is changed.
    EnvironmentSettings& sky = Environment::running.All().back()->settings;
    sky.skyAmbient = look.color;
    sky.reflections = look.cubemap;
    sky.reflectionIntensity = look.intensityReflections;
}

} // namespace zento
