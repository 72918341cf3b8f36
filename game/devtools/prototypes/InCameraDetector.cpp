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
    if (!mainCamera || !meshRenderer) return LogError(object.Path(), ": an InCameraDetector needs a MeshView beside it, and a camera");
    cameraLooking = meshRenderer->IsVisible();
    meshRenderer->visibilityChanged.Add(this, [this](bool isVisible) {
        cameraLooking = isVisible;
        if (!isVisible) StartNotLooking(); // a cut to another view ends the look too
    });
}

void InCameraDetector::Frame() {
    if (!cameraLooking || !mainCamera) return;
    const Vector3 place = mainCamera->WorldToViewport(transform.Position());
    const auto isWellInside = [](float share) { return share > 0.1f && share < 0.9f; };
    if (isWellInside(place.x) && isWellInside(place.y) && place.z > 0) CheckIfCameraIsLooking();
    else StartNotLooking();
}

void InCameraDetector::CheckIfCameraIsLooking() {
    constexpr float farthestBehind = -25; // m
    const Vector3 way = mainCamera->transform.Position() - transform.Position();
    distance = way.z;
    if (distance <= farthestBehind) return StartNotLooking();
    forwardVectorTowardsCamera = way.Normalized();
    dotProductResult = Dot(forwardVectorTowardsCamera, transform.Forward());
    if (dotProductResult < -sensitivity) StartLooking();
    else StartNotLooking();
}

void InCameraDetector::StartLooking() {
    currentScreenTime += Time::Delta();
    if (currentScreenTime < maxScreenTime) return;
    currentScreenTime = 0;
    ++impressionCount;
    Paint({0, 1, 0, 1});
}

void InCameraDetector::StartNotLooking() {
    currentScreenTime = 0;
    Paint({1, 0, 0, 1});
}

void InCameraDetector::Paint(const Colour& colour) { meshRenderer->OwnMaterial().SetColour("_BaseColor", colour); }

} // namespace zento
