#pragma once
#include "engine/object/Layers.h"
#include "engine/object/World.h"
#include "engine/render/ImageBlur.h"
#include "engine/render/Roster.h"
#include "engine/render/Texture.h"

#include <optional>

namespace engine {

struct ViewRay {
    Vector3 origin;
    Vector3 direction; // normalised
};

// Draws the scene as seen from its object, in the object's forward direction. Several cameras can run at the same time. Each one draws into
// its part of the window, or into a texture.
class Camera : public Component {
public:
    int order = 0;              // cameras with a lower order are drawn first
    float fieldOfView = 60;     // vertical angle in degrees
    float nearDistance = 0.3f;  // metres; anything closer is not drawn
    float farDistance = 1000;   // metres; anything farther away is not drawn
    float orthographicSize = 0; // half the height of the visible area in metres; 0: perspective
    Rect viewport{0, 0, 1, 1};  // part of the window or texture, from 0 to 1
    LayerMask layers = allLayers;

    // ---- only for perspective ----
    float shift = 0;     // how far left of the middle an object straight ahead appears, as a fraction of the width
    float viewScale = 1; // 2 shows an area twice as wide and twice as high as the field of view alone

    // ---- what the camera draws into ----
    std::optional<Colour> background; // not set: the sky. An alpha of 0 makes the background of a texture transparent.
    bool keepsPicture = false;        // true: draws over the image of the previous cameras instead of clearing it
    std::shared_ptr<Texture> target;  // texture that the camera draws into; null: the window
    std::optional<int> overUiLayer;   // if set, the camera draws on top of this layer of the user interface, without post effects

    // ---- post effects; only those of the window's first camera are used, for the whole 3D image ----
    float bloom = 0.6f;     // brightness of the glow around bright parts
    float vignette = 0.25f; // darkening towards the corners
    float rush = 0;         // blurs the edges outwards, as an impression of speed; 1 is strong
    float vividness = 1;    // extra contrast and saturation; 0 leaves the colours unchanged
    std::optional<ImageBlur> blur;

    void Describe(Fields& fields) override;
    void Activated() override { running.Add(*this); }
    void Deactivated() override;

    // Screen positions are pixels from the lower left corner of the window or texture. z is the distance in front of the camera in metres.
    Vector3 WorldToScreen(Vector3 point) const;
    Vector3 ScreenToWorld(Vector3 point) const;
    Vector3 WorldToViewport(Vector3 point) const; // like WorldToScreen, but x and y are from 0 to 1 within the camera's viewport
    ViewRay ScreenToRay(Vector2 pixel) const;
    Rect PixelRect() const;       // returns the viewport in pixels
    float HalfViewHeight() const; // returns half the height of the visible area at a distance of 1 m; only for perspective
    // Draws what the camera sees now into a new texture. The texture is completely transparent if the renderer isn't running.
    std::shared_ptr<Texture> Capture(int width, int height);
    // Return true if an object with this size may be in view. Other objects can still hide it.
    bool CanSee(const Bounds& bounds) const;
    bool CanSee(Vector3 centre, float radius) const;

    static Camera* Main(); // returns the window's first camera, or null; ignores cameras that draw over the user interface
    static bool AnyCanSee(const Bounds& bounds, int layer);

    std::unique_ptr<GpuResource> gpuResource;
    size_t rosterIndex = 0;
    static Roster<Camera> running;
};

} // namespace engine
