#include "engine/ui/UiTweens.h"
#include "game/core/GameDataManager.h"
#include "game/core/audio/AudioManager.h"
#include "game/core/ui/CustomButton.h"
#include "game/core/ui/CustomToggle.h"
#include "game/garage/Garage_CarSelection.h"
#include "game/vehicle/CarMaker.h"
#include "game/vehicle/LandingScreenRotation.h"

// The lock breaks, and a short film goes round the new car.
namespace zento {

static constexpr float moveDuration = 1, camNextShotDelay = 2, camTransitDuration = 1.5f; // s
static constexpr float startPos = 700, endPos = 275;                                      // y of the film's bars, outside and in the picture
static constexpr std::array<float, 4> shotOne{220, 2, 45, 5}, shotDefault{230, 2, 40, 5}; // of the orbit

static bool IsOnPodium() { return GameDataManager::instance->tempGarageScene != 0; }

void Garage_CarSelection::BuyCarUnLockAnimation() {
    lockLoops[0].Pause();
    TweenScale(lock.lock_Rect->transform, 1, 0.2f);
    lock.lockTop_Rect->SetAnchoredPosition({lock.lockTop_Rect->AnchoredPosition().x, 0});
    unLockSq = TweenSequence(this);
    for (const float way : {6.0f, -6.0f}) {
        constexpr float seconds = 0.1f;
        unLockSq.Append(PunchAnchoredPosition(*lock.lockTop_Rect, {way, 0}, seconds)).Join(PunchAnchoredPosition(*lock.lockBottom_Rect, {way, 0}, seconds));
    }
    unLockSq.Repeat(2).Then([this] { BreakLock(); });
}

void Garage_CarSelection::BreakLock() {
    PlaySfx(SoundType::GarageCarUnlock);
    constexpr float step = 0.3f, pause = 0.2f, open = 20;
    lockShakeSq = TweenSequence(this);
    lockShakeSq.Append(TweenAlpha(*lock.lockGlow_Img, 1, step)).Append(TweenAlpha(*lock.lockGlow_Img, 0, step));
    lockShakeSq.Append(TweenAnchoredPosition(*lock.lockTop_Rect, Axis::Y, open, step).Eased(Ease::OutElastic)).Wait(pause);
    lockShakeSq.Append(TweenAnchoredPosition(*lock.lockPanel_Rect, Axis::X, lockOut, 0.2f))
        .Join(TweenAnchoredPosition(*lock.buyCarBtn_Rect, Axis::X, buyOut, step));
    lockShakeSq.Then([this] {
        buttons.changeNUmPlate_CusBtn->SetInteractable(true);
        OnEyeBtnChangedToggled(true);
        GarageCarUnlocked();
        for (const auto& button : {buttons.captureButton, buttons.garageEditBtn}) button->object.SetActive(false);
        buttons.eye_Toggle->object.SetActive(false);
        for (Sequence& loop : lockLoops) loop.Pause();
    });
}

// ---- shots ----

void Garage_CarSelection::GarageCarUnlocked() {
    CarMaker* maker = Maker();
    if (!maker || !maker->carGO || !pivot->mainCam) return EndFilm();
    Transform &camera = pivot->mainCam->transform, &turning = IsOnPodium() ? maker->carGO->transform : pivot->transform;
    const auto turn = [&turning](float yaw) { TweenRotation(turning, {0, yaw, 0}, camTransitDuration); };
    const auto tilt = [&camera](float pitch) { TweenRotation(camera, {pitch, 270, 0}, camTransitDuration); };
    const auto move = [&camera](Vector3 place) { TweenLocalPosition(camera, place, camTransitDuration); };
    const auto raise = [&camera](float height) { TweenLocalPosition(camera, Axis::Y, height, camTransitDuration); }; // the orbit may change its distance

    switch (shotId) {
    case 0:
        SwitchPanelActiveState(true);
        SlideBars(endPos);
        pivot->ToggleCarOrGarageRotation(true, IsOnPodium() ? shotDefault : shotOne, true);
        raise(0.6f);
        StartRoutine(AddDelay(2.5f));
        break;
    case 1:
        pivot->ToggleCarOrGarageRotation(true);
        turn(300);
        raise(0.1f);
        tilt(-6.5f);
        StartRoutine(AddDelay(camNextShotDelay));
        break;
    case 2:
        turn(325);
        move({7, 2.7f, 0});
        tilt(17);
        StartRoutine(AddDelay(camNextShotDelay));
        break;
    case 3:
        turn(130);
        move({6.5f, 0.45f, 0});
        tilt(-4.25f);
        StartRoutine(AddDelay(camNextShotDelay));
        break;
    case 4:
        shotId = 0;
        pivot->ToggleCarOrGarageRotation(true, shotDefault, true);
        pivot->ToggleCarOrGarageRotation(false);
        raise(1);
        tilt(0);
        SlideBars(startPos);
        StartRoutine(DefaultCamRotation());
        break;
    default: break;
    }
}

Routine Garage_CarSelection::AddDelay(float seconds) {
    co_await Seconds(seconds);
    ++shotId;
    GarageCarUnlocked();
}

void Garage_CarSelection::SwitchPanelActiveState(bool state) {
    for (const auto& bar : {lock.topPanel, lock.bottomPanel}) bar->object.SetActive(state);
}

void Garage_CarSelection::SlideBars(float y) {
    TweenAnchoredPosition(*lock.bottomPanel, Axis::Y, -y, moveDuration);
    Tween top = TweenAnchoredPosition(*lock.topPanel, Axis::Y, y, moveDuration);
    if (y == startPos) top.Then([this] { SwitchPanelActiveState(false); });
}

Routine Garage_CarSelection::DefaultCamRotation() {
    co_await Seconds(3.75f);
    EndFilm();
}

void Garage_CarSelection::EndFilm() {
    isUnlockingCar = false;
    OnEyeBtnChangedToggled(false);
    UnitStatusForCars();
    if (isAttributesOpened) EnableAttributesWindow(true); // with what can be done now
    SetUnlockBlocker(false);
    PlaySfx(SoundType::GarageCarRevv);
    pivot->ToggleCarOrGarageRotation(false, {}, false);
    const CarMaker* maker = Maker();
    if (GameDataManager::instance->CurrentGarageScene() != 0 && maker && maker->carGO) pivot->SetRotationToPodium(*maker->carGO);
    else pivot->SetRotationToLocation();
}

} // namespace zento
