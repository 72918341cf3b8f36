#pragma once
#include "engine/render/Camera.h"
#include "engine/render/ColourLayer.h"
#include "engine/render/ogre/Stage.h"

namespace engine::ogre {

// The flat scene contains the full-screen passes of PostEffects and the sections of the user interface. Each of them has its own visibility
// flag, so that they can be drawn separately. The passes use the lowest 8 bits.
inline uint32_t UiVisibilityFlag(size_t section) { return 1u << std::min<size_t>(8 + section, 31); }

// Turns the image of the 3D scene into the image that the window shows. Adds blur, bloom, vignette and colour grading, smooths edges, and
// scales the image to the size of the window.
class PostEffects {
public:
    PostEffects();
    ~PostEffects();
    // Returns the target that cameras draw the 3D scene into. It is created again if the size changes.
    Ogre::RenderTexture& GetSceneTarget(int width, int height);
    void SetSamplesPerPixel(int count); // more samples make edges smoother; 0: off

    // Runs all passes but the last one. The window draws the last pass itself. It is visible with the flag that LastPassFlag returns.
    void Apply(const Camera& camera, const ColourLook& look);
    uint32_t LastPassFlag() const;

private:
    class Pass;
    void CreateTargets(int width, int height);
    void DestroyTargets();
    void UpdateBlurTargets(int downSample);
    void DestroyBlurTargets();
    void Blur(const ImageBlur& blur); // writes into blurredScene
    // Blurs horizontally if the axis is (1, 0), and vertically if it is (0, 1).
    void BlurAlong(Vector2 axis, const ImageBlur& blur, const Ogre::TexturePtr& source, const Ogre::TexturePtr& target);

    int samplesPerPixel = 0;
    bool usesScaledFinalPass = false; // false: finalPass draws into the window

    Ogre::TexturePtr scene;                          // the image of the 3D scene, before any effects
    Ogre::TexturePtr bloom, bloomTemporary;          // blurred bright parts, at a quarter of the size
    Ogre::TexturePtr reducedScene, reducedTemporary; // the scene at the size that ImageBlur sets; null without a blur
    Ogre::TexturePtr blurredScene;                   // the blurred scene at full size; null without a blur

    std::unique_ptr<Pass> brightPass;          // scene -> bloom: keeps only the parts that glow
    std::unique_ptr<Pass> bloomHorizontalPass; // bloom -> bloomTemporary: blurs horizontally
    std::unique_ptr<Pass> bloomVerticalPass;   // bloomTemporary -> bloom: blurs vertically
    std::unique_ptr<Pass> boxBlurPass, gaussBlurPass;
    std::unique_ptr<Pass> keepSharpAreaPass; // combines the blurred scene with the area that stays sharp
    std::unique_ptr<Pass> finalPass;         // draws into the window if the scene has the same size
    std::unique_ptr<Pass> scaledFinalPass;   // draws into the window if the scene has another size, or if the edges are blurred outwards
};

// The camera for the flat scene.
Ogre::Camera& GetFlatCamera();

} // namespace engine::ogre
