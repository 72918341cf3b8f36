/*
 * Measures how long the main camera keeps a board in view and counts an impression after each full
 * period of maxScreenTime. In each frame the board must be visible, away from the screen's edges,
 * near enough and seen from the right side. Failing one of these tests sets the time back to zero,
 * so only unbroken viewing counts.
 */
#include "game/devtools/prototypes/InCameraDetector.h"

#include "engine/render/Camera.h"
#include "engine/render/MeshView.h"
#include "engine/time/Time.h"

namespace zento {

static const RegisterComponent<InCameraDetector> inCameraDetector("InCameraDetector");

void InCameraDetector::Describe(Fields& fields) {
    Component::Describe(fields);
    fields("maxScreenTime", maxScreenTime)("currentScreenTime", currentScreenTime)("impressionCount", impressionCount)("distance", distance);
    fields("sensitivity", sensitivity)("cameraLooking", cameraLooking)("dotProductResult", dotProductResult);
}

void InCameraDetector::FirstFrame() {
    mainCamera = Camera::Main();
    meshRenderer = object.Get<MeshView>();
    if (!mainCamera || !meshRenderer) {
        LogError(object.Path(), ": an InCameraDetector needs a MeshView beside it, and a camera");
        return;
    }
    cameraLooking = meshRenderer->IsVisible();
    meshRenderer->visibilityChanged.Add(this, [this](bool isVisible) {
        cameraLooking = isVisible;
        // Frame returns early while the board is invisible, so the time has to be reset here.
        if (!isVisible) StartNotLooking();
    });
}

void InCameraDetector::Frame() {
    if (!cameraLooking || !mainCamera) return;
    const Vector3 viewportPoint = mainCamera->WorldToViewport(transform.Position()); // x and y: 0 to 1 across the screen; z: depth
    const auto isAwayFromEdges = [](float coordinate) { return coordinate > 0.1f && coordinate < 0.9f; };
    const bool isWellInView = isAwayFromEdges(viewportPoint.x) && isAwayFromEdges(viewportPoint.y) && viewportPoint.z > 0;
    if (isWellInView) CheckIfCameraIsLooking();
    else StartNotLooking();
}

void InCameraDetector::CheckIfCameraIsLooking() {
    constexpr float maxDistance = 25; // metres; only limits cameras on the negative z side of the board
    const Vector3 toCamera = mainCamera->transform.Position() - transform.Position();
    distance = toCamera.z;
    // With z offsets of -30 and 30, only the first is rejected.
    if (distance <= -maxDistance) {
        StartNotLooking();
        return;
    }
    forwardVectorTowardsCamera = toCamera.Normalized();
    dotProductResult = Dot(forwardVectorTowardsCamera, transform.Forward());
    // The camera must be on the side that Forward points away from. With a sensitivity of 0.5, the
    // direction to the camera must be more than 120 degrees from Forward.
    if (dotProductResult < -sensitivity) StartLooking();
    else StartNotLooking();
}

void InCameraDetector::StartLooking() {
    currentScreenTime += Time::Delta();
    if (currentScreenTime < maxScreenTime) return;
    // Starts the next period, so a camera that keeps looking is counted again. The board stays
    // green until a test fails.
    currentScreenTime = 0;
    ++impressionCount;
    SetBoardColour({0, 1, 0, 1}); // green
}

void InCameraDetector::StartNotLooking() {
    currentScreenTime = 0;
    SetBoardColour({1, 0, 0, 1}); // red
}

void InCameraDetector::SetBoardColour(const Colour& colour) { meshRenderer->OwnMaterial().SetColour("_BaseColor", colour); }

} // namespace zento
