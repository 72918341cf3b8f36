/*
 * Looks up the current base map in a table of indices and copies the ambient colour, the
 * reflection texture and its intensity to the last running environment. An unknown map, an index
 * out of range or the lack of a running environment leaves the scene as it was.
 */
#include "game/world/effects/CustomCubeMapReflections.h"

#include "engine/render/Environment.h"
#include "game/core/GameManager.h"

namespace zento {

void CubemapReflection::Describe(Fields& fields) { fields("cubemap", cubemap)("intensityReflections", intensityReflections)("color", color); }

void CustomCubeMapReflections::Describe(Fields& fields) { fields("sceneDict", sceneDict)("cubeMapList", cubeMapList); }

void CustomCubeMapReflections::CustomizeCubeMap() const {
    // Call this only while a GameManager exists.
    const auto entry = sceneDict.find(GameManager::instance->base_map);
    if (entry == sceneDict.end()) return;
    const int index = entry->second;
    const bool isValidIndex = index >= 0 && size_t(index) < cubeMapList.size();
    if (!isValidIndex || Environment::running.All().empty()) return;

    const CubemapReflection& reflection = cubeMapList[size_t(index)];
    EnvironmentSettings& environment = Environment::running.All().back()->settings;
    environment.skyAmbient = reflection.color;
    environment.reflections = reflection.cubemap;
    environment.reflectionIntensity = reflection.intensityReflections;
}

} // namespace zento
