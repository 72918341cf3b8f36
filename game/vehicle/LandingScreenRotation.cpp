/*
 * Turns, tilts and zooms the view of a showroom car. Frame takes drags or the gamepad through
 * FollowPointer, SetRotationBoundaries stores them as speeds, and Move spends those speeds as
 * rotation; LateFrame then adds the idle turning and updates the zoom. When a player's car is
 * completed, OnCarLoaded decides whether this pivot or the car itself turns, which sets
 * horizontalReference, inverseRotation and the zoom together. While justPauseRotation is set,
 * Frame eases towards a stored view instead and LateFrame does nothing.
 */
#include "game/vehicle/LandingScreenRotation.h"

#include "engine/app/Window.h"
#include "engine/input/Input.h"
#include "engine/math/Scalar.h"
#include "engine/time/Time.h"
#include "engine/ui/Ui.h"
#include "game/core/GameDataManager.h"
#include "game/core/GameManager.h"
#include "game/core/ui/PopupManager.h"
#include "game/core/ui/ScreensManager.h"
#include "game/garage/Garage_CarSelection.h"
#include "game/vehicle/CarMaker.h"
#include "game/vehicle/InputController.h"

#include <algorithm>

namespace zento {

static const RegisterComponent<LandingScreenRotation> landingScreenRotation("LandingScreenRotation");

namespace {

constexpr int longCar = 9; // this base car needs more room

ScreenName CurrentScreen() { return ScreensManager::instance ? ScreensManager::instance->currentScreen : ScreenName::None; }
bool IsGarage() { return CurrentScreen() == ScreenName::Garage_CarSelection; }
bool IsInEnvironment() { return GameDataManager::instance && GameDataManager::instance->tempGarageScene != 0; } // of a garage
bool IsShowroom() { return IsGarage() || CurrentScreen() == ScreenName::MainMenu || CurrentScreen() == ScreenName::LoanOrFreeCarOptionScreen; }
bool IsCovered() {
    return (ScreensManager::instance && ScreensManager::instance->isLoadingOpened) || (PopupManager::instance && PopupManager::instance->isActive());
}
CarMaker* ShownCar() { return GameDataManager::instance ? GameDataManager::instance->selectedCarMaker.get() : nullptr; }

Vector2 Pointer() { return Input::Touches().empty() ? Input::MousePosition() : Input::Touches().front().position; }

} // namespace

void LandingScreenRotation::Describe(Fields& fields) {
    Component::Describe(fields);
    // A clampMinZ given here lasts only until Move runs in the garage or on the main menu, where
    // it is set anew.
    fields("cameraReference", cameraReference)("horizontalReference", horizontalReference)("clampMinZ", clampMinZ)("clampMaxZ", clampMaxZ);
    fields("zoom", zoom);
}

void LandingScreenRotation::Created() {
    mainCam = object.GetInChildren<Camera>();
    // A scene that names neither reference tilts and turns this pivot itself.
    if (!cameraReference) cameraReference = &object;
    if (!horizontalReference) horizontalReference = &object;
}

// Jump sets the current and the desired distance, so the view starts there instead of gliding in
// from 0.
void LandingScreenRotation::FirstFrame() { zoom.Jump(zoom.distance); }
void LandingScreenRotation::Activated() { CarMaker::OnCarCompleted.Add(this, &LandingScreenRotation::OnCarLoaded); }
void LandingScreenRotation::Deactivated() { CarMaker::OnCarCompleted.Remove(this); }

// ---- what screens ask for ----

void LandingScreenRotation::OnCarLoaded(const std::string& name, SceneObject& car) {
    const bool isPlayer = std::equal(name.begin(), name.end(), "player", "player" + 6, [](char a, char b) { return std::tolower(uint8_t(a)) == b; });
    if (!isPlayer) return;
    // Stored first, because both setters below compare baseCarID with longCar to choose the
    // nearest distance.
    if (const CarMaker* maker = ShownCar(); maker && maker->carDetails) baseCarID = maker->carDetails->baseCarID;
    if (CurrentScreen() == ScreenName::LoginScreen) {
        SetRotationToPodium(car);
        SetCamRotationX(12);
    } else if (IsGarage() && IsInEnvironment()) {
        // This case has to come before the plain garage case, which would match it too.
        SetRotationToPodium(car);
        SetCamRotationX(0);
    } else if (IsGarage() || CurrentScreen() == ScreenName::MainMenu) {
        SetRotationToLocation();
        SetCamRotationX(0);
    }
}

void LandingScreenRotation::SetRotationToLocation() {
    // Jump leaves the limits alone. On screens that the test below excludes, the earlier limits
    // stay and the zoom's Update clamps to them.
    zoom.Jump(5);
    const bool isMenu = CurrentScreen() == ScreenName::MainMenu || CurrentScreen() == ScreenName::LoanOrFreeCarOptionScreen;
    if (isMenu || (IsGarage() && !IsInEnvironment())) {
        zoom.distance = 5;
        zoom.maxDistance = isMenu ? 6 : 5.5f;
        // The long car can move between 5 and 6 on a menu and between 5 and 5.5 in the garage;
        // other cars may come as near as 4.
        zoom.minDistance = baseCarID == longCar ? 5 : 4;
    }
    horizontalReference = &object;
    inverseRotation = 1;
    // A tilt speed left over from the last view would go on tilting this one. carRotationSpeed is
    // kept, so a spin carries over.
    carVerticalView = 0;
    CarMaker* maker = ShownCar();
    // On a podium the car itself was turned, so it goes back to zero before the pivot takes over.
    if (maker && maker->carGO) maker->carGO->transform.SetEuler({});
    if (maker) maker->SetUnderGlowIntensity();
}

void LandingScreenRotation::SetRotationToPodium(SceneObject& car) {
    // The search by tag runs only when no active podium is remembered; Frame tests podiumGO before
    // it uses it.
    if (!podiumGO || !podiumGO->IsActive()) podiumGO = World::FindByTag("Podium");
    zoom.Jump(IsGarage() ? 10 : 5);
    if (IsGarage() && IsInEnvironment()) {
        zoom.distance = 10;
        zoom.maxDistance = 12;
        zoom.minDistance = baseCarID == longCar ? 10 : 8;
    }
    // Turning the car looks like turning the camera the other way, so the sign flips to let a drag
    // move the picture in the same direction.
    inverseRotation = -1;
    horizontalReference = &car;
    // The pivot rests at this yaw while the car turns; EaseToView holds the camera at the same 270
    // in an environment.
    transform.SetEuler({0, 270, 0});
    carVerticalView = 0;
    if (CarMaker* maker = ShownCar()) maker->SetUnderGlowIntensity();
}

void LandingScreenRotation::SetCamRotationX(float degrees) {
    if (!mainCam) return;
    const Vector3 turn = mainCam->transform.LocalEuler();
    mainCam->transform.SetLocalEuler({degrees, turn.y, turn.z});
}

void LandingScreenRotation::SetCameraFOV(float fieldOfView, bool isAnimated, float seconds) {
    if (!mainCam) return;
    // A tween still running would go on writing its own values over the new one.
    fieldOfViewTween.Stop();
    if (!isAnimated) {
        mainCam->fieldOfView = fieldOfView;
        return;
    }
    fieldOfViewTween = TweenBetween(
        mainCam->fieldOfView, fieldOfView, seconds, [camera = mainCam.Get()](float now) { camera->fieldOfView = now; }, mainCam.Get());
}

void LandingScreenRotation::SetCoveredSides(float left, float right) {
    if (!mainCam) return;
    // That a car is from the side, with some air, as a share of the picture's height; garages that are bought have a longer lens.
    const float longest = IsInEnvironment() ? 1.28f : 0.98f;
    // A floor for the room: it keeps the divisor above zero when the sides cover everything, and
    // limits the scale to 1.28 / 0.5 = 2.56.
    constexpr float leastRoom = 0.5f;
    const Rect picture = mainCam->PixelRect();
    const float room = (1 - left - right) * picture.width / std::max(1.0f, picture.height);
    // The middle of the free strip lies (left - right) / 2 from the picture's middle, and the
    // shift is the negative of that.
    mainCam->shift = (right - left) / 2;
    // With 0.3 covered on the left of a 1920 by 1080 picture, room is 0.7 * 1920 / 1080 = 1.244.
    // In an environment the scale is 1.28 / 1.244, about 1.03; elsewhere 0.98 / 1.244 is below 1
    // and is raised to 1.
    mainCam->viewScale = left + right > 0 ? std::max(1.0f, longest / std::max(room, leastRoom)) : 1;
}

void LandingScreenRotation::ToggleCarOrGarageRotation(bool isPaused) { stopRotation = isPaused; }

void LandingScreenRotation::ToggleCarOrGarageRotation(bool isPaused, std::array<float, 4> yawRateFieldOfViewDistance, bool isAnimated) {
    justPauseRotation = isPaused;
    stopRotationPos = yawRateFieldOfViewDistance;
    // EaseToView has moved the field of view during the pause, so the end of the pause brings it
    // back.
    if (!isPaused) SetCameraFOV(IsInEnvironment() ? 25 : 60, isAnimated, 0.5f);
}

void LandingScreenRotation::RotateBaseCar(float sign, SceneObject& turned) {
    inverseRotation = sign;
    horizontalReference = &turned;
}

void LandingScreenRotation::AdjustPostProcessVol(int graphicsQuality) {
    const GameManager* game = GameManager::instance;
    if (!mainCam || !game) return;
    // Only a low-end device follows the chosen quality; the clamp keeps the index within 0 to 2.
    const int level = game->lowEndDevice ? std::clamp(graphicsQuality, 0, 2) : 2;
    mainCam->bloom = Clamp01(GameManager::mkGlow_Weight[size_t(level)]);
}

// Euler angles may come as 0 to 360, so 352 is first read as -8. Without that step a slight
// downward tilt would be clamped to the maximum.
float LandingScreenRotation::ClampAngle(float angle, float minimum, float maximum) { return Clamp(angle > 180 ? angle - 360 : angle, minimum, maximum); }

// ---- each frame ----

void LandingScreenRotation::Frame() {
    // The speeds are kept here, so an interrupted spin goes on afterwards.
    if (stopRotation || IsCovered()) return;
    if (justPauseRotation) {
        EaseToView();
    } else {
        const std::vector<Touch>& touches = Input::Touches();
        // FollowPointer then misses the Began phase and does not set mousePress, so a drag that
        // starts on a control turns nothing.
        if (!touches.empty() && touches.front().phase == Touch::Phase::Began && Ui::IsPointerOver(touches.front().id)) return;
        if (TakesInput()) FollowPointer();
        // Runs without input as well, so that leftover speed wears off.
        Move();
    }
    if (podiumGO && horizontalReference) podiumGO->transform.SetEuler({0, horizontalReference->transform.Euler().y, 0}); // a tilt would throw the car off
}

void LandingScreenRotation::EaseToView() {
    if (!horizontalReference || !cameraReference || !mainCam) return;
    const auto [yaw, rate, fieldOfView, distance] = stopRotationPos;
    // Each frame closes this share of the gap: at 60 frames a second 1/60, which adds up to about
    // 63% after a second.
    const float share = Clamp01(Time::Delta());
    const float turned = LerpAngle(horizontalReference->transform.Euler().y, yaw, Time::Delta() * rate);
    if (IsInEnvironment()) horizontalReference->transform.SetEuler({0, turned, 0});
    // In an environment horizontalReference takes the eased yaw and the camera holds still;
    // elsewhere cameraReference takes it.
    cameraReference->transform.SetEuler({0, IsInEnvironment() ? 270 : turned, 0});
    mainCam->fieldOfView += (fieldOfView - mainCam->fieldOfView) * share;
    const Vector3 place = mainCam->transform.LocalPosition();
    camTrans_x = place.x + (distance - place.x) * share;
    camTrans_y = place.y;
    mainCam->transform.SetLocalPosition({camTrans_x, camTrans_y, 0});
}

bool LandingScreenRotation::TakesInput() const {
    if (!IsGarage()) return IsShowroom();
    // IsGarage has returned true, which it cannot do without a ScreensManager, so instance needs
    // no test.
    const auto* garage = ScreensManager::instance->GetScreen<Garage_CarSelection>(ScreenName::Garage_CarSelection);
    return garage && garage->canTakeInput();
}

void LandingScreenRotation::FollowPointer() {
    const InputController* controller = InputController::instance;
    if (controller && controller->isGamepadConnected) return SetRotationBoundaries(controller->rotationVector.x * 3, controller->rotationVector.y);

    const std::vector<Touch>& touches = Input::Touches();
    if (touches.size() > 1) {
        // A second finger ends the drag and leaves the gesture to the zoom. The finger that stays
        // cannot resume it, since only a Began phase sets mousePress.
        mousePress = false;
        return;
    }
    const Vector2 pointer = Pointer(), screen{float(std::max(1, Window::Width())), float(std::max(1, Window::Height()))};
    if (!touches.empty() && touches.front().phase == Touch::Phase::Began) {
        const float x = pointer.x / screen.x, y = pointer.y / screen.y;
        // Drags must start away from the edges: on a 1920 by 1080 window, x between 220.8 and 1824
        // and y between 162 and 918.
        if (x > 0.115f && x < 0.95f && y > 0.15f && y < 0.85f) {
            mouseDownTime = Time::Now();
            mousePress = true;
            previousTouchPosition = pointer;
            minimumRotationSpeed = 0;
        }
    }
    const bool isReleased = touches.empty() || touches.front().phase == Touch::Phase::Ended || touches.front().phase == Touch::Phase::Cancelled;
    if (mousePress && isReleased) {
        constexpr double longPress = 0.5; // s
        mousePress = false;
        // Only a press longer than this makes TurnWhenIdle wait; a tap leaves the earlier time in
        // place.
        if (Time::Now() - mouseDownTime > longPress) checkForUserInput = Time::Now();
    }
    if (!mousePress) return;
    const Vector2 moved = pointer - previousTouchPosition;
    previousTouchPosition = pointer;
    // Sideways movement is scaled to the window, so 10 pixels on a width of 960 count as 20.
    // Vertical movement stays in pixels.
    SetRotationBoundaries(moved.x * masterResolution / screen.x, -moved.y);
}

void LandingScreenRotation::SetRotationBoundaries(float rotation, float vertical) {
    if (rotation != 0) { // a finger that rests before it leaves has no direction of its own
        // The idle speed's sign belongs to the old direction, so a reversal starts it again from
        // rest.
        if (isClockWiseRotated != (rotation > 0)) minimumRotationSpeed = 0;
        isClockWiseRotated = rotation > 0;
        isAntiClockWiseRotated = !isClockWiseRotated;
    }
    // Movement adds to the speed already there: strokes one way build up to the limit, and a
    // stroke the other way brakes.
    carRotationSpeed = Clamp(carRotationSpeed + rotation, -270.0f, 270.0f);
    carVerticalView = Clamp(carVerticalView + vertical, -30.0f, 30.0f);
}

void LandingScreenRotation::Move() {
    const float seconds = Time::Delta();
    if (carVerticalView != 0 && cameraReference) {
        cameraReference->transform.Rotate({0, 0, carVerticalView * seconds});
        carVerticalView = MoveTowards(carVerticalView, 0, carVerticalViewSlowdown * seconds);
    }
    if (carRotationSpeed != 0 && horizontalReference) {
        // At the limit of 270 this turns 270 * 0.3 = 81 degrees a second. Losing 250 a second,
        // such a spin ends after about 1.1 s.
        horizontalReference->transform.Rotate(Vector3::Up(), inverseRotation * carRotationSpeed * seconds * smoothMultiplier);
        carRotationSpeed = MoveTowards(carRotationSpeed, 0, carRotationSlowdown * seconds);
    }
    if (IsGarage() || CurrentScreen() == ScreenName::MainMenu) clampMinZ = IsGarage() && IsInEnvironment() ? 0 : -8;
    const Vector3 turn = transform.Euler();
    // Rotate has no limits of its own, so the tilt is brought back into range after each move.
    transform.SetEuler({0, turn.y, ClampAngle(turn.z, clampMinZ, clampMaxZ)});
}

void LandingScreenRotation::LateFrame() {
    if (!IsShowroom() || justPauseRotation || IsCovered()) return;
    TurnWhenIdle();
    if (mainCam) zoom.Update(mainCam->object);
}

void LandingScreenRotation::TurnWhenIdle() {
    if (!horizontalReference || (CurrentScreen() == ScreenName::MainMenu && Input::Touches().size() > 1)) {
        // Stamped a second back, so that one of the two seconds of pause is still to come when the
        // pinch ends.
        checkForUserInput = Time::Now() - 1;
        return;
    }
    constexpr double pause = 2; // s after a drag
    // 0 means that no long drag has ended yet; without that test the pause would also apply during
    // the clock's first two seconds.
    if (mousePress || (checkForUserInput != 0 && Time::Now() < checkForUserInput + pause)) return;
    const float step = Time::Delta();
    constexpr float fastest = 10; // degrees a second
    if (isClockWiseRotated) {
        // The speed grows by one degree a second every second, so it takes about ten seconds to
        // reach the fastest.
        if (minimumRotationSpeed >= 0 && minimumRotationSpeed <= fastest) minimumRotationSpeed += step;
    } else if (isAntiClockWiseRotated) {
        if (minimumRotationSpeed > -fastest && minimumRotationSpeed <= 1) minimumRotationSpeed -= step;
    } else if (minimumRotationSpeed < fastest) {
        // Neither flag is set until the first sideways input, so the turning starts in the
        // positive direction.
        minimumRotationSpeed += step;
    }
    horizontalReference->transform.Rotate(Vector3::Up(), inverseRotation * minimumRotationSpeed * step);
}

} // namespace zento
