#include "engine/ui/UiTweens.h"
#include "game/core/GameDataManager.h"
#include "game/core/audio/AudioManager.h"
#include "game/core/ui/CustomButton.h"
#include "game/core/ui/CustomToggle.h"
#include "game/garage/Garage_CarSelection.h"
#include "game/vehicle/appearance/CarMaker.h"
#include "game/vehicle/camera/LandingScreenRotation.h"

// The cinematic after the player has bought or claimed a car: the padlock breaks, and the camera shows the car from several sides.
namespace zento {

// Durations in seconds.
static constexpr float moveDuration = 1;          // sliding the black bars in or out
static constexpr float camNextShotDelay = 2;      // length of a camera shot
static constexpr float camTransitDuration = 1.5f; // moving the camera to the next shot

// Y positions of the upper black bar. The lower one is at the opposite position.
static constexpr float barHiddenY = 700;
static constexpr float barShownY = 275;

// Views for LandingScreenRotation::ToggleCarOrGarageRotation: yaw, speed of the turn, field of view and distance.
static constexpr std::array<float, 4> firstView{220, 2, 45, 5};
static constexpr std::array<float, 4> defaultView{230, 2, 40, 5};

// In the built-in garage, the camera moves around the car. In all other garages, the car stands on a podium and turns.
static bool IsCarOnPodium() { return GameDataManager::instance->tempGarageScene != 0; }

// ---- the padlock ----

// Shakes the padlock, and then breaks it.
void Garage_CarSelection::BuyCarUnLockAnimation() {
    lockLoops[PadlockLoop].Pause();
    TweenScale(lock.lock_Rect->transform, 1, 0.2f);
    lock.lockTop_Rect->SetAnchoredPosition({lock.lockTop_Rect->AnchoredPosition().x, 0});
    unLockSq = TweenSequence(this);
    for (const float distance : {6.0f, -6.0f}) {
        constexpr float duration = 0.1f;
        unLockSq.Append(PunchAnchoredPosition(*lock.lockTop_Rect, {distance, 0}, duration));
        unLockSq.Join(PunchAnchoredPosition(*lock.lockBottom_Rect, {distance, 0}, duration));
    }
    unLockSq.Repeat(2).Then([this] { BreakLock(); });
}

// Opens the padlock, slides it out together with the buy button, and then starts the camera shots.
void Garage_CarSelection::BreakLock() {
    PlaySfx(SoundType::GarageCarUnlock);
    constexpr float openShackleY = 20;
    lockShakeSq = TweenSequence(this);
    lockShakeSq.Append(TweenAlpha(*lock.lockGlow_Img, 1, 0.3f)).Append(TweenAlpha(*lock.lockGlow_Img, 0, 0.3f));
    lockShakeSq.Append(TweenAnchoredPosition(*lock.lockTop_Rect, Axis::Y, openShackleY, 0.3f).Eased(Ease::OutElastic));
    lockShakeSq.Wait(0.2f);
    lockShakeSq.Append(TweenAnchoredPosition(*lock.lockPanel_Rect, Axis::X, lockHiddenX, 0.2f));
    lockShakeSq.Join(TweenAnchoredPosition(*lock.buyCarBtn_Rect, Axis::X, buyButtonHiddenX, 0.3f));
    lockShakeSq.Then([this] { StartCinematic(); });
}

// ---- camera shots ----

void Garage_CarSelection::StartCinematic() {
    buttons.changeNUmPlate_CusBtn->SetInteractable(true);
    OnEyeBtnChangedToggled(true);
    GarageCarUnlocked();
    buttons.captureButton->object.SetActive(false);
    buttons.garageEditBtn->object.SetActive(false);
    buttons.eye_Toggle->object.SetActive(false);
    UpdateEffectsSwitchVisibility(false);
    for (Sequence& loop : lockLoops) loop.Pause();
}

// Plays the current shot. AddDelay continues with the next one.
void Garage_CarSelection::GarageCarUnlocked() {
    CarMaker* maker = SelectedCarMaker();
    if (!maker || !maker->carGO || !cameraPivot->mainCam) {
        EndCinematic();
        return;
    }
    Transform& camera = cameraPivot->mainCam->transform;
    Transform& turnedObject = IsCarOnPodium() ? maker->carGO->transform : cameraPivot->transform;
    const auto turnTo = [&turnedObject](float yaw) { TweenRotation(turnedObject, {0, yaw, 0}, camTransitDuration); };
    const auto tiltCameraTo = [&camera](float pitch) { TweenRotation(camera, {pitch, 270, 0}, camTransitDuration); };
    const auto moveCameraTo = [&camera](Vector3 position) { TweenLocalPosition(camera, position, camTransitDuration); };
    // Only changes the height, because the camera pivot changes the distance at the same time.
    const auto raiseCameraTo = [&camera](float height) { TweenLocalPosition(camera, Axis::Y, height, camTransitDuration); };

    switch (shotId) {
    case 0:
        SwitchPanelActiveState(true);
        SlideBlackBars(barShownY);
        cameraPivot->ToggleCarOrGarageRotation(true, IsCarOnPodium() ? defaultView : firstView, true);
        raiseCameraTo(0.6f);
        StartRoutine(AddDelay(2.5f));
        break;
    case 1:
        cameraPivot->ToggleCarOrGarageRotation(true);
        turnTo(300);
        raiseCameraTo(0.1f);
        tiltCameraTo(-6.5f);
        StartRoutine(AddDelay(camNextShotDelay));
        break;
    case 2:
        turnTo(325);
        moveCameraTo({7, 2.7f, 0});
        tiltCameraTo(17);
        StartRoutine(AddDelay(camNextShotDelay));
        break;
    case 3:
        turnTo(130);
        moveCameraTo({6.5f, 0.45f, 0});
        tiltCameraTo(-4.25f);
        StartRoutine(AddDelay(camNextShotDelay));
        break;
    case 4:
        shotId = 0;
        cameraPivot->ToggleCarOrGarageRotation(true, defaultView, true);
        cameraPivot->ToggleCarOrGarageRotation(false);
        raiseCameraTo(1);
        tiltCameraTo(0);
        SlideBlackBars(barHiddenY);
        StartRoutine(DefaultCamRotation());
        break;
    default: break;
    }
}

// Waits, and then plays the next shot.
Routine Garage_CarSelection::AddDelay(float seconds) {
    co_await Seconds(seconds);
    ++shotId;
    GarageCarUnlocked();
}

// Waits until the camera has returned to its default view, and then ends the cinematic.
Routine Garage_CarSelection::DefaultCamRotation() {
    co_await Seconds(3.75f);
    EndCinematic();
}

void Garage_CarSelection::EndCinematic() {
    isUnlockingCar = false;
    OnEyeBtnChangedToggled(false);
    UnitStatusForCars();
    if (isAttributesOpened) EnableAttributesWindow(true);
    SetInputBlocked(false);
    PlaySfx(SoundType::GarageCarRevv);
    cameraPivot->ToggleCarOrGarageRotation(false, {}, false);
    const CarMaker* maker = SelectedCarMaker();
    const bool hasPodium = GameDataManager::instance->CurrentGarageScene() != 0;
    if (hasPodium && maker && maker->carGO) cameraPivot->SetRotationToPodium(*maker->carGO);
    else cameraPivot->SetRotationToLocation();
}

// ---- the black bars ----

void Garage_CarSelection::SwitchPanelActiveState(bool state) {
    lock.topPanel->object.SetActive(state);
    lock.bottomPanel->object.SetActive(state);
}

void Garage_CarSelection::SlideBlackBars(float y) {
    TweenAnchoredPosition(*lock.bottomPanel, Axis::Y, -y, moveDuration);
    Tween upperBarSlide = TweenAnchoredPosition(*lock.topPanel, Axis::Y, y, moveDuration);
    if (y == barHiddenY) upperBarSlide.Then([this] { SwitchPanelActiveState(false); });
}

} // namespace zento
