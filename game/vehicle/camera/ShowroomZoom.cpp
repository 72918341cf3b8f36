#include "game/vehicle/camera/ShowroomZoom.h"

#include "engine/input/Input.h"
#include "engine/math/Scalar.h"
#include "engine/time/Time.h"
#include "engine/ui/Ui.h"

#include <cmath>

namespace zento {

// A fixed frame length for the zoom formulas. With the real one, the same finger movement would zoom further at a low frame rate.
static constexpr float frameSeconds = 1 / 60.0f;

void ShowroomZoom::Describe(Fields& fields) {
    fields("zoomRate", zoomRate)("distance", distance)("maxDistance", maxDistance)("minDistance", minDistance)("zoomDampening", zoomDampening);
}

static float DistanceBetween(Vector2 a, Vector2 b) { return std::hypot(a.x - b.x, a.y - b.y); }

void ShowroomZoom::ReadPinch(float cameraDistance) {
    const std::vector<Touch>& touches = Input::Touches();
    if (touches.size() != 2) {
        zoomStarted = false;
        return;
    }
    const Touch &first = touches[0], &second = touches[1];
    if (second.phase == Touch::Phase::Began) {
        zoomStarted = true;
        distance = cameraDistance;
        JumpTo(cameraDistance);
    }
    if (!zoomStarted) return;
    const float previousGap = DistanceBetween(first.position - first.delta, second.position - second.delta);
    const float gap = DistanceBetween(first.position, second.position);
    const float pinched = previousGap - gap; // pixels; positive if the fingers come closer together
    desiredDistance = Clamp(desiredDistance + pinched * frameSeconds * zoomRate * std::abs(desiredDistance) * 0.001f, minDistance, maxDistance);
}

void ShowroomZoom::Update(SceneObject& camera) {
    ReadPinch(camera.transform.LocalPosition().x);
    const float seconds = Time::Delta();
    constexpr float zoomPerNotch = 0.1f; // for one notch of the mouse wheel
    const float wheel = Input::MouseWheel().y * zoomPerNotch;
    if (wheel != 0 && !Ui::IsPointerOver()) { // over the UI, the wheel scrolls lists
        desiredDistance = Clamp(desiredDistance - wheel * frameSeconds * zoomRate * std::abs(desiredDistance), minDistance, maxDistance);
        currentDistance += (desiredDistance - currentDistance) * Clamp01(seconds * zoomDampening);
    }
    currentDistance = Clamp(SmoothDamp(currentDistance, desiredDistance, velocity, seconds * zoomDampening, seconds), minDistance, maxDistance);
    constexpr float cameraHeight = 1; // m
    camera.transform.SetLocalPosition({currentDistance, cameraHeight, 0});
}

} // namespace zento
