/*
 * Runs three separate camera components. The first measures its distance to a target once and then
 * lets a ShowroomZoom place the camera in each frame in which the main menu is the current screen.
 * The second divides the window's width by its height once. The third turns itself by dragging in
 * LateFrame and then places itself relative to its target, so the view orbits the target.
 */
#include "engine/app/Window.h"
#include "engine/input/Input.h"
#include "engine/math/Scalar.h"
#include "engine/time/Time.h"
#include "game/core/ui/ScreensManager.h"
#include "game/vehicle/camera/PlayerCameraControl.h"
#include "game/vehicle/camera/ShowroomZoom.h"

#include <algorithm>

// Cameras that only demo scenes use.
namespace zento {

// Zooms in and out while the main menu is open.
class CameraZoom : public Component {
public:
    Ref<SceneObject> target; // the initial distance is measured from here
    Ref<Camera> mainCam;

    void Describe(Fields& fields) override {
        Component::Describe(fields);
        fields("target", target)("zoom", zoom);
    }
    void FirstFrame() override {
        mainCam = object.GetInChildren<Camera>();
        if (!mainCam || !target) return;
        zoom.distance = Distance(mainCam->transform.Position(), target->transform.Position());
        // Sets the current and the desired distance together. If both stayed at 0, the first
        // Update would clamp the camera to minDistance. A measured distance outside the limits is
        // clamped there too: with the default maximum, 7 m becomes 6 m.
        zoom.JumpTo(zoom.distance);
    }
    void Frame() override {
        const ScreensManager* screens = ScreensManager::instance;
        if (mainCam && screens && screens->currentScreen == ScreenName::MainMenu) zoom.Update(mainCam->object);
    }

private:
    ShowroomZoom zoom;
};
static const RegisterComponent<CameraZoom> cameraZoom("CameraZoom");

// Stores the aspect ratio of the screen, which the scene can display.
class CameraZoomNew : public Component {
public:
    float screenRatio = 0; // width divided by height
    void Describe(Fields& fields) override {
        Component::Describe(fields);
        fields("screenRatio", screenRatio);
    }
    // The lower bound of 1 prevents a division by zero when the window has no height. A window of
    // 1920 by 1080 gives about 1.78.
    void FirstFrame() override { screenRatio = float(Window::Width()) / float(std::max(1, Window::Height())); }
};
static const RegisterComponent<CameraZoomNew> cameraZoomNew("CameraZoomNew");

static const RegisterComponent<PlayerCameraControl> playerCameraControl("PlayerCameraControl");

void PlayerCameraControl::Created() {
    if (!instance) instance = this;
}

void PlayerCameraControl::AssignTargetPlayerCamera(SceneObject& player) {
    targetPlayer = player.Find("CameraTarget");
    if (targetPlayer) transform.SetPosition(targetPlayer->transform.Position());
}

void PlayerCameraControl::LateFrame() {
    if (!targetPlayer) return;
    TurnByDragging();
    const Vector3 targetOffset = targetPlayer->transform.LocalPosition();
    // ToWorldPoint starts from this transform's own position and rotation, so the camera must
    // first stand at the target. Otherwise the offset would be added to the previous frame's
    // position and the camera would drift away.
    transform.SetPosition(targetPlayer->transform.Position());
    transform.SetPosition(transform.ToWorldPoint({targetOffset.x, targetOffset.y + offset.y, targetOffset.z + offset.z}));
}

void PlayerCameraControl::TurnByDragging() {
    const std::vector<Touch>& touches = Input::Touches();
    if (touches.empty()) return;
    const Vector2 pointer = touches.front().position;
    // When a touch begins, prevMousePos still belongs to an earlier touch, so turning now would
    // make the view jump. The new position is only stored.
    const bool isDragging = touches.size() == 1 && touches.front().phase != Touch::Phase::Began;
    if (isDragging) {
        const Vector2 turn = (pointer - prevMousePos) * (Time::Delta() * sensitivity); // degrees
        const Vector3 euler = transform.LocalEuler();
        // Angles just below zero can be reported as 350 instead of -10. Unconverted, 350 would be
        // clamped to 30 and tip the view to its upper limit instead of 0.
        const float pitch = euler.x > 180 ? euler.x - 360 : euler.x;
        transform.SetLocalEuler({Clamp(pitch + turn.y, 0.0f, 30.0f), euler.y + turn.x, euler.z});
    }
    prevMousePos = pointer;
}

} // namespace zento
