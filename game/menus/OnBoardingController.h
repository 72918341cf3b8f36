#pragma once
#include "engine/time/Tween.h"
#include "engine/ui/Label.h"
#include "engine/ui/Picture.h"
#include "game/Game.h"

#include <array>
#include <cstdint>

namespace zento {

class CustomButton;
enum class ScreenName : uint8_t;

enum class OnBoardingCoreFlow : uint8_t { None = 0, LandingScreenFlow = 1, GameScreenFlow = 2, ResultScreenFlow = 3, GarageScreenFlow = 4 };

// Steps of the tour through the menus, by what is pointed at.
enum class OnBoardingFlow : uint8_t {
    LandingScreenGarageBtn = 0,
    NonTradableCars = 1,
    TradableCars = 2,
    GarageBack = 3,
    LandingScreenRaceBtn = 4,
    RaceModeStartBtnForSinglePlayer = 5,
    RaceModeForMultiPlayerBtn = 6,
    RaceBtn = 7,
    TrainingRaceResultContinueBtn = 11,
};

// Shows a new player round: a dark picture with one control left in the light, and a hint beside it. It lives for the
// whole run, so that a tour goes on in the next scene. Its sources, by area:
//   OnBoardingController   what is drawn, and which tour runs
//   OnBoardingLanding      the menus, the result of the first race, and the menus again
//   OnBoardingRace         the controls, one by one, in the first race
//   OnBoardingGarage       all that the garage can do
class OnBoardingController : public Component {
public:
    static constexpr const char* nextStepKey = "OnBoardingNextStep"; // the preference for where the tour of the menus goes on

    int selection_Index = 0; // the step of the running tour

    OnBoardingCoreFlow OnBoardingCore() const { return m_OnBoardingCoreFlow; }
    void SetOnBoardingCore(OnBoardingCoreFlow flow);                     // starts that tour
    void UpdateToRaceModeScreenRaceButtonPosition(const Transform& pos); // points at it
    void ResetValues();                                                  // for another player
    void OnFirstRaceFinished();                                          // its result comes seconds later

    void OnClick_Circle();
    void OnClick_GotIt();
    void OnClick_GarageOnBoardingSkipBtn();

    void Describe(Fields& fields) override;
    void Created() override;
    void Activated() override;
    void Frame() override;
    void LateFrame() override;

private:
    enum class Arrow { Left, Right, Up, Down }; // where it points to, from the hint
    enum class Lesson { Accelerator, Steering, Brake, Nitrous, HandBrake };
    struct LessonState {
        bool isShown = false, isUsed = false;
    };

    // ---- what is drawn ----
    void ShowHint(const std::string& text, Arrow arrow);
    void ShowPanel(bool isShown);
    void PointAt(const SceneObject* control);
    void Place();
    void ContentTextPosition();                     // the hint, beside what is pointed at
    void ArrowBtnEnable(Arrow arrow, float offset); // along the hint's edge
    void OnBoardingScreenFadeIn();
    void HideCircle(); // and the dark around it
    void Log(const char* parameter, const char* value) const;
    Routine HideFloater();

    // ---- the menus ----
    Routine DelayAndEnableStartLandingScreenFlow();
    Routine ShowPanelOver(ScreenName screen, float delay, std::function<const SceneObject*()> control);
    void WaitFor(Routine panel);           // in place of what was waited for before
    void GoOnLaterAt(OnBoardingFlow step); // in the next run, too
    void LandingScreenFlow();
    void VisitGarage();
    void LeaveGarage();
    void OpenGameModes();
    void StartFirstRace();
    void ChooseMultiplayer();
    void Finish();
    void StartResultScreenFlow();
    void ResultFlow();

    // ---- the race ----
    Routine DelayStartGameScreenFlow();
    void GameFlow(); // the next lesson
    void ShowLesson(Lesson lesson);
    void WatchIdleness();
    void WatchControls();
    void Use(Lesson lesson);
    void CloseLesson();
    void EndRaceTour();
    void NitrousPressed();
    LessonState& At(Lesson lesson) { return lessons[size_t(lesson)]; }

    // ---- the garage ----
    void ShowGarageStep();
    void GarageFlow();
    void EndGarageTour();

    OnBoardingCoreFlow m_OnBoardingCoreFlow = OnBoardingCoreFlow::None;
    bool isGamePlayToLandingScreen = false, isGarageToLandingScreen = false; // where the tour of the menus goes on
    RoutineHandle waiting;
    Ref<UiRect> control; // what is pointed at
    Arrow wantedArrow = Arrow::Right;

    std::array<LessonState, 5> lessons;
    float timePassedSinceIdle = 0; // seconds of real time
    bool startIdleDetection = false, nextCheckPointReached = false;

    // ---- authored ----
    Ref<SceneObject> onBoardingPanel_Transform, gotItBtn_GO, skipBtn_GO, blockerImg_GO;
    Ref<UiRect> onBoardingCircle_Transform; // with all that is round it
    Ref<CustomButton> circleCustomButton;
    Ref<Picture> bg_Img, circle_Img;
    Ref<UiRect> contentTextBorder_Rect;
    Ref<Label> content_Text;
    std::vector<Ref<UiRect>> arrows;        // left, right, up, down
    Vector2 textOffsetFromCircle{110, 100}; // between the edges of the two
    Tween arrowLoop, pulse;
    Sequence sq;
};

} // namespace zento
