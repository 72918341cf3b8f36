/*
 * Turns pinches and wheel notches into a camera distance. Update changes desiredDistance from the
 * input, lets currentDistance follow it smoothly within the limits, and writes the result to the
 * camera's local x.
 */
#include "game/vehicle/ShowroomZoom.h"

#include "engine/input/Input.h"
#include "engine/math/Scalar.h"
#include "engine/time/Time.h"
#include "engine/ui/Ui.h"

#include <cmath>

namespace zento {

// What fingers and wheel have moved counts as at 60 frames a second, however long this one took.
static constexpr float frameLength = 1 / 60.0f; // s

void ShowroomZoom::Describe(Fields& fields) {
    fields("zoomRate", zoomRate)("distance", distance)("maxDistance", maxDistance)("minDistance", minDistance)("zoomDampening", zoomDampening);
}

void ShowroomZoom::Pinch(float from) {
    const std::vector<Touch>& touches = Input::Touches();
    if (touches.size() != 2) {
        zoomStarted = false;
        return;
    }
    const Touch &first = touches[0], &second = touches[1];
    if (second.phase == Touch::Phase::Began) {
        zoomStarted = true;
        // Starts from where the camera really stands, in case other code has moved it since the
        // last Update.
        distance = from;
        Jump(from);
    }
    // Two fingers whose second landing went unseen have no starting point and zoom nothing.
    if (!zoomStarted) return;
    const auto apart = [](Vector2 a, Vector2 b) { return std::hypot(a.x - b.x, a.y - b.y); };
    const float closer = apart(first.position - first.delta, second.position - second.delta) - apart(first.position, second.position);
    // Fingers that draw 100 pixels closer at a distance of 5 add 100 / 60 * 40 * 5 * 0.001, about
    // 0.33 m, at the default rate. The step grows with the distance.
    desiredDistance = Clamp(desiredDistance + closer * frameLength * zoomRate * std::abs(desiredDistance) * 0.001f, minDistance, maxDistance);
}

void ShowroomZoom::Update(SceneObject& camera) {
    Pinch(camera.transform.LocalPosition().x);
    const float seconds = Time::Delta();
    constexpr float notch = 0.1f;                                                                // of the zoom that a notch of the wheel stands for
    if (const float wheel = Input::MouseWheel().y * notch; wheel != 0 && !Ui::IsPointerOver()) { // else a list scrolls
        desiredDistance = Clamp(desiredDistance - wheel * frameLength * zoomRate * std::abs(desiredDistance), minDistance, maxDistance);
        // The wheel gets part of its way at once, ahead of the smoothing below.
        currentDistance += (desiredDistance - currentDistance) * Clamp01(seconds * zoomDampening);
    }
    // The smoothing time is a multiple of the frame: 5 / 60, about 0.083 s, at 60 frames a second
    // and the default dampening.
    currentDistance = Clamp(SmoothDamp(currentDistance, desiredDistance, velocity, seconds * zoomDampening, seconds), minDistance, maxDistance);
    constexpr float height = 1; // m
    camera.transform.SetLocalPosition({currentDistance, height, 0});
}

} // namespace zento
