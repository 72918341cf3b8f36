// The controls, one by one, in the first race. The world all but stands still while one is explained.
#include "engine/time/Time.h"
#include "game/core/GameManager.h"
#include "game/core/ManageScenes.h"
#include "game/core/audio/AudioManager.h"
#include "game/core/ui/LayoutParts.h"
#include "game/core/ui/ScreensManager.h"
#include "game/menus/OnBoardingController.h"
#include "game/race/GameHud_Training.h"
#include "game/vehicle/InputController.h"

namespace zento {

static constexpr float timeLimitForIdle = 5; // seconds of real time

static GameHud_Training* Hud() { return FindScreen<GameHud_Training>(ScreenName::GameHudTraining); }
static void PauseSounds(bool isPaused) {
    if (AudioManager* audio = AudioManager::Instance()) audio->PlayOnGamePauseSounds(isPaused);
}

Routine OnBoardingController::DelayStartGameScreenFlow() {
    lessons = {};
    nextCheckPointReached = false;
    timePassedSinceIdle = 0;
    co_await Seconds(1.2f);
    if (!Hud()) co_return;
    startIdleDetection = true;
    ShowLesson(Lesson::Accelerator);
}

void OnBoardingController::GameFlow() {
    if (!nextCheckPointReached) return;
    for (const Lesson lesson : {Lesson::Steering, Lesson::Brake, Lesson::Nitrous, Lesson::HandBrake}) {
        if (At(lesson).isShown || At(lesson).isUsed) continue; // who has found it needs no lesson
        nextCheckPointReached = false;
        return ShowLesson(lesson);
    }
}

void OnBoardingController::ShowLesson(Lesson lesson) {
    struct Text {
        const char* hint;
        Arrow arrow;
        GameHud_Training::DrivingButton button;
    };
    using Button = GameHud_Training::DrivingButton;
    static constexpr std::array<Text, 5> texts{{
        {"Press <color=#E5AD0F>ACCELERATOR</color> to accelerate your car.", Arrow::Right, Button::Accelerator},
        {"Use Left or Right button to <color=#E5AD0F>STEER.</color>", Arrow::Left, Button::Steering},
        {"Apply <color=#E5AD0F>BRAKE</color> to slow down the car.", Arrow::Right, Button::Brake},
        {"Press <color=#E5AD0F>NITROUS</color> to boost your car's speed.", Arrow::Right, Button::Nitrous},
        {"Use <color=#E5AD0F>HANDBRAKE</color> for Drifting.", Arrow::Right, Button::HandBrake},
    }};
    GameHud_Training* hud = Hud();
    if (!hud) return;
    if (lesson == Lesson::Nitrous) InputController::onboardingNitrousAction.Add(this, &OnBoardingController::NitrousPressed);
    const auto& [hint, arrow, button] = texts[size_t(lesson)];
    Time::SetScale(lesson == Lesson::Accelerator ? 0.005f : 0.002f);
    PauseSounds(true);
    HideCircle();
    ShowHint(hint, arrow);
    hud->GameplayBtnEnable(button);
    PointAt(hud->HintTargetOf(button));
    ShowPanel(true);
    At(lesson).isShown = true;
}

// ---- what the player does ----

void OnBoardingController::Frame() {
    if (!startIdleDetection || ManageScenes::CurrentScene != Scenes::Game_Play) return;
    // While a lesson slows the world down, a car would not get back onto the road.
    const bool recovers = GameManager::_gameStatus == GameStatus::Recovery;
    if (recovers && onBoardingPanel_Transform->IsActiveSelf()) CloseLesson();
    if (recovers || GameManager::_gameStatus == GameStatus::GamePause) return;
    timePassedSinceIdle += Time::RealDelta();
    if (timePassedSinceIdle > timeLimitForIdle) {
        WatchIdleness();
        timePassedSinceIdle = 0;
    }
    if (startIdleDetection) WatchControls();
}

// Who does nothing sees the next lesson, and at last drives on.
void OnBoardingController::WatchIdleness() {
    if (!At(Lesson::Accelerator).isUsed) return Use(Lesson::Accelerator);
    if (!nextCheckPointReached) {
        nextCheckPointReached = true;
        return GameFlow();
    }
    for (const Lesson lesson : {Lesson::Steering, Lesson::Brake, Lesson::Nitrous, Lesson::HandBrake}) {
        if (!At(lesson).isShown || At(lesson).isUsed) continue;
        if (lesson != Lesson::Nitrous) return Use(lesson);
        At(lesson).isUsed = true; // what is on the screen by now is about the hand brake
        InputController::onboardingNitrousAction.Remove(this);
        return;
    }
}

void OnBoardingController::WatchControls() {
    const InputController* input = InputController::instance;
    if (!input) return;
    const auto used = [this](Lesson lesson, bool isPressed) {
        if (isPressed && !At(lesson).isUsed) Use(lesson);
    };
    used(Lesson::Accelerator, input->accel > 0);
    used(Lesson::Steering, input->currentSteerVector != 0 && At(Lesson::Steering).isShown);
    used(Lesson::Brake, input->accel < 0);
    used(Lesson::HandBrake, input->brake);
}

void OnBoardingController::NitrousPressed() { Use(Lesson::Nitrous); }

void OnBoardingController::Use(Lesson lesson) {
    At(lesson).isUsed = true;
    timePassedSinceIdle = 0;
    if (lesson == Lesson::Nitrous) InputController::onboardingNitrousAction.Remove(this);
    if (lesson == Lesson::HandBrake) return EndRaceTour();
    CloseLesson();
}

void OnBoardingController::CloseLesson() {
    Time::SetScale(1);
    PauseSounds(false);
    ShowPanel(false);
}

void OnBoardingController::EndRaceTour() {
    startIdleDetection = false;
    InputController::onboardingNitrousAction.Remove(this);
    CloseLesson();
    if (GameHud_Training* hud = Hud()) hud->ShowAllButtons(); // also those that no lesson has shown
}

} // namespace zento
