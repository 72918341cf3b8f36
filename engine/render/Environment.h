#pragma once
#include "engine/content/Assets.h"
#include "engine/object/World.h"
#include "engine/render/Roster.h"
#include "engine/render/Texture.h"

namespace engine {

// The look of the sky, the ambient light, the fog and the reflections. The defaults show a clear evening.
struct EnvironmentSettings {
    // ---- sky ----
    Colour zenith{0.16f, 0.20f, 0.46f, 1}; // colour of the sky straight above
    Colour horizon{1.0f, 0.74f, 0.56f, 1}; // colour of the sky at the horizon and of the fog
    Colour sunGlow{1.0f, 0.82f, 0.50f, 1}; // colour of the sky and the fog around the sun
    float sunSize = 2.5f;                  // radius of the sun in degrees
    float stars = 0;                       // brightness of the stars; 0 hides them
    float _Rotation = 0;                   // degrees; turns the visible sun around the vertical axis. Light and shadows don't change.
    // A panorama of the sky above the horizon. It starts in the direction of +x and continues clockwise as seen from above. The red channel
    // is the brightness of the clouds, and alpha is their opacity.
    Asset<Texture> clouds;

    // ---- ambient light ----
    Colour skyAmbient{0.52f, 0.50f, 0.78f, 1};    // light on surfaces that face up
    Colour groundAmbient{0.30f, 0.34f, 0.44f, 1}; // light on surfaces that face down
    float ambientIntensity = 1;

    // ---- lamps ----
    // Light of the street lamps. Black turns off all lamps, also every SpotLight. Meshes store in the alpha of their vertex colours how much
    // lamp light reaches each vertex: 255 means none, 0 means all of it.
    Colour lampLight{0, 0, 0, 1};
    float windowLight = 0.8f; // brightness of lit windows in houses; 0 by day

    // ---- reflections ----
    float reflectionIntensity = 1; // brightness of reflections in paint and glass
    // Six square images side by side: right, left, up, down, front and back. If null, the renderer draws the reflections itself. It does that
    // from the main camera's position when the scene first appears.
    Asset<Texture> reflections;

    // ---- fog ----
    bool hasFog = true;
    float fogStart = 60;       // metres from the camera
    float fogEnd = 900;        // metres from the camera
    float fogStrength = 0.85f; // opacity of the fog at fogEnd, from 0 to 1

    void Describe(Fields& fields);
};

// Sets the look of the scene's surroundings. If several are running, one of them is used, usually the one that was activated last.
class Environment : public Component {
public:
    EnvironmentSettings settings;

    void Describe(Fields& fields) override;
    void Activated() override { running.Add(*this); }
    void Deactivated() override { running.Remove(*this); }

    static const EnvironmentSettings& Current(); // returns the defaults if no Environment is running
    // Draws the reflections again in the next frame, from the main camera's position. Call this after a large change of the scenery.
    static void RedrawReflections() { ++reflectionVersion; }
    static int ReflectionVersion() { return reflectionVersion; } // increases with each call of RedrawReflections
    size_t rosterIndex = 0;
    static Roster<Environment> running;

private:
    inline static int reflectionVersion = 0;
};

} // namespace engine
