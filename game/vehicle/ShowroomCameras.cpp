/*
 * Components for cameras in particular scenes. CameraZoom takes its starting distance from where
 * the camera was placed and leaves the rest to ShowroomZoom while the main menu shows.
 * PlayerCameraControl turns by a one-finger drag and then places itself around its target, late in
 * the frame; without a target it does nothing.
 */
#include "engine/app/Window.h"
#include "engine/input/Input.h"
#include "engine/math/Scalar.h"
#include "engine/time/Time.h"
#include "game/core/ui/ScreensManager.h"
#include "game/vehicle/PlayerCameraControl.h"
#include "game/vehicle/ShowroomZoom.h"

#include <algorithm>

// Cameras for single scenes.
namespace zento {

// Zooms on the main menu.
class CameraZoom : public Component {
public:
    Ref<SceneObject> target; // looked at
    Ref<Camera> mainCam;

    void Describe(Fields& fields) override {
        Component::Describe(fields);
        fields("target", target)("zoom", zoom);
    }
    void FirstFrame() override {
        mainCam = object.GetInChildren<Camera>();
        if (!mainCam || !target) return;
        // The placed camera overrides the distance from the described fields; Update still clamps
        // it to the limits.
        zoom.distance = Distance(mainCam->transform.Position(), target->transform.Position());
        zoom.Jump(zoom.distance);
    }
    void Frame() override {
        const ScreensManager* screens = ScreensManager::instance;
        if (mainCam && screens && screens->currentScreen == ScreenName::MainMenu) zoom.Update(mainCam->object);
    }

private:
    ShowroomZoom zoom;
};
static const RegisterComponent<CameraZoom> cameraZoom("CameraZoom");

// Knows the screen's shape.
class CameraZoomNew : public Component {
public:
    float screenRatio = 0; // width over height
    void Describe(Fields& fields) override {
        Component::Describe(fields);
        fields("screenRatio", screenRatio);
    }
    void FirstFrame() override { screenRatio = float(Window::Width()) / float(std::max(1, Window::Height())); }
};
static const RegisterComponent<CameraZoomNew> cameraZoomNew("CameraZoomNew");

static const RegisterComponent<PlayerCameraControl> playerCameraControl("PlayerCameraControl");

void PlayerCameraControl::Created() {
    // The first one created stays the instance; later ones leave it alone.
    if (!instance) instance = this;
}

void PlayerCameraControl::AssignTargetPlayerCamera(SceneObject& player) {
    // A player without that child empties targetPlayer, and LateFrame stops following.
    targetPlayer = player.Find("CameraTarget");
    if (targetPlayer) transform.SetPosition(targetPlayer->transform.Position());
}

void PlayerCameraControl::LateFrame() {
    if (!targetPlayer) return;
    const std::vector<Touch>& touches = Input::Touches();
    if (!touches.empty()) {
        const Vector2 pointer = touches.front().position;
        if (touches.size() == 1 && touches.front().phase != Touch::Phase::Began) { // two fingers pinch
            const Vector2 moved = (pointer - prevMousePos) * (Time::Delta() * sensitivity);
            const Vector3 turn = transform.LocalEuler();
            // Reads 350 as -10, so that the clamp below gives 0 and not 30.
            const float pitch = turn.x > 180 ? turn.x - 360 : turn.x;
            transform.SetLocalEuler({Clamp(pitch + moved.y, 0.0f, 30.0f), turn.y + moved.x, turn.z});
        }
        // Also stored for a Began touch and during a pinch, so the next drag measures from a fresh
        // point and does not leap.
        prevMousePos = pointer;
    }
    const Vector3 place = targetPlayer->transform.LocalPosition();
    // ToWorldPoint works from this object's own pose, so it must stand on the target first. The
    // offset then follows the camera's turn, which makes it orbit.
    transform.SetPosition(targetPlayer->transform.Position());
    transform.SetPosition(transform.ToWorldPoint({place.x, place.y + offset.y, place.z + offset.z}));
}

} // namespace zento
