#pragma once
#include "engine/math/Quaternion.h"
#include "engine/render/Camera.h"
#include "engine/time/Tween.h"
#include "game/vehicle/camera/ShowroomZoom.h"

#include <array>

namespace zento {

// Turns, tilts and zooms the camera that shows the player's car in the main menu and the garage. In the special garages that players can
// buy, the car stands on a podium and turns instead of the camera. While the player does nothing, the view keeps turning slowly.
class LandingScreenRotation : public Component {
public:
    Ref<SceneObject> cameraReference;     // the object that tilts
    Ref<SceneObject> horizontalReference; // the object that turns: this one, or the car on the podium
    Ref<Camera> mainCam;
    float camTrans_x = 0, camTrans_y = 0; // position of mainCam while it moves to a fixed view
    bool stopRotation = false;            // true: the player can't turn the car
    bool justPauseRotation = false;       // true: the camera moves to the fixed view in stopRotationPos

    void SetRotationToLocation();               // the camera turns around the car
    void SetRotationToPodium(SceneObject& car); // the car turns on its podium
    void SetCamRotationX(float degrees);
    void SetCameraFOV(float fieldOfView, bool isAnimated, float seconds);
    void ToggleCarOrGarageRotation(bool isPaused); // sets stopRotation
    // If `isPaused` is true, the camera moves to a fixed view: yaw in degrees, turning rate, field of view in degrees and distance in m.
    // If it is false, the player can turn the car again, and the field of view is reset.
    void ToggleCarOrGarageRotation(bool isPaused, std::array<float, 4> yawRateFieldOfViewDistance, bool isAnimated);
    // Moves the car into the part of the screen that stays free when panels cover these fractions of its width on the left and right.
    void SetCoveredSides(float left, float right);
    void RotateBaseCar(float sign, SceneObject& turned);                // lets drags turn this object; -1 reverses the direction
    void AdjustPostProcessVol(int graphicsQuality);                     // sets the strength of the camera's glow
    static float ClampAngle(float angle, float minimum, float maximum); // angles over 180 degrees count as negative

    void Describe(Fields& fields) override;
    void Created() override;
    void FirstFrame() override;
    void Activated() override;
    void Frame() override;
    void LateFrame() override;
    void Deactivated() override;

private:
    void OnCarLoaded(const std::string& name, SceneObject& car);
    void MoveToFixedView();
    bool AcceptsInput() const;
    void ReadDrag();
    void StartOrEndDrag(Vector2 pointer, Vector2 screenSize);
    void SetRotationBoundaries(float rotation, float vertical); // adds a drag to the turning and tilting speed
    void TurnAndTilt();
    void TurnWhenIdle();

    Ref<SceneObject> podiumGO;
    int baseCarID = 0;

    bool mousePress = false;       // true while the player drags
    Vector2 previousTouchPosition; // pixels
    double mouseDownTime = 0;
    double checkForUserInput = 0;                   // game time of the last long drag or pinch; the car doesn't turn by itself just after it
    static constexpr float masterResolution = 1920; // drags are converted to pixels on a screen of this width

    float carRotationSpeed = 0;         // turning speed; smoothMultiplier converts it to degrees per second
    float carRotationSlowdown = 250;    // decrease of carRotationSpeed per second
    float carVerticalView = 0;          // tilting speed in degrees per second
    float carVerticalViewSlowdown = 10; // decrease of carVerticalView per second
    float smoothMultiplier = 0.3f;
    float minimumRotationSpeed = 0;                                  // turning speed without input, in degrees per second
    bool isClockWiseRotated = false, isAntiClockWiseRotated = false; // direction of the last drag
    float inverseRotation = 1;                                       // 1: the camera turns; -1: the car turns
    float clampMinZ = -8, clampMaxZ = 15;                            // minimum and maximum tilt in degrees

    ShowroomZoom zoom;
    std::array<float, 4> stopRotationPos{}; // the fixed view; see ToggleCarOrGarageRotation
    Tween fieldOfViewTween;
};

} // namespace zento
