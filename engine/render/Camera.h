#pragma once
#include "engine/object/Layers.h"
#include "engine/object/World.h"
#include "engine/render/ImageBlur.h"
#include "engine/render/Roster.h"
#include "engine/render/Texture.h"

#include <optional>

namespace engine {

struct ViewRay {
    Vector3 origin, direction; // direction: of length 1
};

// Looks along its object's forward direction. Several may run: lower orders are drawn first, and each draws into its
// part of the window or into its texture.
class Camera : public Component {
public:
    int order = 0;
    float fieldOfView = 60;     // degrees, from bottom to top
    float nearDistance = 0.3f;  // m
    float farDistance = 1000;   // m
    float orthographicSize = 0; // m from the middle to the top; 0: perspective
    Rect viewport{0, 0, 1, 1};  // part of the window or texture
    float shift = 0;            // how far left of the middle stands what lies ahead, as a share of the width; in perspective only
    float viewScale = 1;        // so many times as much is in view as the field of view shows; in perspective only
    LayerMask layers = allLayers;
    std::optional<Colour> background; // none: the sky. Without alpha a picture stays see-through there
    bool keepsPicture = false;        // draws over the cameras before it instead of clearing
    std::shared_ptr<Texture> target;  // none: the window
    std::optional<int> overUiLayer;   // draws over the user interface up to this layer, without effects
    // Of the window's first camera; they cover the whole picture below the user interface.
    float bloom = 0.6f;
    float vignette = 0.25f;
    float rush = 0;      // smears the picture's rim outwards, as at speed; 1 is strong
    float vividness = 1; // contrast and colour, as film has them; 0 shows colours as they are
    std::optional<ImageBlur> blur;

    void Describe(Fields& fields) override;
    void Activated() override { running.Add(*this); }
    void Deactivated() override;

    // Pixels from the lower left of the window or the texture; z is the distance in front of the camera in metres.
    Vector3 WorldToScreen(Vector3 point) const;
    Vector3 WorldToViewport(Vector3 point) const; // 0 to 1 inside the camera's part
    Vector3 ScreenToWorld(Vector3 point) const;
    ViewRay ScreenToRay(Vector2 pixel) const;
    Rect PixelRect() const;
    float HalfHeight() const; // of what is in view 1 m ahead; in perspective only
    // What it sees now, see-through where nothing is and `background` has no alpha. Without a renderer it is empty.
    std::shared_ptr<Texture> Capture(int width, int height);
    bool CanSee(const Bounds& bounds) const;
    bool CanSee(Vector3 centre, float radius) const;

    static Camera* Main(); // the window's first camera
    static bool AnyCanSee(const Bounds& bounds, int layer);

    std::unique_ptr<GpuResource> gpuResource;
    size_t rosterPlace = 0;
    static Roster<Camera> running;
};

} // namespace engine
