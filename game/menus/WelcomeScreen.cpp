/*
 * Moves a row of introduction pages inside a sliding panel and hands over to the login at the end.
 * Activated() starts at the first page and brings the panel in; after that, the next button and
 * the swipes found in Frame() both turn pages through ChangePage(). The page index decides which
 * page, dot and button text are shown, so these are updated after it changes. Only the button on
 * the last page leads to Finish(); a swipe beyond either end does nothing.
 */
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
static constexpr float panelStartX = 2500;    // the panel slides in from here
static constexpr float xOutsideScreen = 2000; // position of the pages that aren't shown
static constexpr int lastPageIndex = 3;

static Tween SlideToX(UiRect& rect, float x) { return TweenAnchoredPosition(rect, Axis::X, x, slideSeconds).InRealTime(); }
static void SetX(UiRect& rect, float x) {
    // A slide that is still running would move the rect away from its new position.
    Tweens::StopTweensOf(rect);
    rect.SetAnchoredPosition({x, rect.AnchoredPosition().y});
}

// ---- showing and hiding the pages ----

void WelcomeScreen::Activated() {
    // Must be set first, because WelcomeToZento() centres the page at this index and marks its
    // dot.
    index = 0;
    WelcomeToZento();
}

void WelcomeScreen::WelcomeToZento() {
    if (_WelcomeScreenBG_Rect) SetX(*_WelcomeScreenBG_Rect, panelStartX);
    for (const Ref<UiRect>& page : _WelcomeImg_Rect) SetX(*page, xOutsideScreen);
    if (UiRect* page = CurrentPage()) SetX(*page, 0);
    // An interrupted page turn may have left the button shrunk.
    if (nextBtnPanel_Rect) nextBtnPanel_Rect->transform.SetLocalScale(1);
    UpdatePageDots();
    // The panel waits for 0.3 s and then slides for 0.25 s, so it is in place after about 0.55 s.
    constexpr float delay = 0.3f; // seconds
    CallAfter(delay, [this] { WelcomeToZentoNew(); });
}

void WelcomeScreen::WelcomeToZentoNew() {
    if (_WelcomeScreenBG_Rect) SlideToX(*_WelcomeScreenBG_Rect, 0).Eased(easeType);
}

void WelcomeScreen::Deactivated() {
    // Activated() doesn't set this text, so "DONE" would otherwise still be there at the next
    // showing.
    SetText(nextBtn_Text, "NEXT");
    for (const Ref<UiRect>& page : _WelcomeImg_Rect) SetX(*page, xOutsideScreen);
    for (const Ref<CustomToggle>& dot : _WelcomeToogle_Rect) dot->SetInteractable(false);
}

void WelcomeScreen::Finish() {
    Preferences::SetInt("WelcomeScreen", 0); // the login screen only shows the pages while this preference doesn't exist
    if (!_WelcomeScreenBG_Rect) return;
    const auto continueLogin = WhileAlive(this, [] {
        if (auto* login = FindScreen<LoginManager>(ScreenName::LoginScreen)) login->OnAfterWelcomeComplete();
    });
    SlideToX(*_WelcomeScreenBG_Rect, -xOutsideScreen).Eased(easeType).Then(continueLogin);
}

// ---- changing the page ----

void WelcomeScreen::WelcomeToZentoOnClickNextBtn() {
    // Keeps Frame() from also treating this touch as a swipe, which could turn a second page. The
    // next touch clears it.
    hasPressedNext = true;
    if (index < lastPageIndex) {
        ChangePage(1);
        return;
    }
    Finish();
    UpdateButtonText();
}

void WelcomeScreen::ChangePage(int step) {
    const int newIndex = index + step;
    if (newIndex < 0 || newIndex > lastPageIndex) return;
    // With step 1, the new page starts at 2000 and the old one leaves towards -2000; with step -1,
    // the signs are swapped.
    const float newPageStartX = xOutsideScreen * float(step); // the next page comes from the right, the previous one from the left
    if (nextBtnPanel_Rect) TweenScale(nextBtnPanel_Rect->transform, 0, slideSeconds).InRealTime();
    if (UiRect* oldPage = CurrentPage()) SlideToX(*oldPage, -newPageStartX).Eased(easeType);

    // CurrentPage() follows index, so the old page had to be fetched before this.
    index = newIndex;
    UpdateButtonText();
    UpdatePageDots();
    UiRect* newPage = CurrentPage();
    if (!newPage) return;
    // After a quick turn back, this page may still be sliding out; SetX() stops that first.
    SetX(*newPage, newPageStartX);
    const auto showButton = WhileAlive(this, [this] {
        if (nextBtnPanel_Rect) TweenScale(nextBtnPanel_Rect->transform, 1, slideSeconds).InRealTime();
    });
    SlideToX(*newPage, 0).Eased(easeType).Then(showButton);
}

void WelcomeScreen::UpdateButtonText() { SetText(nextBtn_Text, index >= lastPageIndex ? "DONE" : "NEXT"); }

void WelcomeScreen::UpdatePageDots() {
    for (size_t i = 0; i < _WelcomeToogle_Rect.size(); ++i) _WelcomeToogle_Rect[i]->SetInteractable(int(i) == index);
}

// ---- swipes ----

float WelcomeScreen::HorizontalMoveValue() const { return std::abs(fingerDownPos.x - fingerUpPos.x); }
float WelcomeScreen::VerticalMoveValue() const { return std::abs(fingerDownPos.y - fingerUpPos.y); }

void WelcomeScreen::Frame() {
    for (const Touch& touch : Input::Touches()) {
        switch (touch.phase) {
        case Touch::Phase::Began:
            fingerUpPos = touch.position;
            fingerDownPos = touch.position;
            hasPressedNext = false;
            break;
        case Touch::Phase::Moved:
            // In both modes the swipe is judged only at Ended, which stores the final position
            // itself.
            if (!detectSwipeAfterRelease) fingerDownPos = touch.position;
            break;
        case Touch::Phase::Ended:
            fingerDownPos = touch.position;
            if (!hasPressedNext) DetectSwipe();
            break;
        default: break;
        }
    }
}

void WelcomeScreen::DetectSwipe() {
    // With a threshold of 20, a move of 50 across and 30 down counts, but 50 across and 60 down
    // doesn't.
    const bool isHorizontalSwipe = HorizontalMoveValue() > swipe_Threshold && HorizontalMoveValue() > VerticalMoveValue();
    if (!isHorizontalSwipe) return;
    if (fingerDownPos.x > fingerUpPos.x) OnSwipeRight();
    else OnSwipeLeft();
    fingerUpPos = fingerDownPos; // so that a second call doesn't find the same swipe
}

void WelcomeScreen::Describe(Fields& fields) {
    Component::Describe(fields);
    fields("_WelcomeScreenBG_Rect", _WelcomeScreenBG_Rect)("nextBtnPanel_Rect", nextBtnPanel_Rect)("_WelcomeImg_Rect", _WelcomeImg_Rect);
    fields("_WelcomeToogle_Rect", _WelcomeToogle_Rect)("nextBtn_Text", nextBtn_Text);
    fields("detectSwipeAfterRelease", detectSwipeAfterRelease)("swipe_Threshold", swipe_Threshold);
    fields.Operation("WelcomeToZentoOnClickNextBtn", &WelcomeScreen::WelcomeToZentoOnClickNextBtn, this);
}

} // namespace zento
