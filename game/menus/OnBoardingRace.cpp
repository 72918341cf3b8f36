#include "engine/time/Time.h"
#include "game/core/GameManager.h"
#include "game/core/ManageScenes.h"
#include "game/core/audio/AudioManager.h"
#include "game/core/ui/LayoutParts.h"
#include "game/core/ui/ScreensManager.h"
#include "game/menus/OnBoardingController.h"
#include "game/race/hud/GameHud_Training.h"
#include "game/vehicle/controls/InputController.h"

// The tutorial in the first race. It explains the driving controls, one after the other. While it explains a control, the race almost stands
// still.
namespace zento {

static constexpr float timeLimitForIdle = 5; // seconds of real time

static GameHud_Training* Hud() { return FindScreen<GameHud_Training>(ScreenName::GameHudTraining); }
static void PauseSounds(bool isPaused) {
    if (AudioManager* audio = AudioManager::Instance()) audio->PlayOnGamePauseSounds(isPaused);
}

// ---- lessons ----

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
        const LessonState& state = StateOf(lesson);
        if (state.isShown || state.isUsed) continue; // a player who has already used the control needs no lesson
        nextCheckPointReached = false;
        ShowLesson(lesson);
        return;
    }
}

void OnBoardingController::ShowLesson(Lesson lesson) {
    using Button = GameHud_Training::DrivingButton;
    struct LessonContent {
        const char* hint;
        Arrow arrow;
        Button button;
    };
    static constexpr std::array<LessonContent, 5> contents{{
        // indexed by Lesson
        {"Press <color=#E5AD0F>ACCELERATOR</color> to accelerate your car.", Arrow::Right, Button::Accelerator},
        {"Use Left or Right button to <color=#E5AD0F>STEER.</color>", Arrow::Left, Button::Steering},
        {"Apply <color=#E5AD0F>BRAKE</color> to slow down the car.", Arrow::Right, Button::Brake},
        {"Press <color=#E5AD0F>NITROUS</color> to boost your car's speed.", Arrow::Right, Button::Nitrous},
        {"Use <color=#E5AD0F>HANDBRAKE</color> for Drifting.", Arrow::Right, Button::HandBrake},
    }};
    GameHud_Training* hud = Hud();
    if (!hud) return;
    if (lesson == Lesson::Nitrous) InputController::onboardingNitrousAction.Add(this, &OnBoardingController::NitrousPressed);

    Time::SetScale(lesson == Lesson::Accelerator ? 0.005f : 0.002f);
    PauseSounds(true);
    HideHighlight();
    const LessonContent& content = contents[size_t(lesson)];
    ShowHint(content.hint, content.arrow);
    hud->GameplayBtnEnable(content.button);
    PointAt(hud->HintTargetOf(content.button), hud->NitrousBar()); // the speed is displayed below the bar, so the hint doesn't cover the speed either
    ShowPanel(true);
    StateOf(lesson).isShown = true;
}

void OnBoardingController::CompleteLesson(Lesson lesson) {
    StateOf(lesson).isUsed = true;
    timePassedSinceIdle = 0;
    if (lesson == Lesson::Nitrous) InputController::onboardingNitrousAction.Remove(this);
    if (lesson == Lesson::HandBrake) EndRaceTutorial();
    else CloseLesson();
}

void OnBoardingController::CloseLesson() {
    Time::SetScale(1);
    PauseSounds(false);
    ShowPanel(false);
}

void OnBoardingController::EndRaceTutorial() {
    startIdleDetection = false;
    InputController::onboardingNitrousAction.Remove(this);
    CloseLesson();
    if (GameHud_Training* hud = Hud()) hud->ShowAllButtons(); // the buttons of skipped lessons are still hidden
}

// ---- input ----

void OnBoardingController::Frame() {
    if (!startIdleDetection || ManageScenes::CurrentScene != Scenes::Game_Play) return;
    const bool isRecovering = GameManager::_gameStatus == GameStatus::Recovery;
    const bool isLessonOpen = onBoardingPanel_Transform->IsActiveSelf();
    if (isRecovering && isLessonOpen) CloseLesson(); // the lesson slows down the race, so the car couldn't return to the road
    if (isRecovering || GameManager::_gameStatus == GameStatus::GamePause) return;

    timePassedSinceIdle += Time::RealDelta();
    if (timePassedSinceIdle > timeLimitForIdle) {
        ContinueWithoutInput();
        timePassedSinceIdle = 0;
    }
    const bool isTutorialRunning = startIdleDetection; // ContinueWithoutInput() may have ended the tutorial
    if (isTutorialRunning) CheckControls();
}

// Called when the player hasn't completed a lesson for five seconds. The first calls show the remaining lessons, one after the other. The later
// calls complete the lessons that the player has ignored.
void OnBoardingController::ContinueWithoutInput() {
    if (!StateOf(Lesson::Accelerator).isUsed) {
        CompleteLesson(Lesson::Accelerator);
        return;
    }
    const bool hasShownAllLessons = nextCheckPointReached;
    if (!hasShownAllLessons) {
        nextCheckPointReached = true;
        GameFlow();
        return;
    }
    for (const Lesson lesson : {Lesson::Steering, Lesson::Brake, Lesson::Nitrous, Lesson::HandBrake}) {
        LessonState& state = StateOf(lesson);
        if (!state.isShown || state.isUsed) continue;
        if (lesson == Lesson::Nitrous) {
            // Don't close the panel, because it shows the lesson about the hand brake by now.
            state.isUsed = true;
            InputController::onboardingNitrousAction.Remove(this);
        } else {
            CompleteLesson(lesson);
        }
        return;
    }
}

void OnBoardingController::CheckControls() {
    const InputController* input = InputController::instance;
    if (!input) return;
    const auto completeIfUsed = [this](Lesson lesson, bool isControlUsed) {
        if (isControlUsed && !StateOf(lesson).isUsed) CompleteLesson(lesson);
    };
    const bool isSteering = input->currentSteerVector != 0;
    completeIfUsed(Lesson::Accelerator, input->accel > 0);
    completeIfUsed(Lesson::Steering, isSteering && StateOf(Lesson::Steering).isShown);
    completeIfUsed(Lesson::Brake, input->accel < 0);
    completeIfUsed(Lesson::HandBrake, input->brake);
}

void OnBoardingController::NitrousPressed() { CompleteLesson(Lesson::Nitrous); }

} // namespace zento
