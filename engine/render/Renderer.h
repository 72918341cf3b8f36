#pragma once
#include "engine/render/Texture.h"
#include "engine/render/UiGeometry.h"

#include <string>

namespace engine {

class Camera;

// Draws the 3D scene and the user interface into the window.
//
// Components describe what there is to see: MeshView, DynamicMesh, ParticleEffect, Decal, the lights, Environment and Camera. Each type has a
// list of its running components, see Roster.h. Components contain no drawing code, so they also work in tests without a display.
//
// The folder ogre/ contains the drawing code, which uses the library OGRE. Once a frame, App::Frame calls Renderer::Draw. That function updates
// OGRE's scene from the components, draws the scene into a texture, applies the post effects, and adds the user interface. It is a good place to
// start reading.
class Renderer {
public:
    static bool Start(); // needs an open window; returns false and logs an error if drawing is impossible
    static void Stop();
    static bool IsRunning();
    // Draws a frame. Also simulates particle effects, updates the limits of the levels of detail, and raises visibility events. These steps also
    // happen if the renderer isn't running.
    static void Draw();

    static void SetUiGeometry(int layer, UiGeometry geometry); // higher layers are drawn on top of lower ones
    static void SetSceneScale(float scale);                    // resolution of the 3D scene relative to the window, from 0.25 to 1
    // While something covers the whole scene, such as a loading screen, the scene is only drawn in every 12th frame.
    static void SetSceneCovered(bool isCovered);
    // From 1 to 8. Higher levels have sharper shadows, smoother edges and more detailed objects.
    static void SetQualityLevel(int level);

    static std::shared_ptr<Texture> ReadScreen();        // returns the last frame; black if the renderer isn't running
    static bool SaveScreenshot(const std::string& path); // writes the last frame as a PNG file; returns false and logs an error if that fails

private:
    friend class Camera;
    static std::shared_ptr<Texture> DrawCamera(Camera& camera); // draws into the camera's texture and returns a copy of the image
};

} // namespace engine
