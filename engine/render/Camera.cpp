/*
 * Converts between world, viewport and pixel positions, tests what is in view, and keeps the list
 * of running cameras. The conversions share HalfViewHeight and PixelRect, so the field of view,
 * the viewport and the size of the target affect them all alike. The horizontal shift has to be
 * treated consistently in WorldToViewport, ScreenToWorld and CanSee; a change to one of them needs
 * the matching change in the others. Main and AnyCanSee search the running cameras, which
 * Activated and Deactivated keep up to date.
 */
#include "engine/render/Camera.h"

#include "engine/app/Window.h"
#include "engine/render/Renderer.h"

#include <cmath>

namespace engine {

Roster<Camera> Camera::running;
static const RegisterComponent<Camera> registration("Camera");

void Camera::Describe(Fields& fields) {
    Component::Describe(fields);
    fields("order", order)("fieldOfView", fieldOfView)("nearDistance", nearDistance)("farDistance", farDistance);
    fields("orthographicSize", orthographicSize)("shift", shift)("background", background)("keepsPicture", keepsPicture)("overUiLayer", overUiLayer);
    fields("bloom", bloom)("vignette", vignette)("rush", rush)("vividness", vividness);
    fields.Property(
        "viewport",
        [this] {
            return std::array<float, 4>{viewport.x, viewport.y, viewport.width, viewport.height};
        },
        [this](const std::array<float, 4>& rect) {
            viewport = {rect[0], rect[1], rect[2], rect[3]};
        });
    // An empty list of names stands for all layers, both when reading and when writing.
    fields.Property(
        "layers", [this] { return layers == allLayers ? std::vector<std::string>() : LayerNames(layers); },
        [this](const std::vector<std::string>& names) { layers = names.empty() ? allLayers : LayerMaskOf(names); });
}

void Camera::Deactivated() {
    running.Remove(*this);
    gpuResource.reset();
}

// A viewport with x 0.5 and width 0.5 in a target 1920 pixels wide starts at pixel 960 and is 960
// pixels wide.
Rect Camera::PixelRect() const {
    const float width = float(target ? target->Width() : Window::Width());
    const float height = float(target ? target->Height() : Window::Height());
    return {viewport.x * width, viewport.y * height, viewport.width * width, viewport.height * height};
}

// The clamp keeps the tangent positive and finite. A field of view of 60 degrees gives tan(30°),
// about 0.58, and a viewScale of 2 doubles that.
float Camera::HalfViewHeight() const { return std::tan(Clamp(fieldOfView, 1.0f, 179.0f) * degreesToRadians / 2) * viewScale; }

// Returns half the height of the visible area at this distance in metres.
static float HalfViewHeightAt(const Camera& camera, float distance) {
    return camera.orthographicSize > 0 ? camera.orthographicSize : distance * camera.HalfViewHeight();
}

static float AspectRatio(const Rect& rect) { return rect.height > 0 ? rect.width / rect.height : 1; }

Vector3 Camera::WorldToViewport(Vector3 point) const {
    const Vector3 localPoint = transform.Rotation().Inverse() * (point - transform.Position());
    // The distance is negative for points behind the camera. A perspective view then mirrors x and y.
    const float distance = std::abs(localPoint.z) < 1e-5f ? 1e-5f : localPoint.z;
    const float halfHeight = HalfViewHeightAt(*this, distance);
    const float halfWidth = halfHeight * AspectRatio(PixelRect());
    // Maps -halfWidth to 0 and +halfWidth to 1 before the shift. With a shift of 0.1, a point
    // straight ahead lands at 0.4.
    const float x = localPoint.x / halfWidth / 2 + 0.5f - shift;
    const float y = localPoint.y / halfHeight / 2 + 0.5f;
    // z is the unmodified distance, so callers can recognise points behind the camera by its sign.
    return {x, y, localPoint.z};
}

Vector3 Camera::WorldToScreen(Vector3 point) const {
    const Vector3 viewportPoint = WorldToViewport(point);
    const Rect rect = PixelRect();
    return {rect.x + viewportPoint.x * rect.width, rect.y + viewportPoint.y * rect.height, viewportPoint.z};
}

// Reverses WorldToScreen for points in front of the camera, so the shift is added here where it
// was subtracted there.
Vector3 Camera::ScreenToWorld(Vector3 point) const {
    const Rect rect = PixelRect();
    const float halfHeight = HalfViewHeightAt(*this, point.z);
    // Offset from the camera's axis, as a fraction of half the width or height of the visible area.
    const float x = rect.width > 0 ? ((point.x - rect.x) / rect.width + shift) * 2 - 1 : 0;
    const float y = rect.height > 0 ? (point.y - rect.y) / rect.height * 2 - 1 : 0;
    return transform.Position() + transform.Rotation() * Vector3{x * halfHeight * AspectRatio(rect), y * halfHeight, point.z};
}

// Two points 1 m apart in depth give the direction in both projections: rays spread out in
// perspective and run parallel in an orthographic view.
ViewRay Camera::ScreenToRay(Vector2 pixel) const {
    const Vector3 start = ScreenToWorld({pixel.x, pixel.y, nearDistance});
    const Vector3 end = ScreenToWorld({pixel.x, pixel.y, nearDistance + 1});
    return {start, (end - start).Normalized()};
}

bool Camera::CanSee(Vector3 centre, float radius) const {
    const Vector3 localCentre = transform.Rotation().Inverse() * (centre - transform.Position());
    if (localCentre.z + radius < nearDistance || localCentre.z - radius > farDistance) return false;
    const float aspectRatio = AspectRatio(PixelRect());
    if (orthographicSize > 0) {
        const bool isInHeight = std::abs(localCentre.y) - radius < orthographicSize;
        const bool isInWidth = std::abs(localCentre.x) - radius < orthographicSize * aspectRatio;
        return isInHeight && isInWidth;
    }

    // Half the size of the visible area at a distance of 1 m.
    const float halfHeight = HalfViewHeight();
    const float halfWidth = halfHeight * aspectRatio;
    // The shift moves the middle of the view sideways in proportion to the distance. This measures
    // the offset from that shifted middle.
    const float sidewaysOffset = std::abs(localCentre.x - 2 * shift * halfWidth * localCentre.z);
    // Distances from the slanted planes of the view frustum; negative inside the frustum.
    const float distanceAboveTop = (std::abs(localCentre.y) - localCentre.z * halfHeight) / std::sqrt(1 + halfHeight * halfHeight);
    const float distanceBesideEdge = (sidewaysOffset - localCentre.z * halfWidth) / std::sqrt(1 + halfWidth * halfWidth);
    // A sphere that touches a plane from outside by less than its radius still counts. Near a
    // corner of the view this can accept a sphere that is just outside.
    return distanceAboveTop < radius && distanceBesideEdge < radius;
}

// Tests the sphere around the box: extents of 1, 2 and 2 give a radius of 3.
bool Camera::CanSee(const Bounds& bounds) const { return CanSee(bounds.centre, bounds.extents.Length()); }

std::shared_ptr<Texture> Camera::Capture(int width, int height) {
    const std::shared_ptr<Texture> previousTarget = target;
    // The temporary target also changes PixelRect, so the aspect ratio follows the image and not
    // the window.
    target = Texture::CreateRenderTarget(width, height);
    std::shared_ptr<Texture> image = Renderer::DrawCamera(*this);
    target = previousTarget;
    return image;
}

Camera* Camera::Main() {
    Camera* mainCamera = nullptr;
    for (Camera* camera : running.All()) {
        const bool drawsScene = !camera->target && !camera->overUiLayer;
        // With equal orders, the camera that comes first in the list wins.
        if (drawsScene && (!mainCamera || camera->order < mainCamera->order)) mainCamera = camera;
    }
    return mainCamera;
}

bool Camera::AnyCanSee(const Bounds& bounds, int layer) {
    for (const Camera* camera : running.All()) {
        // Bit number `layer` of the mask decides: layer 3 tests the bit with the value 8.
        const bool drawsLayer = camera->layers >> layer & 1;
        if (drawsLayer && camera->CanSee(bounds)) return true;
    }
    return false;
}

} // namespace engine
