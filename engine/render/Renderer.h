#pragma once
#include "engine/render/Texture.h"
#include "engine/render/UiPicture.h"

#include <string>

namespace engine {

class Camera;

// Draws what the components of this folder describe, through all running cameras. Without it everything else works.
class Renderer {
public:
    static bool Start(); // into the open window
    static void Stop();
    static bool IsRunning();
    static void Draw(); // one frame; effects go on without a renderer too

    static void SetUiPicture(int layer, UiPicture picture); // higher layers lie over lower ones
    static void SetSceneScale(float scale);                 // size of the 3D picture, 0.25 to 1; the user interface stays sharp
    static void SetSceneCovered(bool isCovered);            // by the user interface: then it is drawn only now and again
    // Sharper shadows and smoother edges: levels 1 to 3 suit weak devices, 6 to 8 the others.
    static void SetQualityLevel(int level);

    static std::shared_ptr<Texture> ReadScreen();        // the last full frame; empty without a renderer
    static bool SaveScreenshot(const std::string& path); // the same as PNG

private:
    friend class Camera;
    static std::shared_ptr<Texture> DrawCamera(Camera& camera); // into its texture, now
};

} // namespace engine
