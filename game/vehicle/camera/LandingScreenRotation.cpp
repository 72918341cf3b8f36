/*
 * Turns, tilts and zooms the view of the player's car in the menus and the garage. When a car is
 * completed, OnCarLoaded picks one of two set-ups: either this object turns around the car, or the
 * car turns on its podium in front of a fixed camera. Both store their choice in
 * horizontalReference and inverseRotation, so the code that turns the view works for either. Frame
 * adds drags to a speed and lets it run out, then LateFrame adds the slow idle turn and the zoom.
 * While justPauseRotation is set, Frame moves to a fixed view instead and LateFrame does nothing.
 */
#include "game/vehicle/camera/LandingScreenRotation.h"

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
#include "game/vehicle/appearance/CarMaker.h"
#include "game/vehicle/controls/InputController.h"

#include <algorithm>

namespace zento {

static const RegisterComponent<LandingScreenRotation> landingScreenRotation("LandingScreenRotation");

namespace {

constexpr int longCarId = 9; // this car is so long that the camera must stay further away

// Without a ScreensManager this returns None, so the screen checks below are simply false during
// start-up.
ScreenName CurrentScreen() { return ScreensManager::instance ? ScreensManager::instance->currentScreen : ScreenName::None; }
bool IsGarageScreen() { return CurrentScreen() == ScreenName::Garage_CarSelection; }
bool IsMenuScreen() { return CurrentScreen() == ScreenName::MainMenu || CurrentScreen() == ScreenName::LoanOrFreeCarOptionScreen; }
// Special garages, which players can buy, have a podium for the car. 0 is the standard garage.
bool IsInSpecialGarage() { return GameDataManager::instance && GameDataManager::instance->tempGarageScene != 0; }
bool IsViewCovered() {
    const bool isLoading = ScreensManager::instance && ScreensManager::instance->isLoadingOpened;
    const bool hasPopup = PopupManager::instance && PopupManager::instance->isActive();
    return isLoading || hasPopup;
}
// Can be null, so callers have to check the result.
CarMaker* SelectedCarMaker() { return GameDataManager::instance ? GameDataManager::instance->selectedCarMaker.get() : nullptr; }

Vector2 PointerPosition() { return Input::Touches().empty() ? Input::MousePosition() : Input::Touches().front().position; }

} // namespace

void LandingScreenRotation::Describe(Fields& fields) {
    Component::Describe(fields);
    fields("cameraReference", cameraReference)("horizontalReference", horizontalReference)("clampMinZ", clampMinZ)("clampMaxZ", clampMaxZ);
    fields("zoom", zoom);
}

void LandingScreenRotation::Created() {
    mainCam = object.GetInChildren<Camera>();
    // Both references fall back to this object if the scene leaves them empty.
    if (!cameraReference) cameraReference = &object;
    if (!horizontalReference) horizontalReference = &object;
}

void LandingScreenRotation::FirstFrame() { zoom.JumpTo(zoom.distance); }
// The subscription lasts from Activated to Deactivated and is removed by `this`, so the two calls
// must stay paired.
void LandingScreenRotation::Activated() { CarMaker::OnCarCompleted.Add(this, &LandingScreenRotation::OnCarLoaded); }
void LandingScreenRotation::Deactivated() { CarMaker::OnCarCompleted.Remove(this); }

// ---- set-up of the view ----

static bool IsPlayerName(const std::string& name) {
    const std::string player = "player";
    // The cast is needed because std::tolower is undefined for negative char values.
    const auto isSameLetter = [](char letter, char lowerCaseLetter) { return std::tolower(uint8_t(letter)) == lowerCaseLetter; };
    // The form with both end iterators also compares the lengths, so "Player" matches but
    // "player2" and "play" don't.
    return std::equal(name.begin(), name.end(), player.begin(), player.end(), isSameLetter);
}

void LandingScreenRotation::OnCarLoaded(const std::string& name, SceneObject& car) {
    if (!IsPlayerName(name)) return;
    // Must come before the set-ups below, which choose the closest zoom from baseCarID. Without
    // carDetails the previous ID stays.
    if (const CarMaker* maker = SelectedCarMaker(); maker && maker->carDetails) baseCarID = maker->carDetails->baseCarID;
    if (CurrentScreen() == ScreenName::LoginScreen) {
        SetRotationToPodium(car);
        SetCamRotationX(12);
    } else if (IsGarageScreen() && IsInSpecialGarage()) {
        SetRotationToPodium(car);
        SetCamRotationX(0);
    } else if (IsGarageScreen() || CurrentScreen() == ScreenName::MainMenu) {
        SetRotationToLocation();
        SetCamRotationX(0);
    }
}

// Set-up in which this object turns and the car stands still.
void LandingScreenRotation::SetRotationToLocation() {
    zoom.JumpTo(5);
    if (IsMenuScreen() || (IsGarageScreen() && !IsInSpecialGarage())) {
        zoom.distance = 5;
        zoom.maxDistance = IsMenuScreen() ? 6 : 5.5f;
        // A long car gets the starting distance of 5 as its minimum, so the player can zoom out
        // from there but not in.
        zoom.minDistance = baseCarID == longCarId ? 5 : 4;
    }
    horizontalReference = &object;
    inverseRotation = 1;
    // Drops the tilt that is left from an earlier drag.
    carVerticalView = 0;
    CarMaker* maker = SelectedCarMaker();
    // The car returns to zero rotation because only the view turns in this set-up.
    if (maker && maker->carGO) maker->carGO->transform.SetEuler({});
    if (maker) maker->SetUnderGlowIntensity();
}

void LandingScreenRotation::SetRotationToPodium(SceneObject& car) {
    // The podium is kept between calls and searched again only if it is gone or inactive. Frame
    // copes with a null result.
    if (!podiumGO || !podiumGO->IsActive()) podiumGO = World::FindByTag("Podium");
    zoom.JumpTo(IsGarageScreen() ? 10 : 5);
    if (IsGarageScreen() && IsInSpecialGarage()) {
        zoom.distance = 10;
        zoom.maxDistance = 12;
        zoom.minDistance = baseCarID == longCarId ? 10 : 8;
    }
    // Turning the car by -10 degrees looks the same as moving the camera around it by +10, so the
    // negative sign keeps drags feeling alike in both set-ups.
    inverseRotation = -1;
    horizontalReference = &car;
    transform.SetEuler({0, 270, 0});
    carVerticalView = 0;
    if (CarMaker* maker = SelectedCarMaker()) maker->SetUnderGlowIntensity();
}

void LandingScreenRotation::SetCamRotationX(float degrees) {
    if (!mainCam) return;
    const Vector3 euler = mainCam->transform.LocalEuler();
    mainCam->transform.SetLocalEuler({degrees, euler.y, euler.z});
}

void LandingScreenRotation::SetCameraFOV(float fieldOfView, bool isAnimated, float seconds) {
    if (!mainCam) return;
    // A running animation has to stop first, or it would keep overwriting the new value.
    fieldOfViewTween.Stop();
    if (!isAnimated) {
        mainCam->fieldOfView = fieldOfView;
        return;
    }
    const auto setFieldOfView = [camera = mainCam.Get()](float degrees) { camera->fieldOfView = degrees; };
    // Starts at the current field of view, so a change that interrupts another one continues
    // without a jump.
    fieldOfViewTween = TweenBetween(mainCam->fieldOfView, fieldOfView, seconds, setFieldOfView, mainCam.Get());
}

// Fits the car into the part of the screen that panels leave free. `left` and `right` are the
// covered fractions of the screen's width.
void LandingScreenRotation::SetCoveredSides(float left, float right) {
    if (!mainCam) return;
    // The length at which a car is seen from the side, with a margin, as a fraction of the screen's height. It is greater in special garages,
    // which have a smaller field of view.
    const float carLength = IsInSpecialGarage() ? 1.28f : 0.98f;
    // Limits viewScale to 0.98 / 0.5 = 1.96, or 2.56 in special garages, however much is covered.
    constexpr float minFreeWidth = 0.5f;
    const Rect screen = mainCam->PixelRect();
    // Example: on a screen of 1600 x 1000 with right = 0.4, this is 0.6 * 1.6 = 0.96. In a special
    // garage viewScale then becomes 1.28 / 0.96 = 1.33.
    const float freeWidth = (1 - left - right) * screen.width / std::max(1.0f, screen.height); // as a fraction of the screen's height
    const bool isCovered = left + right > 0;
    // The distance from the middle of the screen to the middle of the free part. With right = 0.4
    // the free part is centred at 0.3, which is 0.2 from 0.5.
    mainCam->shift = (right - left) / 2;
    mainCam->viewScale = isCovered ? std::max(1.0f, carLength / std::max(freeWidth, minFreeWidth)) : 1;
}

// Stops the work of Frame but not that of LateFrame, whereas the overload below affects both.
void LandingScreenRotation::ToggleCarOrGarageRotation(bool isPaused) { stopRotation = isPaused; }

// The array holds yaw in degrees, turning rate, field of view and distance, in the order in which
// MoveToFixedView unpacks them. `isAnimated` matters only when the pause ends.
void LandingScreenRotation::ToggleCarOrGarageRotation(bool isPaused, std::array<float, 4> yawRateFieldOfViewDistance, bool isAnimated) {
    justPauseRotation = isPaused;
    stopRotationPos = yawRateFieldOfViewDistance;
    if (!isPaused) SetCameraFOV(IsInSpecialGarage() ? 25 : 60, isAnimated, 0.5f);
}

void LandingScreenRotation::RotateBaseCar(float sign, SceneObject& turned) {
    inverseRotation = sign;
    horizontalReference = &turned;
}

void LandingScreenRotation::AdjustPostProcessVol(int graphicsQuality) {
    const GameManager* game = GameManager::instance;
    if (!mainCam || !game) return;
    constexpr int bestQuality = 2;
    // The argument counts only on low-end devices, where 5 becomes 2. Other devices get index 2
    // whatever is passed. The clamp also keeps the index valid.
    const int quality = game->lowEndDevice ? std::clamp(graphicsQuality, 0, bestQuality) : bestQuality;
    mainCam->bloom = Clamp01(GameManager::mkGlow_Weight[size_t(quality)]);
}

// Angles above 180 are treated as negative before clamping: with a minimum of -8, 350 becomes -10
// and then -8. Without this step it would end up at the maximum.
float LandingScreenRotation::ClampAngle(float angle, float minimum, float maximum) { return Clamp(angle > 180 ? angle - 360 : angle, minimum, maximum); }

// ---- in each frame: turning by the player ----

void LandingScreenRotation::Frame() {
    if (stopRotation || IsViewCovered()) return;
    if (justPauseRotation) {
        MoveToFixedView();
    } else {
        const std::vector<Touch>& touches = Input::Touches();
        const bool hasTouchedUi = !touches.empty() && touches.front().phase == Touch::Phase::Began && Ui::IsPointerOver(touches.front().id);
        // Skipping this one frame is enough to ignore the whole touch, because a drag can start
        // only in the phase Began.
        if (hasTouchedUi) return;
        // Without input, TurnAndTilt still runs, so a turn that has begun slows down normally.
        if (AcceptsInput()) ReadDrag();
        TurnAndTilt();
    }
    // The podium turns with the car. It must not tilt, or the car would fall off.
    if (podiumGO && horizontalReference) podiumGO->transform.SetEuler({0, horizontalReference->transform.Euler().y, 0});
}

void LandingScreenRotation::MoveToFixedView() {
    if (!horizontalReference || !cameraReference || !mainCam) return;
    const auto [targetYaw, turningRate, targetFieldOfView, targetDistance] = stopRotationPos;
    // Each frame covers this fraction of the remaining way, so the movement is fast at first and
    // then slows down. With 0.02 s, a field of view of 60 heading for 40 changes by 0.4. The clamp
    // prevents overshooting after a frame longer than a second.
    const float fraction = Clamp01(Time::Delta());
    const float yaw = LerpAngle(horizontalReference->transform.Euler().y, targetYaw, Time::Delta() * turningRate);
    if (IsInSpecialGarage()) horizontalReference->transform.SetEuler({0, yaw, 0});
    // In special garages the car has just been turned and the camera keeps the yaw from
    // SetRotationToPodium. Elsewhere the camera does the turning.
    cameraReference->transform.SetEuler({0, IsInSpecialGarage() ? 270 : yaw, 0});
    mainCam->fieldOfView += (targetFieldOfView - mainCam->fieldOfView) * fraction;
    const Vector3 position = mainCam->transform.LocalPosition();
    // The camera's distance is its local x coordinate.
    camTrans_x = position.x + (targetDistance - position.x) * fraction;
    camTrans_y = position.y;
    mainCam->transform.SetLocalPosition({camTrans_x, camTrans_y, 0});
}

bool LandingScreenRotation::AcceptsInput() const {
    if (!IsGarageScreen()) return IsMenuScreen();
    // The instance can't be null here, because IsGarageScreen is false without it.
    const auto* garage = ScreensManager::instance->GetScreen<Garage_CarSelection>(ScreenName::Garage_CarSelection);
    return garage && garage->canTakeInput();
}

// Drags only count if they begin in the middle of the screen.
static bool IsInDragArea(Vector2 pointer, Vector2 screenSize) {
    const float x = pointer.x / screenSize.x, y = pointer.y / screenSize.y;
    return x > 0.115f && x < 0.95f && y > 0.15f && y < 0.85f;
}

void LandingScreenRotation::ReadDrag() {
    const InputController* controller = InputController::instance;
    // The gamepad's vector is added to the speeds in each frame and needs no drag, so touches are
    // skipped.
    if (controller && controller->isGamepadConnected) return SetRotationBoundaries(controller->rotationVector.x * 3, controller->rotationVector.y);

    const std::vector<Touch>& touches = Input::Touches();
    if (touches.size() > 1) {
        // A second finger ends the drag. The finger that stays down can't resume it, since a new
        // drag needs a new touch.
        mousePress = false;
        return;
    }
    const Vector2 pointer = PointerPosition();
    const Vector2 screenSize{float(std::max(1, Window::Width())), float(std::max(1, Window::Height()))};
    StartOrEndDrag(pointer, screenSize);
    if (!mousePress) return;
    const Vector2 movement = pointer - previousTouchPosition;
    previousTouchPosition = pointer;
    // Scaling by the width makes a drag across the same share of the screen turn the car equally
    // far on all resolutions.
    SetRotationBoundaries(movement.x * masterResolution / screenSize.x, -movement.y);
}

void LandingScreenRotation::StartOrEndDrag(Vector2 pointer, Vector2 screenSize) {
    const std::vector<Touch>& touches = Input::Touches();
    const bool isPressed = !touches.empty() && touches.front().phase == Touch::Phase::Began;
    if (isPressed && IsInDragArea(pointer, screenSize)) {
        mouseDownTime = Time::Now();
        mousePress = true;
        // Makes the first movement zero. Otherwise the view would jump by the distance from the
        // end of the previous drag.
        previousTouchPosition = pointer;
        minimumRotationSpeed = 0;
    }
    const bool isReleased = touches.empty() || touches.front().phase == Touch::Phase::Ended || touches.front().phase == Touch::Phase::Cancelled;
    if (mousePress && isReleased) {
        constexpr double minSecondsOfLongDrag = 0.5;
        mousePress = false;
        // Only a long drag delays the idle turn: after 0.8 s of dragging TurnWhenIdle waits, after
        // a swipe of 0.3 s it continues at once.
        if (Time::Now() - mouseDownTime > minSecondsOfLongDrag) checkForUserInput = Time::Now();
    }
}

void LandingScreenRotation::SetRotationBoundaries(float rotation, float vertical) {
    if (rotation != 0) { // a finger that rests before it is lifted doesn't change the direction
        const bool isClockwise = rotation > 0;
        // After a change of direction the idle turn has to speed up from zero again.
        if (isClockWiseRotated != isClockwise) minimumRotationSpeed = 0;
        isClockWiseRotated = isClockwise;
        isAntiClockWiseRotated = !isClockwise;
    }
    // Movements add up while the player drags, and TurnAndTilt uses the sum as a speed. At 250,
    // another 40 gives 270, not 290.
    carRotationSpeed = Clamp(carRotationSpeed + rotation, -270.0f, 270.0f);
    carVerticalView = Clamp(carVerticalView + vertical, -30.0f, 30.0f);
}

void LandingScreenRotation::TurnAndTilt() {
    const float seconds = Time::Delta();
    if (carVerticalView != 0 && cameraReference) {
        cameraReference->transform.Rotate({0, 0, carVerticalView * seconds});
        carVerticalView = MoveTowards(carVerticalView, 0, carVerticalViewSlowdown * seconds);
    }
    if (carRotationSpeed != 0 && horizontalReference) {
        horizontalReference->transform.Rotate(Vector3::Up(), inverseRotation * carRotationSpeed * seconds * smoothMultiplier);
        carRotationSpeed = MoveTowards(carRotationSpeed, 0, carRotationSlowdown * seconds);
    }
    // Overwrites the configured minimum on these screens. Other screens keep the last value.
    if (IsGarageScreen() || CurrentScreen() == ScreenName::MainMenu) clampMinZ = IsGarageScreen() && IsInSpecialGarage() ? 0 : -8;
    const Vector3 euler = transform.Euler();
    // Applied after the rotations above, so the limits already hold in the same frame.
    transform.SetEuler({0, euler.y, ClampAngle(euler.z, clampMinZ, clampMaxZ)});
}

// ---- in each frame: zooming, and turning without input ----

void LandingScreenRotation::LateFrame() {
    const bool isCarShown = IsGarageScreen() || IsMenuScreen();
    // The fixed view places the camera itself, so zoom and idle turn must not interfere.
    if (!isCarShown || justPauseRotation || IsViewCovered()) return;
    TurnWhenIdle();
    if (mainCam) zoom.Update(mainCam->object);
}

void LandingScreenRotation::TurnWhenIdle() {
    const bool isPinching = CurrentScreen() == ScreenName::MainMenu && Input::Touches().size() > 1;
    if (!horizontalReference || isPinching) {
        // Leaves one second of the two-second pause: if a pinch ends at 10 s, 9 is stored and
        // turning resumes at 11 s.
        checkForUserInput = Time::Now() - 1;
        return;
    }
    constexpr double pauseAfterDrag = 2; // seconds
    // 0 means that nothing has requested a pause yet.
    const bool isInPause = checkForUserInput != 0 && Time::Now() < checkForUserInput + pauseAfterDrag;
    if (mousePress || isInPause) return;

    const float seconds = Time::Delta();
    constexpr float acceleration = 1; // degrees/s²
    constexpr float maxSpeed = 10;    // degrees/s
    const float speedChange = acceleration * seconds;
    // The idle turn continues in the direction of the last drag and gains 1 degree/s each second,
    // so it takes about 10 seconds to reach full speed. Before the first drag neither flag is set
    // and the last branch applies.
    if (isClockWiseRotated) {
        if (minimumRotationSpeed >= 0 && minimumRotationSpeed <= maxSpeed) minimumRotationSpeed += speedChange;
    } else if (isAntiClockWiseRotated) {
        if (minimumRotationSpeed > -maxSpeed && minimumRotationSpeed <= 1) minimumRotationSpeed -= speedChange;
    } else if (minimumRotationSpeed < maxSpeed) {
        minimumRotationSpeed += speedChange;
    }
    horizontalReference->transform.Rotate(Vector3::Up(), inverseRotation * minimumRotationSpeed * seconds);
}

} // namespace zento
