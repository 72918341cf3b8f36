#pragma once
#include "engine/math/Quaternion.h"
#include "engine/render/Camera.h"
#include "game/Game.h"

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
};

} // namespace zento
