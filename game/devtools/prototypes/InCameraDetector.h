#pragma once
#include "game/Game.h"

namespace engine {
class MeshView;
}

namespace zento {

// On an advertising board: counts how often it was looked at, well in the picture and for long enough. It is read from
// behind, along its forward axis, as texts in the world are.
class InCameraDetector : public Component {
public:
    Ref<Camera> mainCamera;
    Ref<MeshView> meshRenderer;
    float maxScreenTime = 2; // seconds that make an impression
    float currentScreenTime = 0;
    int impressionCount = 0;
    float distance = 0;       // m along z, from the board to the camera
    float sensitivity = 0.4f; // 0 to 1: how squarely it has to be faced
    Vector3 forwardVectorTowardsCamera;
    bool cameraLooking = false; // the board is in some camera's picture
    float dotProductResult = 0;

    void Describe(Fields& fields) override;
    void FirstFrame() override;
    void Frame() override;

private:
    void CheckIfCameraIsLooking();
    void StartLooking();
    void StartNotLooking();
    void Paint(const Colour& colour);
};

} // namespace zento
