#pragma once
#include "engine/math/Quaternion.h"
#include "engine/render/Camera.h"
#include "engine/time/Tween.h"
#include "game/vehicle/ShowroomZoom.h"

#include <array>

namespace zento {

// The camera pivot of the showroom: the player turns the car or the view, tilts and zooms; left alone it turns slowly.
class LandingScreenRotation : public Component {
public:
    Ref<SceneObject> cameraReference;     // tilts
    Ref<SceneObject> horizontalReference; // turns: the pivot, or the car on a podium
    Ref<Camera> mainCam;
    float camTrans_x = 0, camTrans_y = 0;
    bool stopRotation = false, justPauseRotation = false;

    void SetRotationToLocation();
    void SetRotationToPodium(SceneObject& car);
    void SetCamRotationX(float degrees);
    void SetCameraFOV(float fieldOfView, bool isAnimated, float seconds);
    void ToggleCarOrGarageRotation(bool isPaused);
    // Eases to a yaw (at a rate), a field of view and a distance.
    void ToggleCarOrGarageRotation(bool isPaused, std::array<float, 4> yawRateFieldOfViewDistance, bool isAnimated);
    void SetCoveredSides(float left, float right); // what covers the picture's sides, as shares of its width
    void RotateBaseCar(float sign, SceneObject& turned);
    void AdjustPostProcessVol(int graphicsQuality);
    static float ClampAngle(float angle, float minimum, float maximum);

    void Describe(Fields& fields) override;
    void Created() override;
    void FirstFrame() override;
    void Activated() override;
    void Frame() override;
    void LateFrame() override;
    void Deactivated() override;

private:
    void OnCarLoaded(const std::string& name, SceneObject& car);
    void EaseToView();
    bool TakesInput() const;
    void FollowPointer();
    void SetRotationBoundaries(float rotation, float vertical);
    void Move();
    void TurnWhenIdle();

    Ref<SceneObject> podiumGO;
    int baseCarID = 0;

    bool mousePress = false;
    Vector2 previousTouchPosition; // pixels
    double mouseDownTime = 0;
    double checkForUserInput = 0;                   // when the last long drag ended
    static constexpr float masterResolution = 1920; // pixels of width that drags are measured in

    float carRotationSpeed = 0, carRotationSlowdown = 250; // degrees a second before smoothing, and its loss a second
    float carVerticalView = 0, carVerticalViewSlowdown = 10;
    float smoothMultiplier = 0.3f;
    float minimumRotationSpeed = 0; // of the idle turning, degrees a second
    bool isClockWiseRotated = false, isAntiClockWiseRotated = false;
    float inverseRotation = 1;            // -1: the car turns, not the view
    float clampMinZ = -8, clampMaxZ = 15; // degrees of tilt

    ShowroomZoom zoom;
    std::array<float, 4> stopRotationPos{};
    Tween fieldOfViewTween;
};

} // namespace zento
