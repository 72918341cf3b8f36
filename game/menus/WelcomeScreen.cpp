#include "game/menus/WelcomeScreen.h"

#include "engine/data/Preferences.h"
#include "engine/input/Input.h"
#include "engine/ui/UiTweens.h"
#include "game/core/ui/CustomToggle.h"
#include "game/core/ui/LayoutParts.h"
#include "game/core/ui/ScreensManager.h"
#include "game/online/account/LoginManager.h"

#include <cmath>

namespace zento {

static const RegisterComponent<WelcomeScreen> welcomeScreen("WelcomeScreen");

static constexpr float slideSeconds = 0.25f;
static constexpr float panelOutside = 2500, pageOutside = 2000;
static constexpr int lastPage = 3;

static Tween Slide(UiRect& rect, float x) { return TweenAnchoredPosition(rect, Axis::X, x, slideSeconds).InRealTime(); }
static void Place(UiRect& rect, float x) {
    Tweens::StopTweensOf(rect);
    rect.SetAnchoredPosition({x, rect.AnchoredPosition().y});
}

// ---- coming and going ----

void WelcomeScreen::Activated() {
    index = 0;
    WelcomeToZento();
}

void WelcomeScreen::WelcomeToZento() {
    constexpr float delay = 0.3f;
    if (_WelcomeScreenBG_Rect) Place(*_WelcomeScreenBG_Rect, panelOutside);
    for (const Ref<UiRect>& page : _WelcomeImg_Rect) Place(*page, pageOutside);
    if (UiRect* page = Page()) Place(*page, 0);
    if (nextBtnPanel_Rect) nextBtnPanel_Rect->transform.SetLocalScale(1);
    LightDot();
    CallAfter(delay, [this] { WelcomeToZentoNew(); });
}

void WelcomeScreen::WelcomeToZentoNew() {
    if (_WelcomeScreenBG_Rect) Slide(*_WelcomeScreenBG_Rect, 0).Eased(easeType);
}

void WelcomeScreen::Deactivated() {
    SetText(nextBtn_Text, "NEXT");
    for (const Ref<UiRect>& page : _WelcomeImg_Rect) Place(*page, pageOutside);
    for (const Ref<CustomToggle>& dot : _WelcomeToogle_Rect) dot->SetInteractable(false);
}

void WelcomeScreen::Finish() {
    Preferences::SetInt("WelcomeScreen", 0);
    if (!_WelcomeScreenBG_Rect) return;
    Slide(*_WelcomeScreenBG_Rect, -pageOutside).Eased(easeType).Then(WhileAlive(this, [] {
        if (auto* login = FindScreen<LoginManager>(ScreenName::LoginScreen)) login->OnAfterWelcomeComplete();
    }));
}

// ---- turning pages ----

void WelcomeScreen::WelcomeToZentoOnClickNextBtn() {
    hasPressedNext = true;
    if (index < lastPage) return Turn(1);
    Finish();
    ShowButtonText();
}

void WelcomeScreen::Turn(int step) {
    if (index + step < 0 || index + step > lastPage) return;
    if (nextBtnPanel_Rect) TweenScale(nextBtnPanel_Rect->transform, 0, slideSeconds).InRealTime();
    if (UiRect* page = Page()) Slide(*page, -pageOutside * float(step)).Eased(easeType);
    index += step;
    ShowButtonText();
    LightDot();
    UiRect* page = Page();
    if (!page) return;
    Place(*page, pageOutside * float(step));
    Slide(*page, 0).Eased(easeType).Then(WhileAlive(this, [this] {
        if (nextBtnPanel_Rect) TweenScale(nextBtnPanel_Rect->transform, 1, slideSeconds).InRealTime();
    }));
}

void WelcomeScreen::ShowButtonText() { SetText(nextBtn_Text, index >= lastPage ? "DONE" : "NEXT"); }

void WelcomeScreen::LightDot() {
    for (size_t i = 0; i < _WelcomeToogle_Rect.size(); ++i) _WelcomeToogle_Rect[i]->SetInteractable(int(i) == index);
}

// ---- swipes ----

float WelcomeScreen::HorizontalMoveValue() const { return std::abs(fingerDownPos.x - fingerUpPos.x); }
float WelcomeScreen::VerticalMoveValue() const { return std::abs(fingerDownPos.y - fingerUpPos.y); }

void WelcomeScreen::Frame() {
    for (const Touch& touch : Input::Touches()) {
        if (touch.phase == Touch::Phase::Began) {
            fingerUpPos = fingerDownPos = touch.position;
            hasPressedNext = false;
        }
        if (touch.phase == Touch::Phase::Moved && !detectSwipeAfterRelease) fingerDownPos = touch.position;
        if (touch.phase != Touch::Phase::Ended) continue;
        fingerDownPos = touch.position;
        if (!hasPressedNext) DetectSwipe();
    }
}

void WelcomeScreen::DetectSwipe() {
    if (HorizontalMoveValue() <= swipe_Threshold || HorizontalMoveValue() <= VerticalMoveValue()) return;
    if (fingerDownPos.x > fingerUpPos.x) OnSwipeRight();
    else OnSwipeLeft();
    fingerUpPos = fingerDownPos;
}

void WelcomeScreen::Describe(Fields& fields) {
    Component::Describe(fields);
    fields("_WelcomeScreenBG_Rect", _WelcomeScreenBG_Rect)("nextBtnPanel_Rect", nextBtnPanel_Rect)("_WelcomeImg_Rect", _WelcomeImg_Rect);
    fields("_WelcomeToogle_Rect", _WelcomeToogle_Rect)("nextBtn_Text", nextBtn_Text);
    fields("detectSwipeAfterRelease", detectSwipeAfterRelease)("swipe_Threshold", swipe_Threshold);
    fields.Operation("WelcomeToZentoOnClickNextBtn", &WelcomeScreen::WelcomeToZentoOnClickNextBtn, this);
}

} // namespace zento
