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

// ---- which tour ----

void OnBoardingController::SetOnBoardingCore(OnBoardingCoreFlow flow) {
    m_OnBoardingCoreFlow = flow;
    if (startIdleDetection) EndRaceTour();
    waiting.Stop();
    selection_Index = 0;
    SetActive(gotItBtn_GO, flow == OnBoardingCoreFlow::GarageScreenFlow);
    if (circleCustomButton) circleCustomButton->SetInteractable(flow == OnBoardingCoreFlow::LandingScreenFlow || flow == OnBoardingCoreFlow::ResultScreenFlow);
    switch (flow) {
    case OnBoardingCoreFlow::None: return object.SetActive(false);
    case OnBoardingCoreFlow::LandingScreenFlow:
        selection_Index = int(isGamePlayToLandingScreen ? OnBoardingFlow::RaceModeForMultiPlayerBtn
                              : isGarageToLandingScreen ? OnBoardingFlow::LandingScreenRaceBtn
                                                        : OnBoardingFlow::LandingScreenGarageBtn);
        return WaitFor(DelayAndEnableStartLandingScreenFlow());
    case OnBoardingCoreFlow::GameScreenFlow:
        object.SetActive(true); // whoever starts the race without the menus' tour has no controls otherwise
        return WaitFor(DelayStartGameScreenFlow());
    case OnBoardingCoreFlow::ResultScreenFlow:
        object.SetActive(true);
        selection_Index = int(OnBoardingFlow::TrainingRaceResultContinueBtn);
        return StartResultScreenFlow();
    case OnBoardingCoreFlow::GarageScreenFlow: return ShowGarageStep();
    }
}

void OnBoardingController::WaitFor(Routine panel) {
    waiting.Stop();
    ShowPanel(false);
    waiting = StartRoutine(std::move(panel));
}

void OnBoardingController::ResetValues() {
    selection_Index = 0;
    isGamePlayToLandingScreen = isGarageToLandingScreen = false;
    lessons = {};
    timePassedSinceIdle = 0;
    startIdleDetection = nextCheckPointReached = false;
    waiting.Stop();
    ShowHint("", Arrow::Right);
    ShowPanel(false);
}

void OnBoardingController::OnClick_Circle() {
    if (m_OnBoardingCoreFlow == OnBoardingCoreFlow::LandingScreenFlow) LandingScreenFlow();
    else if (m_OnBoardingCoreFlow == OnBoardingCoreFlow::ResultScreenFlow) ResultFlow();
}

void OnBoardingController::OnClick_GotIt() {
    if (m_OnBoardingCoreFlow == OnBoardingCoreFlow::GarageScreenFlow) GarageFlow();
    else if (m_OnBoardingCoreFlow == OnBoardingCoreFlow::LandingScreenFlow) LandingScreenFlow();
}

void OnBoardingController::Created() {
    const auto next = OnBoardingFlow(Preferences::GetInt(nextStepKey));
    isGamePlayToLandingScreen = next == OnBoardingFlow::RaceModeForMultiPlayerBtn;
    isGarageToLandingScreen = next == OnBoardingFlow::LandingScreenRaceBtn;
    pulse = TweenScale(circle_Img->transform, 1.04f, 0.5f).Repeat(endless, Loop::Yoyo).InRealTime();
}

void OnBoardingController::Activated() {
    SetActive(skipBtn_GO, m_OnBoardingCoreFlow == OnBoardingCoreFlow::GarageScreenFlow);
    StartRoutine(HideFloater());
}

Routine OnBoardingController::HideFloater() {
    co_await RealSeconds(0.5f);
    if (ScreensManager* screens = ScreensManager::instance) screens->Toggle_FloaterIcon_ShowHide(false);
}

void OnBoardingController::Log(const char* parameter, const char* value) const { GameManager::instance->FirebaseLogEvent("zen_onboarding", parameter, value); }

// ---- what is drawn ----

void OnBoardingController::ShowPanel(bool isShown) {
    SetActive(onBoardingPanel_Transform, isShown);
    SetActive(blockerImg_GO, false);
}

void OnBoardingController::ShowHint(const std::string& text, Arrow arrow) {
    SetText(content_Text, text);
    wantedArrow = arrow;
}

void OnBoardingController::OnBoardingScreenFadeIn() {
    constexpr float dark = 188.0f / 255, seconds = 0.3f;
    SetActive(onBoardingCircle_Transform, true);
    sq.Stop();
    sq = TweenSequence(this);
    sq.Append(TweenAlpha(*bg_Img, dark, seconds)).Join(TweenAlpha(*circle_Img, 1, seconds)).InRealTime();
}

void OnBoardingController::HideCircle() {
    sq.Stop();
    bg_Img->SetAlpha(0);
    circle_Img->SetAlpha(0);
    SetActive(onBoardingCircle_Transform, false);
}

void OnBoardingController::UpdateToRaceModeScreenRaceButtonPosition(const Transform& pos) { PointAt(&pos.object); }

void OnBoardingController::PointAt(const SceneObject* place) {
    control = place ? UiRect::On(*place) : nullptr;
    Place();
}

// Again in each frame: controls slide in, and windows change their size.
void OnBoardingController::LateFrame() {
    if (onBoardingPanel_Transform->IsActiveSelf()) Place();
}

void OnBoardingController::Place() {
    const UiRect* panel = onBoardingPanel_Transform ? UiRect::On(*onBoardingPanel_Transform) : nullptr;
    if (!control || !panel) return;
    constexpr Vector2 margin{14, 14};
    const Rect area = control->ScreenRect();
    const Vector2 low = panel->ToLocalPoint({area.x, area.y}), high = panel->ToLocalPoint({area.x + area.width, area.y + area.height});
    onBoardingCircle_Transform->SetAnchoredPosition((low + high) * 0.5f);
    onBoardingCircle_Transform->SetSize(Vector2{std::abs(high.x - low.x), std::abs(high.y - low.y)} + margin * 2);
    ContentTextPosition();
}

// On the wanted side if there is room, else on the other one; never out of the picture.
void OnBoardingController::ContentTextPosition() {
    constexpr std::array<Vector2, 4> directions{Vector2{-1, 0}, Vector2{1, 0}, Vector2{0, 1}, Vector2{0, -1}};
    constexpr std::array opposites{Arrow::Right, Arrow::Left, Arrow::Down, Arrow::Up};
    constexpr float edge = 24;
    const Vector2 circle = onBoardingCircle_Transform->AnchoredPosition(), box = contentTextBorder_Rect->Size();
    const Vector2 distance = (onBoardingCircle_Transform->Size() + box) * 0.5f + textOffsetFromCircle;
    const Vector2 room = (UiRect::On(*onBoardingPanel_Transform)->Size() - box) * 0.5f - Vector2{edge, edge};
    const auto placeFor = [&](Arrow arrow) { return circle - directions[size_t(arrow)] * distance; };
    const auto fits = [&](Arrow arrow) {
        const Vector2 place = placeFor(arrow);
        return arrow == Arrow::Left || arrow == Arrow::Right ? std::abs(place.x) <= room.x : std::abs(place.y) <= room.y;
    };
    Arrow arrow = wantedArrow;
    for (const Arrow other : {wantedArrow, opposites[size_t(wantedArrow)], Arrow::Down, Arrow::Up})
        if (fits(other)) {
            arrow = other;
            break;
        }
    const Vector2 wanted = placeFor(arrow);
    const Vector2 place{Clamp(wanted.x, -room.x, room.x), Clamp(wanted.y, -room.y, room.y)};
    contentTextBorder_Rect->SetAnchoredPosition(place);
    const bool isBeside = arrow == Arrow::Left || arrow == Arrow::Right;
    constexpr float corner = 50;
    const float longest = (isBeside ? box.y : box.x) * 0.5f - corner;
    ArrowBtnEnable(arrow, Clamp(isBeside ? circle.y - place.y : circle.x - place.x, -longest, longest));
}

void OnBoardingController::ArrowBtnEnable(Arrow arrow, float offset) {
    struct Swing {
        Axis axis;
        float from, to;
    };
    constexpr std::array<Swing, 4> swings{{{Axis::X, -50, -75}, {Axis::X, 50, 75}, {Axis::Y, 50, 65}, {Axis::Y, -50, -65}}};
    UiRect& shown = *arrows[size_t(arrow)];
    const auto [axis, from, to] = swings[size_t(arrow)];
    const bool isNew = !shown.object.IsActiveSelf();
    const Vector2 now = isNew ? Vector2{from, from} : shown.AnchoredPosition();
    shown.SetAnchoredPosition(axis == Axis::X ? Vector2{now.x, offset} : Vector2{offset, now.y});
    if (!isNew) return;
    for (const Ref<UiRect>& one : arrows) SetActive(one, one.Get() == &shown);
    arrowLoop.Stop();
    arrowLoop = TweenAnchoredPosition(shown, axis, to, 1).Repeat(endless, Loop::Yoyo).InRealTime();
}

// ---- authored ----

void OnBoardingController::Describe(Fields& fields) {
    Component::Describe(fields);
    fields("onBoardingPanel_Transform", onBoardingPanel_Transform)("onBoardingCircle_Transform", onBoardingCircle_Transform);
    fields("circleCustomButton", circleCustomButton)("bg_Img", bg_Img)("circle_Img", circle_Img)("gotItBtn_GO", gotItBtn_GO)("skipBtn_GO", skipBtn_GO);
    fields("contentTextBorder_Rect", contentTextBorder_Rect)("content_Text", content_Text)("arrows", arrows)("textOffsetFromCircle", textOffsetFromCircle);
    fields("blockerImg_GO", blockerImg_GO);
    fields.Operation("OnClick_Circle", &OnBoardingController::OnClick_Circle, this).Operation("OnClick_GotIt", &OnBoardingController::OnClick_GotIt, this);
    fields.Operation("OnClick_GarageOnBoardingSkipBtn", &OnBoardingController::OnClick_GarageOnBoardingSkipBtn, this);
}

} // namespace zento
