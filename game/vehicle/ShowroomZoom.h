#pragma once
#include "game/Game.h"

namespace zento {

// The distance of a showroom camera, which follows two fingers and the mouse wheel.
struct ShowroomZoom {
    float zoomRate = 40;
    float distance = 5, maxDistance = 6, minDistance = 4; // m
    float currentDistance = 0, desiredDistance = 0;
    float zoomDampening = 5;

    void Describe(Fields& fields);
    void Jump(float metres) { currentDistance = desiredDistance = metres; }
    void Update(SceneObject& camera); // which stands that far from its parent, along x

private:
    void Pinch(float from);
    float velocity = 0;
    bool zoomStarted = false;
};

} // namespace zento
