#pragma once
#include "game/Game.h"

namespace engine {
class MeshView;
}

namespace zento {

// Counts how often the player has looked at an advertising board. A look counts if the board stays well inside the screen for long
// enough, and the camera is in front of it. The forward axis of the board points away from the reader.
class InCameraDetector : public Component {
public:
    Ref<Camera> mainCamera;
    Ref<MeshView> meshRenderer;
    float maxScreenTime = 2;            // seconds that a look must last to count
    float currentScreenTime = 0;        // seconds that the current look has lasted
    int impressionCount = 0;            // number of looks that counted
    float distance = 0;                 // metres from the board to the camera, along the world's z axis only
    float sensitivity = 0.4f;           // 0 to 1; with a higher value, the camera must be more directly in front of the board
    Vector3 forwardVectorTowardsCamera; // direction from the board to the camera
    bool cameraLooking = false;         // true if any camera sees the board
    float dotProductResult = 0;         // -1 if the camera is directly in front of the board, 0 if it is beside the board

    void Describe(Fields& fields) override;
    void FirstFrame() override;
    void Frame() override;

private:
    void CheckIfCameraIsLooking();
    void StartLooking();    // called in each frame of a look
    void StartNotLooking(); // ends the look
    void SetBoardColour(const Colour& colour);
};

} // namespace zento
