#include "game/race/hud/ScoreDisplay.h"

#include "game/core/GameManager.h"
#include "game/vehicle/CarControl.h"
#include "game/vehicle/camera/CameraControls.h"

namespace zento {

static const RegisterComponent<ScoreDisplay> scoreDisplay("ScoreDisplay");

constexpr int left = 0;
constexpr int right = 1;

// Returns for example "1.50 SEC", or ".25 SEC" for less than a second. The number is cut off, not rounded.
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
void ScoreDisplay::Created() { HideTexts(); }

void ScoreDisplay::IsDrifting(bool isDrifting, float driftTimer) {
    if (!isDrifting) {
        constexpr float visibleAfterDrift = 2; // seconds
        HideAfter(visibleAfterDrift);
        return;
    }
    displayStatus = ScoreDisplayStatus::Drift;
    const CarControl* car = GameManager::instance->carControl;
    const bool slidesRight = !car || car->carLocalVelocity.x >= 0;
    ShowText(slidesRight ? right : left, "DRIFT", SecondsText(driftTimer));
}

void ScoreDisplay::isAirborne(bool isAirborne, float airborneTimer) {
    if (!isAirborne) {
        constexpr float visibleAfterJump = 1.5f; // seconds
        HideAfter(visibleAfterJump);
        return;
    }
    displayStatus = ScoreDisplayStatus::Airborne;
    ShowText(right, "AIRBORNE", SecondsText(airborneTimer));
}

void ScoreDisplay::IsNearMissed(int nearMissCount) {
    if (displayStatus != ScoreDisplayStatus::None) return;
    constexpr float visibleTime = 2; // seconds
    displayStatus = ScoreDisplayStatus::NearMiss;
    ShowText(right, "NEAR MISS", "x " + std::to_string(nearMissCount));
    HideAfter(visibleTime);
}

// After a drift or jump, this is called in each frame until the text is hidden. Only the first call starts the countdown.
void ScoreDisplay::HideAfter(float seconds) {
    if (!stopping) stopping = StartRoutine(StopDisplay(seconds));
}
Routine ScoreDisplay::StopDisplay(float seconds) {
    co_await Seconds(seconds);
    displayStatus = ScoreDisplayStatus::None; // LateFrame then hides the text
}

void ScoreDisplay::StopDisplayImmediately() {
    displayStatus = ScoreDisplayStatus::None;
    HideTexts();
}

void ScoreDisplay::ShowText(int index, const std::string& title, const std::string& value) {
    activeIndex = index;
    for (int side : {left, right}) {
        SceneObject* parent = displayObj[size_t(side)].parent;
        if (parent) parent->SetActive(side == index);
    }
    const DisplayObjects& texts = displayObj[size_t(index)];
    if (texts.name) texts.name->SetText(title);
    if (texts.value) texts.value->SetText(value);
}
void ScoreDisplay::HideTexts() {
    activeIndex = -1;
    for (const DisplayObjects& texts : displayObj)
        if (texts.parent) texts.parent->SetActive(false);
}

void ScoreDisplay::LateFrame() {
    switch (GameManager::_gameStatus) {
    case GameStatus::Intro:
    case GameStatus::RaceCountDown:
    case GameStatus::Recovery:
    case GameStatus::Result:
    case GameStatus::WaitingForResult: displayStatus = ScoreDisplayStatus::None; break;
    default: break;
    }
    // After an explosion, the car flies away from the camera. The text beside it would be too small to read.
    const GameManager* game = GameManager::instance;
    if (game && game->carExploded) displayStatus = ScoreDisplayStatus::None;
    if (activeIndex < 0) return;
    if (displayStatus == ScoreDisplayStatus::None) {
        HideTexts();
        return;
    }
    SceneObject* visibleText = displayObj[size_t(activeIndex)].parent;
    if (!visibleText || !CameraControls::instance) return;
    // Follow the camera's direction instead of the car's. While the car slides sideways, the text then stays beside the car on the screen.
    const Transform& camera = CameraControls::instance->transform;
    transform.SetEuler({0, camera.Euler().y, 0});
    visibleText->transform.SetRotation(camera.Rotation());
}

} // namespace zento
