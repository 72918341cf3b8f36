#pragma once
#include "engine/math/Quaternion.h"
#include "engine/render/GpuResource.h"
#include "engine/render/Texture.h"

#include <Ogre.h>

#include <memory>
#include <string>

// Everything that uses the library OGRE is in this folder and in Renderer.cpp.
namespace engine::ogre {

// OGRE's coordinates are right-handed. Its z axis points in the opposite direction of ours.
inline Ogre::Vector3 ToOgre(Vector3 v) { return {v.x, v.y, -v.z}; }
inline Ogre::Quaternion ToOgre(const Quaternion& q) { return {q.w, -q.x, -q.y, q.z}; }

// Converts a colour to linear light intensities. The shaders add up light in that form and convert the sum back with a square root.
inline Ogre::Vector3 ToLinear(const Colour& c) { return {c.r * c.r, c.g * c.g, c.b * c.b}; }

// The OGRE objects that exist while the renderer runs.
struct Stage {
    std::unique_ptr<Ogre::LogListener> logListener;
    std::unique_ptr<Ogre::LogManager> log;
    std::unique_ptr<Ogre::Root> root;
    Ogre::RenderWindow* window = nullptr;
    std::unique_ptr<Ogre::RenderQueueListener> groundDecalStencil;
    Ogre::SceneManager* scene = nullptr;           // the 3D scene
    Ogre::SceneManager* flatScene = nullptr;       // the user interface and the full-screen passes of the post effects
    Ogre::GpuSharedParametersPtr sharedParameters; // shader parameters that all materials use, such as the light and the fog
    bool hasLampLight = false;                     // true if street lamps and headlights are on
};
extern std::unique_ptr<Stage> stage; // null while the renderer isn't running

bool OpenStage(unsigned long windowHandle, int width, int height); // returns false and logs an error if OGRE can't start
void CloseStage();

inline constexpr const char* resourceGroup = "General";
std::string UniqueName(const char* prefix); // returns the prefix with a new number

// OGRE draws these queues one after the other, from the lowest to the highest number.
enum Queue : uint8_t {
    // Opaque objects with levels of detail, such as cars. They are drawn first because they hide much of the road. Hidden pixels cost no time.
    LodQueue = 46,
    OpaqueQueue = 50,
    GroundDecalQueue = 52, // decals on the ground; they never cover objects of LodQueue
    SkyQueue = 60,
    OverlayQueue = 65, // other transparent surfaces that lie directly on opaque ones, such as skid marks
    TransparentQueue = 70,
};

// Return the shader program with this name. It is compiled from the source if it doesn't exist yet.
Ogre::GpuProgramPtr GetVertexProgram(const std::string& name, const std::string& source);
Ogre::GpuProgramPtr GetFragmentProgram(const std::string& name, const std::string& source);

// Returns OGRE's version of a texture. New and changed pixels are uploaded to the GPU first. Returns a white texture for null.
Ogre::TexturePtr GetGpuTexture(const Texture* texture);
// Creates a texture that OGRE can draw into. Several samples per pixel make edges smoother.
Ogre::TexturePtr CreateTargetTexture(int width, int height, int samplesPerPixel = 0);
void DestroyTexture(Ogre::TexturePtr& texture); // also sets the pointer to null

// Copy the pixels from the GPU to a new texture. The second function ignores the alpha of the target and makes all pixels opaque.
std::shared_ptr<Texture> ReadPixels(Ogre::RenderTarget& target);
std::shared_ptr<Texture> ReadOpaquePixels(Ogre::RenderTarget& target);

} // namespace engine::ogre
