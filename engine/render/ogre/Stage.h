#pragma once
#include "engine/math/Quaternion.h"
#include "engine/render/GpuResource.h"
#include "engine/render/Texture.h"

#include <Ogre.h>

#include <memory>
#include <string>

// The renderer's own side, in OGRE's terms; only this folder knows them.
namespace engine::ogre {

// OGRE's frame is right-handed with z towards the viewer.
inline Ogre::Vector3 ToOgre(Vector3 v) { return {v.x, v.y, -v.z}; }
inline Vector3 FromOgre(const Ogre::Vector3& v) { return {float(v.x), float(v.y), -float(v.z)}; }
inline Ogre::Quaternion ToOgre(const Quaternion& q) { return {q.w, -q.x, -q.y, q.z}; }
// Light is added up in linear terms; colours are authored as they look.
inline Ogre::Vector3 ToLight(const Colour& c) { return {c.r * c.r, c.g * c.g, c.b * c.b}; }

// What stands while the renderer runs.
struct Stage {
    std::unique_ptr<Ogre::LogListener> logListener;
    std::unique_ptr<Ogre::LogManager> log;
    std::unique_ptr<Ogre::Root> root;
    Ogre::RenderWindow* window = nullptr;
    std::unique_ptr<Ogre::RenderQueueListener> markGuard;
    Ogre::SceneManager* scene = nullptr; // the world
    Ogre::SceneManager* flat = nullptr;  // the user interface and full-screen passes
    Ogre::GpuSharedParametersPtr light;  // what all surfaces are lit with
    bool hasLamps = false;               // they light some of them too
};
extern std::unique_ptr<Stage> stage; // none: the renderer doesn't run

bool OpenStage(unsigned long windowHandle, int width, int height);
void CloseStage();

inline constexpr const char* group = "General"; // of resources
std::string UniqueName(const char* what);

// Layers of what is drawn in a picture, first to last. What has levels of detail, such as cars, hides much of the road,
// which then costs no pixels. Marks on the ground never cover it.
enum Queue : uint8_t { DetailedQueue = 46, SolidQueue = 50, GroundMarkQueue = 52, SkyQueue = 60, MarkQueue = 65, TransparentQueue = 70, LastQueue = 90 };

Ogre::GpuProgramPtr VertexProgram(const std::string& name, const std::string& source);
Ogre::GpuProgramPtr FragmentProgram(const std::string& name, const std::string& source);

// The card's copy of a texture, brought up to date; white for none.
Ogre::TexturePtr TextureFor(const Texture* texture);
Ogre::TexturePtr MakeTarget(int width, int height, Ogre::PixelFormat format = Ogre::PF_BYTE_RGBA, int edgeSamples = 0);
void DropTexture(Ogre::TexturePtr& texture);
std::shared_ptr<Texture> ReadTarget(Ogre::RenderTarget& target, bool withAlpha);

} // namespace engine::ogre
