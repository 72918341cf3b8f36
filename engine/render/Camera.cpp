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
        [this](const std::array<float, 4>& part) {
            viewport = {part[0], part[1], part[2], part[3]};
        });
    fields.Property(
        "layers", [this] { return layers == allLayers ? std::vector<std::string>() : LayerNames(layers); },
        [this](const std::vector<std::string>& names) { layers = names.empty() ? allLayers : LayerMaskOf(names); });
}

void Camera::Deactivated() {
    running.Remove(*this);
    gpuResource.reset();
}

Rect Camera::PixelRect() const {
    const float width = float(target ? target->Width() : Window::Width());
    const float height = float(target ? target->Height() : Window::Height());
    return {viewport.x * width, viewport.y * height, viewport.width * width, viewport.height * height};
}

float Camera::HalfHeight() const { return std::tan(Clamp(fieldOfView, 1.0f, 179.0f) * degreesToRadians / 2) * viewScale; }

static float HalfHeightAt(const Camera& camera, float distance) {
    return camera.orthographicSize > 0 ? camera.orthographicSize : distance * camera.HalfHeight();
}

static float Aspect(const Rect& rect) { return rect.height > 0 ? rect.width / rect.height : 1; }

Vector3 Camera::WorldToViewport(Vector3 point) const {
    const Vector3 local = transform.Rotation().Inverse() * (point - transform.Position());
    // Points behind keep their side, so that a marker can be led along the edge.
    const float distance = std::abs(local.z) < 1e-5f ? 1e-5f : local.z;
    const float halfHeight = HalfHeightAt(*this, distance);
    return {local.x / (halfHeight * Aspect(PixelRect())) / 2 + 0.5f - shift, local.y / halfHeight / 2 + 0.5f, local.z};
}

Vector3 Camera::WorldToScreen(Vector3 point) const {
    const Vector3 inView = WorldToViewport(point);
    const Rect rect = PixelRect();
    return {rect.x + inView.x * rect.width, rect.y + inView.y * rect.height, inView.z};
}

Vector3 Camera::ScreenToWorld(Vector3 point) const {
    const Rect rect = PixelRect();
    const float halfHeight = HalfHeightAt(*this, point.z);
    const float x = rect.width > 0 ? ((point.x - rect.x) / rect.width + shift) * 2 - 1 : 0;
    const float y = rect.height > 0 ? (point.y - rect.y) / rect.height * 2 - 1 : 0;
    return transform.Position() + transform.Rotation() * Vector3{x * halfHeight * Aspect(rect), y * halfHeight, point.z};
}

ViewRay Camera::ScreenToRay(Vector2 pixel) const {
    const Vector3 start = ScreenToWorld({pixel.x, pixel.y, nearDistance});
    return {start, (ScreenToWorld({pixel.x, pixel.y, nearDistance + 1}) - start).Normalized()};
}

bool Camera::CanSee(Vector3 centre, float radius) const {
    const Vector3 local = transform.Rotation().Inverse() * (centre - transform.Position());
    if (local.z + radius < nearDistance || local.z - radius > farDistance) return false;
    const float aspect = Aspect(PixelRect());
    if (orthographicSize > 0) return std::abs(local.y) - radius < orthographicSize && std::abs(local.x) - radius < orthographicSize * aspect;
    const float up = HalfHeight(), side = up * aspect;
    const float fromMiddle = std::abs(local.x - 2 * shift * side * local.z);
    // Distance from the slanted sides.
    return (std::abs(local.y) - local.z * up) / std::sqrt(1 + up * up) < radius && (fromMiddle - local.z * side) / std::sqrt(1 + side * side) < radius;
}

bool Camera::CanSee(const Bounds& bounds) const { return CanSee(bounds.centre, bounds.extents.Length()); }

std::shared_ptr<Texture> Camera::Capture(int width, int height) {
    const std::shared_ptr<Texture> before = target;
    target = Texture::CreateRenderTarget(width, height);
    std::shared_ptr<Texture> picture = Renderer::DrawCamera(*this);
    target = before;
    return picture;
}

Camera* Camera::Main() {
    Camera* first = nullptr;
    for (Camera* camera : running.All())
        if (!camera->target && !camera->overUiLayer && (!first || camera->order < first->order)) first = camera;
    return first;
}

bool Camera::AnyCanSee(const Bounds& bounds, int layer) {
    for (const Camera* camera : running.All())
        if (camera->layers >> layer & 1 && camera->CanSee(bounds)) return true;
    return false;
}

} // namespace engine
