/*
 * Shows a drift, a flight or a near miss on one of two text panels beside the car. The reporting
 * methods set displayStatus and fill a panel, while ending only resets the status after a delay.
 * LateFrame then notices the empty status and hides the panels, and until then it keeps the active
 * one turned to the camera. An activeIndex of -1 means that no panel is shown.
 */
#include "game/race/ScoreDisplay.h"

#include "game/core/GameManager.h"
#include "game/vehicle/CameraControls.h"
#include "game/vehicle/CarControl.h"

namespace zento {

static const RegisterComponent<ScoreDisplay> scoreDisplay("ScoreDisplay");

// "1.50 SEC", and ".25 SEC" below a second. Cut, not rounded.
static std::string SecondsText(float seconds) {
    char text[32];
    const int hundredths = int(seconds * 100);
    if (hundredths >= 100) std::snprintf(text, sizeof text, "%d.%02d SEC", hundredths / 100, hundredths % 100);
    else std::snprintf(text, sizeof text, ".%02d SEC", hundredths);
    return text;
}

void ScoreDisplay::Describe(Fields& fields) {
    Component::Describe(fields);
    fields("displayObj", displayObj);
}
void ScoreDisplay::Created() { HideAll(); }

void ScoreDisplay::IsDrifting(bool isDrifting, float driftTimer) {
    if (!isDrifting) return EndAfter(2);
    displayStatus = ScoreDisplayStatus::Drift;
    const CarControl* car = GameManager::instance->carControl;
    // A car that moves to its own right, or straight on, uses panel 1, and one that moves to its
    // left panel 0. Without a car it is panel 1.
    const bool slidesRight = !car || car->carLocalVelocity.x >= 0;
    Show(slidesRight ? 1 : 0, "DRIFT", SecondsText(driftTimer));
}

void ScoreDisplay::isAirborne(bool isAirborne, float airborneTimer) {
    if (!isAirborne) return EndAfter(1.5f);
    displayStatus = ScoreDisplayStatus::Airborne;
    Show(1, "AIRBORNE", SecondsText(airborneTimer));
}

void ScoreDisplay::IsNearMissed(int nearMissCount) {
    // A near miss never replaces a text that is still up, whereas a drift or flight takes over
    // whatever is shown.
    if (displayStatus != ScoreDisplayStatus::None) return;
    displayStatus = ScoreDisplayStatus::NearMiss;
    Show(1, "NEAR MISS", "x " + std::to_string(nearMissCount));
    EndAfter(2);
}

// Asked for in every frame until it has happened: the first one counts.
void ScoreDisplay::EndAfter(float seconds) {
    // A running countdown is left alone; restarting it in every frame would keep it from ever
    // running out.
    if (!ending) ending = StartRoutine(StopDisplay(seconds));
}
Routine ScoreDisplay::StopDisplay(float seconds) {
    co_await Seconds(seconds);
    // Only the status is reset here; the panel goes with the next LateFrame.
    displayStatus = ScoreDisplayStatus::None;
}

void ScoreDisplay::StopDisplayImmediately() {
    displayStatus = ScoreDisplayStatus::None;
    HideAll();
}

void ScoreDisplay::Show(int index, const std::string& title, const std::string& text) {
    activeIndex = index;
    for (int i = 0; i < 2; ++i)
        if (SceneObject* shown = displayObj[size_t(i)].parent) shown->SetActive(i == index);
    DisplayObjects& shown = displayObj[size_t(index)];
    if (shown.name) shown.name->SetText(title);
    if (shown.value) shown.value->SetText(text);
}
void ScoreDisplay::HideAll() {
    activeIndex = -1;
    for (DisplayObjects& shown : displayObj)
        if (shown.parent) shown.parent->SetActive(false);
}

void ScoreDisplay::LateFrame() {
    switch (GameManager::_gameStatus) {
    case GameStatus::Intro:
    case GameStatus::RaceCountDown:
    case GameStatus::Recovery:
    case GameStatus::Result:
    // In these phases the status is cleared before the test below, so the panel disappears in the
    // same frame without waiting for its countdown.
    case GameStatus::WaitingForResult: displayStatus = ScoreDisplayStatus::None; break;
    default: break;
    }
    if (activeIndex < 0) return;
    if (displayStatus == ScoreDisplayStatus::None) return HideAll();
    SceneObject* shown = displayObj[size_t(activeIndex)].parent;
    if (!shown || !CameraControls::instance) return;
    const Transform& camera = CameraControls::instance->transform;
    transform.SetEuler({0, camera.Euler().y, 0}); // beside the car as it is seen, also when it slides
    // Takes the camera's whole rotation, pitch and roll included, while the line above follows
    // only its heading.
    shown->transform.SetRotation(camera.Rotation());
}

} // namespace zento
