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

// The parts of the tutorial.
enum class OnBoardingCoreFlow : uint8_t {
    None = 0,
    LandingScreenFlow = 1, // the menus
    GameScreenFlow = 2,    // the first race
    ResultScreenFlow = 3,  // the result of the first race
    GarageScreenFlow = 4,  // the garage
};

// The steps of the tutorial for the menus. Each step is named after the control that it highlights. The next step starts when the player presses
// this control or GOT IT.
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

// The tutorial for new players. It highlights one control at a time, darkens the rest of the screen, and shows a hint with an arrow beside the
// control. The same object is used in all scenes. The screens start their part of the tutorial with SetOnBoardingCore().
//
// Source files:
//   OnBoardingController.cpp  starting a part of the tutorial; drawing the highlight and the hint
//   OnBoardingLanding.cpp     the menus, and the result of the first race
//   OnBoardingRace.cpp        the driving controls in the first race
//   OnBoardingGarage.cpp      the garage
class OnBoardingController : public Component {
public:
    // Preferences key. The value is the OnBoardingFlow step with which the tutorial for the menus continues.
    static constexpr const char* nextStepKey = "OnBoardingNextStep";

    int selection_Index = 0; // current step; for the menus, an OnBoardingFlow

    OnBoardingCoreFlow OnBoardingCore() const { return m_OnBoardingCoreFlow; }
    void SetOnBoardingCore(OnBoardingCoreFlow flow);                     // starts a part of the tutorial
    void UpdateToRaceModeScreenRaceButtonPosition(const Transform& pos); // highlights the control with this transform
    void ResetValues();                                                  // resets the tutorial for another player on this device
    void OnFirstRaceFinished();                                          // the tutorial for the menus continues after this

    void OnClick_Circle(); // called when the player presses the highlighted control
    void OnClick_GotIt();
    void OnClick_GarageOnBoardingSkipBtn();

    void Describe(Fields& fields) override;
    void Created() override;
    void Activated() override;
    void Frame() override;
    void LateFrame() override;

private:
    enum class Arrow { Left, Right, Up, Down }; // direction from the hint to the highlighted control

    // ---- drawing ----
    void ShowHint(const std::string& text, Arrow arrow); // sets the hint; it becomes visible with the panel
    void ShowPanel(bool isShown);
    // Highlights the control. The hint is placed above `displayBelow` and doesn't cover it. This parameter can be null.
    void PointAt(const SceneObject* control, const SceneObject* displayBelow = nullptr);
    void UpdateLayout();        // moves the highlight to the control, and the hint beside the highlight
    void ContentTextPosition(); // moves the hint beside the highlight
    Vector2 HintPositionFor(Arrow arrow) const;
    Arrow ChooseArrow(Vector2 maxHintPosition) const;
    void ArrowBtnEnable(Arrow arrow, float offset); // offset is the arrow's distance from the middle of the hint's edge
    void OnBoardingScreenFadeIn();
    void HideHighlight();                                     // also removes the darkness around the highlight
    void Log(const char* parameter, const char* value) const; // reports an event to analytics
    Routine HideFriendsIcon();

    // ---- the menus ----
    Routine DelayAndEnableStartLandingScreenFlow();
    using FindControl = std::function<const SceneObject*()>;
    // Waits until the screen is open and nothing covers it. Then highlights the control.
    Routine ShowPanelOver(ScreenName screen, float delay, FindControl findControl);
    void ShowPanelLater(Routine showPanel); // hides the panel until showPanel shows it; replaces the previous routine
    void StoreNextStep(OnBoardingFlow step);
    void LandingScreenFlow(); // ends the current step and starts the next one
    void VisitGarage();
    void ShowTradableCars();
    void ShowBackButton();
    void LeaveGarage();
    void OpenGameModes();
    void StartFirstRace();
    void ChooseMultiplayer();
    void EndMenuTutorial();
    void StartResultScreenFlow();
    void ResultFlow(); // closes the result of the first race

    // ---- the first race ----
    enum class Lesson { Accelerator, Steering, Brake, Nitrous, HandBrake }; // each lesson explains a driving control
    struct LessonState {
        bool isShown = false;
        bool isUsed = false; // true if the player has used the control, or if the time for the lesson is over
    };
    Routine DelayStartGameScreenFlow();
    void GameFlow(); // shows the next lesson if nextCheckPointReached is set
    void ShowLesson(Lesson lesson);
    void ContinueWithoutInput();
    void CheckControls();
    void CompleteLesson(Lesson lesson);
    void CloseLesson();
    void EndRaceTutorial();
    void NitrousPressed();
    LessonState& StateOf(Lesson lesson) { return lessons[size_t(lesson)]; }

    // ---- the garage ----
    void ShowGarageStep();
    void GarageFlow(); // ends the current step and starts the next one
    void EndGarageTutorial();

    OnBoardingCoreFlow m_OnBoardingCoreFlow = OnBoardingCoreFlow::None;
    bool isGamePlayToLandingScreen = false; // true if the tutorial for the menus continues after the first race
    bool isGarageToLandingScreen = false;   // true if the tutorial for the menus continues after the visit to the garage
    RoutineHandle pendingPanel;             // the routine that was passed to ShowPanelLater()
    Ref<UiRect> highlightedControl;
    Ref<UiRect> displayBelowHint;        // null if the hint can cover the lower part of the screen
    Arrow preferredArrow = Arrow::Right; // another arrow is used if the hint doesn't fit on the screen

    std::array<LessonState, 5> lessons; // indexed by Lesson
    float timePassedSinceIdle = 0;      // seconds of real time since the tutorial last made progress
    bool startIdleDetection = false;    // true while the tutorial for the first race runs
    bool nextCheckPointReached = false; // true if the next lesson is due; also true after the last one

    // ---- set in the template ----
    Ref<SceneObject> onBoardingPanel_Transform; // contains the highlight and the hint
    Ref<SceneObject> gotItBtn_GO, skipBtn_GO;
    Ref<SceneObject> blockerImg_GO;         // invisible; keeps the player from touching the screen just before the panel appears
    Ref<UiRect> onBoardingCircle_Transform; // the highlight
    Ref<CustomButton> circleCustomButton;   // covers the highlighted control
    Ref<Picture> bg_Img, circle_Img;        // the darkness around the highlight, and its border
    Ref<UiRect> contentTextBorder_Rect;     // the hint
    Ref<Label> content_Text;
    std::vector<Ref<UiRect>> arrows;        // indexed by Arrow
    Vector2 textOffsetFromCircle{110, 100}; // distance between the edges of the hint and the highlight
    Tween arrowLoop, pulse;
    Sequence sq; // fades in the highlight
};

} // namespace zento
