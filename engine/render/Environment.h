#pragma once
#include "engine/content/Assets.h"
#include "engine/object/World.h"
#include "engine/render/Roster.h"
#include "engine/render/Texture.h"

namespace engine {

// Sky, ambient light and haze of the scene. The defaults are a clear evening.
struct EnvironmentSettings {
    Colour zenith{0.16f, 0.20f, 0.46f, 1};
    Colour horizon{1.0f, 0.74f, 0.56f, 1};        // also the haze
    Colour sunGlow{1.0f, 0.82f, 0.50f, 1};        // of sky and haze around the sun
    float sunSize = 2.5f;                         // degrees
    float stars = 0;                              // how bright
    float _Rotation = 0;                          // degrees that the picture of the sky is turned about up; light and shadows stay
    Colour skyAmbient{0.52f, 0.50f, 0.78f, 1};    // light on what looks up,
    Colour groundAmbient{0.30f, 0.34f, 0.44f, 1}; // and on what looks down
    float ambientIntensity = 1;
    // Of the lamps that a mesh was made under: 1 - alpha of an opaque surface's colours says how much of it falls there.
    Colour lampLight{0, 0, 0, 1};
    float windowLight = 0.8f; // of the rooms behind the windows of houses; 0 by day
    // A picture of the whole upper sky from the horizon up, going round to the right from +x: how thick clouds are, and in
    // alpha where they are.
    Asset<Texture> clouds;
    float reflectionIntensity = 1; // of the surroundings in paint and glass
    // Six square pictures side by side, to the right, left, up, down, ahead and behind. None: what stands around the main
    // camera when the scene is first drawn.
    Asset<Texture> reflections;
    bool hasFog = true;
    float fogStart = 60, fogEnd = 900; // m
    float fogStrength = 0.85f;         // at its end
    void Describe(Fields& fields);
};

class Environment : public Component {
public:
    EnvironmentSettings settings;

    void Describe(Fields& fields) override;
    void Activated() override { running.Add(*this); }
    void Deactivated() override { running.Remove(*this); }

    static const EnvironmentSettings& Current();             // of the one that joined last; the defaults without any
    static void RedrawReflections() { ++reflectionVersion; } // after the scenery changed much, from where the camera is then
    static int ReflectionVersion() { return reflectionVersion; }
    size_t rosterPlace = 0;
    static Roster<Environment> running;

private:
    inline static int reflectionVersion = 0;
};

} // namespace engine
