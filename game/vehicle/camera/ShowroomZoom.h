#pragma once
#include "game/Game.h"

namespace zento {

// Changes the distance between a showroom camera and the car when the player pinches with two fingers or turns the mouse wheel.
struct ShowroomZoom {
    float zoomRate = 40;
    float distance = 5, maxDistance = 6, minDistance = 4; // m; `distance` is where the camera starts
    float currentDistance = 0, desiredDistance = 0;       // m; the current distance follows the desired one
    float zoomDampening = 5;

    void Describe(Fields& fields);
    void JumpTo(float metres) { currentDistance = desiredDistance = metres; }
    void Update(SceneObject& camera); // call this in each frame; the camera moves along its parent's x axis

private:
    void ReadPinch(float cameraDistance);
    float velocity = 0;
    bool zoomStarted = false; // true while the player pinches
};

} // namespace zento
