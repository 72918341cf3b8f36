/*
 * Starts and switches the parts of the tutorial and works out where the highlight, the hint and
 * the arrow go. SetOnBoardingCore() clears what the previous part left behind, picks the first
 * step, and hands over to the functions of that part. Those set a text with ShowHint() and a
 * control with PointAt(). The layout then runs in one direction: UpdateLayout() places the
 * highlight, ContentTextPosition() places the hint from it, and ArrowBtnEnable() places the arrow
 * from both. LateFrame() repeats this while the panel is active, so the layout functions must cope
 * with being called again and again.
 */
#include "game/menus/OnBoardingController.h"

#include "engine/data/Preferences.h"
#include "engine/ui/UiTweens.h"
#include "game/core/GameDataManager.h"
#include "game/core/GameManager.h"
#include "game/core/ui/CustomButton.h"
#include "game/core/ui/LayoutParts.h"
#include "game/core/ui/ScreensManager.h"

#include <cmath>

namespace zento {

static const RegisterComponent<OnBoardingController> onBoardingController("OnBoardingController");

// ---- starting a part of the tutorial ----

void OnBoardingController::Created() {
    const auto nextStep = OnBoardingFlow(Preferences::GetInt(nextStepKey));
    // A stored 6 sets this flag and a stored 4 sets the next one. With another value both stay
    // false, and the menus part begins at the garage button.
    isGamePlayToLandingScreen = nextStep == OnBoardingFlow::RaceModeForMultiPlayerBtn;
    isGarageToLandingScreen = nextStep == OnBoardingFlow::LandingScreenRaceBtn;
    pulse = TweenScale(circle_Img->transform, 1.04f, 0.5f).Repeat(endless, Loop::Yoyo).InRealTime();
}

void OnBoardingController::SetOnBoardingCore(OnBoardingCoreFlow flow) {
    // Store the flow before the object is activated below, because Activated() reads it to decide
    // about the skip button.
    m_OnBoardingCoreFlow = flow;
    if (startIdleDetection) EndRaceTutorial();
    // A routine of the previous part may still be waiting for its screen. It would show its panel
    // in the middle of the new part.
    pendingPanel.Stop();
    selection_Index = 0;
    // The menus part starts without GOT IT. VisitGarage() shows the button later and
    // ShowBackButton() hides it again.
    SetActive(gotItBtn_GO, flow == OnBoardingCoreFlow::GarageScreenFlow);
    const bool canPressControl = flow == OnBoardingCoreFlow::LandingScreenFlow || flow == OnBoardingCoreFlow::ResultScreenFlow;
    if (circleCustomButton) circleCustomButton->SetInteractable(canPressControl);

    switch (flow) {
    case OnBoardingCoreFlow::None: object.SetActive(false); break;
    case OnBoardingCoreFlow::LandingScreenFlow:
        // The flags decide where the menus part resumes: step 6 after the first race, step 4 after
        // the garage visit, otherwise step 0.
        if (isGamePlayToLandingScreen) selection_Index = int(OnBoardingFlow::RaceModeForMultiPlayerBtn);
        else if (isGarageToLandingScreen) selection_Index = int(OnBoardingFlow::LandingScreenRaceBtn);
        else selection_Index = int(OnBoardingFlow::LandingScreenGarageBtn);
        ShowPanelLater(DelayAndEnableStartLandingScreenFlow());
        break;
    case OnBoardingCoreFlow::GameScreenFlow:
        object.SetActive(true); // this object is still inactive if the player didn't come from the tutorial for the menus
        ShowPanelLater(DelayStartGameScreenFlow());
        break;
    case OnBoardingCoreFlow::ResultScreenFlow:
        object.SetActive(true);
        selection_Index = int(OnBoardingFlow::TrainingRaceResultContinueBtn);
        StartResultScreenFlow();
        break;
    // Needs selection_Index to be 0, as set above, because ShowGarageStep() makes the panel
    // visible only for step 0.
    case OnBoardingCoreFlow::GarageScreenFlow: ShowGarageStep(); break;
    }
}

void OnBoardingController::ShowPanelLater(Routine showPanel) {
    pendingPanel.Stop();
    // This also switches off the blocker, which the stopped routine may have left on if it was
    // interrupted during its delay.
    ShowPanel(false);
    pendingPanel = StartRoutine(std::move(showPanel));
}

void OnBoardingController::ResetValues() {
    selection_Index = 0;
    // With both flags false, the next menus part starts from its first step.
    isGamePlayToLandingScreen = false;
    isGarageToLandingScreen = false;
    lessons = {};
    timePassedSinceIdle = 0;
    startIdleDetection = false;
    nextCheckPointReached = false;
    pendingPanel.Stop();
    ShowHint("", Arrow::Right);
    ShowPanel(false);
}

void OnBoardingController::Activated() {
    SetActive(skipBtn_GO, m_OnBoardingCoreFlow == OnBoardingCoreFlow::GarageScreenFlow);
    StartRoutine(HideFriendsIcon());
}

Routine OnBoardingController::HideFriendsIcon() {
    co_await RealSeconds(0.5f);
    // EndGarageTutorial() makes the same call with true.
    if (ScreensManager* screens = ScreensManager::instance) screens->Toggle_FloaterIcon_ShowHide(false);
}

// ---- buttons ----

void OnBoardingController::OnClick_Circle() {
    if (m_OnBoardingCoreFlow == OnBoardingCoreFlow::LandingScreenFlow) LandingScreenFlow();
    else if (m_OnBoardingCoreFlow == OnBoardingCoreFlow::ResultScreenFlow) ResultFlow();
}

void OnBoardingController::OnClick_GotIt() {
    // GOT IT and the highlighted control advance the menus through the same function, so a step
    // can accept either of them.
    if (m_OnBoardingCoreFlow == OnBoardingCoreFlow::GarageScreenFlow) GarageFlow();
    else if (m_OnBoardingCoreFlow == OnBoardingCoreFlow::LandingScreenFlow) LandingScreenFlow();
}

void OnBoardingController::Log(const char* parameter, const char* value) const { GameManager::instance->FirebaseLogEvent("zen_onboarding", parameter, value); }

// ---- showing and hiding the panel ----

void OnBoardingController::ShowPanel(bool isShown) {
    SetActive(onBoardingPanel_Transform, isShown);
    // The blocker goes off in both cases. It is only needed during the delay before the panel
    // appears.
    SetActive(blockerImg_GO, false);
}

// The arrow is only a preference and takes effect at the next UpdateLayout(). Call this before
// PointAt(), which updates the layout at once.
void OnBoardingController::ShowHint(const std::string& text, Arrow arrow) {
    SetText(content_Text, text);
    preferredArrow = arrow;
}

void OnBoardingController::OnBoardingScreenFadeIn() {
    constexpr float darkness = 188.0f / 255; // alpha
    constexpr float fadeSeconds = 0.3f;
    SetActive(onBoardingCircle_Transform, true);
    // Stop a fade that is still running, so that two sequences don't change the same alpha values.
    sq.Stop();
    sq = TweenSequence(this);
    sq.Append(TweenAlpha(*bg_Img, darkness, fadeSeconds));
    sq.Join(TweenAlpha(*circle_Img, 1, fadeSeconds));
    sq.InRealTime();
}

void OnBoardingController::HideHighlight() {
    sq.Stop();
    bg_Img->SetAlpha(0);
    circle_Img->SetAlpha(0);
    SetActive(onBoardingCircle_Transform, false);
}

// ---- positions ----

void OnBoardingController::UpdateToRaceModeScreenRaceButtonPosition(const Transform& pos) { PointAt(&pos.object); }

void OnBoardingController::PointAt(const SceneObject* control, const SceneObject* displayBelow) {
    highlightedControl = control ? UiRect::On(*control) : nullptr;
    // Set on each call, so a control without a display below it also drops the limit from the
    // previous one.
    displayBelowHint = displayBelow ? UiRect::On(*displayBelow) : nullptr;
    UpdateLayout();
}

// Follows the highlighted control, which may be sliding in. The size of the window can change, too.
void OnBoardingController::LateFrame() {
    if (onBoardingPanel_Transform->IsActiveSelf()) UpdateLayout();
}

void OnBoardingController::UpdateLayout() {
    const UiRect* panel = onBoardingPanel_Transform ? UiRect::On(*onBoardingPanel_Transform) : nullptr;
    // Without a control, the highlight and the hint stay where they were last placed.
    if (!highlightedControl || !panel) return;
    const Rect controlArea = highlightedControl->ScreenRect();
    const Vector2 corner = panel->ToLocalPoint({controlArea.x, controlArea.y});
    const Vector2 oppositeCorner = panel->ToLocalPoint({controlArea.x + controlArea.width, controlArea.y + controlArea.height});
    // The absolute values keep the size positive whichever way the corners map. Local corners
    // (100, 50) and (300, 110) give a size of 200 x 60, so the highlight is centred on (200, 80)
    // and measures 228 x 88.
    const Vector2 controlSize{std::abs(oppositeCorner.x - corner.x), std::abs(oppositeCorner.y - corner.y)};
    constexpr Vector2 margin{14, 14}; // between the control and the border of the highlight
    onBoardingCircle_Transform->SetAnchoredPosition((corner + oppositeCorner) * 0.5f);
    onBoardingCircle_Transform->SetSize(controlSize + margin * 2);
    // Must come last, because the hint is placed from the new position and size of the highlight.
    ContentTextPosition();
}

// Returns the position of the hint from which this arrow points at the highlight.
Vector2 OnBoardingController::HintPositionFor(Arrow arrow) const {
    constexpr std::array<Vector2, 4> directions{Vector2{-1, 0}, Vector2{1, 0}, Vector2{0, 1}, Vector2{0, -1}}; // indexed by Arrow
    // Half of both sizes plus the gap. With a highlight 200 wide, a hint 400 wide and a gap of
    // 110, the middles are 410 apart. For Arrow::Left the hint lies 410 to the right of the
    // highlight.
    const Vector2 distance = (onBoardingCircle_Transform->Size() + contentTextBorder_Rect->Size()) * 0.5f + textOffsetFromCircle;
    return onBoardingCircle_Transform->AnchoredPosition() - directions[size_t(arrow)] * distance;
}

// Returns the first arrow for which the hint fits on the screen. maxHintPosition is the largest distance of the hint from the middle.
OnBoardingController::Arrow OnBoardingController::ChooseArrow(Vector2 maxHintPosition) const {
    constexpr std::array opposites{Arrow::Right, Arrow::Left, Arrow::Down, Arrow::Up}; // indexed by Arrow
    // The preferred side is tried first, then the opposite one, then below or above the highlight
    // as a fallback for horizontal arrows.
    for (const Arrow arrow : {preferredArrow, opposites[size_t(preferredArrow)], Arrow::Down, Arrow::Up}) {
        const Vector2 hintPosition = HintPositionFor(arrow);
        const bool isHorizontal = arrow == Arrow::Left || arrow == Arrow::Right;
        // Only the arrow's own axis is tested. ContentTextPosition() clamps the other axis, which
        // moves the hint along the highlight and not onto it.
        const bool fits = isHorizontal ? std::abs(hintPosition.x) <= maxHintPosition.x : std::abs(hintPosition.y) <= maxHintPosition.y;
        if (fits) return arrow;
    }
    return preferredArrow;
}

void OnBoardingController::ContentTextPosition() {
    constexpr Vector2 screenMargin{24, 24};
    const UiRect& panel = *UiRect::On(*onBoardingPanel_Transform);
    const Vector2 hintSize = contentTextBorder_Rect->Size();
    // A panel of 1920 x 1080 and a hint of 500 x 200 give (686, 416), measured from the middle of
    // the panel.
    const Vector2 maxHintPosition = (panel.Size() - hintSize) * 0.5f - screenMargin;
    Vector2 minHintPosition = -maxHintPosition;
    if (displayBelowHint) {
        const Rect displayArea = displayBelowHint->ScreenRect();
        const float displayTop = panel.ToLocalPoint({displayArea.x, displayArea.y + displayArea.height}).y;
        // Raises the lower limit so that the bottom edge of the hint stays one margin above the
        // top of the display.
        minHintPosition.y = displayTop + screenMargin.y + hintSize.y * 0.5f;
    }
    const Arrow arrow = ChooseArrow(maxHintPosition);
    const Vector2 wantedPosition = HintPositionFor(arrow);
    const Vector2 hintPosition{Clamp(wantedPosition.x, minHintPosition.x, maxHintPosition.x), Clamp(wantedPosition.y, minHintPosition.y, maxHintPosition.y)};
    contentTextBorder_Rect->SetAnchoredPosition(hintPosition);

    // Place the arrow on the edge of the hint, level with the highlight. Keep the arrow away from the rounded corners.
    constexpr float cornerSize = 50;
    // Measured from the clamped position. If the highlight is at y = 450 and the hint was held at
    // 416, a horizontal arrow moves up by 34 to stay level.
    const Vector2 highlightOffset = onBoardingCircle_Transform->AnchoredPosition() - hintPosition;
    const bool isHorizontal = arrow == Arrow::Left || arrow == Arrow::Right;
    const float edgeLength = isHorizontal ? hintSize.y : hintSize.x;
    // A hint 200 high lets a horizontal arrow move 50 up or down from the middle of the edge.
    const float maxArrowOffset = edgeLength * 0.5f - cornerSize;
    ArrowBtnEnable(arrow, Clamp(isHorizontal ? highlightOffset.y : highlightOffset.x, -maxArrowOffset, maxArrowOffset));
}

void OnBoardingController::ArrowBtnEnable(Arrow arrow, float offset) {
    struct Swing {
        Axis axis;
        float from, to; // distance from the edge of the hint
    };
    constexpr std::array<Swing, 4> swings{{{Axis::X, -50, -75}, {Axis::X, 50, 75}, {Axis::Y, 50, 65}, {Axis::Y, -50, -65}}}; // indexed by Arrow
    const Swing& swing = swings[size_t(arrow)];
    UiRect& shownArrow = *arrows[size_t(arrow)];
    // The layout runs each frame. An arrow that is already shown keeps its place in the swing and
    // only gets the new offset, since restarting the tween each time would hold it at the start.
    const bool wasShown = shownArrow.object.IsActiveSelf();
    // Only the coordinate along the swing's axis is used. The other one is the offset.
    const Vector2 position = wasShown ? shownArrow.AnchoredPosition() : Vector2{swing.from, swing.from};
    shownArrow.SetAnchoredPosition(swing.axis == Axis::X ? Vector2{position.x, offset} : Vector2{offset, position.y});
    if (wasShown) return;

    // Reached only when the arrow changes. This hides the previous arrow, and its loop is stopped
    // before the new one starts.
    for (const Ref<UiRect>& otherArrow : arrows) SetActive(otherArrow, otherArrow.Get() == &shownArrow);
    arrowLoop.Stop();
    arrowLoop = TweenAnchoredPosition(shownArrow, swing.axis, swing.to, 1).Repeat(endless, Loop::Yoyo).InRealTime();
}

// ---- fields and operations for templates ----

void OnBoardingController::Describe(Fields& fields) {
    Component::Describe(fields);
    fields("onBoardingPanel_Transform", onBoardingPanel_Transform)("onBoardingCircle_Transform", onBoardingCircle_Transform);
    fields("circleCustomButton", circleCustomButton)("bg_Img", bg_Img)("circle_Img", circle_Img)("gotItBtn_GO", gotItBtn_GO)("skipBtn_GO", skipBtn_GO);
    // The template must list four arrows in the order Left, Right, Up, Down, because the code
    // picks them by the value of Arrow.
    fields("contentTextBorder_Rect", contentTextBorder_Rect)("content_Text", content_Text)("arrows", arrows)("textOffsetFromCircle", textOffsetFromCircle);
    fields("blockerImg_GO", blockerImg_GO);
    fields.Operation("OnClick_Circle", &OnBoardingController::OnClick_Circle, this).Operation("OnClick_GotIt", &OnBoardingController::OnClick_GotIt, this);
    fields.Operation("OnClick_GarageOnBoardingSkipBtn", &OnBoardingController::OnClick_GarageOnBoardingSkipBtn, this);
}

} // namespace zento
